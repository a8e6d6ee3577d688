#pragma once

#include "base/Application.h"
#include "base/Configuration.h"

namespace karvo {

class Stage;

// Adverts, and the offer wall at which players earn diamonds. The server's settings answer what is allowed; a desktop
// shows none of it.
class Burstly {
 public:
  static bool isSupported();
  static void cacheAds();  // with each new settings: prepares what they allow
  static bool isBannerAllow() { return isAllowed("Banner"); }
  static bool isInterstitialAllow() { return isAllowed("Interstitial"); }
  static bool isOfferWallAllow() { return isAllowed("OfferWall"); }
  static void showInterstitial();
  static void showBanner(const Stage& stage);  // at its left edge
  static void hideBanner();
  static void showOfferWall();
  static double getExchangeRate() { return configuration().setting("Burstly")["ExchangeRate"].number(0); }
  static void trackingAPI() {}

  // An interstitial was asked for since the last battle was joined.
  static bool& isInterstitialTakeover() { return Application::current()->ensure<State>().isInterstitialTakeover; }

 private:
  struct State {
    bool isInterstitialTakeover = false;
  };
  static bool isAllowed(const char* kind) { return configuration().setting("Burstly")[kind]["isAllow"].truth(); }
};

}  // namespace karvo
