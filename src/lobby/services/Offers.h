#pragma once

namespace karvo {

// The publisher's panel of other games, beside the results of a battle. A desktop has none.
class Offers {
 public:
  static bool isSupported();  // the first question opens its session
  static void show();
  static void hide();
};

}  // namespace karvo
