#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "lobby/Presenter.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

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
  using Explain = void (*)(const std::string& key, Presenter::Dialog& dialog);

  GameDataManager::Kind kind = GameDataManager::KIND_COUNT;
  Family family = Family::COUNT;
  Start start = nullptr;
  // The messages that answer it: up to two successes, and a refusal.
  const Record* succeeds = nullptr;
  const Record* orSucceeds = nullptr;
  const Record* fails = nullptr;
  Apply apply = nullptr;
  Apply applyAfter = nullptr;  // when the callbacks have run
  Explain explain = nullptr;   // where a refusal wants more than a dialog that names it
  Gives gives = Gives::Nothing;
  Gives failureGives = Gives::Nothing;
  uint8_t quiet = 0;  // the refusals that the screen deals with, of QuietKey
  uint8_t flags = 0;  // of RequestFlag

  bool isAnsweredBy(const Record& message) const {
    return &message == succeeds || &message == fails || &message == orSucceeds;
  }
};

// All themes' rows. Start-up registers them.
class RequestTable {
 public:
  static RequestTable& instance() { return Application::current()->ensure<RequestTable>(); }
  template <class Rows>
  void add(const Rows& rows) {
    for (const RequestRow& row : rows) rows_[row.kind] = &row;
  }
  // One without a start where no theme knows the kind.
  const RequestRow& operator[](GameDataManager::Kind kind) const;

 private:
  std::array<const RequestRow*, GameDataManager::KIND_COUNT> rows_{};
};
inline const RequestRow& requestRow(GameDataManager::Kind kind) { return RequestTable::instance()[kind]; }

}  // namespace karvo
