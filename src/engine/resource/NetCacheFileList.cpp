/*
 * Keeps downloaded files in the cache folder, and an index of them by url as one text in the local
 * data. The constructor reads the index and drops expired entries together with their files. After
 * that, addFile and deleteFile store the whole index anew when they have changed it. remove takes
 * away the file, the entry and its share of the totals but stores nothing, so its callers see to
 * save.
 */
#include "engine/resource/NetCacheFileList.h"

#include <algorithm>

#include "base/Value.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LocalData.h"
#include "system/Clock.h"
#include "system/Json.h"

namespace karvo {

namespace {
constexpr const char* kKey = "NET_CACHE_FILE";
constexpr double kLife = 72 * 3600 * 1000.0;
constexpr size_t kMostText = 65535;  // of one piece of local data
}  // namespace

NetCacheFileList::NetCacheFileList() { loadByJSON(parseJson(LocalData::loadString(kKey)).value_or(Value())); }

void NetCacheFileList::loadByJSON(const Value& stored) {
  if (!AssetFile::isFileAccessSupported()) return;
  count_ = stored["count"].number();
  memTotal_ = stored["memTotal"].number();
  auto now = static_cast<double>(wallClockMilliseconds());
  for (auto& one : stored["list"].list()) {
    list_.push_back(
        {one["filename"].text(), one["url"].text(), one["endTime"].number(), toUint32(one["size"].number())});
    // The entry is the last one, so removing it shifts no other.
    if (list_.back().endTime < now) remove(list_.size() - 1);
  }
  if (list_.size() < stored["list"].size()) save();
}

void NetCacheFileList::addFile(const std::string& url, std::span<const uint8_t> bytes, bool isAvatar) {
  if (bytes.empty()) return;
  int64_t now = wallClockMilliseconds();
  auto name = [&](int64_t number) { return (isAvatar ? "fbicon" : "") + std::to_string(number) + ".dat"; };
  int64_t number = now;
  while (AssetFile::isCacheFileExist(name(number))) ++number;  // two may come in one millisecond
  // The entry is made only after the file is written, so a failed write leaves the index as it
  // was.
  if (!AssetFile::syncSaveFile(name(number), bytes)) return;
  list_.push_back({name(number), url, static_cast<double>(now) + kLife, static_cast<uint32_t>(bytes.size()), 1});
  ++count_;
  memTotal_ += static_cast<double>(bytes.size());
  save();
}

std::string NetCacheFileList::getCacheFile(const std::string& url) {
  auto found = std::ranges::find(list_, url, &NetCacheFile::url);
  if (found == list_.end()) return "";
  ++found->hit;
  // The file may have gone from the folder; the entry then stays, but the caller gets "".
  return AssetFile::isCacheFileExist(found->filename) ? found->filename : "";
}

void NetCacheFileList::deleteFile(const std::string& url) {
  auto found = std::ranges::find(list_, url, &NetCacheFile::url);
  if (found == list_.end()) return;
  remove(static_cast<size_t>(found - list_.begin()));
  save();
}

void NetCacheFileList::remove(size_t index) {
  // A reference into list_, so the name and size are used before erase ends its life.
  const NetCacheFile& file = list_[index];
  AssetFile::syncDeleteFile(file.filename);
  --count_;
  memTotal_ -= file.size;
  list_.erase(list_.begin() + static_cast<std::ptrdiff_t>(index));
}

void NetCacheFileList::clearHit() {
  for (auto& file : list_) file.hit = 0;
}

void NetCacheFileList::save() {
  // Each round writes the text anew, because removing changes the list and both totals. With 25
  // entries a round drops 25 / 10 + 1 = 3, with 5 entries one; the + 1 makes sure that the loop
  // ends.
  for (;;) {
    Value files{Value::List()};
    for (auto& file : list_) {
      files.push(Value::Object{{"filename", file.filename},
                               {"url", file.url},
                               {"endTime", numberText(file.endTime)},
                               {"size", file.size},
                               {"hit", file.hit}});
    }
    auto text = writeJson(Value::Object{{"count", count_}, {"memTotal", memTotal_}, {"list", std::move(files)}});
    if (text.size() <= kMostText || list_.empty()) return static_cast<void>(LocalData::saveString(kKey, text));
    // Makes room: the oldest tenth goes.
    for (size_t i = list_.size() / 10 + 1; i > 0 && !list_.empty(); --i) remove(0);
  }
}

}  // namespace karvo
