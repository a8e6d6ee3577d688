/*
 * Fills a new lobby with robot players and clans, and later lets those robots gain season scores
 * as time passes. populate makes the players from strongest to weakest, then the clans, and deals
 * the players out in turns, so that positions in both lists decide strength and membership. It
 * then starts a season, calls letRobotsEarn for the first scores and gives each clan three past
 * results. letRobotsEarn can be called again later, because it works out a total and books only
 * what is new.
 */
#include "base/ConstTypes.h"
#include "net/ServerLog.h"
#include "server/lobby/Player.h"
#include "server/lobby/clan/Arena.h"
#include "server/lobby/clan/Clans.h"
#include "server/lobby/progress/Progress.h"
#include "system/Random.h"

namespace karvo {

namespace {

// These 48 names go to the first and strongest players; the position here is the player's place in
// populate.
constexpr const char* names[] = {
    "Brannok",   "Salka",     "Dorrin",    "Mirelle", "Ostrav",  "Kettle",    "Vashka",    "Tomkin",
    "Ironpeg",   "Halvard",   "Quillon",   "Serrano", "Bexley",  "Nadiri",    "Corvane",   "Pashko",
    "Wrenfield", "Gorlan",    "Amberley",  "Tarquin", "Rostova", "Duskrow",   "Felmar",    "Juniper7",
    "Kazimir",   "Lundqvist", "Mortarman", "Noctis",  "Oakhelm", "Petrograd", "Rivetta",   "Stonejaw",
    "Thessaly",  "Umbrix",    "Valdemar",  "Wickham", "Xandria", "Yarrow",    "Zephyrine", "Aldous",
    "Brisk",     "Cinder",    "Drumlin",   "Evander", "Fennick", "Gascoigne", "Hollowell", "Ilsabet",
};
// Everybody else is called by one of each.
constexpr const char* firstNames[] = {"Iron",  "Grey",  "Old",   "Mad",   "Cold",  "Wild",  "Red",
                                      "Bold",  "Dusty", "Sly",   "Rusty", "Lucky", "Swift", "Brave",
                                      "Steel", "Smoky", "Stone", "Night", "Quick"};
constexpr const char* lastNames[] = {"Otter", "Hammer", "Magpie", "Gunner", "Miller", "Sparrow", "Anton", "Vera"};
// What every third of them says of himself.
constexpr const char* signatures[] = {
    "Aim low, think high.",
    "The tea is in the turret.",
    "I brake for nobody.",
    "Slow is smooth, smooth is fast.",
    "Scratches are medals.",
    "Ask me about my tracks.",
    "Never out of fuel, sometimes out of luck.",
    "Home by dinner.",
    "If you hear me, it is too late.",
    "Still looking for my left track.",
    "One shot, one apology.",
};
// 48 single names and 19 * 8 pairs give 200 players. Skill is divided by this number, so longer
// lists also flatten its fall from one player to the next.
constexpr size_t population = std::size(names) + std::size(firstNames) * std::size(lastNames);

constexpr const char* countries[] = {"DE", "FR", "BR", "JP", "KR", "PL", "SE",
                                     "IT", "ES", "TR", "CA", "MX", "FI", "CN"};

struct Clan {
  const char* name;
  uint32_t icon;
  const char* notice = "";
};
// The order matters: populate and sizeOf derive size, mode, cup and league group from the index,
// and addResults finds the opponents by it.
constexpr Clan clans[] = {
    {"Iron Tide", 17, "We roll at dusk. Bring fuel and friends."},
    {"Night Oaks", 18, "New crews are welcome. Ask for help, you will get it."},
    {"Red Anvil", 16, "Practice every evening on Ironworks."},
    {"Snow Foxes", 22, "Frostport is ours. Come and hold it with us."},
    {"Dust Devils", 21, "First one to the market square buys the tea."},
    {"Grey Herons", 2, "Patience wins more battles than speed."},
    {"Wolf Den", 3},
    {"Lionhearts", 1, "Side by side or not at all."},
    {"Old Guard", 4},
    {"Slow Thunder", 5, "Heavy tanks only. We get there in the end."},
    {"Coal Miners", 6},
    {"The Ferrymen", 7, "We bring everybody home."},
    {"Open Hatch", 8, "Everybody may come in. Really everybody."},
    {"Salt Marsh", 9},
    {"Cold Front", 10, "Dress warmly."},
    {"Torchbearers", 11},
    {"Bent Barrels", 12, "We miss, but we miss together."},
    {"Night Shift", 13, "After ten, when the children sleep."},
    {"Quarrymen", 14},
    {"Silver Birch", 15},
    {"Last Orders", 19, "One more battle, then to bed."},
    {"Mudlarks", 20},
    {"High Road", 1, "No camping at our own base."},
    {"Lowland Five", 2},
    {"Sawtooth", 3},
    {"Amber Light", 4, "Slow down, look, then shoot."},
    {"Two Rivers", 5},
    {"Black Kettle", 6},
    {"Gravel Pit", 7, "Beginners learn here."},
    {"Storm Petrel", 8},
    {"Hay Wagon", 9},
    {"Lone Pine", 10},
    {"Copper Coast", 11, "Sundays at four."},
    {"Blue Signal", 12},
    {"Thistledown", 13},
    {"Brick Lane", 14},
    {"Tin Soldiers", 15, "Small, brave, and a little bent."},
    {"North Gate", 16},
    {"Barn Owls", 17},
    {"Moss Walkers", 18},
};
constexpr size_t fullClan = 12;
// Index 12 is filled up to memberLimit; otherwise index 3 gives 6, index 9 gives 5, index 19 gives
// 4 and index 39 gives 3. addResults reads three members of each clan, so no size may fall below
// 3.
constexpr size_t sizeOf(size_t index) {
  return index == fullClan ? memberLimit : index < 4 ? 6 : index < 10 ? 5 : index < 20 ? 4 : 3;
}

// Invents the last three battles of a clan, oldest first. All clans must have their members by
// now, since those of the opponents are read too.
void addResults(Lobby& lobby, size_t index) {
  auto& army = lobby.world.armies[index];
  for (uint32_t back = 3; back >= 1; --back) {
    // With 40 clans the steps of 21, 14 and 7 never lead back to the clan itself. Index 30 meets
    // 11, 4 and 37.
    const auto& other = lobby.world.armies[(index + back * 7) % std::size(clans)];
    auto& result = army.result_messages.emplace_back();
    result.msg_id = static_cast<int32_t>(lobby.world.newID());
    // Three successive values of back give each of the three types once per clan; the index only
    // changes which comes first.
    result.msg_type = MSG_TYPE_ELAMT_Win + (index + back) % 3;
    // Widened to 64 bits before the multiplication, since today's time in milliseconds does not
    // fit in 32.
    result.send_time = utcDateText((int64_t{lobby.now()} - back * ARY_TYPE::DAYS_TO_SECONDS) * 1000);
    result.match_army_id = other.army_id;
    result.match_army_name = other.army_name;
    result.match_army_icon = other.army_icon;
    result.battle_type = back % 2 ? BATTLE_TYPE::LEGION_VS_LEGION_TYPE : BATTLE_TYPE::LEGION_ENCOUNTER_TYPE;
    result.lvl_cup = army.lvl_cup;
    result.match_lvl_cup = other.lvl_cup;
    // The loser has 60 and the winner 90; a type that is neither gives 90 to both.
    result.score = result.msg_type == MSG_TYPE_ELAMT_Lose ? 60 : 90;
    result.match_score = result.msg_type == MSG_TYPE_ELAMT_Win ? 60 : 90;
    for (size_t i = 0; i < 3; ++i) {
      result.members.push_back({lobby.world.player(army.members[i].role_id)->nickname});
      result.match_members.push_back({lobby.world.player(other.members[i].role_id)->nickname});
    }
  }
}

}  // namespace

// Players and clans are later fetched by position from zero, so the world must hold none of either
// when this is called.
void populate(Lobby& lobby) {
  auto* chance = Random::instance();
  // Without a Random it returns the middle, such as 7 of 14, which is still a valid index.
  const auto below = [&](uint32_t count) {
    return chance ? static_cast<uint32_t>(chance->below(int(count))) : count / 2;
  };
  const auto& content = lobby.content;
  for (size_t place = 0; place < population; ++place) {
    auto& player = lobby.world.addPlayer();
    player.is_robot = 1;
    // Each pair once, and no neighbours of the same family: they are of like strength and meet in battles.
    const size_t other = place - std::size(names), first = other % std::size(firstNames);
    // For the first 48 places the subtraction above wraps around, but the pair is not used. Place
    // 48 becomes Iron Otter, 49 Grey Hammer, and 67, one round of 19 later, Iron Hammer.
    player.nickname = place < std::size(names)
                          ? names[place]
                          : std::string(firstNames[first]) +
                                lastNames[(other / std::size(firstNames) + first) % std::size(lastNames)];
    player.nationality = countries[below(std::size(countries))];
    player.created_at = lobby.now() - (20 + below(300)) * ARY_TYPE::DAYS_TO_SECONDS;
    // From veterans to beginners, each a little worse than the one before.
    const double skill = 1 - static_cast<double>(place) / population;
    // The square makes strength fall steeply at the top: place 0 gets 22000, place 100 with skill
    // 0.5 gets 5500 and the last one 0, each plus up to 199 by chance.
    player.exploit = static_cast<uint32_t>(22'000 * skill * skill) + below(200);
    player.killed = static_cast<uint32_t>(3500 * skill * skill) + below(12);
    player.has_person_cup = place < seasonCups;
    auto& all = player.statistics[0];
    all.total_killed = player.killed;
    // Deaths per kill go from 0.8 for the best to nearly 1.4 for the worst, so 3500 kills at skill
    // 1 mean 2800 deaths.
    all.total_dead = static_cast<uint32_t>(player.killed * (1.4 - skill * 0.6));
    // One is added so that a beginner without kills still has a battle behind him.
    all.total_war_count = 1 + player.killed / 6;
    all.victories = all.total_war_count / 3;
    all.score_count = player.killed * 4;
    all.fire_count = player.killed * 7;
    all.hit_value = player.killed * 400;
    all.be_hit_value = all.total_dead * 420;
    all.be_hit_times = all.total_dead * 4;
    all.help_killed = player.killed / 3 + below(9);
    all.one_shot_killed = player.killed / 9;
    all.run_distance = all.total_war_count * (900 + below(500));
    // Places 0, 3, 6 and so on take the signatures in turn; with eleven of them, place 33 begins
    // again with the first.
    if (place % 3 == 0) player.sign_info = signatures[place / 3 % std::size(signatures)];
    // Zero means that no tank is chosen yet. The first fitting row is always taken and each later
    // one replaces it in about two of three cases, so the choice leans towards the end of the
    // table.
    uint32_t best = 0;
    for (const auto& row : content.economy.tanks) {
      const bool isFit = !row["is_super_tank"].truth() && row["level_required"].number() <= levelOf(lobby, player) &&
                         row["rank_required"].number() <= rankOf(lobby, player);
      // Not everybody drives the newest one.
      if (isFit && (best == 0 || below(3) != 0)) best = row.whole("model_id");
    }
    auto& tank = addTank(lobby, player, best, 0);
    for (auto& upgrade : tank.upgrades) {
      upgrade.upgrade_level = 1 + below(content.economy.levelCount(upgrade.upgrade_type_id, best));
    }
  }
  for (size_t index = 0; index < std::size(clans); ++index) {
    auto& army = lobby.world.addArmy();
    army.army_name = clans[index].name;
    army.army_icon = clans[index].icon;
    army.army_notice = clans[index].notice;
    // Of each five clans in a row three are public, one takes requests and one is closed.
    army.army_mode = index % 5 == 3 ? clan::ByRequest : index % 5 == 4 ? clan::Closed : clan::Public;
    army.has_legion_cup = index < seasonCups;
    army.created_at = lobby.now() - 200 * ARY_TYPE::DAYS_TO_SECONDS;
    // Runs of neighbouring clans share a group, and the first run is in Highest. The inner
    // division must not give zero, so Lowest may not exceed the number of clans.
    army.group_type = clanLeague::Highest + static_cast<uint32_t>(index / (std::size(clans) / clanLeague::Lowest));
  }
  // One each in turn, so that every clan has good and weak players. Each tenth player stays alone.
  constexpr uint32_t levels[] = {clan::Founder, clan::Manager, clan::MayKick, clan::MayAdmit};
  // Runs on across all turns, so nobody is dealt twice. Clan 0 gets places 0, 44 and 88 in the
  // first three turns.
  size_t next = 0;
  for (size_t turn = 0; turn < memberLimit; ++turn) {
    for (size_t index = 0; index < std::size(clans); ++index) {
      if (turn >= sizeOf(index)) continue;
      if (next % 10 == 9) ++next;
      // Leaves only the inner loop; later turns stop here again at their first clan with room.
      if (next >= population) break;
      auto& player = lobby.world.players[next++];
      auto& army = lobby.world.armies[index];
      // Turn 0 gives the founder and the next three turns the other levels in order, so a clan of
      // three has nobody with MayAdmit. The new member must end up last, as the next line reads it
      // from there.
      addMember(lobby, army, player, turn < std::size(levels) ? levels[turn] : clan::Member);
      auto& member = army.members.back();
      member.exploit_score = player.exploit;
      if (turn == 0) army.founder_name = player.nickname;
    }
  }
  endSeason(lobby);  // so that the first one runs
  letRobotsEarn(lobby);
  // Comes last because it copies the cups that letRobotsEarn may just have given.
  for (size_t index = 0; index < std::size(clans); ++index) addResults(lobby, index);
}

// The target follows from the clock, the role and the season, so it does not matter how often this
// is called: only the gain since the last call goes to the player, the member and the clan.
void letRobotsEarn(Lobby& lobby) {
  constexpr size_t team = 3;  // the first of a clan fight for its cups
  constexpr uint32_t starsForCup = 300;
  auto& world = lobby.world;
  // Stops at 1 once the season has had its full length, so a late call gives no more than one
  // whole season.
  const double share = std::min(1.0, double(lobby.secondsSince(world.season_from)) / seasonSeconds);
  for (auto& robot : world.players) {
    if (!robot.is_robot) continue;
    // The same whenever one looks, and new in each season.
    const uint32_t luck = (robot.role_id * 31 + world.season_from) * 2'654'435'761u >> 16;
    const uint32_t ofBattle = 10 + luck % 31;
    // Whoever has few has won most of them lately.
    const double ofSeason =
        std::min<double>(robot.exploit, 60 + luck % 120 + robot.exploit * (50 + luck % 100) / 400.0);
    // Rounds down to whole battles. With 1000 exploit, luck 50 and half the season gone, ofSeason
    // is 110 + 1000 * 100 / 400 = 360, half of it is 180, and at 29 a battle that makes 6 battles
    // or 174 stars.
    const uint32_t stars = static_cast<uint32_t>(share * ofSeason) / ofBattle * ofBattle;
    // It may have more, where the clock was set back.
    if (stars <= robot.season_exploit) continue;
    const uint32_t before = std::exchange(robot.season_exploit, stars);
    world.hasChanged = true;
    auto* army = world.army(robot.army_id);
    auto* member = army ? memberOf(*army, robot.role_id) : nullptr;
    if (!member) continue;
    member->season_score += stars - before;
    // The sum of all time stays what it is, or all would be marshals in a year.
    member->exploit_score = std::min(robot.exploit, member->exploit_score + stars - before);
    // The pointer leads into the members list, so comparing it with the start plus three tells
    // whether the robot is among the first three.
    if (army->group_type == 0 || member >= army->members.data() + team) continue;
    // Compares whole cups before and after, so that small gains are not lost between calls: going
    // from 290 to 610 stars gives 2 - 0 = 2 cups.
    const uint32_t cups = stars / starsForCup - before / starsForCup;
    member->lvl_cup += cups;
    army->lvl_cup += cups;
  }
}

}  // namespace karvo
