#pragma once

#include <cstdint>
#include <string>

#include "base/Value.h"

namespace karvo {

// What the client reports about itself: entries wait in a queue that the game loop empties outside
// battles; errors leave at once. Nothing waits for the answer.
struct ServerLog {
  static constexpr const char* TYPE_INFO = "INFO";
  static constexpr const char* TYPE_STAT = "STAT";
  static constexpr const char* TYPE_BATTLE_STAT = "BATTLE_STAT";
  static constexpr const char* TYPE_WRONG = "WRONG";
  static constexpr const char* TYPE_ERROR = "ERROR";
  static constexpr const char* TYPE_EXCEPTION = "EXCEPTION";
  static constexpr const char* TYPE_LOG = "LOG";

  static void pushLog(const std::string& type = TYPE_INFO, const std::string& module = {},
                      const std::string& description = {}, const std::string& remark = {});
  static void ErrorLog(const std::string& type = TYPE_INFO, const std::string& module = {},
                       const std::string& description = {}, const std::string& remark = {});
  // Posts the oldest entry of the queue.
  static void execNext();
  // Posts an object of the engine's log, while network logging is on.
  static void execEngineLog(const Value& log);
  // Only while the game is in the foreground.
  static void reportNetworkFailed(const std::string& serverType, const std::string& localAddress, int localPort,
                                  const std::string& serverAddress, const std::string& remoteAddress, int remotePort,
                                  const std::string& description);
};

struct HttpPoster {
  static constexpr const char* REPORT_TYPE_RUNTIME_LOG = "RUNTIME_LOG";
  static constexpr const char* REPORT_TYPE_NET_FAILED = "NETWORK_FAILED";
  static constexpr const char* REPORT_TYPE_ENGINE_LOG = "ENGINE_LOG";

  static void post(const std::string& url, const std::string& reportType, const Value& report);
};

// "Fri Mar 7 09:05:00 GMT+0100 2025" and "Fri Mar 7 08:05:00 2025 UTC", whatever the locale.
std::string localDateText(int64_t wallMilliseconds);
std::string utcDateText(int64_t wallMilliseconds);

}  // namespace karvo
