/*
 * Applies the lobby server's unasked messages to the lobby's singletons. registerLobbyPushes()
 * wires them by three routes: on() for work that needs a GameManager, queue() for messages that
 * wait in RunState, and a direct onPush where a handler needs the connection, must run without a
 * lobby or works out its own result. The bool that a handler returns decides the message's further
 * path: true keeps it from other listeners, false lets them hear it once the state here has
 * changed. The larger handlers are the named functions at the top, which change state first and
 * signal or notify afterwards.
 */
#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Log.h"
#include "lobby/HighLights.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/Hooks.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Burstly.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/Connection.h"
#include "net/NetHooks.h"
#include "net/ServerLog.h"
#include "net/SpeedTester.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Json.h"

namespace karvo {

namespace {

// An empty client_config is no error: the earlier serverSetting stays and the ads are cached all
// the same. Text that is not a JSON object also leaves serverSetting alone, but is logged and
// returns before the ads.
void takeSettings(const XMO_Client_Config& config) {
  if (!config.client_config.empty()) {
    auto settings = parseJson(config.client_config);
    if (!settings || !settings->isObject()) {
      ServerLog::pushLog(ServerLog::TYPE_WRONG, "Configuration", "Failed to parse JSON from XMO_Client_Config!");
      return;
    }
    // Replaces the whole object, so a key that the new text lacks is gone and not merged from the
    // previous settings.
    configuration().serverSetting = std::move(*settings);
  }
  Burstly::cacheAds();
}

void takeBattleServer(const XMO_Team_Base_Battle_Server_Info& push) {
  // Set before the switch, so the id is stored for battle types that do nothing further here, too.
  Battles::instance().battleID = push.role_battle_id;
  auto info = std::make_shared<BattleServerInfo>(BattleServerInfo::of(push));
  switch (push.battle_type) {
    case BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE:
    case BATTLE_TYPE::LEGION_VS_LEGION_TYPE:
      // These two types enter the battle at once. The push's own fields are not asked for a map:
      // it comes from the player's current team, so without a team there is nothing to enter and
      // only a warning is logged.
      if (const auto team = LegionTeams::instance().myLegionTeam()) {
        Battles::instance().enterBattle(static_cast<uint32_t>(team->map_id), push.battle_type, push.activity_id,
                                        std::move(info));
      } else {
        logWarning("A battle server for a team that the player is not in");
      }
      break;
    case BATTLE_TYPE::LEGION_ENCOUNTER_TYPE:
    case BATTLE_TYPE::DEATH_MATCH_TYPE:
      // Here no battle is entered: the server's data is left with LegionTeams, replacing what an
      // earlier push left there.
      LegionTeams::instance().battleServerInfo = std::move(info);
      break;
    default:
      break;
  }
}

void takeSuperTank(const XMO_Got_Super_Tank& push) {
  // The tank is added whether or not a notification manager exists; only the highlight depends on
  // the queue.
  OwnedTanks::instance().addNewTank(push.model_id, push.haul_seconds, push.haul_off, false, push.tank_id);
  if (auto* queue = NotificationManager::instance()) {
    // The model id is captured by value, because the queue may run the function after this push
    // has been released.
    queue->pushNotification({Notification::GOLD_TANK, Notification::PRIORITY_VERY_HIGH,
                             [model = push.model_id] { HighLights::instance().createHighLight("tank", 0, model); }});
  }
}

void announceStatistics() {
  auto* queue = NotificationManager::instance();
  if (!queue) return;
  // Two steps deferred one inside the other: the queue decides when the dialog is created, and the
  // dialog's own callback executes signalUserButton. Without a notification manager nothing is
  // kept for later.
  queue->pushNotification({Notification::SHOW_STATISTICS, Notification::PRIORITY_LOW, [] {
                             Presenter::instance().createAvatar("DIALOG_NEED_SHOW_STATISTICS", [] {
                               GameStepManager::instance().signalUserButton.execute();
                             });
                           }});
}

// What is on sale for this player.
void takeOffers(const XMO_Sales_Promotion_List& list) {
  // Cleared once before the loop, so that a value left from an earlier list does not outlive this
  // one.
  Sales::instance().needShowMainUISale = false;
  bool hasNew = false, isForGarage = false, isForStore = false;
  for (const auto& entry : list.sales_map) {
    auto sale = std::make_shared<SaleInfo>(entry);
    // An offer with a limit is used up once the count reaches the maximum: 3 of 3 is removed
    // below, 2 of 3 is still offered. Without a limit the counts are not looked at.
    const bool isUsedUp = sale->hasTimeLimit() && entry.lmt_act_cur_count >= entry.lmt_act_max_count;
    if (isUsedUp) {
      // A used-up offer is withdrawn and never counts as new. A tank that the player already has
      // takes neither branch: it is not pushed, and an entry pushed earlier is not removed here.
      Sales::instance().delPersonalSales(entry.sales_type, entry.sales_sub_type, entry.sales_model_id, true);
    } else if (entry.sales_type != GARAGE_TYPE::TANK || !PlayerGoods::hasTank(entry.sales_model_id)) {
      const bool isShown = Sales::instance().pushSales(sale);
      // Only an offer that pushSales() accepted and that did not come from the mystery source
      // raises the news signal. The call stands on its own line above, so it runs for each entry
      // even when hasNew is already true.
      hasNew |= isShown && entry.from_mystery == 0;
    }
    // Both flags are set outside the branches, so a withdrawn offer also makes its screen refresh.
    isForGarage |= Sales::isSmallItemSalesType(entry.sales_type);
    // Diamonds and VIP time are sold there.
    isForStore |= entry.sales_type == 6 || entry.sales_type == GARAGE_TYPE::VIP;
  }
  // The signals wait for the end of the loop: listeners find the complete list, and ten new offers
  // execute each signal once, not ten times.
  if (hasNew) Sales::instance().signalNewSales.execute();
  if (isForGarage) Sales::instance().signalGarageSales.execute();
  if (isForStore) Sales::instance().signalStore.execute();
}

// Zero seconds left means that VIP has ended, and only then are the activities' tickets adjusted,
// provided that a player is loaded. The account is told first, so whatever reads it in the later
// steps finds the new time.
void takeVip(const XMO_Vip_Info& info) {
  PlayerAccount::instance().setVipInfo(info.vip_left_sec);
  if (info.vip_left_sec == 0 && PlayerAccount::player()) {
    for (const auto& activity : BattleActivities::instance().battleActivitys()) activity->updateTicketByVipEnd();
  }
  OwnedTanks::instance().updateVipRateByVipLeftTime(info.vip_left_sec);
  op::Vip::onVipInfo();
}

void failBattleServer(const XMO_Team_Base_Request_Battle_Server_Info_Result& result) {
  // Code 0 is the success answer and needs nothing here. Any other code shows the error text first
  // and then tells listeners that the start failed.
  if (result.err_code == 0) return;
  LobbySession::instance().onGameloadNetError(result.err_info);
  LegionTeams::instance().signalStartFailed.execute();
}

// Calls the function with the message, when there is a lobby to apply it to.
template <class Message, class Function>
void on(NetHooks& hooks, bool isConsumed, Function function) {
  // GameManager is looked up when a message arrives, not at registration, so the hooks can be set
  // before the lobby exists. A message that comes without a lobby is dropped, yet isConsumed is
  // still returned: a kept type stays hidden from others even when nothing was applied.
  hooks.onPush<Message>([isConsumed, function](Connection&, const std::shared_ptr<Message>& message) {
    if (GameManager::instance()) function(message);
    return isConsumed;
  });
}

// The lobby takes these at its own pace, and nobody else sees them.
template <class Message>
void queue(NetHooks& hooks, PushQueue<Message> RunState::*pushes) {
  // The member pointer picks the queue inside RunState, and the message type follows from it. Each
  // message is stored with the role id current on arrival, so a later reader can tell which role
  // it came for. No GameManager is required.
  hooks.onPush<Message>([pushes](Connection&, const std::shared_ptr<Message>& message) {
    (RunState::instance().*pushes).push(message, RoleManager::currentRoleID());
    return true;
  });
}

}  // namespace

void registerLobbyPushes() {
  auto& hooks = NetHooks::instance();
  // This assigns the single onMessage function instead of adding a listener, so it replaces one
  // that was set before.
  hooks.onMessage = [] { LobbySession::instance().isGameJustBackFromDeActive = false; };

  // Nobody else sees these.
  static constexpr bool keep = true;
  // Registered directly, not through on(), so that the settings are taken even while there is no
  // GameManager.
  hooks.onPush<XMO_Client_Config>([](Connection&, const auto& message) {
    takeSettings(*message);
    return keep;
  });
  queue(hooks, &RunState::serverNotice);
  queue(hooks, &RunState::serverBonus);
  queue(hooks, &RunState::serverBillboard);
  // The account receives total_money, while the earned-gems event reports current_money. Swapping
  // the two would set the wrong amount.
  on<XMO_Burstly_Reward>(hooks, keep, [](const auto& m) {
    PlayerAccount::instance().setDiamond(m->total_money, m->role_message_id, true);
    AnalyticsIOS::logEvent_Burstly_EarnDiamonds(m->current_money, m->total_money);
    AnalyticsIOS::logEvent_GemsEarned(m->current_money, "Burstly Offerwall");
  });
  on<XMO_New_User>(hooks, keep, [](const auto&) { Burstly::trackingAPI(); });
  on<XMO_DayChallenge_200>(hooks, keep, [](const auto& m) { Missions::instance().setDayChalleng(m); });
  on<XMO_Day_Challenge_Get_Failed>(hooks, keep, [](const auto& m) { Missions::instance().setDayChallengTime(*m); });
  on<XMO_Facebook_Friends_Has_Fund_S2c>(hooks, keep,
                                        [](const auto& m) { SocialAccount::instance().noRewardFund(m->has_fund); });
  on<XMO_Facebook_Friends_Change_S2c>(hooks, keep, [](const auto& m) { SocialIOS::friends().syncFriendPage(*m); });
  on<XMO_Facebook_Friends_Elsewhere_Login_S2c>(hooks, keep,
                                               [](const auto&) { SocialIOS::friends().signalConflict.execute(); });
  // The result is worked out for each message, which on() cannot do. isUnPrepare() is asked after
  // takeBattleServer() has run, so it sees the state which that call left, and it is asked without
  // a lobby too.
  hooks.onPush<XMO_Team_Base_Battle_Server_Info>([](Connection&, const auto& message) {
    if (GameManager::instance()) takeBattleServer(*message);
    return op::LegionTeam::isUnPrepare();
  });

  // These are applied before the others hear of them.
  static constexpr bool pass = false;
  on<XMO_Facebook_Friends_S2c>(hooks, pass, [](const auto&) { SocialIOS::friends().takePage(); });
  on<XMO_Sales_Promotion_List>(hooks, pass, [](const auto& m) { takeOffers(*m); });
  on<XMO_Active_Promotion_List>(hooks, pass, [](const auto& m) { Sales::instance().pushActives(*m); });
  // on() hides the connection from its function, but the speed test needs the one that the list
  // came through. It also starts without a GameManager.
  hooks.onPush<XMO_PingList>([](Connection& lobby, const auto& message) {
    SpeedTester::start(&lobby, message);
    return pass;
  });
  on<XMO_Thumbnail_List>(hooks, pass, [](const auto& m) { Rankings::instance().takeMainSeason(m); });
  // The flag and the notice belong together. The shared message is handed on, not a copy of its
  // fields, and the listeners who hear it next get the same object.
  on<XMO_Group_Notice>(hooks, pass, [](const auto& m) {
    Rankings::instance().needShowSeasonAvatar = true;
    Rankings::instance().groupNotice = m;
  });
  on<XMO_Team_Base_Info>(hooks, pass, [](const auto& m) { LegionTeams::instance().handlerXMOLegionTeamInfo(m); });
  on<XMO_Team_Base_Infos>(hooks, pass, [](const auto& m) { LegionTeams::instance().handlerXMOLegionTeamInfos(*m); });
  on<XMO_Team_Base_Remove>(hooks, pass, [](const auto& m) { LegionTeams::instance().handlerXMOLegionTeamRemove(*m); });
  on<XMO_Legion_Arena_Cup_Info>(hooks, pass, [](const auto& m) { ClanRecords::instance().legionArenaCupInfo = m; });
  on<XMO_Got_Super_Tank>(hooks, pass, [](const auto& m) { takeSuperTank(*m); });
  // As with the group notice, the data is stored along with a flag that asks for it to be shown;
  // other listeners are called after both are set.
  on<XMO_Legion_Arena_Fight_Info>(hooks, pass, [](const auto& m) {
    ClanRecords::instance().legionArenaFightInfo = m;
    ClanRecords::instance().needShowFightInfo = true;
  });
  on<XMO_Team_Base_Request_Battle_Server_Info_Result>(hooks, pass, [](const auto& m) { failBattleServer(*m); });
  on<XMO_Legion_Vs_Legion_Dispatch_Subserver_Failed>(
      hooks, pass, [](const auto& m) { Presenter::instance().createTopDialog(m->err_str); });
  on<XMO_Vip_Info>(hooks, pass, [](const auto& m) { takeVip(*m); });
  on<XMO_GameResult_200>(hooks, pass, [](const auto& m) { BattleResults::instance().gameResult(m); });
  on<XMO_Simply_Tank_Info>(hooks, pass, [](const auto& m) { OwnedTanks::instance().updateTankInfo(*m); });
  on<XMO_Battle_Activity_Data>(hooks, pass,
                               [](const auto& m) { BattleActivities::instance().setBattleActivityData(m); });
  on<XMO_Battle_Activity_Ticket>(hooks, pass,
                                 [](const auto& m) { BattleActivities::instance().setBattleActivityTicket(m); });
  on<XMO_Achievement_Finish>(hooks, pass, [](const auto& m) { Achievements::instance().setAchievementFinish(*m); });
  on<XMO_Achievement_Login_Finish>(hooks, pass,
                                   [](const auto&) { Achievements::instance().setAchievementLoginFinish(); });
  // updateInfos is null until the first such message, so its readers must check it.
  on<XMO_Update_Info>(hooks, pass, [](const auto& m) { LobbySession::instance().updateInfos = m; });
  on<XMO_Notify_Gc_Bind>(hooks, pass, [](const auto&) {
    RoleManager::instance().showNeedBindGC();
    LobbySession::instance().needShowOptionUserInfoPrompt = true;
  });
  on<XMO_Guide_Update_Info>(hooks, pass, [](const auto&) { LobbySession::instance().needShowOptionNewsPrompt = true; });
  on<XMO_Guide_Personal_Info>(hooks, pass, [](const auto&) { announceStatistics(); });
  on<XMO_Income_And_Expenses>(hooks, pass, [](const auto& m) {
    PlayerAccount::instance().xIncomeAndExpensesInfo(m);
    AnalyticsIOS::trackPlayLevelUp();
  });
}

}  // namespace karvo
