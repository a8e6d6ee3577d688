#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "net/packet/Clan.h"
#include "net/packet/Forward.h"
#include "net/packet/Lists.h"

namespace karvo {

class RequestTable;
class Connection;

// An entry of the clan channel: the very message that one of the clan's lists holds, so that a change to it
// shows in both.
using LegionNewsXMO = std::variant<std::shared_ptr<XMO_Army_Message>, std::shared_ptr<XMO_Army_Gage_Message>,
                                   std::shared_ptr<XMO_Legion_Arena_Message>>;
int32_t newsId(const LegionNewsXMO& news);
const std::string& newsTime(const LegionNewsXMO& news);

// What the clan says of itself.
struct ArmyInfo {
  uint32_t army_id = 0;
  std::string army_name;
  uint32_t army_level = 0;
  uint32_t army_icon = 0;
  uint32_t army_mode = 0;  // 1 closed, 2 on request, 3 open
  uint32_t limit_member = 0;
  uint32_t total_member = 0;
  uint32_t total_exploit = 0;
  std::string create_time;
  std::string founder_name;
  int32_t has_legion_cup = 0;
  std::string army_notice;
  uint32_t legion_arena_cup = 0;
  uint32_t lvl_cup = 0;
  uint32_t group_type = 0;
  uint32_t last_lvl_serial = 0;
  uint32_t lvl_serial = 0;
};

// The player's own clan; it lives for the whole run. Army, legion and corps are three words for it. All
// lists begin with the oldest entry.
class Corps {
 public:
  static constexpr uint32_t ACCESS_FOUNDER = 9;
  static constexpr uint32_t ACCESS_MANAGER = 8;
  static constexpr uint32_t ACCESS_KICKADD = 5;
  static constexpr uint32_t ACCESS_ADDONLY = 4;
  static constexpr uint32_t ACCESS_MEMBER = 1;
  // From the founder down.
  static constexpr std::array<uint32_t, 5> access_vector{ACCESS_FOUNDER, ACCESS_MANAGER, ACCESS_KICKADD, ACCESS_ADDONLY,
                                                         ACCESS_MEMBER};

  // What changed, for the two hooks that take a number.
  enum Event : uint32_t {
    EVENT_TYPE_USERINFO_CHANGE = 1,
    EVENT_TYPE_FINISH_A_BATTLE = 2,
    EVENT_TYPE_GOT_ARMY_INFO = 3,
    EVENT_TYPE_CURRENT_LEAVE_ARMY = 4,
    EVENT_TYPE_JOIN_ARMY = 5,
    EVENT_TYPE_KICK_OUT_ARMY = 6,
    EVENT_TYPE_RESPONSED_JOIN_ARMY = 7,
    EVENT_TYPE_ACCESS_CHANGED = 8,
    EVENT_TYPE_MODE_CHANGED = 9,
    EVENT_TYPE_NAME_CHANGED = 10,
  };

  static Corps& instance() { return Application::current()->ensure<Corps>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in ClanRequests.cpp

  // With the lobby session, from its creation to its end: it hears everything that the server tells.
  void initiate(Connection* connection);
  void terminate();

  uint32_t id = 0;  // of the clan; 0 without one
  std::shared_ptr<ArmyInfo> info;
  std::vector<std::shared_ptr<XMO_Army_Info_members_info>> members;
  bool hasAllMembers = false;  // whoever has just joined knows only those who came later
  std::vector<std::shared_ptr<XMO_Army_Message>> messages;
  std::vector<std::shared_ptr<XMO_Army_Gage_Message>> gage_messages;
  std::vector<std::shared_ptr<XMO_Legion_Arena_Message>> legion_team_messages;
  XMO_Legion_Arena_Result_Messages legion_history_messages;
  std::vector<LegionNewsXMO> legion_messages;                      // the channel: all three lists together
  std::vector<std::shared_ptr<XMO_Army_Message>> backup_messages;  // while the player reports somebody
  size_t message_limit_count = 50;                                 // of every list; 0 is without end

  struct Role {
    uint32_t id = 0;
    std::string nickname;
    std::string nationality;
    uint32_t rankLevel = 0;
  };
  Role role;  // the player's own, as the server last told it

  // One listener each, or none.
  std::function<void(const LegionNewsXMO&)> eventAddMessage;
  std::function<void(const LegionNewsXMO&)> eventChangeMessage;
  std::function<void(const LegionNewsXMO*)> eventRemoveMessage;  // null: all of them
  std::function<void()> eventOnArmyRefresh;
  std::function<void(Event)> eventInfoChanged;
  std::function<void(Event)> eventMemberChanged;

  Signal<> signalCleared{"Corps.cleared"};        // the channel: others come, or none
  Signal<bool> signalMayAdmit{"Corps.mayAdmit"};  // whether the player may answer requests to join
  Signal<> signalLeft{"Corps.left"};
  Signal<> signalMembership{"Corps.membership"};  // the player was taken in, or thrown out

  // A hook may set and clear hooks, its own among them.
  template <class... Taken, class... Args>
  static void raise(const std::function<void(Taken...)>& hook, Args&&... args) {
    if (const auto running = hook) running(std::forward<Args>(args)...);
  }

  // Both are false while there is no connection.
  bool sendChatMessage(const std::string& text);
  bool sendMessageToGameServer(const XMO_Interface& message);
  // For messages that the client makes itself: -1, -2, …
  int32_t nextLocalId() { return --localId_; }

  void pushMessage(const std::shared_ptr<XMO_Army_Message>& message) { push(messages, message); }
  void pushGageMessage(const std::shared_ptr<XMO_Army_Gage_Message>& message) { push(gage_messages, message); }
  void pushLegionArenaMessage(const std::shared_ptr<XMO_Legion_Arena_Message>& message) {
    push(legion_team_messages, message);
  }
  void pushLegionArenaResultMessage(const XMO_Legion_Arena_Result_Message& message);

  // Replies.
  void takeExploits(const XMO_Army_Info& army);
  void takeOfflineMessages(const XMO_Offline_Message& all);

  // From both lists.
  void removeMessage(int32_t messageId);

  // Messages that the player reported are not shown again in this run.
  void ban(int32_t messageId);
  bool isMsgBanned(int32_t messageId) const;

  // Orders of the lists, for std::stable_sort. Messages go by id where both have one of the server's, else by time;
  // the channel goes by time alone. What cannot be compared stays as it came.
  static bool isBefore(int32_t idA, std::string_view timeA, int32_t idB, std::string_view timeB);
  static bool sortLegionNewsInfo(const LegionNewsXMO& a, const LegionNewsXMO& b);
  // The best first. The clan screens order the members of other clans by them too.
  using Member = std::shared_ptr<XMO_Army_Info_members_info>;
  static bool sortMembers(const Member& a, const Member& b) { return a->exploit_score > b->exploit_score; }
  static bool sortMembersOfLegionVsLegionCup(const Member& a, const Member& b) { return a->lvl_cup > b->lvl_cup; }

  // Also of the player.
  void resetValues();
  void leaveClan();
  template <class List>
  void trim(List& list) const {
    if (message_limit_count == 0 || list.size() <= message_limit_count) return;
    list.erase(list.begin(), list.end() - static_cast<ptrdiff_t>(message_limit_count));
  }

 private:
  void onMessageArrival(Connection&, const MessagePtr& message);
  template <class Message>
  void push(std::vector<std::shared_ptr<Message>>& list, const std::shared_ptr<Message>& message);

  std::weak_ptr<Connection> connection_;
  Handle hook_;
  std::vector<int32_t> banList_;
  int32_t localId_ = 0;
};

}  // namespace karvo
