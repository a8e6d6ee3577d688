/*
 * Settles where a run reads its content and where it writes. A data folder from the options holds
 * both cache and storage; without one, a headless run gets a temporary folder, and other runs use
 * the user's folders. Leftovers of killed runs are cleared before Files gets the paths, and the
 * destructor deletes the temporary folder alone.
 */
#include "entry/Folders.h"

#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <vector>

#include "entry/Options.h"
#include "system/ApplicationFolder.h"
#include "system/Files.h"

namespace karvo {

namespace fs = std::filesystem;

namespace {

fs::path userFolder(const char* variable, const char* other) {
  const char* value = std::getenv(variable);
  // A relative or empty path counts as not set.
  if (value && *value == '/') return fs::path(value) / "karvo";
  const char* home = std::getenv("HOME");
  return fs::path(home && *home ? home : "/tmp") / other / "karvo";
}

// A run that was killed leaves the file that it was writing under a name like "a.png.4711.3.tmp".
void removeRemains(const fs::path& folder) {
  std::error_code error;
  // Gathered first and removed after the walk, so that the folder does not change under the
  // iterator.
  std::vector<fs::path> remains;
  for (auto entry = fs::recursive_directory_iterator(folder, error);
       !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
    if (entry->path().extension() != ".tmp") continue;
    // The two stems take off .tmp and .3, which leaves a.png.4711 with the extension .4711; the
    // writer is process 4711.
    std::string number = entry->path().stem().stem().extension();
    int writer = number.size() > 1 ? std::atoi(number.c_str() + 1) : 0;
    // Signal 0 is delivered to nobody; it only tests for the process.
    if (writer > 0 && ::kill(writer, 0) != 0) remains.push_back(entry->path());
  }
  for (const auto& file : remains) fs::remove(file, error);
}

}  // namespace

Folders::Folders(const Options& options)
    : application_(options.assets.empty() ? findApplicationFolder() : fs::absolute(options.assets)) {
  fs::path data = options.data;
  if (data.empty() && options.isHeadless) {
    std::string name = (fs::temp_directory_path() / "karvo-XXXXXX").string();
    // mkdtemp writes the real name over the six X in place.
    if (!::mkdtemp(name.data())) throw std::runtime_error("cannot make a temporary folder");
    data = temporary_ = name;
  }
  if (data.empty()) {
    cache_ = userFolder("XDG_CACHE_HOME", ".cache");
    storage_ = userFolder("XDG_DATA_HOME", ".local/share");
  } else {
    data = fs::absolute(data);
    cache_ = data / "cache";
    storage_ = data / "storage";
  }
  removeRemains(cache_);
  removeRemains(storage_);
}

Folders::~Folders() {
  std::error_code error;
  if (!temporary_.empty()) fs::remove_all(temporary_, error);
}

std::unique_ptr<Files> Folders::makeFiles() const { return std::make_unique<Files>(application_, cache_, storage_); }

}  // namespace karvo
