/*
 * Turns the lobby server's messages into analytics. Each take() answers one kind of message and
 * sends its findings by log() as named events, by raise() as typed AnalticsEvents, or through
 * AnalyticsIOS as diamonds and cash earned or spent. currentRankLevel is shared by these methods
 * and goes into many events, so whatever may change it has to run before the events that quote it.
 * The marks of Marks.h supply what earlier messages or runs left behind: the first start, the last
 * guide step and the count of battles at the last change of level.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameTables.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Relay.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "rules/Economy.h"

namespace karvo::analytics {

namespace {

// Numbers of battles that are worth an event; beyond the tenth they grow rarer.
constexpr uint32_t milestones[] = {15,  20,  30,  40,  50,   100,  150,  200,  300,  400,  500,
                                   600, 700, 800, 900, 1000, 1500, 2000, 3000, 4000, 5000, 10000};

bool isMilestone(uint32_t battles) {
  // The binary search needs milestones in rising order, so a new number must be put in its place.
  // 10 and 15 are hits, 11 is not.
  return (battles >= 1 && battles <= 10) || std::ranges::binary_search(milestones, battles);
}

// The tutorial has two battles: the second comes with the bought tank.
bool isSecondRound() {
  // True from the moment the buying step is complete until the upgrade step is.
  return GameStepManager::isAvatarTutorialBuyTankComplete() && !GameStepManager::isAvatarTutorialUpgradeBuy();
}

// Filled by position, money first and fund second. Both have the same type, so the compiler won't
// notice if they are exchanged.
struct Balance {
  uint32_t diamonds, fund;
};

// The key names the level itself, "rank" or "level"; MATImp reads "rank" from the event to set its
// level.
Value::Object levelData(const char* key, uint32_t level, Balance balance, uint32_t battlesBefore) {
  return {{key, level},
          {"CoinBalance", balance.diamonds},
          {"GemBalance", balance.fund},
          {"HighestTierTankOwned", OwnedTanks::instance().highestTierTankOwned()},
          {"GamesPlayedSincePreviousLevel", battlesBefore}};
}

// The services also foresee totals that nobody counts.
Value::Object rankData(uint32_t rank, Balance balance, uint32_t battlesBefore, uint32_t battles) {
  auto data = levelData("rank", rank, balance, battlesBefore);
  for (const char* total : {"FundsSpent", "FundsEarned", "DiamondsSpent", "DiamondsEarned", "FFAGamesCompleted",
                            "TeamGamesCompleted", "FKGamesCompleted"}) {
    data.emplace_back(total, 0);
  }
  data.emplace_back("GamesPlayedTotalAmount", battles);
  return data;
}

// In English, whatever the player reads.
std::string countryName(const std::string& nationality) {
  const std::string table = "string_en";
  auto* tables = StaticDataMapping::instance();
  // The table may already be in use, so it is removed at the end only if it was loaded here. The
  // name is taken out before that.
  const bool isLoaded = !tables->getDataMapping(table)->empty();
  if (!isLoaded) tables->syncLoadMapping(table);
  std::string key = "NATIONALITY_" + nationality;
  // Keys are in capitals: "fr" looks for "NATIONALITY_FR". The character goes through unsigned
  // char because toupper() is undefined for negative values.
  std::ranges::transform(key, key.begin(), [](unsigned char c) { return std::toupper(c); });
  const auto name = tables->getDataMapping(table)->find("keyword", key)["en"].text();
  if (!isLoaded) tables->removeMapping(table);
  return name;
}

}  // namespace

void Relay::take(const XMO_HasOffer_Has_UserExsit_S2c& answer) {
  // This answers the question MATImp sends in start(), and is what lets it measure the session.
  raise(AnalticsEvent::HAS_USER_EXSIT, Value::Object{{"has_userExsit", answer.has_userExsit}});
}

// Called for what it leaves behind: the first login makes the mark of the first start, and later
// ones find it there.
void Relay::take(const XMO_Login_Succeed&) { getFirstStartTime(); }

void Relay::take(const XMO_BC_Battlefield_JoinWar_Succeed&) {
  Value::Object data;
  const bool isTutorial = !GameStepManager::isOutOfGamestep();
  // Only tutorial battles have a milestone, but the tag is there for every battle: 1 in the
  // tutorial, 0 after it.
  if (isTutorial) data.emplace_back("milestone", isSecondRound() ? "Second Round Start" : "First Round Start");
  data.emplace_back("tag", isTutorial ? 1 : 0);
  raise(AnalticsEvent::BATTLE_BEGIN, std::move(data));
}

// ---- A battle's result

void Relay::take(const XMO_GameResult_200& result) {
  if (!GameStepManager::isOutOfGamestep()) {
    raise(AnalticsEvent::BATTLE_END,
          Value::Object{{"milestone", isSecondRound() ? "Second Round Ended" : "First Round Complete"},
                        {"killed", result.killed}});
  }
  // Must come before the calls below, since logBattle(), logLevels() and logRevives() lead to
  // events that quote the new rank.
  currentRankLevel = result.rank_level_new;
  const auto map = GameTables::MAP_INFO().find("map_id", AnalyticsIOS::state().currentBattleMapId)["name"].text();
  logBattle(result, map);
  logLevels(result);
  // Fills in the default tank's name only if none is set, and before logRevives(), which writes it
  // into each event.
  if (currentTankName.empty()) currentTankName = modelName(GameTables::TANK_MODEL(), PlayerGoods::defaultTankId());
  logRevives();
  logSpoils(result);
  if (isMilestone(result.total_battle_count)) log(std::to_string(result.total_battle_count) + "_matches_played");

  raise(AnalticsEvent::BATTLE_RESULT,
        Value::Object{{"level", result.role_level_new},
                      {"map_name", map},
                      {"decal_name", modelName(GameTables::DECAL_MODEL(), PlayerGoods::defaultDecalID())},
                      {"pattern_name", modelName(GameTables::PATTERN_MODEL(), PlayerGoods::defaultPatternID())},
                      {"Score_Earned", result.exploit},
                      {"Gems_Loot", result.pick_money},
                      {"Cashes_Loot", result.pick_fund},
                      {"Killed", result.killed},
                      {"Dead", result.dead}});
}

void Relay::logBattle(const XMO_GameResult_200& result, const std::string& map) const {
  Value::Object about;
  if (!map.empty()) about.emplace_back("Map_name", map);
  about.emplace_back("Battle_Type", AnalyticsIOS::state().currentBattleType);
  about.emplace_back("Current_rank", currentRankLevel);

  // Both events share these first fields. The copy has to be made here, because the second event
  // takes the original by a move.
  auto debrief = about;
  debrief.emplace_back("Kills", result.killed);
  debrief.emplace_back("Deaths", result.dead);
  debrief.emplace_back("Hits_taken", result.be_hit_times);
  log("Game_Debrief", debrief);

  auto earning = std::move(about);
  earning.emplace_back("Score_Earned", result.exploit);
  earning.emplace_back("Gems_Earned", result.money);
  earning.emplace_back("Cashes_Earned", result.fund);
  earning.emplace_back("XP_earned", result.EXP);
  earning.emplace_back("Energy_Loot", result.energy);
  earning.emplace_back("Gems_Loot", result.pick_money);
  earning.emplace_back("Cashes_Loot", result.pick_fund);
  log("Game_Earning", earning);
}

// The count of battles is kept at each change, so when both rise the level's event has the new one already.
void Relay::logLevels(const XMO_GameResult_200& result) const {
  const Balance balance{result.current_money, result.current_fund};
  if (result.rank_level_old != result.rank_level_new) {
    log("Rank_" + std::to_string(result.rank_level_new),
        Value::Object{{"Games", result.total_battle_count},
                      {"Event_duration", getTimeMarkBySeconds(result.rank_up_time, "d")},
                      {"Gem_balance", balance.diamonds},
                      {"Cash_balance", balance.fund}});
    raise(AnalticsEvent::RANK_LEVEL_UP,
          rankData(currentRankLevel, balance, currentBattleCount(), result.total_battle_count));
    // Kept only after the event has read the old count. With 10 kept and 14 battles in all, the
    // rank's event gets 10, and a level that rises in the same battle gets 14.
    currentBattleCount(result.total_battle_count);
  }
  if (result.role_level_old != result.role_level_new) {
    raise(AnalticsEvent::PLAYER_LEVEL_UP, levelData("level", result.role_level_new, balance, currentBattleCount()));
    currentBattleCount(result.total_battle_count);
  }
}

void Relay::logRevives() {
  // The exchange empties revives_ before the loop starts, so a revive is told with one result only
  // and the next battle begins with an empty list.
  for (const auto& revive : std::exchange(revives_, {})) {
    log("Revive", Value::Object{{"Tank_name", currentTankName},
                                {"Current_rank", revive.currentRank},
                                {"Cumulated_gameplay", getTimeMarkBySeconds(toUint32(revive.secGameplayTime), "h")},
                                {"Gems_spend", revive.gemsSpend}});
    // Each revive is told twice over: as an event of its own, and as diamonds spent.
    AnalyticsIOS::logEvent_GemsSpent(revive.gemsSpend, "Revive");
  }
}

void Relay::logSpoils(const XMO_GameResult_200& result) const {
  if (result.pick_money > 0) AnalyticsIOS::logEvent_GemsEarned(result.pick_money, "Game loot");
  // The result has one sum for rank and level together, so the share of each is read from the
  // configuration. Nothing is booked if that sum is zero, if this level didn't rise, or if the
  // setting is missing.
  const auto bonus = [&](bool isRisen, const char* setting, const char* source) {
    const Value& diamonds = configuration().setting(setting);
    if (result.level_up_money > 0 && isRisen && diamonds) {
      AnalyticsIOS::logEvent_GemsEarned(toUint32(diamonds.number()), source);
    }
  };
  bonus(result.rank_level_old != result.rank_level_new, "rank_diamond_bonus", "Rank up");
  bonus(result.role_level_old != result.role_level_new, "level_diamond_bonus", "Level up");
  if (result.pick_fund > 0) AnalyticsIOS::logEvent_CashEarned(result.pick_fund, "Game loot");
  // The fund includes what was picked up, so only the rest is booked as reward: 500 with 120
  // picked up gives 380. The comparison also keeps the unsigned difference from wrapping round.
  if (result.fund > result.pick_fund) {
    AnalyticsIOS::logEvent_CashEarned(result.fund - result.pick_fund, "End of game reward");
  }
}

// ---- Progress

void Relay::take(const XMO_MonthSignIn_Succeed_200& signIn) {
  // Goes first because the reward may raise currentRankLevel, which the events below quote.
  handleLevelUp(signIn);
  const uint32_t day = signIn.current_day_count;
  Value::Object about{{"Current_rank", currentRankLevel}};
  // The names count the days after the first: day 2 is "Combo_Daily_1", day 5 is "Combo_Daily_4",
  // and day 6 is "Combo_Daily_n" with 5 Combo_Days. Taking 0 together with 1 here keeps day - 1
  // from wrapping round.
  if (day <= 1) return log("Combo_Daily_First", about);
  if (day <= 5) return log("Combo_Daily_" + std::to_string(day - 1), about);
  about.emplace_back("Combo_Days", day - 1);
  log("Combo_Daily_n", about);
}

// The reward may raise both, and then only what comes last in the list is told.
void Relay::handleLevelUp(const XMO_MonthSignIn_Succeed_200& signIn) {
  const auto* player = PlayerAccount::player();
  if (!player) return;
  // These run along with the list, so a second change of the same kind climbs on from where the
  // first arrived.
  uint32_t rank = player->rank_level, level = player->level;
  const Balance balance{player->money, player->fund};
  const uint32_t battles = currentBattleCount();
  std::optional<AnalticsEvent> last;
  for (const auto& change : signIn.resources_change_list) {
    if (change.type == REWARD_TYPE::SCORE) {
      rank = Economy::climb(GameTables::ROLE_RANK_MAP(), rank, "require_exploit", "rank_value", change.cur_number);
      // Measured against the account, which must still hold the rank from before the reward; if it
      // had the new one already, nothing would be told.
      if (rank <= player->rank_level) continue;
      currentRankLevel = rank;
      last = {AnalticsEvent::RANK_LEVEL_UP, rankData(rank, balance, battles, battles)};
    } else if (change.type == REWARD_TYPE::EXP) {
      level = Economy::climb(GameTables::ROLE_LEVEL_MAP(), level, "require_killed", "level_value", change.cur_number);
      if (level <= player->level) continue;
      last = {AnalticsEvent::PLAYER_LEVEL_UP, levelData("level", level, balance, battles)};
    }
  }
  // Raised once, after the whole list: if SCORE lifts the rank and a later EXP the level,
  // PLAYER_LEVEL_UP replaces the rank's event, though currentRankLevel keeps the new rank.
  if (last) raise(last->type, std::move(last->data));
}

void Relay::take(const XMO_Update_New_Status& status) {
  // The last step is kept in LocalData, so a step that the server repeats, even after a restart,
  // isn't logged twice in a row.
  if (status.new_status == getLastGuideStep()) return;
  log("Tutorial_" + (status.new_status == GAMESTEP::WELCOME ? "GAMESTEP_FIRST_START" : status.new_status));
  setLastGuideStep(status.new_status);
}

void Relay::take(const XMO_UserInfo_Change& change) {
  Value::Object about;
  const double start = getFirstStartTime(), now = wallSeconds();
  // A new player's first choice of a name.
  if (start > 0 && completeGuide(now) && now > start) {
    const uint32_t played = toUint32(PlayerGoods::getCurrentGameplayTime().value_or(0));
    about.emplace_back("Cumulated_gameplay", getTimeMarkBySeconds(played, "m"));
    log("Newbie_Guide", about);
  }
  // The event goes out even if no name is found. For a new player it also carries the gameplay
  // time added above.
  if (auto country = countryName(change.nationality); !country.empty()) about.emplace_back("Country", country);
  log("Country", about);
}

void Relay::take(const XMO_Army_Create_Succeed&) {
  log("Legion_Created", Value::Object{{"Current_rank", currentRankLevel}});
}
void Relay::take(const XMO_Army_Join_Succeed&) {
  log("Legion_Joined", Value::Object{{"Current_rank", currentRankLevel}});
}

void Relay::take(const XMO_IOS_Appraise& reward) {
  log("Goto_Rate", Value::Object{{"Current_rank", currentRankLevel}});
  log("Push_note_app_starts");
  // Both events are logged with or without a bonus; only the booking needs one above zero.
  if (reward.bonus_money > 0) AnalyticsIOS::logEvent_GemsEarned(reward.bonus_money, "Goto rate app starts");
}

// Diamonds are booked by SocialAccount: an answer may also tell what is still to be had.
void Relay::take(const XMO_Facebook_Bonus& bonus) {
  // Reads the flag as it stands now: once it says that the bonus was received, a further answer
  // raises nothing. Without a known Facebook ID nothing is awaited either.
  const bool isAwaited =
      !RunState::instance().isFacebookInviteBonusReceived && !RunState::instance().localFacebookID.empty();
  if (bonus.bonus_energy > 0 && isAwaited) raise(AnalticsEvent::FACEBOOK_INVITE);
}

}  // namespace karvo::analytics
