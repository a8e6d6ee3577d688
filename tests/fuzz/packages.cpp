// Lists of package files: a list that the server offers, and after a zero byte the one that the cache has.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "engine/packages/PackageLists.h"
#include "system/Files.h"
#include "tests/fuzz/Quiet.h"

using namespace karvo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const std::string_view input = textOf({data, size});
  const size_t end = std::min(input.find('\0'), input.size());
  packages::Remote remote("", "");
  packages::Local local("list", "packages");
  remote.packageList = packages::parsePackages(input.substr(0, end)).value_or(packages::PackageList());
  remote.version = 2;
  remote.url_root = "http://update";
  local.packageList = packages::parsePackages(input.substr(std::min(end + 1, size))).value_or(packages::PackageList());
  for (const auto& task : local.comparePackages(remote)) {
    // Nothing else may be written or removed.
    const auto name = safeFileName(task.full_filename);
    if (!name || !name->starts_with("packages/")) std::abort();
    if (task.type == packages::ITask::TYPE_REMOVE) {
      local.removeFile(task.package_name, task.file.file_name);
    } else if (!local.addFile(task.package_name, task.file)) {
      local.updateFileInfo(task.package_name, task.file);
    }
  }
  // Then both are the same.
  if (!local.comparePackages(remote).empty()) std::abort();
  return 0;
}
