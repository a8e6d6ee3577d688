/*
 * Passes analytics events to TalkingData through Service objects made from configured names. init
 * finds the services and decides whether the device is supported, start opens the session and
 * describes the account, and logEventExec lets events through once both have succeeded. stop
 * closes the session, after which events are dropped until the next start.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/analytics/Implementor.h"

namespace karvo::analytics {

namespace {

// What the service calls the stores, by their numbers.
constexpr const char* PLATFORM_CHANNEL_TYPE[] = {
    "PF_DEFALUT", "PF_360",    "PF_BAIDU", "PF_XIAOMI", "PF_WANDOUJIA", "PF_ANZHI", "PF_UC",   "PF_OPPO", "PF_VANTOR",
    "PF_VIVO",    "PF_DANGLE", "PF_JINLI", "PF_SOGOU",  "PF_HUAWEI",    "LENOVO",   "COOLPAD", "M4399"};

// Keeps an account for each player, and what diamonds come and go.
class TalkingDataImp : public Implementor {
 public:
  void init() override {
    const auto& config = configuration();
    // Set before the early return, so that another kind of device ends up unsupported.
    isSupported_ = false;
    if (!config.isAndroidDevice && !config.isIOSDevice) return;
    const auto& names = serviceNames().talkingData;
    session_ = Service(names.session);
    account_ = Service(names.account);
    currency_ = Service(names.virtualCurrency);
    item_ = Service(names.item);
    // It works whole or not at all.
    const auto accountType = config.isAndroidDevice ? names.androidAccountType : names.accountType;
    // The last three are just tested for being there and not kept; one missing service of the
    // seven turns all of them off.
    isSupported_ = session_ && account_ && currency_ && item_ && Service(accountType) && Service(names.customEvent) &&
                   Service(names.missions);
  }

  void terminate() override {
    if (isSupported_) session_.call("deactivate");
  }

  void start(const std::string& account, const std::string& nickName, uint32_t rankLevel) override {
    if (!isSupported_) return;
    // The store's number is the index into the table, so its order matters. Numbers past the end
    // take the last entry: 20 becomes 16, "M4399".
    const auto channel = std::min<size_t>(configuration().PACKAGE_PLATFORM, std::size(PLATFORM_CHANNEL_TYPE) - 1);
    // The chain stops at the first call that fails, and isStarted_ then stays false, so no events
    // follow. The session comes before the account, and the account before its name, type and
    // level.
    isStarted_ = session_.call("start", {serviceNames().talkingData.appID, PLATFORM_CHANNEL_TYPE[channel]}) &&
                 account_.call("setAccount", {account}) && account_.call("setAccountName", {nickName}) &&
                 account_.call("setAccountType", {"REGISTERED"}) && account_.call("setLevel", {rankLevel});
  }

  void stop() override {
    if (!isSupported_) return;
    session_.call("deactivate");
    isStarted_ = false;
  }

  void logEventExec(const std::string& event, const Value& parameters) override {
    if (!isSupported_ || !isStarted_) return;
    // Diamonds earned and spent have calls of their own; other events go out under their own name.
    if (event == "Gems_earned") {
      currency_.call("reward", {parameters["Gems_earned"], parameters["Item_ID_breakdown"]});
    } else if (event == "Gems_spent") {
      // Counted as one item at the whole price, whatever was bought.
      item_.call("purchase", {parameters["Item_ID_breakdown"], 1, parameters["Gems_spend"]});
    } else {
      session_.call("customEvent", {event, texts(parameters)});
    }
  }

 private:
  // It takes texts only.
  static Value texts(const Value& parameters) {
    Value::Object all;
    // A bare text has no key, so it goes under "desc"; the fields of an object keep their keys.
    if (parameters.isText()) all.emplace_back("desc", parameters);
    for (const auto& [key, value] : parameters.object()) all.emplace_back(key, value.text());
    return all;
  }

  Service session_, account_, currency_, item_;
  bool isStarted_ = false;
};

}  // namespace

std::unique_ptr<Implementor> makeTalkingData() { return std::make_unique<TalkingDataImp>(); }

}  // namespace karvo::analytics
