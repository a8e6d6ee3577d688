#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Value.h"

// Content packages: named groups of files that the client downloads in the background, one for each
// map and one for each tank's textures.
namespace karvo::packages {

// One file of a package. In lists it is a row: checksum, name, size, version.
struct IFile {
  std::string md5;
  std::string file_name;  // below the folder of its kind of package
  uint32_t file_size = 0;
  double file_version = 0;  // of the server's list with which it was last compared

  static std::optional<IFile> fromRow(const Value& row);
  std::string jsonSource() const;
  bool equal(const IFile& other) const { return md5 == other.md5 && file_size == other.file_size; }
};

struct IPackage {
  std::string packageName;
  std::vector<IFile> fileList;

  // Skips broken rows; nothing for what is no list.
  static std::optional<IPackage> fromRows(const std::string& name, const Value& rows);
  uint32_t fileNumber() const { return static_cast<uint32_t>(fileList.size()); }
  uint32_t fileSize() const;
  // False for a name that is there already.
  bool addFile(const IFile& file);
  bool removeFile(std::string_view name);
  IFile* searchFileByFilename(std::string_view name);
};
using PackageList = std::vector<IPackage>;

// The packages of a list file that have files; nothing for what is no list.
std::optional<PackageList> parsePackages(std::string_view json);
IPackage* findPackage(PackageList& list, std::string_view name);

// One step of an update.
struct ITask {
  enum State : uint32_t { STATE_NOT_START = 0, STATE_EXECUTING = 1, STATE_SUCCEED = 2, STATE_FAILED = 9 };
  enum Type { TYPE_ADD, TYPE_REMOVE, TYPE_CHANGE };

  State currentState = STATE_NOT_START;
  Type type = TYPE_ADD;
  std::string url;
  std::string package_name;
  IFile file;                 // as it will be, or for a removal as it was
  std::string full_filename;  // in the cache folder

  bool isCompleted() const { return currentState == STATE_SUCCEED || currentState == STATE_FAILED; }
};

// Two parts of a path with one "/" between them.
std::string joinPath(std::string_view first, std::string_view second);

// Of a controller.
namespace STATE {
inline constexpr uint32_t UNSUPPORT = 0;  // for ever
inline constexpr uint32_t STOPED = 1;
inline constexpr uint32_t NOT_START = 1;
inline constexpr uint32_t CHECKING = 2;
inline constexpr uint32_t DOWNLOADING = 3;
inline constexpr uint32_t PAUSED = 4;
inline constexpr uint32_t COMPLETED = 21;
inline constexpr uint32_t FAILED = 99;
}  // namespace STATE

namespace ERROR {
inline constexpr uint32_t NO_ERROR = 0;
inline constexpr uint32_t UNSUPPORT = 1;
inline constexpr uint32_t STATE_ERROR_FOR_START = 2;
inline constexpr uint32_t STATE_ERROR_FOR_PAUSE = 3;
inline constexpr uint32_t STATE_ERROR_FOR_CONTINUE = 4;
inline constexpr uint32_t LOAD_REMOTE_INFO_FAILED = 5;
std::string getDescription(uint32_t code = NO_ERROR);
}  // namespace ERROR

}  // namespace karvo::packages
