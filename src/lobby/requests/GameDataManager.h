#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "base/Value.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

enum class Family : uint8_t;

// What can be asked of the lobby server, by the name that logs and the console use.
// clang-format off
#define KARVO_REQUESTS(X) \
  X(LOGIN_TYPE) X(ATTRIBUTE_TYPE) X(GAMESTEP_SUBMIT) X(ROLE_FLAG_SUBMIT) X(USERINFO_CHANGE_TYPE) \
  X(CHANGE_SIGN_INFO) X(STATE_REQUEST_TYPE) X(OFFLINE_MESSAGE_TYPE) X(PLAYER_LIST_TYPE) X(GC_CHECK_TYPE) \
  X(GC_CLEAN_TYPE) X(GET_ROOKIE_FUND) X(GET_ROOKIE_DIAMOND) \
  X(TANK_REQUEST_TYPE) X(TANK_BUY_TYPE) X(TANK_USE_TYPE) X(BUY_TANK_HAUL_TYPE) X(UPGRADE_REQUEST_TYPE) \
  X(UPGRADE_BUY_TYPE) X(PATTERN_BUY_TYPE) X(PATTERN_USE_TYPE) X(DECAL_BUY_TYPE) X(DECAL_USE_TYPE) X(BUY_VIP_TYPE) \
  X(ENERGY_REQUEST_TYPE) X(ENERGY_BUY_TYPE) X(GET_GOLD_AND_SILVER_TIME_TYPE) \
  X(DAY_MONTH_CKECK_TYPE) X(DAY_MONTH_SIGN_IN_TYPE) X(DAY_CHALLENGE_GET_REWARD_TYPE) X(GET_ACHIEVEMENT_TYPE) \
  X(GET_ACHIEVEMENT_REWARD_TYPE) \
  X(BATTLE_REQUEST_TYPE) X(BATTLE_JOIN_TYPE) X(BATTLE_JOIN_DEATH_MATCH_TYPE) X(LEGION_TEAM_DEATH_MATCH_PREPARE_TYPE) \
  X(LEGION_TEAM_CREATE_TYPE) X(LEGION_TEAM_JOIN_TYPE) X(LEGION_TEAM_PREPARE_TYPE) X(LEGION_TEAM_UNPREPARE_TYPE) \
  X(LEGION_TEAM_LEAVE_TYPE) X(LEGION_TEAM_REFUSE_JOIN_TYPE) \
  X(LEGION_VS_LEGION_LIST_TYPE) X(LEGION_GET_HISTORY_TYPE) \
  X(TEAM_GAGE_REQUEST_TYPE) X(TEAM_GAGE_ACCEPT_TYPE) X(TEAM_GAGE_REFUSE_TYPE) X(TEAM_GAGE_START_TYPE) \
  X(TEAM_GAGE_DISBAND_TYPE) X(TEAM_GAGE_QUIT_TYPE) X(TEAM_GAGE_REFUSE_JOIN_TYPE) X(TEAM_GAGE_REQUEST_JOIN_TYPE) \
  X(TOP_LIST) X(MAIN_SEASON_LIST) \
  X(ARMY_LIST_TYPE) X(ARMY_SEARCH_TYPE) X(ARMY_CREAT_TYPE) X(ARMY_VIEW_TYPE) X(MY_ARMY_TYPE) X(JOIN_ARMY_TYPE) \
  X(ALLOW_JOIN_ARMY_TYPE) X(DIFFUSE_JOIN_ARMY_TYPE) X(QUIT_ARMY_TYPE) X(SET_MEMBER_ACCESS_TYPE) \
  X(KCIK_MEMBER_TYPE) X(SET_ARMY_MODE_TYPE) X(CHANGE_ARMY_NOTICE) X(LEGIONNAME_CHANGE_TYPE) \
  X(GET_TECH_INFO_TYPE) X(TECH_UPGRADE_TYPE) X(TECH_DELIVER_TYPE) X(TECH_OBTAIN_TYPE) X(TECH_EQUIP_TYPE) \
  X(TECH_UNLOAD_TYPE) X(TECH_CHANGE_TECH_TYPE)
// clang-format on

// The one door through which screens and managers ask the lobby server for something. A request that is
// under way is never repeated: whoever asks for the same kind joins it and hears its reply.
class GameDataManager {
 public:
#define KARVO_REQUEST(name) name,
  enum Kind : uint8_t { KARVO_REQUESTS(KARVO_REQUEST) KIND_COUNT };
#undef KARVO_REQUEST
  static std::string_view nameOf(Kind kind);
  // KIND_COUNT for a name that is none.
  static Kind kindOf(std::string_view name);

  // Made on first use; it lives as long as the application.
  static GameDataManager& instance();
  GameDataManager();
  ~GameDataManager();

  // What a callback gets: nothing, the reply's message, an id as `number`, a failure key as `text`, or
  // both of a refused purchase of a pattern or decal.
  using Callback = op::Callback;

  // Starts a request, or joins the one under way. With `getNew` false and none under way, what the
  // lobby has will do, and the first callback runs at once. The parameters of each kind stand in its row
  // of its theme's table. `payType` is the currency of an upgrade; the session is that of a login.
  static void requestData(Kind kind, bool getNew, Callback succeed = {}, Callback failed = {}, Value::List paras = {},
                          uint32_t payType = 1, Connection* session = nullptr);

  bool isInFlight(Kind kind) const;
  bool onDayCheck() const { return isInFlight(DAY_MONTH_CKECK_TYPE); }
  bool onGetGoldAndSilverTime() const { return isInFlight(GET_GOLD_AND_SILVER_TIME_TYPE); }
  bool onGetTechInfo() const { return isInFlight(GET_TECH_INFO_TYPE); }

  // Forgets every request and its callbacks.
  void cleanAllRequest();

  Signal<Kind> signalRefused{"GameDataManager.refused"};

  // Hears every reply before it is applied; the console prints them.
  std::function<void(Kind kind, bool hasSucceeded, const op::Reply& reply)> trace;

 private:
  static constexpr size_t COMPONENTS = 6;  // of an upgrade, by type; all other kinds use 0
  struct Queue {
    std::array<std::vector<Callback>, COMPONENTS> completed;
    std::vector<Callback> failed;
    std::array<bool, COMPONENTS> isInFlight{};
    Value::List latest;  // to be submitted after the reply
  };
  struct Start;
  struct Running;

  void start(Start next);
  void send(Start next);
  void startNext(Family family);
  void await(const std::shared_ptr<Running>& running);
  void onReply(const std::shared_ptr<Running>& running, const op::Reply& reply, bool hasSucceeded);
  void submitLatest(Kind kind, const Value::List& sent);
  void completeCallback(Kind kind, bool hasSucceeded, const op::Reply& reply, size_t component = 0);
  void reset(Kind kind);
  void fail(Kind kind, const op::Reply& reply);
  void errorHandling(Kind kind, std::string key);

  std::array<Queue, KIND_COUNT> queues_;
  std::vector<Start> waiting_;  // for another request of their family
  std::vector<std::shared_ptr<Running>> running_;
  uint32_t generation_ = 0;  // counts clean-ups
};

}  // namespace karvo
