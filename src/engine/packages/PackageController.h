#pragma once

#include <memory>

#include "engine/packages/Updater.h"

namespace karvo {

// Keeps one kind of package complete in the background. Only phones and tablets download packages; the
// other editions come with everything.
class PackageController {
 public:
  struct Kind {
    uint32_t downloadsAtOnce;
    const char* listFile;
    const char* rootFolder;
    const char* remoteVersion;
    const char* remoteList;
  };
  explicit PackageController(const Kind& kind);

  void start();
  void pause();
  void Continue();
  void stop();

  bool isWifiRequired() const { return isWifiRequired_; }
  void setWifiRequired(bool isRequired);

  bool isSupport() const { return state_ != packages::STATE::UNSUPPORT; }
  uint32_t getCurrentStatus() const { return state_; }  // of packages::STATE
  uint32_t getLastErrorCode() const { return error_; }  // of packages::ERROR
  std::string getLastErrorDescription() const { return packages::ERROR::getDescription(error_); }

  // Present, whatever its state; false while all of it is being removed.
  bool hasPackage(std::string_view name) const;
  // Whole, so that a battle or the garage may use it.
  bool isPackageUseable(std::string_view name) const;

  std::vector<std::string> getDownloadingPackageList() const;
  double getProgressRate(std::string_view package = {}) const;
  uint32_t getFailedTaskNumber(std::string_view package = {}) const;
  uint32_t getTaskFileNumber() const;
  uint32_t getTaskPackageNumber() const;
  uint32_t getTaskPackageTotalNumber() const;
  uint32_t getTaskCompleteNumber() const;
  int getUnfinishSize() const;  // bytes; -1 before the first run
  uint32_t getTotalPackageNumber() const { return local_ ? local_->package_count() : 0; }
  uint32_t getTotalFileNumber() const { return local_ ? local_->file_count() : 0; }
  uint32_t getTotalFileSize() const { return local_ ? local_->file_size() : 0; }
  uint32_t getPackageFileNumber(std::string_view name) const;
  uint32_t getPackageFileSize(std::string_view name) const;

 private:
  void check();
  void askVersion();
  void onVersion(bool isGood);
  void onList(bool isGood);
  void run(std::optional<std::vector<packages::ITask>> tasks);
  void fail(uint32_t error) { error_ = error; }
  void releaseUpdater();
  void releaseRemote();
  void releaseAll();

  const Kind& kind_;
  uint32_t state_;
  uint32_t error_;
  bool isWifiRequired_ = true;
  std::unique_ptr<packages::Local> local_;
  std::unique_ptr<packages::Remote> remote_;
  std::unique_ptr<packages::Updater> updater_;
};

PackageController& ControllerTanks();  // the tanks' textures
PackageController& ControllerMaps();

}  // namespace karvo
