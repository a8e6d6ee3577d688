/*
 * Receives the messages that the server pushes and applies them to the lobby. registerLobbyPushes
 * binds each message type to a lambda or to one of the functions above it, which store the
 * message, call the controller, or pass news to screens and NotificationManager. The value a
 * handler returns decides whether the message ends here (true) or goes on to other listeners
 * (false). `on` serves messages that need a controller, `queue` those kept in RunState together
 * with a role, and the rest are registered directly.
 */
#include "lobby/LobbyHooks.h"

#include "base/Configuration.h"
#include "base/Log.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/Burstly.h"
#include "lobby/shop/Promotions.h"
#include "net/NetHooks.h"
#include "net/ServerLog.h"
#include "net/SpeedTester.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "system/Json.h"

namespace karvo {

namespace {

void takeSettings(const XMO_Client_Config& config) {
  // An empty text keeps the settings in force and still reaches cacheAds; a text that does not
  // parse to an object changes nothing and ends before it.
  if (!config.client_config.empty()) {
    auto settings = parseJson(config.client_config);
    if (!settings || !settings->isObject()) {
      ServerLog::pushLog(ServerLog::TYPE_WRONG, "Configuration", "Failed to parse JSON from XMO_Client_Config!");
      return;
    }
    configuration().serverSetting = std::move(*settings);
  }
  Burstly::cacheAds();
}

void takePromotions(GameManager& game, const XMO_Active_Promotion_List& list) {
  constexpr uint32_t showTankType = 17;
  // Entries are merged into the stored lists, so what the message leaves out stays. Type 17 goes
  // to the show-tank list, the others to the general one. Type, model and sub type together
  // identify an entry: with (3, 40, 0) stored, another (3, 40, 0) takes it out and goes to the
  // end, while (3, 41, 0) is added beside it.
  for (const auto& entry : list.active_map) {
    auto& promotions =
        entry.sales_type == showTankType ? game.showTankActiveMessageOfPromotions : game.activeMessageOfPromotions;
    auto old = std::find_if(promotions.begin(), promotions.end(), [&](const auto& other) {
      return other->info.sales_type == entry.sales_type && other->info.sales_model_id == entry.sales_model_id &&
             other->info.sales_sub_type == entry.sales_sub_type;
    });
    if (old != promotions.end()) promotions.erase(old);
    promotions.push_back(std::make_shared<ActiveInfo>(entry));
  }
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->updateBillboard();
}

void takeBattleServer(GameManager& game, const XMO_Team_Base_Battle_Server_Info& push) {
  // The id is set for every battle type, even those the switch below ignores.
  game.battleID = push.role_battle_id;
  auto info = std::make_shared<BattleServerInfo>(BattleServerInfo::of(push));
  switch (push.battle_type) {
    case BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE:
    case BATTLE_TYPE::LEGION_VS_LEGION_TYPE:
      // The map comes from the player's own team, so without a team there is nothing to enter and
      // the info is dropped.
      if (const auto team = game.myLegionTeam()) {
        GameDataManager::instance().enterBattle(static_cast<uint32_t>(team->map_id), push.battle_type, push.activity_id,
                                                std::move(info));
      } else {
        logWarning("A battle server for a team that the player is not in");
      }
      break;
    case BATTLE_TYPE::LEGION_ENCOUNTER_TYPE:
    case BATTLE_TYPE::DEATH_MATCH_TYPE:
      // Unlike the team battles above, nothing is entered here; the info waits in the controller,
      // and a later push of these types replaces it.
      game.battleServerInfo = std::move(info);
      break;
    default:
      break;
  }
}

void takeSuperTank(const XMO_Got_Super_Tank& push) {
  OwnedTanks::addNewTank(push.model_id, push.haul_seconds, push.haul_off, false);
  if (auto* queue = NotificationManager::instance()) {
    // The model id is copied because the lambda can run after the message is gone. createHighLight
    // checks the lobby state at that moment, so outside the exhibition state there is no flash,
    // though the tank has already been added.
    queue->pushNotification({Notification::GOLD_TANK, Notification::PRIORITY_VERY_HIGH,
                             [model = push.model_id] { HighLights::instance().createHighLight("tank", 0, model); }});
  }
}

void announceStatistics() {
  auto* queue = NotificationManager::instance();
  if (!queue) return;
  queue->pushNotification({Notification::SHOW_STATISTICS, Notification::PRIORITY_LOW, [] {
                             Presenter::instance().createAvatar("DIALOG_NEED_SHOW_STATISTICS", [] {
                               // The top bar is looked up when the dialog is dismissed, as it may
                               // have gone or been made anew since the push.
                               if (auto* top = TopUIBase::instance()) top->lockExceptByUserButton();
                             });
                           }});
}

void takeVip(GameManager& game, const XMO_Vip_Info& info) {
  game.setVipInfo(info.vip_left_sec);
  game.updateVipRateByVipLeftTime(info.vip_left_sec);
  op::Vip::onVipInfo();
}

void failBattleServer(GameManager& game, const XMO_Team_Base_Request_Battle_Server_Info_Result& result) {
  if (result.err_code == 0) return;
  game.onGameloadNetError(result.err_info);
  auto* screen = BattleUIBase::instance();
  // Preparing is cancelled just on a battle screen that has finished loading; the error above is
  // reported in either case.
  if (screen && screen->isLoadResourcesCompleted()) screen->canclePrepare();
}

// Calls the function with the lobby controller and the message, when there is a controller.
template <class Message, class Function>
void on(NetHooks& hooks, bool isConsumed, Function function) {
  // The return value does not depend on the controller: with `keep`, a message that comes while
  // there is none is dropped, and with `pass` it still reaches the others.
  hooks.onPush<Message>([isConsumed, function](Connection&, const std::shared_ptr<Message>& message) {
    if (auto* game = GameManager::instance()) function(*game, message);
    return isConsumed;
  });
}

// The lobby takes these at its own pace, and nobody else sees them.
template <class Message>
void queue(NetHooks& hooks, PushQueue<Message> RunState::*pushes) {
  // No controller is needed: the message is stored with the role that is current at its arrival,
  // which may differ from the role when it is taken out.
  hooks.onPush<Message>([pushes](Connection&, const std::shared_ptr<Message>& message) {
    (RunState::instance().*pushes).push(message, RoleManager::currentRoleID());
    return true;
  });
}

}  // namespace

void registerLobbyPushes() {
  auto& hooks = NetHooks::instance();
  hooks.onMessage = [] {
    if (auto* game = GameManager::instance()) game->isGameJustBackFromDeActive = false;
  };

  // Nobody else sees these.
  constexpr bool keep = true;
  // Registered directly, since the settings are taken even without a controller; `on` would drop
  // them.
  hooks.onPush<XMO_Client_Config>([](Connection&, const auto& message) {
    takeSettings(*message);
    return keep;
  });
  queue(hooks, &RunState::serverNotice);
  queue(hooks, &RunState::serverBonus);
  queue(hooks, &RunState::serverBillboard);
  on<XMO_Burstly_Reward>(hooks, keep, [](auto& game, const auto& m) {
    // The balance is set from total_money; what the reports count as earned is current_money.
    game.setDiamond(m->total_money, m->role_message_id, true);
    AnalyticsIOS::logEvent_Burstly_EarnDiamonds(m->current_money, m->total_money);
    AnalyticsIOS::logEvent_GemsEarned(m->current_money, "Burstly Offerwall");
  });
  on<XMO_New_User>(hooks, keep, [](auto&, const auto&) { Burstly::trackingAPI(); });
  on<XMO_DayChallenge_200>(hooks, keep, [](auto& game, const auto& m) { game.setDayChalleng(m); });
  on<XMO_Facebook_Friends_Has_Fund_S2c>(hooks, keep, [](auto& game, const auto& m) { game.noRewardFund(m->has_fund); });
  // Not through `on`, whose result is fixed: here op::LegionTeam decides, after the push was
  // applied, whether the others hear of it.
  hooks.onPush<XMO_Team_Base_Battle_Server_Info>([](Connection&, const auto& message) {
    if (auto* game = GameManager::instance()) takeBattleServer(*game, *message);
    return op::LegionTeam::isUnPrepare();
  });

  // These are applied before the others hear of them.
  constexpr bool pass = false;
  on<XMO_Active_Promotion_List>(hooks, pass, [](auto& game, const auto& m) { takePromotions(game, *m); });
  hooks.onPush<XMO_PingList>([](Connection& lobby, const auto& message) {
    SpeedTester::start(&lobby, message);
    return pass;
  });
  on<XMO_Thumbnail_List>(hooks, pass, [](auto& game, const auto& m) {
    game.mainSeasonList = m;
    if (auto* lobby = ExhibitionUIBase::instance()) lobby->updateMainSeason();
  });
  on<XMO_Group_Notice>(hooks, pass, [](auto& game, const auto& m) {
    game.needShowSeasonAvatar = true;
    game.groupNotice = m;
  });
  on<XMO_Team_Base_Info>(hooks, pass, [](auto& game, const auto& m) { game.handlerXMOLegionTeamInfo(m); });
  on<XMO_Team_Base_Infos>(hooks, pass, [](auto& game, const auto& m) { game.handlerXMOLegionTeamInfos(*m); });
  on<XMO_Team_Base_Remove>(hooks, pass, [](auto& game, const auto& m) { game.handlerXMOLegionTeamRemove(*m); });
  on<XMO_Legion_Arena_Cup_Info>(hooks, pass, [](auto& game, const auto& m) { game.legionArenaCupInfo = m; });
  on<XMO_Got_Super_Tank>(hooks, pass, [](auto&, const auto& m) { takeSuperTank(*m); });
  on<XMO_Legion_Arena_Fight_Info>(hooks, pass, [](auto& game, const auto& m) {
    game.legionArenaFightInfo = m;
    game.needShowFightInfo = true;
  });
  on<XMO_Team_Base_Request_Battle_Server_Info_Result>(hooks, pass,
                                                      [](auto& game, const auto& m) { failBattleServer(game, *m); });
  // The lambda ignores the controller, yet `on` still requires one, so without it no dialog
  // appears.
  on<XMO_Legion_Vs_Legion_Dispatch_Subserver_Failed>(
      hooks, pass, [](auto&, const auto& m) { Presenter::instance().createTopDialog(m->err_str); });
  on<XMO_Vip_Info>(hooks, pass, [](auto& game, const auto& m) { takeVip(game, *m); });
  on<XMO_GameResult_200>(hooks, pass, [](auto& game, const auto& m) { game.gameResult(m); });
  on<XMO_Simply_Tank_Info>(hooks, pass, [](auto& game, const auto& m) { game.updateTankInfo(*m); });
  on<XMO_Battle_Activity_Data>(hooks, pass, [](auto& game, const auto& m) { game.setBattleActivityData(m); });
  on<XMO_Battle_Activity_Ticket>(hooks, pass, [](auto& game, const auto& m) { game.setBattleActivityTicket(m); });
  on<XMO_Achievement_Finish>(hooks, pass, [](auto& game, const auto& m) { game.setAchievementFinish(*m); });
  on<XMO_Achievement_Login_Finish>(hooks, pass, [](auto& game, const auto&) { game.setAchievementLoginFinish(); });
  on<XMO_Update_Info>(hooks, pass, [](auto& game, const auto& m) { game.updateInfos = m; });
  on<XMO_Notify_Gc_Bind>(hooks, pass, [](auto& game, const auto&) {
    if (auto* roles = RoleManager::instance()) roles->showNeedBindGC();
    // Set whether or not there is a RoleManager to show its own notice.
    game.needShowOptionUserInfoPrompt = true;
  });
  on<XMO_Guide_Update_Info>(hooks, pass, [](auto& game, const auto&) { game.needShowOptionNewsPrompt = true; });
  on<XMO_Guide_Personal_Info>(hooks, pass, [](auto&, const auto&) { announceStatistics(); });
  on<XMO_Income_And_Expenses>(hooks, pass, [](auto& game, const auto& m) { game.xIncomeAndExpensesInfo(m); });
}

}  // namespace karvo
