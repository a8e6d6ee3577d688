// What the lobby answers about clans, players and their rankings.

#include <algorithm>

#include "base/Value.h"
#include "lobby/Lists.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/requests/ClanOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/RankingOps.h"
#include "lobby/requests/Rows.h"
#include "net/ServerLog.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

// Keeps the request beside its answer, so that both always change together. The reply must hold an
// XMO_Toplist_List, as it is read at once.
void Rankings::takeTopList(const op::Reply& reply, const Value::List& request) {
  toplist = reply.as<XMO_Toplist_List>();
  toplistRequest = request;
  // The flag works once: the first list after it was set stores its season end, and later lists
  // leave season_end_time alone until somebody sets the flag again.
  if (std::exchange(needSaveSeasonEndTime, false)) season_end_time = toplist->season_end_time;
}

// Stores the new clan for the screens. The model of the clan itself is filled elsewhere, by
// enter() in CorpsNews.cpp, when the same kind of message reaches Corps.
void ClanRecords::takeClan(const Shared<XMO_Army_Create_Succeed>& created) {
  army = created;
  greetFirstClan();
  // Copied only when it is set, so a reply without the bonus does not take away one that the
  // account already has. There may be no player yet, hence the second test.
  if (army->has_join_army_bonus && PlayerAccount::player()) {
    PlayerAccount::player()->has_join_army_bonus = army->has_join_army_bonus;
  }
}

// Runs after founding a clan and, through the row of JOIN_ARMY_TYPE, after joining one. The role
// flag is asked first, so a role that has it is not greeted again.
void ClanRecords::greetFirstClan() {
  auto& account = PlayerAccount::instance();
  if (!account.roleFlag(op::RoleFlags::ARMY_AVATAR_SHOWED)) account.setFirstArmyFlagsTrue();
}

// Screens keep the message that the callbacks got, and draw icon 1 where the server sent none.
void ClanRecords::mendHistory(const Shared<XMO_Legion_Arena_Result_Messages>& history) {
  // The message is changed in place, through the shared pointer, so everyone who holds it sees the
  // mended icon.
  if (history->army_icon == 0) {
    history->army_icon = 1;
    ServerLog::pushLog(ServerLog::TYPE_ERROR, "XMO_Legion_Arena_Result_Messages", "army_icon is 0!");
  }
  for (auto& result : history->result_messages) {
    // Each opponent's icon is looked at by itself; one that is not 0 stays as the server sent it,
    // and every mended one gives its own log entry.
    if (result.match_army_icon != 0) continue;
    result.match_army_icon = 1;
    ServerLog::pushLog(ServerLog::TYPE_ERROR, "XMO_Legion_Arena_Result_Messages_result_messages_result_message",
                       "match_army_icon is 0!");
  }
}

// This clan is known already; only the exploits are of the asked period.
void Corps::takeExploits(const XMO_Army_Info& army) {
  // Without info only the members are updated. Name, icon, mode and the list of members are left
  // alone, because this reply serves another period and not a new state of the clan.
  if (info) info->total_exploit = army.total_exploit;
  for (const auto& member : members) {
    // Matched by role_id, since the two lists need not have the same order or length. A member
    // whom the reply does not name keeps the former score.
    const auto told = std::ranges::find(army.members, member->role_id, &XMO_Army_Info_members_info::role_id);
    if (told != army.members.end()) member->exploit_score = told->exploit_score;
  }
}

// Turns stored events into ordinary channel lines, as if they had come while the player was
// online. The table maps the server's subtype to the kind of line; an entry with another type or
// subtype is skipped.
void Corps::takeOfflineMessages(const XMO_Offline_Message& all) {
  constexpr std::pair<int32_t, ArmyNews> kinds[] = {{REFUSE_JOIN_TYPE, MSG_TYPE_REFUSE_JOIN},
                                                    {KICK_OUT_TYPE, MSG_TYPE_KICK_OUT},
                                                    {ACCESS_CHANGED_TYPE, MSG_TYPE_ACCESS_CHANGED}};
  for (const auto& entry : all.messages) {
    const auto kind = std::ranges::find(kinds, entry.msg_sub_type, &std::pair<int32_t, ArmyNews>::first);
    // The test for the end of the table has to come before kind is read below.
    if (entry.msg_type != LEGION_TYPE || kind == std::end(kinds)) continue;
    const Role other{static_cast<uint32_t>(entry.role_id), entry.role_nickname, entry.role_nationality,
                     static_cast<uint32_t>(entry.role_rank)};
    // The line begins with whoever acted, or was turned down.
    const bool isOwn = kind->second == MSG_TYPE_REFUSE_JOIN;
    // For a refusal the player is the sender and the other role is the one who acted. For a kick
    // or a change of access it is the reverse. The live notices in CorpsNews.cpp fill sender and
    // oper in the same way.
    const auto& sender = isOwn ? role : other;
    const auto& about = isOwn ? other : role;
    auto message = std::make_shared<XMO_Army_Message>();
    message->msg_id = entry.msg_id;
    message->msg_type = kind->second;
    message->msg_matter = entry.matter_string;
    // The server gives one time for the event, so it serves both as the time of the action and as
    // the time by which the channel is sorted.
    message->oper_time = message->send_time = entry.msg_time;
    message->sender_id = sender.id;
    message->sender_nickname = sender.nickname;
    message->sender_nationality = sender.nationality;
    message->sender_rank_level = sender.rankLevel;
    message->oper_id = about.id;
    message->oper_nickname = about.nickname;
    // Into the lists first, then the hook, so that a listener who looks into the model finds the
    // line there.
    pushMessage(message);
    raise(eventAddMessage, message);
  }
}

namespace {

// These two are asked anew for each request, next to its arguments, so a change of the shown role
// or of the clan counts from the next request on.
uint32_t shownRole() { return Rankings::instance().state_id; }
uint32_t ownArmy() { return Corps::instance().id; }

// Written out as a function because it can fail before anything is sent. It joins the clan that
// the row of ARMY_VIEW_TYPE last put into army_details, so a view has to come first; without one
// the caller gets the failure and a null operation.
RequestRow::Operation joinViewedArmy(const RequestContext& c) {
  if (!ClanRecords::instance().army_details) {
    c.failed({.text = "SERVER_ERROR_ARMY_NOT_EXIST"});
    return nullptr;
  }
  auto operation = std::make_shared<op::Army>(c.session);
  // Only the number of the viewed clan is read, at the moment of sending; viewing another clan
  // afterwards does not redirect this request.
  operation->joinArmy(ClanRecords::instance().army_details->army_id, "", c.succeed, c.failed);
  return operation;
}

// clang-format off
const Row rows[] = {
    Row(D::STATE_REQUEST_TYPE, F::StateData, MAKE_AND_SEND(StateData, requestStateData(shownRole(), c.flag(0))))
        .by<XMO_State_Data>().does<&Rankings::stateData>(),
    Row(D::PLAYER_LIST_TYPE, F::PlayerList, SEND(PlayerList, searchPlayer(c.text(0), 50, c.succeed)))
        .by<XMO_Player_List>().does<&ClanRecords::search_player_list>(),
    Row(D::TOP_LIST, F::TopList, MAKE_AND_SEND(TopList, getToplistData(c.flag(0), c.id(1), c.id(2), c.id(3), c.id(4),
                                                                       c.id(5))))
        .by<XMO_Toplist_List>().does<&Rankings::takeTopList>(),
    Row(D::MAIN_SEASON_LIST, F::MainSeasonList, MAKE_AND_SEND(MainSeasonList, getSeasonList(c.id(0), c.id(1))))
        .by<XMO_Thumbnail_List>().does<&Rankings::takeMainSeason>(),
    Row(D::LEGION_VS_LEGION_LIST_TYPE, F::LegionVsLegion, MAKE_AND_SEND(LegionVsLegion, getLegionVsLegionlistData()))
        .by<XMO_Legion_Vs_Legion_List>().does<&ClanRecords::legionVsLegionList>(),
    Row(D::LEGION_GET_HISTORY_TYPE, F::LegionVsLegion,
        SEND(LegionVsLegion, getLegionHistoryMessages(c.id(0), REPLIES)))
        .by<XMO_Legion_Arena_Result_Messages>().then<&ClanRecords::mendHistory>().tells(Message),
    Row(D::ARMY_LIST_TYPE, F::Army, SEND(Army, searchArmy(c.text(0), NOT_SET, REPLIES)))
        .by<XMO_Army_List>().does<&ClanRecords::army_list>(),
    Row(D::ARMY_SEARCH_TYPE, F::Army, SEND(Army, searchArmy(c.text(0), 50, REPLIES)))
        .by<XMO_Army_List>().does<&ClanRecords::search_army_list>(),
    Row(D::ARMY_CREAT_TYPE, F::Army, SEND(Army, createArmy(c.text(0), c.id(1), c.id(2), REPLIES)))
        .by<XMO_Army_Create_Succeed, XMO_Army_Create_Failed>().does<&ClanRecords::takeClan>(),
    Row(D::ARMY_VIEW_TYPE, F::Army, SEND(Army, viewArmy(c.id(0), c.flag(1), REPLIES)))
        .by<XMO_Army_Info, XMO_Army_ViewInfo_Failed>().does<&ClanRecords::army_details>(),
    Row(D::MY_ARMY_TYPE, F::Army, SEND(Army, viewArmy(ownArmy(), c.flag(0), REPLIES)))
        .by<XMO_Army_Info, XMO_Army_ViewInfo_Failed>().does<&Corps::takeExploits>(),
    Row(D::JOIN_ARMY_TYPE, F::Army, joinViewedArmy)
        .by<XMO_Army_Join_Succeed, XMO_Army_Join_Failed>().orBy<XMO_Army_Join_WaittingResponse>()
        .does<&ClanRecords::greetFirstClan>()
        .tells(Message),
    Row(D::ALLOW_JOIN_ARMY_TYPE, F::Army, SEND(Army, acceptRequest(c.number(0), REPLIES)))
        .by<XMO_Army_Join_Accept_Succeed, XMO_Army_Join_Accept_Failed>(),
    Row(D::DIFFUSE_JOIN_ARMY_TYPE, F::Army, SEND(Army, refuseRequest(c.number(0), REPLIES)))
        .by<XMO_Army_Join_Refuse_Succeed, XMO_Army_Join_Refuse_Failed>(),
    Row(D::QUIT_ARMY_TYPE, F::Army, SEND(Army, partArmy(ownArmy(), REPLIES)))
        .by<XMO_Army_Part_Succeed, XMO_Army_Part_Failed>(),
    Row(D::SET_MEMBER_ACCESS_TYPE, F::Army, SEND(Army, setMemberAccess(c.id(0), c.text(1), c.id(2), REPLIES)))
        .by<XMO_Army_SetAccess_Succeed, XMO_Army_SetAccess_Failed>(),
    Row(D::KCIK_MEMBER_TYPE, F::Army, SEND(Army, kickMember(c.id(0), c.text(1), REPLIES)))
        .by<XMO_Army_Kick_Succeed, XMO_Army_Kick_Failed>(),
    Row(D::SET_ARMY_MODE_TYPE, F::Army, SEND(Army, setMode(ownArmy(), c.id(0), c.id(1), REPLIES)))
        .by<XMO_Army_SetMode_Succeed, XMO_Army_Set_Mode_Failed>(),
    Row(D::CHANGE_ARMY_NOTICE, F::Army, SEND(Army, changeArmyNotice(c.text(0), REPLIES)))
        .by<XMO_Army_Notice_Change_Succeed, XMO_Army_Notice_Change_Failed>(),
    Row(D::LEGIONNAME_CHANGE_TYPE, F::LegionName, SEND(LegionName, changeLegionName(c.text(0), REPLIES)))
        .by<XMO_LegionName_Change, XMO_LegionName_Change_Failed>(),
};
// clang-format on

}  // namespace

// Hands over the whole array, so a new entry in rows is registered without a change here. It is
// static and needs no Corps to exist.
void Corps::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
