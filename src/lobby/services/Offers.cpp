/*
 * Shows and hides the offers panel through a device service, held with its session in one Panel
 * that the application keeps. The first isSupported question builds that Panel, and show and hide
 * both ask it before they call the service.
 */
#include "lobby/services/Offers.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Service.h"

namespace karvo {

namespace {

// Editions of the store channels show no offers.
bool isChannel() { return configuration().PACKAGE_PLATFORM != 0; }

struct Panel {
  Panel() {
    const auto& config = configuration();
    isSupported = static_cast<bool>(service);
    // Elsewhere it is enough that the service is there; on iOS, and on Android outside the
    // channels, the session must open too.
    if (!config.isIOSDevice && !(config.isAndroidDevice && !isChannel())) return;
    isSupported = service.call("initialiseOffersSession", {"universal", "LandscapeAll", "GOOGLE_PLAY"}).has_value();
  }
  Service service{"com.brevano.offers.ane.Offers"};
  bool isSupported = false;
};

Panel& panel() { return Application::current()->ensure<Panel>(); }

bool isAllowed() {
  const auto& offers = configuration().setting("Offers");
  return !offers || offers["isAllow"].truth();
}

// A weak processor behind a large screen has no time for it.
bool isTooSlow() {
  // Two cores at a width of 2560 are too slow; four cores, or a width of 2048, are not.
  const auto& config = configuration();
  return config.isAndroidDevice && GameCenterIOS::getCPUNumber() < 4 && config.device.screenWidth > 2048;
}

}  // namespace

bool Offers::isSupported() { return panel().isSupported; }

void Offers::show() {
  // isSupported may open the session, so the channel and the setting are asked before it.
  if (isChannel() || !isAllowed() || !isSupported() || isTooSlow()) return;
  panel().service.call("activateUIFromCorner", {"BOTTOM_LEFT"});
}

void Offers::hide() {
  if (!isChannel() && isSupported()) panel().service.call("deactivateUI");
}

}  // namespace karvo
