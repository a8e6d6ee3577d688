#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

namespace karvo {

// Texts that the engine notes about its loads and failures. The main loop posts one a frame
// outside battles. Nothing is kept unless network logging is on.
struct PushServerLog {
  bool enableNetLog = false;
  std::deque<std::string> report_array;

  static PushServerLog& instance();
  static void log(std::string_view text);
};

// Entries for the client's log, from libraries that do not know who posts them.
struct ClientLog {
  std::function<void(const std::string& type, const std::string& module, const std::string& description,
                     const std::string& remark)>
      pushLog;  // ServerLog's

  static void push(const std::string& type, const std::string& module, const std::string& description,
                   const std::string& remark = {});
};

}  // namespace karvo
