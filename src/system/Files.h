#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"
#include "system/ByteArray.h"

namespace karvo {

// A name that stays below its folder: without "..", ".", backslash, NUL, a drive, or nothing left once
// slashes at the front are dropped. The result has no slash at the front; nothing for any other.
std::optional<std::string> safeFileName(std::string_view name);

// Reads and writes whole files; writes go to a temporary name and are renamed into place. What is precious only its
// owner can read, and it is on the disk when the call returns.
std::optional<Bytes> readFile(const std::filesystem::path& path, size_t limit = 512u << 20);
bool writeFile(const std::filesystem::path& path, std::span<const uint8_t> bytes, bool isPrecious = false);

enum class Folder {
  Application,  // what came with the game; read-only
  Cache,        // downloaded, may be lost
  Storage,      // the player's own
};

// The three folders of the game. Every name passes safeFileName; an unsafe one reads as missing.
class Files {
 public:
  static Files* instance();
  Files(std::filesystem::path application, std::filesystem::path cache, std::filesystem::path storage);
  virtual ~Files() = default;

  std::filesystem::path root(Folder folder) const { return roots_[static_cast<int>(folder)]; }
  std::optional<std::filesystem::path> path(Folder folder, std::string_view name) const;

  virtual bool exists(Folder folder, std::string_view name) const;
  virtual std::optional<Bytes> read(Folder folder, std::string_view name) const;
  virtual bool write(Folder folder, std::string_view name, std::span<const uint8_t> bytes);
  bool write(Folder folder, std::string_view name, std::string_view text) {
    return write(folder, name, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
  }
  // True when the file is gone afterwards. A folder goes with all that it holds.
  virtual bool remove(Folder folder, std::string_view name);
  // Names of the files below a folder, with their paths from the root, sorted.
  std::vector<std::string> list(Folder folder, std::string_view name) const;

 private:
  std::filesystem::path roots_[3];
};

// Named objects that outlive the run, such as the device's number, by which a guest is known again.
class KeyValues {
 public:
  static Value load(std::string_view object);
  static bool save(std::string_view object, const Value& value);
};

// Passwords and login keys: files that only their owner can read. Never log what they hold.
class Secrets {
 public:
  static std::string load(std::string_view key);
  static bool save(std::string_view key, std::string_view value);  // "" removes it
};

}  // namespace karvo
