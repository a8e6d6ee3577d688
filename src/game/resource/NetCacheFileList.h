#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace karvo {

struct NetCacheFile {
  std::string filename;  // in the cache folder
  std::string url;
  double endTime = 0;  // milliseconds since 1970
  uint32_t size = 0;
  uint32_t hit = 0;  // look-ups since the last clearHit
};

// Pictures that were downloaded, kept on disk for three days. The index lies in the local data.
class NetCacheFileList {
 public:
  // Reads the index, and drops what is too old.
  NetCacheFileList();

  void addFile(const std::string& url, std::span<const uint8_t> bytes, bool isAvatar = false);
  // The file's name in the cache folder, or "".
  std::string getCacheFile(const std::string& url);
  void deleteFile(const std::string& url);
  void clearHit();
  const std::vector<NetCacheFile>& list() const { return list_; }  // oldest first

 private:
  void save();

  std::vector<NetCacheFile> list_;
};

}  // namespace karvo
