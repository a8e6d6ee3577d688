#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "base/Application.h"

namespace karvo {

// What the player tapped, one line each, while the account is young. The lobby connection sends the lines when it
// has nothing else to do.
class ApplicationManager {
 public:
  struct Event {
    uint32_t event_time_sec = 0;
    std::string event_log;
  };

  // Oldest first; who sends them takes them out.
  static std::deque<Event>& events() { return Application::current()->ensure<ApplicationManager>().events_; }

  static void saveOperating(std::string_view operation);
  // " ParentName:…,ButtonName:…,Callback:…"
  static void saveOperating(std::string_view parent, std::string_view button, std::string_view callback);

 private:
  std::deque<Event> events_;
};

}  // namespace karvo
