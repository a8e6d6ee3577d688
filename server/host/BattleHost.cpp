/*
 * Runs the battles behind one port: it finds or opens one for a party, fills it with robots, ticks
 * it and reports how it ended. join and joinFirst hand out seats, each under a session number; a
 * client logs in with that number, and receive then ties its connection to the seat and passes its
 * messages on. run has to be called over and over with the present time, for it reads the
 * connections, plays the frames that are due and closes battles some time after their end. Seats
 * point into the battles of running_, so they must be gone before their battle is destroyed.
 */
#include "server/host/BattleHost.h"

#include <algorithm>

#include "base/Log.h"
#include "net/packet/Battle.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "server/battle/Battleground.h"
#include "server/battle/Missions.h"
#include "server/lobby/Content.h"
#include "server/lobby/garage/Techs.h"

namespace karvo {

namespace {

constexpr int64_t frameLength = Configuration::TICKS_PER_FRAME;
constexpr int mostFramesAtOnce = 15;
// A result closes the client's battle session, so the last word there goes first.
constexpr int64_t resultDelay = 1000;
constexpr int32_t firstBattleSeconds = 600;
constexpr size_t firstEnemies = 3;

Value::List tankRows(const Content& content) {
  Value::List rows;
  for (const auto& row : content.table("tank_model")) {
    Value::Object cells;
    for (const char* column :
         {"model_id", "name", "is_super_tank", "body_width", "body_length", "turret_position", "gun_position"}) {
      // Only the columns named here reach models_; one more that it should know has to be added to
      // the list.
      cells.emplace_back(column, row[column]);
    }
    rows.emplace_back(std::move(cells));
  }
  return rows;
}

// Events have their own word on technologies.
bool allowsTechs(const Content& content, const BattleSetup& setup) {
  if (setup.activityID != 0) return content.settings["can_use_tech_in_battle_event"].truth();
  const auto allowed = toUint32(content.number("can_use_tech_battle_flag"));
  // The setting holds one bit for each type of battle, and a type whose bit is missing is played
  // without technologies.
  return (allowed & BATTLE_TYPE_FLAG::of(static_cast<uint32_t>(setup.type))) != 0;
}

}  // namespace

// Kept behind a unique_ptr in running_, so the pointers in the seats stay good when that list
// grows or closes up.
struct BattleHost::Running {
  Running(const BattleSetup& setup, std::shared_ptr<const Battleground> field, const TankInfoManager* models)
      : battle(setup, std::move(field), models) {}
  void note(const Fighter& robot) { robots.insert({robot.nickname, robot.army_name}); }
  Battle battle;
  std::set<std::string> robots;  // their names and clans: nobody is there twice
  std::set<uint32_t> players;    // also those who left, whose tanks robots drive now
  int64_t dueAt = 0;             // of the next frame; 0 before the first
  // When run first found the battle over; 0 until then.
  int64_t overAt = 0;
};

BattleHost::BattleHost(const Content& content, int port, uint32_t seed)
    : content_(content), peers_(port, MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE), random_(seed) {
  models_.init(tankRows(content), {}, {});
  peers_.onMessage = [this](Peer& peer, const MessagePtr& message) { receive(peer, *message); };
  peers_.onClose = [this](Peer& peer) {
    // The role_id of a peer holds its session number, put there by receive at the login, and not
    // the id of the player.
    const auto seat = seats_.find(peer.role_id);
    // A seat may have passed to a newer connection meanwhile. The end of the old one must not
    // disconnect the player then.
    if (seat == seats_.end() || seat->second.peer != peer.id) return;
    auto& running = *seat->second.battle;
    const auto* missions = running.battle.missions();
    running.battle.disconnect(seat->second.playerID);
    // Whoever loses the line begins the first battle anew.
    if (missions && missions->running() != BattleMissions::Over) forget(running);
  };
}

BattleHost::~BattleHost() {
  // peers_ lives on after this body, and a handler called during its own end could reach for seats
  // or battles that are gone.
  peers_.onClose = nullptr;
  peers_.onMessage = nullptr;
}

std::shared_ptr<const Battleground> BattleHost::field(uint32_t mapID) {
  // A ground is loaded once and shared by its battles. If loading fails, the entry stays empty,
  // open gives up, and the next wish for this map tries again.
  auto& field = fields_[mapID];
  if (field) return field;
  MapInfo map;
  map.name = plainResourceName(content_.table("map_info").find("map_id", mapID)["name"].text());
  if (!map.name.empty()) field = Battleground::load(content_.assets / map.physicInfoPath());
  return field;
}

BattleHost::Running* BattleHost::open(const BattleSetup& wish) {
  auto ground = field(wish.mapID);
  if (!ground) return nullptr;
  auto setup = wish;
  // The seed lies between 1 and 2^30, so it is never 0.
  setup.seed = static_cast<uint32_t>(random_.below(1 << 30)) + 1;
  // Where seconds is set, it overrules the length that came with the wish, also that of a first
  // battle.
  if (seconds > 0) setup.totalFrames = seconds * Configuration::FRAMES_PER_SECOND;
  setup.allowsTechs = allowsTechs(content_, setup);
  auto& running = *running_.emplace_back(std::make_unique<Running>(setup, std::move(ground), &models_));
  running.battle.showsMinds = showsMinds_;
  // setup is captured by value, because the battle keeps this function long after open has
  // returned. With no handler set, nobody can pay.
  running.battle.canPayForRebirth = [this, setup](uint32_t role) {
    return canPayForRebirth && canPayForRebirth(role, setup);
  };
  running.battle.payForRebirth = [this, setup](uint32_t role) { return payForRebirth && payForRebirth(role, setup); };
  return &running;
}

BattleHost::Running* BattleHost::findOpen(const BattleSetup& wish, const std::vector<Fighter>& party,
                                          size_t places) const {
  // Clans and events have their battles to themselves.
  const bool isClan =
      wish.type == BATTLE_TYPE::LEGION_ENCOUNTER_TYPE || wish.type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  if (isClan || wish.activityID != 0) return nullptr;
  // Room is needed for the other side too: a party of two with one friend asks for 3 * 2 = 6 free
  // places.
  if (BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(wish.type))) places *= 2;
  for (const auto& running : running_) {
    const auto& setup = running->battle.setup();
    const bool isSame = setup.mapID == wish.mapID && setup.type == wish.type && setup.activityID == 0;
    // Nobody joins in the second half: of 9000 frames, the last to get in is 4499.
    const bool isYoung = running->battle.frame() < setup.totalFrames / 2 && !running->battle.isOver();
    // Whoever left it would meet the own tank.
    const auto wasThere = [&](const Fighter& fighter) { return running->players.contains(fighter.role_id); };
    const bool hasRoom = running->battle.size() + places <= mostFighters;
    if (isSame && isYoung && hasRoom && !running->battle.missions() && std::ranges::none_of(party, wasThere))
      return running.get();
  }
  return nullptr;
}

BattleSeat BattleHost::addSeat(Running& running, const Fighter& fighter) {
  const auto isTheirs = [&](const auto& entry) { return entry.second.role_id == fighter.role_id; };
  // leave takes the seat out of the map and so spoils the iterator; the search therefore starts
  // afresh until no seat of this role is left. The player thus quits the old battle, with a
  // report, before sitting down in the new one.
  for (auto old = seats_.end(); (old = std::ranges::find_if(seats_, isTheirs)) != seats_.end();) leave(old->first);
  const uint32_t session = static_cast<uint32_t>(random_.below(1 << 30)) + 1;
  // Each seat gets its own number from lastBattle_, under which report hands in the outcome, even
  // where several players share a battle.
  const Seat seat{fighter.role_id, ++lastBattle_, running.battle.addPlayer(fighter), &running};
  seats_[session] = seat;
  running.players.insert(fighter.role_id);
  return {session, seat.role_battle_id};
}

std::vector<BattleSeat> BattleHost::join(const BattleSetup& wish, const std::vector<Fighter>& party,
                                         const Robots& known) {
  auto* running = findOpen(wish, party, party.size() + known.friends.size());
  const bool isNew = running == nullptr;
  if (isNew) running = open(wish);
  if (!running) return {};
  auto& battle = running->battle;
  std::vector<BattleSeat> places;
  const bool isTeam = BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(wish.type));
  const auto strength = [&](uint32_t team) { return battle.teamSize(team); };
  // The party takes the weaker side of a battle that runs: at 2 against 3 it joins TEAM_1, at 3
  // against 3 TEAM_2. This is settled before anybody sits down, as strength counts anew at each
  // call.
  const bool isFirstSide = isNew || strength(TEAM_TYPE::TEAM_1) < strength(TEAM_TYPE::TEAM_2);
  const uint32_t own = !isTeam ? 0 : isFirstSide ? TEAM_TYPE::TEAM_1 : TEAM_TYPE::TEAM_2;
  for (auto fighter : party) {
    fighter.team = own;
    places.push_back(addSeat(*running, fighter));
  }
  if (!isTeam) {
    // Only a new battle is filled up. The loop ends because each robot adds one to the size.
    while (isNew && battle.size() < fighters)
      addRobot(*running, 0, findStranger(*running, party.front()), party.front());
    return places;
  }
  const uint32_t other = isFirstSide ? TEAM_TYPE::TEAM_2 : TEAM_TYPE::TEAM_1;
  for (const auto& robot : known.friends) addRobot(*running, own, robot, party.front());
  for (const auto& robot : known.opponents) addRobot(*running, other, robot, party.front());
  // Opponents named beforehand are the whole other side, so nothing is evened out, even if the
  // sides differ.
  if (!known.opponents.empty()) return places;
  // Both sides grow to the same size, at least half the fighters, rounded up: 7 make 4 a side, but
  // a party of 5 raises both to 5.
  const size_t side = std::max({(fighters + 1) / 2, strength(TEAM_TYPE::TEAM_1), strength(TEAM_TYPE::TEAM_2)});
  auto company = party;
  company.insert(company.end(), known.friends.begin(), known.friends.end());
  for (const uint32_t team : {TEAM_TYPE::TEAM_1, TEAM_TYPE::TEAM_2}) {
    while (strength(team) < side) {
      // Strangers are modelled on the party and its friends in turn: with a company of 2, the
      // fourth of a side finds strength 3 and takes index 1. addRobot notes each name before the
      // next one is sought.
      addRobot(*running, team, findStranger(*running, company[strength(team) % company.size()]), party.front());
    }
  }
  return places;
}

BattleHost::Running* BattleHost::firstBattleOf(uint32_t role_id) const {
  for (const auto& [session, seat] : seats_) {
    if (seat.role_id == role_id && seat.battle->battle.missions()) return seat.battle;
  }
  return nullptr;
}

std::vector<BattleSeat> BattleHost::joinFirst(BattleSetup wish, const Fighter& newcomer) {
  // An earlier first battle ends without a report, so the newcomer holds no more than one.
  if (auto* before = firstBattleOf(newcomer.role_id)) forget(*before);
  wish.totalFrames = firstBattleSeconds * Configuration::FRAMES_PER_SECOND;
  wish.rebornPayMoney = wish.rebornPayFund = 0;
  auto* running = open(wish);
  if (!running) return {};
  const auto seat = addSeat(*running, newcomer);
  std::vector<Fighter> enemies(firstEnemies, newcomer);
  // The copies of the newcomer only give the list its length. Each is replaced and noted at once,
  // so the next search already knows the name.
  for (auto& enemy : enemies) running->note(enemy = findStranger(*running, newcomer));
  running->battle.teach(seats_[seat.session_id].playerID, enemies);
  return {seat};
}

bool BattleHost::finishMission(uint32_t role_id) {
  const auto* running = firstBattleOf(role_id);
  return running && running->battle.missions()->finish();
}

Fighter BattleHost::findStranger(const Running& running, const Fighter& match) const {
  // Without createRobot the robot is a likeness of the player it was to match.
  return createRobot ? createRobot(match, running.robots) : match;
}

void BattleHost::addRobot(Running& running, uint32_t team, Fighter robot, const Fighter& player) {
  running.note(robot);
  // The profile may be a copy of a player's, and a robot must not carry that role into the battle.
  robot.role_id = 0;
  robot.team = team;
  // No robot is ahead of the player who meets it.
  robot.techs = techsOfRobot(content_, std::min(robot.rankLevel, player.rankLevel), random_);
  // The draw of 0 to 2 covers the three values of RobotSkill; a fourth would need a higher bound
  // here.
  running.battle.addRobot(robot, static_cast<RobotSkill>(random_.below(3)));
}

void BattleHost::endAll() {
  // Only ends them: the reports follow from run, once resultDelay has passed.
  for (const auto& running : running_) running->battle.end();
}

void BattleHost::showMinds(bool isOn) {
  showsMinds_ = isOn;
  for (const auto& running : running_) running->battle.showsMinds = isOn;
}

bool BattleHost::cut(uint32_t role_id) {
  bool wasThere = false;
  for (const auto& peer : peers_.all()) {
    // A peer knows just its session, so the way to the player leads through the seat.
    const auto seat = seats_.find(peer->role_id);
    if (seat == seats_.end() || seat->second.role_id != role_id) continue;
    peer->close(true);
    wasThere = true;
  }
  return wasThere;
}

void BattleHost::cutAll() {
  for (const auto& peer : peers_.all()) peer->close(true);
}

void BattleHost::receive(Peer& peer, const XMO_Interface& message) {
  if (const auto* login = as<XMO_BC_Login_BattleServer>(&message)) {
    // Treats a change of session like a lost line, so the old seat is given up first. A repeated
    // login with the same session keeps it.
    if (peer.role_id != login->session_id) peers_.onClose(peer);  // it cannot drive two tanks
    const auto found = seats_.find(login->session_id);
    if (found == seats_.end() || found->second.role_id != login->role_id) {
      XMO_BC_Disconnected refusal;
      refusal.failed_description = "SERVER_ERROR_LOGIN_FAILED";
      peer.send(refusal);
      peer.close();
      return;
    }
    peer.role_id = login->session_id;
    // From here the seat belongs to this connection; messages from an earlier one are dropped by
    // the check below.
    found->second.peer = peer.id;
    // The battle keeps this function, so it holds the id and not the peer, which may be gone by
    // then. An answer to nobody is simply not sent.
    const auto send = [this, id = peer.id](const XMO_Interface& answer) {
      for (const auto& other : peers_.all()) {
        if (other->id == id) other->send(answer);
      }
    };
    found->second.battle->battle.connect(found->second.playerID, send, peer.roundTrip);
    return;
  }
  const auto seat = seats_.find(peer.role_id);
  if (seat == seats_.end() || seat->second.peer != peer.id) return;
  auto& battle = seat->second.battle->battle;
  // Once the battle is over, a quit is passed on like other messages, and the seat stays for the
  // report in close.
  if (as<XMO_BC_Quit>(&message) && !battle.isOver()) return leave(seat->first);
  battle.receive(seat->second.playerID, message);
}

// Whoever quits is on the way home, which waits for the result.
void BattleHost::leave(uint32_t session) {
  // The session must have a seat. It is taken out first, so close cannot report it a second time.
  const Seat seat = seats_.extract(session).mapped();
  auto& battle = seat.battle->battle;
  battle.receive(seat.playerID, XMO_BC_Quit());
  report(*seat.battle, seat);
  if (battle.missions()) battle.end();  // nobody else is there
}

void BattleHost::report(const Running& running, const Seat& seat) const {
  const auto results = running.battle.results();
  const auto& setup = running.battle.setup();
  BattleOutcome outcome{seat.role_battle_id, setup, {}, running.battle.winner(), 1, 0};
  outcome.result.role_id = seat.role_id;
  // Holds until a result with the player's id is found, so whoever is missing from the results
  // counts as offline.
  outcome.result.isOffline = true;
  for (const auto& result : results) {
    if (result.id == seat.playerID) outcome.result = result;
  }
  outcome.fighters = static_cast<uint32_t>(results.size());
  outcome.isFirst = running.battle.missions() != nullptr;
  // Who never came to the first battle, or left it, has it still to come.
  if (outcome.isFirst && outcome.result.isOffline) return;
  // Each result ranked above moves the place down by one.
  for (const auto& result : results) outcome.place += isRankedAbove(result, outcome.result, setup.type);
  if (onOutcome) onOutcome(outcome);
}

void BattleHost::close(Running& running) {
  const uint32_t clanBattle = running.battle.setup().clanBattle;
  if (clanBattle != 0 && onClanBattle) onClanBattle(clanBattle, running.battle.winner());
  // onOutcome is called while seats_ is walked through, so it must not give out or take away
  // seats. forget comes last, as the reports need them.
  for (const auto& [session, seat] : seats_) {
    if (seat.battle == &running) report(running, seat);
  }
  forget(running);
}

// Ends the battle; who still has a seat hears nothing of it.
void BattleHost::forget(Running& running) {
  // The Running itself stays in running_ until run erases it, because callers still hold
  // references to it.
  running.battle.end();
  std::erase_if(seats_, [&](const auto& entry) { return entry.second.battle == &running; });
}

void BattleHost::run(int64_t now) {
  // Messages come first, so the frames played below already know the newest commands.
  peers_.receive(now);
  for (auto& running : running_) {
    if (running->dueAt == 0) running->dueAt = now;
    // After a long pause the battle goes on where it was.
    if (now - running->dueAt > mostFramesAtOnce * frameLength) running->dueAt = now;
    // dueAt moves on by whole frames and is not set to now, which keeps the pace even: 2.5 frames
    // late, the battle ticks 3 times and is next due in half a frame.
    for (; running->dueAt <= now && !running->battle.isOver(); running->dueAt += frameLength) running->battle.tick();
    if (running->battle.isOver() && running->overAt == 0) running->overAt = now;
  }
  const auto isDone = [now](const auto& running) {
    return running->overAt != 0 && now - running->overAt >= resultDelay;
  };
  // Closing goes before erasing, so no seat points to a destroyed battle. Both ask isDone with the
  // same now and thus take the same battles. The handlers that close calls must not open a battle,
  // as that would change running_ under this loop.
  for (const auto& running : running_) {
    if (isDone(running)) close(*running);
  }
  std::erase_if(running_, isDone);
}

}  // namespace karvo
