/*
 * Loads files and downloads for callers that wait for a callback, and reads and writes local files
 * at once. loadFile puts a task into one of two queues. Web tasks go from waitingUrls_ to
 * downloading_ and end in receive, which may ask again; file tasks wait in files_ for
 * deliverFiles, which works for a short time in each frame. A task leaves its list before its
 * callback runs, so callbacks may load or clear other tasks. alive_ tells timers and handles
 * whether the object still exists.
 */
#include "engine/resource/AssetFile.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Log.h"
#include "base/Reports.h"
#include "base/ZQUtility.h"
#include "system/Clock.h"
#include "system/Compression.h"
#include "system/Device.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Timers.h"

namespace karvo {

namespace {

constexpr size_t largestFile = 256u << 20;
// Files read between two frames may take so long; the rest waits for the next frame.
constexpr int64_t millisecondsPerFrame = 12;

// Ids are never used twice, whichever object gives them.
struct LastTask {
  // Raised before use, so the first id is 1 and 0 stays free to mean no task.
  uint32_t id = 0;
};

bool isWebUri(std::string_view uri) {
  return ZQUtility::lowerCase(std::string(uri)).find("http://") != std::string::npos;
}

std::string_view withoutSlash(std::string_view name) { return name.starts_with('/') ? name.substr(1) : name; }

// "/a" and "a" name the same file, localdata/a.
std::string stringFile(std::string_view key) { return "localdata/" + std::string(withoutSlash(key)); }

// Null where the device has no files for the game.
Files* openFiles() {
  // Without a device object, files are taken to be there.
  auto* device = Device::instance();
  return device && !device->profile().hasFiles ? nullptr : Files::instance();
}

// Where there are no files, their names are addresses too.
std::string addressOf(const std::string& uri) {
  return uri.find("://") != uri.npos ? uri : fmt::format("http://{}/{}", configuration()._updateIp, withoutSlash(uri));
}

std::optional<Bytes> readCache(std::string_view name) {
  auto* files = openFiles();
  return files && files->exists(Folder::Cache, name) ? files->read(Folder::Cache, name) : std::nullopt;
}

std::optional<Bytes> readApplication(std::string_view name, bool* wasPacked = nullptr) {
  auto* files = openFiles();
  auto bytes =
      files && files->exists(Folder::Application, name) ? files->read(Folder::Application, name) : std::nullopt;
  if (!bytes) return bytes;
  // Bytes that are not packed come back as they are, while content that would unpack beyond the
  // limit counts as missing.
  LzmaResult content = lzmaUnpack(*bytes, largestFile);
  if (content.isOversized) return std::nullopt;
  if (wasPacked) *wasPacked = content.bytes.has_value();
  return content.bytes ? std::move(content.bytes) : std::move(bytes);
}

}  // namespace

AssetFile* AssetFile::instance() { return &Application::current()->ensure<AssetFile>(); }

bool AssetFile::isFileAccessSupported() { return openFiles() != nullptr; }

std::string AssetFile::getCacheDirectory() {
  auto* files = openFiles();
  return files ? files->root(Folder::Cache).string() + "/" : "";
}

uint32_t AssetFile::loadFile(const std::string& uri, Succeed succeed, Failed failed, uint32_t attempts, Accept accept) {
  if (uri.empty()) return 0;
  auto task = std::make_shared<Task>();
  task->id = ++Application::current()->ensure<LastTask>().id;
  task->succeed = std::move(succeed);
  task->failed = std::move(failed);
  if (isWebUri(uri) || !isFileAccessSupported()) {
    task->uri = uri;
    task->attemptsLeft = attempts > 0 ? attempts : DEFAULT_RETRY_TIMES_URL;
    task->accept = std::move(accept);
    waitingUrls_.push_back(task);
    requestWaiting();
  } else {
    // File tasks have one try, so attempts and accept are dropped.
    task->uri = withoutSlash(uri);
    files_.push_back(task);
    scheduleFiles();
  }
  return task->id;
}

void AssetFile::requestWaiting() {
  // With a limit of 5, a sixth download waits until a running one is taken out of downloading_.
  while (!waitingUrls_.empty() && (MAX_URL_TASK == 0 || downloading_.size() < MAX_URL_TASK)) {
    auto task = waitingUrls_.front();
    waitingUrls_.pop_front();
    downloading_.push_back(task);
    request(task);
  }
}

void AssetFile::request(const std::shared_ptr<Task>& task) {
  // The lists own the task and the reply holds it weakly, so an answer to a cleared task finds
  // nothing and is dropped.
  task->transfer = Network::instance()->get(
      addressOf(task->uri),
      [this, weak = std::weak_ptr<Task>(task)](HttpReply reply) {
        if (auto ended = weak.lock()) receive(ended, std::move(reply));
      },
      largestFile);
}

void AssetFile::receive(const std::shared_ptr<Task>& task, HttpReply reply) {
  silentReplies_ = reply.isSilence ? silentReplies_ + 1 : 0;
  std::optional<Bytes> bytes;
  if (reply.isGood()) {
    LzmaResult content = lzmaUnpack(reply.body, largestFile);
    const Bytes& unpacked = content.bytes ? *content.bytes : reply.body;
    // accept must see the body before the next line moves it away.
    if (!content.isOversized && (!task->accept || task->accept(reply.body, unpacked))) {
      bytes = content.bytes ? std::move(content.bytes) : std::move(reply.body);
    }
  }
  // The task keeps its place in downloading_ while it is tried again. Two attempts mean one
  // repeat: the first failure leaves 1, the second 0.
  if (!bytes && --task->attemptsLeft > 0) {
    request(task);
    return;
  }
  // The place is freed and filled before the callback, so that one that throws holds up no waiting
  // download.
  std::erase(downloading_, task);
  requestWaiting();
  if (!bytes) {
    fail(*task);
  } else if (task->succeed) {
    task->succeed(task->id, task->uri, *bytes);
  }
}

void AssetFile::fail(const Task& task) {
  if (task.failed) task.failed(task.id, task.uri);
}

void AssetFile::scheduleFiles() {
  // delivery_ stays set until a round has ended, so there is one timer at a time however many
  // files are added.
  if (!delivery_ && !files_.empty()) delivery_ = Timers::instance()->after(0, [this] { deliverFiles(); });
}

void AssetFile::deliverFiles() {
  // Whatever a callback throws, the rest is delivered in the next frame.
  struct Again {
    AssetFile* self;
    std::weak_ptr<bool> alive;
    // Runs after a throw too. A callback may have destroyed the object, so self is touched only if
    // alive_ still exists.
    ~Again() {
      if (alive.expired()) return;
      self->delivery_.reset();
      self->scheduleFiles();
    }
  } again{this, alive_};

  int64_t end = clockMilliseconds() + millisecondsPerFrame;
  // alive comes first, since files_ may be gone after a callback. The clock is read between files,
  // so a slow file can overrun the 12 milliseconds.
  while (!again.alive.expired() && !files_.empty() && clockMilliseconds() <= end) {
    auto task = files_.front();
    files_.pop_front();
    auto* files = openFiles();
    // A cached copy hides the shipped one: if reading it fails, the application folder is not
    // tried.
    bool isCached = files && files->exists(Folder::Cache, task->uri);
    auto bytes = isCached ? files->read(Folder::Cache, task->uri) : readApplication(task->uri);
    if (!bytes) {
      PushServerLog::log(task->uri + " was not found!");
      fail(*task);
    } else if (task->succeed) {
      task->succeed(task->id, task->uri, *bytes);
    }
  }
}

bool AssetFile::hasMd5(std::string_view expected, const Bytes& received, const Bytes& unpacked) {
  if (expected.size() != 32 || expected.find_first_not_of("0123456789abcdefABCDEF") != expected.npos) return true;
  const std::string wanted = ZQUtility::lowerCase(std::string(expected));
  // Either form may match, as the checksum may be of the packed or the unpacked file. receive
  // passes one object twice when nothing was packed, and then one test is enough.
  return md5(unpacked) == wanted || (&received != &unpacked && md5(received) == wanted);
}

Handle AssetFile::guard(uint32_t task) {
  // A handle may outlive this object or its task: alive covers the first case, and in the second
  // clearTask finds no such id, as ids are not used again.
  return Handle([this, task, alive = std::weak_ptr<bool>(alive_)] {
    if (!alive.expired()) clearTask(task, false);
  });
}

uint32_t AssetFile::getCurrentTaskCount() const {
  return static_cast<uint32_t>(downloading_.size() + waitingUrls_.size() + files_.size());
}

void AssetFile::clearTask(uint32_t id, bool callFailed) {
  for (Tasks* tasks : {&downloading_, &waitingUrls_, &files_}) {
    auto found = std::ranges::find(*tasks, id, &Task::id);
    if (found == tasks->end()) continue;
    auto task = *found;
    tasks->erase(found);
    task->transfer.reset();
    // A cleared download frees a place, which is filled before the callback runs.
    requestWaiting();
    if (callFailed) {
      try {
        fail(*task);
      } catch (const std::exception& error) {
        logWarning("[AssetFile][clearTask] {}", error.what());
      }
    }
    return;
  }
}

void AssetFile::clearAllTask(bool callFailed) {
  silentReplies_ = 0;
  Tasks ended;  // apart, because a callback may start new ones
  for (Tasks* tasks : {&downloading_, &waitingUrls_, &files_}) {
    std::ranges::move(*tasks, std::back_inserter(ended));
    tasks->clear();
  }
  // All transfers are dropped before the first callback, so no old reply can arrive among the new
  // tasks.
  for (auto& task : ended) task->transfer.reset();
  if (!callFailed) return;
  for (auto& task : ended) {
    try {
      fail(*task);
    } catch (const std::exception& error) {
      logWarning("[AssetFile][clearAllTask] {}", error.what());
    }
  }
}

bool AssetFile::isCacheFileExist(std::string_view name) {
  auto* files = openFiles();
  return files && !name.empty() && files->exists(Folder::Cache, name);
}

std::optional<Bytes> AssetFile::syncLoadFile(std::string_view name) {
  if (name.empty()) return std::nullopt;
  // Once its unpacked copy is saved below, a packed file is served from here.
  if (isCacheFileExist(name)) return readCache(name);
  bool wasPacked = false;
  auto bytes = readApplication(name, &wasPacked);
  // The next run need not unpack it again.
  if (bytes && wasPacked) syncSaveFile(name, *bytes);
  return bytes;
}

std::optional<Bytes> AssetFile::syncLoadFileFromAppFolder(std::string_view name) {
  return name.empty() ? std::nullopt : readApplication(name);
}

std::optional<Bytes> AssetFile::syncLoadFileFromCacheFolder(std::string_view name) {
  return name.empty() ? std::nullopt : readCache(name);
}

bool AssetFile::syncSaveFile(std::string_view name, std::span<const uint8_t> bytes) {
  auto* files = openFiles();
  return files && !name.empty() && files->write(Folder::Cache, name, bytes);
}

bool AssetFile::syncSaveFile(std::string_view name, std::string_view text) {
  return syncSaveFile(name, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

bool AssetFile::syncDeleteFile(std::string_view name) {
  auto* files = openFiles();
  auto path = files && !name.empty() ? files->path(Folder::Cache, name) : std::nullopt;
  std::error_code error;
  // A list of files that names a folder must not take all that lies in it.
  return path && !std::filesystem::is_directory(*path, error) && files->remove(Folder::Cache, name);
}

bool AssetFile::syncDeleteFolder(std::string_view name) {
  auto* files = openFiles();
  return files && !name.empty() && files->remove(Folder::Cache, name);
}

// A text's length comes first, in two bytes with the higher one in front.
std::string AssetFile::syncLoadString(std::string_view key) {
  auto* files = openFiles();
  auto bytes = files && !key.empty() ? files->read(Folder::Storage, stringFile(key)) : std::nullopt;
  if (!bytes || bytes->size() < 2) return {};
  // The bytes 1 and 44 mean 300. A file cut short gives an empty text, and bytes after the stated
  // length are ignored.
  size_t length = (*bytes)[0] << 8 | (*bytes)[1];
  return bytes->size() < 2 + length ? std::string() : std::string(textOf(*bytes).substr(2, length));
}

bool AssetFile::syncSaveString(std::string_view key, std::string_view text) {
  auto* files = openFiles();
  // Two length bytes reach to 65535, and a longer text is refused whole. An empty one is refused
  // too, so an older text under the key stays.
  if (!files || key.empty() || text.empty() || text.size() > 0xFFFF) return false;
  // 300 becomes 1 and 44, as the second cast keeps the lower eight bits.
  std::string content{static_cast<char>(text.size() >> 8), static_cast<char>(text.size())};
  content += text;
  return files->write(Folder::Storage, stringFile(key), content);
}

}  // namespace karvo
