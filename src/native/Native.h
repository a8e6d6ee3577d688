#pragma once

#include <functional>
#include <string>

#include "framework/utils/Handle.h"

namespace karvo {

// The application as the system sees it.
class Native {
 public:
  static bool isNativeSupported();
  static std::string getAppVersion();
  // The player comes back to the game, or leaves it, for good too. Both end with the handle.
  [[nodiscard]] static Handle addActivesListeners(std::function<void()> onActive, std::function<void()> onDeactive);
  // When this frame is over.
  static void ExitGame();
};

// How the screen is held. A desktop's does not turn: nothing is listened to, and the answer is "UNKNOWN".
class Orientation {
 public:
  static constexpr char ORIENTATION_DEFAULT[] = "DEFAULT";
  static constexpr char ORIENTATION_ROTATED_RIGHT[] = "ROTATED_RIGHT";
  static constexpr char ORIENTATION_ROTATED_LEFT[] = "ROTATED_LEFT";
  static constexpr char ORIENTATION_UPSIDE_DOWN[] = "UPSIDE_DOWN";
  static constexpr char ORIENTATION_UNKNOWN[] = "UNKNOWN";

  static bool isOrientationSupported() { return false; }
  static std::string getCurrentOrientation() { return ORIENTATION_UNKNOWN; }
  static void setOrientation(const std::string& /*name*/) {}
  static void addChangingHandler(std::function<void(const std::string&)> /*turned*/) {}
  static void removeChangingHandler() {}
};

}  // namespace karvo
