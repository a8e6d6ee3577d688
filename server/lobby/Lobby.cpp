/*
 * Receives the messages of all connections and passes each to the rule registered for its kind.
 * The constructor gathers the rules, readies the world and hooks itself into the peers; from then
 * on receive finds rule and player, and the replies leave through send or refuse. online_ leads
 * from a role to its connection and role_id of the peer leads back, and enter and leave keep the
 * two in step. Work that is due by time runs from tick, at most once in a second of the clock.
 */
#include "server/lobby/Lobby.h"

#include "base/Log.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "server/lobby/Player.h"
#include "server/lobby/chat/Chat.h"
#include "server/lobby/clan/Company.h"
#include "server/lobby/progress/Progress.h"
#include "system/Clock.h"

namespace karvo {

Lobby::Lobby(const Content& c, HostWorld& w, Peers& p, BattleHost& b) : content(c), world(w), peers(p), battles(b) {
  // There is one rule for each kind, so a theme that registers a kind again replaces the earlier
  // rule.
  for (auto* add :
       {addAccountRules, addPlayerRules, addGarageRules, addTechRules, addServiceRules, addRewardRules, addRankingRules,
        addClanRules, addTeamRules, addBattleRules, addSocialRules, addFriendRules, addChatRules, addPlayTimeRules}) {
    add(*this);
  }
  if (world.players.empty()) populate(*this);
  // The clock may have been set back while the server was down. tickedAt_ starts at 0, so the
  // first tick could not notice that.
  forgetFuture(*this);
  peers.onOpen = [this](Peer& peer) {
    XMO_Client_Config config;
    config.client_config = writeJson(content.settings);
    peer.send(config);
  };
  peers.onMessage = [this](Peer& peer, const MessagePtr& message) { receive(peer, message); };
  peers.onClose = [this](Peer& peer) { leave(peer); };
}

// Takes the first entry each time, since leave erases from online_ and would spoil an iterator.
void Lobby::close() {
  while (!online_.empty()) leave(*online_.begin()->second);
}

Lobby::~Lobby() {
  close();
  // The hooks hold this lobby, while the peers are only referred to and may outlive it.
  peers.onOpen = peers.onClose = nullptr;
  peers.onMessage = nullptr;
}

uint32_t Lobby::now() const { return static_cast<uint32_t>(wallClockMilliseconds() / 1000); }

uint32_t Lobby::secondsSince(uint32_t moment) const {
  const uint32_t time = now();
  // Unsigned numbers would wrap: 100 - 130 gives 4294967266 instead of 0.
  return time > moment ? time - moment : 0;
}

void Lobby::tick() {
  // Tests for a different second, not a later one, so that a clock set back gets through to the
  // next check.
  if (now() == tickedAt_) return;
  const uint32_t previous = std::exchange(tickedAt_, now());
  // Stands before the timed work, which then sees the corrected moments.
  if (tickedAt_ < previous) forgetFuture(*this);
  endSeason(*this);
  letRobotsEarn(*this);
  sales.planDay(*this);
  tickTeams(*this);
  tickCompany(*this, previous);
  tickChallenges(*this);
  tickChat(*this);
  tickPlayTime(*this);
}

void Lobby::receive(Peer& peer, const MessagePtr& message) {
  const auto& kind = message->kind();
  const auto rule = rules_.find(&kind);
  if (rule == rules_.end()) {
    logWarning("nothing answers {}", kind.name);
    refuse(peer, *message, "SERVER_ERROR_UNKNOWN");
    return;
  }
  auto* player = world.player(peer.role_id);
  const bool isLogin = &kind == &XMO_Login::record;
  // Without a player only a login reaches its rule, because the other rules count on a stored
  // player.
  if (!player && !isLogin) {
    // Breadcrumbs and the like may come before it.
    if (&kind != &XMO_Client_UI_Events::record) refuse(peer, *message, "SERVER_ERROR_LOGIN_FAILED");
    return;
  }
  // Fills the reference in Call during a login; what a rule writes to it is lost.
  StoredPlayer nobody;
  Call call{*this, peer, player ? *player : nobody};
  rule->second(call, *message);
  world.hasChanged = true;
  // Looked up again, because the rule may have begun or ended a session and the earlier pointer
  // may no longer fit.
  if (auto* still = world.player(peer.role_id)) watchAchievements(*this, *still);
}

void Lobby::send(StoredPlayer& player, XMO_Interface& message) {
  world.hasChanged = true;
  // Messages differ in what they call the same balance, and setMember passes over the names that
  // one lacks.
  for (const char* name : {"money_current", "current_money"}) setMember(message, name, player.money);
  for (const char* name : {"fund_current", "current_fund"}) setMember(message, name, player.fund);
  for (const char* name : {"energy_current", "current_energy"}) setMember(message, name, energyOf(*this, player));
  setMember(message, "energy_max", energyMax(player));
  // The number moves on only where the message carries one: from 41 the message gets 42, which is
  // then stored. This happens even if the player is offline and nothing is sent.
  if (setMember(message, "role_message_id", player.role_message_id + 1)) ++player.role_message_id;
  if (auto* peer = find(player.role_id)) peer->send(message);
}

void Lobby::refuse(Peer& peer, const XMO_Interface& request, const std::string& key) {
  peer.send(*makeRefusal(request, key));
}

Peer* Lobby::find(uint32_t roleID) const {
  const auto found = online_.find(roleID);
  return found == online_.end() ? nullptr : found->second;
}

std::vector<uint32_t> Lobby::online() const {
  std::vector<uint32_t> roles;
  for (const auto& [role, peer] : online_) roles.push_back(role);
  return roles;
}

void Lobby::enter(Peer& peer, uint32_t roleID) {
  // A repeated login with the same role neither restarts the session nor counts as another.
  if (peer.role_id == roleID && roleID != 0) return;
  leave(peer);
  auto* player = world.player(roleID);
  if (!player) return;
  // The last one to come plays on; a connection that broke may not have noticed yet.
  if (auto* other = find(roleID)) {
    // leave sets role_id of the old connection to 0, so its closing finds no player and cannot
    // erase the entry made below.
    leave(*other);
    other->close();
  }
  peer.role_id = roleID;
  // Makes the next XMO_Attribute greet the player again.
  peer.isGreeted = false;
  online_[roleID] = &peer;
  player->login_at = now();
  ++player->login_times;
}

void Lobby::leave(Peer& peer) {
  // Clearing the role first makes a second call harmless: it finds nobody, and the online time is
  // not added twice.
  auto* player = world.player(std::exchange(peer.role_id, 0));
  if (!player) return;
  // Runs before the entry is erased, so the player still counts as online to it.
  leaveTeam(*this, player->role_id);
  online_.erase(player->role_id);
  player->logout_at = now();
  player->online_time += secondsSince(player->login_at);
  world.hasChanged = true;
}

}  // namespace karvo
