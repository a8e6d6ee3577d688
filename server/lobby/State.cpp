#include "server/lobby/State.h"

#include <algorithm>
#include <stdexcept>

#include "net/packet/Codec.h"
#include "net/packet/Tables.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

#define ELEMENT PACKET_ELEMENT_TABLE
#include "server/lobby/State.def"

namespace {
constexpr uint32_t currentVersion = 1;
}

World::World(std::filesystem::path file) : file_(std::move(file)) {
  version = currentVersion;
  last_id = 10'000;
  const auto bytes = readFile(file_);
  if (!bytes) return;
  const auto stored = parseJson(textOf(*bytes));
  if (!stored || !(*stored)["version"].same(currentVersion)) {
    throw std::runtime_error(file_.string() + " is no state of this host. Move it away to start anew.");
  }
  valueToRecord(*stored, StoredWorld::record, static_cast<StoredWorld*>(this));
  for (size_t i = 0; i < players.size(); ++i) playerIndex_[players[i].role_id] = i;
}

StoredPlayer& World::addPlayer() {
  auto& player = players.emplace_back();
  player.role_id = newID();
  player.statistics.resize(2);
  playerIndex_[player.role_id] = players.size() - 1;
  hasChanged = true;
  return player;
}

StoredArmy& World::addArmy() {
  auto& army = armies.emplace_back();
  army.army_id = newID();
  hasChanged = true;
  return army;
}

void World::removeArmy(uint32_t id) {
  std::erase_if(armies, [id](const auto& army) { return army.army_id == id; });
  hasChanged = true;
}

StoredPlayer* World::player(uint32_t roleID) {
  const auto found = playerIndex_.find(roleID);
  return found == playerIndex_.end() ? nullptr : &players[found->second];
}

StoredArmy* World::army(uint32_t armyID) {
  const auto found = std::find_if(armies.begin(), armies.end(), [&](const auto& a) { return a.army_id == armyID; });
  return found == armies.end() ? nullptr : &*found;
}

bool World::save() {
  if (!hasChanged) return true;
  const auto text = writeJson(recordToValue(StoredWorld::record, static_cast<const StoredWorld*>(this)));
  std::error_code error;
  std::filesystem::create_directories(file_.parent_path(), error);
  hasChanged = !writeFile(file_, bytesOf(text), true);
  return !hasChanged;
}

}  // namespace karvo
