/*
 * Works through a list of tasks that turn the cache folder into what the server offers. begin()
 * takes the list and lets a timer call start(), which hands the downloads to an AssetFile and does
 * the removals on the spot. Both ways end in finishTask(), which sets the final state, saves the
 * local list and, after the last task, lets the timer call report(). The one handle next_ serves
 * all these timers, so hold() stops whichever is pending. The counting methods derive their
 * numbers from the task states on each call, so there are no counters to keep in step.
 */
#include "engine/packages/Updater.h"

#include <algorithm>
#include <set>

#include "base/Graveyard.h"
#include "system/Device.h"
#include "system/Timers.h"

namespace karvo::packages {

namespace {

constexpr int64_t wifiDelay = 5000;
constexpr uint32_t attempts = 2;

bool isIn(const ITask& task, std::string_view package) { return package.empty() || task.package_name == package; }

template <class Test>
uint32_t countTasks(const std::vector<ITask>& tasks, Test test) {
  return static_cast<uint32_t>(std::ranges::count_if(tasks, test));
}

template <class Test>
std::vector<std::string> packagesOf(const std::vector<ITask>& tasks, Test test) {
  std::vector<std::string> names;
  // The views point into the tasks, which stay put during the loop. Views into names would break
  // when that vector grows.
  std::set<std::string_view> known;
  for (const ITask& task : tasks) {
    if (test(task) && known.insert(task.package_name).second) names.push_back(task.package_name);
  }
  return names;
}

}  // namespace

void Updater::begin(Local* local, Callback callback, std::optional<std::vector<ITask>> tasks) {
  if (tasks) {
    // Old downloads must end before the list is replaced, because their callbacks find their task
    // by its index in tasks_.
    hold();
    tasks_ = std::move(*tasks);
  }
  if (tasks_.empty() || !local) {
    if (!local) tasks_.clear();
    if (callback) callback(false);
    return;
  }
  local_ = local;
  if (callback) callback_ = std::move(callback);
  if (files_) files_->clearAllTask(false);
  next_ = Timers::instance()->after(0, [this] { start(); });
}

void Updater::hold(bool clearTasks, bool releaseLocalInfo) {
  next_.reset();
  if (files_) files_->clearAllTask(false);
  Graveyard::bury(std::move(files_));
  if (clearTasks) tasks_.clear();
  // What was under way goes back to the start, so that a later begin() without a list takes it up
  // again. Failed tasks stay failed and are not tried again.
  for (ITask& task : tasks_) {
    if (!task.isCompleted()) task.currentState = ITask::STATE_NOT_START;
  }
  callback_ = nullptr;
  if (releaseLocalInfo) local_ = nullptr;
}

void Updater::start() {
  // Removals wait for Wi-Fi too, since no task is touched before this test is passed.
  if (isWifiRequired_ && Device::instance()->networkReachability() != "ReachableViaWiFi") {
    next_ = Timers::instance()->after(wifiDelay, [this] { start(); });
    return;
  }
  if (!files_) files_ = std::make_unique<AssetFile>();
  files_->MAX_URL_TASK = downloadsAtOnce_;
  // The handle that led here must be empty before the loop. After it, a filled next_ means that
  // finishTask() has already ordered the report, as happens when the list holds nothing but
  // removals.
  next_.reset();
  for (size_t i = 0; i < tasks_.size(); ++i) {
    if (tasks_[i].currentState != ITask::STATE_NOT_START) continue;
    tasks_[i].currentState = ITask::STATE_EXECUTING;
    if (tasks_[i].type == ITask::TYPE_REMOVE) {
      remove(tasks_[i]);
    } else {
      download(i);
    }
  }
  // Everything was done before a pause.
  if (!next_ && getCurrentTaskCount() == 0) next_ = Timers::instance()->after(0, [this] { report(); });
}

void Updater::download(size_t index) {
  std::string md5 = tasks_[index].file.md5;
  files_->loadFile(
      tasks_[index].url,
      [this, index](uint32_t, const std::string&, const Bytes& bytes) {
        finishTask(tasks_[index], store(tasks_[index], bytes));
      },
      [this, index](uint32_t, const std::string&) { finishTask(tasks_[index], false); }, attempts,
      [md5](const Bytes& received, const Bytes& unpacked) { return AssetFile::hasMd5(md5, received, unpacked); });
}

// The file is written before the list hears of it, so a failed write leaves the entry as it was.
// The task also fails when the list refuses the change.
bool Updater::store(ITask& task, const Bytes& bytes) {
  if (!AssetFile::syncSaveFile(task.full_filename, bytes)) return false;
  return task.type == ITask::TYPE_ADD ? local_->addFile(task.package_name, task.file)
                                      : local_->updateFileInfo(task.package_name, task.file);
}

// The entry goes only after the file has been deleted; if that fails, the list still names it.
void Updater::remove(ITask& task) {
  bool isGone = AssetFile::syncDeleteFile(task.full_filename);
  finishTask(task, isGone && local_->removeFile(task.package_name, task.file.file_name));
}

void Updater::finishTask(ITask& task, bool isGood) {
  task.currentState = isGood ? ITask::STATE_SUCCEED : ITask::STATE_FAILED;
  if (local_->changed) local_->saveCurrentToDisk();
  // The report comes from the timer because this may run inside the loop of start(), and a
  // callback that begins a new list there would replace tasks_ under it.
  if (getCurrentTaskCount() == 0) next_ = Timers::instance()->after(0, [this] { report(); });
}

void Updater::report() {
  next_.reset();
  bool isGood = getFailedCount() == 0;
  // The callback is taken out before it runs, so it runs once and may itself call begin() with a
  // new one.
  if (auto callback = std::exchange(callback_, nullptr)) callback(isGood);
}

std::vector<std::string> Updater::getDownloadingPackageList() const {
  return packagesOf(tasks_, [](const ITask& task) { return task.currentState == ITask::STATE_EXECUTING; });
}

const ITask* Updater::getTaskInfo(std::string_view package, std::string_view fileName) const {
  auto found = std::ranges::find_if(
      tasks_, [&](const ITask& task) { return task.package_name == package && task.file.file_name == fileName; });
  return found == tasks_.end() ? nullptr : &*found;
}

uint32_t Updater::getUnfinishTaskCountInPackage(std::string_view package, bool includeFailedTask) const {
  return countTasks(tasks_, [&](const ITask& task) {
    // With one failed task and one not yet started, the count is 2 with failed tasks and 1
    // without.
    bool isOpen = includeFailedTask ? task.currentState != ITask::STATE_SUCCEED : !task.isCompleted();
    return isOpen && task.package_name == package;
  });
}

uint32_t Updater::getTaskCountInPackage(std::string_view package) const {
  return countTasks(tasks_, [&](const ITask& task) { return task.package_name == package; });
}

uint32_t Updater::getCurrentUnfinishSize() const {
  uint32_t size = 0;
  for (const ITask& task : tasks_) size += task.isCompleted() ? 0 : task.file.file_size;
  return size;
}

// Moves on by whole files, failed ones included: of two files with 300 and 100 bytes, the first
// alone gives 75. Where there are no tasks the result is 100.
double Updater::getCurrentProgressRate(std::string_view package) const {
  double done = 0;
  double all = 0;
  for (const ITask& task : tasks_) {
    if (!isIn(task, package)) continue;
    all += task.file.file_size;
    if (task.isCompleted()) done += task.file.file_size;
  }
  return all > 0 ? 100 * done / all : 100;
}

uint32_t Updater::getCurrentTaskPackageCount() const {
  return static_cast<uint32_t>(packagesOf(tasks_, [](const ITask& task) { return !task.isCompleted(); }).size());
}

uint32_t Updater::getCurrentTaskTotalPackageCount() const {
  return static_cast<uint32_t>(packagesOf(tasks_, [](const ITask&) { return true; }).size());
}

uint32_t Updater::getCompletedCount() const {
  return countTasks(tasks_, [](const ITask& task) { return task.isCompleted(); });
}

uint32_t Updater::getFailedCount(std::string_view package) const {
  return countTasks(tasks_,
                    [&](const ITask& task) { return task.currentState == ITask::STATE_FAILED && isIn(task, package); });
}

}  // namespace karvo::packages
