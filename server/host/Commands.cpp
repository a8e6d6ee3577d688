/*
 * Splits a typed line into words, looks up the first in a table and calls the function stored
 * there with the rest. Many of these functions turn a role or "all" into stored players with
 * playersOf(), act on them through lobby, world or battles, and answer with a count from done().
 * Others set a switch that later rounds or battles read. Host::readInput() calls runCommand()
 * before the round's commit, so what a command changes reaches world.commit() before the round's
 * messages are sent.
 */
#include "server/host/Commands.h"

#include <algorithm>
#include <vector>

#include "base/ConstTypes.h"
#include "net/packet/Social.h"
#include "server/host/Host.h"
#include "server/lobby/Player.h"
#include "server/lobby/battles/Activities.h"
#include "server/lobby/battles/BattleRules.h"
#include "server/lobby/chat/Chat.h"
#include "server/lobby/clan/Company.h"
#include "server/lobby/garage/Garage.h"
#include "server/lobby/garage/Techs.h"
#include "server/lobby/progress/Progress.h"
#include "system/Random.h"

namespace karvo {

namespace {

using Arguments = std::vector<std::string_view>;

// One row of the table. `run` is a plain function pointer, so the lambdas in the table can capture
// nothing and get all they need from `host` and the arguments.
struct Command {
  const char* name;
  // Counted without the command's name. A function may read that many by index unchecked; what is
  // optional after them needs number() or a look at the size.
  size_t arguments;  // at least
  const char* usage;
  std::string (*run)(Host& host, const Arguments& arguments);
};

// `otherwise` stands in both for a missing word and for one that is no number: with the arguments
// "all x", index 1 and index 2 both give it. The result is unsigned, so a command that takes
// negative numbers has to parse them itself, as "skip" does.
uint32_t number(const Arguments& arguments, size_t index, uint32_t otherwise = 0) {
  return index < arguments.size() ? toUint32(parseNumber(arguments[index]).value_or(otherwise)) : otherwise;
}

// "all", or one role, who need not be there.
std::vector<StoredPlayer*> playersOf(Host& host, std::string_view who) {
  // "all" means those online, but a single role is looked up in the stored world, so its player
  // may have no connection. An unknown role leaves the list empty, and the command then answers
  // "done for 0". A word that is no number is looked up as role 0.
  std::vector<StoredPlayer*> players;
  if (who == "all") {
    for (const uint32_t role : host.lobby.online()) players.push_back(host.world.player(role));
  } else if (auto* player = host.world.player(toUint32(parseNumber(who).value_or(0)))) {
    players.push_back(player);
  }
  return players;
}

// What is counted depends on the caller: players in some commands, successes or connections in
// others.
std::string done(size_t count) { return fmt::format("done for {}\n", count); }

// Gives and tells, as the game's own bonuses do; without a title no dialog opens.
std::string giveBonus(Host& host, std::string_view who, const Reward& reward, const std::string& title = {}) {
  const auto players = playersOf(host, who);
  for (auto* player : players) {
    // Made anew for each player, because it passes through give() before it is sent, and nothing
    // of one player may reach the next.
    XMO_Server_Bonus_200 bonus;
    bonus.title = title;
    give(host.lobby, *player, reward, bonus);
    host.lobby.send(*player, bonus);
    watchAchievements(host.lobby, *player);
  }
  // Stored players were changed directly, so the world has to be marked for the commit at the end
  // of the round.
  host.world.hasChanged = true;
  return done(players.size());
}

// Raises one of the two ladders up to a step.
std::string raise(Host& host, const Arguments& arguments, uint32_t type, uint32_t (Content::*needed)(uint32_t) const,
                  uint32_t StoredPlayer::*total) {
  // `needed` picks the ladder's table in the content and `total` the player's sum on it, so level
  // and rank share this code. Where the step needs 500 and the player has 120, the gift is the
  // missing 380.
  const uint32_t wanted = (host.content.*needed)(number(arguments, 1));
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) {
    // Whoever is there already is skipped: nobody is lowered, and the unsigned difference below
    // cannot wrap.
    if (player->*total >= wanted) continue;
    giveBonus(host, std::to_string(player->role_id), {type, wanted - player->*total});
    host.lobby.sales.tell(host.lobby, *player);
    ++count;
  }
  return done(count);
}

std::string listPlayers(Host& host, const Arguments&) {
  std::string text;
  for (const uint32_t role : host.lobby.online()) {
    auto& player = *host.world.player(role);
    text += fmt::format("{} {} level {} rank {} diamonds {} fund {} energy {}\n", role, player.nickname,
                        levelOf(host.lobby, player), rankOf(host.lobby, player), player.money, player.fund,
                        energyOf(host.lobby, player));
  }
  return text + fmt::format("{} online, {} battles\n", host.lobby.online().size(), host.battles.count());
}

// Words are joined by one space each, so a run of blanks in the typed text shrinks to a single
// one.
std::string wordsFrom(const Arguments& arguments, size_t first) {
  std::string text;
  for (size_t i = first; i < arguments.size(); ++i) text += (text.empty() ? "" : " ") + std::string(arguments[i]);
  return text;
}

std::string notice(Host& host, const Arguments& arguments) {
  XMO_Server_Notice news;
  news.type_id = 1;
  news.description = wordsFrom(arguments, 0);
  const auto players = playersOf(host, "all");
  for (auto* player : players) host.lobby.send(*player, news);
  return done(players.size());
}

std::string setEnergyOf(Host& host, const Arguments& arguments) {
  const auto players = playersOf(host, arguments[0]);
  for (auto* player : players) {
    XMO_Server_Bonus_200 change;
    auto& energy = change.resources_change_list.emplace_back();
    energy.type = REWARD_TYPE::FUEL;
    // The limit is each player's own, so one command for "all" may leave different values.
    energy.cur_number = std::min(number(arguments, 1), energyMax(*player));
    // Must be worked out before setEnergy(), while energyOf() still tells the old value. The
    // change is signed: going from 80 to 50 sends -30.
    energy.number = static_cast<int32_t>(energy.cur_number - energyOf(host.lobby, *player));
    setEnergy(host.lobby, *player, energy.cur_number);
    host.lobby.send(*player, change);
  }
  return done(players.size());
}

// As if a battle had just ended for them; the client looks for the number of the one that it joined.
std::string pushResult(Host& host, const Arguments& arguments) {
  const auto players = playersOf(host, arguments[0]);
  for (const auto* player : players) {
    // No battle has to run: the outcome is put together here and takes the way through
    // finishBattle(). Fields that are not set keep their defaults, such as winner 0 and isFirst
    // false.
    BattleOutcome outcome;
    outcome.role_battle_id = number(arguments, 1);
    outcome.result.role_id = player->role_id;
    outcome.result.kills = static_cast<int>(number(arguments, 2));
    // One number serves for all three, as if every kill had been a single shot in one unbroken
    // streak.
    outcome.result.bestStreak = outcome.result.oneShotKills = outcome.result.kills;
    outcome.result.score = static_cast<int>(number(arguments, 3));
    outcome.place = number(arguments, 4, 1);
    finishBattle(host.lobby, outcome);
  }
  return done(players.size());
}

// Without arguments it means all who are online. Stored players without a connection to the lobby
// are passed over and not counted. `function` runs before this returns, so it may capture the
// caller's locals by reference.
template <class Function>
std::string eachPeer(Host& host, const Arguments& arguments, Function function) {
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments.empty() ? "all" : arguments[0])) {
    if (auto* peer = host.lobby.find(player->role_id)) {
      function(*peer);
      ++count;
    }
  }
  return done(count);
}

std::string sendGarbage(Host& host, const Arguments& arguments) {
  return eachPeer(host, arguments, [&](Peer& peer) {
    // 64 bytes unless told otherwise. The remainder keeps the buffer below 64 KiB: 65535 stays as
    // it is, while 65536 becomes 0 and sends an empty block.
    std::vector<uint8_t> bytes(number(arguments, 1, 64) % 65536);
    for (auto& byte : bytes) byte = static_cast<uint8_t>(Random::instance()->below(256));
    peer.sendRaw(bytes);
  });
}

std::string putTechs(Host& host, const Arguments& arguments) {
  size_t count = 0;
  for (auto* player : playersOf(host, arguments[0])) {
    count += putTech(host.lobby, *player, number(arguments, 1), number(arguments, 2));
  }
  host.world.hasChanged = true;
  return done(count);
}

std::string recruitFor(Host& host, const Arguments& arguments) {
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) {
    auto* army = host.world.army(player->army_id);
    // Stops at the first recruit() that fails, so the answer may be less than COUNT. A player
    // without a clan has no army, and the check for it comes first because recruit() takes a
    // reference.
    for (uint32_t i = number(arguments, 1, 1); army && i > 0 && recruit(host.lobby, *army); --i) ++count;
  }
  return done(count);
}

std::string robotSays(Host& host, const Arguments& arguments) {
  const auto text = wordsFrom(arguments, 1);
  // Clan 0 addresses everybody here, which is why the loop below skips players whose army_id is 0:
  // their text would otherwise go to all.
  if (arguments[0] == "all") return done(letRobotSay(host.lobby, 0, text));
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) {
    // The && makes this 0 or 1, so the sum is the number of players for whom a robot spoke.
    count += player->army_id && letRobotSay(host.lobby, player->army_id, text);
  }
  return done(count);
}

std::string robotInvites(Host& host, const Arguments& arguments) {
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) {
    count += letRobotInvite(host.lobby, *player, number(arguments, 1, BATTLE_TYPE::DEATH_MATCH_TYPE));
  }
  return done(count);
}

std::string challengeClanOf(Host& host, const Arguments& arguments) {
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) {
    const auto* army = host.world.army(player->army_id);
    // Tried once for each player, not for each clan: two members of the same clan who are both
    // online lead to two calls.
    count += army && challenge(host.lobby, *army);
  }
  return done(count);
}

// The log says what they measured.
std::string testSpeed(Host& host, const Arguments& arguments) {
  XMO_PingList list;
  list.ping_count = number(arguments, 1, 3);
  // The ports are asked of the running servers and not taken from the options, where 0 stands for
  // whichever port is free. The loopback address suits clients on the same machine.
  for (const int port : {host.peers.port(), host.battles.port()}) {
    list.server_list.push_back({.ip_address = "127.0.0.1", .port = static_cast<uint32_t>(port)});
  }
  return eachPeer(host, arguments, [&](Peer& peer) { peer.send(list); });
}

// The lobby's connections, or those to the battles.
std::string cut(Host& host, const Arguments& arguments) {
  // "battle" counts only as the second word, so the players have to be named before it, as in "cut
  // all battle". This check also makes sure that arguments[0] exists below, since the command
  // demands no arguments.
  if (arguments.size() < 2 || arguments[1] != "battle")
    return eachPeer(host, arguments, [](Peer& peer) { peer.close(true); });
  size_t count = 0;
  for (const auto* player : playersOf(host, arguments[0])) count += host.battles.cut(player->role_id);
  return done(count);
}

// Declared ahead because the table points to it, while its body walks through the table.
std::string help(Host&, const Arguments&);

// clang-format off
constexpr Command commands[] = {
    {"help", 0, "", help},
    {"players", 0, "lists who is there", listPlayers},
    {"notice", 1, "TEXT...: a dialog for everybody", notice},
    {"bonus", 3, "ROLE|all TYPE NUMBER [ID] [TITLE]: gives something; types: 0 diamonds, 1 fund, 3 energy, 5 tank, "
                 "6 pattern, 7 decal, 14 VIP hours, 19 plans",
     [](Host& host, const Arguments& a) {
       // Title and ID are both optional, but the title is the fifth word, so it needs an ID before
       // it, if only 0. Words are split at blanks, so it is a single word.
       return giveBonus(host, a[0], {number(a, 1), number(a, 2), number(a, 3)}, a.size() > 4 ? std::string(a[4]) : "");
     }},
    {"level", 2, "ROLE|all LEVEL: raises the player's level",
     [](Host& host, const Arguments& a) {
       return raise(host, a, REWARD_TYPE::EXP, &Content::killsFor, &StoredPlayer::killed);
     }},
    {"rank", 2, "ROLE|all RANK: raises the player's rank",
     [](Host& host, const Arguments& a) {
       return raise(host, a, REWARD_TYPE::SCORE, &Content::exploitFor, &StoredPlayer::exploit);
     }},
    {"step", 2, "ROLE|all STEP: where the tutorial stands at the next login, such as none or NEW_GAMESTEP_BUYTANK",
     [](Host& host, const Arguments& a) {
       const auto players = playersOf(host, a[0]);
       for (auto* player : players) player->new_status = a[1];
       host.world.hasChanged = true;
       return done(players.size());
     }},
    {"energy", 2, "ROLE|all POINTS: sets the energy", setEnergyOf},
    {"result", 4, "ROLE|all BATTLE KILLS SCORE [PLACE]: ends a battle by its role_battle_id", pushResult},
    {"battles", 1, "SECONDS: the length of the battles to come",
     [](Host& host, const Arguments& a) {
       // The limits also catch what is no number: it reads as 0 and becomes 1. The 0 that leaves
       // the wished length is therefore out of this command's reach.
       host.battles.seconds = static_cast<int32_t>(std::clamp(number(a, 0), 1u, 3600u));
       return std::string("done\n");
     }},
    {"fighters", 1, "COUNT: the size of the battles to come, up to 16",
     [](Host& host, const Arguments& a) {
       host.battles.fighters = std::clamp<size_t>(number(a, 0), 1, BattleHost::mostFighters);
       return std::string("done\n");
     }},
    {"recruit", 1, "ROLE|all [COUNT]: robots join the player's clan, or ask to", recruitFor},
    {"say", 2, "all|ROLE TEXT...: a robot says that to everybody, or in the player's clan", robotSays},
    {"invite", 1, "ROLE|all [TYPE]: a robot of the player's clan invites to a battle; types: 5 encounter, 8 clan against "
                  "clan, 9 death match",
     robotInvites},
    {"challenge", 1, "ROLE|all: another clan challenges the player's, up to the outcome", challengeClanOf},
    {"tech", 3, "ROLE|all TYPE LEVEL: the tank in use carries that technology", putTechs},
    {"minds", 1, "1|0: battles tell what their robots want and where they go",
     [](Host& host, const Arguments& a) {
       host.battles.showMinds(number(a, 0) != 0);
       return std::string("done\n");
     }},
    {"mission", 1, "ROLE|all: finishes the running mission of a first battle",
     [](Host& host, const Arguments& a) {
       size_t count = 0;
       for (const auto* player : playersOf(host, a[0])) count += host.battles.finishMission(player->role_id);
       return done(count);
     }},
    {"finish", 0, "ends the battles that run",
     [](Host& host, const Arguments&) {
       host.battles.endAll();
       return std::string("done\n");
     }},
    {"sale", 4, "TYPE MODEL PERCENT SECONDS [COUNT]: one thing for less, for each player COUNT times; types: 1 tank, "
                "2 pattern, 3 decal, 15 VIP",
     [](Host& host, const Arguments& a) {
       host.lobby.sales.addSale(host.lobby, number(a, 0), number(a, 1), number(a, 2), number(a, 3), number(a, 4));
       return std::string("done\n");
     }},
    {"active", 4, "TYPE MODEL PERCENT SECONDS: a service for less; types: 4 battles, 5 refill, 7 upgrades, 8 delivery",
     [](Host& host, const Arguments& a) {
       host.lobby.sales.addActive(host.lobby, number(a, 0), number(a, 1), number(a, 2), number(a, 3));
       return std::string("done\n");
     }},
    {"skip", 1, "SECONDS: puts the clock forward, or back where they are negative",
     [](Host& host, const Arguments& a) {
       // The limit is applied to the floating number, since converting one that does not fit into
       // int64_t is undefined. At most 1e9 seconds make 1e12 milliseconds, which fits easily.
       constexpr double most = 1e9;
       const double seconds = std::clamp(parseNumber(a[0]).value_or(0), -most, most);
       // Adds to earlier skips: 3600 and then -600 leave the clock 3000 seconds ahead. Fractions
       // are cut off, so 1.9 counts as one second.
       host.clock.ahead += static_cast<int64_t>(seconds) * 1000;
       // What the clients were told about remaining times was reckoned by the old clock, so all
       // who are online get it again.
       for (auto* player : playersOf(host, "all")) {
         sendTickets(host.lobby, *player);
         sendCountdowns(host.lobby, *player);
       }
       return std::string("done\n");
     }},
    {"ping", 1, "ROLE|all [COUNT]: clients measure the way to lobby and battles, and the log tells", testSpeed},
    {"cut", 0, "[ROLE|all] [battle]: ends connections without a word, or those to the battles alone", cut},
    {"delay", 1, "MILLISECONDS: everything takes so long, in both directions",
     [](Host& host, const Arguments& a) {
       // Lobby and battles have separate peers, so both get the same value; 0 ends the delay.
       // Host::run() takes shorter rounds while it is set.
       host.peers.faults.delay = host.battles.faults().delay = number(a, 0);
       return std::string("done\n");
     }},
    {"bytewise", 1, "1|0: sends one byte at a time",
     [](Host& host, const Arguments& a) {
       host.peers.faults.isByteWise = host.battles.faults().isByteWise = number(a, 0) != 0;
       return std::string("done\n");
     }},
    {"garbage", 0, "[ROLE|all] [COUNT]: sends random bytes", sendGarbage},
    {"redirect", 0, "sends the next login elsewhere, which is here",
     [](Host& host, const Arguments&) {
       host.lobby.redirectsNextLogin = true;
       return std::string("done\n");
     }},
    {"quit", 0, "ends the host",
     [](Host& host, const Arguments&) {
       // Host::run() looks at this only between rounds, so the answer is still written and the
       // current round still commits and sends.
       host.isEnding = true;
       return std::string("bye\n");
     }},
};
// clang-format on

std::string help(Host&, const Arguments&) {
  std::string text;
  for (const auto& command : commands) text += fmt::format("{} {}\n", command.name, command.usage);
  return text;
}

}  // namespace

// The words are views into `line`, so they last only as long as the call, and a command that keeps
// one has to copy it. A blank line gets an empty answer.
std::string runCommand(Host& host, std::string_view line) {
  Arguments words;
  for (size_t at = 0; at < line.size();) {
    // Without another separator the word reaches to the end of the line. Neighbouring separators
    // give empty words, which the next line drops, and '\r' is among them so that lines ending in
    // CR LF work too.
    const size_t end = std::min(line.find_first_of(" \t\r", at), line.size());
    if (end > at) words.push_back(line.substr(at, end - at));
    at = end + 1;
  }
  if (words.empty()) return {};
  const auto command =
      std::find_if(std::begin(commands), std::end(commands), [&](const auto& c) { return words[0] == c.name; });
  if (command == std::end(commands)) return "unknown command; try help\n";
  words.erase(words.begin());
  // The name is gone from `words` by now, so the sizes compare directly. This check is what lets
  // the functions index their required arguments.
  if (words.size() < command->arguments) return fmt::format("{} {}\n", command->name, command->usage);
  return command->run(host, words);
}

}  // namespace karvo
