#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "entry/states/SceneState.h"
#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleHooks.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/GameCenterIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/TopUIBase.h"

namespace karvo {

namespace {

constexpr size_t keptResults = 20;  // of other battles

void closeBattleSession() {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->safeCloseConnection();
}

// The column that names an achievement in this edition; null where nobody knows them.
const char* achievementColumn(const Configuration& config) {
  if (config.isIOSDevice) {
    return config.isApplicationKoreaLaunch() ? "achievements_code_ios_korea" : "achievements_code_ios";
  }
  if (config.isApplicationVUZLaunch()) return "achievements_code_vuz";
  if (config.device.bundleID.ends_with(".debug")) return "achievements_code_debug";
  return config.PACKAGE_PLATFORM == 0 ? "achievements_code_row" : nullptr;
}

// Back to the lobby, on the screen that belongs to the battle just played.
void leaveBattle() {
  auto* states = StateController::instance();
  if (!states) return;
  if (!GameStepManager::isAvatarTutorialFirstBattle()) {
    states->back(FirstScreen::GameResult);
    return;
  }
  const auto screen = configuration().isZOZevoduva ? FirstScreen::Garage : FirstScreen::Main;
  const auto& stack = states->stateStack();
  if (std::find(stack.begin(), stack.end(), StateId::ExhibitionState) != stack.end()) {
    states->back(screen);
  } else {
    states->replaceMainState(StateId::ExhibitionState, screen);
  }
}

}  // namespace

void GameManager::joinBattle() {
  auto& presenter = Presenter::instance();
  if (MAP_INFO().size() < 2) {
    presenter.createDialog({.content = "SERVER_ERROR_NO_MAP"});
    return;
  }
  presenter.createWaiting();
  GameDataManager::requestData(
      GameDataManager::BATTLE_JOIN_TYPE, true,
      [](const op::Reply&) {
        Presenter::instance().setWaitingPrepared();
        Presenter::instance().playSound("enter_battle");
      },
      [](const op::Reply&) { Presenter::instance().destoryWaiting(); },
      {BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, MAP_INFO()[1]["map_id"], 0});
}

void GameManager::onGameOver() {
  auto& presenter = Presenter::instance();
  if (presenter.haveLoadingView()) {
    leaveBattle();
    return;
  }
  presenter.preloadBattleLoading();
  presenter.createWaitingResource(leaveBattle);
}

void GameManager::onGameQuit() {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->sendMessage(XMO_BC_Quit());
  finishGame();
}

void GameManager::finishGame() {
  if (const auto& finish = BattleHooks::instance().finishGame) finish();
}

void GameManager::onBattleAlreadyOver() {
  closeBattleSession();
  Presenter::instance().createTopDialog("BATTLE_ALREADY_OVER", [] {
    if (auto* game = instance()) game->onGameQuit();
  });
}

void GameManager::gameResult(const Shared<XMO_GameResult_200>& result) {
  if (result->role_battle_id == battleID) {
    gameResultInfo = result;
    const bool isLate = std::exchange(needHandleGameResult, false);
    if (isLate) {
      handleGameResultChest(*result, false);
    } else {
      needHandleGameResultChest = true;
    }
    handleGameResult(*result, isLate);
    closeBattleSession();
  } else {
    otherResults_.push_back(result);
    if (otherResults_.size() > keptResults) otherResults_.erase(otherResults_.begin());
  }
  if (result->rank_level_new > result->rank_level_old) updateAchievements(1, result->rank_level_new);
}

void GameManager::handleGameResult(const XMO_GameResult_200& result, bool playSound) {
  const uint32_t serial = result.role_message_id;
  setDiamond(result.current_money - std::min(result.current_money, result.level_up_money), serial, playSound);
  setEnergy(result.current_energy, serial, playSound);
  setFund(result.current_fund, serial, playSound);
}

void GameManager::handleGameResultChest(const XMO_GameResult_200& result, bool needShow,
                                        std::function<void()> callback) {
  needHandleGameResultChest = false;
  // A copy, because a reward's callback may end the result.
  const auto changes = result.resources_change_list;
  const uint32_t serial = result.role_message_id;
  if (changes.empty() && callback) callback();
  for (size_t i = 0; i < changes.size(); ++i) {
    setBouns(changes[i], serial, needShow, i + 1 == changes.size() ? std::move(callback) : nullptr);
  }
}

void GameManager::handleGameResulRankAndExp(const XMO_GameResult_200& result) {
  auto* player = xAttributeInfo();
  if (!player) return;
  const uint32_t level = result.role_level_new;
  const uint32_t rank = result.rank_level_new;
  for (const auto& map : MAP_INFO()) {
    const double needsLevel = map["level_required"].number();
    const double needsRank = map["rank_required"].number();
    const bool wasOpen = player->level >= needsLevel && player->rank_level >= needsRank;
    if (!wasOpen && level >= needsLevel && rank >= needsRank) new_battles.push_back(map.whole("map_id"));
  }
  const uint32_t downloads = configuration().ENALBE_DOWNLOAD_LEVEL;
  if (configuration().isMobileDevice && player->level < downloads && level >= downloads) {
    Presenter::instance().downloadMaps();
  }
  setRankExpLevelUp(result.level_up_bonus_list, result.role_message_id);
  setExp(result.current_exp, level, result.role_message_id);
  setScore(result.current_exploit, rank, result.role_message_id);
}

void GameManager::updateAchievements(uint32_t oldRank, uint32_t newRank) {
  const auto& config = configuration();
  const Value& loaded = GameCenterIOS::state().gameCenterAchivevment;
  const char* column = achievementColumn(config);
  if (newRank <= 1 || !column || !(config.isAndroidDevice || (config.isIOSDevice && loaded.isList()))) return;

  for (uint32_t rank = std::max(oldRank, 1u) + 1; rank <= newRank; ++rank) {
    const auto code = ACHIEVEMENTS().find("achievements_id", rank - 2)[column].text();
    const auto& list = loaded.list();
    const bool isComplete = std::any_of(list.begin(), list.end(), [&](const Value& entry) {
      return entry["id"].text() == code && std::lround(entry["value"].number()) == 100;
    });
    if (!code.empty() && !isComplete) GameCenterIOS::reportAchievement(code, config.isIOSDevice ? 100 : 0);
  }
}

void GameManager::setNewAttributeInfo() {
  if (!TopUIBase::instance()) return;
  setExp();
  setScore();
  setNickName();
  setNationality();
  setDiamond();
  setFund();
  setEnergy();
  auto* steps = GameStepManager::instance();
  if (steps && !GameStepManager::isOutOfGamestep()) steps->enterNowRookieGameStep(false);
}

}  // namespace karvo
