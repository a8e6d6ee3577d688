/*
 * Translates the game's events into those that Fuseboxx knows. Constant Event records give the
 * name, the one describing parameter and the numbers, and log() fills them from the caller's
 * amounts and the player's current data. Input comes from two sides: logEventExec() recognises
 * logged events by their names, and handleEvent() reacts to typed events about levels and battles.
 * init() has to run first, because log() sends nothing unless the service was found.
 */
#include <algorithm>
#include <array>
#include <initializer_list>

#include "base/Configuration.h"
#include "base/Log.h"
#include "base/ZQUtility.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Implementor.h"
#include "lobby/services/analytics/Relay.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"

namespace karvo::analytics {

namespace {

// A number of the player's own, as it is when an event goes out. The four totals are none before the server told them.
struct Counter {
  const char* key;
  // A plain function pointer, so the lambdas in the macros below must not capture anything. An
  // empty result tells log() to leave the counter out.
  Value (*read)(const XMO_Attribute_Info_200& player, const XMO_Income_And_Expenses* totals);
};
#define KARVO_COUNTER(name, key, field) \
  constexpr Counter name{key, [](const auto& player, const auto*) { return Value(player.field); }};
#define KARVO_TOTAL(name, key, field)                                                             \
  constexpr Counter name{key, [](const auto&, const auto* totals) {                               \
                           return totals ? Value(static_cast<uint32_t>(totals->field)) : Value(); \
                         }};
KARVO_COUNTER(daysSinceInstall, "Days Since Install", exist_day)
KARVO_COUNTER(totalBattlesPlayed, "Total Battles Played", total_war_count)
KARVO_COUNTER(totalSession, "Total Sessions", login_times)
KARVO_COUNTER(sessionsPlayed, "Total Amount of  Sessions Played", login_times)
KARVO_COUNTER(cashBalance, "Current Cash Balance", fund)
KARVO_COUNTER(diamondBalance, "Current Diamond Balance", money)
KARVO_TOTAL(diamondSpent, "Total Diamonds Spent", expenses_diamond)
KARVO_TOTAL(diamondEarn, "Total Diamonds Earned", income_diamond)
KARVO_TOTAL(cashSpent, "Total Cash Spent", expenses_fund)
KARVO_TOTAL(cashEarn, "Total Cash Earned", income_fund)
#undef KARVO_COUNTER
#undef KARVO_TOTAL

// What the service calls an event and the one thing that describes it, and its numbers: those of the occasion first.
struct Event {
  const char* name;
  const char* parameter;
  // The names pair by position with the values given to log(), so a name added or moved here needs
  // the same change at the calls.
  std::vector<const char*> amounts = {};
  std::vector<Counter> counters = {};
};
constexpr char diamonds[] = "Diamond Transaction Amount";
constexpr char cash[] = "Cash Transaction Amount";
const Event firstSession{"First Session", "Milestone"};
const Event battleStart{"Battle Start", "Tank Used"};
const Event buyTankCash{"Buy Tank (Cash)", "Tank name", {cash}, {daysSinceInstall, totalBattlesPlayed}};
const Event buyTankDiamond{"Buy Tank (Diamond)", "Tank name", {diamonds}, {daysSinceInstall, totalBattlesPlayed}};
const Event buyPattern{"Buy Pattern (Diamond)", "Pattern name", {diamonds}};
const Event buyDecal{"Buy Decal (Diamond)", "Decal name", {diamonds}};
const Event buyUpgrade{"Buy Upgrade Component (Cash)", "Tank name", {cash}};
const Event deliverUpgrade{"Deliver Upgrade Component (Diamond)", "Tank name", {diamonds}};
const Event refillLives{"Refill Lives", "Tank Name (Best Tank)", {"Diamond Amount"}};
const Event reviveTank{"Revive Tank", "Tank name", {"Diamond Amount"}};
// Carries counters only, nine of them. Before the server has told the totals, the four that depend
// on them drop out and at most five remain.
const Event playerLevelUp{"Player Level Up",
                          "Player Level",
                          {},
                          {diamondSpent, diamondEarn, cashSpent, cashEarn, cashBalance, diamondBalance, sessionsPlayed,
                           daysSinceInstall, totalBattlesPlayed}};
// The five names must keep the order in which handleEvent() lists the values of a battle's result.
const Event battleFinish{
    "PvP Battle Finish ",
    "Player Level",
    {"Experienced Gained", "Kills in battle", "Deaths in battle", "Cash Earned", "Diamonds Earned"}};
const Event buyMedals{"Buy Medals", "Medal Pack", {diamonds}, {daysSinceInstall, totalBattlesPlayed, totalSession}};
const Event dailyBonus{
    "Collect Daily Bonus", "Daily Reward Number", {}, {daysSinceInstall, totalBattlesPlayed, totalSession}};
const Event facebook{"Connect to Facebook", "Player Level", {}, {daysSinceInstall, totalBattlesPlayed, totalSession}};

// The first steps of a player, by the tutorial's.
constexpr std::pair<std::string_view, std::array<const char*, 2>> milestones[] = {
    {"Tutorial_GAMESTEP_FIRST_START", {"Session Start", "Privacy Policy"}},
    {"NEW_GAMESTEP_NAME", {"Name Created"}},
    {"NEW_GAMESTEP_BUYTANK", {"Darire Purchased"}},
    {"NEW_GAMESTEP_UPGRADE_ENTER", {"Upgrade Purchased"}},
    {"NEW_GAMESTEP_UPGRADE_DELIVER", {"Upgrade Accelerated"}},
};

// The days of a series of sign-ins; a later one says its number.
constexpr std::string_view days[] = {"Combo_Daily_First", "Combo_Daily_1", "Combo_Daily_2", "Combo_Daily_3",
                                     "Combo_Daily_4"};

uint32_t playerLevel() {
  const auto* player = PlayerAccount::player();
  // Without a player the level counts as 0, so an event described by it still goes out.
  return player ? player->level : 0;
}

// Looks under each component's name with "_upgrade" behind it, and one text that is not empty is
// enough. This tells an upgrade from other events whose names contain "Tank_".
bool isUpgrade(const Value& parameters) {
  return std::ranges::any_of(componentNames, [&](const std::string& component) {
    return !parameters[component + "_upgrade"].string().empty();
  });
}

// Follows a player's progress, and what he spends.
class FuseboxxImp : public Implementor {
 public:
  void init() override {
    const auto& config = configuration();
    // On a platform other than these two the service is empty, which makes isSupported_ false and
    // so silences log() and handleEvent().
    service_ = config.isIOSDevice || config.isAndroidDevice ? Service(serviceNames().fuseboxx) : Service();
    isSupported_ = static_cast<bool>(service_);
    service_.call("startSession", {applicationID()});
  }
  void logEventExec(const std::string& event, const Value& parameters) override;
  void handleEvent(const AnalticsEvent& event) override;
  void connectToFacebook() override { log(facebook, playerLevel()); }
  void buyMedal(const std::string& pack, uint32_t price) override { log(buyMedals, pack, {price}); }
  void logEvent_PlayerLevelUp() override { log(playerLevelUp, playerLevel()); }

 private:
  static const std::string& applicationID();
  void log(const Event& event, const Value& parameter, std::initializer_list<Value> amounts = {}) const;
  void logFirst(const Value& milestone) const { log(firstSession, milestone); }
  void logTutorial(const std::string& event) const;

  Service service_;
};

const std::string& FuseboxxImp::applicationID() {
  const auto& names = serviceNames();
  if (!GameCenterIOS::isSupport()) return names.fuseboxxID;
  // The bundle is put into lower case before the search, so the parts looked for must be lower
  // case themselves to be found.
  const auto bundle = ZQUtility::lowerCase(GameCenterIOS::bundleID());
  const auto has = [&](const std::string& part) { return bundle.find(part) != std::string::npos; };
  if (configuration().isIOSDevice) return has(names.makersStem) ? names.fuseboxxMakersIOS : names.fuseboxxIOS;
  // Tested before the Google Play edition, so a bundle that contains both parts gets the makers'
  // id.
  if (has(names.makersStem)) return names.fuseboxxMakersAndroid;
  return has(names.googlePlayEdition) ? names.fuseboxxGooglePlay : names.fuseboxxAndroid;
}

// Puts the amounts first and the counters behind them, then sends all with one call. battleStart
// is recognised by its address, so the constant itself must be passed and not a copy.
void FuseboxxImp::log(const Event& event, const Value& parameter, std::initializer_list<Value> amounts) const {
  if (!isSupported_) return;
  Value::Object variables;
  // Runs over the names of the event, not over the values, so the caller must give at least as
  // many values as there are names; the count is not checked here.
  for (size_t i = 0; i < event.amounts.size(); ++i) variables.emplace_back(event.amounts[i], amounts.begin()[i]);
  // Stands in while there is no player, so that the counters can be read and give the defaults of
  // the record.
  static const XMO_Attribute_Info_200 nobody;
  const auto* player = PlayerAccount::player();
  const auto* totals = PlayerAccount::instance().xIncomeAndExpensesInfo().get();
  for (const auto& counter : event.counters) {
    if (auto value = counter.read(player ? *player : nobody, totals)) variables.emplace_back(counter.key, value);
  }
  // A battle's start comes without any.
  const Value numbers = &event == &battleStart ? Value() : Value(std::move(variables));
  service_.call("registerEvent", {event.name, Value::Object{{event.parameter, parameter}}, numbers});
  logInfo("[Fuseboxx] event name:  {}", event.name);
}

// The first branch that fits decides, and most tests look for a part of the name, so their order
// matters. A purchase must come before the upgrade, since both names contain "Tank_". An event
// that fits no branch is not sent.
void FuseboxxImp::logEventExec(const std::string& event, const Value& parameters) {
  const auto has = [&](std::string_view part) { return event.find(part) != std::string::npos; };
  const Value& tank = parameters["Tank_name"];
  const Value& gems = parameters["Gems_spend"];
  const Value& fund = parameters["Cash_spend"];
  if (has("Tank_") && has("_purchase")) {
    if (has("Ridiv")) logFirst("Ridiv Purchased");
    // Both prices are looked at separately: a purchase with cash and diamonds sends two events,
    // one with neither sends none.
    if (fund) log(buyTankCash, tank, {fund});
    if (gems) log(buyTankDiamond, tank, {gems});
  } else if (event == "FullCharge") {
    // Names the tank that PlayerGoods considers best, as this event's parameter says, and not the
    // one in the parameters.
    log(refillLives, PlayerGoods::getBetternTankName(), {gems});
  } else if (has("Tank_") && isUpgrade(parameters)) {
    log(buyUpgrade, tank, {fund});
  } else if (has("Deliver_Now")) {
    log(deliverUpgrade, tank, {gems});
  } else if (const auto day = std::ranges::find(days, event); day != std::end(days)) {
    // The place in the list gives the day: "Combo_Daily_First" is at 0 and becomes 1,
    // "Combo_Daily_4" is at 4 and becomes 5.
    log(dailyBonus, day - days + 1);
  } else if (has("Combo_Daily_n")) {
    // Continues the count of the branch above: Combo_Days of 5 becomes reward 6.
    log(dailyBonus, parameters["Combo_Days"].number() + 1);
  } else if (has("Tutorial_")) {
    // Steps reach the milestones only through a name that contains "Tutorial_", even those listed
    // there without it.
    logTutorial(event);
  } else if (event == "Decal") {
    log(buyDecal, parameters["Decal_name"], {gems});
  } else if (event == "Pattern") {
    log(buyPattern, parameters["Pattern_name"], {gems});
  } else if (event == "Revive") {
    log(reviveTank, tank, {gems});
  }
}

void FuseboxxImp::logTutorial(const std::string& event) const {
  for (const auto& [step, names] : milestones) {
    // The step may stand anywhere in the event's name. The first step found ends the search, and
    // an event with none of them is ignored.
    if (event.find(step) == std::string::npos) continue;
    for (const char* name : names) {
      // The second place of a milestone with one name is null and is skipped; the first start
      // fills both and sends two events.
      if (name) logFirst(name);
    }
    return;
  }
}

void FuseboxxImp::handleEvent(const AnalticsEvent& event) {
  // log() has the same test, but this one also keeps the request for the totals from being sent to
  // the lobby for nothing.
  if (!isSupported_) return;
  const Value& data = event.data;
  switch (event.type) {
    case AnalticsEvent::PLAYER_LEVEL_UP:
      // Sent before the request, so the new level is reported even when there is no lobby
      // connection to ask.
      logEvent_PlayerLevelUp();
      // With the answer it goes out again, with fresh totals.
      if (auto* lobby = SessionManager::lobby()) lobby->sendMessage(XMO_Get_Income_And_Expenses());
      break;
    case AnalticsEvent::BATTLE_BEGIN:
      // The milestone depends on the tag, but the battle's start below is reported either way. Its
      // tank comes from the Relay and not from the event, so it must have been set there before.
      if (data["tag"].truth()) logFirst(data["milestone"]);
      log(battleStart, Relay::instance().currentTankName);
      break;
    case AnalticsEvent::BATTLE_END:
      logFirst(data["milestone"]);
      // A kill counts as the first only while the naming step of the tutorial is still open.
      if (!GameStepManager::isAvatarTutorialNameComplete() && data["killed"].number() > 0) logFirst("First Kill");
      break;
    case AnalticsEvent::BATTLE_RESULT:
      // Results of other battle types are left out. The type is the one callers stored in
      // AnalyticsIOS::state(), so it must still belong to the battle that has just ended.
      if (AnalyticsIOS::state().currentBattleTypeUint != 2) break;
      // The values follow battleFinish.amounts: the score goes out as experience, then kills,
      // deaths, cash and diamonds.
      log(battleFinish, playerLevel(),
          {data["Score_Earned"], data["Killed"], data["Dead"], data["Cashes_Loot"], data["Gems_Loot"]});
      break;
    default:
      break;
  }
}

}  // namespace

// The object has no session yet; its init() opens one.
std::unique_ptr<Implementor> makeFuseboxx() { return std::make_unique<FuseboxxImp>(); }

}  // namespace karvo::analytics
