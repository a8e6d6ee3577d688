/*
 * Keeps the world in memory and makes it last through two files: a full state as JSON, and a
 * journal to which commits append lines of changed records. On start the state is read and the
 * journal applied over it. commit compares the world with known_, the copy of what was last noted,
 * and appends the difference; when the journal has grown long, rewrite puts everything into the
 * state file and empties the journal. A lock on the journal lets one host write. Code that changes
 * a record must set hasChanged, or commit does not look for the change.
 */
#include "server/lobby/State.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "base/Log.h"
#include "net/packet/Codec.h"
#include "net/packet/Tables.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

#define ELEMENT PACKET_ELEMENT_TABLE
#include "server/lobby/State.def"

namespace {

constexpr uint32_t currentVersion = 1;
constexpr size_t shortestInterval = 32u << 20;  // bytes of the journal between two state files

// Reads the state file as well as single journal lines, so each line must carry the version too.
StoredWorld parseWorld(std::string_view text, const std::filesystem::path& file) {
  const auto stored = parseJson(text);
  if (!stored || !(*stored)["version"].same(currentVersion)) {
    throw std::runtime_error(file.string() + " is no state of this host. Move it away to start anew.");
  }
  StoredWorld world;
  valueToRecord(*stored, StoredWorld::record, &world);
  return world;
}

std::string jsonOf(const StoredWorld& world) { return writeJson(recordToValue(StoredWorld::record, &world)); }

bool cut(int file, size_t size) { return ::ftruncate(file, static_cast<off_t>(size)) == 0; }

// Copies what is not the same in `known`, and returns it. Both only grow.
template <class Item>
std::vector<Item> follow(std::vector<Item>& known, const std::vector<Item>& now) {
  std::vector<Item> changed;
  // New places start as empty records. Items are compared by position, so both lists must be in
  // the same order.
  known.resize(now.size());
  for (size_t i = 0; i < now.size(); ++i) {
    if (!isSame(Item::record, &known[i], &now[i])) changed.push_back(known[i] = now[i]);
  }
  return changed;
}

// Of a host that was killed while it wrote.
void removeRemains(const std::filesystem::path& file) {
  // For a file world.json this removes world.json.1.tmp but leaves world.json.journal.
  const auto start = file.filename().string() + ".";
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(file.parent_path(), error)) {
    const auto name = entry.path().filename().string();
    if (name.starts_with(start) && name.ends_with(".tmp")) std::filesystem::remove(entry.path(), error);
  }
}

}  // namespace

HostWorld::HostWorld(std::filesystem::path file) : file_(std::move(file)) {
  version = currentVersion;
  // Where the ids of a new world begin; read replaces it with the stored value.
  last_id = 10'000;
  std::error_code error;
  std::filesystem::create_directories(file_.parent_path(), error);
  auto journal = file_;
  journal += ".journal";
  // With O_APPEND each write lands at the end, also after cut has shortened the file.
  journal_ = ::open(journal.c_str(), O_RDWR | O_APPEND | O_CREAT | O_CLOEXEC, 0600);
  if (journal_ < 0)
    throw std::runtime_error(fmt::format("cannot write {}: {}", journal.string(), std::strerror(errno)));
  // Does not wait for the lock. A second host goes on with the stored world but without a journal,
  // and leaves the temporary files alone, as the first may be writing one.
  if (::flock(journal_, LOCK_EX | LOCK_NB) != 0) {
    logWarning("another host keeps its players in {}; what happens here is forgotten", file_.string());
    ::close(std::exchange(journal_, -1));
  } else {
    removeRemains(file_);
  }
  read(journal);
  // Taken after reading, so that the first commit writes only what has changed since.
  known_ = *this;
}

HostWorld::~HostWorld() {
  // This gives up the lock as well. Nothing is saved here, so commit or save has to come before.
  if (journal_ >= 0) ::close(journal_);
}

void HostWorld::read(const std::filesystem::path& journal) {
  if (const auto bytes = readFile(file_)) static_cast<StoredWorld&>(*this) = parseWorld(textOf(*bytes), file_);
  // adopt finds players through this index, so it must be filled before the journal is applied.
  for (size_t i = 0; i < players.size(); ++i) playerIndex_[players[i].role_id] = i;
  const auto lines = readFile(journal).value_or(Bytes());
  // A line without an end was never answered.
  for (size_t end; (end = textOf(lines).find('\n', journalSize_)) != std::string_view::npos;) {
    adopt(parseWorld(textOf(lines).substr(journalSize_, end - journalSize_), journal));
    journalSize_ = end + 1;
  }
  // Cuts off an unfinished last line, or the next one would be joined to it. A host without the
  // lock does not touch the file.
  if (journal_ >= 0 && !cut(journal_, journalSize_)) {
    throw std::runtime_error(fmt::format("cannot write {}: {}", journal.string(), std::strerror(errno)));
  }
  // Account names are known to their owners only; earlier hosts kept them here too.
  for (auto& army : armies) {
    for (auto& message : army.messages) message.sender_account = message.oper_account = "";
  }
}

// A clan without members is gone.
void HostWorld::adopt(const StoredWorld& changes) {
  // Lines hold whole records, not differences, so the journal can be applied again to a state that
  // already contains it. That happens when rewrite has written the state but could not empty the
  // journal.
  last_id = changes.last_id;
  season_from = changes.season_from;
  season_until = changes.season_until;
  for (const auto& device : changes.devices) {
    const auto known =
        std::find_if(devices.begin(), devices.end(), [&](const auto& d) { return d.device == device.device; });
    (known == devices.end() ? devices.emplace_back() : *known) = device;
  }
  for (const auto& changed : changes.players) {
    // For a new player the index is the old size, which is just where emplace_back puts the
    // record.
    const auto [known, isNew] = playerIndex_.try_emplace(changed.role_id, players.size());
    (isNew ? players.emplace_back() : players[known->second]) = changed;
  }
  for (const auto& changed : changes.armies) {
    auto* known = army(changed.army_id);
    if (changed.members.empty()) {
      removeArmy(changed.army_id);
    } else {
      (known ? *known : armies.emplace_back()) = changed;
    }
  }
}

StoredWorld HostWorld::takeChanges() {
  StoredWorld changes;
  changes.version = version;
  changes.last_id = last_id;
  changes.season_from = season_from;
  changes.season_until = season_until;
  changes.devices = follow(known_.devices, devices);
  changes.players = follow(known_.players, players);
  std::vector<StoredArmy> gone;
  // Removed clans must leave known_ first, so that both lists line up by position again for
  // follow.
  std::erase_if(known_.armies, [&](const StoredArmy& old) {
    if (army(old.army_id)) return false;
    // It has an id but no members, which adopt takes as the sign to remove the clan.
    gone.emplace_back().army_id = old.army_id;
    return true;
  });
  changes.armies = follow(known_.armies, armies);
  changes.armies.insert(changes.armies.end(), gone.begin(), gone.end());
  return changes;
}

// The reference holds only until the list grows again. The index stores positions, so players may
// be appended but not removed or reordered.
StoredPlayer& HostWorld::addPlayer() {
  auto& player = players.emplace_back();
  player.role_id = newID();
  player.statistics.resize(2);
  playerIndex_[player.role_id] = players.size() - 1;
  hasChanged = true;
  return player;
}

StoredArmy& HostWorld::addArmy() {
  auto& army = armies.emplace_back();
  army.army_id = newID();
  hasChanged = true;
  return army;
}

// The clans behind it move forward, so pointers and references to them no longer lead to the same
// clan.
void HostWorld::removeArmy(uint32_t id) {
  std::erase_if(armies, [id](const auto& army) { return army.army_id == id; });
  hasChanged = true;
}

StoredPlayer* HostWorld::player(uint32_t roleID) {
  const auto found = playerIndex_.find(roleID);
  return found == playerIndex_.end() ? nullptr : &players[found->second];
}

StoredArmy* HostWorld::army(uint32_t armyID) {
  const auto found = std::find_if(armies.begin(), armies.end(), [&](const auto& a) { return a.army_id == armyID; });
  return found == armies.end() ? nullptr : &*found;
}

bool HostWorld::commit() {
  if (journal_ < 0) return true;
  if (std::exchange(hasChanged, false)) {
    const auto changes = takeChanges();
    if (!changes.devices.empty() || !changes.players.empty() || !changes.armies.empty()) {
      // Added behind whatever an earlier failed write has left, so the lines keep their order.
      unwritten_ += jsonOf(changes) + '\n';
    }
  }
  size_t done = 0;
  while (done < unwritten_.size()) {
    const ssize_t count = ::write(journal_, unwritten_.data() + done, unwritten_.size() - done);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) {
      cut(journal_, journalSize_);  // nothing may follow half a line
      // unwritten_ stays whole, so the next commit writes it again from its start.
      return false;
    }
    done += static_cast<size_t>(count);
  }
  journalSize_ += done;
  unwritten_.clear();
  if (journalSize_ > longestJournal_) rewrite();
  return true;
}

void HostWorld::rewrite() {
  const auto text = jsonOf(*this);
  // Where it fails, the journal has everything all the same.
  if (writeFile(file_, bytesOf(text), true) && cut(journal_, 0)) journalSize_ = 0;
  // A small state waits for 32 MiB of journal, one of 50 MiB for 50. If the journal could not be
  // emptied its size is added, so the next try comes a full interval later and not with each
  // commit.
  longestJournal_ = journalSize_ + std::max(shortestInterval, text.size());
}

bool HostWorld::save() {
  if (!commit()) return false;
  // A failed rewrite is no failure of save, since the journal already holds the changes.
  if (journalSize_ > 0 && journal_ >= 0) rewrite();
  return true;
}

}  // namespace karvo
