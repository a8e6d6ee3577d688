#pragma once

#include <string>
#include <vector>

#include "server/lobby/Lobby.h"

namespace karvo {

inline constexpr uint32_t memberLimit = 30;

const StoredMember* memberOf(const StoredArmy& army, uint32_t roleID);
StoredMember* memberOf(StoredArmy& army, uint32_t roleID);

// The sum of its members' scores, of the season or of all time.
uint32_t scoreOf(const StoredArmy& army, bool isSeason);
uint32_t clanLevel(const StoredArmy& army);

// All clans, the best first.
std::vector<const StoredArmy*> rankedArmies(const Lobby& lobby, bool isSeason);

void addMember(Lobby& lobby, StoredArmy& army, StoredPlayer& player, uint32_t access);

}  // namespace karvo
