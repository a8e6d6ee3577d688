/*
 * Connects the network layer, the lower lobby parts and the interface to the lobby's themes
 * through function hooks, so those layers can call upward without including the lobby. The three
 * fill functions each serve one layer, and fillLobbyHooks runs them all. Lambdas look up their
 * themes when called, not when stored, so hooks filled once still reach themes that a new
 * GameManager has made anew.
 */
#include "lobby/game/Hooks.h"

#include "base/Application.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/LobbyHooks.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/Battles.h"
#include "lobby/chat/GlobalChannel.h"
#include "lobby/clan/Corps.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/Request.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/Connection.h"
#include "net/NetHooks.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "ui/UIHooks.h"

namespace karvo {

namespace {

void fillNetHooks() {
  auto& net = NetHooks::instance();
  net.currentRoleID = RoleManager::currentRoleID;
  // Before the first start there is no GameManager, and the short circuit answers false without
  // touching LobbySession.
  net.isGameDeactived = [] { return GameManager::instance() && LobbySession::instance().isGameDeactived; };
  net.last_active_time = [] { return RunState::instance().last_active_time; };
  net.onPlayerLogoff = [](const std::string& reason) { LobbySession::onPlayerLogoff(reason); };
  net.pingResult = [](std::shared_ptr<XMO_PingResult> result) {
    LobbySession::instance().pingResult = std::move(result);
  };
  // The three listeners started on a connection are the same three ended in terminateListeners; a
  // new one belongs in both places.
  net.initiateListeners = [](Connection& session) {
    Corps::instance().initiate(&session);
    GlobalChannel::instance().initiate(&session);
    AnalyticsIOS::initiate(&session);
  };
  net.terminateListeners = [] {
    Corps::instance().terminate();
    GlobalChannel::instance().terminate();
    AnalyticsIOS::terminate();
  };
  registerLobbyPushes();
}

void fillLowerRooms() {
  auto& hooks = LobbyHooks::instance();
  hooks.isLobbyThere = [] { return GameManager::instance() != nullptr; };
  hooks.back2Root = [] { LobbySession::back2Root(); };
  hooks.updateTheGame = [] { LobbySession::instance().updateTheGame(); };
  hooks.joinTutorialBattle = [] { Battles::instance().joinBattle(); };
  hooks.findFriend = [](uint32_t role) -> LobbyHooks::Friend {
    return {SocialIOS::findFriendUid(role), SocialIOS::findFriendPicture(role)};
  };
  hooks.leaveSocialNetwork = [] {
    // Logging out is skipped when no social account exists.
    if (SocialAccount::hasSocialAccount()) SocialIOS::logout();
  };
  hooks.startReports = AnalyticsIOS::start;
  hooks.stopReports = AnalyticsIOS::stop;
  hooks.reportVip = [](uint32_t vipId, uint32_t diamonds) {
    constexpr const char* packs[] = {"", "1 Day", "3 Day", "7 Day", "30 Day"};
    // The id is the index into the names: 3 reports "7 Day". The bound drops ids of 5 and above,
    // which would read past the array.
    if (vipId < std::size(packs)) AnalyticsIOS::buyMedal(packs[vipId], diamonds);
  };

  // Each theme adds its own request rows to the one shared table.
  auto& table = RequestTable::instance();
  PlayerAccount::addRequests(table);
  OwnedTanks::addRequests(table);
  Rewards::addRequests(table);
  Corps::addRequests(table);
  Battles::addRequests(table);
  LobbySession::addRequests(table);
}

void fillInterfaceHooks() {
  auto& ui = UIHooks::instance();
  ui.showTime = [](double milliseconds) { return GameTexts::getShowTimeString(milliseconds); };
  ui.playTime = PlayerGoods::getCurrentGameplayTime;
  ui.outGame = [] { LobbySession::instance().OutGame(); };
  ui.takeLoadingFrame = []() -> std::optional<int> {
    auto& steps = GameStepManager::instance();
    // Reading the frame also lowers the flag, so it is handed out once; a second call returns
    // nothing.
    if (!std::exchange(steps.isRookieOnLoading, false)) return {};
    return steps.isRookieOnLoadingFrame;
  };
  ui.keepLoadingFrame = [](int frame) {
    auto& steps = GameStepManager::instance();
    // A frame is stored only while the flag is up, so reports after takeLoadingFrame don't change
    // the kept number.
    if (steps.isRookieOnLoading) steps.isRookieOnLoadingFrame = frame;
  };
  ui.unlockTutorial = [] {
    // Without a step overlay on show there is nothing to unlock.
    if (auto* overlay = StepOverlay::instance()) overlay->unlockExcept();
  };
  ui.energy = []() -> UIHooks::Energy {
    // Until a price is known the interface gets a default Energy, which also guards the
    // dereference below.
    if (!Energy::instance().energyPrice) return {};
    const auto& price = *Energy::instance().energyPrice;
    return {double(price.energy_current), double(price.energy_max), Energy::instance().energyRefillPrice(),
            static_cast<double>(Energy::instance().energyResumeTime)};
  };
  ui.account = []() -> UIHooks::Account {
    const auto* player = PlayerAccount::player();
    // With no player record yet, the interface gets an empty account.
    if (!player) return {};
    return {player->nickname, player->level, player->role_id, RoleManager::instance().localGameCenterNickname};
  };
  ui.plansOnSale = [] {
    std::vector<int> types;
    // Collects the ids of the technology types whose "sale_in" value GameTables counts as on sale,
    // in table order.
    for (const auto& row : GameTables::TECH_TYPE()) {
      if (GameTables::onSale(row.whole("sale_in"))) types.push_back(static_cast<int>(row["id"].integer()));
    }
    return types;
  };

  auto& texts = Application::current()->ensure<LTPlayer>();
  // Asked at each use, so a changed nickname shows without filling the hooks again.
  texts.nickname = [] { return PlayerAccount::currentNickName(); };
  texts.roleId = RoleManager::currentRoleID;
}

}  // namespace

void fillLobbyHooks() {
  fillNetHooks();
  fillLowerRooms();
  fillInterfaceHooks();
}

}  // namespace karvo
