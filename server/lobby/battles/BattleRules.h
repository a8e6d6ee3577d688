#pragma once

#include "server/host/BattleHost.h"
#include "server/lobby/Lobby.h"

namespace karvo {

// What a player of that role gets into battle with.
Fighter fighterOf(const Lobby& lobby, const StoredPlayer& player);

BattleSetup battleOf(uint32_t type, uint32_t map, uint32_t activity);

// Where the client finds the seat.
template <class Info>
void describeSeat(const Lobby& lobby, const BattleSeat& seat, Info& info) {
  info.session_id = seat.session_id;
  info.role_battle_id = seat.role_battle_id;
  info.bs_ip = "127.0.0.1";
  info.bs_port = static_cast<uint32_t>(lobby.battles.port());
}

// The energy that a battle costs the player now.
uint32_t energyCost(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t activity = 0);
void chargeEnergy(const Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t activity = 0);

// Pays for a battle that is over, and tells the player.
void finishBattle(Lobby& lobby, const BattleOutcome& outcome);

}  // namespace karvo
