/*
 * Reads and writes whole files below three root folders, and keeps named objects and secrets in
 * the storage folder. Names given to Files pass through `path`, which refuses unsafe ones before
 * the disk is touched, and `write` and `remove` also refuse the application folder. KeyValues and
 * Secrets load through Files, but save with `writeFile` directly to ask for owner-only access and
 * a flush to disk. Failures come back as an empty result or false, not as exceptions from the file
 * calls.
 */
#include "system/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>

#include "base/Application.h"
#include "base/Log.h"
#include "system/Json.h"

namespace karvo {

namespace fs = std::filesystem;

std::optional<std::string> safeFileName(std::string_view name) {
  while (name.starts_with('/')) name.remove_prefix(1);
  if (name.empty() || name.find('\\') != name.npos || name.find('\0') != name.npos) return std::nullopt;
  if (name.size() > 1 && name[1] == ':') return std::nullopt;
  // Checks each part between slashes as a whole: "a/../b" is refused, but "a..b" passes. The last
  // part ends at the size of the name, which puts `start` past it and ends the loop.
  for (size_t start = 0; start <= name.size();) {
    const size_t end = std::min(name.find('/', start), name.size());
    const auto part = name.substr(start, end - start);
    if (part == ".." || part == ".") return std::nullopt;
    start = end + 1;
  }
  return std::string(name);
}

std::optional<Bytes> readFile(const fs::path& path, size_t limit) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return std::nullopt;
  std::optional<Bytes> bytes;
  struct stat facts {};
  // The size is checked before memory is taken for it, and folders or devices are turned away.
  if (::fstat(file, &facts) == 0 && S_ISREG(facts.st_mode) && static_cast<size_t>(facts.st_size) <= limit) {
    bytes.emplace(static_cast<size_t>(facts.st_size));
    size_t done = 0;
    while (done < bytes->size()) {
      // One read may return fewer bytes than asked, so it repeats until the buffer is full.
      const ssize_t count = ::read(file, bytes->data() + done, bytes->size() - done);
      if (count <= 0) break;
      done += static_cast<size_t>(count);
    }
    // A file that ended early or failed midway gives nothing rather than a part.
    if (done != bytes->size()) bytes.reset();
  }
  ::close(file);
  return bytes;
}

bool writeFile(const fs::path& path, std::span<const uint8_t> bytes, bool isPrecious) {
  static std::atomic<int> counter = 0;
  std::error_code error;
  // An error here needs no check of its own, because the open below then fails.
  fs::create_directories(path.parent_path(), error);
  // The process number and the counter keep concurrent writers apart. The temporary file lies
  // beside its target, since a rename replaces a file in one step only within one file system.
  const std::string temporary = fmt::format("{}.{}.{}.tmp", path.string(), ::getpid(), counter++);
  // The mode is set at creation, so precious content is at no moment readable by others.
  const int file = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, isPrecious ? 0600 : 0644);
  size_t done = 0;
  while (file >= 0 && done < bytes.size()) {
    const ssize_t count = ::write(file, bytes.data() + done, bytes.size() - done);
    if (count <= 0) break;
    done += static_cast<size_t>(count);
  }
  // A power cut soon after would else leave an empty file in the old one's place.
  const bool isKept = !isPrecious || ::fsync(file) == 0;
  // `close` comes first so that it runs whatever the other conditions are. After a failed open it
  // fails too, so empty content is not taken for written.
  const bool written = ::close(file) == 0 && isKept && done == bytes.size();
  if (written && ::rename(temporary.c_str(), path.c_str()) == 0) return true;
  ::unlink(temporary.c_str());
  logWarning("[Files] {} cannot be written", path.string());
  return false;
}

Files* Files::instance() { return Application::find<Files>(); }

Files::Files(fs::path application, fs::path cache, fs::path storage)
    : roots_{std::move(application), std::move(cache), std::move(storage)} {}

std::optional<fs::path> Files::path(Folder folder, std::string_view name) const {
  const auto safe = safeFileName(name);
  if (!safe) {
    logWarning("[Files] refused the file name \"{}\"", name);
    return std::nullopt;
  }
  return root(folder) / *safe;
}

bool Files::exists(Folder folder, std::string_view name) const {
  std::error_code error;
  const auto full = path(folder, name);
  return full && fs::exists(*full, error);
}

std::optional<Bytes> Files::read(Folder folder, std::string_view name) const {
  const auto full = path(folder, name);
  return full ? readFile(*full) : std::nullopt;
}

bool Files::write(Folder folder, std::string_view name, std::span<const uint8_t> bytes) {
  const auto full = path(folder, name);
  return full && folder != Folder::Application && writeFile(*full, bytes);
}

bool Files::remove(Folder folder, std::string_view name) {
  const auto full = path(folder, name);
  if (!full || folder == Folder::Application) return false;
  std::error_code error;
  // Success is judged by what is left, so removing a name that does not exist also gives true.
  fs::remove_all(*full, error);
  return !fs::exists(*full, error);
}

std::vector<std::string> Files::list(Folder folder, std::string_view name) const {
  std::vector<std::string> names;
  const auto full = path(folder, name);
  if (!full) return names;
  std::error_code error;
  // A missing folder gives an empty list; an error on the way ends the walk and keeps the names
  // found so far.
  for (auto entry = fs::recursive_directory_iterator(*full, error);
       !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
    std::error_code broken;  // a link to nothing must not end the list
    // Names are relative to the root, not to the folder asked for, so "a/b.png" from listing "a"
    // can be passed straight to `read`.
    if (entry->is_regular_file(broken))
      names.push_back(entry->path().lexically_relative(root(folder)).generic_string());
  }
  // The file system gives entries in no fixed order.
  std::sort(names.begin(), names.end());
  return names;
}

namespace {
// What others could play with, and what nobody gets back once it is lost.
bool writePrecious(const std::string& name, std::string_view text) {
  auto* files = Files::instance();
  const auto full = files ? files->path(Folder::Storage, name) : std::nullopt;
  // `Files::write` has no parameter for precious content, hence the direct call.
  return full && writeFile(*full, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()), true);
}
}  // namespace

Value KeyValues::load(std::string_view object) {
  auto* files = Files::instance();
  const auto bytes = files ? files->read(Folder::Storage, fmt::format("objects/{}.json", object)) : std::nullopt;
  if (!bytes) return {};
  // An object that is missing and one that is not valid JSON both load as a none Value.
  return parseJson(textOf(*bytes)).value_or(Value());
}

bool KeyValues::save(std::string_view object, const Value& value) {
  return writePrecious(fmt::format("objects/{}.json", object), writeJson(value));
}

std::string Secrets::load(std::string_view key) {
  auto* files = Files::instance();
  const auto bytes = files ? files->read(Folder::Storage, fmt::format("secrets/{}", key)) : std::nullopt;
  return bytes ? std::string(textOf(*bytes)) : std::string();
}

bool Secrets::save(std::string_view key, std::string_view value) {
  auto* files = Files::instance();
  if (!files) return false;
  const std::string name = fmt::format("secrets/{}", key);
  // An empty value leaves no file behind, and `load` gives an empty string for a missing one.
  if (value.empty()) return files->remove(Folder::Storage, name);
  return writePrecious(name, value);
}

}  // namespace karvo
