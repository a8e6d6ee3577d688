#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "net/packet/Record.h"
#include "server/lobby/Answers.h"
#include "server/lobby/Content.h"
#include "server/lobby/State.h"
#include "server/lobby/battles/Teams.h"
#include "server/lobby/clan/Arena.h"
#include "server/lobby/clan/ClanNews.h"
#include "server/lobby/shop/Bargains.h"
#include "server/net/Peers.h"

namespace karvo {

class BattleHost;
class Lobby;

// One request of a player who is logged in.
struct Call {
  Lobby& lobby;
  Peer& peer;
  StoredPlayer& player;
};

// The lobby server: who is there, and which rule answers which request. The rules stand in the other files of
// this folder, by theme.
class Lobby {
 public:
  Lobby(const Content& content, HostWorld& world, Peers& peers, BattleHost& battles);
  ~Lobby();

  // What is due by itself; as often as the loop turns.
  void tick();
  // Everybody leaves.
  void close();

  // Registers the rule for one kind of request. It changes the state and returns "", or changes nothing and
  // returns the key of its refusal. The members that the answer shares with the request are filled in before
  // it, balances and serial number after it.
  template <class Ask, class Answer, class Rule>
  void answer(Rule rule) {
    rules_[&Ask::record] = [rule](Call& call, const XMO_Interface& message) {
      const auto& ask = static_cast<const Ask&>(message);
      Answer reply;
      copyMembers(ask, reply);
      const std::string key = rule(call, ask, reply);
      if (key.empty()) {
        call.lobby.send(call.player, reply);
      } else {
        call.lobby.refuse(call.peer, message, key);
      }
    };
  }
  // The same for what needs no answer, or another one each time, which the rule sends itself.
  template <class Ask, class Rule>
  void take(Rule rule) {
    rules_[&Ask::record] = [rule](Call& call, const XMO_Interface& message) {
      rule(call, static_cast<const Ask&>(message));
    };
  }

  // To that player, if there; fills in balances, energy and a new serial number where the message has them.
  void send(StoredPlayer& player, XMO_Interface& message);
  void refuse(Peer& peer, const XMO_Interface& request, const std::string& key);
  // Whoever is logged in.
  Peer* find(uint32_t roleID) const;
  bool isOnline(uint32_t roleID) const { return find(roleID) != nullptr; }
  std::vector<uint32_t> online() const;

  // Ends the player's session and begins one with another role, or only ends it with 0.
  void enter(Peer& peer, uint32_t roleID);

  uint32_t now() const;  // seconds since 1970
  // None where the clock was set back behind that moment.
  uint32_t secondsSince(uint32_t moment) const;

  const Content& content;
  HostWorld& world;
  Peers& peers;
  BattleHost& battles;
  bool isPastTutorial = false;  // for new accounts
  bool isLively = true;         // robots join the clans of players by themselves
  Bargains sales;
  std::vector<Team> teams;
  ClanNews clanNews;
  uint32_t nextChat = 0;                                 // when a robot says something
  std::unordered_map<uint32_t, ClanBattle> clanBattles;  // by their numbers
  std::unordered_map<uint32_t, uint32_t> deathMatches;   // the map that waits for a role
  bool redirectsNextLogin = false;                       // back to this server, as a test

 private:
  using Rule = std::function<void(Call&, const XMO_Interface&)>;

  void receive(Peer& peer, const MessagePtr& message);
  void leave(Peer& peer);

  std::unordered_map<const Record*, Rule> rules_;
  std::unordered_map<uint32_t, Peer*> online_;
  uint32_t tickedAt_ = 0;
};

// Robots with tanks, scores and clans, so that nobody plays alone. Only for a world without anybody.
void populate(Lobby& lobby);
// What they and their clans have won in the season by now.
void letRobotsEarn(Lobby& lobby);

void tickPlayTime(Lobby& lobby);

// Each theme adds its rules.
void addAccountRules(Lobby& lobby);
void addPlayerRules(Lobby& lobby);
void addGarageRules(Lobby& lobby);
void addTechRules(Lobby& lobby);
void addServiceRules(Lobby& lobby);
void addRewardRules(Lobby& lobby);
void addRankingRules(Lobby& lobby);
void addClanRules(Lobby& lobby);
void addTeamRules(Lobby& lobby);
void addBattleRules(Lobby& lobby);
void addSocialRules(Lobby& lobby);
void addFriendRules(Lobby& lobby);
void addChatRules(Lobby& lobby);
void addPlayTimeRules(Lobby& lobby);

}  // namespace karvo
