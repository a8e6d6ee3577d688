#pragma once

#include <functional>
#include <memory>

#include "base/Handle.h"
#include "engine/packages/PackageLists.h"

namespace karvo::packages {

// Runs a list of tasks: downloads and removes files of the cache folder, and notes each in the local list
// at once, so that whatever ends the run costs only the downloads under way.
class Updater {
 public:
  using Callback = std::function<void(bool isGood)>;  // false when any task failed

  explicit Updater(uint32_t downloadsAtOnce = 3, bool isWifiRequired = false)
      : downloadsAtOnce_(downloadsAtOnce), isWifiRequired_(isWifiRequired) {}

  // A run that waits for Wi-Fi looks at it again within 5 seconds.
  void requiredWiFi(bool isRequired) { isWifiRequired_ = isRequired; }
  // Starts on a new list, dropping an earlier one, or without a list goes on with the held one. Where there
  // is nothing to do the callback runs at once, with false.
  void begin(Local* local, Callback callback, std::optional<std::vector<ITask>> tasks = {});
  // Stops all work, and no callback runs. A pause keeps both.
  void hold(bool clearTasks = true, bool releaseLocalInfo = true);

  // Failed tasks count as completed. An empty package name stands for all.
  std::vector<std::string> getDownloadingPackageList() const;
  const ITask* getTaskInfo(std::string_view package, std::string_view fileName) const;  // or null
  uint32_t getUnfinishTaskCountInPackage(std::string_view package, bool includeFailedTask = false) const;
  uint32_t getTaskCountInPackage(std::string_view package) const;
  uint32_t getCurrentUnfinishSize() const;
  double getCurrentProgressRate(std::string_view package = {}) const;  // in percent of the bytes
  uint32_t getCurrentTaskCount() const { return getTotalTaskCount() - getCompletedCount(); }
  uint32_t getCurrentTaskPackageCount() const;
  uint32_t getCurrentTaskTotalPackageCount() const;
  uint32_t getCompletedCount() const;
  uint32_t getFailedCount(std::string_view package = {}) const;
  uint32_t getTotalTaskCount() const { return static_cast<uint32_t>(tasks_.size()); }

 private:
  void start();
  void download(size_t task);
  bool store(ITask& task, const Bytes& bytes);
  void remove(ITask& task);
  void finishTask(ITask& task, bool isGood);
  void report();

  uint32_t downloadsAtOnce_;
  bool isWifiRequired_;
  std::vector<ITask> tasks_;
  Local* local_ = nullptr;
  Callback callback_;
  Handle next_;  // the start, the next look at the network or the report
  std::unique_ptr<AssetFile> files_;
};

}  // namespace karvo::packages
