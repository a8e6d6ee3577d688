/*
 * Stores short texts by key as files in the storage folder, each behind its own length. Saving and
 * loading build the file name from the key in the same way, so "/a" and "a" reach the same file.
 * Loading gives an empty text for whatever can't be read whole.
 */
#include "game/resource/LocalData.h"

#include "runtime/system/Files.h"

namespace karvo {

namespace {

std::string fileOf(std::string_view key) {
  if (key.starts_with('/')) key.remove_prefix(1);
  return key.empty() ? std::string() : "localdata/" + std::string(key);
}

}  // namespace

// The length comes first, in two bytes with the higher one in front.
std::string LocalData::loadString(std::string_view key) {
  auto* files = Files::instance();
  std::string name = fileOf(key);
  if (!files || name.empty()) return {};
  auto bytes = files->read(Folder::Storage, name);
  if (!bytes || bytes->size() < 2) return {};
  size_t length = (*bytes)[0] << 8 | (*bytes)[1];
  // A file cut short counts as no text at all, while bytes past the length are ignored.
  if (bytes->size() < 2 + length) return {};
  return std::string(textOf(*bytes).substr(2, length));
}

bool LocalData::saveString(std::string_view key, std::string_view value) {
  auto* files = Files::instance();
  std::string name = fileOf(key);
  if (!files || name.empty() || value.empty() || value.size() > 0xFFFF) return false;
  // A value of 300 bytes starts with the bytes 1 and 44, as 300 is 1 * 256 + 44.
  std::string content{static_cast<char>(value.size() >> 8), static_cast<char>(value.size())};
  content += value;
  return files->write(Folder::Storage, name, content);
}

}  // namespace karvo
