/*
 * Answers what players ask about clans: finding, founding, joining and leaving them, managing
 * their members and reading their news. A handler that needs membership gets the clan from
 * armyOf(), which also checks the caller's access, and returns the reason for a refusal as text,
 * or an empty text when it went well. Changes to a clan mostly end in post(), which stores a news
 * entry and sends it to the connected members. A request to join is itself such an entry, and
 * answering it changes that entry in place. A player's army_id and the clan's member list must
 * agree, so addMember() and removeMember() change both.
 */
#include "server/lobby/clan/Clans.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/ZQUtility.h"
#include "net/Frame.h"
#include "net/ServerLog.h"
#include "net/packet/Clan.h"
#include "rules/Names.h"
#include "server/lobby/Player.h"
#include "server/lobby/chat/Chat.h"
#include "server/lobby/clan/ClanNews.h"
#include "server/lobby/clan/Company.h"
#include "server/lobby/progress/Progress.h"
#include "system/Clock.h"

namespace karvo {

namespace {

constexpr char unknown[] = "SERVER_ERROR_UNKNOWN";
constexpr char noAccess[] = "SERVER_ERROR_ARMY_NO_ACCESS";
constexpr char noArmy[] = "SERVER_ERROR_ARMY_NOT_EXIST";
constexpr size_t mostMessages = 60;
constexpr uint32_t mostClans = 100;

using namespace clan;

std::string timeText() { return utcDateText(wallClockMilliseconds()); }

// The clan of the caller, who must have at least that access; null with the reason.
StoredArmy* armyOf(Call& call, uint32_t access, std::string& refusal) {
  // The player's army_id and the clan's member list both have to confirm the membership. A player
  // with an id but no place in the list is refused as if there were no clan.
  auto* army = call.lobby.world.army(call.player.army_id);
  const auto* member = army ? memberOf(*army, call.player.role_id) : nullptr;
  if (!member) {
    refusal = noArmy;
  } else if (member->access < access) {
    refusal = noAccess;
  } else {
    return army;
  }
  return nullptr;
}

// A stored entry keeps these values as they were when it was posted, rank and online state
// included.
void setSender(const Lobby& lobby, const StoredPlayer& sender, XMO_Army_Message& message) {
  message.sender_id = sender.role_id;
  message.sender_nickname = sender.nickname;
  message.sender_nationality = sender.nationality;
  message.sender_rank_level = rankOf(lobby, sender);
  message.online_state = onlineStateOf(lobby, sender);
}

// Message types differ in the operator fields they have. The nickname and nationality are filled
// in only for types that have them, which is decided at compile time.
template <class Message>
void setOperator(const StoredPlayer& who, Message& message) {
  message.oper_id = who.role_id;
  message.oper_time = timeText();
  if constexpr (requires { message.oper_nickname; }) message.oper_nickname = who.nickname;
  if constexpr (requires { message.oper_nationality; }) message.oper_nationality = who.nationality;
}

// Adds an entry to the clan's news, or changes the one with that id, and tells the members.
void post(Lobby& lobby, StoredArmy& army, ArmyNews kind, const StoredPlayer& sender, const std::string& matter = {},
          const StoredPlayer* about = nullptr, int32_t id = 0) {
  auto& news = army.messages;
  // Id 0 asks for a new entry. An id that has dropped out of the news meanwhile also leads to a
  // new entry, under a new number.
  auto entry = std::find_if(news.begin(), news.end(), [&](const auto& m) { return id != 0 && m.msg_id == id; });
  if (entry == news.end()) {
    if (news.size() >= mostMessages) news.erase(news.begin());
    entry = news.emplace(news.end());
    // Clients keep the numbers that a player reported, whatever clan comes next.
    entry->msg_id = static_cast<int32_t>(lobby.world.newID());
    entry->send_time = timeText();
  }
  // A changed entry keeps its number, its time and its place in the list, but its sender is
  // overwritten below. Whoever answers a request therefore passes the applicant as sender and the
  // answering member as about.
  entry->army_id = army.army_id;
  entry->msg_type = kind;
  entry->msg_matter = matter;
  setSender(lobby, sender, *entry);
  if (about) setOperator(*about, *entry);
  tellMembers(lobby, army, *entry);
}

// For somebody who is not there to hear it.
void leaveWord(Lobby& lobby, StoredPlayer& player, OfflineNews kind, const StoredPlayer& from, const StoredArmy& army,
               int32_t number) {
  if (player.is_robot) return;
  if (player.messages.size() >= mostMessages) player.messages.erase(player.messages.begin());
  auto& word = player.messages.emplace_back();
  word.msg_id = static_cast<int32_t>(lobby.world.newID());
  word.msg_type = LEGION_TYPE;
  word.msg_sub_type = kind;
  word.msg_time = timeText();
  word.src_id = static_cast<int32_t>(army.army_id);
  word.src_name = army.army_name;
  word.matter_number = number;
  word.matter_string = std::to_string(number);
  word.role_id = static_cast<int32_t>(from.role_id);
  word.role_nickname = from.nickname;
  word.role_nationality = from.nationality;
  word.role_rank = static_cast<int32_t>(rankOf(lobby, from));
}

// post() changes the kind of a request when it is answered, so this matches open requests only.
bool isRequestOf(const StoredPlayer& player, const XMO_Army_Message& news) {
  return news.msg_type == MSG_TYPE_REQUEST_JOIN && news.sender_id == player.role_id;
}

// Whoever has found a clan asks no other, and this one only what is being answered.
void withdrawRequests(Lobby& lobby, const StoredPlayer& player, int32_t answered) {
  for (auto& army : lobby.world.armies) {
    std::erase_if(army.messages, [&](const XMO_Army_Message& request) {
      // The request being answered stays, because post() still has to find it by its id and change
      // it. onCreate() and onJoin() answer none and leave the id at 0.
      if (!isRequestOf(player, request) || request.msg_id == answered) return false;
      auto news = request;
      news.msg_type = MSG_TYPE_PLAYER_JOINED_ARMY;
      tellMembers(lobby, army, news);
      return true;
    });
  }
}

// The first clan brings diamonds.
template <class Answer>
void admit(Lobby& lobby, StoredPlayer& player, StoredArmy& army, uint32_t access, Answer& answer, int32_t request = 0) {
  withdrawRequests(lobby, player, request);
  // The member is added before the clan is copied, so that the answer already shows the newcomer.
  addMember(lobby, army, player, access);
  copyMembers(army, answer);
  // exchange() sets the mark and returns its old value, so the bonus is paid once for each player,
  // even if that player joins another clan later.
  if (!std::exchange(player.has_join_army_bonus, 1)) {
    answer.money_bonus = static_cast<uint32_t>(lobby.content.number("first_army_diamond"));
    earn(player, {.money = answer.money_bonus});
  }
  answer.has_join_army_bonus = 1;
  answer.join_army_time = static_cast<int32_t>(lobby.now());
}

// Names are compared exactly here, unlike in a search. A clan's own present name counts as taken
// too, so renaming it to the same name is refused.
std::string checkClanName(const Lobby& lobby, const std::string& name) {
  if (auto fault = checkName(name); !fault.empty()) return fault;
  const auto& armies = lobby.world.armies;
  const bool isTaken = std::any_of(armies.begin(), armies.end(), [&](const auto& a) { return a.army_name == name; });
  return isTaken ? "SERVER_ERROR_NAME_TAKEN" : "";
}

bool isMode(uint32_t mode) { return mode >= Closed && mode <= Public; }

// The flag changes the total score alone. The level goes by the whole score in either case.
template <class Answer>
void describeClan(const StoredArmy& army, bool isSeason, Answer& answer) {
  copyMembers(army, answer);
  answer.army_level = clanLevel(army);
  answer.limit_member = memberLimit;
  answer.total_member = static_cast<uint32_t>(army.members.size());
  answer.total_exploit = scoreOf(army, isSeason);
  answer.create_time = dateText(army.created_at);
}

// Players can't type blanks where they look for a name, nor need they mind its capitals.
std::string searchable(const std::string& name) {
  // "Red Foxes" and "redfoxes" both become "redfoxes". The keyword and the clan's name have to go
  // through here alike, or they would not meet.
  std::string text = ZQUtility::lowerCase(name);
  std::erase(text, ' ');
  return text;
}

std::string onList(Call& call, const XMO_Army_GetList& ask, XMO_Army_List& list) {
  constexpr uint32_t search = 3;
  const auto keyword = searchable(ask.keyword);
  // The clans come by total score, so the limit keeps the best. It counts what is on the list and
  // not what was looked at, so a search goes on down the ranking until enough clans match.
  for (const auto* army : rankedArmies(call.lobby, false)) {
    if (list.armies.size() >= std::min(ask.count, mostClans)) break;
    const bool isMeant = searchable(army->army_name).find(keyword) != std::string::npos;
    if (ask.search_type == search && !isMeant) continue;
    describeClan(*army, false, list.armies.emplace_back());
  }
  return {};
}

std::string onView(Call& call, const XMO_Army_ViewInfo& ask, XMO_Army_Info& info) {
  auto& lobby = call.lobby;
  const auto* army = lobby.world.army(ask.army_id ? ask.army_id : call.player.army_id);
  if (!army) return noArmy;
  const bool isSeason = ask.is_season != 0;
  describeClan(*army, isSeason, info);
  info.lvl_serial = clanLeague::placeOf(lobby, *army);
  // Index i joins the two lists, so the members copied by describeClan() must stand in the order
  // of the stored ones. Where no player is found, the copied fields stay as they are.
  for (size_t i = 0; i < info.members.size(); ++i) {
    const auto& stored = army->members[i];
    auto& member = info.members[i];
    const auto* player = lobby.world.player(stored.role_id);
    if (!player) continue;
    member.role_nickname = player->nickname;
    member.role_nationality = player->nationality;
    member.role_rank_level = rankOf(lobby, *player);
    member.online_state = onlineStateOf(lobby, *player);
    member.join_time = dateText(stored.joined_at);
    member.exploit_score = isSeason ? stored.season_score : stored.exploit_score;
    member.is_founder = stored.access == Founder;
    member.is_manager = stored.access == Manager;
  }
  return {};
}

std::string onCreate(Call& call, const XMO_Army_Create& ask, XMO_Army_Create_Succeed& created) {
  auto& [lobby, peer, player] = call;
  if (player.army_id) return "SERVER_ERROR_ARMY_ALREADY_IN";
  if (rankOf(lobby, player) < lobby.content.number("create_army_rank_level")) return "SERVER_ERROR_RANK_TOO_LOW";
  if (auto refusal = checkClanName(lobby, ask.army_name); !refusal.empty()) return refusal;
  if (!isMode(ask.army_mode) || !lobby.content.table("army_icon").find("icon_id", ask.army_icon)) return unknown;
  // All conditions are checked before this line, so a refusal leaves no clan without members
  // behind.
  auto& army = lobby.world.addArmy();
  copyMembers(ask, army);
  army.created_at = lobby.now();
  army.founder_name = player.nickname;
  admit(lobby, player, army, Founder, created);
  return {};
}

void onJoin(Call& call, const XMO_Army_Join& ask) {
  auto& [lobby, peer, player] = call;
  auto* army = lobby.world.army(ask.army_id);
  // The first reason that applies is the one told. The test for a missing clan has to come before
  // those that read from the clan.
  const char* refusal = !army                                 ? noArmy
                        : player.army_id                      ? "SERVER_ERROR_ARMY_ALREADY_IN"
                        : army->members.size() >= memberLimit ? "SERVER_ERROR_ARMY_FULL"
                        : army->army_mode == Closed           ? "SERVER_ERROR_ARMY_CLOSED"
                                                              : nullptr;
  if (refusal) return lobby.refuse(peer, ask, refusal);
  // Nobody is admitted in this mode. The request waits among the clan's news until a member
  // accepts or refuses it.
  if (army->army_mode == ByRequest) {
    if (textWidth(ask.request_matter) > longestSignature) return lobby.refuse(peer, ask, "SERVER_ERROR_NAME_ILLEGAL");
    // Whoever asks again changes what stands there, or could push all else out of the clan's news.
    const auto& news = army->messages;
    const auto old = std::find_if(news.begin(), news.end(), [&](const auto& m) { return isRequestOf(player, m); });
    post(lobby, *army, MSG_TYPE_REQUEST_JOIN, player, ask.request_matter, nullptr, old == news.end() ? 0 : old->msg_id);
    XMO_Army_Join_WaittingResponse wait;
    wait.army_id = army->army_id;
    return lobby.send(player, wait);
  }
  XMO_Army_Join_Succeed joined;
  admit(lobby, player, *army, Member, joined);
  setOperator(player, joined);
  lobby.send(player, joined);
  // The newcomer is a member by now, so this entry reaches that player too, after the answer.
  post(lobby, *army, MSG_TYPE_JOIN, player);
}

// Tells the member and the clan.
void setAccess(Lobby& lobby, StoredArmy& army, StoredMember& target, uint32_t access, const StoredPlayer& by) {
  XMO_Army_Access_Changed news;
  news.army_id = army.army_id;
  news.role_id = target.role_id;
  news.org_access = target.access;
  // The message takes the old access one line earlier, because this assignment overwrites it in
  // the clan.
  news.cur_access = target.access = access;
  news.oper_rank_level = rankOf(lobby, by);
  setOperator(by, news);
  auto& player = *lobby.world.player(target.role_id);
  if (lobby.isOnline(player.role_id)) {
    lobby.send(player, news);
  } else {
    leaveWord(lobby, player, ACCESS_CHANGED_TYPE, by, army, static_cast<int32_t>(access));
  }
  post(lobby, army, MSG_TYPE_ACCESS_CHANGED, by, std::to_string(access), &player);
}

// Whom the clan has now; null where nobody had to follow.
StoredMember* removeMember(Lobby& lobby, StoredArmy& army, StoredPlayer& player) {
  leaveTeam(lobby, player.role_id);  // which is the clan's
  player.army_id = 0;
  // The player must be a member, as the entry is read without a check. It has to be read before it
  // is erased below.
  const bool wasFounder = memberOf(army, player.role_id)->access == Founder;
  std::erase_if(army.members, [&](const auto& member) { return member.role_id == player.role_id; });
  if (army.members.empty()) {
    // The last one to leave ends the clan, and army must not be used after that.
    lobby.world.removeArmy(army.army_id);
  } else if (wasFounder) {
    // Higher access comes first and the exploit score decides between equals: of two members with
    // the same access, 500 goes before 300. The pointer leads into the member list and holds until
    // that list changes.
    return &*std::max_element(army.members.begin(), army.members.end(), [](const auto& a, const auto& b) {
      return std::pair(a.access, a.exploit_score) < std::pair(b.access, b.exploit_score);
    });
  }
  return nullptr;
}

std::string onPart(Call& call, const XMO_Army_Part&, XMO_Army_Part_Succeed& parted) {
  std::string refusal;
  auto* army = armyOf(call, Member, refusal);
  if (!army) return refusal;
  // The id is kept ahead of the removal, since a clan that loses its last member is gone and army
  // must not be read then. The lookup by id below tells which case it is.
  parted.army_id = army->army_id;
  auto* heir = removeMember(call.lobby, *army, call.player);
  if (!call.lobby.world.army(parted.army_id)) return {};
  post(call.lobby, *army, MSG_TYPE_PART, call.player);
  if (heir) setAccess(call.lobby, *army, *heir, Founder, call.player);
  return {};
}

// The applicant of a request that is still open.
StoredPlayer* applicant(Lobby& lobby, const StoredArmy& army, int32_t messageID) {
  // Answering a request changes the kind of its entry, so a second answer to the same one finds no
  // applicant.
  for (const auto& message : army.messages) {
    if (message.msg_id != messageID || message.msg_type != MSG_TYPE_REQUEST_JOIN) continue;
    return lobby.world.player(message.sender_id);
  }
  return nullptr;
}

std::string onAccept(Call& call, const XMO_Army_Join_Accept& ask, XMO_Army_Join_Accept_Succeed& accepted) {
  std::string refusal;
  auto* army = armyOf(call, MayAdmit, refusal);
  if (!army) return refusal;
  if (refusal = acceptRequest(call.lobby, *army, call.player, ask.msg_id); !refusal.empty()) return refusal;
  accepted.army_id = army->army_id;
  setOperator(call.player, accepted);
  return {};
}

std::string onRefuse(Call& call, const XMO_Army_Join_Refuse& ask, XMO_Army_Join_Refuse_Succeed& refused) {
  std::string refusal;
  auto& lobby = call.lobby;
  auto* army = armyOf(call, MayAdmit, refusal);
  if (!army) return refusal;
  auto* player = applicant(lobby, *army, ask.msg_id);
  if (!player) return unknown;
  // The applicant is the sender and the caller the operator. Passing the request's own id turns it
  // into the refusal, which closes it.
  post(lobby, *army, MSG_TYPE_REFUSE_JOIN, *player, {}, &call.player, ask.msg_id);
  if (lobby.isOnline(player->role_id)) {
    XMO_Army_Join_Failed answer;
    answer.army_id = army->army_id;
    answer.failed_description = "SERVER_ERROR_ARMY_REJECTED";
    answer.oper_rank_level = rankOf(lobby, call.player);
    setOperator(call.player, answer);
    lobby.send(*player, answer);
  } else {
    leaveWord(lobby, *player, REFUSE_JOIN_TYPE, call.player, *army, 0);
  }
  refused.army_id = army->army_id;
  setOperator(call.player, refused);
  return {};
}

std::string onKick(Call& call, const XMO_Army_Kick& ask, XMO_Army_Kick_Succeed& kicked) {
  std::string refusal;
  auto& lobby = call.lobby;
  auto* army = armyOf(call, MayKick, refusal);
  if (!army) return refusal;
  const auto* target = memberOf(*army, ask.role_id);
  auto* player = lobby.world.player(ask.role_id);
  if (!target || !player) return unknown;
  // Equal access is not enough, so nobody can kick themselves. The caller thus stays a member,
  // removeMember() can't empty the clan, and army remains valid below.
  if (target->access >= memberOf(*army, call.player.role_id)->access) return noAccess;
  removeMember(lobby, *army, *player);
  if (lobby.isOnline(player->role_id)) {
    XMO_Army_KickOut news;
    news.army_id = army->army_id;
    news.oper_rank_level = rankOf(lobby, call.player);
    setOperator(call.player, news);
    lobby.send(*player, news);
  } else {
    leaveWord(lobby, *player, KICK_OUT_TYPE, call.player, *army, 0);
  }
  // The kicked player is no longer a member and does not get this entry, which is why the player
  // is told separately above.
  post(lobby, *army, MSG_TYPE_KICK_OUT, call.player, {}, player);
  kicked.army_id = army->army_id;
  setOperator(call.player, kicked);
  return {};
}

std::string onAccess(Call& call, const XMO_Army_SetAccess& ask, XMO_Army_SetAccess_Succeed& changed) {
  std::string refusal;
  auto& lobby = call.lobby;
  auto* army = armyOf(call, MayKick, refusal);
  if (!army) return refusal;
  auto* self = memberOf(*army, call.player.role_id);
  auto* target = memberOf(*army, ask.role_id);
  constexpr uint32_t levels[] = {Member, MayAdmit, MayKick, Manager, Founder};
  const bool isLevel = std::find(std::begin(levels), std::end(levels), ask.access_value) != std::end(levels);
  if (!target || target == self || !isLevel) return unknown;
  // Members may give access below their own to those who stand below them. The one exception is a
  // founder who hands on that very rank.
  const bool passesOn = ask.access_value == Founder && self->access == Founder;
  if (target->access >= self->access || (ask.access_value >= self->access && !passesOn)) return noAccess;

  // The old founder steps down to manager, or the clan would have two founders after setAccess().
  if (passesOn) self->access = Manager;
  setAccess(lobby, *army, *target, ask.access_value, call.player);
  changed.army_id = army->army_id;
  setOperator(call.player, changed);
  return {};
}

std::string onMode(Call& call, const XMO_Army_SetMode& ask, XMO_Army_SetMode_Succeed& changed) {
  std::string refusal;
  auto* army = armyOf(call, Manager, refusal);
  if (!army) return refusal;
  // Mode and icon are both checked before either is stored, so a wrong icon does not leave a new
  // mode behind.
  if (!isMode(ask.army_mode) || !call.lobby.content.table("army_icon").find("icon_id", ask.army_icon)) return unknown;
  army->army_mode = ask.army_mode;
  army->army_icon = ask.army_icon;
  changed.army_id = army->army_id;
  // Both values go into one text: mode 2 with icon 7 reads "2,7".
  post(call.lobby, *army, MSG_TYPE_MODE_CHANGED, call.player, fmt::format("{},{}", ask.army_mode, ask.army_icon));
  return {};
}

std::string onNotice(Call& call, const XMO_Army_Notice_Change& ask, XMO_Army_Notice_Change_Succeed&) {
  std::string refusal;
  auto* army = armyOf(call, Manager, refusal);
  if (!army) return refusal;
  if (textWidth(ask.army_notice) > longestSignature) return "SERVER_ERROR_NAME_ILLEGAL";
  army->army_notice = ask.army_notice;
  post(call.lobby, *army, MSG_TYPE_LEGION_ANC_CHANGED, call.player, ask.army_notice);
  return {};
}

std::string onRename(Call& call, const XMO_LegionName_Change& ask, XMO_LegionName_Change&) {
  std::string refusal;
  auto* army = armyOf(call, Founder, refusal);
  if (!army) return refusal;
  if (refusal = checkClanName(call.lobby, ask.legion_name); !refusal.empty()) return refusal;
  army->army_name = ask.legion_name;
  XMO_New_LegionName news;
  news.legion_name = ask.legion_name;
  // Connected members get the new name as a message of its own, while post() also stores the
  // change among the news.
  tellMembers(call.lobby, *army, news);
  post(call.lobby, *army, MSG_TYPE_LEGION_NAME_CHANGED, call.player, ask.legion_name);
  return {};
}

// One message has to carry it all, so the oldest stay behind.
void leaveOutWhatIsTooMuch(XMO_Army_Message_List& list) {
  constexpr size_t asManyAsClientsKeep = 50;
  Bytes frame;
  // The four lists are cut to the same length and the frame is tried again, with 50, 37, 27, 20
  // and so on down to 1. writeFrame() serves only as the test here, and its bytes are not used.
  for (size_t most = asManyAsClientsKeep; most > 0; most = most * 3 / 4) {
    const auto cut = [most](auto& news) {
      if (news.size() > most) news.erase(news.begin(), news.end() - static_cast<ptrdiff_t>(most));
    };
    cut(list.messages);
    cut(list.gage_messages);
    cut(list.legion_arena_messages);
    cut(list.legion_arena_result_messages);
    if (writeFrame(list, 0, frame)) return;
  }
}

std::string onMessageList(Call& call, const XMO_Army_Message_GetList&, XMO_Army_Message_List& list) {
  std::string refusal;
  const auto* army = armyOf(call, Member, refusal);
  if (!army) return refusal;
  describeClan(*army, false, list);
  for (const auto& result : army->result_messages)
    copyMembers(result, list.legion_arena_result_messages.emplace_back());
  listClanNews(call.lobby, *army, call.player, list);
  // This comes last because it has to measure the finished list.
  leaveOutWhatIsTooMuch(list);
  return {};
}

void onChat(Call& call, const XMO_Army_Message& ask) {
  std::string refusal;
  auto* army = armyOf(call, Member, refusal);
  // Whatever is not a chat line is dropped without a reply, so members can't write other kinds of
  // news this way. Chat shares the clan's 60 entries with the rest of the news.
  const bool isLine = !ask.msg_matter.empty() && ask.msg_matter.size() <= longestChatLine;
  if (!army || ask.msg_type != MSG_TYPE_CHITCHAT || !isLine) return;
  post(call.lobby, *army, MSG_TYPE_CHITCHAT, call.player, ask.msg_matter);
}

}  // namespace

std::string acceptRequest(Lobby& lobby, StoredArmy& army, const StoredPlayer& by, int32_t messageID) {
  auto* player = applicant(lobby, army, messageID);
  if (!player) return unknown;
  if (player->army_id) return "SERVER_ERROR_ARMY_ALREADY_IN";
  // The clan may have filled up while the request was waiting, so the limit is checked again at
  // this point.
  if (army.members.size() >= memberLimit) return "SERVER_ERROR_ARMY_FULL";
  XMO_Army_Join_Succeed joined;
  // The id goes along so that admit() leaves this request standing. post() then turns it into the
  // answer, which the new member reads too.
  admit(lobby, *player, army, Member, joined, messageID);
  setOperator(by, joined);
  lobby.send(*player, joined);
  post(lobby, army, MSG_TYPE_RESPONSED_JOIN, *player, {}, &by, messageID);
  return {};
}

void postNews(Lobby& lobby, StoredArmy& army, ArmyNews kind, const StoredPlayer& sender, const std::string& matter) {
  post(lobby, army, kind, sender, matter);
}

// Members who are not connected are passed over. What they are to read later has to be stored by
// the caller, as post() does.
void tellMembers(Lobby& lobby, const StoredArmy& army, const XMO_Interface& message) {
  for (const auto& member : army.members) {
    if (auto* peer = lobby.find(member.role_id)) peer->send(message);
  }
}

// The cast only picks the other overload, which changes nothing, and the result is const again.
const StoredMember* memberOf(const StoredArmy& army, uint32_t roleID) {
  return memberOf(const_cast<StoredArmy&>(army), roleID);
}

// Null where the role is not in the clan. The pointer holds until the member list changes.
StoredMember* memberOf(StoredArmy& army, uint32_t roleID) {
  const auto found =
      std::find_if(army.members.begin(), army.members.end(), [&](const auto& m) { return m.role_id == roleID; });
  return found == army.members.end() ? nullptr : &*found;
}

// Only present members count, so a clan loses the score of whoever leaves, and its level can fall.
uint32_t scoreOf(const StoredArmy& army, bool isSeason) {
  uint32_t sum = 0;
  for (const auto& member : army.members) sum += isSeason ? member.season_score : member.exploit_score;
  return sum;
}

// A score of 19,999 gives level 1, 20,000 gives level 2 and 45,000 gives level 3.
uint32_t clanLevel(const StoredArmy& army) { return 1 + scoreOf(army, false) / 20'000; }

std::vector<const StoredArmy*> rankedArmies(const Lobby& lobby, bool isSeason) {
  std::vector<const StoredArmy*> armies;
  for (const auto& army : lobby.world.armies) armies.push_back(&army);
  // Clans with equal scores keep the order they have in the world's list.
  std::stable_sort(armies.begin(), armies.end(),
                   [&](const auto* a, const auto* b) { return scoreOf(*a, isSeason) > scoreOf(*b, isSeason); });
  return armies;
}

// Writes both halves of the tie that armyOf() checks. Callers see to the member limit and to any
// earlier clan themselves.
void addMember(Lobby& lobby, StoredArmy& army, StoredPlayer& player, uint32_t access) {
  army.members.push_back({.role_id = player.role_id, .access = access, .joined_at = lobby.now()});
  player.army_id = army.army_id;
}

// Joining and chatting are taken rather than answered: a join has two possible replies, and a chat
// line comes back to its sender as clan news.
void addClanRules(Lobby& lobby) {
  lobby.answer<XMO_Army_GetList, XMO_Army_List>(onList);
  lobby.answer<XMO_Army_ViewInfo, XMO_Army_Info>(onView);
  lobby.answer<XMO_Army_Create, XMO_Army_Create_Succeed>(onCreate);
  lobby.take<XMO_Army_Join>(onJoin);
  lobby.answer<XMO_Army_Part, XMO_Army_Part_Succeed>(onPart);
  lobby.answer<XMO_Army_Join_Accept, XMO_Army_Join_Accept_Succeed>(onAccept);
  lobby.answer<XMO_Army_Join_Refuse, XMO_Army_Join_Refuse_Succeed>(onRefuse);
  lobby.answer<XMO_Army_Kick, XMO_Army_Kick_Succeed>(onKick);
  lobby.answer<XMO_Army_SetAccess, XMO_Army_SetAccess_Succeed>(onAccess);
  lobby.answer<XMO_Army_SetMode, XMO_Army_SetMode_Succeed>(onMode);
  lobby.answer<XMO_Army_Notice_Change, XMO_Army_Notice_Change_Succeed>(onNotice);
  lobby.answer<XMO_LegionName_Change, XMO_LegionName_Change>(onRename);
  lobby.answer<XMO_Army_Message_GetList, XMO_Army_Message_List>(onMessageList);
  lobby.take<XMO_Army_Message>(onChat);
}

}  // namespace karvo
