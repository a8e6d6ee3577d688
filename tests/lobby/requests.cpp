/*
 * Drives GameDataManager through whole exchanges: requestData() asks, sent() shows what went out,
 * reply() or push() plays the server, and takeLog() shows which callbacks ran. A request may be
 * served at once from what is held, join one of its kind that is under way, wait behind another of
 * its family, or go out directly. An answer updates shared singletons such as Battles, Energy and
 * Sales, runs the callbacks and lets a waiting request go. Since sent() and takeLog() empty what
 * they return, each check sees what is new since the last one.
 */
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "tests/lobby/Lobby.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using D = GameDataManager;

using Requests = Lobby;

TEST_F(Requests, EachStandsInATheme) {
  for (int kind = 0; kind < D::KIND_COUNT; ++kind) {
    // The row found for a kind must carry that same kind, so a row that is missing or out of place
    // shows up here by name.
    EXPECT_EQ(requestRow(D::Kind(kind)).kind, kind) << D::nameOf(D::Kind(kind));
  }
}

TEST_F(Requests, RequestsOfOneKindShareOneMessageAndOneReply) {
  enterLobby();
  // The first call sends the message; the other two just add their callbacks to it, and these run
  // in the order of asking.
  for (const char* who : {"a", "b", "c"}) D::requestData(D::TANK_BUY_TYPE, true, note(who), note("never"), {2});
  EXPECT_THAT(sent(), ElementsAre(R"(Tank_Buy {"model_id":2,"keyword":""})"));

  reply<XMO_Tank_Buy_Succeed>(R"({"model_id": 2, "money_current": 100, "fund_current": 400, "role_message_id": 3})");
  EXPECT_THAT(takeLog(), ElementsAre("a Tank_Buy_Succeed", "b Tank_Buy_Succeed", "c Tank_Buy_Succeed"));
  EXPECT_EQ(player().tanks.size(), 2u) << "no screen is needed for it";
  EXPECT_EQ(player().fund, 400u);
}

TEST_F(Requests, WhatIsHeldAlreadyNeedsNoRequest) {
  enterLobby();
  // With false as the second argument, data already held is good enough, so the callback runs
  // inside the call. With true a new message goes out regardless.
  D::requestData(D::TOP_LIST, false, note("held"));
  EXPECT_THAT(takeLog(), ElementsAre("held"));
  D::requestData(D::TOP_LIST, true, note("new"), {}, {true, 1, 0, 1, 0, 0});
  // While a fresh list is under way, even a caller content with held data waits for it, so that
  // both get the same new one.
  D::requestData(D::TOP_LIST, false, note("joined"));
  EXPECT_THAT(takeLog(), IsEmpty());
  EXPECT_EQ(sent().size(), 1u);
  reply<XMO_Toplist_List>(R"({"season_end_time": "2030-01-01 00:00:00"})");
  EXPECT_THAT(takeLog(), ElementsAre("new", "joined"));
  EXPECT_EQ(Rankings::instance().season_end_time, "2030-01-01 00:00:00");
}

TEST_F(Requests, ACallbackThatAsksAgainIsServedByTheSameReply) {
  enterLobby();
  // The inner request is made while the callbacks of the reply are being run, so the list grows
  // during the walk through it. The newcomer is served in the same walk; its parameter 2 is never
  // sent, and the kind must not stay marked as in flight afterwards.
  D::requestData(D::TANK_USE_TYPE, true,
                 [&](const op::Reply&) { D::requestData(D::TANK_USE_TYPE, true, note("again"), {}, {2}); }, {}, {1});
  sent();
  reply<XMO_Tank_SetDefault_Succeed>();
  EXPECT_THAT(takeLog(), ElementsAre("again"));
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_FALSE(D::instance().isInFlight(D::TANK_USE_TYPE));
}

// Operations take the first reply of their class, so two kinds of one class go one after the other.
TEST_F(Requests, KindsOfOneFamilyWaitForEachOther) {
  enterLobby();
  D::requestData(D::ENERGY_BUY_TYPE, true, note("bought"), {}, {12});
  D::requestData(D::ENERGY_REQUEST_TYPE, true, note("price"));
  // The price request is held back, not lost: it goes out as soon as the purchase has its reply.
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Energy_Buy")));
  reply<XMO_Energy_Buy_Succeed>(R"({"energy_current": 12, "energy_max": 12, "money_current": 50})");
  EXPECT_THAT(takeLog(), ElementsAre("bought"));
  EXPECT_EQ(player().energy, 12u);
  // At 12 of 12 energy there is nothing to wait for. Below the maximum the countdown runs, and the
  // 50 of the next reply is stored as a whole minute, 60'000 ms.
  EXPECT_EQ(Energy::instance().energyResumeTime, NO_COUNTDOWN);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Energy_GetPrice")));
  reply<XMO_Energy_Price>(R"({"energy_current": 11, "energy_max": 12, "next_resume_time": 50})");
  EXPECT_THAT(takeLog(), ElementsAre("price"));
  EXPECT_EQ(Energy::instance().energyResumeTime, 60'000);
}

TEST_F(Requests, ALostReplyHoldsItsFamilyForTenSeconds) {
  enterLobby();
  D::requestData(D::TANK_BUY_TYPE, true, note("bought"), {}, {2});
  D::requestData(D::TANK_USE_TYPE, true, note("used"), {}, {1});
  sent();
  world.pass(9'000);
  EXPECT_THAT(sent(), IsEmpty());
  // Eleven seconds in all: the wait is over and the next of the family may go. The first request
  // keeps its callbacks, though, for a reply that is merely late.
  world.pass(2'000);
  EXPECT_THAT(sent(), ElementsAre(StartsWith("Tank_SetDefault")));
  // The late reply is still the first one's, and does not take the place of the second.
  reply<XMO_Tank_Buy_Succeed>(R"({"fund_current": 1})");
  EXPECT_THAT(takeLog(), ElementsAre("bought Tank_Buy_Succeed"));
  reply<XMO_Tank_SetDefault_Succeed>();
  EXPECT_THAT(takeLog(), ElementsAre("used"));
}

// With all that its operation does.
TEST_F(Requests, ALateReplyStillCounts) {
  enterLobby();
  D::requestData(D::BATTLE_JOIN_TYPE, true, note("joined"), {}, {0, 21, 0});
  D::requestData(D::GET_ROOKIE_FUND, true, note("fund"));
  D::requestData(D::GET_ROOKIE_DIAMOND, true, note("diamond"));
  sent();
  world.pass(11'000);
  // Both starter requests are answered by the same class, so the content decides: money belongs to
  // the diamond request, although the fund was asked for first. The fund request stays unanswered.
  reply<XMO_Get_Rookie_Money_Succeed>(R"({"money": 5, "money_current": 105})");
  EXPECT_THAT(takeLog(), ElementsAre("diamond"));
  reply<XMO_Battlefield_BattleServerInfo>(R"({"role_battle_id": 44})");
  EXPECT_THAT(takeLog(), ElementsAre("joined"));
  // Proves that the late reply ran the whole operation, not just the callback.
  EXPECT_EQ(Battles::instance().battleID, 44u);
}

TEST_F(Requests, APushOfTheSameFamilyIsNotTheReply) {
  enterLobby();
  D::requestData(D::ARMY_SEARCH_TYPE, true, note("found"), note("failed"), {"iron"});
  EXPECT_THAT(sent(), ElementsAre(R"(Army_GetList {"search_type":3,"keyword":"iron","count":50})"));
  // News of joining an army may arrive at any time. It is not an answer to the search, so neither
  // callback may run and the search goes on waiting for its list.
  push<XMO_Army_Join_Succeed>(R"({"army_id": 3})");
  EXPECT_THAT(takeLog(), IsEmpty());
  reply<XMO_Army_List>(R"({"armies": [{"army_id": 4}]})");
  EXPECT_THAT(takeLog(), ElementsAre("found"));
  EXPECT_EQ(ClanRecords::instance().search_army_list->armies[0].army_id, 4u);
}

TEST_F(Requests, OneUpgradeEndsTheMarksOfAllFive) {
  enterLobby();
  D::requestData(D::UPGRADE_BUY_TYPE, true, note("track"), note("failed"), {1});
  // Same kind, but another part, so it is not merged with the first and waits its turn. The
  // trailing 2 goes out as the currency, which is 1 when left out.
  D::requestData(D::UPGRADE_BUY_TYPE, true, note("engine"), note("failed"), {2}, 2);
  EXPECT_THAT(sent(), ElementsAre(R"(Upgrade_Buy {"tank_id":0,"type_id":1,"currency":1})"));
  reply<XMO_Upgrade_Buy_Succeed>(R"({"type_id": 1, "fund_current": 900, "money_current": 100})");
  EXPECT_THAT(takeLog(), ElementsAre("track"));
  // The reply to the first upgrade clears the mark of the kind even though the second one is only
  // now going out. isInFlight() therefore does not tell whether a single part is still waiting.
  EXPECT_FALSE(D::instance().isInFlight(D::UPGRADE_BUY_TYPE));
  EXPECT_THAT(sent(), ElementsAre(R"(Upgrade_Buy {"tank_id":0,"type_id":2,"currency":2})"));
  reply<XMO_Upgrade_Buy_Succeed>(R"({"type_id": 2})");
  EXPECT_THAT(takeLog(), ElementsAre("engine"));
}

// Who asked deals with a shortage; every other refusal is a dialog.
TEST_F(Requests, RefusalsReachTheCallerAndThePlayer) {
  struct Case {
    D::Kind kind;
    // Each refusal is a message class of its own, which cannot be chosen at run time. A lambda
    // without captures converts to a plain function pointer, so the rows can hold one per class.
    void (*refuse)(Requests&, const std::string& json);
    const char* key;
    const char* told;
    bool isShown;
  };
#define REFUSE(message) [](Requests& self, const std::string& json) { self.push<message>(json); }
  const Case cases[] = {
      {D::TANK_BUY_TYPE, REFUSE(XMO_Tank_Buy_Failed), "SERVER_ERROR_NOT_ENOUGH_OF_MONEY", "no: ", false},
      {D::TANK_BUY_TYPE, REFUSE(XMO_Tank_Buy_Failed), "SERVER_ERROR_LESS_UPGRADE_THREAD", "no: ", true},
      {D::UPGRADE_BUY_TYPE, REFUSE(XMO_Upgrade_Buy_Failed), "SERVER_ERROR_LESS_UPGRADE_THREAD", "no: ", false},
      {D::PATTERN_BUY_TYPE, REFUSE(XMO_Pattern_Buy_Failed), "SERVER_ERROR_NOT_ENOUGH_OF_MONEY", "no 2: ", false},
      {D::DECAL_BUY_TYPE, REFUSE(XMO_Decal_Buy_Failed), "SERVER_ERROR_X", "no 2: ", true},
      {D::TECH_UPGRADE_TYPE, REFUSE(XMO_Tech_Upgrade_Failed), "SERVER_ERROR_TECH_UPGRADE_CDING", "no: ", false},
      {D::TECH_DELIVER_TYPE, REFUSE(XMO_Tech_Deliver_Failed), "SERVER_ERROR_TECH_UPGRADE_CDING", "no: ", true},
      {D::QUIT_ARMY_TYPE, REFUSE(XMO_Army_Part_Failed), "SERVER_ERROR_X", "no", true},
      {D::TANK_USE_TYPE, REFUSE(XMO_Tank_SetDefault_Failed), "SERVER_ERROR_X", "no", true},
  };
#undef REFUSE
  enterLobby();
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(D::nameOf(c.kind)) + " " + c.key);
    D::requestData(c.kind, true, note("yes"), note("no"), {2, 1});
    c.refuse(*this, fmt::format(R"({{"failed_description": "{}"}})", c.key));
    const std::string told = c.told;
    // A text ending in ": " is completed with the key; the others are compared whole, because
    // those kinds give their caller no key. The 2 in "no 2: " is the model that was asked for.
    EXPECT_THAT(takeLog(), ElementsAre(told.ends_with(": ") ? told + c.key : told));
    // Rows with and without a dialog alternate, so a dialog left over from the row before would be
    // noticed.
    EXPECT_EQ(presenter->answer(), c.isShown ? c.key : "");
    EXPECT_FALSE(D::instance().isInFlight(c.kind));
  }
}

// The console passes on what was typed.
TEST_F(Requests, ForgottenParametersAreRefusedLikeWrongOnes) {
  enterLobby();
  // No parameters at all, so there is no model to name: the refusal reads "no: " instead of "no 2:
  // ", and nothing may be read from the empty list.
  for (auto kind : {D::PATTERN_BUY_TYPE, D::DECAL_BUY_TYPE}) D::requestData(kind, true, {}, note("no"));
  push<XMO_Pattern_Buy_Failed>(R"({"failed_description": "SERVER_ERROR_X"})");
  push<XMO_Decal_Buy_Failed>(R"({"failed_description": "SERVER_ERROR_X"})");
  EXPECT_THAT(takeLog(), ElementsAre("no: SERVER_ERROR_X", "no: SERVER_ERROR_X"));
}

TEST_F(Requests, TheLatestStepIsSubmittedAfterTheReply) {
  // The first step goes out at once. The second waits and is replaced by the third, so "b" is
  // never sent: the server needs the newest status, not each one on the way.
  for (const char* step : {"a", "b", "c"}) D::requestData(D::GAMESTEP_SUBMIT, true, {}, {}, {step});
  EXPECT_THAT(sent(), ElementsAre(R"(Update_New_Status {"new_status":"a"})"));
  reply<XMO_Update_New_Status>();
  EXPECT_THAT(sent(), ElementsAre(R"(Update_New_Status {"new_status":"c"})"));
  reply<XMO_Update_New_Status>();
  EXPECT_THAT(sent(), IsEmpty());
}

TEST_F(Requests, AStepOfflineIsRefusedAtOnce) {
  lobby->closeConnection();
  D::requestData(D::GAMESTEP_SUBMIT, true, {}, note("failed"), {"a"});
  // Without a connection the request is not queued for later; the failure callback has run by the
  // time the call returns.
  EXPECT_THAT(takeLog(), ElementsAre("failed"));
  EXPECT_EQ(presenter->answer(), "Connection has already offline.");
}

TEST_F(Requests, JoiningNeedsAClanToLookAt) {
  enterLobby();
  // With no clan looked at there is no id to send, so the request fails on the spot, under the
  // same kind of key the server would use.
  D::requestData(D::JOIN_ARMY_TYPE, true, {}, note("failed"));
  EXPECT_THAT(takeLog(), ElementsAre("failed"));
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_ARMY_NOT_EXIST");

  D::requestData(D::ARMY_VIEW_TYPE, true, {}, {}, {9, false});
  reply<XMO_Army_Info>(R"({"army_id": 9})");
  // Discards the message of the clan view, so that the next check sees the join alone.
  sent();
  D::requestData(D::JOIN_ARMY_TYPE, true, note("joined"));
  // The id comes from the clan viewed last, as the caller gave none.
  EXPECT_THAT(sent(), ElementsAre(R"(Army_Join {"army_id":9,"request_matter":""})"));
  reply<XMO_Army_Join_WaittingResponse>();
  EXPECT_THAT(takeLog(), ElementsAre("joined Army_Join_WaittingResponse"));
  // A join that waits for approval counts as a success for the caller and also sends the flags on.
  EXPECT_THAT(sent(), ElementsAre(R"(Update_Flags {"flags":1})"));
}

TEST_F(Requests, StarterAmountsAreToldApart) {
  enterLobby();
  D::requestData(D::GET_ROOKIE_FUND, true, note("fund"));
  D::requestData(D::GET_ROOKIE_DIAMOND, true, note("diamond"));
  // Unlike the energy kinds, these two do not wait for each other. Both are under way when the
  // first reply comes, so the fields of the reply have to tell which one it answers and which mark
  // to set.
  EXPECT_EQ(sent().size(), 2u);
  reply<XMO_Get_Rookie_Money_Succeed>(R"({"fund": 500, "fund_current": 1500})");
  EXPECT_THAT(takeLog(), ElementsAre("fund"));
  EXPECT_EQ(player().has_rookie_fund, 1);
  EXPECT_EQ(player().has_rookie_money, 0);
  reply<XMO_Get_Rookie_Money_Succeed>(R"({"money": 5, "money_current": 105})");
  EXPECT_THAT(takeLog(), ElementsAre("diamond"));
  EXPECT_EQ(player().money, 105u);
}

// Fresh look times are asked for once between two starts, and applied.
TEST_F(Requests, LookTimesStayUnderWay) {
  enterLobby();
  D::requestData(D::GET_GOLD_AND_SILVER_TIME_TYPE, true);
  EXPECT_EQ(sent().size(), 1u);
  settings(R"({"season_time": 1, "gold_multiple": 2})");
  reply<XMO_Gold_And_Silver_Time>(R"({"gold_end_time": 60})");
  // 60 of 1 · 2 · 60 = 120, so half is left. The setting multiplies the whole span, not the time
  // that remains.
  EXPECT_DOUBLE_EQ(OwnedTanks::instance().tankGoldDurability(), 0.5);
  // The kind stays marked although its reply has come, which is what swallows the next request.
  // Only cleanAllRequest() lifts the mark here.
  EXPECT_TRUE(D::instance().onGetGoldAndSilverTime());
  D::requestData(D::GET_GOLD_AND_SILVER_TIME_TYPE, true);
  EXPECT_THAT(sent(), IsEmpty());
  D::instance().cleanAllRequest();
  D::requestData(D::GET_GOLD_AND_SILVER_TIME_TYPE, true);
  EXPECT_EQ(sent().size(), 1u);
}

TEST_F(Requests, ACleanUpForgetsEverything) {
  enterLobby();
  D::requestData(D::TANK_BUY_TYPE, true, note("never"), note("never"), {2});
  D::requestData(D::TANK_USE_TYPE, true, note("never"), {}, {2});
  sent();
  D::instance().cleanAllRequest();
  // After the clean-up a reply to the old request finds no callbacks, and the waiting
  // TANK_USE_TYPE is gone too. The new purchase neither joins the old one nor waits behind it, so
  // exactly one message goes out.
  reply<XMO_Tank_Buy_Succeed>();
  EXPECT_THAT(takeLog(), IsEmpty());
  D::requestData(D::TANK_BUY_TYPE, true, note("new"), {}, {1});
  EXPECT_EQ(sent().size(), 1u);
}

TEST_F(Requests, PurchasesCarryTheLastMatchingSaleAndUseItUp) {
  enterLobby();
  // Both sales are for model 5 and differ in sales_type. The paint purchase must take the keyword
  // of type 2 and leave the decal sale alone.
  push<XMO_Sales_Promotion_List>(R"({"sales_map": [
    {"sales_type": 2, "sales_model_id": 5, "sales_sub_type": 0, "keyword": "old", "discount": 90, "end_seconds": 60},
    {"sales_type": 3, "sales_model_id": 5, "keyword": "decal", "discount": 90, "end_seconds": 60}]})");
  D::requestData(D::PATTERN_BUY_TYPE, true, note("bought"), {}, {5});
  EXPECT_THAT(sent(), ElementsAre(R"(Pattern_Buy {"model_id":5,"keyword":"old"})"));
  reply<XMO_Pattern_Buy_Succeed>(R"({"pattern_id": 77, "model_id": 5, "fund_current": 900, "money_current": 100})");
  // The callback is given the model, 5, and not the new paint's own id, 77.
  EXPECT_THAT(takeLog(), ElementsAre("bought 5"));
  EXPECT_EQ(player().tanks[0].patterns.back().model_id, 5u);
  // A used sale is removed from the list, so its keyword cannot go out a second time. The size is
  // asserted because the next line indexes the list.
  ASSERT_EQ(Sales::instance().salesMessageOfPromotions.size(), 1u);
  EXPECT_EQ(Sales::instance().salesMessageOfPromotions[0]->info.keyword, "decal");
}

TEST_F(Requests, ABattleCostsItsEnergyAndIsEnteredOnce) {
  enterLobby();
  D::requestData(D::BATTLE_JOIN_TYPE, true, note("joined"), {}, {0, 21, 0});
  EXPECT_THAT(sent(), ElementsAre(R"(Join_Battlefield {"battle_type":0,"map_id":21,"activity_id":0})"));
  reply<XMO_Battlefield_BattleServerInfo>(
      R"({"role_id": 7, "session_id": 9, "bs_ip": "10.0.0.2", "bs_port": 8105, "role_battle_id": 44})");
  EXPECT_THAT(takeLog(), ElementsAre("joined"));
  EXPECT_EQ(player().energy, 7u);  // a light tank costs 2 + 1
  EXPECT_EQ(Battles::instance().battleID, 44u);
  // Has to stop the test when the state is wrong: any_cast throws if the entry is empty or holds
  // another type.
  ASSERT_EQ(states->currentId(), StateId::GameplayState);
  const auto info = std::any_cast<std::shared_ptr<BattleServerInfo>>(entered[StateId::GameplayState]);
  EXPECT_EQ(info->bs_ip, "10.0.0.2");
}

// Energy and cost; what is left, and whether the free refill was announced.
TEST_F(Requests, RunningShortOfEnergyAnnouncesTheFreeRefill) {
  struct Case {
    uint32_t energy, cost, flags, left;
    bool isAnnounced;
  };
  for (const auto& c :
       {Case{12, 5, 0, 7, false}, Case{9, 5, 0, 4, true}, Case{9, 5, 8, 4, false}, Case{3, 5, 0, 0, true}}) {
    SCOPED_TRACE(fmt::format("{} - {}", c.energy, c.cost));
    enterLobby();
    PlayerAccount::player()->energy = c.energy;
    PlayerAccount::player()->role_flags = c.flags;
    Energy::instance().energyResumeTime = NO_COUNTDOWN;
    push<XMO_Battle_Activity_Data>(fmt::format(R"({{"activitys": [{{"activity_id": 3, "fuel_cost": {}}}]}})", c.cost));
    // Activity 3 supplies the cost set just above. With no server info the energy is still spent,
    // but the gameplay state is given nothing.
    Battles::instance().enterBattle(21, 0, 3, nullptr);
    EXPECT_EQ(player().energy, c.left);
    EXPECT_EQ(PlayerAccount::instance().roleFlag(4), c.isAnnounced);
    // While the free refill is announced no countdown starts; otherwise it begins at six minutes,
    // 360'000 ms.
    EXPECT_EQ(Energy::instance().energyResumeTime, c.isAnnounced ? int64_t{NO_COUNTDOWN} : 360'000);
    EXPECT_FALSE(entered[StateId::GameplayState].has_value());
    reply<XMO_Update_Flags>();
  }
}

TEST_F(Requests, SignInTimesBecomeDeadlines) {
  enterLobby();
  D::requestData(D::DAY_MONTH_CKECK_TYPE, true, note("checked"));
  const int64_t now = world.clock.milliseconds();
  reply<XMO_MonthSignIn_Checkout>(R"({"isSigned": 0, "dayCount": 3, "expiredTime": 5000, "tommorrowTime": 9000})");
  EXPECT_THAT(takeLog(), ElementsAre("checked"));
  // The reply gives spans, while the record keeps points in time, so the bounds are taken from the
  // clock as read before the reply.
  EXPECT_GE(SignIn::instance().expiredTime, 5000);
  EXPECT_LE(SignIn::instance().expiredTime, now + 5000);
  sent();

  D::requestData(D::DAY_MONTH_SIGN_IN_TYPE, true, note("signed"), note("never"));
  // Signing in takes two messages: it first asks for the current state and sends the sign-in
  // itself only after that reply.
  EXPECT_THAT(sent(), ElementsAre("MonthSignIn_Check {}"));
  reply<XMO_MonthSignIn_Checkout>(R"({"dayCount": 9})");
  EXPECT_THAT(sent(), ElementsAre("MonthSignIn {}"));
  reply<XMO_MonthSignIn_Failed>(R"({"failed_description": "SERVER_ERROR_X"})");
  // A refused sign-in reaches the player as a dialog but runs neither callback. The 9 days of the
  // check in between are not taken over either; the 3 from before remain.
  EXPECT_THAT(takeLog(), IsEmpty());
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_X");
  EXPECT_EQ(SignIn::instance().dayCount, 3u);
}

TEST_F(Requests, TheHistoryIsRepairedAfterItsCallbacks) {
  enterLobby();
  std::shared_ptr<XMO_Legion_Arena_Result_Messages> kept;
  D::requestData(D::LEGION_GET_HISTORY_TYPE, true,
                 [&](const op::Reply& given) {
                   kept = given.as<XMO_Legion_Arena_Result_Messages>();
                   // The callback sees the reply as it came, without an icon. The repair works on
                   // the same object afterwards, so the pointer kept here shows the change: a
                   // missing icon becomes 1, and the 5 that was sent stays.
                   EXPECT_EQ(kept->army_icon, 0u);
                 },
                 {}, {3});
  reply<XMO_Legion_Arena_Result_Messages>(
      R"({"result_messages": [{"msg_id": 1}, {"msg_id": 2, "match_army_icon": 5}]})");
  ASSERT_TRUE(kept);
  EXPECT_EQ(kept->army_icon, 1u);
  EXPECT_EQ(kept->result_messages[0].match_army_icon, 1u);
  EXPECT_EQ(kept->result_messages[1].match_army_icon, 5u);
}

TEST_F(Requests, ARefusedUnprepareIsOver) {
  enterLobby();
  D::requestData(D::LEGION_TEAM_UNPREPARE_TYPE, true, {}, note("failed"));
  push<XMO_Team_Base_Battle_Server_Info>(R"({"battle_type": 5, "role_battle_id": 8, "bs_ip": "h"})");
  EXPECT_EQ(Battles::instance().battleID, 8u);
  // The message carries no role id; it is filled in from the player.
  EXPECT_EQ(LegionTeams::instance().battleServerInfo->role_id, 7u);
  // The same class reports success and refusal, and a non-zero err_code makes it a refusal. The
  // mark behind isUnPrepare() has to be cleared in both cases.
  reply<XMO_Team_LegionVsLegion_Unprepare_Result>(R"({"err_code": 3, "err_info": "SERVER_ERROR_X"})");
  EXPECT_THAT(takeLog(), ElementsAre("failed"));
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_X");
  EXPECT_FALSE(op::LegionTeam::isUnPrepare());

  // A late result ends it too, though the player has asked for something else since.
  D::requestData(D::LEGION_TEAM_UNPREPARE_TYPE, true);
  // Eleven seconds let the leave request go out, but neither the timeout nor that request ends the
  // unprepare; its own result does, even this late.
  world.pass(11'000);
  D::requestData(D::LEGION_TEAM_LEAVE_TYPE, true);
  EXPECT_TRUE(op::LegionTeam::isUnPrepare());
  reply<XMO_Team_LegionVsLegion_Unprepare_Result>();
  EXPECT_FALSE(op::LegionTeam::isUnPrepare());
}

// Every kind is asked once, so that no row lacks what it needs.
TEST_F(Requests, EveryKindSendsSomething) {
  for (int i = 0; i < D::KIND_COUNT; ++i) {
    const auto kind = static_cast<D::Kind>(i);
    SCOPED_TRACE(std::string(D::nameOf(kind)));
    EXPECT_EQ(D::kindOf(D::nameOf(kind)), kind);
    // Without this, a kind would wait behind an earlier one of its family and send nothing.
    D::instance().cleanAllRequest();
    // JOIN_ARMY_TYPE fails without a clan to look at, so one is put in place for each round.
    ClanRecords::instance().army_details = make<XMO_Army_Info>();
    // One set of parameters has to do for all kinds, so it is long enough for each of them and has
    // a list in fourth place.
    D::requestData(kind, true, note(""), note(""), {1, 2, 3, Value::List{4}, 5, 6}, 1, lobby);
    EXPECT_EQ(sent().size(), 1u);
  }
}

}  // namespace
}  // namespace karvo
