// What comes back every day: missions and the sign-in; and the rewards of achievements.

#include <array>
#include <utility>

#include "base/ConstTypes.h"
#include "net/packet/Lists.h"
#include "server/lobby/Player.h"
#include "server/lobby/progress/Progress.h"

namespace karvo {

namespace {

// The fault for a claim that cannot be met: a second sign-in on a day, or a reward that is not
// reached or was already taken.
constexpr char unknown[] = "SERVER_ERROR_UNKNOWN";

// Three of them each day. They share texts and pictures with the achievements for the same deed.
struct Mission {
  Deed deed;
  // Also the cap for the stored progress, see countMission.
  uint32_t target;
  std::array<Reward, 2> rewards;  // the harder ones pay twice

  // A number of 0 in the second place means that there is no second reward. The span points into
  // the mission, which has to outlive it; those in the table below do.
  std::span<const Reward> paid() const { return std::span(rewards).first(rewards[1].number ? 2 : 1); }
};
// Players store a mission by its position here, counted from 1, so moving an entry changes what
// the stored ids mean. The order also decides which three share a day, and the length how soon
// they come back.
constexpr Mission missions[] = {
    {Deed::Kills, 10, {{{REWARD_TYPE::FUND, 400}}}},
    {Deed::Battles, 3, {{{REWARD_TYPE::FUND, 300}}}},
    {Deed::Victories, 2, {{{REWARD_TYPE::DIAMOND, 3}}}},
    {Deed::Streak, 3, {{{REWARD_TYPE::FUND, 500}}}},
    {Deed::Assists, 5, {{{REWARD_TYPE::FUND, 300}}}},
    {Deed::OneShotKills, 2, {{{REWARD_TYPE::DIAMOND, 2}}}},
    {Deed::Kills, 25, {{{REWARD_TYPE::DIAMOND, 5}, {REWARD_TYPE::FUND, 600}}}},
    {Deed::Battles, 6, {{{REWARD_TYPE::FUEL, 5}, {REWARD_TYPE::FUND, 400}}}},
    {Deed::Victories, 3, {{{REWARD_TYPE::DIAMOND, 6}, {REWARD_TYPE::FUND, 800}}}},
};
// With nine missions this makes three sets that take turns.
constexpr size_t missionsPerDay = 3;

// Ids begin at 1, so id 9 is the entry at index 8; others give null. countMission and sendMissions
// use the result unchecked, because they look up only ids that refreshMissions has stored.
const Mission* missionOf(uint32_t id) { return id >= 1 && id <= std::size(missions) ? &missions[id - 1] : nullptr; }

// What the sign-ins of a month bring, one after the other and then from the start.
struct SignIn {
  Reward reward;
  // If not 0, it takes the place of the reward's number when the reward is given.
  uint32_t minutes = 0;  // that a pattern or decal lasts
};
// The position is the number of sign-ins this month and not the date, so a missed day delays the
// rewards behind it. There are 15, and the sixteenth sign-in brings the first again.
constexpr SignIn signIns[] = {
    {{REWARD_TYPE::FUND, 200}},           {{REWARD_TYPE::FUEL, 5}},    {{REWARD_TYPE::DIAMOND, 3}},
    {{REWARD_TYPE::FUND, 400}},           {{REWARD_TYPE::PLAN, 2, 1}}, {{REWARD_TYPE::DECAL, 1, 2}, 4320},
    {{REWARD_TYPE::DIAMOND, 8}},          {{REWARD_TYPE::FUND, 600}},  {{REWARD_TYPE::FUEL, 10}},
    {{REWARD_TYPE::PLAN, 3, 5}},          {{REWARD_TYPE::DIAMOND, 5}}, {{REWARD_TYPE::FUND, 800}},
    {{REWARD_TYPE::PATTERN, 1, 5}, 4320}, {{REWARD_TYPE::VIP, 24}},    {{REWARD_TYPE::FUND, 1200}},
};
const SignIn& signInAt(uint32_t index) { return signIns[index % std::size(signIns)]; }

// The calendar has no pictures for VIP time and plans: they lie in crates, whose models are 1 and 2.
Reward shown(const Reward& reward) {
  // Only the calendar uses this; onSignIn gives the reward itself.
  const bool isVip = reward.type == REWARD_TYPE::VIP;
  return isVip || reward.type == REWARD_TYPE::PLAN ? Reward{REWARD_TYPE::BOX, 1, isVip ? 2u : 1u} : reward;
}

// The next level of the achievement for a deed of which the player has done so many, and how many it still takes.
template <class Message>
void tellNextLevel(const Lobby& lobby, Deed deed, uint32_t done, Message& message) {
  for (const auto& row : lobby.content.table("new_achievement")) {
    const uint32_t target = row.whole("target_value");
    // Takes the first fitting row, so the rows of a deed must stand in the table by rising target.
    // When all are reached, the message stays as it was.
    if (row.whole("type") != static_cast<uint32_t>(deed) || target <= done) continue;
    message.achievement_id = row.whole("id");
    // With 7 done and a target of 10 this tells 3.
    message.day = target - done;
    return;
  }
}

// Begins the count anew when the month has changed, and so must run before sign_count is read.
// sign_total is left alone, since the achievement counts all sign-ins.
void refreshSignIn(const Lobby& lobby, StoredPlayer& player) {
  const auto now = today(lobby, player);
  if (player.sign_month == now.month) return;
  player.sign_month = now.month;
  player.sign_count = 0;
}

std::string onSignInCheck(Call& call, const XMO_MonthSignIn_Check&, XMO_MonthSignIn_Checkout& state) {
  auto& [lobby, peer, player] = call;
  refreshSignIn(lobby, player);
  const auto now = today(lobby, player);
  state.role_id = player.role_id;
  state.isSigned = player.sign_day == now.day;
  state.dayCount = player.sign_count;
  // The day that has begun counts as well: with a day and a half left this gives 2.
  state.expiredDayCount = now.secondsOfMonthLeft / ARY_TYPE::DAYS_TO_SECONDS + 1;
  // In milliseconds. A month of 31 days makes 2678400000, which fits an unsigned number of 32 bits
  // but not a signed one.
  state.expiredTime = now.secondsOfMonthLeft * 1000;
  state.tommorrowTime = now.secondsLeft * 1000;
  for (uint32_t day = 0; day < now.daysOfMonth; ++day) {
    const auto reward = shown(signInAt(day).reward);
    auto& entry = state.month_signs.emplace_back();
    // Entry n shows what the n-th sign-in of the month brings, whichever day it falls on.
    entry.id = entry.day_count = day + 1;
    entry.reward_type = reward.type;
    entry.reward_number = reward.number;
    entry.model_id = reward.id;
    entry.useful_life = signInAt(day).minutes;
  }
  tellNextLevel(lobby, Deed::SignIns, player.sign_total, state);
  return {};
}

std::string onSignIn(Call& call, const XMO_MonthSignIn&, XMO_MonthSignIn_Succeed_200& reply) {
  auto& [lobby, peer, player] = call;
  refreshSignIn(lobby, player);
  const auto now = today(lobby, player);
  // Refused before anything is changed, so a repeated request costs and brings nothing.
  if (player.sign_day == now.day) return unknown;
  player.sign_day = now.day;
  ++player.sign_total;
  // The reward is picked by the count before this sign-in, so the first of a month takes index 0.
  // The count in the reply already includes it.
  const auto& [reward, minutes] = signInAt(player.sign_count++);
  // The table says 1 decal for 4320 minutes, but giveOne reads the number of patterns and decals
  // as minutes, so 4320 is put in its place.
  const Reward given{reward.type, minutes ? minutes : reward.number, reward.id};
  give(lobby, player, given, reply);
  reply.current_day_count = player.sign_count;
  tellNextLevel(lobby, Deed::SignIns, player.sign_total, reply);
  return {};
}

std::string describe(const Lobby& lobby, const StoredPlayer& player, const Mission& mission) {
  const auto kind = lobby.content.table("new_achievement_type").find("type", static_cast<uint32_t>(mission.deed));
  auto text = lobby.content.text(player.language, kind["type_content"].text());
  constexpr std::string_view place = "#{value}";
  // Only the first placeholder is filled in; a text without one stays as it is.
  if (const auto at = text.find(place); at != std::string::npos) {
    text.replace(at, place.size(), std::to_string(mission.target));
  }
  return text;
}

std::string onMissionReward(Call& call, const XMO_DayChallenge_Get& ask, XMO_DayChallenge_Get_Succeed_200& reply) {
  auto& [lobby, peer, player] = call;
  // Comes first, so that a claim sent after the day has changed meets the new missions and not
  // those of the day before.
  refreshMissions(lobby, player);
  const auto* mission = missionOf(ask.mission_id);
  for (auto& stored : player.missions) {
    // The order of the tests matters: mission is null for an id outside the table, but then the
    // first test already skips each stored entry and mission is not read.
    if (stored.mission_id != ask.mission_id || stored.has_given || stored.progress_value < mission->target) continue;
    // Marked before the reward is given, so that it cannot be claimed a second time.
    stored.has_given = 1;
    auto gains = give(lobby, player, mission->paid());
    reply.resources_change_list = std::move(gains.resources_change_list);
    reply.level_up_bonus_list = std::move(gains.level_up_bonus_list);
    // The day counts when the last reward is taken, not when the last target is met.
    const bool isDayDone =
        std::all_of(player.missions.begin(), player.missions.end(), [](const auto& m) { return m.has_given != 0; });
    if (isDayDone) {
      // The chain grows only if the last complete day was the one before: after day 41, day 42
      // adds one, while day 43 starts again at 1.
      player.mission_chain = player.mission_chain_day + 1 == player.mission_day ? player.mission_chain + 1 : 1;
      player.mission_chain_day = player.mission_day;
      ++player.mission_total;
    }
    return {};
  }
  return unknown;
}

// Lists all rows of the table, also those not yet reached, whose state keeps its default because
// the player has no entry for them.
std::string onAchievements(Call& call, const XMO_Achievement_Get_Data&, XMO_Achievement_Data& data) {
  auto& [lobby, peer, player] = call;
  for (const auto& row : lobby.content.table("new_achievement")) {
    auto& entry = data.achievement_list.emplace_back();
    entry.achievement_id = row.whole("id");
    entry.cur_value = achievementProgress(lobby, player, row);
    for (const auto& known : player.achievements) {
      if (known.achievement_id == entry.achievement_id) entry.state = known.state;
    }
  }
  return {};
}

std::string onAchievementReward(Call& call, const XMO_Achievement_Get_Reward& ask,
                                XMO_Achievement_Get_Reward_Succeed_200& reply) {
  auto& [lobby, peer, player] = call;
  const auto row = lobby.content.table("new_achievement").find("id", ask.achievement_id);
  for (auto& known : player.achievements) {
    // The player needs an entry in state CAN_GET, which watchAchievements makes. An achievement
    // that is reached but not yet noticed there is refused.
    if (known.achievement_id != ask.achievement_id || known.state != ACHIEVEMENT_STATE::CAN_GET) continue;
    // Set before paying, so that each achievement pays once.
    known.state = ACHIEVEMENT_STATE::GETED;
    const Reward reward{row.whole("reward_type"), row.whole("reward_value")};
    reply.reward_achievement_point = row.whole("achievement_point");
    reply.cur_achievement_point = player.achievement_point += reply.reward_achievement_point;
    reply.resources_change_list = give(lobby, player, std::span(&reward, 1)).resources_change_list;
    return {};
  }
  return unknown;
}

// The bands must not overlap, as award takes the first that fits. These leave no gap up to place
// 50; from 51 on there is nothing.
constexpr SeasonPrize prizes[] = {{1, 1, {REWARD_TYPE::DIAMOND, 200}},
                                  {2, 3, {REWARD_TYPE::DIAMOND, 100}},
                                  {4, 10, {REWARD_TYPE::DIAMOND, 50}},
                                  {11, 50, {REWARD_TYPE::FUND, 5000}}};

constexpr SeasonPrize prizesOfClans[] = {
    {1, 1, {REWARD_TYPE::DIAMOND, 60}}, {2, 3, {REWARD_TYPE::DIAMOND, 30}}, {4, 10, {REWARD_TYPE::FUND, 5000}}};

}  // namespace

// Constants like these are private to their source file by default; the extern declarations in the
// header make them visible to the season and the lists.
const std::span<const SeasonPrize> seasonPrizes = prizes;
const std::span<const SeasonPrize> clanPrizes = prizesOfClans;

// Does nothing when the day is still the same, so it may be called before each use. On a new day
// the old missions are dropped, along with rewards that were not taken.
void refreshMissions(const Lobby& lobby, StoredPlayer& player) {
  const uint32_t day = today(lobby, player).day;
  if (player.mission_day == day) return;
  player.mission_day = day;
  player.missions.clear();
  for (uint32_t i = 0; i < missionsPerDay; ++i) {
    // Day 100 gives 300, whose remainder by 9 is 3, so its ids are 4, 5 and 6; day 101 has 7, 8
    // and 9. All players with the same day number get the same set.
    player.missions.push_back(
        {.mission_id = static_cast<uint32_t>((day * missionsPerDay + i) % std::size(missions)) + 1});
  }
}

void countMission(const Lobby& lobby, StoredPlayer& player, Deed deed, uint32_t number) {
  // Renews the missions first, so that a deed counts for the day on which it is reported.
  refreshMissions(lobby, player);
  for (auto& stored : player.missions) {
    const auto* mission = missionOf(stored.mission_id);
    if (mission->deed != deed) continue;
    const bool isRecord = deed == Deed::Streak;
    // For a streak the number is its length and the best one stays: 2 and then 3 make 3. Other
    // deeds add up.
    const uint32_t progress = isRecord ? std::max(stored.progress_value, number) : stored.progress_value + number;
    // Stops at the target: 8 kills of 10 and 5 more are stored as 10.
    stored.progress_value = std::min(progress, mission->target);
  }
}

void sendMissions(Lobby& lobby, StoredPlayer& player) {
  refreshMissions(lobby, player);
  XMO_DayChallenge_200 list;
  list.tommorrowTime = today(lobby, player).secondsLeft * 1000;
  list.mission_chain_days = player.mission_chain;
  tellNextLevel(lobby, Deed::Challenges, player.mission_total, list);
  for (auto& stored : player.missions) {
    const auto& mission = *missionOf(stored.mission_id);
    auto& entry = list.day_signs.emplace_back();
    copyMembers(stored, entry);
    entry.description = describe(lobby, player, mission);
    entry.type = static_cast<uint32_t>(mission.deed);
    entry.trigger_limit = mission.target;
    entry.challenge_serial = static_cast<uint32_t>(list.day_signs.size());
    // Named by the number of the deed, so both missions for kills share one picture.
    entry.resource_conf = fmt::format("task/Mission_{}.png", entry.type);
    for (const auto& reward : mission.paid()) {
      entry.rewards.push_back({.reward_type = reward.type, .reward_number = reward.number});
    }
    // Once for each that is met; the player may leave its reward for later.
    if (stored.progress_value >= mission.target && !std::exchange(stored.was_shown, 1)) list.need_show = 1;
  }
  lobby.send(player, list);
}

// The two requests with nearly the same name differ: XMO_Day_Challenge_Get asks for the list,
// XMO_DayChallenge_Get claims a reward.
void addRewardRules(Lobby& lobby) {
  lobby.take<XMO_Day_Challenge_Get>(
      [](Call& call, const XMO_Day_Challenge_Get&) { sendMissions(call.lobby, call.player); });
  // Handled with take because two messages go out: first the reply with the gains, then the list
  // with the mission marked as paid. After a refusal no list is sent.
  lobby.take<XMO_DayChallenge_Get>([](Call& call, const XMO_DayChallenge_Get& ask) {
    XMO_DayChallenge_Get_Succeed_200 reply;
    const auto fault = onMissionReward(call, ask, reply);
    if (!fault.empty()) return call.lobby.refuse(call.peer, ask, fault);
    call.lobby.send(call.player, reply);
    sendMissions(call.lobby, call.player);
  });
  lobby.answer<XMO_Achievement_Get_Data, XMO_Achievement_Data>(onAchievements);
  lobby.answer<XMO_Achievement_Get_Reward, XMO_Achievement_Get_Reward_Succeed_200>(onAchievementReward);
  lobby.answer<XMO_MonthSignIn_Check, XMO_MonthSignIn_Checkout>(onSignInCheck);
  lobby.answer<XMO_MonthSignIn, XMO_MonthSignIn_Succeed_200>(onSignIn);
}

}  // namespace karvo
