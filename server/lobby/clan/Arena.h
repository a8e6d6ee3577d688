#pragma once

#include <cstdint>
#include <vector>

namespace karvo {

class Lobby;
struct StoredArmy;

// A battle of one clan against another, while it is fought.
struct ClanBattle {
  struct Side {
    uint32_t army_id = 0;
    std::vector<uint32_t> roles;
  };
  uint32_t type = 0;
  Side sides[2];     // the teams 1 and 2
  int32_t news = 0;  // what the clan of the first reads of it
};

// Moves the cups of both clans and keeps the result in their histories.
void endClanBattle(Lobby& lobby, uint32_t id, int winner);

// The five leagues of clans, of which 1 is the highest. A clan enters the lowest with its first battle.
namespace clanLeague {
constexpr uint32_t Highest = 1, Lowest = 5;

constexpr uint32_t cupsFor(bool isVictory) { return isVictory ? 3 : 1; }

// The clans of a league, the best first.
std::vector<const StoredArmy*> clansOf(const Lobby& lobby, uint32_t group);
uint32_t placeOf(const Lobby& lobby, const StoredArmy& army);  // from 1; 0 without a league

// Who rises and who falls when the season ends, by their places; 0 is nobody.
struct Moves {
  uint32_t riseFrom = 0, riseTo = 0, fallFrom = 0, fallTo = 0;
};
Moves movesOf(const Lobby& lobby, uint32_t group);
void endSeason(Lobby& lobby);
}  // namespace clanLeague

}  // namespace karvo
