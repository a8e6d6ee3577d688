#pragma once

namespace karvo {

// Tells an advertiser where an installation came from. A desktop tells nobody.
class Fiksu {
 public:
  static bool isSupported() { return false; }
  static void initFiksu() {}
};

}  // namespace karvo
