// The player's own record: attributes, name, flags, statistics.

#include "base/ConstTypes.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "rules/Names.h"
#include "rules/TankInfo.h"
#include "server/lobby/Player.h"
#include "server/lobby/battles/Activities.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/garage/Garage.h"
#include "server/lobby/progress/Progress.h"

namespace karvo {

namespace {

// A template because patterns and decals are messages of different types that share these members.
template <class Paint>
void describePaint(const Lobby& lobby, const DataTable& models, const StoredPaint& stored, Paint& paint) {
  const auto row = models.find("model_id", stored.model_id);
  paint.model_name = row["model_name"].text();
  paint.resource_name = row["resource_name"].text();
  // 0 means that the paint has no end. Anything expired must be gone by now, or the difference
  // would turn negative; describePlayer sees to that with removeExpired.
  paint.remnant_second = stored.expires_at ? static_cast<int32_t>(stored.expires_at - lobby.now()) : 0;
}

// Adds to a tank what the stored one lacks: names, times and single levels. The lists in the
// message must already have the length and order of the stored ones, because entries are matched
// by index.
void describeTank(const Lobby& lobby, const StoredPlayer& player, const StoredTank& stored,
                  XMO_Attribute_Info_200_tanks_tank_info& tank) {
  const auto& economy = lobby.content.economy;
  const auto row = economy.tankRow(stored.model_id);
  tank.model_name = row["model_name"].text();
  tank.resource_name = row["resource_name"].text();
  tank.haul_seconds = workLeft(lobby, player, Work::Delivery, stored);
  for (size_t i = 0; i < tank.patterns.size(); ++i) {
    tank.patterns[i].pattern_id = stored.patterns[i].id;
    describePaint(lobby, economy.patterns, stored.patterns[i], tank.patterns[i]);
  }
  for (size_t i = 0; i < tank.decals.size(); ++i) {
    tank.decals[i].decal_id = stored.decals[i].id;
    tank.decals[i].type_id = 1;
    describePaint(lobby, economy.decals, stored.decals[i], tank.decals[i]);
  }
  // In the order of upgrade_type_id: 1 is the track, 2 the engine, 3 the turret, 4 the gun and 5
  // the plate. A type outside that range would write past this array.
  uint32_t* const levels[] = {&tank.track_level, &tank.engine_level, &tank.turret_level, &tank.gun_level,
                              &tank.plate_level};
  for (size_t i = 0; i < tank.upgrades.size(); ++i) {
    const auto& upgrade = stored.upgrades[i];
    *levels[upgrade.upgrade_type_id - 1] = upgrade.upgrade_level;
    tank.upgrades[i].full_time = upgradeSeconds(lobby, stored, upgrade);
    tank.upgrades[i].finish_time = upgradeLeft(lobby, player, upgrade);
  }
}

void describePlayer(Call& call, XMO_Attribute_Info_200& info) {
  auto& [lobby, peer, player] = call;
  const auto& content = lobby.content;
  // Comes before the copy, so that worn out paints do not get into the message and both sides have
  // the same lists.
  removeExpired(lobby, player);
  // Copies the stored values first; the lines below then replace or add what depends on the clock
  // or the tables, such as the energy, which may have grown since it was stored.
  copyMembers(player, info);
  info.role_account = player.account_name;
  info.energy = energyOf(lobby, player);
  info.level = levelOf(lobby, player);
  // At the highest level this repeats the last row's number, because needed() stops there.
  info.requirement = content.killsFor(info.level + 1);
  info.rank_level = rankOf(lobby, player);
  info.exploit_next = content.exploitFor(info.rank_level + 1);
  info.rank_name = content.rankName(info.rank_level);
  info.rank_name_next = content.rankName(info.rank_level + 1);
  // The position is the number of the attribute that totalAttribute takes, so the order matters.
  uint32_t* const totals[] = {&info.total_armor, &info.total_attack, &info.total_movement, &info.total_firespeed};
  for (int i = 0; i < 4; ++i) *totals[i] = totalAttribute(lobby, player, usedTank(player), i);
  for (size_t i = 0; i < info.tanks.size(); ++i) describeTank(lobby, player, player.tanks[i], info.tanks[i]);

  // Clients count only the plans of which they have heard here.
  for (const auto& row : content.table("tech")) {
    auto& plans = info.tech_part_list;
    const uint32_t type = row.whole("id");
    // Types that the player already has keep their entry, and the others are added with nothing
    // but their type set.
    if (std::ranges::find(plans, type, &XMO_Tech_Part::tech_type) == plans.end()) plans.emplace_back().tech_type = type;
  }

  info.now_time = lobby.now();
  // The stored time grows only when a session ends, so the running one is added here.
  info.online_time = player.online_time + lobby.secondsSince(player.login_at);
  info.last_logout_time = player.logout_at ? dateText(player.logout_at) : std::string();
  info.exist_day = lobby.secondsSince(player.created_at) / ARY_TYPE::DAYS_TO_SECONDS;
  info.vip_left_sec = vipLeft(lobby, player);
  info.is_vip = info.vip_left_sec > 0;
  info.total_war_count = player.statistics[0].total_war_count;
  for (const auto& achievement : player.achievements) {
    // The comparison adds 1 for each achievement whose reward still waits to be fetched.
    info.achievement_reward_num += achievement.state == ACHIEVEMENT_STATE::CAN_GET;
  }
  const auto gap = static_cast<uint32_t>(content.number("legion_arena_join_time_gap") * 60);
  // Starts fall on multiples of the gap since 1970. With a gap of 300 seconds and now at 1000, 100
  // have passed and 200 remain; exactly on a start it gives the full 300. The setting must not
  // come to 0 seconds.
  info.legion_arena_next_start = gap - lobby.now() % gap;
  if (const auto* army = lobby.world.army(player.army_id)) {
    info.has_legion_cup = army->has_legion_cup;
    if (const auto* member = memberOf(*army, player.role_id))
      info.join_army_time = static_cast<int32_t>(member->joined_at);
  }
}

// What the lobby shows besides the player, once the client knows who that is.
void greet(Lobby& lobby, StoredPlayer& player) {
  const auto& world = lobby.world;
  // Only for those whose last session ended before this season began. A player who has never
  // logged out has 0 there and is passed over.
  if (player.logout_at && player.logout_at < world.season_from) tellLeague(lobby, player);
  handOverPrizes(lobby, player);
  const bool isRewarded = std::any_of(player.achievements.begin(), player.achievements.end(),
                                      [](const auto& a) { return a.state == ACHIEVEMENT_STATE::CAN_GET; });
  // The rewards are mentioned only from the rank that the settings demand for achievements.
  if (isRewarded && rankOf(lobby, player) >= lobby.content.number("achievement_unlock_rank_level")) {
    XMO_Achievement_Login_Finish reminder;
    lobby.send(player, reminder);
  }
  constexpr uint32_t battlesOfAVeteran = 20;
  // The exchange stands last, so the mark is set only once the 20 battles are reached, and the
  // hint goes out a single time.
  if (player.statistics[0].total_war_count >= battlesOfAVeteran && !std::exchange(player.has_heard_of_record, 1)) {
    XMO_Guide_Personal_Info hint;
    lobby.send(player, hint);
  }
  sendActivities(lobby, player);
  sendMissions(lobby, player);
  auto actives = lobby.sales.actives(lobby.now());
  lobby.sales.tell(lobby, player);
  lobby.send(player, actives);
  lobby.sales.tellEach(lobby, player);
  sendTeams(lobby, player);
}

// Both refusals come before the first change, as Lobby::answer demands of a rule. A nationality
// that does not pass is ignored without refusing the name.
std::string onNameChange(Call& call, const XMO_UserInfo_Change& ask, XMO_UserInfo_Change&) {
  if (auto fault = checkName(ask.role_nickname); !fault.empty()) return fault;
  for (const auto& other : call.lobby.world.players) {
    // Players may send their own name again, for instance to change only the nationality. The
    // comparison is exact, so names that differ in case count as different.
    if (other.nickname == ask.role_nickname && &other != &call.player) return "SERVER_ERROR_NAME_TAKEN";
  }
  // One change is free.
  constexpr uint32_t freeChangeUsed = 64;
  // Has to be read before the nickname is replaced. Leaving the initial name does not use up the
  // free change; the next change sets the flag.
  const bool isFirst = call.player.nickname == "SERVER_ROOKIE";
  call.player.nickname = ask.role_nickname;
  if (!plainResourceName(ask.nationality).empty()) call.player.nationality = ask.nationality.substr(0, 8);
  if (!isFirst) call.player.role_flags |= freeChangeUsed;
  return {};
}

// The client keeps its hints here. One of them claims the refill that everybody gets once.
std::string onFlags(Call& call, const XMO_Update_Flags& ask, XMO_Update_Flags&) {
  constexpr uint32_t refillGiven = 8;
  auto& flags = call.player.role_flags;
  // True only when the bit is new: with stored flags 1 and 9 asked for, 8 remains and the energy
  // is filled; with 9 stored nothing remains.
  if (ask.flags & ~flags & refillGiven) setEnergy(call.lobby, call.player, energyMax(call.player));
  // The client may set and clear its other flags, but this one stays once given. Flags of 9 and a
  // request for 1 leave 9, so a later request cannot win a second refill.
  flags = ask.flags | (flags & refillGiven);
  return {};
}

std::string onStatistics(Call& call, const XMO_State_Get_Data& ask, XMO_State_Data& data) {
  auto& lobby = call.lobby;
  // A role of 0 asks for the player's own figures. For a role that does not exist the reply goes
  // out with no more than the members copied from the request.
  auto* player = ask.role_id ? lobby.world.player(ask.role_id) : &call.player;
  if (!player) return {};
  // Entry 0 counts all battles and entry 1 those of the season.
  const auto& statistics = player->statistics[ask.is_season ? 1 : 0];
  copyMembers(*player, data);
  // Copied after the player, so where both have a member of the same name the statistics win.
  copyMembers(statistics, data);
  // Multiplied before dividing, since whole numbers would otherwise give 0: 3 of 4 come to 75.
  // Without a shot the result is 0 rather than a division by zero.
  data.hit_percent = statistics.fire_count ? statistics.score_count * 100 / statistics.fire_count : 0;
  data.level = levelOf(lobby, *player);
  data.cur_exp = player->killed;
  data.rank_level = rankOf(lobby, *player);
  data.vip_left_sec = vipLeft(lobby, *player);
  const auto league = leagueOf(data.rank_level);
  data.main_group = league.main_group;
  data.secondary_group = league.secondary_group;
  const auto& tank = usedTank(*player);
  data.tank_model = tank.model_id;
  data.pattern_model = usedPaint(tank.patterns);
  data.decal_model = usedPaint(tank.decals);
  // These are seconds left, not a moment, and 0 for a tank that is not golden.
  data.gold_end_time = goldLeft(lobby, tank);
  // One figure out of the four totals that describePlayer reports singly.
  for (int i = 0; i < 4; ++i) data.combat_effectiveness += totalAttribute(lobby, *player, tank, i);
  if (const auto* army = lobby.world.army(player->army_id)) {
    data.army_name = army->army_name;
    data.army_icon = army->army_icon;
    data.has_legion_cup = army->has_legion_cup;
  }
  return {};
}

}  // namespace

void addPlayerRules(Lobby& lobby) {
  // Uses take and not answer because the greeting has to follow the record, and answer would send
  // its reply only after the rule has returned.
  lobby.take<XMO_Attribute>([](Call& call, const XMO_Attribute&) {
    XMO_Attribute_Info_200 info;
    describePlayer(call, info);
    call.lobby.send(call.player, info);
    // Later requests in the same session get the record alone, until Lobby::enter clears the mark.
    if (!std::exchange(call.peer.isGreeted, true)) greet(call.lobby, call.player);
  });
  lobby.answer<XMO_UserInfo_Change, XMO_UserInfo_Change>(onNameChange);
  lobby.answer<XMO_Sign_Info_Change, XMO_Sign_Info_Change_Succeed>(
      [](Call& call, const XMO_Sign_Info_Change& ask, XMO_Sign_Info_Change_Succeed&) {
        // Measured in width, not in bytes, and refused with the same key as a bad name.
        if (textWidth(ask.sign_info) > longestSignature) return std::string("SERVER_ERROR_NAME_ILLEGAL");
        call.player.sign_info = ask.sign_info;
        return std::string();
      });
  lobby.answer<XMO_Update_Flags, XMO_Update_Flags>(onFlags);
  lobby.answer<XMO_Update_New_Status, XMO_Update_New_Status>(
      [](Call& call, const XMO_Update_New_Status& ask, XMO_Update_New_Status&) {
        // A status of 64 bytes or more leaves the old one in place and is still answered without a
        // refusal.
        if (ask.new_status.size() < 64) call.player.new_status = ask.new_status;
        return std::string();
      });
  lobby.answer<XMO_State_Get_Data, XMO_State_Data>(onStatistics);
  lobby.answer<XMO_Offline_GetMessage, XMO_Offline_Message>(
      [](Call& call, const XMO_Offline_GetMessage&, XMO_Offline_Message& reply) {
        // Moves the messages out and leaves an empty list, so each is handed over once.
        reply.messages = std::exchange(call.player.messages, {});
        return std::string();
      });
  lobby.answer<XMO_Get_Income_And_Expenses, XMO_Income_And_Expenses>(
      [](Call& call, const XMO_Get_Income_And_Expenses&, XMO_Income_And_Expenses& reply) {
        // The totals are those that pay and earn keep beside the balances.
        copyMembers(call.player, reply);
        return std::string();
      });
}

}  // namespace karvo
