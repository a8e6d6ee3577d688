/*
 * Checks which analytics events come out when the server's messages go in. The Analytics fixture
 * attaches a Recorder to a Relay; hear sends one message and returns the lines it caused, and
 * follow plays a sequence of them with time passing in between. State carries over from step to
 * step within a test, so durations, offers and battle counts depend on the order. Later tests put
 * the service adapters in the Recorder's place and compare the calls that reach a FakeService.
 * There the extension has to be served before init, or the service stays silent.
 */
#include "engine/resource/LocalData.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/analytics/Marks.h"
#include "lobby/services/analytics/Relay.h"
#include "tests/lobby/Phone.h"

namespace karvo::analytics {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

// Writes down all that a service can hear, as "event {parameters}"; what only the last one hears is in brackets.
struct Recorder : Implementor {
  // Set by hand, since no device extension stands behind the Recorder.
  explicit Recorder(Lines& to) : all(to) { isSupported_ = true; }
  void logEventExec(const std::string& event, const Value& parameters) override { add(event, parameters); }
  void handleEvent(const AnalticsEvent& event) override {
    // Indexed by event.type, so the order has to match that of the enumeration.
    constexpr const char* types[] = {"rankLevelUp", "playerLevelUp", "battleResult", "facebookInvite",
                                     "battleBegin", "battleEnd",     "hasUserExsit"};
    add(std::string("[") + types[event.type] + "]", event.data);
  }
  // A null value leaves the name bare, while an empty object is still written, as in "Country {}".
  void add(const std::string& event, const Value& data) { all.push_back(event + (data ? " " + writeJson(data) : "")); }
  Lines& all;
};

class Analytics : public Phone {
 public:
  // The tables are filled anew before the player enters, and the Relay is made last, so nothing of
  // the login is in heard. The Relay has not seen the player's record either: its rank is 0 until
  // a test calls attributes or a message brings one.
  Analytics() {
    table("tank_model", R"([{"model_id": 1, "model_name": "APUS", "serial_number": 10, "group_id": 1, "class_id": 3},
      {"model_id": 5, "model_name": "JACKAL", "serial_number": 20, "group_id": 2, "class_id": 5}])");
    // The groups scale the price of paint. At 10 diamonds in the tables, SAND costs JACKAL 10 *
    // 1.5 = 15 and SKULL costs it 10 * 2 = 20, while APUS pays the plain price.
    table("tank_group", R"([{"group_id": 1, "pattern_group": 1, "decal_group": 1},
      {"group_id": 2, "pattern_group": 1.5, "decal_group": 2}])");
    // useful_life is in minutes: 1440 are 24 hours, so a renewal two hours after the purchase
    // reports 22 hours remaining.
    table("pattern_model", R"([{"model_id": 0}, {"model_id": 6, "model_name": "SAND", "useful_life": 1440,
      "price_money": 10}])");
    table("decal_model", R"([{"model_id": 0}, {"model_id": 6, "model_name": "SKULL", "useful_life": 1440,
      "price_money": 10}])");
    table("map_info", R"([{"map_id": 31, "name": "harbour"}])");
    enterLobby();
    use(std::make_unique<Recorder>(heard));
  }
  // Moves each service into a vector, because an initializer list could only copy and a unique_ptr
  // cannot be copied. The new Relay takes over from the former one, so a second call replaces the
  // services, the Recorder included, instead of adding to them.
  template <class... Services>
  void use(Services... services) {
    std::vector<std::unique_ptr<Implementor>> all;
    (all.push_back(std::move(services)), ...);
    world.app.create<Relay>(std::move(all)).initiate(*lobby);
  }
  // The message with this name arrives; what the services hear then.
  Lines hear(const std::string& name, const std::string& json) {
    // Finds the message type by its name at run time, which lets the steps be plain rows of text
    // instead of template calls.
    for (const Record* kind : allRecords()) {
      if (kind->name != "XMO_" + name) continue;
      const std::unique_ptr<XMO_Interface> message(kind->make());
      valueToRecord(*parseJson(json), *kind, recordOf(*message));
      // The client handles the message within send, so heard is complete right afterwards. The
      // exchange empties it for the next call.
      peer->send(*message);
      return std::exchange(heard, {});
    }
    // An unknown name has to fail here, because a step that expects no events would otherwise pass
    // with a misspelled one.
    throw std::logic_error("no such message: " + name);
  }
  Lines heard;

  struct Step {
    const char* message;
    const char* json;
    Lines events;
    // Time that passes before this message arrives, not after it.
    int64_t minutesBefore = 0;
  };
  void follow(const std::vector<Step>& steps) {
    for (const Step& step : steps) {
      // Moves the clock only; no timers or frames run between the steps.
      world.clock.advance(step.minutesBefore * 60'000);
      EXPECT_THAT(hear(step.message, step.json), ElementsAreArray(step.events)) << step.message << " " << step.json;
    }
  }
};

// Event_duration in the Tank_ events counts the minutes since the previous such event, whichever
// tank it was about. JACKAL's first purchase comes 10 minutes after the renewal on APUS and says
// "10"; the next one says "0". Deliver_Now does not restart the count, so the pattern bought later
// says "5" for the minutes that passed before the delivery. Where diamonds were paid, Gems_spent
// is the last line.
TEST_F(Analytics, TellWhatAPlayerBuys) {
  // The 7200 seconds online come out as "2" hours of gameplay in the purchase events. The
  // pattern's 9000 seconds are two and a half hours and give a Remaining_Time of "2", since
  // fractions are cut. The record also puts APUS in use, until Tank_SetDefault_Succeed changes to
  // JACKAL.
  attributes(R"({"role_id": 7, "rank_level": 3, "online_time": 7200, "tanks": [
    {"model_id": 1, "model_name": "APUS", "is_default": 1, "patterns": [{"model_id": 6, "remnant_second": 9000}]}]})");
  // The turret has 900 seconds to go and 5 minutes pass, so the remaining 600 seconds are told as
  // "10". A delivered level is target_level - 1: target 5 gives level 4 and its price of 400 from
  // upgrade_map, and target 0 wraps to 4294967295 in unsigned 32-bit arithmetic. The decal at 10
  // diamonds is the full 20 at half price and counts as the personal offer; the later one at 8 is
  // an ordinary renewal. The refill began at 10 - 12 = -2 energy.
  follow({
      // A renewal on the tank in use, which the player's record told of.
      {"Pattern_Buy_Succeed",
       R"({"model_id": 6, "money_cost": 2})",
       {R"(Tank_APUS {"Current_rank":3,"Pattern_name":"SAND","Gems_spend":2,"Event_duration":"0"})",
        R"(Pattern {"Current_rank":3,"Tank_name":"APUS","Pattern_name":"SAND","Gems_spend":2,)"
        R"("Trade_mode":"Renewal","Remaining_Time":"2"})",
        R"(Gems_spent {"Gems_spend":2,"Item_ID_breakdown":"Pattern SAND"})"}},
      // A sale counts at its full price only, and once.
      {"Sales_Promotion", R"({"sales_type": 1, "sales_model_id": 5, "discount": 80, "original_price_money": 160})", {}},
      {"Tank_Buy_Succeed",
       R"({"model_id": 5, "money_cost": 128, "fund_cost": 9})",
       {R"(Tank_JACKAL {"Current_rank":3,"Gems_spend":128,"Cash_spend":9,"Event_duration":"10"})",
        R"(Tank_JACKAL_purchase {"Current_rank":3,"Tank_name":"JACKAL","Cumulated_gameplay":"2","Cash_spend":9,)"
        R"("Gems_spend":128})",
        R"(Gems_spent {"Gems_spend":128,"Item_ID_breakdown":"Tank JACKAL"})"},
       10},
      {"Tank_Buy_Succeed",
       R"({"model_id": 5, "money_cost": 160})",
       {R"(Tank_JACKAL {"Current_rank":3,"Gems_spend":160,"Cash_spend":0,"Event_duration":"0"})",
        R"(Tank_JACKAL_purchase {"Current_rank":3,"Tank_name":"JACKAL","Cumulated_gameplay":"2","Gems_spend":160})",
        R"(Global_Sales_Promotion_Succeed {"Current_rank":3,"Type":"Tank","Model":"JACKAL","Discount":80,)"
        R"("Gems_spend":160})",
        R"(Gems_spent {"Gems_spend":160,"Item_ID_breakdown":"Tank JACKAL"})"}},
      {"Tank_Buy_Succeed",
       R"({"model_id": 9})",
       {R"(Tank_ {"Current_rank":3,"Gems_spend":0,"Cash_spend":0,"Event_duration":"0"})",
        R"(Tank__purchase {"Current_rank":3,"Tank_name":"","Cumulated_gameplay":"2"})"}},
      {"Tank_SetDefault_Succeed", R"({"model_id": 5})", {}},

      // Upgrades: begun, finished for diamonds, finished by themselves, and of a kind that nobody knows.
      {"Upgrade_Buy_Succeed",
       R"({"type_id": 5, "target_level": 2, "fund_cost": 90})",
       {R"(Tank_JACKAL {"Current_rank":3,"Tank_name":"JACKAL","Cash_spend":90,"Gems_spend":0,"Event_duration":"0",)"
        R"("Armor_upgrade":"L2"})",
        R"(Cash_spent {"Cash_spend":90,"Upgrade_type_breakdown":"Armor","Upgrade_level_breakdown":2,)"
        R"("Tank_ID_breakdown":"JACKAL"})"}},
      {"Upgrade_Price",
       R"({"list": [{"type_id": 3, "current_component_level": 3, "full_time": 1000, "finish_time": 900},
                    {"type_id": 4, "current_component_level": 3, "full_time": 900, "finish_time": 900}]})",
       {}},
      {"Upgrade_Buy_Succeed",
       R"({"type_id": 3, "target_level": 5, "money_cost": 7})",
       {R"(Deliver_Now {"Current_rank":3,"Tank_name":"JACKAL","Gems_spend":7,"Upgrade_Type":"Turret",)"
        R"("Upgrade_Stage":"L4","Remaining_Time":"10"})",
        R"(Upgrade_delivered {"Cash_spent":400,"Speedup_conversion":"Speed-up","Upgrade_level":"4",)"
        R"("Upgrade_ID":"Turret","Tank_ID":"JACKAL"})",
        R"(Gems_spent {"Gems_spend":7,"Item_ID_breakdown":"Deliver now"})"},
       5},
      {"Upgrade_Buy_Succeed",
       R"({"type_id": 4, "target_level": 5})",
       {R"(Upgrade_delivered {"Cash_spent":400,"Speedup_conversion":"no speed-up","Upgrade_level":"4",)"
        R"("Upgrade_ID":"Barrel","Tank_ID":"JACKAL"})"}},
      {"Upgrade_Buy_Succeed",
       R"({"type_id": 9, "target_level": 0, "money_cost": 1})",
       {R"(Deliver_Now {"Current_rank":3,"Tank_name":"JACKAL","Gems_spend":1,"Upgrade_Stage":"L4294967295"})",
        R"(Upgrade_delivered {"Cash_spent":0,"Speedup_conversion":"Speed-up","Upgrade_level":"4294967295",)"
        R"("Upgrade_ID":"Unknown","Tank_ID":"JACKAL"})",
        R"(Gems_spent {"Gems_spend":1,"Item_ID_breakdown":"Deliver now"})"}},

      // Paint costs this tank more: ten diamonds are fifteen for a pattern and twenty for a decal.
      {"Pattern_Buy_Succeed",
       R"({"model_id": 6, "money_cost": 15})",
       {R"(Tank_JACKAL {"Current_rank":3,"Pattern_name":"SAND","Gems_spend":15,"Event_duration":"5"})",
        R"(Pattern {"Current_rank":3,"Tank_name":"JACKAL","Pattern_name":"SAND","Gems_spend":15,)"
        R"("Trade_mode":"First purchase"})",
        R"(Gems_spent {"Gems_spend":15,"Item_ID_breakdown":"Pattern SAND"})"}},
      {"Sales_Dedicated",
       R"({"sales_type": 3, "sales_sub_type": 1, "sales_model_id": 6, "discount": 50, "original_price_money": 10,
           "current_price_money": 5})",
       {R"(Personal_Sales_Promotion {"Type":3,"Model":6,"Discount":50,"Gems_Price":10,"Current_rank":3})"}},
      {"Decal_Buy_Succeed",
       R"({"model_id": 6, "money_cost": 10})",
       {R"(Tank_JACKAL {"Current_rank":3,"Decal_name":"SKULL","Gems_spend":10,"Event_duration":"0"})",
        R"(Personal_Sales_Promotion_Succeed {"Current_rank":3,"Tank_name":"JACKAL","Decal_name":"SKULL",)"
        R"("Gems_spend":10,"Discount":50,"Trade_mode":"First purchase"})",
        R"(Gems_spent {"Gems_spend":10,"Item_ID_breakdown":"Decal SKULL"})"}},
      {"Decal_Buy_Succeed",
       R"({"model_id": 6, "money_cost": 8})",
       {R"(Tank_JACKAL {"Current_rank":3,"Decal_name":"SKULL","Gems_spend":8,"Event_duration":"120"})",
        R"(Decal {"Current_rank":3,"Tank_name":"JACKAL","Decal_name":"SKULL","Gems_spend":8,"Trade_mode":"Renewal",)"
        R"("Remaining_Time":"22"})",
        R"(Gems_spent {"Gems_spend":8,"Item_ID_breakdown":"Decal SKULL"})"},
       120},
      {"Energy_Buy_Succeed",
       R"({"energy_current": 10, "energy_income": 12, "money_cost": 3})",
       {R"(FullCharge {"Current_rank":3,"Current_Energy":-2,"Gems_spend":3})",
        R"(Gems_spent {"Gems_spend":3,"Item_ID_breakdown":"Fuel refill"})"}},
      {"Chat_Message", "{}", {}},
  });
}

TEST_F(Analytics, TellABattlesResultInOrder) {
  // The 5 and 4 diamonds told for "Rank up" and "Level up" come from these settings, not from
  // level_up_money, which is 9 in the message.
  settings(R"({"rank_diamond_bonus": 5, "level_diamond_bonus": 4})");
  AnalyticsIOS::state().currentBattleMapId = 31;
  AnalyticsIOS::state().currentBattleType = "Team";
  // The rank's event reports this 7 as the games since the previous level. The result's total of
  // 10 then takes its place, and the level's event reports that.
  currentBattleCount(7);
  // Nothing is told at once: the revive and its 2 diamonds appear among the events of the battle's
  // result.
  AnalyticsIOS::onPlayerRevive(30, 2);
  // Earnings are split by source. All 3 diamonds were picked up, so they are told as loot alone;
  // of the 100 cash 20 were picked up, which leaves 80 as the reward at the end. The 200000
  // seconds up to the new rank are cut to "2" days. The comparison covers the order of the lines
  // as well.
  follow({
      {"BC_Battlefield_JoinWar_Succeed", "{}", {R"([battleBegin] {"tag":0})"}},
      {"GameResult_200",
       R"({"total_battle_count": 10, "killed": 2, "dead": 1, "be_hit_times": 4, "exploit": 150, "money": 3, "fund": 100,
           "EXP": 60, "energy": 1, "pick_money": 3, "pick_fund": 20, "rank_level_old": 2, "rank_level_new": 3,
           "role_level_old": 5, "role_level_new": 6, "rank_up_time": 200000, "current_money": 50, "current_fund": 900,
           "level_up_money": 9})",
       {R"(Game_Debrief {"Map_name":"harbour","Battle_Type":"Team","Current_rank":3,"Kills":2,"Deaths":1,)"
        R"("Hits_taken":4})",
        R"(Game_Earning {"Map_name":"harbour","Battle_Type":"Team","Current_rank":3,"Score_Earned":150,)"
        R"("Gems_Earned":3,"Cashes_Earned":100,"XP_earned":60,"Energy_Loot":1,"Gems_Loot":3,"Cashes_Loot":20})",
        R"(Rank_3 {"Games":10,"Event_duration":"2","Gem_balance":50,"Cash_balance":900})",
        // The level's event counts from the rank's on.
        R"([rankLevelUp] {"rank":3,"CoinBalance":50,"GemBalance":900,"HighestTierTankOwned":3,)"
        R"("GamesPlayedSincePreviousLevel":7,"FundsSpent":0,"FundsEarned":0,"DiamondsSpent":0,"DiamondsEarned":0,)"
        R"("FFAGamesCompleted":0,"TeamGamesCompleted":0,"FKGamesCompleted":0,"GamesPlayedTotalAmount":10})",
        R"([playerLevelUp] {"level":6,"CoinBalance":50,"GemBalance":900,"HighestTierTankOwned":3,)"
        R"("GamesPlayedSincePreviousLevel":10})",
        R"(Revive {"Tank_name":"APUS","Current_rank":0,"Cumulated_gameplay":"0","Gems_spend":2})",
        R"(Gems_spent {"Gems_spend":2,"Item_ID_breakdown":"Revive"})",
        R"(Gems_earned {"Gems_earned":3,"Item_ID_breakdown":"Game loot"})",
        R"(Gems_earned {"Gems_earned":5,"Item_ID_breakdown":"Rank up"})",
        R"(Gems_earned {"Gems_earned":4,"Item_ID_breakdown":"Level up"})",
        R"(Cash_earned {"Cash_earned":20,"Item_ID_breakdown":"Game loot"})",
        R"(Cash_earned {"Cash_earned":80,"Item_ID_breakdown":"End of game reward"})", "10_matches_played",
        R"([battleResult] {"level":6,"map_name":"harbour","decal_name":"","pattern_name":"","Score_Earned":150,)"
        R"("Gems_Loot":3,"Cashes_Loot":20,"Killed":2,"Dead":1})"}},
  });
  EXPECT_EQ(currentBattleCount(), 10u);
  // The same message also brings the account's own total up to date.
  EXPECT_EQ(player().total_war_count, 10u);

  AnalyticsIOS::state().currentBattleMapId = 99;  // of which the table knows nothing
  // No rank or level rises here and 11 battles are no mark, so only four events remain. The fund
  // of 5 was picked up entirely, which leaves 5 - 5 = 0 and no line for a reward.
  const auto second =
      hear("GameResult_200", R"({"total_battle_count": 11, "fund": 5, "pick_fund": 5, "rank_level_old": 3,
    "rank_level_new": 3, "level_up_money": 0})");
  // Ends the test if the number is off, because the checks below index into the list.
  ASSERT_EQ(second.size(), 4u);
  // A map without a row leaves Map_name out, so Battle_Type is the first parameter.
  EXPECT_TRUE(second[0].starts_with(R"(Game_Debrief {"Battle_Type":)")) << second[0];
  EXPECT_EQ(second[2], R"(Cash_earned {"Cash_earned":5,"Item_ID_breakdown":"Game loot"})");

  Lines counts;
  // Only certain totals have an event of their own: 15 and 10000 do, like the 10 above, but 25 and
  // 20000 do not.
  for (const char* battles : {"15", "25", "10000", "20000"}) {
    for (const auto& event : hear("GameResult_200", std::string(R"({"total_battle_count": )") + battles + "}")) {
      if (event.ends_with("_matches_played")) counts.push_back(event);
    }
  }
  EXPECT_THAT(counts, ElementsAre("15_matches_played", "10000_matches_played"));
}

TEST_F(Analytics, FollowTheTutorial) {
  struct Row {
    const char* step;
    std::string begin, end;
  };
  // UPGRADE_BUY is told as the first round, just as WELCOME is. The second round differs in its
  // ending too, which is "Ended" and not "Complete".
  for (const Row& row : {Row{GAMESTEP::WELCOME, "First Round Start", "First Round Complete"},
                         Row{GAMESTEP::BATTLE, "Second Round Start", "Second Round Ended"},
                         Row{GAMESTEP::UPGRADE_BUY, "First Round Start", "First Round Complete"}}) {
    GameStepManager::instance().currentRookieStepName(row.step);
    sent();
    // In the tutorial the event names its milestone and has tag 1; the battle test above, with the
    // tutorial finished, expects tag 0 and no milestone.
    EXPECT_THAT(hear("BC_Battlefield_JoinWar_Succeed", "{}"),
                ElementsAre(R"([battleBegin] {"milestone":")" + row.begin + R"(","tag":1})"));
    // Compares the first line only, so battleEnd has to come before anything else the result
    // causes.
    EXPECT_EQ(hear("GameResult_200", R"({"killed": 1})").front(),
              R"([battleEnd] {"milestone":")" + row.end + R"(","killed":1})");
  }
}

TEST_F(Analytics, TellOfAPlayersProgress) {
  // The code "de" is looked up as NATIONALITY_DE. For "xx" there is no row, and Country goes out
  // with an empty object.
  table("string_en", R"([{"keyword": "NATIONALITY_DE", "en": "Germany"}])");
  // The 600 seconds online and the 5 minutes before the first UserInfo_Change add up to a gameplay
  // of "15", in minutes here and not in hours as for a purchase.
  attributes(R"({"role_id": 7, "rank_level": 2, "level": 5, "money": 100, "fund": 1000, "online_time": 600})");
  // Begins with a space because it is appended to bare event names, the way the Recorder joins
  // name and parameters.
  const std::string rank = R"( {"Current_rank":2})";
  // The sign-in event is named after the day count less one: 5 gives Combo_Daily_4, and 6 gives
  // Combo_Daily_n with 5 days, while 0 and 1 both give the first. In the last sign-in the 300 of
  // type 2 reach rank 4 in role_rank_map, and the 55 of type 4 pass the 50 needed for level 6 in
  // role_level_map. The tutorial's start and Newbie_Guide are told once, though their messages
  // come twice.
  follow({
      {"Login_Succeed", "{}", {}},
      {"HasOffer_Has_UserExsit_S2c", R"({"has_userExsit": 1})", {R"([hasUserExsit] {"has_userExsit":1})"}},
      {"Update_New_Status", R"({"new_status": "NEW_GAMESTEP_WELCOME"})", {"Tutorial_GAMESTEP_FIRST_START"}},
      {"Update_New_Status", R"({"new_status": "NEW_GAMESTEP_WELCOME"})", {}},
      {"Update_New_Status", R"({"new_status": "NEW_GAMESTEP_FINISHED"})", {"Tutorial_NEW_GAMESTEP_FINISHED"}},
      {"UserInfo_Change",
       R"({"nationality": "de"})",
       {R"(Newbie_Guide {"Cumulated_gameplay":"15"})", R"(Country {"Cumulated_gameplay":"15","Country":"Germany"})"},
       5},
      {"UserInfo_Change", R"({"nationality": "xx"})", {"Country {}"}},
      {"Army_Create_Succeed", "{}", {"Legion_Created" + rank}},
      {"Army_Join_Succeed", "{}", {"Legion_Joined" + rank}},
      {"IOS_Appraise",
       R"({"bonus_money": 5})",
       {"Goto_Rate" + rank, "Push_note_app_starts",
        R"(Gems_earned {"Gems_earned":5,"Item_ID_breakdown":"Goto rate app starts"})"}},
      {"MonthSignIn_Succeed_200", R"({"current_day_count": 0})", {"Combo_Daily_First" + rank}},
      {"MonthSignIn_Succeed_200", R"({"current_day_count": 5})", {"Combo_Daily_4" + rank}},
      {"MonthSignIn_Succeed_200",
       R"({"current_day_count": 6})",
       {R"(Combo_Daily_n {"Current_rank":2,"Combo_Days":5})"}},
      // Both rise: the rank counts, and the last one is told.
      {"MonthSignIn_Succeed_200",
       R"({"current_day_count": 1, "resources_change_list": [{"type": 2, "cur_number": 300},
           {"type": 4, "cur_number": 55}]})",
       {R"([playerLevelUp] {"level":6,"CoinBalance":100,"GemBalance":1000,"HighestTierTankOwned":0,)"
        R"("GamesPlayedSincePreviousLevel":0})",
        R"(Combo_Daily_First {"Current_rank":4})"}},
      // It only says what could still be had.
      {"Facebook_Bonus", R"({"bonus_money": 5, "bonus_like_money": 5, "bonus_energy": 5})", {}},
  });
}

TEST_F(Analytics, SayHowLongSomethingTook) {
  // whole is the mark without a unit. The fields s, m, h and d hold the entire span in that one
  // unit, and otherSeconds holds what is left over after full minutes.
  struct Row {
    uint32_t seconds;
    const char *whole, *s, *m, *h, *d, *otherSeconds;
  };
  // The rows sit on both sides of the unit limits, and fractions are cut: 3599 seconds are 59
  // minutes and 0 hours. For 200000 seconds, 2 days take 172800, 7 hours 25200 and 33 minutes
  // 1980, which leaves 20; in single units that is 3333 minutes, 55 hours or 2 days.
  for (const Row& row :
       {Row{0, "0s", "0", "0", "0", "0", "0"}, Row{45, "45s", "45", "0", "0", "0", "45"},
        Row{60, "1m 0s", "60", "1", "0", "0", "0"}, Row{3599, "59m 59s", "3599", "59", "0", "0", "59"},
        Row{3600, "1h 0m 0s", "3600", "60", "1", "0", "0"}, Row{86400, "1d 0h 0m 0s", "86400", "1440", "24", "1", "0"},
        Row{200000, "2d 7h 33m 20s", "200000", "3333", "55", "2", "20"}}) {
    EXPECT_EQ(getTimeMarkBySeconds(row.seconds), row.whole);
    EXPECT_EQ(getTimeMarkBySeconds(row.seconds, "s"), row.s);
    EXPECT_EQ(getTimeMarkBySeconds(row.seconds, "m"), row.m);
    EXPECT_EQ(getTimeMarkBySeconds(row.seconds, "h"), row.h);
    EXPECT_EQ(getTimeMarkBySeconds(row.seconds, "d"), row.d);
    EXPECT_EQ(getTimeMarkBySecondsEx(row.seconds, "s"), row.otherSeconds);
    // With "d" this form spells out all units like the plain call, except that no time at all is
    // "0" and not "0s".
    EXPECT_EQ(getTimeMarkBySecondsEx(row.seconds, "d"), row.seconds == 0 ? "0" : row.whole);
  }
  // A unit that is none of the four still gives "0" for no time.
  EXPECT_EQ(getTimeMarkBySeconds(0, "x"), "0");
  // The argument is in milliseconds and falls on noon UTC, so the date stays the same in time
  // zones less than twelve hours away.
  EXPECT_EQ(getTime(1'709'640'000'000), "20240305");
}

TEST_F(Analytics, TellOfTapsAndWaits) {
  const auto heardNow = [this] { return std::exchange(heard, {}); };
  // An end without a beginning has no duration to tell, so neither call leaves a line.
  AnalyticsIOS::onLoadingComplete();
  AnalyticsIOS::logEvent_Burstly_LeaveOfferWall();
  EXPECT_THAT(heardNow(), IsEmpty());
  AnalyticsIOS::onLoadingStart();
  AnalyticsIOS::logEvent_Burstly_EnterOfferWall();
  // Just short of a minute, to show that 59.9 seconds are cut to "59" and not rounded up.
  world.clock.advance(59'900);
  AnalyticsIOS::onLoadingComplete();
  AnalyticsIOS::logEvent_Burstly_LeaveOfferWall();
  // The first leave used up the start time, so leaving again adds no second line.
  AnalyticsIOS::logEvent_Burstly_LeaveOfferWall();
  EXPECT_THAT(heardNow(), ElementsAre("Burstly_show_Offerwall", R"(Load_time {"Event_duration":"59"})",
                                      R"(Burstly_hide_Offerwall {"duration":"59"})"));

  // Without an exchange rate in the settings the event carries the diamonds alone.
  settings("{}");
  AnalyticsIOS::logEvent_Burstly_EarnDiamonds(50, 70);
  // At 400 diamonds to the dollar, 50 are worth 50 / 400 = 0.125, which is written as "0.13".
  settings(R"({"Burstly": {"ExchangeRate": 400}})");
  AnalyticsIOS::logEvent_Burstly_EarnDiamonds(50, 70);
  EXPECT_THAT(heardNow(), ElementsAre(R"(Burstly_earn_rewards {"earned_diamonds":50,"total_diamonds":70})",
                                      R"(Burstly_earn_rewards {"earned_diamonds":50,"total_diamonds":70,)"
                                      R"("exchange_rate":"400.00","USD":"0.13"})"));

  // Only a count of exactly 0 is told as "YES"; the negative one is "NO", like the 2.
  for (const int pictures : {0, 2, -1}) AnalyticsIOS::logClickActivityClose(pictures);
  EXPECT_THAT(heardNow(), ElementsAre(R"(UI_Click_Activity {"UserID":7,"ImageAllShow":"YES"})",
                                      R"(UI_Click_Activity {"UserID":7,"ImageAllShow":"NO"})",
                                      R"(UI_Click_Activity {"UserID":7,"ImageAllShow":"NO"})"));
  // After this, logging is still allowed but reaches no service.
  AnalyticsIOS::terminate();
  AnalyticsIOS::logClickMainMenuStats();
  EXPECT_THAT(heardNow(), IsEmpty());
}

// Without a service there is nothing to tell, and nothing is kept for later.
TEST_F(Analytics, OnlyCountBattlesOnADesktop) {
  // These take the Recorder's place, and become was not called, so there is no device extension
  // for them to find.
  use(makeFlurry(), makeFuseboxx(), makeTalkingData(), makeMobileAppTracker());
  AnalyticsIOS::init();
  AnalyticsIOS::start("7", "Ada", 2);
  follow({{"Login_Succeed", "{}", {}},
          {"GameResult_200", R"({"total_battle_count": 12, "rank_level_new": 3})", {}},
          {"UserInfo_Change", R"({"nationality": "de"})", {}}});
  // The battle total belongs to the account and is kept without any service, while the Relay's own
  // rank stays at 0 although the result says 3.
  EXPECT_EQ(player().total_war_count, 12u);
  EXPECT_EQ(Relay::instance().currentRankLevel, 0u);
  EXPECT_EQ(LocalData::loadString("first_start.dt"), "");
  // The question whether the player already exists is not sent either; it goes out when the
  // tracker is there, as its own test shows.
  EXPECT_THAT(sent(), IsEmpty());
}

// ---- The services

TEST_F(Analytics, EachEditionHasItsServices) {
  struct Row {
    uint32_t bits;
    size_t count;
  };
  // Each set bit adds one service: 9 is 8 + 1 and gives two, 11 is 8 + 2 + 1 and gives three.
  for (const Row& row : {Row{0, 0}, Row{1, 1}, Row{4, 1}, Row{9, 2}, Row{11, 3}}) {
    EXPECT_EQ(makeImplementors(row.bits).size(), row.count) << row.bits;
  }
  Lines first;
  // The order counts: both hear the logged events, but handleEvent reaches only the one given
  // last.
  use(std::make_unique<Recorder>(first), std::make_unique<Recorder>(heard));
  EXPECT_THAT(hear("Army_Join_Succeed", "{}"), ElementsAre(R"(Legion_Joined {"Current_rank":0})"));
  EXPECT_EQ(hear("BC_Battlefield_JoinWar_Succeed", "{}").size(), 1u);
  EXPECT_THAT(first, ElementsAre(R"(Legion_Joined {"Current_rank":0})"));  // not what the last one alone hears
}

// Another telephone each time.
struct Edition : Analytics {
  // Made by hand in a loop, so each row gets a new world. Nobody calls SetUp on such an object, so
  // all preparation has to happen in the constructors.
  Edition(const std::string& device, const std::string& bundle) {
    become(device);
    configuration().device.hasGameServices = !bundle.empty();
    configuration().device.bundleID = bundle;
    // Without a bundle the device has no game services, so no extension for them is registered.
    if (bundle.empty()) return;
    const auto games = serveGames(device == "ios" ? "com.example.GameCenter" : "com.zarn.AirGooglePlayGamesService");
    // Overrides the name that serveGames put in, so that the service and the device settings agree
    // on the bundle.
    games->answers["getAppName"] = bundle;
  }
  // testing::Test leaves this pure virtual, and without a body an Edition could not be created.
  void TestBody() override {}
};

TEST(AnalyticsEditions, FlurryHasAKeyForEach) {
  struct Row {
    const char *device, *service, *bundle, *key;
  };
  for (const Row& row : {Row{"ios", "com.example.Flurry", "", "QJ7TWPLA2NZV8RBX4KEU"},
                         Row{"ios", "com.example.Flurry", "com.karvo.tanks.kr", "HM5YXC9DQT2LWPJR6VBN"},
                         Row{"android-arm", "com.example.AndroidFlurry", "", "QJ7TWPLA2NZV8RBX4KEU"},
                         Row{"android-arm", "com.example.AndroidFlurry", "com.karvo.tanks", "ZR4KBW7TJN3QHXFM8LDC"}}) {
    // A new fixture for each row keeps the device, the extensions and the Relay of one row out of
    // the next.
    Edition edition(row.device, row.bundle);
    const auto flurry = edition.serve(row.service);
    edition.use(makeFlurry());
    AnalyticsIOS::init();
    // Both setters are called on either device and with the same key, so the expected argument
    // list is built once.
    const std::string key = std::string(R"(APIKey[")") + row.key + R"("])";
    EXPECT_THAT(flurry->take(),
                ElementsAre("setIOS" + key, "setAndroid" + key,
                            R"(setAppVersion[")" + configuration().clientVersion + R"("])", "startSession[]"));
    // Logged between init and terminate, so it has to appear before the session is stopped.
    AnalyticsIOS::logEvent_CashEarned(5, "x");
    AnalyticsIOS::terminate();
    EXPECT_THAT(flurry->take(),
                ElementsAre(R"(logEvent["Cash_earned",{"Cash_earned":5,"Item_ID_breakdown":"x"}])", "stopSession[]"));
  }
}

TEST_F(Analytics, TalkingDataKeepsAnAccount) {
  become("android-arm");
  // Decides the second argument that start is expected to get below.
  configuration().PACKAGE_PLATFORM = 3;
  const std::string prefix = "com.example.TalkingData";
  auto session = serve(prefix);
  for (const char* part : {"Event", "Account", "Item", "Missions"}) serve(prefix + part);
  // Served a second time to keep a handle. The later registration is the one that gets the calls,
  // as the checks on account and item show.
  auto account = serve(prefix + "Account");
  auto item = serve(prefix + "Item");
  auto currency = serve(prefix + "VirtualCurrency");
  use(makeTalkingData());
  AnalyticsIOS::init();
  AnalyticsIOS::start("7", "Ada", 2);
  EXPECT_THAT(session->take(), IsEmpty());  // one of its parts is missing
  // Completes the set of parts. The earlier init had given up, so it has to be called again.
  serve("com.example.AndroidTalkingDataAccountType");
  AnalyticsIOS::init();
  // Between init and start the service still drops events.
  AnalyticsIOS::logEvent_QuitBattle();
  EXPECT_THAT(session->take(), IsEmpty());
  AnalyticsIOS::start("7", "Ada", 2);
  EXPECT_THAT(session->take(), ElementsAre(R"(start["B83E1F6C0D27A945E61C3B08F7D2A594","PF_XIAOMI"])"));
  EXPECT_THAT(account->take(), ElementsAre(R"(setAccount["7"])", R"(setAccountName["Ada"])",
                                           R"(setAccountType["REGISTERED"])", "setLevel[2]"));
  // Diamonds take two ways: those earned are a reward of the currency, those spent are the
  // purchase of one item at that price.
  AnalyticsIOS::logEvent_GemsEarned(5, "Game loot");
  AnalyticsIOS::logEvent_GemsSpent(6, "Revive");
  AnalyticsIOS::logEvent_QuitBattle();
  // Only the description is passed on; the name does not appear in the expected event.
  AnalyticsIOS::logError_Crash("name", "what happened");
  AnalyticsIOS::stop();
  // Comes after stop and is dropped, so Quit_Game is expected once and deactivate is the last
  // call.
  AnalyticsIOS::logEvent_QuitBattle();
  EXPECT_THAT(currency->take(), ElementsAre(R"(reward[5,"Game loot"])"));
  EXPECT_THAT(item->take(), ElementsAre(R"(purchase["Revive",1,6])"));
  EXPECT_THAT(session->take(), ElementsAre(R"(customEvent["Quit_Game",{"Current_rank":"0"}])",
                                           R"(customEvent["Crash",{"desc":"what happened"}])", "deactivate[]"));
}

TEST_F(Analytics, TheTrackerMeasuresNewPlayers) {
  become("android-arm");
  serveGames();
  auto tracker = serve("com.example.MobileAppTracker");
  auto ids = serve("com.example.AndroidAdvertisingID");
  // Has to be answered before init, which is when the tracker looks at its extensions.
  ids->answers["isSupported"] = true;
  use(makeMobileAppTracker());
  AnalyticsIOS::init();
  EXPECT_THAT(tracker->take(), ElementsAre(R"(initialise["417","7c1d0be39a5f4e2806db7a19c4f3e85b"])",
                                           R"(setPackageName["com.karvo.tanks"])", "checkForDeferredDeeplink[750]"));
  // Text that is not JSON is passed over, and the first usable identifier is kept: once the gaid
  // has come, the androidId is ignored.
  ids->signalStatus.execute("", "no JSON");
  ids->signalStatus.execute("", R"({"gaid": "A1", "isLAT": true})");
  ids->signalStatus.execute("", R"({"androidId": "B2"})");
  EXPECT_THAT(tracker->take(), ElementsAre(R"(setGoogleAdvertisingID["A1",true])"));
  // Starting over lets an identifier be accepted again. This init repeats its own calls, which is
  // why only the last call is compared.
  AnalyticsIOS::init();
  ids->signalStatus.execute("", R"({"androidId": "B2"})");
  EXPECT_EQ(tracker->take().back(), R"(setAndroidID["B2"])");

  // Before start the end of the tutorial is not measured, so the same message has to come again
  // further down.
  hear("Update_New_Status", R"({"new_status": "NEW_GAMESTEP_FINISHED"})");
  EXPECT_THAT(tracker->take(), IsEmpty());
  AnalyticsIOS::start("7", "Ada", 2);
  EXPECT_THAT(sent(), ElementsAre(R"(HasOffer_Get_UserExsit {"role_id":0})"));
  // Both answers lead to a measured session, but only the 1 marks the player as an existing one
  // first.
  hear("HasOffer_Has_UserExsit_S2c", R"({"has_userExsit": 1})");
  hear("HasOffer_Has_UserExsit_S2c", R"({"has_userExsit": 0})");
  EXPECT_THAT(tracker->take(), ElementsAre("setExistingUser[true]", "measureSession[]", "measureSession[]"));
  // This step alone causes no call; of the tutorial only its end is measured.
  hear("Update_New_Status", R"({"new_status": "NEW_GAMESTEP_NAME"})");
  hear("Update_New_Status", R"({"new_status": "NEW_GAMESTEP_FINISHED"})");
  hear("GameResult_200", R"({"rank_level_old": 2, "rank_level_new": 3})");
  // Each action is preceded by both user ids, the account's 7 and the G1 that serveGames answers
  // with. The new rank 3 is set as the event's level before the action is sent.
  EXPECT_THAT(tracker->take(),
              ElementsAre(R"(setUserID["7"])", R"(setGoogleUserID["G1"])", R"(measureAction["tutorial_complete"])",
                          R"(setUserID["7"])", R"(setGoogleUserID["G1"])", "setEventLevel[3]",
                          R"(measureAction["level_achieved"])"));
}

class Fuseboxx : public Analytics {
 public:
  Fuseboxx() {
    become("ios");
    service = serve("com.example.Fuseboxx");
    // The figures 30, 40 and 50 differ, so that days, battles and sessions cannot be mixed up
    // unnoticed in the expected events.
    attributes(R"({"role_id": 7, "level": 5, "rank_level": 2, "money": 100, "fund": 1000, "exist_day": 30,
      "total_war_count": 40, "login_times": 50, "tanks": [{"model_id": 1, "model_name": "APUS", "is_default": 1}]})");
    use(makeFuseboxx());
    AnalyticsIOS::init();
    // Set by hand on the Relay that use has just made; the refill and the battle's start report
    // this name.
    Relay::instance().currentTankName = "APUS";
    // Drops what init caused, so that registered sees events only.
    service->take();
  }
  // The events without what is the same in each call.
  Lines registered() {
    Lines all;
    // Cuts the closing bracket and the first 14 characters, which are the function's name and the
    // opening bracket. The cut goes by length, so the calls taken here all have to be of that one
    // function.
    for (const auto& call : service->take()) all.push_back(call.substr(0, call.size() - 1).substr(14));
    return all;
  }
  std::shared_ptr<FakeService> service;
};

TEST_F(Fuseboxx, TranslatesWhatTheOthersHear) {
  // The end of a parameter object, without an opening brace, because the amount paid comes before
  // it. The next constant is a whole object.
  const std::string bought = R"("Days Since Install":30,"Total Battles Played":40})";
  const std::string visited = R"({"Days Since Install":30,"Total Battles Played":40,"Total Sessions":50})";
  const auto first = [](const std::string& milestone) {
    return R"("First Session",{"Milestone":")" + milestone + R"("},{})";
  };
  struct Row {
    const char *event, *parameters;
    Lines registered;
  };
  // The delimiter _( is needed where the text itself holds a bracket followed by a quote, as after
  // "(Cash)". A purchase paid in both currencies gives one event for each, here after the
  // milestone of the first session. Tank_WOLF with only diamonds gives none, but with cash and an
  // upgrade field it is the purchase of a component. The daily reward number is the days plus one:
  // Combo_Daily_4 gives 5, and 6 days give 7.
  const Row rows[] = {
      {"Legion_Joined", "{}", {}},
      {"Gems_spent", R"({"Gems_spend": 5})", {}},
      {"Tank_Ridiv_purchase",
       R"({"Tank_name": "Ridiv", "Cash_spend": 9, "Gems_spend": 5})",
       {first("Ridiv Purchased"), R"_("Buy Tank (Cash)",{"Tank name":"Ridiv"},{"Cash Transaction Amount":9,)_" + bought,
        R"_("Buy Tank (Diamond)",{"Tank name":"Ridiv"},{"Diamond Transaction Amount":5,)_" + bought}},
      {"Tank_WOLF", R"({"Tank_name": "WOLF", "Gems_spend": 5})", {}},
      {"FullCharge",
       R"({"Gems_spend": 5})",
       {R"_("Refill Lives",{"Tank Name (Best Tank)":"APUS"},{"Diamond Amount":5})_"}},
      {"Tank_WOLF",
       R"({"Tank_name": "WOLF", "Cash_spend": 9, "Turret_upgrade": "L2"})",
       {R"_("Buy Upgrade Component (Cash)",{"Tank name":"WOLF"},{"Cash Transaction Amount":9})_"}},
      {"Deliver_Now",
       R"({"Tank_name": "WOLF", "Gems_spend": 5})",
       {R"_("Deliver Upgrade Component (Diamond)",{"Tank name":"WOLF"},{"Diamond Transaction Amount":5})_"}},
      {"Combo_Daily_First", "{}", {R"("Collect Daily Bonus",{"Daily Reward Number":1},)" + visited}},
      {"Combo_Daily_4", "{}", {R"("Collect Daily Bonus",{"Daily Reward Number":5},)" + visited}},
      {"Combo_Daily_n", R"({"Combo_Days": 6})", {R"("Collect Daily Bonus",{"Daily Reward Number":7},)" + visited}},
      {"Tutorial_GAMESTEP_FIRST_START", "{}", {first("Session Start"), first("Privacy Policy")}},
      {"Tutorial_NEW_GAMESTEP_NAME", "{}", {first("Name Created")}},
      {"Tutorial_NEW_GAMESTEP_BUYTANK", "{}", {first("Darire Purchased")}},
      {"Tutorial_NEW_GAMESTEP_UPGRADE_ENTER", "{}", {first("Upgrade Purchased")}},
      {"Tutorial_NEW_GAMESTEP_UPGRADE_DELIVER", "{}", {first("Upgrade Accelerated")}},
      {"Tutorial_NEW_GAMESTEP_FIRSTBATTLE", "{}", {}},
      {"Decal",
       R"({"Decal_name": "SKULL", "Gems_spend": 5})",
       {R"_("Buy Decal (Diamond)",{"Decal name":"SKULL"},{"Diamond Transaction Amount":5})_"}},
      {"Pattern",
       R"({"Pattern_name": "SAND", "Gems_spend": 5})",
       {R"_("Buy Pattern (Diamond)",{"Pattern name":"SAND"},{"Diamond Transaction Amount":5})_"}},
      {"Revive",
       R"({"Tank_name": "WOLF", "Gems_spend": 5})",
       {R"("Revive Tank",{"Tank name":"WOLF"},{"Diamond Amount":5})"}},
  };
  for (const Row& row : rows) {
    // Hands over the event by name, so a row needs no server message that would cause it.
    AnalyticsIOS::onLogEvent(row.event, *parseJson(row.parameters));
    EXPECT_THAT(registered(), ElementsAreArray(row.registered)) << row.event << row.parameters;
  }
  AnalyticsIOS::buyMedal("7 Day", 30);
  AnalyticsIOS::connectToFacebook();
  // substr(1) removes the opening brace, since the diamonds paid come first in the same object.
  EXPECT_THAT(registered(), ElementsAre(R"("Buy Medals",{"Medal Pack":"7 Day"},{"Diamond Transaction Amount":30,)" +
                                            visited.substr(1),
                                        R"("Connect to Facebook",{"Player Level":5},)" + visited));
}

TEST_F(Fuseboxx, FollowsBattlesAndLevelsAsTheLastService) {
  EXPECT_THAT(hear("BC_Battlefield_JoinWar_Succeed", "{}"), IsEmpty());
  // battleBegin is told to the last service only, and Fuseboxx is the only one here. Its third
  // argument is null because this event has no figures.
  EXPECT_THAT(registered(), ElementsAre(R"("Battle Start",{"Tank Used":"APUS"},null)"));
  const std::string result = R"({"total_battle_count": 41, "killed": 2, "dead": 1, "exploit": 9, "pick_fund": 3,
                                 "pick_money": 4})";
  // The same result is sent with two battle types: type 1 registers nothing, type 2 gives the
  // event for the battle's end.
  AnalyticsIOS::state().currentBattleTypeUint = 1;
  hear("GameResult_200", result);
  EXPECT_THAT(registered(), IsEmpty());
  AnalyticsIOS::state().currentBattleTypeUint = 2;
  hear("GameResult_200", result);
  EXPECT_THAT(registered(),
              ElementsAre(R"("PvP Battle Finish ",{"Player Level":5},{"Experienced Gained":9,"Kills in battle":2,)"
                          R"("Deaths in battle":1,"Cash Earned":3,"Diamonds Earned":4})"));

  // The totals are unknown the first time. The server is asked for them, and the event comes again.
  AnalyticsIOS::state().currentBattleTypeUint = 1;
  // Empties the outbox, so that the request found below was caused by the level-up.
  sent();
  hear("GameResult_200", R"({"total_battle_count": 42, "role_level_old": 5, "role_level_new": 6, "current_money": 100,
    "current_fund": 1000})");
  // The figures that are known at once. The battles are the result's 42 and no longer the record's
  // 40, while sessions and days still come from the record.
  const std::string known = R"("Current Cash Balance":1000,"Current Diamond Balance":100,)"
                            R"("Total Amount of  Sessions Played":50,"Days Since Install":30,)"
                            R"("Total Battles Played":42})";
  EXPECT_THAT(registered(), ElementsAre(R"("Player Level Up",{"Player Level":5},{)" + known));
  // Only asks that the request is among the messages, since others may go out with it.
  EXPECT_THAT(sent(), testing::Contains("Get_Income_And_Expenses {}"));
  // The -1 comes out as 4294967295, because the totals are handled as unsigned 32-bit numbers.
  hear("Income_And_Expenses", R"({"income_diamond": 1, "expenses_diamond": 2, "income_fund": 3, "expenses_fund": -1})");
  EXPECT_THAT(registered(),
              ElementsAre(R"("Player Level Up",{"Player Level":5},{"Total Diamonds Spent":2,"Total Diamonds Earned":1,)"
                          R"("Total Cash Spent":4294967295,"Total Cash Earned":3,)" +
                          known));
}

TEST(AnalyticsEditions, FuseboxxKnowsEachByAnId) {
  struct Row {
    const char *device, *bundle, *id;
  };
  // The id depends on device and bundle together, and on android-arm a bundle unlike the other two
  // has an id of its own.
  for (const Row& row : {Row{"ios", "", "5d2e8b71-0c4f-4a93-8e6d-2b7f19c4a0e6"},
                         Row{"ios", "com.KARVO.tanks", "c03a7f95-6e1b-4d28-9a47-e58c2d1b6f30"},
                         Row{"ios", "com.brevano.tanks", "2f8c4e60-b9d3-4715-8c2a-7d06e3f9b14a"},
                         Row{"android-arm", "com.karvo.tanks", "9b1e5a3c-47f2-4c86-a0d9-3e7b2f58c16d"},
                         Row{"android-arm", "com.brevano.tanks", "e6d40b82-3a9f-4e15-b7c3-0f2a9d6e58b1"},
                         Row{"android-arm", "org.other", "71c5f0d9-8e2b-4a63-9f1d-c4b8e07a2d5"}}) {
    Edition edition(row.device, row.bundle);
    const auto service = edition.serve("com.example.Fuseboxx");
    edition.use(makeFuseboxx());
    AnalyticsIOS::init();
    // The id is the only argument, and no other call may come from init.
    EXPECT_THAT(service->take(), ElementsAre(std::string(R"(startSession[")") + row.id + R"("])"));
  }
}

}  // namespace
}  // namespace karvo::analytics
