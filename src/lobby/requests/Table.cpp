/*
 * Holds a row for every kind of game request: how it starts, which messages answer it, what the
 * reply changes and what callbacks are given. requestRow() finds the row; its start function
 * builds an operation from the RequestContext and sends it. The functions ahead of the table then
 * write the reply into the singletons for the account, garage, sales, clans and rankings. What
 * does() names is meant to run before the asker's callbacks, what then() names after them. Rows
 * are found by kind, so their order is free, but each kind needs exactly one.
 */
#include <algorithm>
#include <array>
#include <type_traits>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Value.h"
#include "lobby/GameTables.h"
#include "lobby/HighLights.h"
#include "lobby/Lists.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/ClanOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/Login.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/RankingOps.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/DataTable.h"

namespace karvo {

// A missing parameter reads as the empty static Value, which has to be static because a reference
// to it is returned. With two parameters, index 1 gives the second and index 2 gives the empty
// one.
const Value& parameter(const Value::List& paras, size_t index) {
  static const Value none;
  return index < paras.size() ? paras[index] : none;
}

// Narrows each entry of a list parameter to an unsigned id, keeping order and duplicates. Used
// where a request names several things at once, as in BATTLE_JOIN_DEATH_MATCH_TYPE.
std::vector<uint32_t> RequestContext::ids(size_t index) const {
  std::vector<uint32_t> ids;
  for (const Value& id : para(index).list()) ids.push_back(toUint32(id.number()));
  return ids;
}

namespace {

using Context = RequestContext;
using Operation = RequestRow::Operation;

// Called inside the start functions, so a purchase carries the keyword that Sales gives when the
// operation starts, not one from when the row was built.
std::string keyword(uint32_t saleType, uint32_t modelId) { return Sales::instance().saleKeyword(saleType, modelId); }

// Supplies what the parameters leave out: the row for STATE_REQUEST_TYPE reads only a flag from
// them, so state_id has to be set before the operation starts.
uint32_t shownRole() { return Rankings::instance().state_id; }
// Lets the rows that view, leave or set the mode of the player's own army do without an army id
// among their parameters.
uint32_t ownArmy() { return Corps::instance().id; }

// Takes the army from the stored army_details, which the row for ARMY_VIEW_TYPE fills, and not
// from a parameter. An army therefore has to be viewed before it can be joined.
Operation joinViewedArmy(const Context& c) {
  if (!ClanRecords::instance().army_details) {
    // With no details stored nothing is sent. The failure callback runs at once, while the request
    // is still being started, and null is returned in place of an operation.
    c.failed({.text = "SERVER_ERROR_ARMY_NOT_EXIST"});
    return nullptr;
  }
  auto operation = std::make_shared<op::Army>(c.session);
  operation->joinArmy(ClanRecords::instance().army_details->army_id, "", c.succeed, c.failed);
  return operation;
}

// The balances that every purchase brings.
template <class Reply>
void takeBalances(const op::Reply& reply, const Value::List&) {
  // Reply has to be the type that the row names as its success; a reply that isn't one gives null
  // and leaves both balances as they were.
  const auto result = reply.as<Reply>();
  if (!result) return;
  // What the messages call money is kept as the account's diamonds, here as in takeRookieMoney.
  // Both balances carry the serial of the one reply they came in.
  PlayerAccount::instance().setDiamond(result->money_current, result->role_message_id);
  PlayerAccount::instance().setFund(result->fund_current, result->role_message_id);
}

// Applies a purchase in three steps: the balances, the new tank, then the sales that offered it.
// The message is fetched a second time because takeBalances returns nothing, and the null check
// here covers the steps that follow.
void takeTank(const op::Reply& reply, const Value::List& paras) {
  takeBalances<XMO_Tank_Buy_Succeed>(reply, paras);
  const auto bought = reply.as<XMO_Tank_Buy_Succeed>();
  if (!bought) return;
  OwnedTanks::instance().addNewTank(bought->model_id, bought->haul_seconds, bought->haul_off, true, bought->tank_id);
  // Sales are removed by model, whereas the garage entry above also needs the tank_id of the very
  // tank that was bought.
  Sales::instance().delSales(GARAGE_TYPE::TANK, bought->model_id);
  Sales::instance().delActivesByTankLink(bought->model_id);
}

// The reply isn't consulted. The tank put to use is the one that the request named in parameter 0,
// so the parameters have to be kept until the reply is applied.
void useTank(const op::Reply&, const Value::List& paras) {
  OwnedTanks::instance().useTank(toUint32(parameter(paras, 0).number()));
}

// Only the balances come from the reply; which tank was delivered is known from parameter 0. The
// tank is marked first and then put to use through useTank, which reads the same parameter.
void takeDelivery(const op::Reply& reply, const Value::List& paras) {
  takeBalances<XMO_Tank_Haul_Succeed>(reply, paras);
  // Where the player has no such tank only the mark is skipped; useTank below still runs with the
  // same id.
  if (auto* tank = ownedTank(PlayerAccount::player(), toUint32(parameter(paras, 0).number()))) tank->haul_off = 1;
  useTank(reply, paras);
}

// The row fixes the kind of paint at compile time, so the request carries only an id. As with
// useTank, that id comes from the request and not from the reply.
template <Paint kind>
void usePaint(const op::Reply&, const Value::List& paras) {
  OwnedTanks::instance().usePaint(kind, toUint32(parameter(paras, 0).number()));
}

// One body serves patterns and decals. The branch that saleType rules out isn't instantiated, so
// the decal reply needs no pattern_id for this to compile. Reply and saleType have to belong
// together, as they do in the two rows that use it.
template <class Reply, uint32_t saleType>
void takePaint(const op::Reply& reply, const Value::List& paras) {
  takeBalances<Reply>(reply, paras);
  const auto result = reply.as<Reply>();
  if (!result) return;
  // The keyword that the request was sent with isn't passed along to here, so it is looked up
  // again from the model that the reply names.
  Sales::instance().delUsedSale(saleType, Sales::instance().saleKeyword(saleType, result->model_id));
  if constexpr (saleType == GARAGE_TYPE::PATTERN) {
    // Personal sales of patterns go by pattern_id, while the used sale above goes by model_id; the
    // two aren't interchangeable.
    Sales::instance().delPersonalSales(saleType, result->pattern_id, 0);
  } else {
    // A decal's personal sales also need its type. It is read from the DECAL_MODEL row whose
    // model_id matches the reply.
    const auto row = GameTables::DECAL_MODEL().find("model_id", result->model_id);
    Sales::instance().delPersonalSales(saleType, result->model_id, row.whole("decal_type"));
  }
  OwnedTanks::instance().addNewPaint(saleType == GARAGE_TYPE::PATTERN ? Paint::Pattern : Paint::Decal,
                                     result->model_id);
}

// Takes the reply as the complete garage: tanks that it doesn't list are gone afterwards. Each
// entry is copied into a new shared object, so a pointer kept from before no longer leads to the
// garage's tank.
void takeTanks(const op::Reply& reply, const Value::List&) {
  const auto list = reply.as<XMO_Tank_List>();
  // Without this a second TANK_REQUEST_TYPE would append to the first: a garage of 3 tanks would
  // show 6.
  OwnedTanks::instance().tanks.clear();
  for (const auto& tank : list->tanks)
    OwnedTanks::instance().tanks.push_back(std::make_shared<XMO_Tank_List_tanks_tank_info>(tank));
}

// Both rookie gifts are answered by the same message, so isFund tells which one was asked for. It
// has to match the 1 or 0 that the row's start passes to getRookieMoney.
template <bool isFund>
void takeRookieMoney(const op::Reply& reply, const Value::List&) {
  const auto money = reply.as<XMO_Get_Rookie_Money_Succeed>();
  auto* player = PlayerAccount::player();
  if (!money || !player) return;
  const uint32_t serial = money->role_message_id;
  if constexpr (isFund) {
    // The balance is set to the new total and the highlight gets the amount of the gift. With a
    // fund of 500 and a fund_current of 1700, setFund is given 1700 and createHighLight 500.
    player->has_rookie_fund = 1;
    PlayerAccount::instance().setFund(money->fund_current, serial);
    HighLights::instance().createHighLight("number.fund", money->fund, 0, serial);
  } else {
    player->has_rookie_money = 1;
    PlayerAccount::instance().setDiamond(money->money_current, serial);
    HighLights::instance().createHighLight("number.diamond", money->money, 0, serial);
  }
}

// Its row uses then(), so the asker's callbacks run before the bonuses are entered. The resource
// changes go in one by one, then the level-up bonuses as a whole, all with the serial of the
// reply.
void takeMissionReward(const op::Reply& reply, const Value::List&) {
  const auto reward = reply.as<XMO_DayChallenge_Get_Succeed_200>();
  for (const auto& change : reward->resources_change_list)
    Rewards::instance().setBouns(change, reward->role_message_id);
  Rewards::instance().setRankExpLevelUp(reward->level_up_bonus_list, reward->role_message_id);
}

// An end time of 0 means that there is none: the flag is cleared and no time is passed on. With
// gold_end_time 0 and silver_end_time 1000 the gold flag becomes false, the silver flag true, and
// only tankSilverDurability is called, with 1000.
void takeLookTimes(const op::Reply& reply, const Value::List&) {
  const auto times = reply.as<XMO_Gold_And_Silver_Time>();
  OwnedTanks::instance().hasTankGoldDurability = times->gold_end_time != 0;
  OwnedTanks::instance().hasTankSilverDurability = times->silver_end_time != 0;
  if (times->gold_end_time) OwnedTanks::instance().tankGoldDurability(times->gold_end_time);
  if (times->silver_end_time) OwnedTanks::instance().tankSilverDurability(times->silver_end_time);
}

// The count arrives signed, and a negative one is raised to 0 before the cast; otherwise -1 would
// become 4294967295. A reply that isn't an XMO_Gc_Check_Succeed also sets 0. The row for
// GC_CLEAN_TYPE shares this function.
void countAccounts(const op::Reply& reply, const Value::List&) {
  const auto checked = reply.as<XMO_Gc_Check_Succeed>();
  RoleManager::instance().check_gc_account_count = checked ? static_cast<uint32_t>(std::max(0, checked->gc_count)) : 0;
}

void takeAchievements(const op::Reply& reply, const Value::List&) {
  Achievements::instance().setAchievement(*reply.as<XMO_Achievement_Data>());
}

// Its row uses then(), so the asker's callback still finds the achievements as they were before
// the reward. takeAchievements is used with does(), so there the callback finds the new list.
void takeAchievementReward(const op::Reply& reply, const Value::List&) {
  Achievements::instance().getAchievementRewardSucceed(*reply.as<XMO_Achievement_Get_Reward_Succeed_200>());
}

// Until the dispatcher has the result, a battle server that is pushed to the team is not published.
Operation startUnprepare(const Context& c) {
  // Set before the request leaves, so that no result or push can come in ahead of it. This extra
  // step is why the row names a function instead of using SEND.
  op::LegionTeam::setUnPrepare(true);
  auto operation = std::make_shared<op::LegionTeam>(c.session);
  operation->unPrepareLegionTeam(c.succeed, c.failed);
  return operation;
}

// Passes the shared message on to a method of Rankings, where store would only put it in a field.
void takeSeasons(const op::Reply& reply, const Value::List&) {
  Rankings::instance().takeMainSeason(reply.as<XMO_Thumbnail_List>());
}

// The row for JOIN_ARMY_TYPE names two successes, joined and waiting for a response, and both lead
// here. Nothing is set again once ARMY_AVATAR_SHOWED is on.
void firstArmy(const op::Reply&, const Value::List&) {
  if (!PlayerAccount::instance().roleFlag(op::RoleFlags::ARMY_AVATAR_SHOWED))
    PlayerAccount::instance().setFirstArmyFlagsTrue();
}

// Keeps the reply's message in a theme's field.
template <class Theme, class Message>
void keep(Shared<Message> Theme::*field, const op::Reply& reply) {
  // The field shares ownership of the message, so what it points to outlives the reply. It is
  // overwritten even where the cast gives null, which empties the field; readers such as
  // joinViewedArmy test for that.
  Theme::instance().*field = reply.as<Message>();
}
// Makes a plain function out of a field. As the member pointer is a template argument,
// store<&Battles::battlefields> has the signature of Apply without capturing anything, and keep
// deduces the theme and the message type from it.
template <auto field>
void store(const op::Reply& reply, const Value::List&) {
  keep(field, reply);
}

// Spells a row out, one thing after the other.
struct Row : RequestRow {
  // The members that aren't named here keep the defaults of RequestRow: no messages, no effects,
  // Gives::Nothing and no flags. A row therefore spells out only what differs.
  Row(GameDataManager::Kind k, Family f, Start s) : RequestRow{k, f, s} {}
  template <class Succeed, class Failed = void>
  Row& by() {
    succeeds = &Succeed::record;
    // The address of a message's record is its identity, which isAnsweredBy compares. Where no
    // Failed is given, fails stays null and matches no message.
    if constexpr (!std::is_void_v<Failed>) fails = &Failed::record;
    return *this;
  }
  // For a request that can succeed in two ways. by() is still needed for the first success and the
  // refusal, since this sets only the second.
  template <class Succeed>
  Row& orBy() {
    orSucceeds = &Succeed::record;
    return *this;
  }
  // Apply is a plain function pointer, so a lambda with captures doesn't fit. A second call would
  // replace the first function, not add to it; several effects have to be joined in one function,
  // as takeTank does.
  Row& does(Apply function) {
    apply = function;
    return *this;
  }
  Row& then(Apply function) {
    applyAfter = function;
    return *this;
  }
  // The failure side falls back to Nothing when it is left out, so a row whose failure callbacks
  // need the refusal's key has to say so.
  Row& tells(Gives success, Gives failure = Gives::Nothing) {
    gives = success;
    failureGives = failure;
    return *this;
  }
  // Takes an int because joining two QuietKey values with | yields one. QuietMoney | QuietThread
  // is 1 | 2, so 3 is stored, which fits the eight bits of quiet.
  Row& hushes(int keys) {
    quiet = static_cast<uint8_t>(keys);
    return *this;
  }
  // Assigns and doesn't combine, so a row holds one flag: KeepsLatest followed by DropsFailed
  // would leave 4, not 5.
  Row& is(RequestFlag flag) {
    flags = flag;
    return *this;
  }
};

// An operation that sends when it is made, one that is told to, and one that has its callbacks before.
#define MAKE(Class, ...) \
  [](const Context& c) -> Operation { return std::make_shared<op::Class>(c.session, __VA_ARGS__); }
// The arguments are pasted into the lambda and evaluated when it runs, not when the table is
// built. So c.id(0), keyword() and ownArmy() read the state at the moment of sending.
#define SEND(Class, ...)                                     \
  [](const Context& c) -> Operation {                        \
    auto operation = std::make_shared<op::Class>(c.session); \
    operation->__VA_ARGS__;                                  \
    return operation;                                        \
  }
// Suits methods without callback parameters of their own, such as getSeasonList; the constructor
// has to receive the callbacks, or the asker would hear nothing.
#define MAKE_AND_SEND(Class, ...)                                                 \
  [](const Context& c) -> Operation {                                             \
    auto operation = std::make_shared<op::Class>(c.session, c.succeed, c.failed); \
    operation->__VA_ARGS__;                                                       \
    return operation;                                                             \
  }
// Stands for two arguments, success first. It works only inside the lambdas of the macros above,
// where c is in scope, and the method called has to take the pair side by side in this order.
#define REPLIES c.succeed, c.failed

using D = GameDataManager;
using F = Family;
// Short names for tells() in the rows. NumberAndKey has none, so the rows for buying patterns and
// decals write it in full.
constexpr auto Message = Gives::Message;
constexpr auto Number = Gives::Number;
constexpr auto Key = Gives::Key;
constexpr auto Nothing = Gives::Nothing;

// In any order. The parameters of a request are those that its row reads, by position.
// clang-format off
const Row rows[] = {
    // The account.
    Row(D::LOGIN_TYPE, F::Login, MAKE(Login, configuration().serverAddress, configuration().serverPort,
                                      op::LoginAccount(), REPLIES))
        .by<XMO_Login_Succeed, XMO_Login_Failed>().does(reply::onLogin).then(reply::afterLogin),
    Row(D::ATTRIBUTE_TYPE, F::Attribute, MAKE(Attribute, 0, REPLIES))
        .by<XMO_Attribute_Info_200>().does(reply::onAttributes),
    Row(D::GAMESTEP_SUBMIT, F::GameStep, MAKE(GameStep, c.text(0), REPLIES))
        .by<XMO_Update_New_Status>().is(KeepsLatest),
    Row(D::ROLE_FLAG_SUBMIT, F::RoleFlags, MAKE(RoleFlags, c.id(0), REPLIES))
        .by<XMO_Update_Flags>().is(KeepsLatest),
    Row(D::USERINFO_CHANGE_TYPE, F::UserInfo, SEND(UserInfo, changeInfo(c.text(0), c.text(1), REPLIES)))
        .by<XMO_UserInfo_Change, XMO_UserInfo_Change_Failed>().does(reply::onUserInfoChanged),
    Row(D::CHANGE_SIGN_INFO, F::UserInfo, SEND(UserInfo, changeSignInfo(c.text(0), REPLIES)))
        .by<XMO_Sign_Info_Change_Succeed, XMO_Sign_Info_Change_Failed>(),
    Row(D::STATE_REQUEST_TYPE, F::StateData, MAKE_AND_SEND(StateData, requestStateData(shownRole(), c.flag(0))))
        .by<XMO_State_Data>().does(store<&Rankings::stateData>),
    Row(D::OFFLINE_MESSAGE_TYPE, F::OfflineMessage, MAKE(OfflineMessage, REPLIES))
        .by<XMO_Offline_Message>().does(reply::onOfflineMessages),
    Row(D::PLAYER_LIST_TYPE, F::PlayerList, SEND(PlayerList, searchPlayer(c.text(0), 50, c.succeed)))
        .by<XMO_Player_List>().does(store<&ClanRecords::search_player_list>),
    Row(D::GC_CHECK_TYPE, F::GcOp, SEND(GcOp, checkGc(c.text(0), c.succeed)))
        .by<XMO_Gc_Check_Succeed>().does(countAccounts),
    Row(D::GC_CLEAN_TYPE, F::GcOp, SEND(GcOp, cleanGc(c.text(0), c.succeed)))
        .by<XMO_Gc_Clean_Succeed>().does(countAccounts),
    Row(D::GET_ROOKIE_FUND, F::RookieFund, SEND(Rookie, getRookieMoney(1, REPLIES)))
        .by<XMO_Get_Rookie_Money_Succeed, XMO_Get_Rookie_Money_Failed>().does(takeRookieMoney<true>),
    Row(D::GET_ROOKIE_DIAMOND, F::RookieDiamond, SEND(Rookie, getRookieMoney(0, REPLIES)))
        .by<XMO_Get_Rookie_Money_Succeed, XMO_Get_Rookie_Money_Failed>().does(takeRookieMoney<false>),

    // The garage.
    Row(D::TANK_REQUEST_TYPE, F::Tank, SEND(Tank, getList(REPLIES))).by<XMO_Tank_List>().does(takeTanks),
    Row(D::TANK_BUY_TYPE, F::Tank, SEND(Tank, buyTank(c.id(0), REPLIES, keyword(GARAGE_TYPE::TANK, c.id(0)))))
        .by<XMO_Tank_Buy_Succeed, XMO_Tank_Buy_Failed>().does(takeTank)
        .tells(Message, Key).hushes(QuietMoney),
    Row(D::TANK_USE_TYPE, F::Tank, SEND(Tank, setDefault(c.id(0), REPLIES)))
        .by<XMO_Tank_SetDefault_Succeed, XMO_Tank_SetDefault_Failed>().does(useTank),
    Row(D::BUY_TANK_HAUL_TYPE, F::Tank, SEND(Tank, buyTankHaul(c.id(0), REPLIES)))
        .by<XMO_Tank_Haul_Succeed, XMO_Tank_Haul_Failed>().does(takeDelivery)
        .tells(Nothing, Key).hushes(QuietMoney),
    Row(D::UPGRADE_REQUEST_TYPE, F::Upgrade, SEND(Upgrade, requestPrice(0, 1, c.succeed)))
        .by<XMO_Upgrade_Price>().does(reply::onUpgradePrices),
    Row(D::UPGRADE_BUY_TYPE, F::Upgrade, SEND(Upgrade, buy(0, c.id(0), REPLIES, c.payType)))
        .by<XMO_Upgrade_Buy_Succeed, XMO_Upgrade_Buy_Failed>().does(takeBalances<XMO_Upgrade_Buy_Succeed>)
        .tells(Nothing, Key).hushes(QuietMoney | QuietThread),
    Row(D::PATTERN_BUY_TYPE, F::Pattern,
        SEND(Pattern, buyPattern(c.id(0), REPLIES, keyword(GARAGE_TYPE::PATTERN, c.id(0)))))
        .by<XMO_Pattern_Buy_Succeed, XMO_Pattern_Buy_Failed>()
        .does(takePaint<XMO_Pattern_Buy_Succeed, GARAGE_TYPE::PATTERN>)
        .tells(Number, Gives::NumberAndKey).hushes(QuietMoney),
    Row(D::PATTERN_USE_TYPE, F::Pattern, SEND(Pattern, setToUse(c.id(0), REPLIES)))
        .by<XMO_Pattern_SetUse_Succeed, XMO_Pattern_SetUse_Failed>().does(usePaint<Paint::Pattern>),
    Row(D::DECAL_BUY_TYPE, F::Decal, SEND(Decal, buyDecal(c.id(0), REPLIES, keyword(GARAGE_TYPE::DECAL, c.id(0)))))
        .by<XMO_Decal_Buy_Succeed, XMO_Decal_Buy_Failed>()
        .does(takePaint<XMO_Decal_Buy_Succeed, GARAGE_TYPE::DECAL>)
        .tells(Number, Gives::NumberAndKey).hushes(QuietMoney),
    Row(D::DECAL_USE_TYPE, F::Decal, SEND(Decal, setToUse(c.id(0), REPLIES)))
        .by<XMO_Decal_SetUse_Succeed, XMO_Decal_SetUse_Failed>().does(usePaint<Paint::Decal>),
    Row(D::BUY_VIP_TYPE, F::Vip, SEND(Vip, buyVip(c.id(0), REPLIES, keyword(GARAGE_TYPE::VIP, c.id(0)))))
        .by<XMO_Buy_Vip_Succeed, XMO_Buy_Vip_Failed>().does(reply::onVipBought).then(reply::afterVipBought)
        .tells(Message, Key).hushes(QuietMoney),
    Row(D::ENERGY_REQUEST_TYPE, F::Energy, SEND(Energy, requestPrice(c.succeed)))
        .by<XMO_Energy_Price>().does(reply::onEnergyPrice),
    Row(D::ENERGY_BUY_TYPE, F::Energy, SEND(Energy, buy(c.id(0), REPLIES)))
        .by<XMO_Energy_Buy_Succeed, XMO_Energy_Buy_Failed>().does(reply::onEnergyBought)
        .tells(Nothing, Key).hushes(QuietMoney),
    Row(D::GET_GOLD_AND_SILVER_TIME_TYPE, F::GoldAndSilverTime, SEND(GoldAndSilverTime, getGoldAndSilverTime()))
        .by<XMO_Gold_And_Silver_Time>().does(takeLookTimes).is(NeverEnds),

    // Sign-in, missions, achievements.
    Row(D::DAY_MONTH_CKECK_TYPE, F::DayMonthSignIn, MAKE(DayMonthSignIn, false, c.failed, c.succeed))
        .by<XMO_MonthSignIn_Checkout, XMO_MonthSignIn_Failed>().does(reply::onDayCheck),
    Row(D::DAY_MONTH_SIGN_IN_TYPE, F::DayMonthSignIn,
        MAKE(DayMonthSignIn, true, c.failed, op::Callback(), c.succeed))
        .by<XMO_MonthSignIn_Succeed_200, XMO_MonthSignIn_Failed>().does(reply::onSignedIn)
        .tells(Message).is(DropsFailed),
    Row(D::DAY_CHALLENGE_GET_REWARD_TYPE, F::DayChallenge,
        SEND(DayChallenge, requestDayChallengeGet(c.id(0), REPLIES)))
        .by<XMO_DayChallenge_Get_Succeed_200, XMO_DayChallenge_Get_Failed>().then(takeMissionReward),
    Row(D::GET_ACHIEVEMENT_TYPE, F::Achievement, SEND(Achievement, getAchievementList(REPLIES)))
        .by<XMO_Achievement_Data, XMO_Achievement_Get_Data_Failed>().does(takeAchievements),
    Row(D::GET_ACHIEVEMENT_REWARD_TYPE, F::Achievement, SEND(Achievement, getAchievementReward(c.id(0), REPLIES)))
        .by<XMO_Achievement_Get_Reward_Succeed_200, XMO_Achievement_Get_Reward_Failed>().then(takeAchievementReward),

    // Battles.
    Row(D::BATTLE_REQUEST_TYPE, F::Battlefield, SEND(Battlefield, getList(REPLIES)))
        .by<XMO_Battlefield_MapList, XMO_Battlefield_Operate_Failed>().does(store<&Battles::battlefields>),
    Row(D::BATTLE_JOIN_TYPE, F::Battlefield, SEND(Battlefield, joinWar(c.id(0), c.id(1), c.id(2), REPLIES)))
        .by<XMO_Battlefield_BattleServerInfo, XMO_Battlefield_Operate_Failed>().then(reply::afterBattleJoined),
    Row(D::BATTLE_JOIN_DEATH_MATCH_TYPE, F::Battlefield, SEND(Battlefield, joinDeathMatchWar(c.ids(0), REPLIES)))
        .by<XMO_Join_Battlefield_Death_Match_Result, XMO_Battlefield_Operate_Failed>(),
    Row(D::LEGION_TEAM_DEATH_MATCH_PREPARE_TYPE, F::Battlefield,
        SEND(Battlefield, joinDeathMatchWar(std::nullopt, REPLIES)))
        .by<XMO_Join_Battlefield_Death_Match_Result, XMO_Battlefield_Operate_Failed>(),
    Row(D::LEGION_TEAM_CREATE_TYPE, F::LegionTeam,
        SEND(LegionTeam, createLegionTeam(c.id(0), c.id(1), c.id(2), c.ids(3), REPLIES)))
        .by<XMO_Team_Base_Create_Result>(),
    Row(D::LEGION_TEAM_JOIN_TYPE, F::LegionTeam, SEND(LegionTeam, joinLegionTeam(c.id(0), c.ids(1), REPLIES)))
        .by<XMO_Team_Base_Join_Result>(),
    Row(D::LEGION_TEAM_PREPARE_TYPE, F::LegionTeam, SEND(LegionTeam, prepareLegionTeam(REPLIES)))
        .by<XMO_Team_Base_Prepare_Result>(),
    Row(D::LEGION_TEAM_UNPREPARE_TYPE, F::LegionTeam, startUnprepare)
        .by<XMO_Team_LegionVsLegion_Unprepare_Result>(),
    Row(D::LEGION_TEAM_LEAVE_TYPE, F::LegionTeam, SEND(LegionTeam, leaveLegionTeam(REPLIES)))
        .by<XMO_Team_Base_Leave_Result>(),
    Row(D::LEGION_TEAM_REFUSE_JOIN_TYPE, F::LegionTeam, SEND(LegionTeam, refuseJoinTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Base_Refuse_Join_Result>(),
    Row(D::LEGION_VS_LEGION_LIST_TYPE, F::LegionVsLegion, MAKE_AND_SEND(LegionVsLegion, getLegionVsLegionlistData()))
        .by<XMO_Legion_Vs_Legion_List>().does(store<&ClanRecords::legionVsLegionList>),
    Row(D::LEGION_GET_HISTORY_TYPE, F::LegionVsLegion,
        SEND(LegionVsLegion, getLegionHistoryMessages(c.id(0), REPLIES)))
        .by<XMO_Legion_Arena_Result_Messages>().then(reply::afterHistory).tells(Message),
    Row(D::TEAM_GAGE_REQUEST_TYPE, F::GageTeam, SEND(GageTeam, requestGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Request_Succeed, XMO_Team_Gage_Request_Failed>(),
    Row(D::TEAM_GAGE_ACCEPT_TYPE, F::GageTeam, SEND(GageTeam, acceptGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Accept_Succeed, XMO_Team_Gage_Accept_Failed>(),
    Row(D::TEAM_GAGE_REFUSE_TYPE, F::GageTeam, SEND(GageTeam, refuseGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Refuse_Succeed, XMO_Team_Gage_Refuse_Failed>(),
    Row(D::TEAM_GAGE_START_TYPE, F::GageTeam, SEND(GageTeam, startGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Start_Succeed, XMO_Team_Gage_Start_Failed>().tells(Message),
    Row(D::TEAM_GAGE_DISBAND_TYPE, F::GageTeam, SEND(GageTeam, disbandGageTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Disband_Succeed, XMO_Team_Gage_Disband_Failed>(),
    Row(D::TEAM_GAGE_QUIT_TYPE, F::GageTeam, SEND(GageTeam, quitTeam(c.id(0), REPLIES)))
        .by<XMO_Team_Gage_Quit_Succeed, XMO_Team_Gage_Quit_Failed>(),
    Row(D::TEAM_GAGE_REFUSE_JOIN_TYPE, F::GageTeam, SEND(GageTeam, refuseJoinGageTeam(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Team_Gage_Refuse_Join_Succeed, XMO_Team_Gage_Refuse_Join_Failed>(),
    Row(D::TEAM_GAGE_REQUEST_JOIN_TYPE, F::GageTeam, SEND(GageTeam, requestJoinGageTeam(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Team_Gage_Join_Succeed, XMO_Team_Gage_Join_Failed>(),

    // Rankings.
    Row(D::TOP_LIST, F::TopList, MAKE_AND_SEND(TopList, getToplistData(c.flag(0), c.id(1), c.id(2), c.id(3), c.id(4),
                                                                       c.id(5))))
        .by<XMO_Toplist_List>().does(reply::onTopList),
    Row(D::MAIN_SEASON_LIST, F::MainSeasonList, MAKE_AND_SEND(MainSeasonList, getSeasonList(c.id(0), c.id(1))))
        .by<XMO_Thumbnail_List>().does(takeSeasons),

    // Clans.
    Row(D::ARMY_LIST_TYPE, F::Army, SEND(Army, searchArmy(c.text(0), NOT_SET, REPLIES)))
        .by<XMO_Army_List>().does(store<&ClanRecords::army_list>),
    Row(D::ARMY_SEARCH_TYPE, F::Army, SEND(Army, searchArmy(c.text(0), 50, REPLIES)))
        .by<XMO_Army_List>().does(store<&ClanRecords::search_army_list>),
    Row(D::ARMY_CREAT_TYPE, F::Army, SEND(Army, createArmy(c.text(0), c.id(1), c.id(2), REPLIES)))
        .by<XMO_Army_Create_Succeed, XMO_Army_Create_Failed>().does(reply::onArmyCreated),
    Row(D::ARMY_VIEW_TYPE, F::Army, SEND(Army, viewArmy(c.id(0), c.flag(1), REPLIES)))
        .by<XMO_Army_Info, XMO_Army_ViewInfo_Failed>().does(store<&ClanRecords::army_details>),
    Row(D::MY_ARMY_TYPE, F::Army, SEND(Army, viewArmy(ownArmy(), c.flag(0), REPLIES)))
        .by<XMO_Army_Info, XMO_Army_ViewInfo_Failed>().does(reply::onMyArmy),
    Row(D::JOIN_ARMY_TYPE, F::Army, joinViewedArmy)
        .by<XMO_Army_Join_Succeed, XMO_Army_Join_Failed>().orBy<XMO_Army_Join_WaittingResponse>().does(firstArmy)
        .tells(Message),
    Row(D::ALLOW_JOIN_ARMY_TYPE, F::Army, SEND(Army, acceptRequest(c.number(0), REPLIES)))
        .by<XMO_Army_Join_Accept_Succeed, XMO_Army_Join_Accept_Failed>(),
    Row(D::DIFFUSE_JOIN_ARMY_TYPE, F::Army, SEND(Army, refuseRequest(c.number(0), REPLIES)))
        .by<XMO_Army_Join_Refuse_Succeed, XMO_Army_Join_Refuse_Failed>(),
    Row(D::QUIT_ARMY_TYPE, F::Army, SEND(Army, partArmy(ownArmy(), REPLIES)))
        .by<XMO_Army_Part_Succeed, XMO_Army_Part_Failed>(),
    Row(D::SET_MEMBER_ACCESS_TYPE, F::Army, SEND(Army, setMemberAccess(c.id(0), c.text(1), c.id(2), REPLIES)))
        .by<XMO_Army_SetAccess_Succeed, XMO_Army_SetAccess_Failed>(),
    Row(D::KCIK_MEMBER_TYPE, F::Army, SEND(Army, kickMember(c.id(0), c.text(1), REPLIES)))
        .by<XMO_Army_Kick_Succeed, XMO_Army_Kick_Failed>(),
    Row(D::SET_ARMY_MODE_TYPE, F::Army, SEND(Army, setMode(ownArmy(), c.id(0), c.id(1), REPLIES)))
        .by<XMO_Army_SetMode_Succeed, XMO_Army_Set_Mode_Failed>(),
    Row(D::CHANGE_ARMY_NOTICE, F::Army, SEND(Army, changeArmyNotice(c.text(0), REPLIES)))
        .by<XMO_Army_Notice_Change_Succeed, XMO_Army_Notice_Change_Failed>(),
    Row(D::LEGIONNAME_CHANGE_TYPE, F::LegionName, SEND(LegionName, changeLegionName(c.text(0), REPLIES)))
        .by<XMO_LegionName_Change, XMO_LegionName_Change_Failed>(),

    // Technologies; TechManager applies the replies.
    Row(D::GET_TECH_INFO_TYPE, F::Tech, SEND(Tech, requestTechInfo(REPLIES))).by<XMO_Tech_Info>().tells(Message),
    Row(D::TECH_UPGRADE_TYPE, F::Tech, SEND(Tech, upgradeTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Upgrade_Succeed, XMO_Tech_Upgrade_Failed>().tells(Message, Key).hushes(QuietMoney | QuietTech),
    Row(D::TECH_DELIVER_TYPE, F::Tech, SEND(Tech, deliverTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Deliver_Succeed, XMO_Tech_Deliver_Failed>().tells(Message, Key).hushes(QuietMoney),
    Row(D::TECH_OBTAIN_TYPE, F::Tech, SEND(Tech, obtainTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Obtain_Succeed, XMO_Tech_Obtain_Failed>().tells(Message),
    Row(D::TECH_EQUIP_TYPE, F::Tech, SEND(Tech, equipTech(c.id(0), REPLIES)))
        .by<XMO_Tech_Equip_Succeed, XMO_Tech_Equip_Failed>().tells(Message),
    Row(D::TECH_UNLOAD_TYPE, F::Tech, SEND(Tech, unloadTech(c.id(0), REPLIES)))
        .by<XMO_Tech_Unload_Succeed, XMO_Tech_Unload_Failed>().tells(Message),
    Row(D::TECH_CHANGE_TECH_TYPE, F::Tech, SEND(Tech, changeTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Exchange_Succeed, XMO_Tech_Exchange_Failed>().tells(Message),
};
// clang-format on
static_assert(std::size(rows) == D::KIND_COUNT);

}  // namespace

// Looks the row up in an index that is built on the first call and kept; the language initialises
// such a static once, even when several threads arrive together. The kind has to be below
// KIND_COUNT, which is the size of the index and not an entry.
const RequestRow& requestRow(GameDataManager::Kind kind) {
  static const auto byKind = [] {
    // Starts out all null, and each row fills the slot of its kind. The assertion on the table
    // only compares counts: with three kinds and rows for 0, 1 and 1 it would hold, yet slot 2
    // would stay null. So a new kind needs a row of its own, and no kind may appear twice.
    std::array<const RequestRow*, D::KIND_COUNT> index{};
    // Pointers into the table can be kept because rows is a constant array that lives as long as
    // the program.
    for (const auto& row : rows) index[row.kind] = &row;
    return index;
  }();
  return *byKind[kind];
}

}  // namespace karvo
