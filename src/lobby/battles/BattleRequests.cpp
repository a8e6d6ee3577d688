// What the lobby answers about battles and the teams that go there.

#include <any>

#include "base/Value.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/battles/Battlefield.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/Energy.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/Rows.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

void Battles::takeServer(const op::Reply& reply, const Value::List& paras) {
  const auto server = reply.as<XMO_Battlefield_BattleServerInfo>();
  enterBattle(toUint32(parameter(paras, 1).number()), toUint32(parameter(paras, 0).number()), server->activity_id,
              std::make_shared<BattleServerInfo>(BattleServerInfo::of(*server)));
}

void Battles::enterBattle(uint32_t mapId, uint32_t battleType, uint32_t activityId, Shared<BattleServerInfo> info) {
  auto& presenter = Presenter::instance();
  if (presenter.isOpen(Screen::Battle)) std::erase(new_battles, mapId);
  presenter.preloadBattleLoading();
  presenter.createWaiting([info = std::move(info)] {
    auto* machine = FiniteStateMachine::instance();
    if (machine) machine->enter(StateId::GameplayState, info ? std::any(info) : std::any());
  });
  const uint32_t cost = Energy::instance().charge(BattleActivities::energyCost(battleType, activityId));
  if (cost == 0) return presenter.setWaitingPrepared();
  Energy::instance().setEnergy();
  presenter.playEnergy(-static_cast<int32_t>(cost));  // its end prepares the waiting view
}

namespace {

// Until the dispatcher has the result, a battle server that is pushed to the team is not published.
RequestRow::Operation startUnprepare(const RequestContext& c) {
  op::LegionTeam::setUnPrepare(true);
  auto operation = std::make_shared<op::LegionTeam>(c.session);
  operation->unPrepareLegionTeam(c.succeed, c.failed);
  return operation;
}

// The tutorial's battle is joined again.
void explainJoin(const std::string&, Presenter::Dialog& dialog) {
  if (TutorialStep::isOutOfGamestep()) return;
  Presenter::instance().closeAvatar();
  dialog.yes = [] { GameStepManager::instance().enterNowRookieGameStep(); };
}

// clang-format off
const Row rows[] = {
    Row(D::BATTLE_REQUEST_TYPE, F::Battlefield, SEND(Battlefield, getList(REPLIES)))
        .by<XMO_Battlefield_MapList, XMO_Battlefield_Operate_Failed>().does<&Battles::battlefields>(),
    Row(D::BATTLE_JOIN_TYPE, F::Battlefield, SEND(Battlefield, joinWar(c.id(0), c.id(1), c.id(2), REPLIES)))
        .by<XMO_Battlefield_BattleServerInfo, XMO_Battlefield_Operate_Failed>().then<&Battles::takeServer>()
        .says(explainJoin),
    Row(D::BATTLE_JOIN_DEATH_MATCH_TYPE, F::Battlefield, SEND(Battlefield, joinDeathMatchWar(c.ids(0), REPLIES)))
        .by<XMO_Join_Battlefield_Death_Match_Result, XMO_Battlefield_Operate_Failed>(),
    Row(D::LEGION_TEAM_DEATH_MATCH_PREPARE_TYPE, F::Battlefield,
        SEND(Battlefield, joinDeathMatchWar(std::nullopt, REPLIES)))
        .by<XMO_Join_Battlefield_Death_Match_Result, XMO_Battlefield_Operate_Failed>(),
    Row(D::LEGION_TEAM_CREATE_TYPE, F::LegionTeam,
        SEND(LegionTeam, createLegionTeam(c.id(0), c.id(1), c.id(2), c.ids(3), REPLIES)))
        .by<XMO_Team_Base_Create_Result>(),
    Row(D::LEGION_TEAM_JOIN_TYPE, F::LegionTeam, SEND(LegionTeam, joinLegionTeam(c.id(0), c.ids(1), REPLIES)))
        .by<XMO_Team_Base_Join_Result>(),
    Row(D::LEGION_TEAM_PREPARE_TYPE, F::LegionTeam, SEND(LegionTeam, prepareLegionTeam(REPLIES)))
        .by<XMO_Team_Base_Prepare_Result>(),
    Row(D::LEGION_TEAM_UNPREPARE_TYPE, F::LegionTeam, startUnprepare)
        .by<XMO_Team_LegionVsLegion_Unprepare_Result>(),
    Row(D::LEGION_TEAM_LEAVE_TYPE, F::LegionTeam, SEND(LegionTeam, leaveLegionTeam(REPLIES)))
        .by<XMO_Team_Base_Leave_Result>(),
    Row(D::LEGION_TEAM_REFUSE_JOIN_TYPE, F::LegionTeam, SEND(LegionTeam, refuseJoinTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Base_Refuse_Join_Result>(),
    Row(D::TEAM_GAGE_REQUEST_TYPE, F::GageTeam, SEND(GageTeam, requestGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Request_Succeed, XMO_Team_Gage_Request_Failed>(),
    Row(D::TEAM_GAGE_ACCEPT_TYPE, F::GageTeam, SEND(GageTeam, acceptGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Accept_Succeed, XMO_Team_Gage_Accept_Failed>(),
    Row(D::TEAM_GAGE_REFUSE_TYPE, F::GageTeam, SEND(GageTeam, refuseGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Refuse_Succeed, XMO_Team_Gage_Refuse_Failed>(),
    Row(D::TEAM_GAGE_START_TYPE, F::GageTeam, SEND(GageTeam, startGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Start_Succeed, XMO_Team_Gage_Start_Failed>().tells(Message),
    Row(D::TEAM_GAGE_DISBAND_TYPE, F::GageTeam, SEND(GageTeam, disbandGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Disband_Succeed, XMO_Team_Gage_Disband_Failed>(),
    Row(D::TEAM_GAGE_QUIT_TYPE, F::GageTeam, SEND(GageTeam, quitTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Quit_Succeed, XMO_Team_Gage_Quit_Failed>(),
    Row(D::TEAM_GAGE_REFUSE_JOIN_TYPE, F::GageTeam, SEND(GageTeam, refuseJoinGageTeam(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Team_Gage_Refuse_Join_Succeed, XMO_Team_Gage_Refuse_Join_Failed>(),
    Row(D::TEAM_GAGE_REQUEST_JOIN_TYPE, F::GageTeam, SEND(GageTeam, requestJoinGageTeam(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Team_Gage_Join_Succeed, XMO_Team_Gage_Join_Failed>(),
};
// clang-format on

}  // namespace

void Battles::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
