/*
 * Passes events on to Flurry through the platform's service without changing them. init() chooses
 * the service by platform, hands over key and version, and then starts the session, which
 * terminate() stops. Other code gets at the class through makeFlurry() alone.
 */
#include "base/Configuration.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/analytics/Implementor.h"

namespace karvo::analytics {

namespace {

// Takes every event as it is.
class FlurryImp : public Implementor {
 public:
  void init() override {
    const auto& config = configuration();
    const auto& names = serviceNames();
    if (config.isIOSDevice) service_ = Service(names.flurry);
    if (config.isAndroidDevice) service_ = Service(names.androidFlurry);
    isSupported_ = static_cast<bool>(service_);
    // Both setters get the same key, since key() has already chosen by platform. They come before
    // startSession so that the session begins with key and version known.
    service_.call("setIOSAPIKey", {key()});
    service_.call("setAndroidAPIKey", {key()});
    service_.call("setAppVersion", {config.clientVersion});
    service_.call("startSession");
  }
  void terminate() override { service_.call("stopSession"); }
  void logEventExec(const std::string& event, const Value& parameters) override {
    service_.call("logEvent", {event, parameters});
  }

 private:
  static const std::string& key() {
    const auto& names = serviceNames();
    // This test comes first: without Game Center support even an Android device gets the general
    // key, and the Korean edition is not asked about.
    if (!GameCenterIOS::isSupport()) return names.flurryKey;
    if (configuration().isAndroidDevice) return names.androidFlurryKey;
    return configuration().isApplicationKoreaLaunch() ? names.koreaFlurryKey : names.flurryKey;
  }
  Service service_;
};

}  // namespace

std::unique_ptr<Implementor> makeFlurry() { return std::make_unique<FlurryImp>(); }

}  // namespace karvo::analytics
