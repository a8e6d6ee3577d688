#include "base/Log.h"

#include <cstdio>
#include <mutex>

namespace karvo {

namespace {
std::mutex logMutex;
std::function<void(LogLevel, std::string_view)> logSink;
}  // namespace

void logLine(LogLevel level, std::string_view text) {
  static constexpr const char* names[] = {"info", "warning", "error"};
  std::lock_guard lock(logMutex);
  if (logSink) {
    logSink(level, text);
    return;
  }
  // Not fmt::print, which throws where nobody reads any more or the disk is full.
  std::fputs(fmt::format("{}: {}\n", names[static_cast<int>(level)], text).c_str(), stderr);
}

void setLogSink(std::function<void(LogLevel, std::string_view)> sink) {
  std::lock_guard lock(logMutex);
  logSink = std::move(sink);
}

}  // namespace karvo
