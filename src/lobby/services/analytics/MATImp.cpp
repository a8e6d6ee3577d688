/*
 * Reports sessions, the tutorial's end and rises in rank to a tracking service on the device.
 * init() looks for that service, and while isSupported_ is false start() and handleEvent() do
 * nothing. start() merely asks the lobby's server whether the account existed before; the session
 * is measured when the answer comes back as HAS_USER_EXSIT. Tutorial and rank actions are measured
 * only after identify() has told the tracker who plays.
 */
#include "base/Configuration.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/analytics/Implementor.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Json.h"

namespace karvo::analytics {

namespace {

// Tells which advert a player came from, and how far he gets.
class MATImp : public Implementor {
 public:
  void init() override;
  void start(const std::string&, const std::string&, uint32_t) override {
    if (!isSupported_) return;
    // Whether an account existed before is known to the lobby's server alone; a session counts from its answer on.
    if (auto* lobby = SessionManager::lobby()) lobby->sendMessage(XMO_HasOffer_Get_UserExsit());
    isStarted_ = true;
  }
  // The name is put together in Relay from "Tutorial_" and the guide step, so both sides must
  // change together. isStarted_ is set only by a start() that found the tracker.
  void logEventExec(const std::string& event, const Value&) override {
    if (isStarted_ && event == "Tutorial_NEW_GAMESTEP_FINISHED" && identify()) measure("tutorial_complete");
  }
  void handleEvent(const AnalticsEvent& event) override;

 private:
  void tellAdvertisingID();
  void takeAdvertisingID(const std::string& json);
  bool identify() const;
  void measure(const char* action) const { tracker_.call("measureAction", {action}); }

  Service tracker_, advertising_;
  Handle answer_;
  bool isStarted_ = false;
};

void MATImp::init() {
  const auto& config = configuration();
  const auto& names = serviceNames();
  isSupported_ = false;
  tracker_ = config.isIOSDevice || config.isAndroidDevice ? Service(names.tracker) : Service();
  // Without a result from the tracker init() ends here, with isSupported_ still false.
  if (!tracker_.call("initialise", {names.trackerAdvertiser, names.trackerKey})) return;
  tracker_.call("setPackageName", {GameCenterIOS::bundleID()});
  tellAdvertisingID();
  isSupported_ = true;
  tracker_.call("checkForDeferredDeeplink", {750});
}

void MATImp::tellAdvertisingID() {
  const bool isAndroid = configuration().isAndroidDevice;
  advertising_ = Service(isAndroid ? serviceNames().androidAdvertising : serviceNames().advertising);
  if (!advertising_.call("isSupported").value_or(Value()).truth()) return;
  if (isAndroid) {
    // The listener stands before the request goes out, so that the answer finds it, and answer_
    // holds it until takeAdvertisingID() lets it go.
    answer_ = advertising_.listen([this](const std::string&, const std::string& json) { takeAdvertisingID(json); });
    advertising_.call("requestAdvertisingID");
  } else {
    const auto ask = [this](const char* what) { return advertising_.call(what).value_or(Value()); };
    const Value id = ask("getAdvertisingID");
    tracker_.call("setAppleAdvertisingID", {id, ask("isTrackingEnabled").truth()});
  }
}

void MATImp::takeAdvertisingID(const std::string& json) {
  const auto answer = parseJson(json);
  // Anything but a JSON object is passed over and the listener stays; the first object ends the
  // wait.
  if (!answer || !answer->isObject()) return;
  answer_.reset();
  if (answer->has("gaid")) {
    tracker_.call("setGoogleAdvertisingID", {(*answer)["gaid"], (*answer)["isLAT"].truth()});
  } else {
    tracker_.call("setAndroidID", {(*answer)["androidId"]});
  }
}

// False while nobody knows who plays.
bool MATImp::identify() const {
  // The IDs are told anew before each measured action, since the Facebook or Google one may become
  // known later; empty ones are left out.
  const auto* player = PlayerAccount::player();
  if (!player) return false;
  tracker_.call("setUserID", {std::to_string(player->role_id)});
  if (const auto& id = RunState::instance().localFacebookID; !id.empty()) tracker_.call("setFacebookUserID", {id});
  if (const auto id = GameCenterIOS::getLocalPlayerID(); !id.empty()) tracker_.call("setGoogleUserID", {id});
  return true;
}

void MATImp::handleEvent(const AnalticsEvent& event) {
  if (!isSupported_) return;
  if (event.type == AnalticsEvent::RANK_LEVEL_UP && identify()) {
    // The level must be set before the action that is to carry it, as the mark of an existing user
    // must precede measureSession.
    tracker_.call("setEventLevel", {event.data["rank"]});
    measure("level_achieved");
  } else if (event.type == AnalticsEvent::HAS_USER_EXSIT) {
    if (event.data["has_userExsit"].truth()) tracker_.call("setExistingUser", {true});
    tracker_.call("measureSession");
  }
}

}  // namespace

std::unique_ptr<Implementor> makeMobileAppTracker() { return std::make_unique<MATImp>(); }

}  // namespace karvo::analytics
