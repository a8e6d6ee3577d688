#pragma once

namespace karvo {

// The publisher's panel of other games. A desktop has none.
class Offers {
 public:
  static bool isSupported() { return false; }
  static void show() {}
  static void hide() {}
};

}  // namespace karvo
