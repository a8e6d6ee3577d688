#pragma once

namespace karvo {

// The publisher's terms of service, which must be settled before the game connects. Where the device
// cannot show them, the gate opens at once and stays open for the run.
class Terms {
 public:
  static bool isSupported();
  static void start();
  static bool allowEnterGame();
  static void onResume();  // back in the foreground: a dialog that waits is shown again
};

}  // namespace karvo
