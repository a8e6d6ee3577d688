#pragma once

#include <cstdint>

namespace karvo {

class Lobby;
struct StoredArmy;
struct StoredPlayer;

// Robots as clan mates: they answer requests, and find their way into players' clans.
void tickCompany(Lobby& lobby, uint32_t previous);
// A robot without a clan joins this one, or asks to; false where none may or is left.
bool recruit(Lobby& lobby, StoredArmy& army);

// 0 away, 1 there, 2 in battle. Robots come and go by the hour.
uint32_t onlineStateOf(const Lobby& lobby, const StoredPlayer& player);

}  // namespace karvo
