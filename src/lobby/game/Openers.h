#pragma once

#include <cstdint>

namespace karvo {

// What a tap on a name opens in the clan screen. Whoever is in a battle team is first asked to leave it; 0 is nobody.
void openPlayer(uint32_t roleId);  // the player's statistics
void openClan(uint32_t clanId);    // the clan's page; of the player's own clan its place in the league

}  // namespace karvo
