#pragma once

#include <filesystem>
#include <unordered_map>

#include "net/packet/Clan.h"
#include "net/packet/Player.h"

namespace karvo {
#define ELEMENT PACKET_ELEMENT
#include "server/lobby/State.def"

// Everybody and everything that the host knows, in one file.
class World : public StoredWorld {
 public:
  // Reads the file where there is one. Throws std::runtime_error for one that it cannot read, so that a
  // damaged state is never overwritten.
  explicit World(std::filesystem::path file);

  uint32_t newID() { return ++last_id; }
  // A reference is good until the next player or clan is added.
  StoredPlayer& addPlayer();
  StoredArmy& addArmy();
  void removeArmy(uint32_t id);
  StoredPlayer* player(uint32_t roleID);
  StoredArmy* army(uint32_t armyID);

  // Writes the file when something has changed.
  bool save();
  bool hasChanged = false;

 private:
  std::filesystem::path file_;
  std::unordered_map<uint32_t, size_t> playerIndex_;
};

}  // namespace karvo
