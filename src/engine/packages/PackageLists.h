#pragma once

#include <functional>

#include "engine/packages/PackageRecords.h"
#include "engine/resource/AssetFile.h"

namespace karvo::packages {

// What the update server offers: a summary first, and the list of files where the summary differs.
class Remote {
 public:
  using Callback = std::function<void(bool isGood)>;

  Remote(std::string versionAddress, std::string listAddress)
      : versionAddress_(std::move(versionAddress)), listAddress_(std::move(listAddress)) {}

  // The callback runs once, later. It may start the next load, or end this object.
  void loadRemoteVersion(Callback callback);
  void loadRemoteList(Callback callback);
  // No callback runs any more.
  void destroy();
  bool hasPackage(std::string_view name) { return findPackage(name) != nullptr; }
  IPackage* findPackage(std::string_view name) { return packages::findPackage(packageList, name); }

  double version = -1;  // of the server's packages; -1 while unknown
  std::string url_root;
  uint32_t package_count = 0;
  uint32_t file_count = 0;
  uint32_t file_size = 0;
  PackageList packageList;

 private:
  void load(const std::string& address, Callback callback, bool (Remote::*parse)(std::string_view));
  bool parseVersion(std::string_view json);
  bool parseList(std::string_view json);
  void report(bool isGood);

  std::string versionAddress_;
  std::string listAddress_;
  Callback callback_;
  AssetFile files_;
};

// What the cache folder holds, kept in a list file beside it.
class Local {
 public:
  Local(std::string listFile, std::string rootFolder)
      : listFile_(std::move(listFile)), rootFolder_(std::move(rootFolder)) {}

  // Leaves out files that are gone. False for a missing or broken list, which counts as an empty one.
  bool loadLocalPackages();
  void saveCurrentToDisk();

  // What the updater did. False where the list does not allow it.
  bool addFile(const std::string& package, const IFile& file);
  bool removeFile(std::string_view package, std::string_view name);
  bool updateFileInfo(std::string_view package, const IFile& file);

  uint32_t package_count() const { return static_cast<uint32_t>(packageList.size()); }
  uint32_t file_count() const;
  uint32_t file_size() const;
  bool hasPackage(std::string_view name) { return findPackage(name) != nullptr; }
  IPackage* findPackage(std::string_view name) { return packages::findPackage(packageList, name); }
  bool removePackage(std::string_view name);  // from the list alone

  // Whether the summary alone shows a difference.
  bool checkUpdate(const Remote& remote) const;
  // What to do to become like the server's list. Files that are the same take its version, unless told not to.
  std::vector<ITask> comparePackages(Remote& remote, bool update_local_version_for_newest = true);

  PackageList packageList;
  bool changed = false;  // since the list file was written

 private:
  ITask makeTask(ITask::Type type, const std::string& package, const IFile& file, const Remote& remote) const;

  std::string listFile_;
  std::string rootFolder_;
};

}  // namespace karvo::packages
