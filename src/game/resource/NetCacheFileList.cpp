/*
 * Keeps an index of downloaded files in memory, in the order they were added, and the files
 * themselves in the cache folder. The constructor reads the index from local data, and adding or
 * deleting a file writes it back whole as JSON. Files leave when their time is over, on request,
 * or from the front when the index grows too long for one piece of local data.
 */
#include "game/resource/NetCacheFileList.h"

#include <algorithm>

#include "game/resource/AssetFile.h"
#include "game/resource/LocalData.h"
#include "runtime/system/Clock.h"
#include "runtime/system/Value.h"

namespace karvo {

namespace {
constexpr const char* kKey = "NET_CACHE_FILE";
constexpr double kLife = 72 * 3600 * 1000.0;
constexpr size_t kMostText = 65535;  // of one piece of local data
}  // namespace

NetCacheFileList::NetCacheFileList() {
  // A missing or unreadable index becomes an empty Value, so the list starts empty.
  auto stored = parseJson(LocalData::loadString(kKey)).value_or(Value());
  auto now = static_cast<double>(wallClockMilliseconds());
  for (auto& one : stored["list"].list()) {
    // The hit count isn't read back, so it starts at 0 after each load.
    NetCacheFile file{one["filename"].text(), one["url"].text(), one["endTime"].number(),
                      toUint32(one["size"].number())};
    if (file.endTime < now) {
      AssetFile::syncDeleteFile(file.filename);
    } else {
      list_.push_back(std::move(file));
    }
  }
  // Written back only if something had expired, which the shorter list shows.
  if (list_.size() < stored["list"].size()) save();
}

void NetCacheFileList::addFile(const std::string& url, std::span<const uint8_t> bytes, bool isAvatar) {
  if (bytes.empty()) return;
  int64_t now = wallClockMilliseconds();
  auto name = [&](int64_t number) { return (isAvatar ? "fbicon" : "") + std::to_string(number) + ".dat"; };
  int64_t number = now;
  while (AssetFile::isCacheFileExist(name(number))) ++number;  // two may come in one millisecond
  if (!AssetFile::syncSaveFile(name(number), bytes)) return;
  list_.push_back({name(number), url, static_cast<double>(now) + kLife, static_cast<uint32_t>(bytes.size()), 1});
  save();
}

std::string NetCacheFileList::getCacheFile(const std::string& url) {
  auto found = std::find_if(list_.begin(), list_.end(), [&](auto& file) { return file.url == url; });
  if (found == list_.end()) return "";
  ++found->hit;
  // An entry whose file has gone from the disk gives "" like an unknown URL, but stays in the
  // index.
  return AssetFile::isCacheFileExist(found->filename) ? found->filename : "";
}

void NetCacheFileList::deleteFile(const std::string& url) {
  auto found = std::find_if(list_.begin(), list_.end(), [&](auto& file) { return file.url == url; });
  if (found == list_.end()) return;
  AssetFile::syncDeleteFile(found->filename);
  list_.erase(found);
  save();
}

void NetCacheFileList::clearHit() {
  for (auto& file : list_) file.hit = 0;
}

void NetCacheFileList::save() {
  for (;;) {
    Value files{Value::List()};
    double total = 0;
    for (auto& file : list_) {
      total += file.size;
      files.push(Value::Object{{"filename", file.filename},
                               {"url", file.url},
                               {"endTime", numberText(file.endTime)},
                               {"size", file.size},
                               {"hit", file.hit}});
    }
    auto text = writeJson(Value::Object{{"count", list_.size()}, {"memTotal", total}, {"list", std::move(files)}});
    // The size is checked first because saveString() refuses a longer text and would leave the old
    // index in place.
    if (text.size() <= kMostText) return static_cast<void>(LocalData::saveString(kKey, text));
    // Makes room: the oldest tenth goes.
    for (size_t i = list_.size() / 10 + 1; i > 0 && !list_.empty(); --i) {
      AssetFile::syncDeleteFile(list_.front().filename);
      list_.erase(list_.begin());
    }
  }
}

}  // namespace karvo
