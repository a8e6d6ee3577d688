#pragma once

#include <fmt/format.h>

#include <cstdio>
#include <functional>
#include <string>
#include <string_view>

namespace karvo {

enum class LogLevel { Info, Warning, Error };

// One line to standard error. Never pass a password, key or token.
void logLine(LogLevel level, std::string_view text);

template <class... Args>
void logInfo(fmt::format_string<Args...> format, Args&&... args) {
  logLine(LogLevel::Info, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void logWarning(fmt::format_string<Args...> format, Args&&... args) {
  logLine(LogLevel::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void logError(fmt::format_string<Args...> format, Args&&... args) {
  logLine(LogLevel::Error, fmt::format(format, std::forward<Args>(args)...));
}

// Adds the end of the line. Where nobody reads any more or the disk is full, the line is lost, and nothing else.
void writeLine(std::FILE* file, std::string_view text);

// Where the lines go instead, for tests and for the client's own reports; an empty one restores.
void setLogSink(std::function<void(LogLevel, std::string_view)> sink);

}  // namespace karvo
