#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

class GameManager;

// Kinds of one family are operations of one class, and such an operation takes the first reply of its whole
// class. So only one of a family is under way at a time.
enum class Family : uint8_t {
  Login,
  Attribute,
  GameStep,
  RoleFlags,
  UserInfo,
  StateData,
  OfflineMessage,
  PlayerList,
  GcOp,
  RookieFund,  // these two tell their replies apart
  RookieDiamond,
  Tank,
  Upgrade,
  Pattern,
  Decal,
  Vip,
  Energy,
  GoldAndSilverTime,
  DayMonthSignIn,
  DayChallenge,
  Achievement,
  Battlefield,
  LegionTeam,
  LegionVsLegion,
  GageTeam,
  TopList,
  MainSeasonList,
  Army,
  LegionName,
  Tech,
  COUNT
};

// A request's parameter; a Value that is none beyond the end.
const Value& parameter(const Value::List& paras, size_t index);

// A request on its way to its operation.
struct RequestContext {
  Value::List paras;
  uint32_t payType = 1;
  Connection* session = nullptr;
  op::Callback succeed, failed;

  const Value& para(size_t index) const { return parameter(paras, index); }
  uint32_t id(size_t index) const { return toUint32(para(index).number()); }
  int32_t number(size_t index) const { return static_cast<int32_t>(para(index).integer()); }
  std::string text(size_t index) const { return para(index).text(); }
  bool flag(size_t index) const { return para(index).truth(); }
  std::vector<uint32_t> ids(size_t index) const;
};

// What callbacks are given of a reply.
enum class Gives : uint8_t { Nothing, Message, Number, Key, NumberAndKey };

enum QuietKey : uint8_t { QuietMoney = 1, QuietThread = 2, QuietTech = 4 };
enum RequestFlag : uint8_t {
  KeepsLatest = 1,  // what is submitted meanwhile is sent after the reply
  NeverEnds = 2,    // asked at most once between two clean-ups
  DropsFailed = 4,  // a refusal runs no callbacks
};

// Everything that differs between the kinds of requests.
struct RequestRow {
  using Operation = std::shared_ptr<void>;
  using Start = Operation (*)(const RequestContext&);
  using Apply = void (*)(const op::Reply&, const Value::List& paras);

  GameDataManager::Kind kind;
  Family family;
  Start start;
  // The messages that answer it: up to two successes, and a refusal.
  const Record* succeeds = nullptr;
  const Record* orSucceeds = nullptr;
  const Record* fails = nullptr;
  Apply apply = nullptr;
  Apply applyAfter = nullptr;  // when the callbacks have run
  Gives gives = Gives::Nothing;
  Gives failureGives = Gives::Nothing;
  uint8_t quiet = 0;  // the refusals that the screen deals with, of QuietKey
  uint8_t flags = 0;  // of RequestFlag

  bool isAnsweredBy(const Record& message) const {
    return &message == succeeds || &message == fails || &message == orSucceeds;
  }
};

const RequestRow& requestRow(GameDataManager::Kind kind);

// What the replies do to the lobby's state, where that is more than a line.
namespace reply {
void onLogin(const op::Reply& reply, const Value::List& paras);
void afterLogin(const op::Reply& reply, const Value::List& paras);
void onAttributes(const op::Reply& reply, const Value::List& paras);
void onUpgradePrices(const op::Reply& reply, const Value::List& paras);
void onDayCheck(const op::Reply& reply, const Value::List& paras);
void onSignedIn(const op::Reply& reply, const Value::List& paras);
void afterBattleJoined(const op::Reply& reply, const Value::List& paras);
void onEnergyPrice(const op::Reply& reply, const Value::List& paras);
void onEnergyBought(const op::Reply& reply, const Value::List& paras);
void onUserInfoChanged(const op::Reply& reply, const Value::List& paras);
void onTopList(const op::Reply& reply, const Value::List& paras);
void onOfflineMessages(const op::Reply& reply, const Value::List& paras);
void onArmyCreated(const op::Reply& reply, const Value::List& paras);
void onMyArmy(const op::Reply& reply, const Value::List& paras);
void afterHistory(const op::Reply& reply, const Value::List& paras);
void onVipBought(const op::Reply& reply, const Value::List& paras);
void afterVipBought(const op::Reply& reply, const Value::List& paras);
}  // namespace reply

}  // namespace karvo
