/*
 * Turns what happens in the game into named events with parameters and hands them to the Relay.
 * Calls about the session, such as init() and start(), go through each() to the implementors
 * directly, while named events pass through onLogEvent(). Durations rest on the Shown state that
 * the application holds: a start call writes the wall clock there, and the matching end call takes
 * it out again. An end without a start therefore reports nothing.
 */
#include "lobby/services/analytics/AnalyticsIOS.h"

#include <fmt/format.h>

#include <cmath>
#include <functional>
#include <utility>

#include "lobby/account/RoleManager.h"
#include "lobby/services/analytics/Burstly.h"
#include "lobby/services/analytics/Relay.h"
#include "system/Clock.h"

namespace karvo {

namespace {

using analytics::Implementor;
using analytics::Relay;

// Calls one member function on each implementor in the Relay's order; without implementors nothing
// happens. The arguments are passed on as constants and not moved, since the next implementor
// needs them too.
template <class Method, class... Arguments>
void each(Method method, const Arguments&... arguments) {
  for (const auto& one : Relay::instance().implementors()) std::invoke(method, *one, arguments...);
}

void log(const char* event, Value::Object parameters) { AnalyticsIOS::onLogEvent(event, std::move(parameters)); }
// The rank is read from the Relay at the moment of logging, so it must be up to date there before
// the event is sent.
void logWithRank(const char* event) { log(event, {{"Current_rank", Relay::instance().currentRankLevel}}); }

// Only players that have entered the lobby can tap there.
void logClick(const char* event, Value::Object more = {}) {
  const uint32_t role = RoleManager::currentRoleID();
  if (role == 0) return;
  // The role goes in front of what the caller gave: closing the activity with no pictures left
  // sends UserID first, then ImageAllShow as "YES".
  more.emplace(more.begin(), "UserID", role);
  log(event, std::move(more));
}

// Since when each of them is there, by the wall clock; 0 while it is not.
struct Shown {
  int64_t loading = 0;
  int64_t downloading = 0;
  int64_t offerWall = 0;
};
Shown& shown() { return Application::current()->ensure<Shown>(); }

// Ends what began then, and says how many whole seconds it was there; nothing when it was not.
std::optional<std::string> endOf(int64_t& start) {
  // The start is set back to 0 before the tests, so one start is reported at most once. From
  // 10,000 to 12,900 milliseconds 2,900 have passed, which gives 2 seconds. A clock that was set
  // back in between makes the difference zero or negative, and nothing is returned.
  const int64_t since = std::exchange(start, 0);
  const int64_t passed = wallClockMilliseconds() - since;
  if (since == 0 || passed <= 0) return {};
  return analytics::getTimeMarkBySeconds(static_cast<uint32_t>(passed / 1000), "s");
}

// Rounds halves up before formatting, which by itself would round 0.125 to 0.12; here it becomes
// 12.5 + 0.5 = 13 and so 0.13.
std::string twoDecimals(double number) { return fmt::format("{:.2f}", std::floor(number * 100 + 0.5) / 100); }

}  // namespace

void AnalyticsIOS::initiate(Connection* lobby) {
  // Without a connection nothing is set up, so a null lobby may be passed.
  if (lobby) Relay::instance().initiate(*lobby);
}
void AnalyticsIOS::init() { each(&Implementor::init); }
void AnalyticsIOS::terminate() { Relay::instance().terminate(); }
void AnalyticsIOS::start(const std::string& account, const std::string& nickname, uint32_t rankLevel) {
  each(&Implementor::start, account, nickname, rankLevel);
}
void AnalyticsIOS::stop() { each(&Implementor::stop); }
void AnalyticsIOS::connectToFacebook() { each(&Implementor::connectToFacebook); }
void AnalyticsIOS::buyMedal(const std::string& pack, uint32_t diamonds) {
  each(&Implementor::buyMedal, pack, diamonds);
}
void AnalyticsIOS::trackPlayLevelUp() { each(&Implementor::logEvent_PlayerLevelUp); }
void AnalyticsIOS::onLogEvent(const std::string& event, const Value& parameters) {
  Relay::instance().log(event, parameters);
}

// The seconds that were left are not passed on; the Relay gets the diamonds alone.
void AnalyticsIOS::onPlayerRevive(double, uint32_t diamonds) { Relay::instance().onPlayerRevive(diamonds); }

// ---- The offer wall and the social network

void AnalyticsIOS::logEvent_Burstly_EnterOfferWall() {
  shown().offerWall = wallClockMilliseconds();
  onLogEvent("Burstly_show_Offerwall");
}

// Also asked when an advert closes that was no offer wall.
void AnalyticsIOS::logEvent_Burstly_LeaveOfferWall() {
  if (shown().offerWall == 0) return;
  // Once a wall was opened its end is reported in any case: if the clock gives no usable duration,
  // "0" is sent in its place.
  log("Burstly_hide_Offerwall", {{"duration", endOf(shown().offerWall).value_or("0")}});
}

void AnalyticsIOS::logEvent_Burstly_EarnDiamonds(uint32_t earned, uint32_t total) {
  Value::Object parameters{{"earned_diamonds", earned}, {"total_diamonds", total}};
  // The rate is 0 when the settings name none. The test keeps it out of the division, and both
  // fields are then left out. With a rate of 100, 150 earned diamonds send "100.00" and "1.50".
  if (const double rate = Burstly::getExchangeRate(); rate > 0) {
    parameters.emplace_back("exchange_rate", twoDecimals(rate));
    parameters.emplace_back("USD", twoDecimals(earned / rate));
  }
  log("Burstly_earn_rewards", std::move(parameters));
}

void AnalyticsIOS::logEvent_FacebookLogin() { logWithRank("Facebook_Login"); }
void AnalyticsIOS::logEvent_FacebookInvited(bool isCancelled) {
  logWithRank(isCancelled ? "Facebook_Invite_Cancel" : "Facebook_Invite_Succeed");
}
// The type of the post is not reported; the outcome alone chooses the event.
void AnalyticsIOS::logEvent_FacebookPost(const std::string&, bool isCancelled) {
  logWithRank(isCancelled ? "Facebook_Post_Cancel" : "Facebook_Post_Succeed");
}
void AnalyticsIOS::logEvent_FacebookLikePage(bool isCancelled) {
  logWithRank(isCancelled ? "Facebook_LikePage_Cancel" : "Facebook_LikePage_Succeed");
}
void AnalyticsIOS::logEvent_QuitBattle() { logWithRank("Quit_Game"); }

// ---- What comes and goes: diamonds are gems here, and fund is cash

void AnalyticsIOS::logEvent_GemsSpent(uint32_t gems, const std::string& item) {
  log("Gems_spent", {{"Gems_spend", gems}, {"Item_ID_breakdown", item}});
}
void AnalyticsIOS::logEvent_GemsEarned(uint32_t gems, const std::string& item) {
  log("Gems_earned", {{"Gems_earned", gems}, {"Item_ID_breakdown", item}});
}
void AnalyticsIOS::logEvent_CashSpent(uint32_t cash, const std::string& upgradeType, uint32_t upgradeLevel,
                                      const std::string& tank) {
  log("Cash_spent", {{"Cash_spend", cash},
                     {"Upgrade_type_breakdown", upgradeType},
                     {"Upgrade_level_breakdown", upgradeLevel},
                     {"Tank_ID_breakdown", tank}});
}
void AnalyticsIOS::logEvent_CashEarned(uint32_t cash, const std::string& item) {
  log("Cash_earned", {{"Cash_earned", cash}, {"Item_ID_breakdown", item}});
}

// The name is dropped, and the description goes out as a plain text value, not as an object with
// keys as in the other events.
void AnalyticsIOS::logError_Crash(const std::string&, const std::string& description) {
  onLogEvent("Crash", description);
}

// ---- Taps and waits

void AnalyticsIOS::logClickFacebookTournaments() { logClick("UI_Click_FacebookTournaments"); }
void AnalyticsIOS::logClickDailyChallenges() { logClick("UI_Click_DailyChallenges"); }
void AnalyticsIOS::logClickMainMenuTournaments() { logClick("UI_Click_MainMenuTournaments"); }
void AnalyticsIOS::logClickMainMenuStats() { logClick("UI_Click_MainMenuStats"); }
void AnalyticsIOS::logClickMainMenuShowroom() { logClick("UI_Click_MainMenuShowroom"); }
void AnalyticsIOS::logClickActivityClose(int picturesLeft) {
  logClick("UI_Click_Activity", {{"ImageAllShow", picturesLeft == 0 ? "YES" : "NO"}});
}

// A second start before the end replaces the first, so the time counts from the latest one.
void AnalyticsIOS::onLoadingStart() { shown().loading = wallClockMilliseconds(); }
void AnalyticsIOS::onLoadingComplete() {
  // Unlike the offer wall, a loading without a usable duration sends no event at all.
  if (auto duration = endOf(shown().loading)) log("Load_time", {{"Event_duration", *duration}});
}
void AnalyticsIOS::onDownloadingStart() { shown().downloading = wallClockMilliseconds(); }
void AnalyticsIOS::onDownloadingComplete() {
  if (auto duration = endOf(shown().downloading)) log("Content_download_complete", {{"Event_duration", *duration}});
}

}  // namespace karvo
