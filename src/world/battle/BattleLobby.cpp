#include "world/battle/BattleLobby.h"

#include "lobby/GameManager.h"
#include "lobby/services/AnalyticsIOS.h"
#include "net/packet/Lists.h"

namespace karvo {

bool BattleLobby::isScopeUnlock() {
  const auto* game = GameManager::instance();
  return !game || game->isScopeUnlock();
}

bool BattleLobby::isN2oUnlock() {
  const auto* game = GameManager::instance();
  return !game || game->isN2oUnlock();
}

bool BattleLobby::hasOfflineResult() {
  const auto* game = GameManager::instance();
  return game && game->gameResultInfo && game->gameResultInfo->is_offline != 0;
}

void BattleLobby::setTeam(uint32_t team) {
  if (auto* game = GameManager::instance()) game->battleTeam = team;
}

void BattleLobby::setSides(uint32_t team1Score, uint32_t team2Score, uint32_t team1Kills, uint32_t team2Kills) {
  auto* game = GameManager::instance();
  if (!game) return;
  game->team1Score = team1Score;
  game->team2Score = team2Score;
  game->team1KillCount = team1Kills;
  game->team2KillCount = team2Kills;
}

void BattleLobby::showActivityInfo() {
  if (auto* game = GameManager::instance()) game->needShowBattleActivityFightInfo = true;
}

void BattleLobby::onPlayerRevive(double secondsLeft, uint32_t diamonds) {
  AnalyticsIOS::onPlayerRevive(secondsLeft, diamonds);
}

void BattleLobby::back2Root() { GameManager::back2Root(); }

int BattleLobby::triggerModeOf(uint32_t techType) {
  const auto row = GameTables::TECH_TYPE().find("id", techType);
  return row ? static_cast<int>(row["trigger_mode"].integer()) : -1;
}

}  // namespace karvo
