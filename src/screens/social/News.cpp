#include "screens/social/News.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Value.h"
#include "lobby/GameTexts.h"
#include "lobby/TypedText.h"
#include "lobby/account/RoleManager.h"
#include "lobby/chat/AbuseInfo.h"
#include "screens/social/NewsAnswers.h"

namespace karvo {

namespace {

constexpr size_t longestName = 50;

// The names of players and clans, which may stand in any text.
std::string nameOf(const std::string& nickname) { return typedText(LTName(nickname), longestName); }

struct Kind {
  uint32_t type;
  const char* text;  // null: what the message itself says
  const char* colour = LTOption::COLOR_APRICOT;
};
constexpr Kind clanKinds[] = {
    {MSG_TYPE_CHITCHAT, nullptr},
    {MSG_TYPE_REQUEST_JOIN, "MSG_TYPE_REQUEST_JOIN"},
    {MSG_TYPE_JOIN, "MSG_TYPE_JOIN"},
    {MSG_TYPE_PART, "MSG_TYPE_PART", LTOption::COLOR_RED},
    {MSG_TYPE_RESPONSED_JOIN, "MSG_TYPE_RESPONSED_JOIN"},
    {MSG_TYPE_REFUSE_JOIN, "MSG_TYPE_REFUSE_JOIN", LTOption::COLOR_RED},
    {MSG_TYPE_MODE_CHANGED, "MSG_TYPE_MODE_CHANGED"},
    {MSG_TYPE_KICK_OUT, "MSG_TYPE_KICK_OUT", LTOption::COLOR_RED},
    {MSG_TYPE_ACCESS_CHANGED, "MSG_TYPE_ACCESS_CHANGED"},
    {MSG_TYPE_LEGION_NAME_CHANGED, "MSG_TYPE_LEGION_NAME_CHANGED"},
    {MSG_TYPE_LEGION_ANC_CHANGED, "MSG_TYPE_LEGION_ANC_CHANGED"},
};
constexpr Kind challengeKinds[] = {
    {MSG_TYPE_GAGE_TEAM_REQUEST, "GAGE_MSG_TYPE_REQUEST"},
    {MSG_TYPE_GAGE_TEAM_BEREQUEST, "GAGE_MSG_TYPE_BEREQUEST"},
    {MSG_TYPE_GAGE_TEAM_CALLING, "GAGE_MSG_TYPE_CALLING"},
    {MSG_TYPE_GAGE_TEAM_REFUSE, "GAGE_MSG_TYPE_REFUSE"},
    {MSG_TYPE_GAGE_TEAM_BEREFUSE, "GAGE_MSG_TYPE_BEREFUSE"},
    {MSG_TYPE_GAGE_TEAM_CLOSE, "GAGE_MSG_TYPE_CLOSE"},
    {MSG_TYPE_GAGE_TEAM_YOU_JOIN, "GAGE_MSG_TYPE_YOU_JOIN"},
    {MSG_TYPE_GAGE_TEAM_YOU_REFUSE, "GAGE_MSG_TYPE_YOU_REFUSE"},
    {MSG_TYPE_GAGE_TEAM_FULL, "GAGE_MSG_TYPE_FULL"},
    {MSG_TYPE_GAGE_TEAM_READY, "GAGE_MSG_TYPE_READY"},
    {MSG_TYPE_GAGE_TEAM_WIN, "GAGE_MSG_TYPE_WIN"},
    {MSG_TYPE_GAGE_TEAM_FAILED, "GAGE_MSG_TYPE_FAILED"},
    {MSG_TYPE_GAGE_TEAM_DRAW, "GAGE_MSG_TYPE_DRAW"},
    {MSG_TYPE_GAGE_TEAM_CLOSED, "GAGE_MSG_TYPE_TEAM_CLOSED"},
};
constexpr Kind teamKinds[] = {
    {MSG_TYPE_ELAMT_Invite, "MSG_TYPE_ELAMT_NEW_INVITE"},
    {MSG_TYPE_ELAMT_Join, "MSG_TYPE_ELAMT_JOIN"},
    {MSG_TYPE_ELAMT_Full, "MSG_TYPE_ELAMT_FULL", LTOption::COLOR_RED},
    {MSG_TYPE_ELAMT_Refuse, "MSG_TYPE_ELAMT_REFUSE"},
    {MSG_TYPE_ELAMT_Prepare, "MSG_TYPE_ELAMT_PREPARE"},
    {MSG_TYPE_ELAMT_Battle, "MSG_TYPE_ELAMT_BATTLE"},
    {MSG_TYPE_ELAMT_Win, "MSG_TYPE_ELAMT_WIN"},
    {MSG_TYPE_ELAMT_Lose, "MSG_TYPE_ELAMT_LOSE"},
    {MSG_TYPE_ELAMT_Equal, "MSG_TYPE_ELAMT_EQUAL"},
    {MSG_TYPE_ELAMT_Close, "MSG_TYPE_ELAMT_CLOSE"},
    {MSG_TYPE_ELAMT_COMPLETE, "MSG_TYPE_ELAMT_COMPLETE"},
};

template <size_t count>
const Kind* find(const Kind (&kinds)[count], uint32_t type) {
  const auto found = std::ranges::find(kinds, type, &Kind::type);
  return found == std::end(kinds) ? nullptr : found;
}

const char* sideOf(const News& news) { return news.isOwn() ? LTOption::ALIGN_RIGHT : LTOption::ALIGN_LEFT; }

// The text in the row's colour, with the one name that it may hold.
StyledText write(const News& news, const std::string& text, const char* colour, const char* placeholder,
                 const std::string& name, const char* nameColour) {
  const char* side = sideOf(news);
  return LM(text, LTOption::T26, {colour, LTOption::FONT_MIX, side},
            {{placeholder, name, LTOption::T26, {nameColour, LTOption::FONT_MIX, side}}});
}

// The player's entry in the clan, or null.
Corps::Member ownEntry() {
  const auto& members = Corps::instance().members;
  const auto own =
      std::ranges::find(members, RoleManager::currentRoleID(), [](const auto& one) { return one->role_id; });
  return own == members.end() ? nullptr : *own;
}

// ---- The clan's own news

std::optional<News> describe(const XMO_Army_Message& message) {
  News news;
  news.id = std::to_string(message.msg_id);
  news.senderId = message.sender_id;
  news.senderName = nameOf(message.sender_nickname);
  news.senderCountry = message.sender_nationality;
  news.time = message.send_time;
  news.timeStyle = LTOption::T20;

  const auto* kind = find(clanKinds, message.msg_type);
  std::string text = kind && kind->text ? LTString(kind->text) : typedText(message.msg_matter);
  if (message.msg_type == MSG_TYPE_ACCESS_CHANGED) {
    text = replaceFirst(std::move(text), "#{access}", getDutyString(toUint32(Value(message.msg_matter).number())));
  }
  const char* colour = kind ? kind->colour : LTOption::COLOR_APRICOT;
  news.text = write(news, text, colour, "opername", nameOf(message.oper_nickname), colour);

  if (message.msg_type == MSG_TYPE_REQUEST_JOIN) {
    const auto own = ownEntry();
    news.canAnswer = own && own->access != Corps::ACCESS_MEMBER;
    news.accept = [id = message.msg_id] { answerRequest(id, true); };
    news.refuse = [id = message.msg_id] { answerRequest(id, false); };
  }
  return news;
}

// ---- Challenges

bool mayAcceptChallenges() {
  const auto own = ownEntry();
  const auto& levels = configuration().setting("gage_accept").list();
  return own &&
         std::ranges::any_of(levels, [&](const Value& level) { return toUint32(level.number()) == own->access; });
}

// " Ada,Boris "
std::string memberNames(const XMO_Army_Gage_Message& message, bool isOtherClan) {
  std::string names;
  for (const auto& member : message.members) {
    if ((member.is_gage_army != 0) != isOtherClan) continue;
    names += (names.empty() ? "" : ",") + nameOf(member.role_nickname);
  }
  return " " + names + " ";
}

std::optional<News> describe(const XMO_Army_Gage_Message& message) {
  const auto* kind = find(challengeKinds, message.msg_type);
  if (!kind) return {};
  News news;
  news.time = message.send_time;
  const bool isToldOnly = message.msg_type == MSG_TYPE_GAGE_TEAM_BEREQUEST && !mayAcceptChallenges();
  const auto text = replaceFirst(LTString(isToldOnly ? "GAGE_MSG_TYPE_BEREQUEST_MEMBER" : kind->text), "#{membername}",
                                 memberNames(message, message.msg_type == MSG_TYPE_GAGE_TEAM_FAILED));
  news.text =
      write(news, text, kind->colour, "legionname", nameOf(message.gage_army_name), LTOption::COLOR_LIGHTYELLOW);
  return news;
}

// ---- Teams

std::string battleName(const XMO_Legion_Arena_Message& message) {
  const char* key = message.battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE ? "MSG_LVL"
                    : message.battle_type == BATTLE_TYPE::DEATH_MATCH_TYPE    ? "MSG_DEATH_MATCH"
                    : message.activity_id != 0                                ? "MSG_ACTIVITY"
                                                                              : nullptr;
  return key ? "[" + LTString(key) + "] " : "";
}

std::optional<News> describe(const XMO_Legion_Arena_Message& message) {
  News news;
  news.senderId = message.sender_id;
  news.senderName = nameOf(message.sender_nickname);
  news.senderCountry = message.sender_nationality;
  news.time = message.send_time;
  news.avatarSide = 48;

  const auto* kind = find(teamKinds, message.msg_type);
  const bool isOwnEntry = message.msg_type == MSG_TYPE_ELAMT_Join && news.isOwn();
  std::string text = battleName(message);
  if (kind) text += LTString(isOwnEntry ? "MSG_TYPE_ELAMT_COMPLETE_INVITE" : kind->text);
  std::string names;
  for (const auto& member : message.members) names += nameOf(member.role_nickname) + "\n";
  // Here it is the team; to LM it would be whoever reads this.
  text = replaceFirst(std::move(text), "#{playername}", names);
  text = replaceFirst(std::move(text), "#{player}", news.senderName);
  text = replaceFirst(std::move(text), "#{legionname}",
                      message.match_army_name.empty() ? LTString("MSG_OTHER_TEAMS") : nameOf(message.match_army_name));
  const char* colour = kind ? kind->colour : LTOption::COLOR_APRICOT;
  news.text = write(news, text, colour, "opername", news.senderName, colour);

  if (message.msg_type == MSG_TYPE_ELAMT_Invite) {
    news.canAnswer = true;
    news.accept = [invitation = message] { joinTeam(invitation); };
    news.refuse = [team = message.team_id] { refuseTeam(team); };
  }
  return news;
}

}  // namespace

bool News::isOwn() const { return senderId != 0 && senderId == RoleManager::currentRoleID(); }

std::string getDutyString(uint32_t access) {
  switch (access) {
    case Corps::ACCESS_ADDONLY:
      return LTString("ARMY_SENIOR_MEMBER");
    case Corps::ACCESS_KICKADD:
      return LTString("ARMY_ADVISOR");
    case Corps::ACCESS_MANAGER:
      return LTString("ARMY_MANAGER");
    case Corps::ACCESS_FOUNDER:
      return LTString("ARMY_FOUNDER");
    default:
      return LTString("ARMY_MEMBER");
  }
}

News newsOf(const ChatMessage& message) {
  News news;
  news.id = std::to_string(message.msg_id);
  news.senderId = message.sender_id;
  news.senderName = nameOf(message.sender_nickname);
  news.senderCountry = message.sender_nationality;
  news.time = message.msg_time;
  if (!news.isOwn()) {
    news.clanId = message.sender_army_id;
    news.clanName = nameOf(message.sender_army_name);
  }
  news.text =
      LM(typedText(message.msg_matter), LTOption::T26, {LTOption::COLOR_APRICOT, LTOption::FONT_MIX, sideOf(news)});
  return news;
}

std::optional<News> newsOf(const LegionNewsXMO& news) {
  return std::visit([](const auto& message) { return describe(*message); }, news);
}

}  // namespace karvo
