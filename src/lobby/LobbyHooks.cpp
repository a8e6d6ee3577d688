#include "lobby/LobbyHooks.h"

#include "engine/resource/LT.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/OpHooks.h"
#include "lobby/services/AnalyticsIOS.h"
#include "net/NetHooks.h"
#include "net/packet/Player.h"
#include "ui/UIHooks.h"

namespace karvo {

namespace {

void fillNetHooks() {
  auto& net = NetHooks::instance();
  net.currentRoleID = RoleManager::currentRoleID;
  net.isGameDeactived = [] { return GameManager::instance() && GameManager::instance()->isGameDeactived; };
  net.last_active_time = [] { return GameManager::run().last_active_time; };
  net.onPlayerLogoff = [](const std::string& reason) { GameManager::onPlayerLogoff(reason); };
  net.pingResult = [](std::shared_ptr<XMO_PingResult> result) {
    if (auto* game = GameManager::instance()) game->pingResult = std::move(result);
  };
  net.initiateListeners = [](Connection& session) {
    Corps::instance().initiate(&session);
    AnalyticsIOS::initiate(&session);
  };
  net.terminateListeners = [] {
    Corps::instance().terminate();
    AnalyticsIOS::terminate();
  };
  registerLobbyPushes();

  auto& operations = op::OpHooks::instance();
  operations.setBalances = [](uint32_t diamond, uint32_t energy, uint32_t serial) {
    auto* game = GameManager::instance();
    if (!game) return;
    game->setDiamond(diamond, serial);
    game->setEnergy(energy, serial);
  };
  operations.setBattleID = [](uint32_t id) {
    if (auto* game = GameManager::instance()) game->battleID = id;
  };
  operations.setFacebookBonuses = [](bool sign, bool invite) {
    GameManager::run().isFacebookSignBonusReceived = sign;
    GameManager::run().isFacebookInviteBonusReceived = invite;
  };
}

void fillInterfaceHooks() {
  auto& ui = UIHooks::instance();
  ui.showTime = [](double milliseconds) { return GameManager::getShowTimeString(milliseconds); };
  ui.playTime = GameManager::getCurrentGameplayTime;
  ui.outGame = [] {
    if (auto* game = GameManager::instance()) game->OutGame();
  };
  ui.takeLoadingFrame = []() -> std::optional<int> {
    auto* steps = GameStepManager::instance();
    if (!steps || !std::exchange(steps->isRookieOnLoading, false)) return {};
    return steps->isRookieOnLoadingFrame;
  };
  ui.keepLoadingFrame = [](int frame) {
    auto* steps = GameStepManager::instance();
    if (steps && steps->isRookieOnLoading) steps->isRookieOnLoadingFrame = frame;
  };
  ui.unlockTutorial = [] {
    if (auto* overlay = StepOverlay::instance()) overlay->unlockExcept();
  };
  ui.energy = []() -> UIHooks::Energy {
    const auto* game = GameManager::instance();
    if (!game || !game->energyPrice) return {};
    const auto& price = *game->energyPrice;
    return {double(price.energy_current), double(price.energy_max), game->energyRefillPrice(),
            static_cast<double>(game->energyResumeTime)};
  };
  ui.account = []() -> UIHooks::Account {
    const auto* roles = RoleManager::instance();
    const auto* player = GameManager::player();
    if (!player || !roles) return {};
    return {player->nickname, player->level, player->role_id, roles->localGameCenterNickname};
  };
  ui.plansOnSale = [] {
    std::vector<int> types;
    for (const auto& row : GameTables::TECH_TYPE()) {
      if (GameTables::onSale(row.whole("sale_in"))) types.push_back(static_cast<int>(row["id"].integer()));
    }
    return types;
  };

  auto& texts = Application::current()->ensure<LTPlayer>();
  texts.nickname = [] { return GameManager::currentNickName(); };
  texts.roleId = RoleManager::currentRoleID;
}

}  // namespace

void fillLobbyHooks() {
  fillNetHooks();
  fillInterfaceHooks();
}

}  // namespace karvo
