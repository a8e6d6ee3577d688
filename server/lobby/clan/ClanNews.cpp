/*
 * Keeps the news that clans hear of their teams and of challenges by other clans, and sends it to
 * the members who are connected. A team's invitation is an entry found by the id in team.news, and
 * its kind changes in place as the team goes into battle and comes out of it. Answers are kept
 * with the invitation and also posted as entries of their own for the other members. A challenge
 * starts with its first step in challenge(), and tickChallenges() tells the following ones.
 * listClanNews() gives a reader the same view of team news that is sent live.
 */
#include "server/lobby/clan/ClanNews.h"

#include <algorithm>

#include "net/ServerLog.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Clans.h"
#include "system/Clock.h"
#include "system/Random.h"

namespace karvo {

namespace {

using AboutTeam = ClanNews::AboutTeam;

constexpr size_t mostEntries = 200;  // of all clans together

void setSender(const Lobby& lobby, const StoredPlayer& sender, XMO_Legion_Arena_Message& entry) {
  entry.sender_id = sender.role_id;
  entry.sender_nickname = sender.nickname;
  entry.sender_nationality = sender.nationality;
  entry.sender_rank_level = rankOf(lobby, sender);
}

// Nothing where that player is not to read it.
std::optional<XMO_Legion_Arena_Message> asReadBy(const Lobby& lobby, const AboutTeam& news, uint32_t reader) {
  if (news.hiddenFrom == reader) return {};
  auto entry = news.entry;
  // The reader's own answer shows only while the entry is still an invitation. Once the team has
  // moved on, its kind is the same for everybody.
  for (const auto& answer : news.answers) {
    if (answer.role_id != reader || entry.msg_type != MSG_TYPE_ELAMT_Invite) continue;
    entry.msg_type = answer.kind;
    setSender(lobby, *lobby.world.player(reader), entry);
  }
  return entry;
}

void tell(Lobby& lobby, const AboutTeam& news) {
  const auto* army = lobby.world.army(news.entry.army_id);
  if (!army) return;
  for (const auto& member : army->members) {
    auto* peer = lobby.find(member.role_id);
    const auto entry = peer ? asReadBy(lobby, news, member.role_id) : std::nullopt;
    if (entry) peer->send(*entry);
  }
}

// The oldest entry goes, whatever clan it belongs to. Erasing at the front moves the rest, so a
// pointer from find() must not be used after this.
template <class List>
auto& addTo(List& list) {
  if (list.size() >= mostEntries) list.erase(list.begin());
  return list.emplace_back();
}

AboutTeam* find(Lobby& lobby, int32_t id) {
  auto& all = lobby.clanNews.teams;
  const auto found = std::find_if(all.begin(), all.end(), [&](const auto& news) { return news.entry.msg_id == id; });
  return found == all.end() ? nullptr : &*found;
}

AboutTeam makeNews(Lobby& lobby, const Team& team, const StoredPlayer& sender, ArenaNews kind) {
  AboutTeam news;
  auto& entry = news.entry;
  // Nothing else in this function sets the entry's clan, by which tell() and listClanNews() pick
  // the readers.
  if (const auto* army = lobby.world.army(sender.army_id)) copyMembers(*army, entry);
  entry.members.clear();
  setSender(lobby, sender, entry);
  entry.msg_id = static_cast<int32_t>(lobby.world.newID());
  entry.msg_type = kind;
  entry.team_id = static_cast<uint32_t>(team.id);
  entry.send_time = utcDateText(wallClockMilliseconds());
  entry.int_send_time = lobby.now();
  entry.map_id = team.map;
  entry.activity_id = team.activity;
  entry.battle_type = team.type;
  return news;
}

// The steps of a challenge by others, before its outcome.
constexpr GageNews challengeSteps[] = {MSG_TYPE_GAGE_TEAM_BEREQUEST, MSG_TYPE_GAGE_TEAM_CALLING,
                                       MSG_TYPE_GAGE_TEAM_FULL, MSG_TYPE_GAGE_TEAM_READY};
constexpr GageNews outcomes[] = {MSG_TYPE_GAGE_TEAM_WIN, MSG_TYPE_GAGE_TEAM_FAILED, MSG_TYPE_GAGE_TEAM_DRAW};

void tell(Lobby& lobby, ClanNews::Challenge& challenge) {
  const auto* army = lobby.world.army(challenge.entry.army_id);
  auto* chance = Random::instance();
  // Steps 0 to 3 take their kind from the table and step 4 takes an outcome, by chance where there
  // is a random source and a win where there is none.
  const size_t step = challenge.step++;
  challenge.entry.msg_type = step < std::size(challengeSteps) ? challengeSteps[step]
                             : chance ? outcomes[chance->below(static_cast<int>(std::size(outcomes)))]
                                      : MSG_TYPE_GAGE_TEAM_WIN;
  if (army) tellMembers(lobby, *army, challenge.entry);
}

}  // namespace

void postInvitation(Lobby& lobby, Team& team) {
  auto news = makeNews(lobby, team, *lobby.world.player(team.members.front()), MSG_TYPE_ELAMT_Invite);
  // The old id goes into the new entry before team.news is overwritten, so that the new entry
  // names the one it replaces.
  news.entry.old_msg_id = team.news;
  std::erase_if(lobby.clanNews.teams, [&](const auto& old) { return old.entry.msg_id == team.news; });
  team.news = news.entry.msg_id;
  tell(lobby, news);
  addTo(lobby.clanNews.teams) = std::move(news);
}

void postAnswer(Lobby& lobby, const Team& team, const StoredPlayer& from, ArenaNews answer) {
  auto* invitation = find(lobby, team.news);
  if (!invitation) return;
  auto& answers = invitation->answers;
  const auto old = std::ranges::find(answers, from.role_id, &AboutTeam::Answer::role_id);
  if (old != answers.end() && old->kind == answer) return;  // the others have read it
  if (old != answers.end()) answers.erase(old);
  answers.push_back({from.role_id, answer});
  // Whoever answers gets the invitation again under the same id, now showing the answer. The
  // others get a separate entry that is hidden from this player. All use of the invitation has to
  // come before addTo(), which may move it.
  const auto own = asReadBy(lobby, *invitation, from.role_id);
  if (auto* peer = lobby.find(from.role_id)) peer->send(*own);
  auto news = makeNews(lobby, team, from, answer);
  news.hiddenFrom = from.role_id;
  tell(lobby, news);
  addTo(lobby.clanNews.teams) = std::move(news);
}

void forgetAnswer(Lobby& lobby, const Team& team, uint32_t roleID) {
  auto* invitation = find(lobby, team.news);
  if (!invitation) return;
  std::erase_if(invitation->answers, [&](const auto& old) { return old.role_id == roleID; });
  // With the answer gone, the entry as it is stored is what this player should read again.
  if (auto* peer = lobby.find(roleID)) peer->send(invitation->entry);
}

void changeTeamNews(Lobby& lobby, const Team& team, ArenaNews kind) {
  auto* news = find(lobby, team.news);
  // Nothing is sent where the kind stays the same, so fields that a caller fills in beforehand, as
  // postBattle() does, reach the clan only with a change of kind.
  if (!news || news->entry.msg_type == kind) return;
  news->entry.msg_type = kind;
  news->entry.members.clear();
  for (const uint32_t role : team.members) news->entry.members.push_back({lobby.world.player(role)->nickname});
  tell(lobby, *news);
}

void postBattle(Lobby& lobby, const Team& team, const std::vector<const StoredPlayer*>& opponents) {
  auto* news = find(lobby, team.news);
  if (!news) return;
  // Each opponent must belong to a clan. The clan fields are overwritten on every pass and end up
  // with the last opponent's clan, while the nicknames add up.
  for (const auto* opponent : opponents) {
    const auto* army = lobby.world.army(opponent->army_id);
    news->entry.match_army_id = army->army_id;
    news->entry.match_army_name = army->army_name;
    news->entry.match_army_icon = army->army_icon;
    news->entry.match_members.push_back({opponent->nickname});
  }
  // Between clans the battle itself tells how it ends.
  for (const uint32_t role : team.members) {
    if (opponents.empty() && !lobby.world.player(role)->is_robot) news->fighting.push_back(role);
  }
  changeTeamNews(lobby, team, MSG_TYPE_ELAMT_Battle);
}

void endTeamNews(Lobby& lobby, int32_t newsID, ArenaNews outcome) {
  auto* news = find(lobby, newsID);
  if (!news) return;
  news->entry.msg_type = outcome;
  tell(lobby, *news);
}

void endBattleNews(Lobby& lobby, uint32_t roleID) {
  for (auto& news : lobby.clanNews.teams) {
    // News that was not waiting for this player is passed over, and so is news that still waits
    // for others. With 7 and 9 fighting, the end of 7 leaves 9, and the end of 9 completes the
    // entry.
    if (std::erase(news.fighting, roleID) == 0 || !news.fighting.empty()) continue;
    news.entry.msg_type = MSG_TYPE_ELAMT_COMPLETE;
    tell(lobby, news);
  }
}

bool challenge(Lobby& lobby, const StoredArmy& army) {
  // Picks the clan with the highest season score that is not this one and has members.
  const auto clans = rankedArmies(lobby, true);
  const auto other = std::find_if(clans.begin(), clans.end(),
                                  [&](const auto* clan) { return clan != &army && !clan->members.empty(); });
  if (other == clans.end()) return false;
  constexpr size_t fighters = 3;
  auto& news = addTo(lobby.clanNews.challenges);
  news.entry.msg_id = static_cast<int32_t>(lobby.world.newID());
  news.entry.army_id = army.army_id;
  news.entry.army_name = army.army_name;
  news.entry.gage_army_id = (*other)->army_id;
  news.entry.gage_army_name = (*other)->army_name;
  news.entry.send_time = utcDateText(wallClockMilliseconds());
  for (const auto* clan : {&army, static_cast<const StoredArmy*>(*other)}) {
    for (size_t i = 0; i < std::min(fighters, clan->members.size()); ++i) {
      const auto* player = lobby.world.player(clan->members[i].role_id);
      // The flag is false for members of the challenged clan and true for those of the other.
      news.entry.members.push_back({player->nickname, clan != &army});
    }
  }
  tell(lobby, news);
  return true;
}

void tickChallenges(Lobby& lobby) {
  for (auto& news : lobby.clanNews.challenges) {
    // At step 4 the outcome is still to be told. Telling it makes the step 5, and from then on the
    // entry is merely kept for the list.
    if (news.step <= std::size(challengeSteps)) tell(lobby, news);
  }
}

void listClanNews(const Lobby& lobby, const StoredArmy& army, const StoredPlayer& reader, XMO_Army_Message_List& list) {
  for (const auto& news : lobby.clanNews.teams) {
    const auto entry = news.entry.army_id == army.army_id ? asReadBy(lobby, news, reader.role_id) : std::nullopt;
    if (entry) copyMembers(*entry, list.legion_arena_messages.emplace_back());
  }
  for (const auto& news : lobby.clanNews.challenges) {
    if (news.entry.army_id == army.army_id) copyMembers(news.entry, list.gage_messages.emplace_back());
  }
}

}  // namespace karvo
