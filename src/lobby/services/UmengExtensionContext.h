#pragma once

#include <string>

#include "base/Application.h"

namespace karvo {

// Counts on Android telephones how long the game is played. Elsewhere nothing is counted, and each call answers so.
class UmengExtensionContext {
 public:
  static UmengExtensionContext& getInstance() { return Application::current()->ensure<UmengExtensionContext>(); }

  std::string UmengInit() { return absent; }
  std::string onPause() { return absent; }
  std::string onResume() { return absent; }

 private:
  static constexpr char absent[] = "no such service";
};

}  // namespace karvo
