/*
 * Starts the tutorial's battle, ends a running one and leads back to the lobby, and also holds the
 * FAK prices, the arena's opening times and the start of the map download. A battle ends through
 * signalFinish, which finishGame raises; onGameQuit tells the server first. onGameOver then brings
 * the player back, waiting for the loading screen's resources if no loading view is up yet. The
 * two arena methods share legion_arena_start_time and both move it forward.
 */
#include "lobby/battles/Battles.h"

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/packages/PackageController.h"
#include "engine/packages/PackageRecords.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/WaitingRequest.h"
#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/DataTable.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

// Moves the start time by one gap per call, so a time that is several gaps old catches up over
// several calls. A gap of 30 minutes adds 1,800,000 milliseconds.
void Battles::updateLegionAneara() {
  if (!GameSettings::haveSettings() || !PlayerAccount::player() || frameTime() < legion_arena_start_time) return;
  legion_arena_start_time += int64_t{GameSettings::whole("legion_arena_join_time_gap")} * 60'000;
}

// The result is a count, not a yes or no: maps that allow FAK and ask for no more than the
// player's level. Without a player it is 0.
uint32_t Battles::canPlayFAKMap() const {
  const auto* player = PlayerAccount::player();
  const auto& maps = GameTables::MAP_INFO();
  return static_cast<uint32_t>(std::count_if(maps.begin(), maps.end(), [&](const DataRow& map) {
    return map["allow_fak"].truth() && player && map["fak_level_required"].number() <= player->level;
  }));
}

// The start time is that of the next opening, so the current one began a gap earlier. With a gap
// of 60 minutes, a limit of 10 and a start at 12:00, a call at 12:05 moves the start to 13:00,
// finds the opening at 12:00 and allows joining up to and including 12:10.
bool Battles::canJoinLeginArena() {
  if (!GameSettings::haveSettings()) return false;
  const int64_t now = frameTime();
  const int64_t gap = int64_t{GameSettings::whole("legion_arena_join_time_gap")} * 60'000;
  if (now >= legion_arena_start_time) legion_arena_start_time += gap;
  const int64_t opened = legion_arena_start_time - gap;
  return now >= opened && now <= opened + int64_t{GameSettings::whole("legion_arena_join_time_limit")} * 60'000;
}

namespace {

// Each of the two parts is rounded up before they are multiplied, so the price can exceed the
// rounded product. Parts of 2.5 and 4.5 become 3 and 5 and cost 15, not 12.
uint32_t fakCost(const std::string& currency, uint32_t mapFactor) {
  const auto part = [&](const std::string& factor, double by, const std::string& addend) {
    return std::ceil(GameSettings::number("fak_" + currency + factor) * by +
                     GameSettings::number("fak_" + currency + addend));
  };
  if (mapFactor == NOT_SET) mapFactor = 1;
  const double tank = GameTables::getTankBattleGroupByModelId(PlayerGoods::defaultTankId());
  return toUint32(part("_cost_mul", mapFactor, "_cost_add") * part("_cost_mul_mul", tank, "_cost_mul_add"));
}

}  // namespace

uint32_t Battles::get_fak_diamond_cost(uint32_t mapFactor) { return fakCost("diamond", mapFactor); }

uint32_t Battles::get_fak_fund_cost(uint32_t mapFactor) { return fakCost("fund", mapFactor); }

namespace {

// Back to the lobby, on the screen that belongs to the battle just played. The lessons go on from the main screen.
void leaveBattle() {
  auto* states = FiniteStateMachine::instance();
  if (!states) return;
  if (!GameStepManager::isAvatarTutorialFirstBattle()) {
    states->back(Screen::GameResult);
    return;
  }
  // Going back needs a lobby state on the stack. If the lessons' battle began without one, the
  // lobby becomes the main state instead.
  const auto& stack = states->stateStack();
  if (std::find(stack.begin(), stack.end(), StateId::ExhibitionState) != stack.end()) {
    states->back(Screen::Main);
  } else {
    states->replaceMainState(StateId::ExhibitionState, Screen::Main);
  }
}

}  // namespace

void Battles::joinBattle() {
  // The tutorial plays on the second row of the table, index 1, so fewer than two rows must stop
  // here.
  if (GameTables::MAP_INFO().size() < 2) {
    Presenter::instance().createDialog({.content = "SERVER_ERROR_NO_MAP"});
    return;
  }
  requestWaiting(GameDataManager::BATTLE_JOIN_TYPE,
                 {BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, GameTables::MAP_INFO()[1]["map_id"], 0},
                 [] { Presenter::instance().playSound("enter_battle"); });
}

void Battles::onGameOver() {
  auto& presenter = Presenter::instance();
  // With a loading view already up the player leaves at once; otherwise leaveBattle is handed over
  // as the callback for when the resources are there.
  if (presenter.haveLoadingView()) {
    leaveBattle();
    return;
  }
  presenter.preloadBattleLoading();
  presenter.createWaitingResource(leaveBattle);
}

void Battles::onGameQuit() {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->sendMessage(XMO_BC_Quit());
  finishGame();
}

void Battles::finishGame() { signalFinish.execute(); }

void Battles::closeBattleSession() {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->safeCloseConnection();
}

void Battles::onBattleAlreadyOver() {
  closeBattleSession();
  Presenter::instance().createTopDialog("BATTLE_ALREADY_OVER", [] { instance().onGameQuit(); });
}

void Battles::downloadMaps() {
  PackageController& maps = ControllerMaps();
  if (maps.getCurrentStatus() == packages::STATE::PAUSED) return maps.Continue();
  // The flag is set when the download begins, not when it is complete, so later calls do not stop
  // and restart it. A paused download is handled above and can be continued any number of times.
  if (std::exchange(isMapDownloaded, true)) return;
  maps.stop();
  maps.start();
}

}  // namespace karvo
