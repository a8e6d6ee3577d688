/*
 * Connects the network and interface layers to the lobby by filling the function slots of
 * NetHooks, UIHooks and LTPlayer, so that those layers can ask for lobby data. The lambdas capture
 * nothing and look their objects up when called, so a slot filled once does not hold on to an
 * account or a screen. fillLobbyHooks also leads to registerLobbyPushes, which adds the handlers
 * for server messages.
 */
#include "lobby/LobbyHooks.h"

#include "base/Application.h"
#include "engine/resource/LT.h"
#include "lobby/GameManager.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/RunState.h"
#include "lobby/account/Energy.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/chat/GlobalChannel.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/AnalyticsIOS.h"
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
  // Without a lobby controller the answer is false, and the session is not asked.
  net.isGameDeactived = [] { return GameManager::instance() && LobbySession::instance().isGameDeactived; };
  net.last_active_time = [] { return RunState::instance().last_active_time; };
  net.onPlayerLogoff = [](const std::string& reason) { LobbySession::onPlayerLogoff(reason); };
  net.pingResult = [](std::shared_ptr<XMO_PingResult> result) {
    LobbySession::instance().pingResult = std::move(result);
  };
  net.initiateListeners = [](Connection& session) {
    Corps::instance().initiate(&session);
    GlobalChannel::instance().initiate(&session);
    AnalyticsIOS::initiate(&session);
  };
  // Undoes initiateListeners for the same three listeners; one added there needs its counterpart
  // here.
  net.terminateListeners = [] {
    Corps::instance().terminate();
    GlobalChannel::instance().terminate();
    AnalyticsIOS::terminate();
  };
  registerLobbyPushes();
}

void fillInterfaceHooks() {
  auto& ui = UIHooks::instance();
  ui.showTime = [](double milliseconds) { return GameTexts::getShowTimeString(milliseconds); };
  ui.playTime = PlayerGoods::getCurrentGameplayTime;
  ui.outGame = [] { LobbySession::instance().OutGame(); };
  ui.takeLoadingFrame = []() -> std::optional<int> {
    auto& steps = GameStepManager::instance();
    // Reading the flag also clears it, so a saved frame is handed out once: the next call returns
    // nothing until isRookieOnLoading is set again.
    if (!std::exchange(steps.isRookieOnLoading, false)) return {};
    return steps.isRookieOnLoadingFrame;
  };
  ui.keepLoadingFrame = [](int frame) {
    auto& steps = GameStepManager::instance();
    // Once takeLoadingFrame has cleared the flag, later frames are ignored.
    if (steps.isRookieOnLoading) steps.isRookieOnLoadingFrame = frame;
  };
  ui.unlockTutorial = [] {
    if (auto* overlay = StepOverlay::instance()) overlay->unlockExcept();
  };
  ui.energy = []() -> UIHooks::Energy {
    // Without a price message the interface gets a default Energy; the dereference below relies on
    // this check.
    if (!Energy::instance().energyPrice) return {};
    const auto& price = *Energy::instance().energyPrice;
    return {double(price.energy_current), double(price.energy_max), Energy::instance().energyRefillPrice(),
            static_cast<double>(Energy::instance().energyResumeTime)};
  };
  ui.account = []() -> UIHooks::Account {
    const auto* player = PlayerAccount::player();
    if (!player) return {};
    return {player->nickname, player->level, player->role_id, RoleManager::instance().localGameCenterNickname};
  };
  ui.plansOnSale = [] {
    std::vector<int> types;
    for (const auto& row : GameTables::TECH_TYPE()) {
      // Only rows on sale pass, and their ids keep the order of the table.
      if (GameTables::onSale(row.whole("sale_in"))) types.push_back(static_cast<int>(row["id"].integer()));
    }
    return types;
  };

  auto& texts = Application::current()->ensure<LTPlayer>();
  texts.nickname = [] { return PlayerAccount::currentNickName(); };
  texts.roleId = RoleManager::currentRoleID;
}

}  // namespace

void fillLobbyHooks() {
  fillNetHooks();
  fillInterfaceHooks();
}

}  // namespace karvo
