#pragma once

#include "server/lobby/Lobby.h"

namespace karvo {

// How long a component's next level takes, without the tank's own factor, as messages tell it.
uint32_t upgradeSeconds(const Lobby& lobby, const StoredTank& tank, const StoredUpgrade& upgrade);
// What is left of it, in real seconds; 0 where none is under way.
uint32_t upgradeLeft(const Lobby& lobby, const StoredPlayer& player, const StoredUpgrade& upgrade);

// Tells clients how their countdowns stand after VIP time has changed their speed.
void sendCountdowns(Lobby& lobby, StoredPlayer& player);

}  // namespace karvo
