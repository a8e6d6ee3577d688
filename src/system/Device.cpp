/*
 * Answers what the client runs on and what the process uses. The constructor copies one row of a
 * fixed table, while language, memory and stack trace are asked of the system at each call.
 */
#include "system/Device.h"

#include <cxxabi.h>
#include <execinfo.h>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "base/Application.h"

namespace karvo {

namespace {
const DeviceProfile profiles[] = {
    {"linux", "Linux", "Linux", "x86", false},
    {"android-arm", "Android", "Linux 3.4", "ARM", true},
    {"ios", "iOS", "iPhone OS 7.1 iPad4,1", "ARM", true},
    {"browser", "Linux", "Linux", "x86", false, false},
};
}

Device* Device::instance() { return Application::find<Device>(); }

Device::Device(const std::string& profile) {
  for (const auto& row : profiles) {
    if (row.name == profile) {
      profile_ = row;
      return;
    }
  }
  throw std::invalid_argument("unknown device profile: " + profile);
}

std::string Device::language() const {
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    if (!value || !*value) continue;
    // "en_US.UTF-8" is cut to "en_US" here and to "en" below.
    std::string code(std::string_view(value).substr(0, std::string_view(value).find_first_of(".@")));
    // This ends the search instead of trying the next variable, so the result is "en".
    if (code == "C" || code == "POSIX") break;
    if (code.starts_with("zh")) return code == "zh_TW" || code == "zh_HK" ? "zh-TW" : "zh-CN";
    return code.substr(0, code.find('_'));
  }
  return "en";
}

uint64_t memoryUsed() {
  unsigned long total = 0;
  unsigned long resident = 0;
  if (FILE* file = std::fopen("/proc/self/statm", "re")) {
    if (std::fscanf(file, "%lu %lu", &total, &resident) != 2) resident = 0;
    std::fclose(file);
  }
  // The second number in statm counts resident pages: 5000 pages of 4096 bytes are 20,480,000
  // bytes. A failed read leaves 0.
  return static_cast<uint64_t>(resident) * static_cast<uint64_t>(::sysconf(_SC_PAGESIZE));
}

uint64_t memoryPeak() {
  rusage usage{};
  ::getrusage(RUSAGE_SELF, &usage);
  // Linux gives this peak in units of 1024 bytes.
  return static_cast<uint64_t>(usage.ru_maxrss) * 1024;
}

void trimMemory() { ::malloc_trim(0); }

std::string getStackTrace() {
  void* frames[64];
  const int count = ::backtrace(frames, 64);
  char** symbols = ::backtrace_symbols(frames, count);
  std::string text = "StackTrace:\n";
  // Frame 0 is this function itself. If the symbols could not be allocated, only the heading is
  // returned.
  for (int i = 1; symbols && i < count; ++i) {
    std::string line = symbols[i];
    const auto open = line.find('(');
    const auto plus = line.find('+', open);
    // The mangled name stands between "(" and "+", as in "game(_Z3runv+0x1c)". For "(+0x1c)" there
    // is no name, and the line stays as it is.
    if (open != line.npos && plus != line.npos && plus > open + 1) {
      int status = 0;
      const std::string name = line.substr(open + 1, plus - open - 1);
      if (char* readable = abi::__cxa_demangle(name.c_str(), nullptr, nullptr, &status)) {
        line = readable;
        std::free(readable);
      }
    }
    text += "\tat " + line + "\n";
  }
  // The strings lie in the same block as the array, so one free releases them all.
  std::free(symbols);
  return text;
}

}  // namespace karvo
