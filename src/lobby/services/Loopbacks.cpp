#include "lobby/services/Loopbacks.h"

#include <fmt/format.h>

#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/StoreChannels.h"
#include "media/Stage.h"
#include "system/Device.h"
#include "system/Extensions.h"
#include "system/Files.h"
#include "system/Json.h"
#include "system/Random.h"
#include "system/Timers.h"

namespace karvo {

struct Loopback : ExtensionContext, std::enable_shared_from_this<Loopback> {
  Loopback(Loopbacks& all, std::string of) : loopbacks(all), name(std::move(of)) {}
  Value call(const std::string& function, const std::vector<Value>& arguments) override {
    return loopbacks.call(*this, function, arguments);
  }

  // What a command made of a function: an answer, or an event where one follows by itself.
  struct Changed {
    std::string text;
  };
  Loopbacks& loopbacks;
  std::string name;
  std::map<std::string, Changed, std::less<>> changed;
};

namespace {

constexpr char burstly[] = "com.zarn.anesdk.burstly.Burstly";
constexpr char webPage[] = "page";
constexpr char googlePlay[] = "com.zarn.AirGooglePlayGamesService";

// Functions that bring something; all others take what comes. #{bundle}, #{account} and #{next} are filled in.
struct Row {
  std::string service;  // "" is both systems' game service
  std::string function;
  std::string answer;  // JSON
  std::string event = {};
  std::string level = {};
};
const Row rows[] = {
    {"", "startAtLaunch", "", "ON_SIGN_IN_SUCCESS"},
    {"", "signIn", "", "ON_SIGN_IN_SUCCESS"},
    {"", "signOut", "", "ON_SIGN_OUT_SUCCESS"},
    {"", "reportScore", "", "ON_SUBMIT_SCORE_SUCCESS"},
    {"", "loadAchievements", "", "ON_LOAD_ACHIEVEMENTS_SUCCESS", "[]"},
    {"", "isLogin", "true"},
    {"", "getActivePlayerName", R"({"name": "Player #{account}", "ID": "G#{account}"})"},
    {"", "getAppName", R"("#{bundle}")"},
    {"", "getBuildModel", R"("Loopback")"},
    {"", "versionName", R"("19")"},
    {"", "getCPUNumber", "4"},
    {"", "getNetWorkType", "2"},
    {"com.example.PushNotification", "isPushNotificationSupported", "true"},
    {"com.example.PushNotification", "registerForPushNotification", "", "PERMISSION_GIVEN_WITH_TOKEN",
     "<token-of-#{account}>"},
    {"com.example.Fiksu", "isSupported", "true"},
    {"com.brevano.offers.ane.Terms", "initialiseTermsSession", "", "AGE_VERIFICATION_CRITERIA_MET"},
    {webPage, "isSupport", "true"},
    {webPage, "isZOZevoduva", "true"},
    {webPage, "eval",
     R"("http://#{bundle}.example/play?openid=O#{account}&openkey=key-of-#{account}&pf=qzone&pfkey=loopback")"},
};

// Where a store has no event of its own for something, it reports it as a login.
std::optional<Row> channelRow(const std::string& service, const std::string& function) {
  using C = StoreChannel;
  const StoreChannel* channel = nullptr;
  for (uint32_t i = 1; (channel = storeChannel(i)) && channel->extension != service;) ++i;
  if (!channel) return {};
  const auto row = [&](const char* kind, const std::string& level = {}) {
    return Row{service, function, "", channel->events + kind, level};
  };
  const auto login = [](const char* account) {
    return fmt::format(R"({{"errno":0,"data":{{"open_id":"{0}","session_id":"session-{0}"}}}})", account);
  };
  if (function == channel->prefix + "Init") return row("_SDK_STATUS");
  if (function == channel->prefix + "LogIn") return row("_LOGIN_STATUS", login("#{account}"));
  if (function == channel->prefix + "SwitchAccount") {
    return row(channel->has(C::SWITCH_EVENT) ? "_SWITCHACCOUNT_STATUS" : "_LOGIN_STATUS", login("#{next}"));
  }
  if (function == channel->logout) {
    return row(channel->has(C::LOGOUT_EVENT) ? "_LOGOUT_STATUS" : "_LOGIN_STATUS", R"({"errno":1})");
  }
  if (function == "GetTopActivityName") return row("_GETACTIVITYNAME_STATUS", "com.karvo.tanks.AppEntry");
  if (function == "ExitSDKHandle") return row("_EXIT_STATUS");
  if (function == "VantorAntiAddiction") {
    return row("_ANTIADDICTION_STATUS", R"({"error_code":0,"content":{"ret":[{"status":2}]}})");
  }
  if (function == "VantorRealNameReg") return row("_REALNAMEREG_STATUS");
  return function == "BaiduGamePause" ? std::optional(row("_GAMEPAUSE_STATUS")) : std::nullopt;
}

std::optional<Row> rowOf(const std::string& service, const std::string& function) {
  const bool isGames = service == googlePlay || service == serviceNames().gameCenter;
  for (const Row& row : rows) {
    if (row.function == function && (row.service.empty() ? isGames : row.service == service)) return row;
  }
  return channelRow(service, function);
}

// The first word, and what follows it.
std::pair<std::string_view, std::string_view> split(std::string_view text) {
  const size_t space = std::min(text.find(' '), text.size());
  return {text.substr(0, space), text.substr(std::min(text.find_first_not_of(' ', space), text.size()))};
}

std::string fill(std::string text, std::string_view mark, std::string_view value) {
  const size_t at = text.find(mark);
  return at == std::string::npos ? text : fill(text.replace(at, mark.size(), value), mark, value);
}

}  // namespace

Loopbacks* Loopbacks::instance() { return Application::find<Loopbacks>(); }

Loopbacks::Loopbacks(std::string bundleID, const std::filesystem::path& trace) : bundleID_(std::move(bundleID)) {
  if (!trace.empty()) {
    trace_.reset(std::fopen(trace.c_str(), "w"));
    if (!trace_) throw std::runtime_error("The trace of services cannot be written: " + trace.string());
  }
  if (bundleID_.empty()) return;
  const auto& device = Device::instance()->profile().name;
  if (device == "browser") {
    add({webPage});
    return;
  }
  const auto& names = serviceNames();
  const auto& talkingData = names.talkingData;
  std::vector<std::string> all{"com.brevano.offers.ane.Terms",
                               "com.brevano.offers.ane.Offers",
                               names.fuseboxx,
                               names.tracker,
                               talkingData.session,
                               talkingData.customEvent,
                               talkingData.account,
                               talkingData.virtualCurrency,
                               talkingData.item,
                               talkingData.missions};
  if (device == "ios") {
    all.insert(all.end(), {names.burstly, names.gameCenter, names.pushNotification, names.fiksu, names.flurry,
                           names.advertising, talkingData.accountType});
  } else {
    all.insert(all.end(), {burstly, googlePlay, names.notificationManager, "com.brevano.fiksu.ane.Fiksu",
                           "com.appflyer.ane", "com.example.myextension", names.androidFlurry, names.androidAdvertising,
                           talkingData.androidAccountType});
    for (uint32_t i = 1; const auto* channel = storeChannel(i); ++i) all.push_back(channel->extension);
  }
  add(all);
}

Loopbacks::~Loopbacks() = default;

void Loopbacks::add(const std::vector<std::string>& names) {
  for (const auto& name : names) {
    const auto service = services_.emplace(name, std::make_shared<Loopback>(*this, name)).first->second;
    Extensions::instance()->add(name, [service](const std::string&) { return service; });
  }
}

Value Loopbacks::call(Loopback& service, const std::string& function, const std::vector<Value>& arguments) {
  write(fmt::format("{}.{} {}", service.name, function, writeJson(arguments)));
  const auto row = rowOf(service.name, function);
  const auto changed = service.changed.find(function);
  const bool isChanged = changed != service.changed.end();
  if (row && !row->event.empty()) {
    // Only who was signed in before is so at once.
    if (function == "startAtLaunch" && !(arguments.empty() ? Value() : arguments[0]).truth()) return {};
    auto [code, level] =
        isChanged ? split(changed->second.text) : std::pair<std::string_view, std::string_view>(row->event, row->level);
    if (level.find("#{next}") != std::string_view::npos) account(1);
    const auto text = fill(fill(std::string(level), "#{next}", "#{account}"), "#{account}", account());
    if (!code.empty()) raiseLater(service, std::string(code), text);
    return {};
  }
  if (function == "currencyDecreaseBalance" && !arguments.empty()) diamonds_ -= arguments[0].number();
  if (function == "currencyCheckForUpdate" && diamonds_ > 0) raiseLater(service, "burstlyDidUpdateBalance", "");
  if (isChanged) return parseJson(changed->second.text).value_or(Value(changed->second.text));
  if (function == "currencyCurrentBalance") return diamonds_;
  const bool needsAccount = function == "isLogin" || function == "getActivePlayerName";
  if (!row || (needsAccount && !isSignedIn_)) return {};
  std::string answer = fill(row->answer, "#{bundle}", bundleID_);
  if (answer.find("#{account}") != std::string::npos) answer = fill(std::move(answer), "#{account}", account());
  return parseJson(answer).value_or(Value());
}

void Loopbacks::raiseLater(Loopback& service, std::string code, std::string level) {
  events_.push_back({service.weak_from_this(), std::move(code), std::move(level)});
  if (events_.size() > 1) return;
  delivery_ = Timers::instance()->after(0, [this] {
    for (auto events = std::exchange(events_, {}); !events.empty(); events.pop_front()) {
      if (const auto from = events.front().service.lock()) raise(*from, events.front().code, events.front().level);
    }
  });
}

void Loopbacks::raise(Loopback& service, const std::string& code, const std::string& level) {
  write(fmt::format("{} {}{}{}", service.name, code, level.empty() ? "" : " ", level));
  if (code == "ON_SIGN_IN_SUCCESS") isSignedIn_ = true;
  if (code == "ON_SIGN_IN_FAIL" || code == "ON_SIGN_OUT_SUCCESS") isSignedIn_ = false;
  if (code == "burstlyDidUpdateBalance") diamonds_ += parseNumber(level).value_or(0);
  service.signalStatus.execute(code, level);
}

void Loopbacks::write(const std::string& line) const {
  if (trace_) writeLine(trace_.get(), line);
}

// Each player's folder has an invented one, or the one so many further on.
std::string Loopbacks::account(int further) {
  constexpr std::string_view key = "LOOPBACK_ACCOUNT";
  auto stored = KeyValues::load(key);
  const auto known = stored["number"].integer();
  const int64_t number = (known > 0 ? known : 100'000 + Random::instance()->below(900'000)) + further;
  if (number != known) {
    stored.set("number", number);
    KeyValues::save(key, stored);
  }
  return std::to_string(number);
}

std::optional<std::string> Loopbacks::run(std::string_view command, std::string_view rest) {
  if (command == "activate" || command == "deactivate") {
    Stage::instance()->injectActive(command == "activate");
    return "";
  }
  if (command != "status" && command != "answer") return std::nullopt;
  const auto [name, more] = split(rest);
  const auto [word, value] = split(more);
  if (word.empty()) return command == "status" ? "needs a service and a code" : "needs a service and a function";
  auto* all = instance();
  const auto found = all ? all->services_.find(name) : decltype(all->services_.end())();
  if (!all || found == all->services_.end()) return "the device has no such service";
  const auto service = found->second;
  if (command == "status") {
    all->raise(*service, std::string(word), std::string(value));
  } else {
    service->changed[std::string(word)] = {std::string(value)};
  }
  return "";
}

}  // namespace karvo
