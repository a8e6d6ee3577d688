#pragma once

#include <string>
#include <vector>

#include "server/lobby/Lobby.h"

namespace karvo {

inline constexpr uint32_t memberLimit = 30;

namespace clan {
// Who may join.
enum Mode : uint32_t { Closed = 1, ByRequest = 2, Public = 3 };
// What a member may do: whatever stands before it, too.
enum Access : uint32_t { Member = 1, MayAdmit = 4, MayKick = 5, Manager = 8, Founder = 9 };
}  // namespace clan

const StoredMember* memberOf(const StoredArmy& army, uint32_t roleID);
StoredMember* memberOf(StoredArmy& army, uint32_t roleID);

// Admits whoever sent the request; returns what stands against it, or "".
std::string acceptRequest(Lobby& lobby, StoredArmy& army, const StoredPlayer& by, int32_t messageID);
void postNews(Lobby& lobby, StoredArmy& army, ArmyNews kind, const StoredPlayer& sender,
              const std::string& matter = {});
void tellMembers(Lobby& lobby, const StoredArmy& army, const XMO_Interface& message);

// The sum of its members' scores, of the season or of all time.
uint32_t scoreOf(const StoredArmy& army, bool isSeason);
uint32_t clanLevel(const StoredArmy& army);

// All clans, the best first.
std::vector<const StoredArmy*> rankedArmies(const Lobby& lobby, bool isSeason);

void addMember(Lobby& lobby, StoredArmy& army, StoredPlayer& player, uint32_t access);

}  // namespace karvo
