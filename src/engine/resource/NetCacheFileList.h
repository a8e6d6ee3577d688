#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/Value.h"

namespace karvo {

struct NetCacheFile {
  std::string filename;  // in the cache folder
  std::string url;
  double endTime = 0;  // milliseconds since 1970
  uint32_t size = 0;
  uint32_t hit = 0;  // look-ups since the last clearHit
};

// Pictures that were downloaded, kept on disk for three days. The index lies in the local data. Without
// files nothing is kept.
class NetCacheFileList {
 public:
  NetCacheFileList();  // with the stored index

  // Fills an empty index, and drops what is too old.
  void loadByJSON(const Value& stored);

  void addFile(const std::string& url, std::span<const uint8_t> bytes, bool isAvatar = false);
  // The file's name in the cache folder, or "".
  std::string getCacheFile(const std::string& url);
  void deleteFile(const std::string& url);
  void clearHit();
  const std::vector<NetCacheFile>& list() const { return list_; }  // oldest first
  double count() const { return count_; }
  double memTotal() const { return memTotal_; }  // bytes of all files

 private:
  void remove(size_t index);
  void save();

  std::vector<NetCacheFile> list_;
  double count_ = 0;
  double memTotal_ = 0;
};

}  // namespace karvo
