#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "rules/TankInfo.h"
#include "server/battle/Battle.h"
#include "server/net/Peers.h"
#include "system/Random.h"

namespace karvo {

struct Content;

// A place in a battle, with which its player logs in to the battle server.
struct BattleSeat {
  uint32_t session_id = 0;
  uint32_t role_battle_id = 0;
};

// How a battle ended for one of its players.
struct BattleOutcome {
  uint32_t role_battle_id = 0;
  BattleSetup setup;
  FighterResult result;
  int winner = 0;      // the team, or 0
  uint32_t place = 1;  // on the score board
  uint32_t fighters = 0;
  bool isFirst = false;  // that of a newcomer
};

// Where lobby and battles meet: the lobby takes seats, and hears of each player's end.
class BattleHost {
 public:
  BattleHost(const Content& content, int port, uint32_t seed);
  ~BattleHost();

  // Places for a party, whose members fight side by side in battles of teams; robots fill the rest. Empty where
  // the map cannot be played. The ids in `wish` decide map, type and activity. Who joins a battle of teams that
  // runs strengthens the weaker side, and robots the other.
  //
  // Some robots may be known by name: friends of the party and opponents. Where there are opponents, nobody else joins.
  struct Robots {
    std::vector<Fighter> friends, opponents;
  };
  std::vector<BattleSeat> join(const BattleSetup& wish, const std::vector<Fighter>& party, const Robots& known = {});
  // A newcomer's battle with missions, for this player alone. It begins anew each time, and nobody hears of the one
  // before.
  std::vector<BattleSeat> joinFirst(BattleSetup wish, const Fighter& newcomer);
  // Ends the running mission; false where there is none.
  bool finishMission(uint32_t role_id);
  std::function<void(const BattleOutcome&)> onOutcome;
  // Before the players hear of the end.
  std::function<void(uint32_t clanBattle, int winner)> onClanBattle;
  // A robot to fill a place with, a match for this fighter; empty: a copy. `there` are the names and clans of the
  // battle's other robots.
  std::function<Fighter(const Fighter& match, const std::set<std::string>& there)> createRobot;
  // Whether the player has the price of a rebirth, and charges it at once; false where the player cannot pay.
  std::function<bool(uint32_t role_id, const BattleSetup& setup)> canPayForRebirth;
  std::function<bool(uint32_t role_id, const BattleSetup& setup)> payForRebirth;
  // Of the battles to come.
  static constexpr size_t mostFighters = 16;
  size_t fighters = 8;
  int32_t seconds = 0;  // 0 leaves what was wished

  void endAll();
  void showMinds(bool isOn);
  // Ends the player's connection without a word; false where there is none.
  bool cut(uint32_t role_id);
  void cutAll();
  NetworkFaults& faults() { return peers_.faults; }

  int port() const { return peers_.port(); }
  void wait(std::vector<pollfd>& files) const { peers_.wait(files); }
  void run(int64_t now);
  void send(int64_t now) { peers_.send(now); }
  size_t count() const { return running_.size(); }

 private:
  struct Running;
  struct Seat {
    uint32_t role_id = 0;
    uint32_t role_battle_id = 0;
    uint32_t playerID = 0;
    Running* battle = nullptr;
    uint32_t peer = 0;  // its connection
  };

  // The player's only one: whoever sits elsewhere leaves.
  BattleSeat addSeat(Running& running, const Fighter& fighter);
  void leave(uint32_t session);
  Running* firstBattleOf(uint32_t role_id) const;
  void forget(Running& battle);
  void receive(Peer& peer, const XMO_Interface& message);
  void report(const Running& running, const Seat& seat) const;
  void close(Running& battle);
  std::shared_ptr<const Battleground> field(uint32_t mapID);
  Running* open(const BattleSetup& wish);
  // A battle that goes on for a while yet and has room; players meet in it.
  Running* findOpen(const BattleSetup& wish, const std::vector<Fighter>& party, size_t places) const;
  // `player` is the one who meets it.
  void addRobot(Running& running, uint32_t team, Fighter robot, const Fighter& player);
  // Of like strength with one of those who are there.
  Fighter findStranger(const Running& running, const Fighter& match) const;

  const Content& content_;
  Peers peers_;
  Random random_;
  TankInfoManager models_;
  std::map<uint32_t, std::shared_ptr<const Battleground>> fields_;  // by map
  std::vector<std::unique_ptr<Running>> running_;
  std::map<uint32_t, Seat> seats_;  // by session
  uint32_t lastBattle_ = 0;
  bool showsMinds_ = false;
};

}  // namespace karvo
