#pragma once

#include <cstdint>
#include <functional>

#include "net/packet/Forward.h"

namespace karvo {

class BattleActivityInfo;

// What may stand between a player and a battle. Where something does, the player is told, or asked for a way out, and
// the answer is false. `again` runs once the obstacle is gone.
namespace JoinChecks {
using Again = std::function<void()>;

bool isWithoutTeam(Again again);
bool hasEnergy(uint32_t cost, Again again);
bool canPlay(uint32_t mapId);
// Only members who were there before the event began fight for their clan.
bool canFightForClan(const BattleActivityInfo& activity);
// For a team that others have formed. Whoever refills the energy for it joins at once.
bool canJoinTeam(const XMO_Legion_Arena_Message& invitation, Again again, Again join);
}  // namespace JoinChecks

}  // namespace karvo
