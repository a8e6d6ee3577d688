#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace karvo {

class Lobby;
struct StoredPlayer;

// Players of one clan who go into battle together; the first is the leader.
struct Team {
  enum Status { Gathering, Started, Leaving };
  int32_t id = 0;
  uint32_t activity = 0;
  uint32_t type = 0;
  uint32_t map = 0;
  Status status = Gathering;
  uint32_t nextAt = 0;  // when it goes on by itself
  int32_t news = 0;     // the invitation that the clan reads
  std::vector<uint32_t> members;
  std::vector<uint32_t> coming;  // robots who were invited; one joins every second
};

void leaveTeam(Lobby& lobby, uint32_t roleID);
// Opens the battles of teams that have waited long enough.
void tickTeams(Lobby& lobby);
// All teams that the player may see.
void sendTeams(Lobby& lobby, StoredPlayer& player);
// The leader's order to go; returns what stands against it, or "". All members hear of it by `tellTeam`.
std::string startTeam(Lobby& lobby, uint32_t roleID);
void tellTeam(Lobby& lobby, uint32_t roleID);
// A robot of the player's clan sets up a team and invites. False where the clan has none that is free.
bool letRobotInvite(Lobby& lobby, const StoredPlayer& player, uint32_t type);

}  // namespace karvo
