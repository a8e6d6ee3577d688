#pragma once

namespace karvo {

// Tells an advertiser where an installation came from. A desktop tells nobody.
class Fiksu {
 public:
  static bool isSupported();  // a session has begun
  static void initFiksu();    // at every start-up, the ones within a run too
};

}  // namespace karvo
