#pragma once

#include <cstdint>
#include <string>

namespace karvo::BattleLobby {

// What a battle reads and changes of the lobby's state. Without a lobby, as in tests, nothing is locked and nothing
// is told.

bool isScopeUnlock();
bool isN2oUnlock();
bool hasResult();         // the battle is over, whatever its own line has told
bool hasOfflineResult();  // the server has ended the battle for this player

void setTeam(uint32_t team);
void setSides(uint32_t team1Score, uint32_t team2Score, uint32_t team1Kills, uint32_t team2Kills);
void showActivityInfo();  // the HUD explains the event that the battle belongs to
void back2Root();

// The mode in which the table of technologies has one triggered; -1 for one that it lacks.
int triggerModeOf(uint32_t techType);

}  // namespace karvo::BattleLobby
