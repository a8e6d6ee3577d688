// What the server tells of the player's own clan, applied to its model.

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>

#include "base/Configuration.h"
#include "base/Log.h"
#include "lobby/Lists.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Corps.h"
#include "net/ServerLog.h"
#include "net/packet/Copy.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

using Event = Corps::Event;

// The first entry with that number, or null.
template <class Message>
std::shared_ptr<Message> withId(const SharedList<Message>& list, int32_t id) {
  return firstOf(list, [id](const auto& message) { return message->msg_id == id; });
}

// Finds the entry by kind and number together and returns an iterator, so that callers can erase
// it. The end means that there is none.
template <class Message>
auto inChannel(Corps& corps, int32_t id) {
  return std::find_if(corps.legion_messages.begin(), corps.legion_messages.end(), [id](const auto& news) {
    return std::holds_alternative<std::shared_ptr<Message>>(news) && newsId(news) == id;
  });
}

// False where no kept message has that number. The channel may have kept it longer than its own list.
template <class Message>
bool renew(Corps& corps, const SharedList<Message>& list, const Message& message) {
  const auto entry = inChannel<Message>(corps, message.msg_id);
  // Writes into the shared object instead of putting a new pointer in its place, so everyone who
  // holds the message sees the new content.
  if (entry != corps.legion_messages.end()) *std::get<std::shared_ptr<Message>>(*entry) = message;
  const auto kept = withId(list, message.msg_id);
  if (kept) *kept = message;
  // Speaks of the message's own list alone. An entry found only in the channel is updated as well,
  // yet the answer is false.
  return kept != nullptr;
}

// The model comes first, so the hook finds the message in it. If the channel is full, pushMessage
// has already raised the removal of the oldest entry by then.
void add(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  corps.pushMessage(message);
  Corps::raise(corps.eventAddMessage, message);
}

// Numbers that follow each other, parted by commas; what comes behind the last one does not matter.
template <size_t count>
std::optional<std::array<uint32_t, count>> numbersIn(std::string_view text) {
  // With two numbers wanted, "3,12" gives 3 and 12, and "3x,12" gives the same, as reading goes on
  // behind the comma. "3" alone gives nothing: the text is used up and the second reading fails. A
  // sign, a leading space or a number too large for 32 bits fails as well.
  std::array<uint32_t, count> numbers{};
  for (auto& number : numbers) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc()) return {};
    const size_t comma = text.find(',');
    text.remove_prefix(comma == text.npos ? text.size() : comma + 1);
  }
  return numbers;
}

// Mends the icon in place, so call it before the value is copied or shown. The log names the
// message and member that came with 0.
void requireIcon(uint32_t& icon, const char* message, const char* member = "match_army_icon") {
  if (icon != 0) return;
  icon = 1;
  ServerLog::pushLog(ServerLog::TYPE_ERROR, message, std::string(member) + " is 0!");
}

std::shared_ptr<XMO_Army_Info_members_info> memberOf(const Corps& corps, uint32_t role) {
  return firstOf(corps.members, [role](const auto& member) { return member->role_id == role; });
}

// The sort is stable, so members with equal exploits keep their order and do not jump about on
// screen.
void sortMembers(Corps& corps) { std::stable_sort(corps.members.begin(), corps.members.end(), Corps::sortMembers); }

// The info hook is raised in any case, since the count of members belongs to the info. The member
// hook is raised only if an entry of the list was touched.
void tellOfMembers(Corps& corps, Event event, bool isMemberKnown = true) {
  Corps::raise(corps.eventInfoChanged, event);
  if (isMemberKnown) Corps::raise(corps.eventMemberChanged, event);
}

// Works for newcomers and for roles already listed. A known member's entry is reset and filled
// again, so nobody stands in the list twice, and those who hold the pointer see the new values.
void addMember(Corps& corps, const XMO_Army_Message& message, uint32_t onlineState, Event event) {
  auto member = memberOf(corps, message.sender_id);
  const bool isNew = member == nullptr;
  if (isNew) corps.members.push_back(member = std::make_shared<XMO_Army_Info_members_info>());
  *member = {};
  member->role_id = message.sender_id;
  member->online_state = onlineState;
  member->role_nickname = message.sender_nickname;
  member->role_nationality = message.sender_nationality;
  member->role_rank_level = message.sender_rank_level;
  member->join_time = message.send_time;
  member->access = Corps::ACCESS_MEMBER;
  sortMembers(corps);
  if (corps.info) {
    auto& total = corps.info->total_member;
    // With the full list its size is the truth. Otherwise the server's count is carried on: 20
    // becomes 21 for a new member and stays 20 if the role was listed already.
    total = corps.hasAllMembers ? static_cast<uint32_t>(corps.members.size()) : total + isNew;
  }
  tellOfMembers(corps, event);
}

void removeMember(Corps& corps, uint32_t role) {
  const auto member = memberOf(corps, role);
  // For an unknown role the pointer is null and matches no entry, so nothing is erased.
  std::erase(corps.members, member);
  if (corps.info) {
    auto& total = corps.info->total_member;
    // While the list is incomplete, even an unknown member lowers the count, say from 20 to 19.
    // The comparison yields 0 or 1 and keeps a count of 0 from wrapping around.
    total = corps.hasAllMembers ? static_cast<uint32_t>(corps.members.size()) : total - (total > 0);
  }
  tellOfMembers(corps, Corps::EVENT_TYPE_KICK_OUT_ARMY, member != nullptr);
}

// The text carries mode and icon: "3,12" opens the clan and gives it icon 12. If it cannot be
// read, neither the model nor the channel changes.
void changeMode(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  const auto numbers = numbersIn<2>(message->msg_matter);
  if (!numbers) return;
  if (corps.info) {
    corps.info->army_mode = (*numbers)[0];
    corps.info->army_icon = (*numbers)[1];
  }
  Corps::raise(corps.eventInfoChanged, Corps::EVENT_TYPE_MODE_CHANGED);
  add(corps, message);
}

// oper_id is the member whose level changes, sender_id is whoever changed it. If the member is not
// listed, the line still appears in the channel.
void changeAccess(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  const auto numbers = numbersIn<1>(message->msg_matter);
  if (!numbers) return;
  // Keeps the two flags in step with the level: 9 sets both, 8 makes a manager only, and 5, 4 or 1
  // clear both.
  const auto setLevel = [](XMO_Army_Info_members_info& member, uint32_t level) {
    member.access = level;
    member.is_founder = level == Corps::ACCESS_FOUNDER;
    member.is_manager = level == Corps::ACCESS_FOUNDER || level == Corps::ACCESS_MANAGER;
  };
  if (const auto member = memberOf(corps, message->oper_id)) {
    const uint32_t level = (*numbers)[0];
    // There is one founder: whoever passes this on becomes a manager.
    const auto former = memberOf(corps, message->sender_id);
    // The former founder steps down before the new level is set. Should both be the same member,
    // the level from the message is the one that remains.
    if (level == Corps::ACCESS_FOUNDER && former) setLevel(*former, Corps::ACCESS_MANAGER);
    setLevel(*member, level);
    sortMembers(corps);
    Corps::raise(corps.eventMemberChanged, Corps::EVENT_TYPE_ACCESS_CHANGED);
  }
  add(corps, message);
}

// The answer bears the number of the request, so the request's line turns into the answer and no
// second line appears. If the request is no longer kept, nothing is shown.
void answerRequest(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  if (renew(corps, corps.messages, *message)) Corps::raise(corps.eventChangeMessage, message);
}

void withdraw(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  // Has to be asked before the removal, as afterwards the message would never be found.
  const bool isKept = withId(corps.messages, message->msg_id) != nullptr;
  corps.removeMessage(message->msg_id);
  const LegionNewsXMO entry = message;
  if (isKept) Corps::raise(corps.eventRemoveMessage, &entry);
}

// Applies a clan message by its kind. The take() overloads share one pattern: news of another clan
// is dropped first, then the model changes, then the hooks hear of it.
void take(Corps& corps, const std::shared_ptr<XMO_Army_Message>& message) {
  if (message->army_id != corps.id) return;
  // The player's own joining and leaving are handled by the overloads for XMO_Army_Join_Succeed
  // and XMO_Army_Part_Succeed, which replace or empty the whole model. Here they would only add a
  // line and a member on top.
  const bool isOwn = message->sender_id == corps.role.id;
  switch (message->msg_type) {
    case MSG_TYPE_CHITCHAT:
      if (!configuration().isApplicationKoreaLaunch()) add(corps, message);
      break;
    case MSG_TYPE_REQUEST_JOIN:
    case MSG_TYPE_LEGION_NAME_CHANGED:
    case MSG_TYPE_LEGION_ANC_CHANGED:
      add(corps, message);
      break;
    case MSG_TYPE_JOIN:
      if (isOwn) break;
      add(corps, message);
      addMember(corps, *message, 1, Corps::EVENT_TYPE_JOIN_ARMY);
      break;
    case MSG_TYPE_PART:
      if (isOwn) break;
      add(corps, message);
      removeMember(corps, message->sender_id);
      break;
    case MSG_TYPE_RESPONSED_JOIN:
      // The member is added before the request's line changes, so a listener to that change
      // already finds the newcomer in the list.
      addMember(corps, *message, message->online_state, Corps::EVENT_TYPE_RESPONSED_JOIN_ARMY);
      answerRequest(corps, message);
      break;
    case MSG_TYPE_REFUSE_JOIN:
      answerRequest(corps, message);
      break;
    case MSG_TYPE_MODE_CHANGED:
      changeMode(corps, message);
      break;
    case MSG_TYPE_KICK_OUT:
      // The player's own end comes as XMO_Army_KickOut.
      if (message->oper_id == corps.role.id) break;
      add(corps, message);
      removeMember(corps, message->oper_id);
      break;
    case MSG_TYPE_ACCESS_CHANGED:
      changeAccess(corps, message);
      break;
    case MSG_TYPE_PLAYER_JOINED_ARMY:
      withdraw(corps, message);
      break;
    default:
      logWarning("Clan news of kind {} are dropped: take() does not know them", message->msg_type);
      break;
  }
}

// A new challenge or a received one is added; the later kinds renew the entry with the same
// number. If that entry is no longer kept, they raise no hook.
void take(Corps& corps, const std::shared_ptr<XMO_Army_Gage_Message>& message) {
  if (message->army_id != corps.id) return;
  switch (message->msg_type) {
    case MSG_TYPE_GAGE_TEAM_REQUEST:
    case MSG_TYPE_GAGE_TEAM_BEREQUEST:
      corps.pushGageMessage(message);
      Corps::raise(corps.eventAddMessage, message);
      break;
    case MSG_TYPE_GAGE_TEAM_CALLING:
      // The call stands at the newest end, beside the challenge that it follows.
      if (renew(corps, corps.gage_messages, *message)) Corps::raise(corps.eventAddMessage, message);
      break;
    default:
      // Relies on the order of the enumerators: everything from REFUSE to CLOSED counts as a new
      // state of a known challenge. A new kind placed between them would be treated so too, unless
      // it gets a case of its own above.
      if (message->msg_type < MSG_TYPE_GAGE_TEAM_REFUSE || message->msg_type > MSG_TYPE_GAGE_TEAM_CLOSED) break;
      if (renew(corps, corps.gage_messages, *message)) Corps::raise(corps.eventChangeMessage, message);
      break;
  }
}

// A known number renews its entry and ends there. An unknown one is added, and may take the place
// of an earlier entry, which old_msg_id names; 0 means that it replaces none.
void take(Corps& corps, const std::shared_ptr<XMO_Legion_Arena_Message>& message) {
  if (message->army_id != corps.id) return;
  if (renew(corps, corps.legion_team_messages, *message)) {
    Corps::raise(corps.eventChangeMessage, message);
    return;
  }
  corps.pushLegionArenaMessage(message);
  Corps::raise(corps.eventAddMessage, message);
  if (message->old_msg_id == 0) return;
  // If the old entry is gone already, withId gives null and nothing is erased.
  std::erase(corps.legion_team_messages, withId(corps.legion_team_messages, message->old_msg_id));
  const auto old = inChannel<XMO_Legion_Arena_Message>(corps, message->old_msg_id);
  if (old != corps.legion_messages.end()) corps.legion_messages.erase(old);
  const auto replaced = std::make_shared<XMO_Legion_Arena_Message>();
  replaced->msg_id = message->old_msg_id;
  const LegionNewsXMO entry = replaced;
  Corps::raise(corps.eventRemoveMessage, &entry);
}

// Results go into the history only; they are no part of the channel and raise no hook. The icon is
// mended first because the history stores a copy.
void take(Corps& corps, const std::shared_ptr<XMO_Legion_Arena_Result_Message>& result) {
  if (result->army_id != corps.id) return;
  requireIcon(result->match_army_icon, "XMO_Legion_Arena_Result_Message");
  corps.pushLegionArenaResultMessage(*result);
}

void take(Corps& corps, const std::shared_ptr<XMO_Login_Succeed>& login) {
  // Another role has another clan, or none.
  if (corps.id == 0 || (corps.role.id != 0 && corps.role.id != login->role_id)) corps.resetValues();
  corps.role.id = login->role_id;
}

// Renews the whole role on each arrival. The number 0 for the clan changes nothing here; leaving
// is told by other messages.
void take(Corps& corps, const std::shared_ptr<XMO_Attribute_Info_200>& player) {
  corps.role = {player->role_id, player->nickname, player->nationality, player->rank_level};
  if (player->army_id == 0) return;
  const bool isNew = corps.id == 0;
  corps.id = player->army_id;
  // Asked only when the clan first becomes known. The number must be set before, as the overload
  // for XMO_Army_Info drops the answer if it does not match.
  if (isNew) corps.sendMessageToGameServer(XMO_Army_ViewInfo());
}

// The role is updated even if the player is not in the list of members, since chat lines and
// notices are made from it.
void take(Corps& corps, const std::shared_ptr<XMO_UserInfo_Change>& change) {
  corps.role.nickname = change->role_nickname;
  corps.role.nationality = change->nationality;
  const auto member = memberOf(corps, corps.role.id);
  if (!member) return;
  member->role_nickname = change->role_nickname;
  member->role_nationality = change->nationality;
  Corps::raise(corps.eventMemberChanged, Corps::EVENT_TYPE_USERINFO_CHANGE);
}

void take(Corps& corps, const std::shared_ptr<XMO_GameResult_200>& result) {
  corps.role.rankLevel = result->rank_level_new;
  const auto member = memberOf(corps, corps.role.id);
  if (!member) return;
  member->role_rank_level = result->rank_level_new;
  // The result brings the gain of one battle, so it is added: 100 and a gain of 30 make 130. The
  // rank, in contrast, comes as the new value.
  member->exploit_score += result->exploit;
  Corps::raise(corps.eventMemberChanged, Corps::EVENT_TYPE_FINISH_A_BATTLE);
}

// What the full list of news says of the clan, too.
template <class Message>
void describe(ArmyInfo& info, const Message& message) {
  // Serves both XMO_Army_Info and XMO_Army_Message_List, so it may use only fields that both have.
  // Notice and cup values are left to the caller; thus a list of news does not wipe them.
  info.army_id = message.army_id;
  info.army_name = message.army_name;
  info.army_level = message.army_level;
  info.army_icon = message.army_icon;
  info.army_mode = message.army_mode;
  info.limit_member = message.limit_member;
  info.total_member = message.total_member;
  info.total_exploit = message.total_exploit;
  info.create_time = message.create_time;
  info.founder_name = message.founder_name;
  info.has_legion_cup = message.has_legion_cup;
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_Info>& army) {
  // The same message also answers views of other clans, which must not overwrite the player's own.
  if (corps.id == 0 || army->army_id != corps.id) return;
  // A new object rather than the old one refilled: whoever still holds the former info keeps it
  // unchanged.
  corps.info = std::make_shared<ArmyInfo>();
  describe(*corps.info, *army);
  corps.info->army_notice = army->army_notice;
  corps.info->legion_arena_cup = army->legion_arena_cup;
  corps.info->lvl_cup = army->lvl_cup;
  corps.info->group_type = army->group_type;
  corps.info->last_lvl_serial = army->last_lvl_serial;
  corps.info->lvl_serial = army->lvl_serial;
  corps.members.clear();
  for (const auto& member : army->members) {
    // If the server names a role twice, the first entry counts. Otherwise the size of the list
    // would give a wrong total later.
    if (memberOf(corps, member.role_id)) continue;
    corps.members.push_back(std::make_shared<XMO_Army_Info_members_info>(member));
  }
  // From here on addMember and removeMember take the total from the size of the list.
  corps.hasAllMembers = true;
  sortMembers(corps);
  tellOfMembers(corps, Corps::EVENT_TYPE_GOT_ARMY_INFO);
  corps.sendMessageToGameServer(XMO_Army_Message_GetList());
}

// Makes messages of the entries of a full list and returns them in their order, without the oldest that are too many.
template <class Message, class Entry, class Test>
SharedList<Message> listOf(const Corps& corps, const std::vector<Entry>& entries, Test isShown) {
  // The order of steps matters: hidden entries are left out first, so they do not use up places,
  // and sorting comes before trim, which cuts from the front. Of 70 shown entries and a limit of
  // 50, the 20 oldest go.
  SharedList<Message> list;
  for (const auto& entry : entries) {
    if (!isShown(entry)) continue;
    copyMembers(entry, *list.emplace_back(std::make_shared<Message>()));
    list.back()->army_id = corps.id;
  }
  std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) {
    return Corps::isBefore(a->msg_id, a->send_time, b->msg_id, b->send_time);
  });
  corps.trim(list);
  return list;
}

// Replaces the whole history. It reads corps.info without a test, so the caller has to create and
// fill that first.
void takeResults(Corps& corps, const XMO_Army_Message_List& all) {
  auto& history = corps.legion_history_messages;
  history = {};
  history.army_id = corps.info->army_id;
  history.army_name = corps.info->army_name;
  history.army_icon = corps.info->army_icon;
  requireIcon(history.army_icon, "XMO_Army_Message_List", "army_icon");
  auto& results = history.result_messages;
  for (const auto& entry : all.legion_arena_result_messages) {
    copyMembers(entry, results.emplace_back());
    requireIcon(results.back().match_army_icon,
                "XMO_Army_Message_List_legion_arena_result_messages_legion_arena_result_info");
  }
  std::stable_sort(results.begin(), results.end(), [](const auto& a, const auto& b) {
    return Corps::isBefore(a.msg_id, a.send_time, b.msg_id, b.send_time);
  });
  // Only after sorting does the front hold the oldest results, which trim removes.
  corps.trim(results);
}

// Replaces all messages with the server's full list. Clan data comes first, as takeResults needs
// it, then the three lists, then the channel built from them; signal and hook follow when
// everything is in place.
void take(Corps& corps, const std::shared_ptr<XMO_Army_Message_List>& all) {
  if (all->army_id != corps.id) return;
  if (!corps.info) corps.info = std::make_shared<ArmyInfo>();
  describe(*corps.info, *all);
  takeResults(corps, *all);
  const bool hidesChat = configuration().isApplicationKoreaLaunch();
  const auto always = [](const auto&) { return true; };
  corps.messages = listOf<XMO_Army_Message>(corps, all->messages, [&](const auto& entry) {
    // A banned message would come back with every full list if it were not left out here. The chat
    // is hidden by the same setting as in the overload for single messages.
    return !corps.isMsgBanned(entry.msg_id) && !(hidesChat && entry.msg_type == MSG_TYPE_CHITCHAT);
  });
  corps.gage_messages = listOf<XMO_Army_Gage_Message>(corps, all->gage_messages, always);
  corps.legion_team_messages = listOf<XMO_Legion_Arena_Message>(corps, all->legion_arena_messages, always);

  auto& channel = corps.legion_messages;
  // Copies the pointers, not the messages, so that renew() and others change the list and the
  // channel at once.
  channel.assign(corps.messages.begin(), corps.messages.end());
  channel.insert(channel.end(), corps.gage_messages.begin(), corps.gage_messages.end());
  channel.insert(channel.end(), corps.legion_team_messages.begin(), corps.legion_team_messages.end());
  // Entries with equal or unreadable times keep the order of insertion: clan messages, challenges,
  // arena.
  std::stable_sort(channel.begin(), channel.end(), Corps::sortLegionNewsInfo);
  // Three lists of 50 can make 150 entries, of which the newest 50 stay. A message cut here may
  // still be in its own list.
  corps.trim(channel);
  corps.signalCleared.execute();
  Corps::raise(corps.eventOnArmyRefresh);
}

void take(Corps& corps, const std::shared_ptr<XMO_New_LegionName>& change) {
  if (!corps.info) return;
  corps.info->army_name = change->legion_name;
  Corps::raise(corps.eventInfoChanged, Corps::EVENT_TYPE_NAME_CHANGED);
}

// Shared by founding and joining, whose messages have the same fields. It builds a fresh model
// from the little that the welcome tells; the members stay empty and hasAllMembers false until an
// XMO_Army_Info comes.
template <class Welcome>
void enter(Corps& corps, const Welcome& welcome) {
  // Has to come first, since it sets the number to 0 and clears the lists that are filled below.
  corps.leaveClan();
  corps.id = welcome.army_id;
  corps.info = std::make_shared<ArmyInfo>();
  corps.info->army_name = welcome.army_name;
  corps.info->army_icon = welcome.army_icon;
  corps.info->has_legion_cup = welcome.has_legion_cup;
  auto& history = corps.legion_history_messages;
  history.army_id = welcome.army_id;
  history.army_name = welcome.army_name;
  history.army_icon = welcome.army_icon;
  corps.sendMessageToGameServer(XMO_Army_Message_GetList());
  if (auto* player = PlayerAccount::player()) {
    player->join_army_time = welcome.join_army_time;
    // Only ever set here; a welcome without the bonus leaves an earlier one in place.
    if (welcome.has_join_army_bonus != 0) player->has_join_army_bonus = 1;
    // The first clan brings diamonds.
    if (welcome.money_bonus != 0) {
      PlayerAccount::instance().setDiamond(welcome.money_current, welcome.role_message_id, true);
    }
  }
  Corps::raise(corps.eventInfoChanged, Corps::EVENT_TYPE_GOT_ARMY_INFO);
  corps.signalMembership.execute();
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_Create_Succeed>& created) { enter(corps, *created); }
void take(Corps& corps, const std::shared_ptr<XMO_Army_Join_Succeed>& joined) { enter(corps, *joined); }

// Empties the model, then has all rows removed by the null entry. The role stays, so callers can
// still name the player in a notice.
void leave(Corps& corps) {
  corps.leaveClan();
  Corps::raise(corps.eventRemoveMessage, nullptr);
  corps.signalLeft.execute();
}

void tellOfLeaving(Corps& corps) {
  tellOfMembers(corps, Corps::EVENT_TYPE_CURRENT_LEAVE_ARMY);
  Corps::raise(corps.eventOnArmyRefresh);
}

// A line that only this client knows of.
void note(Corps& corps, const std::shared_ptr<XMO_Army_Message>& notice, ArmyNews kind, const std::string& time) {
  // The local number is negative, so it cannot meet one of the server's and isBefore sorts the
  // line by its time, which does come from the server.
  notice->msg_id = corps.nextLocalId();
  notice->msg_type = kind;
  notice->send_time = notice->oper_time = time;
  corps.messages.push_back(notice);
  corps.legion_messages.emplace_back(notice);
  Corps::raise(corps.eventAddMessage, notice);
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_Part_Succeed>&) {
  leave(corps);
  tellOfLeaving(corps);
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_KickOut>& end) {
  // Must run before the notice is made: it clears the channel and would take the notice with it.
  // Afterwards the notice is the one line left, telling the player who ended the membership.
  leave(corps);
  auto notice = std::make_shared<XMO_Army_Message>();
  notice->sender_id = end->oper_id;
  notice->sender_nickname = end->oper_nickname;
  notice->sender_nationality = end->oper_nationality;
  notice->sender_rank_level = end->oper_rank_level;
  notice->oper_id = corps.role.id;
  notice->oper_nickname = corps.role.nickname;
  note(corps, notice, MSG_TYPE_KICK_OUT, end->oper_time);
  corps.signalMembership.execute();
  tellOfLeaving(corps);
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_Join_Failed>& refusal) {
  // Other failures leave no line in the channel. A refusal without the role that refused is
  // skipped too, as the line could not name anybody.
  if (refusal->failed_description != "SERVER_ERROR_ARMY_REJECTED" || refusal->oper_id == 0) return;
  auto notice = std::make_shared<XMO_Army_Message>();
  // The player, who was turned down, stands as the sender, just as takeOfflineMessages does for a
  // refusal told later.
  notice->sender_id = corps.role.id;
  notice->sender_nickname = corps.role.nickname;
  notice->sender_nationality = corps.role.nationality;
  notice->sender_rank_level = corps.role.rankLevel;
  notice->oper_id = refusal->oper_id;
  notice->oper_nickname = refusal->oper_nickname;
  note(corps, notice, MSG_TYPE_REFUSE_JOIN, refusal->oper_time);
}

void take(Corps& corps, const std::shared_ptr<XMO_Army_Access_Changed>& change) {
  const auto& levels = Corps::access_vector;
  // Levels 9, 8, 5 and 4 may admit; 1 may not, and neither may a number that access_vector lacks,
  // such as 7.
  const bool mayAdmit = change->cur_access != Corps::ACCESS_MEMBER &&
                        std::find(levels.begin(), levels.end(), change->cur_access) != levels.end();
  if (change->role_id == RoleManager::currentRoleID()) corps.signalMayAdmit.execute(mayAdmit);
}

// Tries the kinds one after the other. takeAs gives true for the first that fits, and the fold
// over || stops there, so a message is taken once at most; one that fits none is ignored.
template <class... Kinds>
void dispatch(Corps& corps, const MessagePtr& message) {
  const auto takeAs = [&]<class Kind>(std::shared_ptr<Kind> told) {
    if (told) take(corps, told);
    return told != nullptr;
  };
  (takeAs(as<Kinds>(message)) || ...);
}

}  // namespace

// A new kind of message needs both a take() overload and a place in this list; without the latter
// it is dropped in silence.
void Corps::onMessageArrival(Connection&, const MessagePtr& message) {
  dispatch<XMO_Army_Message, XMO_Army_Gage_Message, XMO_Legion_Arena_Message, XMO_Legion_Arena_Result_Message,
           XMO_Login_Succeed, XMO_Attribute_Info_200, XMO_UserInfo_Change, XMO_GameResult_200, XMO_Army_Info,
           XMO_Army_Message_List, XMO_Army_Access_Changed, XMO_Army_Create_Succeed, XMO_Army_Join_Succeed,
           XMO_Army_Part_Succeed, XMO_Army_KickOut, XMO_Army_Join_Failed, XMO_New_LegionName>(*this, message);
}

}  // namespace karvo
