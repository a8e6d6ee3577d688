/*
 * Gives the battle a narrow way to the lobby's singletons, so that battle code need not include
 * their headers. The questions read the account, the result and the table of technologies, while
 * the setters leave team, scores and kills in Battles for the lobby to read.
 */
#include "world/battle/BattleLobby.h"

#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/LobbySession.h"
#include "net/packet/Lists.h"

namespace karvo {

// Without a GameManager the test stops at its first half and does not touch the account.
bool BattleLobby::isScopeUnlock() { return !GameManager::instance() || PlayerAccount::instance().isScopeUnlock(); }

bool BattleLobby::isN2oUnlock() { return !GameManager::instance() || PlayerAccount::instance().isN2oUnlock(); }

bool BattleLobby::hasResult() { return BattleResults::instance().gameResultInfo != nullptr; }

bool BattleLobby::hasOfflineResult() {
  const auto& result = BattleResults::instance().gameResultInfo;
  // No result yet counts as not offline; the pointer is tested before its field is read.
  return result && result->is_offline != 0;
}

void BattleLobby::setTeam(uint32_t team) { Battles::instance().battleTeam = team; }

void BattleLobby::setSides(uint32_t team1Score, uint32_t team2Score, uint32_t team1Kills, uint32_t team2Kills) {
  Battles::instance().team1Score = team1Score;
  Battles::instance().team2Score = team2Score;
  Battles::instance().team1KillCount = team1Kills;
  Battles::instance().team2KillCount = team2Kills;
}

// The flag is only raised here; whoever shows the information has to lower it.
void BattleLobby::showActivityInfo() { BattleActivities::instance().needShowBattleActivityFightInfo = true; }

void BattleLobby::back2Root() { LobbySession::back2Root(); }

int BattleLobby::triggerModeOf(uint32_t techType) {
  const auto row = GameTables::TECH_TYPE().find("id", techType);
  return row ? static_cast<int>(row["trigger_mode"].integer()) : -1;
}

}  // namespace karvo
