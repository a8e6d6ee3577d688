/*
 * Holds the two sides of a package comparison: what the server offers, fetched as JSON, and the
 * list of files kept on the device. A short version file comes first, and checkUpdate() compares
 * its totals and version with the local list, so that the full list is needed only when they
 * differ. comparePackages() then turns the differences into tasks. The methods that add, remove or
 * update local entries set the flag changed, which a successful save clears.
 */
#include "engine/packages/PackageLists.h"
#include "system/Json.h"

#include <algorithm>

namespace karvo::packages {

namespace {

std::optional<double> positive(const Value& value) {
  // Takes the number 12 as well as the text "12". Zero is allowed, while a negative number gives
  // nothing.
  auto number = value.isNumber() || value.isText() ? parseNumber(value.text()) : std::nullopt;
  return number && *number >= 0 ? number : std::nullopt;
}

}  // namespace

void Remote::loadRemoteVersion(Callback callback) { load(versionAddress_, std::move(callback), &Remote::parseVersion); }

void Remote::loadRemoteList(Callback callback) { load(listAddress_, std::move(callback), &Remote::parseList); }

void Remote::load(const std::string& address, Callback callback, bool (Remote::*parse)(std::string_view)) {
  if (!callback) return;
  callback_ = std::move(callback);
  files_.loadFile(
      address,
      [this, parse](uint32_t, const std::string&, const Bytes& bytes) { report((this->*parse)(textOf(bytes))); },
      [this](uint32_t, const std::string&) { report(false); });
}

void Remote::destroy() {
  // Cleared first, so that a failure reported while the tasks are being dropped reaches nobody.
  callback_ = nullptr;
  files_.clearAllTask(false);
}

void Remote::report(bool isGood) {
  // The callback is taken out before it is called. It may start the next request from within, as
  // the version answer does for the list, and the new callback must not be wiped afterwards.
  if (auto callback = std::exchange(callback_, nullptr)) callback(isGood);
}

bool Remote::parseVersion(std::string_view json) {
  // Old values go first, so a failed parse leaves version -1 and no packages. Nothing new is
  // stored until all five fields have been found good.
  version = -1;
  package_count = file_count = file_size = 0;
  packageList.clear();
  auto file = parseJson(json);
  if (!file) return false;
  auto newVersion = positive((*file)["version"]);
  auto packages = positive((*file)["package_count"]);
  auto count = positive((*file)["file_count"]);
  auto size = positive((*file)["file_size"]);
  std::string root = (*file)["url_root"].text();
  if (!newVersion || !packages || !count || !size || root.empty()) return false;
  version = *newVersion;
  url_root = std::move(root);
  package_count = toUint32(*packages);
  file_count = toUint32(*count);
  file_size = toUint32(*size);
  return true;
}

bool Remote::parseList(std::string_view json) {
  auto list = parsePackages(json);
  if (!list) return false;
  packageList = std::move(*list);
  package_count = static_cast<uint32_t>(packageList.size());
  file_count = file_size = 0;
  for (const IPackage& package : packageList) {
    file_count += package.fileNumber();
    file_size += package.fileSize();
  }
  return true;
}

bool Local::loadLocalPackages() {
  packageList.clear();
  changed = false;
  auto bytes = AssetFile::syncLoadFileFromCacheFolder(listFile_);
  auto list = bytes ? parsePackages(textOf(*bytes)) : std::nullopt;
  if (!list) return false;
  packageList = std::move(*list);
  for (IPackage& package : packageList) {
    // A file that is listed but gone from the cache is dropped here. The comparison then finds it
    // missing and, if the server still offers it, makes a task to load it again.
    changed |= std::erase_if(package.fileList, [this](const IFile& file) {
                 return !AssetFile::isCacheFileExist(joinPath(rootFolder_, file.file_name));
               }) > 0;
  }
  std::erase_if(packageList, [](const IPackage& package) { return package.fileList.empty(); });
  return true;
}

void Local::saveCurrentToDisk() {
  std::string text;
  for (const IPackage& package : packageList) {
    if (package.fileList.empty()) continue;
    if (!text.empty()) text += ",\r\n";
    text += fmt::format("\t{}:\r\n\t[\r\n", writeJson(package.packageName));
    for (const IFile& file : package.fileList) {
      text += fmt::format("\t\t{}{}\r\n", file.jsonSource(), &file == &package.fileList.back() ? "" : ",");
    }
    text += "\t]";
  }
  if (!text.empty()) text += "\r\n";
  if (AssetFile::syncSaveFile(listFile_, "{\r\n" + text + "}\r\n")) changed = false;
}

bool Local::addFile(const std::string& package, const IFile& file) {
  if (package.empty()) return false;
  IPackage* known = findPackage(package);
  IPackage fresh{package, {}};
  // A new package joins the list only after it has accepted its first file, so a refused file
  // leaves no empty package behind. The push may move the other packages, which ends pointers got
  // from findPackage().
  if (!(known ? *known : fresh).addFile(file)) return false;
  if (!known) packageList.push_back(std::move(fresh));
  return changed = true;
}

bool Local::removeFile(std::string_view package, std::string_view name) {
  IPackage* known = findPackage(package);
  if (!known || !known->removeFile(name)) return false;
  if (known->fileList.empty()) removePackage(package);
  return changed = true;
}

bool Local::removePackage(std::string_view name) {
  IPackage* known = findPackage(name);
  if (!known) return false;
  packageList.erase(packageList.begin() + (known - packageList.data()));
  return changed = true;
}

bool Local::updateFileInfo(std::string_view package, const IFile& file) {
  IPackage* known = findPackage(package);
  IFile* stored = known ? known->searchFileByFilename(file.file_name) : nullptr;
  if (!stored) return false;
  // Compared before the overwrite. The version is tested apart from equal(), so a new version
  // alone also counts as a change.
  changed |= !stored->equal(file) || stored->file_version != file.file_version;
  *stored = file;
  return true;
}

uint32_t Local::file_count() const {
  uint32_t count = 0;
  for (const IPackage& package : packageList) count += package.fileNumber();
  return count;
}

uint32_t Local::file_size() const {
  uint32_t size = 0;
  for (const IPackage& package : packageList) size += package.fileSize();
  return size;
}

bool Local::checkUpdate(const Remote& remote) const {
  // Totals come first. If they all agree, a single file of version 4 against a server at 5 is
  // still enough to ask for the list.
  if (package_count() != remote.package_count || file_count() != remote.file_count || file_size() != remote.file_size) {
    return true;
  }
  return std::ranges::any_of(packageList, [&](const IPackage& package) {
    return std::ranges::any_of(package.fileList,
                               [&](const IFile& file) { return file.file_version != remote.version; });
  });
}

ITask Local::makeTask(ITask::Type type, const std::string& package, const IFile& file, const Remote& remote) const {
  ITask task;
  task.type = type;
  task.package_name = package;
  task.file = file;
  task.full_filename = joinPath(rootFolder_, file.file_name);
  // A removal needs no address and keeps the local version. Other tasks carry the server's
  // version, since the entry in the list may have another.
  if (type != ITask::TYPE_REMOVE) {
    task.url = joinPath(remote.url_root, file.file_name);
    task.file.file_version = remote.version;
  }
  return task;
}

std::vector<ITask> Local::comparePackages(Remote& remote, bool update_local_version_for_newest) {
  std::vector<ITask> tasks;
  // If a package has files a and b here, and a different b and a new c there, the tasks are remove
  // a, change b, add c. They are only a plan: the list itself gets new version numbers at most.
  for (IPackage& package : packageList) {
    const std::string& name = package.packageName;
    IPackage* offered = remote.findPackage(name);
    for (IFile& file : package.fileList) {
      IFile* newer = offered ? offered->searchFileByFilename(file.file_name) : nullptr;
      if (!newer) {
        tasks.push_back(makeTask(ITask::TYPE_REMOVE, name, file, remote));
      } else if (!newer->equal(file)) {
        tasks.push_back(makeTask(ITask::TYPE_CHANGE, name, *newer, remote));
      } else if (update_local_version_for_newest && file.file_version != remote.version) {
        file.file_version = remote.version;
        changed = true;
      }
    }
    if (!offered) continue;
    for (const IFile& file : offered->fileList) {
      if (!package.searchFileByFilename(file.file_name)) {
        tasks.push_back(makeTask(ITask::TYPE_ADD, name, file, remote));
      }
    }
  }
  // The loop above visits local packages, so those known only to the server are added here, file
  // by file.
  for (const IPackage& package : remote.packageList) {
    if (hasPackage(package.packageName)) continue;
    for (const IFile& file : package.fileList) {
      tasks.push_back(makeTask(ITask::TYPE_ADD, package.packageName, file, remote));
    }
  }
  return tasks;
}

}  // namespace karvo::packages
