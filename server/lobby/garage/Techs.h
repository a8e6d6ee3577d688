#pragma once

#include <vector>

#include "server/battle/Techs.h"
#include "server/lobby/Lobby.h"

namespace karvo {

class Random;

// A technology as it works in battle; type None where the tables have no such level.
CarriedTech techInBattle(const Content& content, uint32_t type, uint32_t level);
// Those that the tank carries, in the order of their places.
std::vector<CarriedTech> techsInBattle(const Content& content, const StoredPlayer& player, const StoredTank& tank);
// What a robot of that rank carries.
std::vector<CarriedTech> techsOfRobot(const Content& content, uint32_t rank, Random& random);

// The player knows the technology and its tank carries it, in place of another where there is no room.
// False where the tables have no such level.
bool putTech(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t level);

}  // namespace karvo
