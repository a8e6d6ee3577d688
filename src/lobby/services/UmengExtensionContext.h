#pragma once

#include <string>

#include "base/Application.h"
#include "lobby/services/Service.h"

namespace karvo {

// Counts on Android telephones how long the game is played. Elsewhere nothing is counted, and each call answers so.
class UmengExtensionContext {
 public:
  static constexpr char EXTENSION_ID[] = "com.example.myextension";
  static UmengExtensionContext& getInstance() { return Application::current()->ensure<UmengExtensionContext>(); }

  // Begins to count, once a run.
  void start() {
    if (std::exchange(isStarted_, true)) return;
    UmengInit();
    onResume();
  }

  std::string UmengInit() { return call("UmengInit", {"UmengInittttt"}); }
  std::string onPause() { return call("onPause"); }
  std::string onResume() { return call("onResume"); }

 private:
  std::string call(const char* function, const std::vector<Value>& arguments = {}) const {
    const auto answer = service_.call(function, arguments);
    return answer ? answer->text() : "no such service";
  }
  Service service_{EXTENSION_ID};
  bool isStarted_ = false;
};

}  // namespace karvo
