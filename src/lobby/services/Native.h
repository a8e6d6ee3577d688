#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Handle.h"

namespace karvo {

// The application as the system sees it.
class Native {
 public:
  static bool isNativeSupported();
  static std::string getAppVersion();
  // "activate", "deactivate" or "exiting"; it is listened to until the handle dies.
  static bool hasEventListener(std::string_view type);
  [[nodiscard]] static Handle addEventListener(std::string_view type, std::function<void()> callback);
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

  static bool isOrientationSupported();
  static std::string getCurrentOrientation();
  static void setOrientation(std::string_view name);  // any other name does nothing
  // Keeps the screen in landscape, and tells when it turns between the two ways. There is one handler at a time.
  static void addChangingHandler(std::function<void(const std::string&)> turned);
  static void removeChangingHandler();
};

}  // namespace karvo
