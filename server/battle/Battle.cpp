/*
 * Runs one battle on the server frame by frame and keeps the state that the clients have to
 * follow. A fighter gets a place through addPlayer or addRobot, a line through connect, and enters
 * the field when receive hears the start message; robots enter at once. Between ticks, receive
 * stores commands by their frame. tick then picks one command for each tank, steps the world,
 * judges claimed positions, settles hits and rebirths, relays the result and moves frame_ on.
 * Corrections and rebirths hold a player's tank through heldUntil until the client has answered.
 */
#include "server/battle/Battle.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

#include "base/ZQUtility.h"
#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "rules/BattleAim.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "server/battle/Battleground.h"
#include "server/battle/Missions.h"
#include "server/battle/Participant.h"

namespace karvo {

namespace {

constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
constexpr int32_t behind = 2;          // the simulated frame lags the running one, so that commands arrive in time
constexpr int32_t farthestAhead = 90;  // commands for later frames are refused
constexpr int32_t shieldFrames = 45;   // after a rebirth
constexpr int32_t longestLead = 10;    // of a player's clock

// Rounds up to whole frames: at 66 ms a frame, 66 gives 1 and 67 gives 2. Negative times count as
// 0 and long ones as ten seconds, which keeps the result small enough for the cast.
int32_t framesOf(int64_t milliseconds) {
  constexpr int64_t length = Configuration::TICKS_PER_FRAME;
  return static_cast<int32_t>((std::clamp<int64_t>(milliseconds, 0, 10'000) + length - 1) / length);
}

// Merges the presses only; the sticks of the command stay as they are.
void addButtons(UserCmd& command, const UserCmd& other) {
  command.fireButton |= other.fireButton;
  command.mineButton |= other.mineButton;
  command.n2oButton |= other.n2oButton;
  command.skillButton1 |= other.skillButton1;
  command.skillButton2 |= other.skillButton2;
  command.skillButton3 |= other.skillButton3;
}

}  // namespace

Battle::Battle(BattleSetup setup, std::shared_ptr<const Battleground> field, const TankInfoManager* models)
    : setup_(setup), field_(std::move(field)), models_(models), random_(setup.seed) {
  createWalls(world_, field_->map().walls);
  hideTreasures();
}

Battle::~Battle() = default;

bool Battle::isTeamBattle() const { return BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(setup_.type)); }

// A target of 0 switches this end off. Kills count here for every battle type, while winner counts
// them only in a death match.
bool Battle::isTargetMet() const {
  return setup_.deathMatchTarget > 0 && std::max(teamKills_[0], teamKills_[1]) >= setup_.deathMatchTarget;
}

size_t Battle::teamSize(uint32_t team) const {
  return static_cast<size_t>(std::count_if(participants_.begin(), participants_.end(),
                                           [team](const auto& who) { return who->fighter.team == team; }));
}

Battle::Participant* Battle::find(uint32_t id) const {
  for (const auto& who : participants_) {
    if (who->id == id) return who.get();
  }
  return nullptr;
}

Tank* Battle::tank(uint32_t id) const {
  const auto* who = find(id);
  return who ? who->tank.get() : nullptr;
}

// The part that players and robots share. Participants are held by pointer, so the address given
// to the tank stays good when the list grows. The tank is not on the field yet: that takes enter.
Battle::Participant& Battle::add(const Fighter& fighter) {
  auto& who = *participants_.emplace_back(std::make_unique<Participant>(*this, nextPlayerID_++, fighter));
  const auto* model = models_ ? models_->getTankModelInfo(fighter.tank.tankModelID) : nullptr;
  who.tank = std::make_unique<Tank>(world_, who.id, fighter.team, fighter.tank, model, &who);
  auto& numbers = who.tank->numbers;
  numbers.defaultHP = fighter.hp;
  numbers.defaultFireDamage = fighter.damage;
  numbers.defaultFireCoolDownFrames = static_cast<int>(std::max(fighter.coolDownFrames, 1u));
  numbers.defaultLineAccFactor = fighter.lineFactor / 1000.0;
  numbers.defaultAngAccFactor = fighter.bodyFactor / 1000.0;
  numbers.defaultTurretAccFactor = fighter.turretFactor / 1000.0;
  who.result.id = who.id;
  who.result.role_id = fighter.role_id;
  who.result.nickname = fighter.nickname;
  who.result.team = fighter.team;
  if (!setup_.allowsTechs) who.fighter.techs.clear();
  for (const auto& tech : who.fighter.techs) {
    if (tech.isActive && who.skills.size() < 3) who.skills.push_back({tech});
  }
  for (auto& other : participants_) {
    if (other.get() != &who && other->send) sendStaticInfo(*other, who);
  }
  return who;
}

uint32_t Battle::addPlayer(const Fighter& fighter) { return add(fighter).id; }

uint32_t Battle::addRobot(const Fighter& fighter, RobotSkill skill) {
  auto& who = add(fighter);
  who.robot = std::make_unique<Robot>(*this, *who.tank, skill);
  who.status = PLAYER_STATUS_TYPE::ROBOT_PLAYER;
  enter(who);
  return who.id;
}

// The player must have been added before, since the result of find is used unchecked.
void Battle::teach(uint32_t player, const std::vector<Fighter>& enemies) {
  missions_ = std::make_unique<BattleMissions>(*this, *find(player), enemies);
}

// Puts the tank on the field and tells those who are there.
void Battle::enter(Participant& who) {
  who.hasStarted = true;
  for (auto& skill : who.skills) skill.readyAt = frame_ + skill.tech.firstFrames;
  who.tank->numbers.reset2DefaultValue();
  const auto& spawn = who.place ? *who.place : freeSpawnPoint(who);
  MoveState state;
  state.setState(spawn.position, spawn.angle, 0);
  who.tank->setActive(true);
  who.tank->restoreMoveState(state);
  tanks_.push_back(who.tank.get());
  // sendDynamicInfo skips the tanks a receiver was told about, so the others do not get the whole
  // field again. The newcomer itself is served by start, after the game information.
  for (auto& other : participants_) {
    if (other.get() != &who && other->isListening()) sendDynamicInfo(*other);
  }
}

void Battle::broadcast(const XMO_Interface& message, const Participant* except) {
  for (auto& who : participants_) {
    if (who->isListening() && who.get() != except) who->send(message);
  }
}

// -- joining ----------------------------------------------------------------------------------------

void Battle::connect(uint32_t id, Send send, int64_t roundTrip) {
  auto* who = find(id);
  if (!who) return;
  who->send = std::move(send);
  who->roundTrip = roundTrip;
  // Half the round trip is one way: 200 ms make 100, which is two frames of 66 ms. answerFrameSync
  // adds this lead to the clock and lets it grow, up to the same limit.
  who->lead = std::min(framesOf((roundTrip + 1) / 2), longestLead);
  who->missed = 0;
  // Needed for a player who comes back: receive starts only those with an empty set, and
  // sendDynamicInfo then tells everything anew.
  who->toldAbout.clear();

  XMO_BC_StaticGameInfo_1_8_0 game;
  game.gameTotalFrames = static_cast<uint32_t>(setup_.totalFrames);
  game.mapid = setup_.mapID;
  game.battle_type = static_cast<uint32_t>(setup_.type);
  game.rebornPayMoney = setup_.rebornPayMoney;
  game.rebornPayFund = setup_.rebornPayFund;
  game.activity_id = setup_.activityID;
  game.deathmatchtarget = setup_.deathMatchTarget;
  who->send(game);
  // Before the game information there is no HUD to show it, and after the start nobody waits for it.
  if (missions_) who->send(missions_->message());
  // The receiver's own first.
  sendStaticInfo(*who, *who);
  for (const auto& other : participants_) {
    if (other.get() != who) sendStaticInfo(*who, *other);
  }
  XMO_BC_PlayerSkillInfo skills;
  skills.id = who->id;
  for (const auto& skill : who->skills) {
    const auto number = static_cast<uint32_t>(skills.skills.size() + 1);
    skills.skills.push_back({static_cast<uint32_t>(skill.tech.type), skill.tech.level, number});
  }
  who->send(skills);
  who->send(XMO_BC_StaticGameInfoOver());
}

void Battle::sendStaticInfo(Participant& to, const Participant& about) {
  const auto& fighter = about.fighter;
  XMO_BC_StaticPlayerInfo info;
  info.id = about.id;
  info.country_code = fighter.country;
  info.nickname = fighter.nickname;
  info.army_id = fighter.army_id;
  info.army_name = fighter.army_name;
  info.army_icon = fighter.army_icon;
  info.rankLevel = fighter.rankLevel;
  info.tankModelID = fighter.tank.tankModelID;
  info.tankPatternID = fighter.tank.tankPatternID;
  info.tankDecalID = fighter.tank.tankDecalID;
  info.tankPatternDurability = fighter.tank.tankPatternDurability;
  info.tankDecalDurability = fighter.tank.tankDecalDurability;
  info.ammo = std::max(fighter.tank.tankAmmo, 1u);
  info.isOwer = &to == &about;
  info.team = fighter.team;
  info.defaultHP = fighter.hp;
  info.defaultLineAccFactor = fighter.lineFactor;
  info.defaultAngAccFactor = fighter.bodyFactor;
  info.defaultTurretAccFactor = fighter.turretFactor;
  info.defaultFireDamage = fighter.damage;
  info.defaultFireCoolDownFrames = std::max(fighter.coolDownFrames, 1u);
  info.role_id = fighter.role_id;
  info.tankGoldDurability = fighter.tank.tankGoldDurability;
  info.tankSilverDurability = fighter.tank.tankSilverDurability;
  for (const auto& tech : fighter.techs) info.techs.push_back({static_cast<uint32_t>(tech.type)});
  to.send(info);
}

XMO_BC_DynamicGameInfo Battle::gameInfo() const {
  XMO_BC_DynamicGameInfo info;
  info.localFrame = info.remoteFrame = static_cast<uint32_t>(frame_);
  info.team1Score = teamScore_[0];
  info.team2Score = teamScore_[1];
  info.team1KilledCnt = teamKills_[0];
  info.team2KilledCnt = teamKills_[1];
  info.FAKTotalCnt = treasureTotal_;
  return info;
}

// The state of every tank before the coming frame, to somebody who was not told yet.
void Battle::sendDynamicInfo(Participant& to) {
  for (const auto& about : participants_) {
    // The insert both asks and notes whether this tank was told. Tanks that have not started are
    // passed over first, so they are not noted and can still be told after they enter.
    if (!about->hasStarted || !to.toldAbout.insert(about->id).second) continue;
    const auto& tank = *about->tank;
    XMO_BC_DynamicPlayerInfo info;
    info.frame = static_cast<uint32_t>(frame_);
    info.id = about->id;
    info.isAlive = tank.isAlive;
    info.isDismissed = about->isDismissed;
    info.status = about->status;
    info.deadCnt = static_cast<uint32_t>(about->result.deaths);
    info.killedCnt = static_cast<uint32_t>(about->result.kills);
    info.score = static_cast<uint32_t>(about->result.score);
    info.pickedFund = static_cast<uint32_t>(about->result.pickedFund);
    info.pickedDiamond = static_cast<uint32_t>(about->result.pickedDiamond);
    MoveState state;
    tank.storeMoveState(state);
    NetPackager::packMoveState(info, state);
    info.HP = tank.numbers.HP();
    info.haveMineCnt = static_cast<uint32_t>(std::max(tank.numbers.haveMineCnt(), 0));
    info.haveN2OCnt = static_cast<uint32_t>(std::max(tank.numbers.haveN2OCnt(), 0));
    for (const int type : {EFFECT_TYPE::INVINCIBLE, EFFECT_TYPE::COOLANT, EFFECT_TYPE::DAMAGE, EFFECT_TYPE::N2O}) {
      const int left = tank.numbers.leftFrames(type);
      if (left <= 0) continue;
      auto& item = info.effectTable.emplace_back();
      item.type = static_cast<uint32_t>(type);
      item.value = type == EFFECT_TYPE::COOLANT ? 1 : 0.5;
      item.leftFrames = static_cast<uint32_t>(left);
      item.totalFrames = static_cast<uint32_t>(std::max(left, 150));
    }
    to.send(info);
  }
}

void Battle::receive(uint32_t id, const XMO_Interface& message) {
  auto* who = find(id);
  if (!who || isOver_) return;
  // Also of somebody whose line broke before.
  if (as<XMO_BC_Quit>(&message)) who->result.isOffline = true;
  if (!who->send) return;
  if (const auto* sync = as<XMO_BC_FrameSync>(&message)) {
    answerFrameSync(*who, sync->lag);
  } else if (as<XMO_BC_PlayerStartGame>(&message)) {
    // start fills toldAbout, at least with the player's own tank, so a repeated start message does
    // nothing until connect or disconnect has emptied the set.
    if (who->toldAbout.empty()) start(*who);
  } else if (as<XMO_BC_PlayerUserCmds>(&message)) {
    takeCommands(*who, message);
  } else if (const auto* corrected = as<XMO_BC_PlayerMoveCorrectAck>(&message)) {
    acknowledge(*who, corrected->frame);
  } else if (const auto* reborn = as<XMO_BC_PlayerRebornAck>(&message)) {
    acknowledge(*who, reborn->frame);
  } else if (as<XMO_BC_RebornPay>(&message)) {
    const bool isOffered = setup_.rebornPayMoney > 0 || setup_.rebornPayFund > 0;
    const bool isWaiting = who->isListening() && !who->tank->isAlive;
    // The payment stands last in the chain because it charges at once: it is asked only if a
    // rebirth is offered and the tank is dead. An unset function counts as a refusal.
    if (isOffered && isWaiting && payForRebirth && payForRebirth(who->fighter.role_id)) bear(*who, true);
  } else if (as<XMO_BC_Quit>(&message)) {
    disconnect(id);
  }
}

void Battle::start(Participant& who) {
  for (const auto& mine : mines_) who.send(messageOf(mine));
  for (const auto& prop : props_) who.send(messageOf(prop));
  if (who.hasStarted) {
    who.robot = nullptr;
    who.commands.clear();
    setStatus(who, PLAYER_STATUS_TYPE::NORMAL_PLAYER);
  } else {
    enter(who);
  }
  // What its first commands need for their way must not be missing at their end.
  auto info = gameInfo();
  // A round trip of 200 ms is four frames, so localFrame is put three ahead of the frame to be
  // simulated next; a trip of up to one frame adds nothing.
  info.localFrame += static_cast<uint32_t>(std::max(framesOf(who.roundTrip) - 1, 0));
  who.send(info);
  sendDynamicInfo(who);
  // The others heard of these shells before.
  for (const auto& hit : hits_) who.send(hit.message);
  sendSigns(who);
}

void Battle::setStatus(Participant& who, uint32_t status) {
  if (who.status == status) return;
  who.status = status;
  XMO_BC_PlayerStatus message;
  message.frame = static_cast<uint32_t>(frame_);
  message.id = who.id;
  message.status = status;
  broadcast(message);
}

void Battle::disconnect(uint32_t id) {
  auto* who = find(id);
  if (!who) return;
  who->send = nullptr;
  who->toldAbout.clear();
  if (!who->hasStarted) return;
  // A robot drives on, so that the battle stays fair for the others.
  who->commands.clear();
  // A hold waits for the client's answer, which can no longer come; left in place, it would keep
  // the robot from driving.
  who->heldUntil = 0;
  who->robot = std::make_unique<Robot>(*this, *who->tank, RobotSkill::Soldier);
  setStatus(*who, PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER);
}

// -- commands ---------------------------------------------------------------------------------------

// A client's clock follows the answers, so whose commands miss their frames is sent ahead.
void Battle::answerFrameSync(Participant& who, uint32_t lag) {
  who.lag = static_cast<int32_t>(std::min(lag, static_cast<uint32_t>(who.past.size() - 1)));
  // Each answer adds at most two frames of lead and starts the count anew: a lead of 3 with 5
  // missed frames becomes 5, and missed becomes 0. The lead only grows here; connect sets it
  // afresh.
  who.lead = std::min(who.lead + std::min(std::exchange(who.missed, 0), 2), longestLead);
  XMO_BC_FrameSync answer;
  answer.frame = static_cast<uint32_t>(clock_ + who.lead);
  who.send(answer);
}

void Battle::takeCommands(Participant& who, const XMO_Interface& message) {
  const auto& batch = *as<XMO_BC_PlayerUserCmds>(&message);
  const int32_t end = NetPackager::fullFrame(batch.frame, frame_);
  for (const auto& entry : batch.vector) {
    if (entry.id != who.id) continue;
    const auto commands = NetPackager::unpackUserCmds(entry, end);
    for (const auto& command : commands.userCmds()) {
      who.missed = std::max(who.missed, frame_ - command.frame);
      // What is far ahead is a lie. The first word for a frame counts.
      if (command.frame < frame_) {
        // Late commands melt into one: the sticks are those of the command read last, the buttons
        // those of all. A shot followed by a late command without one is thus kept.
        auto late = command;
        if (who.overdue) addButtons(late, *who.overdue);
        who.overdue = late;
      } else if (command.frame < frame_ + farthestAhead) {
        who.commands.emplace(command.frame, command);
      }
    }
  }
}

void Battle::acknowledge(Participant& who, uint32_t frame) {
  if (who.heldUntil != Participant::never) return;
  // The hold ends at the frame the client names, kept between now and 90 frames ahead: at frame
  // 300, an answer of 100 gives 300 and one of 5000 gives 390. The inner limit keeps the number
  // fit for the cast and below the value that means no end.
  who.heldUntil = std::clamp(static_cast<int32_t>(std::min<uint32_t>(frame, Participant::never - 1)), frame_,
                             frame_ + farthestAhead);
}

void Battle::nextCommand(Participant& who) {
  UserCmd next(frame_);
  // Taken out at once, so late buttons count in a single frame. The sources follow in order of
  // rank: the robot, the command for this very frame, the late command, the last command repeated.
  const auto overdue = std::exchange(who.overdue, std::nullopt);
  if (who.robot) {
    if (who.tank->isAlive) next = who.robot->think(frame_);
  } else if (const auto found = who.commands.find(frame_); found != who.commands.end()) {
    next = found->second;
  } else if (overdue) {
    // Else the tank of a player whose line has become slower would stand still, and jump back there in the end.
    next.setJoystickState(overdue->joystickX, overdue->joystickY, false, false, false, overdue->scopeMode);
  } else if (who.send) {
    // The sticks stay where they were, the buttons are let go. A wide turn happens once.
    next.setJoystickState(std::clamp(who.command.joystickX, -30, 30), who.command.joystickY, false, false, false,
                          who.command.scopeMode);
  }
  if (overdue) addButtons(next, *overdue);
  who.commands.erase(who.commands.begin(), who.commands.upper_bound(frame_));
  // useSkills still gets the buttons, with mayCast false, and has to come before the reset that
  // overwrites them.
  if (!who.tank->isAlive || frame_ < who.heldUntil) {
    useSkills(who, next, false);
    next.setJoystickState();
  }
  next.frame = frame_;
  next.joystickX = std::clamp(next.joystickX, -1024, 1023);
  next.joystickY = std::clamp(next.joystickY, -30, 30);
  // Wide turns belong to the scope, which a command opens or closes after its own step.
  if (!who.tank->scopeMode) next.joystickX = std::clamp(next.joystickX, -30, 30);
  who.command = next;
}

// A client may be right about its own tank by as much as late commands can explain, and no faster than it drives.
void Battle::judgeMoveState(Participant& who, MoveState claimed) {
  constexpr int32_t interval = NetworkFrameSync::USER_SYNC_FRAME_INTERVAL;
  // An allowance for adopted distance: each claim judged adds 0.5, up to 2, and an adopted one
  // costs its distance. From 2.0 a shift of 1.2 leaves 0.8, and the next claim may move the tank
  // by 1.3. Large shifts therefore cannot follow one another in every frame.
  who.adoptedRoom = std::min(who.adoptedRoom + 0.5, 2.0);
  MoveState own;
  who.tank->storeMoveState(own);
  if (moveErrorAccepted(own, claimed, 0.2)) return;
  // The steady speed at which a frame's acceleration and damping cancel out: the v that solves v =
  // (v + a * dt) * (1 - d * dt), which is a * (1 / d - dt).
  const double topSpeed = who.tank->numbers.lineAccFactor * (1 / PlayerPhysicalObject::LINEAR_DAMPING - dt);
  // tick writes a frame's position into the ring at its end, so this slot holds the one from
  // interval frames ago; the ring must be at least that long. In the first frames there is none,
  // and the own position serves.
  const auto before = frame_ >= interval ? who.past[(frame_ - interval) % who.past.size()].position : own.pos;
  const double reach = std::max(topSpeed * interval * dt, glm::distance(before, own.pos));
  const double distance = glm::distance(own.pos, claimed.pos);
  const bool isNear = distance <= who.adoptedRoom && glm::distance(before, claimed.pos) <= reach + 0.05 &&
                      std::abs(own.ang - claimed.ang) < 0.35 &&
                      (who.tank->scopeMode || ZQUtility::radianDifference(own.turretAng, claimed.turretAng) < 0.5) &&
                      glm::length(claimed.lineVel) <= std::max(glm::length(own.lineVel), topSpeed) + 0.05;
  PhysicsHit hit;
  const auto isWall = [](const PhysicsBody& body) { return body.tag != BodyTag::PLAYER; };
  if (!isNear || field_->isInsideWall(claimed.pos) || world_.castRay(own.pos, claimed.pos, isWall, hit)) {
    correct(who);
    return;
  }
  who.adoptedRoom -= distance;
  claimed.angVel = own.angVel;  // the next step sets both anew
  claimed.turretVel = own.turretVel;
  who.tank->restoreMoveState(claimed);
}

void Battle::correct(Participant& who) {
  MoveState state;
  who.tank->storeMoveState(state);
  state.lineVel = {0, 0};
  state.angVel = state.turretVel = 0;
  who.tank->restoreMoveState(state);
  XMO_BC_PlayerMoveCorrect message;
  message.frame = static_cast<uint32_t>(frame_);
  message.id = who.id;
  NetPackager::packMoveState(message, state);
  who.send(message);
  who.heldUntil = Participant::never;
}

// -- the tick ---------------------------------------------------------------------------------------

void Battle::tick() {
  // The clock runs on even when nothing is simulated. The first tick only sets it to 1; the
  // second, at 2, simulates frame 0, and until the end frame_ stays two behind while a tick works.
  ++clock_;
  if (isOver_ || clock_ < behind) return;

  std::vector<Participant*> active;
  for (auto& who : participants_) {
    if (who->hasStarted) active.push_back(who.get());
  }
  for (auto* who : active) {
    nextCommand(*who);
    if (!who->isDismissed) who->tank->drive(dt, who->command.joystickX, who->command.joystickY);
  }
  stepTanks(world_, tanks_, {}, dt, false);
  for (auto* who : active) {
    if (!who->isDismissed) who->tank->finishDrive();
  }
  // Claims are judged after the step, when the server's tanks have made their move for this frame
  // too. A held tank's claim may stem from before the correction or rebirth and is passed over.
  for (auto* who : active) {
    const bool isHeld = frame_ < who->heldUntil;
    if (who->send && who->command.moveState && who->tank->isAlive && !isHeld)
      judgeMoveState(*who, *who->command.moveState);
  }
  for (auto* who : active) {
    if (who->tank->isAlive) act(*who);
  }
  watchMines();
  applyHits();
  updateProps();
  dropBombs();
  updateArrows();
  for (auto* who : active) {
    updateMarks(*who);
    if (who->tank->isAlive) who->tank->numbers.update();
    who->tank->numbers.updateEffect();
    const auto& hull = who->tank->physical;
    if (who->tank->isAlive) who->result.distance += glm::length(hull.velocity()) * dt;
    who->past[frame_ % who->past.size()] = {hull.position(), hull.angle()};
  }
  updateDead();
  updateMinds();
  relay();
  // The steps above speak of the frame just simulated. From here frame_ is the next one, so with
  // totalFrames at 2700 the last frame simulated is 2699.
  ++frame_;
  if (missions_) missions_->update();
  if (frame_ >= setup_.totalFrames || isTargetMet()) end();
}

void Battle::relay() {
  const bool hasListeners =
      std::any_of(participants_.begin(), participants_.end(), [](const auto& who) { return who->isListening(); });
  if (!hasListeners) return;
  XMO_BC_PlayerUserCmds batch;
  // The state after this step is the state before the next frame, the same meaning as in
  // sendDynamicInfo, which after a tick finds frame_ already moved on.
  batch.frame = static_cast<uint32_t>(frame_ + 1);
  UserCmds one;
  for (const auto& who : participants_) {
    if (!who->hasStarted) continue;
    UserCmd command = who->command;
    // The server's own word, never the client's, which would drag a reborn tank back to its wreck.
    command.createMoveState();
    who->tank->storeMoveState(*command.moveState);
    one.clear();
    one.addUserCmd(command);
    batch.vector.push_back(NetPackager::packUserCmds(who->id, one));
  }
  broadcast(batch);
}

void Battle::end() {
  if (std::exchange(isOver_, true)) return;
  // Whoever closes the line from now on was there.
  for (const auto& who : participants_) {
    if (!who->send && who->status == PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER) who->result.isOffline = true;
  }
  XMO_BC_GameOver over;
  over.frame = static_cast<uint32_t>(frame_);
  broadcast(over);
}

int Battle::winner() const {
  const bool byKills = setup_.type == BATTLE_TYPE::DEATH_MATCH_TYPE;
  const auto& count = byKills ? teamKills_ : teamScore_;
  return count[0] > count[1] ? 1 : count[1] > count[0] ? 2 : 0;
}

std::vector<FighterResult> Battle::results() const {
  std::vector<FighterResult> results;
  for (const auto& who : participants_) {
    if (who->hasStarted) results.push_back(who->result);
  }
  return results;
}

// -- places -----------------------------------------------------------------------------------------

const SpawnPoint& Battle::freeSpawnPoint(const Participant& who) {
  const auto& points = field_->map().playerSpawnPoints;
  const SpawnPoint* best = nullptr;
  double bestRating = 0;
  for (const auto& point : points) {
    if (isTeamBattle() && who.fighter.team != 0 && point.team != who.fighter.team) continue;
    double nearest = 200;
    bool isTaken = false;
    for (const auto* tank : tanks_) {
      if (tank == who.tank.get() || !tank->isActive()) continue;
      const double distance = glm::distance(tank->physical.position(), point.position);
      if (distance < 9) isTaken = true;
      if (!BattleAim::isSameTeam(*tank, *who.tank) && tank->isAlive) nearest = std::min(nearest, distance);
    }
    // By default the point farthest from its nearest living enemy rates best; with comesNear it is
    // the one closest to 60 units away: 70 rates -10 and 150 rates -90. The random part varies
    // choices that are close. The 1000 outweighs the distances, so a taken point wins only if the
    // others are taken too.
    const double distance = who.comesNear ? -std::abs(nearest - 60) : nearest;
    const double rating = distance + random_.uniform() * 12 - (isTaken ? 1000 : 0);
    if (!best || rating > bestRating) best = &point, bestRating = rating;
  }
  // There is no best point when none belongs to the fighter's team; then any point will do. The
  // map needs at least one.
  return best ? *best : points[random_.below(static_cast<int>(points.size()))];
}

void Battle::updateDead() {
  for (auto& who : participants_) {
    if (!who->hasStarted || who->tank->isAlive || who->staysWreck) continue;
    const int32_t dead = frame_ - who->diedAt;
    // With rebirthFrames at 75 the wreck vanishes 60 frames after death and the tank returns at
    // 75. This branch runs once for each death, as it sets isDismissed.
    if (!who->isDismissed && dead >= rebirthFrames - 15) {
      who->isDismissed = true;
      who->tank->setActive(false);
      XMO_BC_PlayerDismiss message;
      message.frame = static_cast<uint32_t>(frame_);
      message.id = who->id;
      broadcast(message);
    } else if (dead >= rebirthFrames) {
      bear(*who, false);
    }
  }
}

// Serves both the rebirth after the wait, from updateDead, and the paid one, from receive. The
// paid one may come while the wreck still lies there, so the dismissal is then sent from here,
// ahead of the rebirth.
void Battle::bear(Participant& who, bool isPaid) {
  auto& tank = *who.tank;
  if (!who.isDismissed) {
    XMO_BC_PlayerDismiss message;
    message.frame = static_cast<uint32_t>(frame_);
    message.id = who.id;
    broadcast(message);
  }
  const auto& spawn = freeSpawnPoint(who);
  MoveState state;
  state.setState(spawn.position, spawn.angle, 0);
  tank.setActive(true);
  tank.restoreMoveState(state);
  tank.numbers.reset2DefaultValue(isPaid);
  tank.isAlive = true;
  who.isDismissed = false;
  who.damagedBy.clear();
  // Commands sent for the old life would otherwise drive the tank from its new place.
  who.commands.clear();
  // The player's tank waits until XMO_BC_PlayerRebornAck arrives. Without a listener no answer
  // would come, and the tank would stand for good.
  if (who.isListening()) who.heldUntil = Participant::never;
  if (who.robot) who.robot->forget();

  XMO_BC_PlayerReborn message;
  message.frame = static_cast<uint32_t>(frame_ + 1);
  message.id = who.id;
  message.pos_x = spawn.position.x;
  message.pos_y = spawn.position.y;
  message.ang = spawn.angle;
  message.isPaid = isPaid;
  broadcast(message);
  // The shield is set to begin in the same frame that the message names, and to last 45 frames.
  applyEffect(who, EFFECT_TYPE::INVINCIBLE, 1, shieldFrames, frame_ + 1);
}

}  // namespace karvo
