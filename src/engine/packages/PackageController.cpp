/*
 * Drives the download of one kind of package as a state machine with three helpers: the list on
 * the device, the lists on the server, and an updater that carries out the difference. A run goes
 * from check() to askVersion(), then through the callbacks onVersion() and onList() to run(), and
 * ends early when nothing has to be loaded or a list fails to arrive. The queries answer from the
 * local list and the updater, so they have fallback values for when these do not exist. A refused
 * call leaves the state as it was and only sets the error.
 */
#include "engine/packages/PackageController.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Graveyard.h"

namespace karvo {

using namespace packages;

namespace {

// The controllers keep a reference to their kind, so these need static storage. Tanks get one
// download at a time, maps three.
constexpr PackageController::Kind tanks{1, "/pkgtanklist.inf", "/assets/image/tank", "pkgtankver.inf",
                                        "pkgtanklist.inf"};
constexpr PackageController::Kind maps{3, "/pkglist.inf", "/packages", "pkgver.inf", "pkglist.inf"};

struct Controllers {
  PackageController tanks{karvo::tanks};
  PackageController maps{karvo::maps};
};

}  // namespace

PackageController& ControllerTanks() { return Application::current()->ensure<Controllers>().tanks; }
PackageController& ControllerMaps() { return Application::current()->ensure<Controllers>().maps; }

PackageController::PackageController(const Kind& kind) : kind_(kind) {
  const Configuration& config = configuration();
  bool isSupported = config.isIOSDevice || config.isAndroidDevice;
  // Nothing leaves UNSUPPORT: each of the four commands tests for it first.
  state_ = isSupported ? STATE::STOPED : STATE::UNSUPPORT;
  error_ = isSupported ? ERROR::NO_ERROR : ERROR::UNSUPPORT;
}

void PackageController::start() {
  switch (state_) {
    case STATE::UNSUPPORT:
      return fail(ERROR::UNSUPPORT);
    case STATE::CHECKING:
    case STATE::DOWNLOADING:
      return fail(ERROR::STATE_ERROR_FOR_START);
    case STATE::PAUSED:
      releaseAll();
      break;
    default:
      break;
  }
  check();
}

void PackageController::pause() {
  if (state_ == STATE::UNSUPPORT) return fail(ERROR::UNSUPPORT);
  if (state_ != STATE::CHECKING && state_ != STATE::DOWNLOADING) return fail(ERROR::STATE_ERROR_FOR_PAUSE);
  // With the updater of an earlier run still there, a check goes on, and its answer ends the pause.
  if (updater_) {
    updater_->hold(false, false);
  } else {
    // local_ is kept, so Continue() can ask for the version again without reading the local list
    // anew.
    releaseRemote();
  }
  state_ = STATE::PAUSED;
}

void PackageController::Continue() {
  switch (state_) {
    case STATE::UNSUPPORT:
      return fail(ERROR::UNSUPPORT);
    case STATE::CHECKING:
    case STATE::DOWNLOADING:
      return fail(ERROR::STATE_ERROR_FOR_CONTINUE);
    case STATE::PAUSED:
      if (updater_) {
        // This is an optional without a value, not an empty list: the updater gets no new tasks.
        run({});
      } else if (local_) {
        askVersion();
      }
      return;
    case STATE::COMPLETED:
    case STATE::FAILED:
      releaseUpdater();
      break;
    default:
      break;
  }
  check();
}

void PackageController::stop() {
  if (state_ == STATE::UNSUPPORT) return fail(ERROR::UNSUPPORT);
  if (state_ == STATE::CHECKING || state_ == STATE::DOWNLOADING || state_ == STATE::PAUSED) releaseAll();
}

void PackageController::releaseUpdater() {
  if (updater_) updater_->hold();
  Graveyard::bury(std::move(updater_));
}

void PackageController::releaseRemote() {
  // onVersion() and onList() come here from inside the remote's own callback, so the object is
  // handed to the Graveyard and not deleted on the spot. destroy() goes first to drop the
  // callback, so that no late answer arrives.
  if (remote_) remote_->destroy();
  Graveyard::bury(std::move(remote_));
}

void PackageController::releaseAll() {
  // run() gave the updater a pointer to local_, so it is put on hold before local_ goes.
  releaseUpdater();
  releaseRemote();
  local_.reset();
  state_ = STATE::STOPED;
}

void PackageController::check() {
  local_ = std::make_unique<Local>(kind_.listFile, kind_.rootFolder);
  local_->loadLocalPackages();
  askVersion();
}

void PackageController::askVersion() {
  state_ = STATE::CHECKING;
  releaseRemote();
  remote_ = std::make_unique<Remote>(configuration().updateAddress(kind_.remoteVersion),
                                     configuration().updateAddress(kind_.remoteList));
  remote_->loadRemoteVersion([this](bool isGood) { onVersion(isGood); });
}

void PackageController::onVersion(bool isGood) {
  // The state stays CHECKING while the list loads, and remote_ has to live on for it, hence the
  // early return.
  if (isGood && local_->checkUpdate(*remote_)) {
    remote_->loadRemoteList([this](bool isListGood) { onList(isListGood); });
    return;
  }
  state_ = isGood ? STATE::COMPLETED : STATE::FAILED;
  if (!isGood) fail(ERROR::LOAD_REMOTE_INFO_FAILED);
  releaseRemote();
}

void PackageController::onList(bool isGood) {
  if (isGood) {
    auto tasks = local_->comparePackages(*remote_);
    // The comparison may have marked unchanged files with the server's version. Saved now, they no
    // longer look outdated at the next check, even if no task follows.
    if (local_->changed) local_->saveCurrentToDisk();
    if (tasks.empty()) {
      state_ = STATE::COMPLETED;
    } else {
      releaseUpdater();
      updater_ = std::make_unique<Updater>(kind_.downloadsAtOnce, isWifiRequired_);
      run(std::move(tasks));
    }
  } else {
    state_ = STATE::FAILED;
    fail(ERROR::LOAD_REMOTE_INFO_FAILED);
  }
  releaseRemote();
}

void PackageController::run(std::optional<std::vector<ITask>> tasks) {
  // Set first, so that a result that comes during begin() is not overwritten.
  state_ = STATE::DOWNLOADING;
  updater_->begin(
      local_.get(), [this](bool isGood) { state_ = isGood ? STATE::COMPLETED : STATE::FAILED; }, std::move(tasks));
}

void PackageController::setWifiRequired(bool isRequired) {
  isWifiRequired_ = isRequired;
  if (updater_) updater_->requiredWiFi(isRequired);
}

bool PackageController::hasPackage(std::string_view name) const {
  // If tasks and files differ in number, the tasks are not simply one removal for each file, and
  // the package counts as present. With 3 files and 3 tasks each file is looked at: three removals
  // give false, two removals and a change give true.
  IPackage* package = local_ ? local_->findPackage(name) : nullptr;
  if (!package || !updater_ || package->fileNumber() != updater_->getTaskCountInPackage(name))
    return package != nullptr;
  return std::ranges::any_of(package->fileList, [&](const IFile& file) {
    const ITask* task = updater_->getTaskInfo(name, file.file_name);
    return !task || task->type != ITask::TYPE_REMOVE;
  });
}

bool PackageController::isPackageUseable(std::string_view name) const {
  if (!isSupport()) return true;
  if (!local_ || !local_->hasPackage(name)) return false;
  // A listed package is still not useable while the updater counts unfinished tasks for it.
  return !updater_ || updater_->getUnfinishTaskCountInPackage(name, true) == 0;
}

std::vector<std::string> PackageController::getDownloadingPackageList() const {
  return updater_ ? updater_->getDownloadingPackageList() : std::vector<std::string>();
}
double PackageController::getProgressRate(std::string_view package) const {
  // Without an updater nothing is outstanding, so the progress reads 100 and not 0.
  return updater_ ? updater_->getCurrentProgressRate(package) : 100;
}
uint32_t PackageController::getFailedTaskNumber(std::string_view package) const {
  return updater_ ? updater_->getFailedCount(package) : 0;
}
uint32_t PackageController::getTaskFileNumber() const { return updater_ ? updater_->getCurrentTaskCount() : 0; }
uint32_t PackageController::getTaskPackageNumber() const {
  return updater_ ? updater_->getCurrentTaskPackageCount() : 0;
}
uint32_t PackageController::getTaskPackageTotalNumber() const {
  return updater_ ? updater_->getCurrentTaskTotalPackageCount() : 0;
}
uint32_t PackageController::getTaskCompleteNumber() const { return updater_ ? updater_->getCompletedCount() : 0; }
int PackageController::getUnfinishSize() const {
  return updater_ ? static_cast<int>(updater_->getCurrentUnfinishSize()) : -1;
}

uint32_t PackageController::getPackageFileNumber(std::string_view name) const {
  IPackage* package = local_ ? local_->findPackage(name) : nullptr;
  return package ? package->fileNumber() : 0;
}
uint32_t PackageController::getPackageFileSize(std::string_view name) const {
  IPackage* package = local_ ? local_->findPackage(name) : nullptr;
  return package ? package->fileSize() : 0;
}

}  // namespace karvo
