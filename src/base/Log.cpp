#include "base/Log.h"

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
  writeLine(stderr, fmt::format("{}: {}", names[static_cast<int>(level)], text));
}

void writeLine(std::FILE* file, std::string_view text) {
  // In one piece, so that lines of several programs do not mix; and not by fmt::print, which throws.
  const auto line = fmt::format("{}\n", text);
  std::fwrite(line.data(), 1, line.size(), file);
  std::fflush(file);
}

void setLogSink(std::function<void(LogLevel, std::string_view)> sink) {
  std::lock_guard lock(logMutex);
  logSink = std::move(sink);
}

}  // namespace karvo
