#pragma once

#include <filesystem>
#include <unordered_map>

#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {
#define ELEMENT PACKET_ELEMENT
#include "server/lobby/State.def"

// Everybody and everything that the host knows. What has changed since the state file was written stands in a journal
// beside it, a line a round.
class HostWorld : public StoredWorld {
 public:
  // Reads both where they are there. Throws std::runtime_error for what it cannot read, so that a damaged state is
  // never overwritten, and where it cannot write.
  explicit HostWorld(std::filesystem::path file);
  ~HostWorld();
  HostWorld(const HostWorld&) = delete;
  HostWorld& operator=(const HostWorld&) = delete;

  uint32_t newID() { return ++last_id; }
  // A reference is good until the next player or clan is added.
  StoredPlayer& addPlayer();
  StoredArmy& addArmy();
  void removeArmy(uint32_t id);
  StoredPlayer* player(uint32_t roleID);
  StoredArmy* army(uint32_t armyID);

  // Makes what has changed outlive the host. False where the disk does not take it; the next call tries again.
  bool commit();
  // The same, and writes the state file anew.
  bool save();
  bool hasChanged = false;

 private:
  void read(const std::filesystem::path& journal);
  void adopt(const StoredWorld& changes);
  StoredWorld takeChanges();
  void rewrite();

  std::filesystem::path file_;
  int journal_ = -1;  // none where another host has it
  size_t journalSize_ = 0;
  size_t longestJournal_ = 0;  // then the state file is due
  std::string unwritten_;
  StoredWorld known_;  // as the journal has it
  std::unordered_map<uint32_t, size_t> playerIndex_;
};

}  // namespace karvo
