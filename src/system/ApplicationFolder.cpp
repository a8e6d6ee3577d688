/*
 * Follows /proc/self/exe, the link Linux keeps to the running program, and climbs from there.
 */
#include "system/ApplicationFolder.h"

namespace karvo {

namespace fs = std::filesystem;

fs::path findApplicationFolder() {
  std::error_code error;
  const fs::path program = fs::read_symlink("/proc/self/exe", error);
  // False for the root and for the empty path of a failed read, which ends the climb.
  for (fs::path folder = program.parent_path(); folder.has_relative_path(); folder = folder.parent_path()) {
    if (fs::exists(folder / "assets", error)) return folder;
  }
  return fs::current_path();
}

}  // namespace karvo
