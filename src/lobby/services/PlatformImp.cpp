/*
 * Runs the player's login at one store: calls go out through the Service, and answers come back as
 * events into onStatus, which hands them to the methods for login, age and application life. The
 * channel's flags decide which calls and events count. For most stores the order is find, Init,
 * the ready event, then login; a login asked for too early is remembered until onReady. A lost
 * login is brought back from two sides, by repeated LoginSuccess questions and by pushPauseData
 * when the player returns. Age answers go on to the lobby, whose warnings open a dialog.
 */
#include "lobby/services/PlatformImp.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/LocalData.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/RoleManager.h"
#include "lobby/account/SocialAccount.h"
#include "lobby/services/Native.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/Connection.h"
#include "net/packet/Social.h"
#include "system/Clock.h"
#include "system/Json.h"
#include "system/Timers.h"

namespace karvo {

namespace {

using C = StoreChannel;

constexpr char tired[] =
    "您已经进入疲劳游戏时间，您的游戏收益将降为正常值的50%"
    "，为了您的健康，请尽快下线休息，做适当身体活动，合理安排学习生"
    "活";
constexpr char unhealthy[] =
    "您已进入不健康游戏时间，为了您的健康，请您立即下线休息。如不下线，您的身体将受到损害，您的收益已降为零，直到您的累"
    "计"
    "下线时间满5小时后，才能恢复正常";

// The application's states, as the stores number them.
constexpr std::pair<std::string_view, int> lives[] = {
    {"ONCREATE", 0}, {"ONSTART", 1}, {"ONPAUSE", 3}, {"ONRESUME", 4}, {"ONSTOP", 5}};

// A field that is missing is no number, so it does not pass for a 0 and thus for success.
bool isNumber(const Value& value, double number) { return value.isNumber() && value.number() == number; }

}  // namespace

PlatformImp::PlatformImp(uint32_t channel) : number_(channel), channel_(*storeChannel(channel)) {
  // The others begin when they are asked to.
  if (is(PLATFORM_SDK_TYPE::PF_360)) isSupport_ = find();
}

// Asked again after a success it keeps the service and its one listener; after a failure it tries
// anew.
bool PlatformImp::find() {
  if (service_) return true;
  service_ = Service(channel_.extension);
  events_ = service_.listen([this](const std::string& code, const std::string& info) { onStatus(code, info); });
  return static_cast<bool>(service_);
}

void PlatformImp::init() {
  if (!find()) return;
  std::vector<Value> arguments{serviceNames().channelID, serviceNames().channelKey};
  arguments.insert(arguments.end(), channel_.start.begin(), channel_.start.end());
  // What counts is that the call succeeded, not what it answered.
  if (call("Init", arguments)) isSupport_ = true;
}

void PlatformImp::onStatus(const std::string& code, const std::string& info) {
  if (!code.starts_with(channel_.events + "_")) return;
  const std::string event = code.substr(channel_.events.size() + 1);
  const auto parsed = [&] { return parseJson(info).value_or(Value()); };
  if (event == "SDK_STATUS") {
    onReady();
  } else if (event == "LOGIN_STATUS" || (event == "SWITCHACCOUNT_STATUS" && channel_.has(C::SWITCH_EVENT)) ||
             (event == "LOGOUT_STATUS" && channel_.has(C::LOGOUT_EVENT))) {
    onLoginStatus(parsed());
  } else if (event == "GETACTIVITYNAME_STATUS" && channel_.has(C::TOP)) {
    // No screen of the store's is open, and nobody is logged in.
    if (info.find(".AppEntry") != std::string::npos && !isLoggedIn_) login();
  } else if (event == "EXIT_STATUS" && channel_.has(C::EXIT_EVENT)) {
    Native::ExitGame();
  } else if (event == "ANTIADDICTION_STATUS" && channel_.has(C::ADDICTION)) {
    onAge(parsed());
  } else if (event == "REALNAMEREG_STATUS" && channel_.has(C::ADDICTION)) {
    doAddictionQuery();
  } else if (event == "GAMEPAUSE_STATUS" && is(PLATFORM_SDK_TYPE::PF_BAIDU)) {
    nCurrentStatu_ = PS_NORMAL;
    showFloatView(true);
  } else {
    onLife(event);
  }
}

void PlatformImp::onReady() {
  isSupport_ = true;  // a store may be ready within its own start, and the login below would begin another one
  isReady_ = true;
  isLoggedIn_ = false;
  willCheckReLogin_ = true;
  showFloatView(true);
  // The exchange stands first so that the wish is cleared in either case; placed second, it would
  // be skipped for stores that do not wait, and stay set.
  if (std::exchange(wantsLogin_, false) || !channel_.has(C::WAITS_FOR_LOGIN)) login();
}

void PlatformImp::onLoginStatus(const Value& info) {
  nCurrentStatu_ = PS_NORMAL;
  // Success comes in one of two forms, errno 0 or error_code 0; for the second no session is read,
  // so open_id serves as both ids. An errno of 1 or 5 asks again only while no role is logged in,
  // and whatever fits none of these counts as refused.
  const Value& result = info["errno"];
  const Value& data = info["data"];
  const bool isChange = isNumber(result, 0);
  if (isChange || isNumber(info["error_code"], 0)) {
    isLoggedIn_ = true;
    willCheckReLogin_ = false;
    open_id = data["open_id"].text();
    session_id = isChange ? data["session_id"].text() : *open_id;
    if (isChange && RoleManager::isLogined()) onAccountChanged();
  } else if (isNumber(result, 1) || isNumber(result, 5)) {
    if (!RoleManager::isLogined()) {
      isLoggedIn_ = false;
      willCheckReLogin_ = true;
      loginLater();
    }
  } else {
    onLoginRefused();
  }
  if (isChange && channel_.has(C::NEWER)) showFloatView(true);
}

// Somebody else logged in at the store while a role plays.
void PlatformImp::onAccountChanged() {
  if (SocialAccount::hasSocialAccount()) SocialIOS::logout();
  isToBeSwitch = !PlatformIOS::useWithoutSwichAccount();
  LobbySession::back2Root();
}

void PlatformImp::onLoginRefused() {
  if (is(PLATFORM_SDK_TYPE::PF_XIAOMI)) willCheckReLoginCount_ = 50;
  if (is(PLATFORM_SDK_TYPE::PF_ANZHI) && LoginSuccess()) {
    isToBeSwitch = true;
    isLoggedIn_ = false;
    LobbySession::back2Root();
    return;
  }
  loginLater();
}

// A store that answers at once would otherwise be asked within its own answer.
void PlatformImp::loginLater() {
  nextLogin_ = Timers::instance()->after(0, [this] { login(); });
}

// Asking has an effect: while the store is ready and nobody is logged in, each question counts
// down, and below zero the store is asked which screen is on top. From 50, 51 questions pass and
// the 52nd asks; the answer comes as GETACTIVITYNAME_STATUS, which may call login.
bool PlatformImp::LoginSuccess() {
  willCheckReLogin_ = isReady_ && !isLoggedIn_;
  if (willCheckReLogin_ && willCheckReLoginCount_-- < 0) {
    getTopActivityName();
    willCheckReLoginCount_ = channel_.reloginTick;
  }
  return isLoggedIn_;
}

void PlatformImp::getTopActivityName() {
  if (channel_.has(C::TOP)) service_.call("GetTopActivityName");
}

void PlatformImp::login() {
  if (!isSupport_) {
    // Set before init, since the store may report ready within it and onReady takes the wish from
    // here.
    wantsLogin_ = true;
    init();
    return;
  }
  const auto arguments = is(PLATFORM_SDK_TYPE::PF_360) ? std::vector<Value>{"test-login"} : std::vector<Value>{};
  if (call("LogIn", arguments) && !channel_.has(C::QUIET_LOGIN)) nCurrentStatu_ = PS_LOGIN;
}

void PlatformImp::logOut() {
  isLoggedIn_ = false;
  // Only PS_SWITCH is told apart later: pushPauseData then switches the account instead of logging
  // in.
  if (is(PLATFORM_SDK_TYPE::PF_WANDOUJIA)) nCurrentStatu_ = PS_SWITCH;
  service_.call(channel_.logout);
}

void PlatformImp::switchAccount() {
  if (!channel_.has(C::SWITCHES)) return;
  isLoggedIn_ = false;
  // Until an answer resets it in onLoginStatus, the status stays, and the player's return asks for
  // the switch again.
  if (call("SwitchAccount") && channel_.has(C::SWITCH_WAITS)) nCurrentStatu_ = PS_SWITCH;
}

void PlatformImp::quit() {
  if (!channel_.has(C::STAYS)) isLoggedIn_ = false;
  service_.call("ExitSDKHandle", is(PLATFORM_SDK_TYPE::PF_XIAOMI) ? std::vector<Value>{0} : std::vector<Value>{});
}

void PlatformImp::showFloatView(bool isShown) {
  if (!channel_.has(C::FLOAT)) return;
  if (is(PLATFORM_SDK_TYPE::PF_OPPO) && !call("ApiSet")) return;
  call("FloatViewSet", {isShown ? 1 : 0});
}

void PlatformImp::submitExtendData(const std::vector<Value>& role) {
  if (channel_.has(C::NEWER)) call("SubmitExtendData", role);
}

// Two activations in a row: the player came back from a screen of the store's.
void PlatformImp::pushPauseData(int isDeactivated) {
  if (channel_.has(C::NEWER)) return;
  pauseDatas_.push_back(isDeactivated);
  if (pauseDatas_.size() > 2) pauseDatas_.pop_front();
  // 0 stands for an activation: 1, 0, 0 leaves 0, 0 and acts, while 1, 0 does not. Clearing the
  // queue below makes the next attempt wait for two new ones.
  if (pauseDatas_ != std::deque<int>{0, 0}) return;
  if (nCurrentStatu_ == PS_SWITCH) {
    pauseDatas_.clear();
    switchAccount();
  } else if (willCheckReLogin_) {
    pauseDatas_.clear();
    nCurrentStatu_ = PS_LOGIN;
    is(PLATFORM_SDK_TYPE::PF_WANDOUJIA) ? getTopActivityName() : login();
  }
}

void PlatformImp::onLife(const std::string& event) {
  const bool isBaidu = is(PLATFORM_SDK_TYPE::PF_BAIDU);
  // One of them hears of it only while somebody is logged in.
  if (!channel_.has(C::LIFE) && !(isBaidu && isLoggedIn_)) return;
  const auto* life = std::ranges::find(lives, event, &std::pair<std::string_view, int>::first);
  // Compared before lastLife_ is overwritten below. The toolbar hidden here comes back with
  // GAMEPAUSE_STATUS.
  if (isBaidu && event == "ONRESUME" && lastLife_ == "ONSTART") {
    showFloatView(false);
    call("GamePause");
  }
  if (life != std::end(lives)) call("AppStatuSet", {life->second});
  lastLife_ = event;
}

void PlatformImp::doAddictionQuery() {
  if (channel_.has(C::ADDICTION)) call("AntiAddiction");
}

void PlatformImp::onAge(const Value& info) {
  XMO_Anti_Addiction message;
  if (isNumber(info["error_code"], 0)) {
    const Value& status = info["content"]["ret"][0]["status"];
    // An answer without an age says nothing.
    if (!status.isNumber()) return;
    message.player_status = toUint32(status.number());
    // 0 and 1 are underage, 2 is not, and a higher status leaves bUnderage_ as it was.
    if (message.player_status <= 2) bUnderage_ = message.player_status != 2;
    if (message.player_status == 0) offerRegistration();
  }
  if (const auto lobby = lobby_.lock(); lobby && lobby->isOnline()) lobby->sendMessage(message);
}

// Once a run, and not again for some days.
void PlatformImp::offerRegistration() {
  // The flag is set even if the stored date then forbids the offer, so the date is looked at once
  // in this object's life.
  if (std::exchange(bHasCallRegister_, true)) return;
  const int64_t now = wallClockMilliseconds();
  if (parseNumber(LocalData::loadString(LocalData::REALNAME_REG_POP_COUNT)).value_or(0) >= static_cast<double>(now)) {
    return;
  }
  call("RealNameReg");
  // The stored number is the time until which no offer is made: 3 days ahead by default, while a
  // setting of 5000 is cut to 3650.
  const double days = std::clamp(configuration().setting("realname_pop_max_days").number(3), 0.0, 3650.0);
  LocalData::saveString(LocalData::REALNAME_REG_POP_COUNT,
                        std::to_string(now + static_cast<int64_t>(days * ARY_TYPE::DAYS_TO_MILLISEC)));
}

void PlatformImp::onLogin(Connection* lobby) {
  // Held weakly, so an age answer that comes after the lobby is gone is simply not sent. The
  // connection must not be null.
  lobby_ = lobby->reference();
  lobbyMessages_ =
      lobby->signalMessageArrival.add([this](Connection&, const MessagePtr& message) { onLobbyMessage(message); });
}

void PlatformImp::onLobbyMessage(const MessagePtr& message) {
  const auto warning = as<XMO_Anti_Addiction>(message);
  // Until an age answer has said 0 or 1, warnings are dropped.
  if (!warning || !bUnderage_ || warning->anti_status < 1 || warning->anti_status > 2) return;
  const char* text = warning->anti_status == 1 ? tired : unhealthy;
  Presenter::instance().createDialog({.content = text, .message = text});
}

}  // namespace karvo
