#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/Handle.h"
#include "system/ByteArray.h"

namespace karvo {

struct HttpReply;

// The one door to the game's files: loads that answer later, from the cache folder, the application
// folder or an address that contains "http://", and reads and writes of the cache at once. Shipped and
// downloaded files may be LZMA-compressed and arrive unpacked.
// In a browser there are no files: what reads or writes them fails, and every load asks the update server.
class AssetFile {
 public:
  using Succeed = std::function<void(uint32_t task, const std::string& uri, const Bytes& bytes)>;
  using Failed = std::function<void(uint32_t task, const std::string& uri)>;

  static AssetFile* instance();  // the shared one, made on first use

  static bool isFileAccessSupported();
  static std::string getCacheDirectory();  // ends with a slash; "" without files

  uint32_t MAX_URL_TASK = 5;  // downloads at once; 0 is without limit
  static constexpr uint32_t DEFAULT_RETRY_TIMES_URL = 5;

  // Whether a download is what was asked for; false is a failed attempt.
  using Accept = std::function<bool(const Bytes& received, const Bytes& unpacked)>;

  // Gives the task's id, or 0 for an empty name. A callback runs later, never inside the call, and
  // one that belongs to an object needs `guard`. The last two count only for web addresses.
  uint32_t loadFile(const std::string& uri, Succeed succeed = {}, Failed failed = {}, uint32_t attempts = 0,
                    Accept accept = {});
  // True where one of both has the checksum, and where there is none to test: 32 hexadecimal digits.
  static bool hasMd5(std::string_view expected, const Bytes& received, const Bytes& unpacked);
  // Ends the task without a callback when the handle dies.
  [[nodiscard]] Handle guard(uint32_t task);
  uint32_t getCurrentTaskCount() const;
  bool isDownloading() const { return !downloading_.empty(); }
  // None of the downloads has brought anything for half a minute, and they are tried again.
  bool isServerSilent() const { return silentReplies_ > 0 && silentReplies_ >= downloading_.size(); }
  void clearTask(uint32_t task, bool callFailed = true);
  void clearAllTask(bool callFailed = true);

  // Whole files of the cache folder. A name that leaves it reads as missing and is never written.
  static bool isCacheFileExist(std::string_view name);
  static std::optional<Bytes> syncLoadFile(std::string_view name);  // else from the application folder
  static std::optional<Bytes> syncLoadFileFromAppFolder(std::string_view name);
  static std::optional<Bytes> syncLoadFileFromCacheFolder(std::string_view name);
  static bool syncSaveFile(std::string_view name, std::span<const uint8_t> bytes);
  static bool syncSaveFile(std::string_view name, std::string_view text);
  // True when it is gone afterwards.
  static bool syncDeleteFile(std::string_view name);
  static bool syncDeleteFolder(std::string_view name);

  // Short texts of the player's own, one file a key; see LocalData, which works without files too.
  static std::string syncLoadString(std::string_view key);
  static bool syncSaveString(std::string_view key, std::string_view text);

 private:
  struct Task {
    uint32_t id = 0;
    std::string uri;
    Succeed succeed;
    Failed failed;
    uint32_t attemptsLeft = 0;
    Accept accept;
    Handle transfer;
  };
  using Tasks = std::deque<std::shared_ptr<Task>>;

  void request(const std::shared_ptr<Task>& task);
  void receive(const std::shared_ptr<Task>& task, HttpReply reply);
  void requestWaiting();
  void deliverFiles();
  void scheduleFiles();
  static void fail(const Task& task);

  Tasks downloading_;
  Tasks waitingUrls_;
  Tasks files_;
  size_t silentReplies_ = 0;  // one after another
  Handle delivery_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace karvo
