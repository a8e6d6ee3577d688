/*
 * Shows adverts and moves the diamonds earned by them from the advert service to the player's
 * account. The public functions share one Adverts object held by the application, with the
 * service, the flags of what was prepared, the banner's size and the timer that asks for the
 * balance. cacheAds() belongs before the first showing, because it attaches the listener and names
 * the zones of the interstitial and the offer wall. From then on the status events lead: a changed
 * balance is collected, a closing interstitial starts the questions, and the first banner is
 * measured.
 */
#include "lobby/services/analytics/Burstly.h"

#include <algorithm>

#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "media/Stage.h"
#include "net/SessionManager.h"
#include "net/packet/Social.h"
#include "system/Timers.h"

namespace karvo {

namespace {

constexpr char CURRENCY_UNIT[] = "diamonds";
constexpr int ANCHOR_TOP_LEFT = 2 | 4;
constexpr int64_t checkInterval = 5000;
constexpr int checkerRepeatCount = 12;

class Adverts {
 public:
  Adverts() {
    const auto& config = configuration();
    const auto& names = serviceNames();
    if (config.isIOSDevice) service = Service(names.burstly);
    if (config.isAndroidDevice) service = Service("com.zarn.anesdk.burstly.Burstly");
    publisher_ = config.isAndroidDevice ? names.burstlyAndroidPublisher : names.burstlyPublisher;
    // A service that does not take the id is dropped, so isSupported() answers false from then on
    // and cacheAds() does nothing.
    if (service && !service.call("setAppId", {publisher_})) service = Service();
  }

  void cacheAds();
  void showBanner(double stageHeight);

  Service service;

 private:
  void onStatus(const std::string& code);
  void measureBanner();
  void checkForAWhile();
  void onCheck();
  void collect();
  void place(double x, double y);

  std::string publisher_;
  Handle events_;
  bool isAdsCached_ = false;
  bool isBannerCached_ = false;
  bool isBannerMeasured_ = false;
  bool isInterstitialCached_ = false;
  bool isOfferWallCached_ = false;
  double width_ = 300;
  double height_ = 250;
  double scale_ = 1;
  Handle checker_;
  int currentCheckerCount_ = 0;
};

Adverts& adverts() { return Application::current()->ensure<Adverts>(); }

void Adverts::cacheAds() {
  if (!service) return;
  const auto& names = serviceNames();
  if (!std::exchange(isAdsCached_, true)) {
    // The listener is attached before the first question for the balance, because the answer
    // arrives as a status event.
    events_ = service.listen([this](const std::string& code, const std::string&) { onStatus(code); });
    service.call("currencySetPublisherId", {publisher_, nullptr});
    // What an earlier run left there.
    service.call("currencyCheckForUpdate");
  }
  // The permission must be tested before the flag is exchanged. The other way round, a kind that
  // is not allowed yet would be marked as prepared and stay unprepared when later settings allow
  // it.
  if (Burstly::isInterstitialAllow() && !std::exchange(isInterstitialCached_, true)) {
    service.call("setInterstitialZoneId", {names.interstitialZone});
    service.call("cacheAdInterstitial");
  }
  if (Burstly::isOfferWallAllow() && !std::exchange(isOfferWallCached_, true)) {
    service.call("setOfferWallZoneId", {names.offerWallZone});
    service.call("cacheAdOfferWall");
  }
  // Out of sight, to learn its size.
  if (Burstly::isBannerAllow() && !std::exchange(isBannerCached_, true)) place(-1000, -1000);
}

void Adverts::onStatus(const std::string& code) {
  if (code == "burstlyDidUpdateBalance") {
    collect();
  } else if (code == "burstlyInterstitialWillDismiss") {
    checkForAWhile();
    AnalyticsIOS::logEvent_Burstly_LeaveOfferWall();
  } else if (code == "burstlyBannerDidShow" && !std::exchange(isBannerMeasured_, true)) {
    // Runs for the first banner alone, which cacheAds() placed out of sight. Measuring ends by
    // hiding and releasing the banner, so without the flag a banner meant for the player would
    // vanish as soon as it appeared.
    measureBanner();
  }
}

void Adverts::measureBanner() {
  const auto measure = [this](const char* function, double& size) {
    // An answer that is missing, not a number, or outside the range keeps the size as it was: 300
    // by 250 at scale 1 to begin with.
    const double answer = service.call(function).value_or(Value()).number();
    if (answer > 0 && answer < 10'000) size = answer;
  };
  measure("getBannerAdWidth", width_);
  measure("getBannerAdHeight", height_);
  measure("getContentScaleFactor", scale_);
  service.call("hideBanner");
  service.call("releaseBanner");
}

void Adverts::place(double x, double y) {
  service.call("setBannerAnchor", {ANCHOR_TOP_LEFT});
  service.call("setBannerFrame", {x, y, width_, height_});
  service.call("setBannerRotationAngle", {90});
  service.call("setBannerZoneId", {serviceNames().bannerZone});
  service.call("showBanner");
}

// The banner stands upright: it turns about the centre of its frame.
void Adverts::showBanner(double stageHeight) {
  // Turned by 90 degrees about its centre, a frame of 300 by 250 starts (300 - 250) / 2 = 25
  // further right and 25 higher than the frame itself. So x = 1 - 25 = -24 puts the visible edge
  // at 1. On a stage 768 high at scale 1, y = 25 + 234 = 259 puts the top at 234, which leaves 234
  // below as well.
  const double turned = width_ / 2 - height_ / 2;
  place(1 - turned, turned + (stageHeight - width_ * scale_) / 2);
}

// Diamonds reach the account at the service some time after the player earned them.
void Adverts::checkForAWhile() {
  // A timer that is already running keeps its count, so another dismissal adds just the immediate
  // question below and does not lengthen the series.
  if (!checker_) {
    currentCheckerCount_ = 0;
    checker_ = Timers::instance()->every(checkInterval, [this] { onCheck(); });
  }
  service.call("currencyCheckForUpdate");
}

void Adverts::onCheck() {
  // The timer asks at ticks 1 to 11, that is after 5 to 55 seconds, and the twelfth tick ends it
  // after a minute.
  if (++currentCheckerCount_ < checkerRepeatCount) {
    service.call("currencyCheckForUpdate");
  } else {
    checker_.reset();
  }
}

// From the service's account to the player's, which the lobby server keeps. Without it they stay where they are.
void Adverts::collect() {
  const double balance = service.call("currencyCurrentBalance", {CURRENCY_UNIT}).value_or(Value()).number();
  // Written as a negation so that a balance that is not a number is refused too; balance < 1 would
  // let it through to the conversion below.
  if (!(balance >= 1)) return;
  // The diamonds have arrived, so the questions end here, even when the lobby is offline and the
  // balance has to stay at the service.
  checker_.reset();
  if (!SessionManager::isLobbyOnline()) return;
  XMO_Burstly_Reward reward;
  // The limit is the largest 32-bit number, as converting a larger double would be undefined. The
  // fraction is cut off: of 12.7 diamonds 12 are taken, and the rest remains in the balance.
  reward.current_money = static_cast<uint32_t>(std::min(balance, 4294967295.0));
  // What cannot be taken from there would be given again and again.
  if (!service.call("currencyDecreaseBalance", {reward.current_money, CURRENCY_UNIT})) return;
  SessionManager::lobby()->sendMessage(reward);
}

// Their memory is too small for a picture that fills the screen.
bool isOldest() {
  constexpr std::string_view models[] = {"iPad1", "iPhone1", "iPhone2", "iPod1", "iPod2", "iPod3", "iPod4"};
  const auto& system = configuration().device.operatingSystem;
  return std::ranges::any_of(models, [&](auto model) { return system.find(model) != std::string::npos; });
}

}  // namespace

bool Burstly::isSupported() { return static_cast<bool>(adverts().service); }
void Burstly::cacheAds() { adverts().cacheAds(); }

void Burstly::showInterstitial() {
  if (!isOldest()) adverts().service.call("showInterstitial");
}

void Burstly::showBanner(const Stage& stage) {
  if (isSupported()) adverts().showBanner(stage.height());
}

void Burstly::hideBanner() {
  adverts().service.call("hideBanner");
  adverts().service.call("releaseBanner");
}

void Burstly::showOfferWall() {
  if (!isSupported()) return;
  adverts().service.call("showOfferWall");
  // Notes the start time that logEvent_Burstly_LeaveOfferWall() turns into a duration when the
  // wall is dismissed.
  AnalyticsIOS::logEvent_Burstly_EnterOfferWall();
}

}  // namespace karvo
