#include "server/battle/Robot.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <limits>
#include <numbers>

#include "base/ZQUtility.h"
#include "rules/BattleAim.h"
#include "rules/MapInfo.h"
#include "rules/NetworkFrameSync.h"
#include "rules/PropTypes.h"
#include "rules/Tank.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"

namespace karvo {

using std::numbers::pi;

struct Robot::Habits {
  int32_t reaction;  // frames between seeing and aiming
  double tremble;    // of the aim, radians
  double sight;      // units
  double fireAngle;  // fires when it believes the gun to be this near
  double courage;    // hit points, as a share, below which it hides
};

namespace {

constexpr int32_t sightStep = 4;  // a robot looks around every so many frames
constexpr double jammedSight = 0.3;

double angleTo(glm::dvec2 from, glm::dvec2 to) { return std::atan2(-(to.x - from.x), to.y - from.y); }

}  // namespace

const Robot::Habits& Robot::habitsOf(RobotSkill skill) {
  static constexpr Habits rows[] = {
      {14, 0.30, 75, 0.10, 0.25},
      {8, 0.19, 95, 0.07, 0.35},
      {4, 0.10, 120, 0.05, 0.45},
  };
  return rows[static_cast<int>(skill)];
}

Robot::Robot(Battle& battle, Tank& tank, RobotSkill skill)
    : battle_(battle), tank_(tank), habits_(habitsOf(skill)), offset_(static_cast<int32_t>(tank.id % 8)) {}

void Robot::forget() {
  enemy_ = 0;
  isEnemyInSight_ = false;
  path_.clear();
  hand_.clear();
  backOffUntil_ = 0;
  restlessUntil_ = 0;
  anchor_ = tank_.physical.position();
  anchoredSince_ = frame_;
  checkFrame_ = frame_ + 15;
  checkPoint_ = tank_.physical.position();
  state_ = State::Initialize;
}

uint32_t Robot::target() const {
  switch (state_) {
    case State::ChaseEnemy:
    case State::ShootEnemy:
      return enemy_;
    case State::ChaseProp:
    case State::EatProp:
      return prop_;
    default:
      return 0;
  }
}

UserCmd Robot::think(int32_t frame) {
  frame_ = frame;
  UserCmd command(frame);
  auto& random = battle_.random();
  tremble_ =
      0.92 * tremble_ + 0.39 * habits_.tremble * (random.uniform() + random.uniform() + random.uniform() - 1.5) * 2;
  if ((frame + offset_) % sightStep == 0) look();
  if (frame == backOffUntil_) goTo(stuckTimes_ < 3 ? goal_ : battle_.field().anywhere(random));
  if ((frame + offset_) % 8 == 0 && frame >= backOffUntil_) decide();
  freeItself();

  if (frame < backOffUntil_) {
    command.joystickX = turn(-tank_.turret.angDifferWithHead());
    command.joystickY = backOffThrottle_;
    return command;
  }
  const bool isFighting = shoot(command);
  if (!isFighting) driveAlong(command);

  const auto& numbers = tank_.numbers;
  const bool isFarToGo =
      path_.size() > 1 || (!path_.empty() && glm::distance(path_.back(), tank_.physical.position()) > 30);
  command.n2oButton = numbers.haveN2O() && isFarToGo && random.below(60) == 0;
  command.mineButton = numbers.haveMine() && isEnemyInSight_ && !isFighting && random.below(45) == 0;
  if ((frame + offset_) % 8 == 0) useSkills(command, isFighting);
  return command;
}

// Finds the nearest enemy in sight; what was hidden is remembered where it was last.
void Robot::look() {
  const auto own = tank_.physical.position();
  const Tank* best = nullptr;
  double nearest = habits_.sight * (battle_.isJammed(tank_.id) ? jammedSight : 1);
  for (const auto* other : battle_.tanks()) {
    if (!other->isAlive || !other->isActive() || BattleAim::isSameTeam(*other, tank_)) continue;
    const auto place = other->physical.position();
    // Whoever is being fought stays the target unless another comes much closer.
    const double distance = glm::distance(place, own) * (other->id == enemy_ ? 0.7 : 1);
    if (distance >= nearest || BattleAim::detectWall(battle_.world(), own, place, true)) continue;
    nearest = distance;
    best = other;
  }
  if (best) {
    if (!isEnemyInSight_ || best->id != enemy_) seenSince_ = frame_;
    enemy_ = best->id;
    lastSeen_ = best->physical.position();
  }
  isEnemyInSight_ = best != nullptr;
  if (!best && !battle_.isJammed(tank_.id)) followMark();
}

// Nobody in sight: then after the nearest whom a hunter has marked, wherever that is.
void Robot::followMark() {
  const auto own = tank_.physical.position();
  double nearest = std::numeric_limits<double>::max();
  for (const auto* other : battle_.tanks()) {
    const double distance = glm::distance(other->physical.position(), own);
    const bool isEnemy = other->isAlive && other->isActive() && !BattleAim::isSameTeam(*other, tank_);
    if (!isEnemy || distance >= nearest || !battle_.isMarkedFor(tank_, other->id)) continue;
    nearest = distance;
    enemy_ = other->id;
    lastSeen_ = other->physical.position();
    seenSince_ = frame_;
  }
}

bool Robot::goTo(glm::dvec2 goal) {
  goal = battle_.field().nearestFree(goal);
  if (!path_.empty() && glm::distance(goal, goal_) < 6) return true;
  // Around those who stand in the way.
  const auto own = tank_.physical.position();
  std::vector<glm::dvec2> standing;
  for (const auto* other : battle_.tanks()) {
    const auto place = other->physical.position();
    const bool isNear = other != &tank_ && other->isActive() && glm::distance(place, own) < 25;
    if (isNear && glm::length(other->physical.velocity()) < 3) standing.push_back(place);
  }
  path_ = battle_.field().findPath(own, goal, standing);
  if (!path_.empty()) path_.back() = goal;
  std::reverse(path_.begin(), path_.end());
  goal_ = goal;
  return !path_.empty();
}

bool Robot::takeCover() {
  auto& random = battle_.random();
  const auto own = tank_.physical.position();
  for (int i = 0; i < 10; ++i) {
    const double angle = random.uniform() * 2 * pi;
    const auto place = own + glm::dvec2(std::cos(angle), std::sin(angle)) * (15 + 30 * random.uniform());
    const bool isHidden = BattleAim::detectWall(battle_.world(), lastSeen_, place, true).has_value();
    if (battle_.field().isFree(place) && isHidden && goTo(place)) return true;
  }
  return false;
}

void Robot::decide() {
  auto& random = battle_.random();
  const auto own = tank_.physical.position();
  const auto& numbers = tank_.numbers;
  const double health = numbers.defaultHP ? static_cast<double>(numbers.HP()) / numbers.defaultHP : 1;
  const bool isArrived = path_.empty();

  // A pickup that is near, or one that heals when it is needed.
  const Battle::Prop* wanted = nullptr;
  double best = isEnemyInSight_ ? 25 : 60;
  for (const auto& prop : battle_.props()) {
    const bool heals = prop.type == PROP_TYPE::ARMOR;
    const double distance = glm::distance(prop.position, own) * (heals && health < 0.6 ? 0.4 : 1);
    // Nobody waits below a parachute.
    if ((heals && health > 0.9) || prop.landsAt - frame_ > distance * 1.5) continue;
    if (distance < best) best = distance, wanted = &prop;
  }
  if (wanted && (!isEnemyInSight_ || health < 0.6 || !numbers.canFire())) {
    state_ = best < 8 ? State::EatProp : State::ChaseProp;
    prop_ = wanted->id;
    if (goTo(wanted->position)) return;
  }
  if (isEnemyInSight_) {
    state_ = State::ShootEnemy;
    if (!isArrived) return;
    // While the gun cools it moves: into cover when hurt, else around its enemy.
    if (health < habits_.courage && takeCover()) return;
    const auto from = own - lastSeen_;
    const double angle = std::atan2(from.y, from.x) + (random.uniform() - 0.5) * 2.4;
    const double distance = 20 + 30 * random.uniform();
    if (!goTo(lastSeen_ + distance * glm::dvec2(std::cos(angle), std::sin(angle))))
      goTo(battle_.field().anywhere(random));
    return;
  }
  if (enemy_ != 0 && frame_ - seenSince_ < 300 && health >= habits_.courage) {
    state_ = State::ChaseEnemy;
    if (glm::distance(own, lastSeen_) > 8 && goTo(lastSeen_)) return;
    enemy_ = 0;
  }
  state_ = State::Wander;
  if (isArrived) {
    // Towards where others are, more often than not.
    const auto& tanks = battle_.tanks();
    const auto* other = tanks[random.below(static_cast<int>(tanks.size()))];
    const bool isHunting = random.below(3) != 0 && other->isAlive && !BattleAim::isSameTeam(*other, tank_);
    goTo(isHunting ? other->physical.position() : battle_.field().anywhere(random));
  }
}

double Robot::towards(glm::dvec2 point) const {
  const double world = tank_.physical.angle() + tank_.turret.angle();
  return ZQUtility::wrapRadianToPNPI(angleTo(tank_.physical.position(), point) - world);
}

// Holds the stick until the turret is there, and lets it go for small corrections.
int Robot::turn(double angle) {
  const auto exact = tank_.turret.getControlValueFrom(angle);
  if (!exact || std::abs(angle) < 0.004) {
    hand_.clear();
    return 0;
  }
  const int held = hand_.accX(angle > 0 ? 30 : -30, NetworkFrameSync::SECONDS_PER_FRAME);
  const double wanted = exact->control * 30;
  const double limited = std::abs(wanted) < std::abs(held) + 6 ? wanted : held + std::copysign(6, held);
  return static_cast<int>(std::clamp(std::round(limited), -30.0, 30.0));
}

void Robot::driveAlong(UserCmd& command) {
  const auto own = tank_.physical.position();
  const auto isPassed = [&] {
    const double distance = glm::distance(own, path_.back());
    // A corner is cut only where the tank fits.
    return distance < 1.5 || (path_.size() > 1 && distance < 6 && battle_.field().isOpen(own, path_[path_.size() - 2]));
  };
  while (!path_.empty() && isPassed()) path_.pop_back();
  if (path_.empty()) return;
  // Backwards out of a tight place, or away from an enemy, with the gun where it is.
  const double ahead = towards(path_.back());
  const bool isBack = std::abs(ahead) > 2 && (isEnemyInSight_ || !battle_.field().isWide(own));
  const double angle = isBack ? ZQUtility::wrapRadianToPNPI(ahead + pi) : ahead;
  command.joystickX = turn(angle);
  // The hull follows the turret: it creeps while they differ, so that it does not swing wide.
  const double lag = std::abs(tank_.turret.angDifferWithHead()) + std::abs(angle);
  const bool isClose = path_.size() == 1 && glm::distance(own, path_.back()) < 7;
  command.joystickY = (isBack ? -1 : 1) * (lag > 0.9 ? 5 : lag > 0.45 || isClose ? 14 : 30);
}

// True while the gun has the word; the tank then stands or creeps.
bool Robot::shoot(UserCmd& command) {
  const auto* enemy = isEnemyInSight_ ? battle_.tank(enemy_) : nullptr;
  if (!enemy || !enemy->isAlive || frame_ - seenSince_ < habits_.reaction || frame_ < restlessUntil_) return false;
  // It turns to its enemy shortly before the gun is ready, and drives on after the shot.
  const auto& numbers = tank_.numbers;
  const int left =
      numbers.fireOverheatingFrames() - (numbers.fireCoolDownFrames() - numbers.getFireCoolDownFramesPerFire());
  if (left > 12 && !path_.empty()) return false;

  const auto own = tank_.physical.position();
  const auto place = enemy->physical.position();
  const double flight = glm::distance(own, place) / Battle::shellSpeed;
  const auto target = place + enemy->physical.velocity() * flight;
  const double angle = towards(target) + tremble_;
  command.joystickX = turn(angle);
  // It keeps moving while the gun turns, where there is room.
  const auto way = 10.0 * tank_.getTurretForwardDir();
  if (std::abs(angle) > 0.25) {
    command.joystickY = battle_.field().isOpen(own, own + way) ? 16 : battle_.field().isOpen(own, own - way) ? -16 : 0;
  }
  if (std::abs(angle) < habits_.fireAngle && numbers.canFire()) {
    const auto shot = BattleAim::detectFireCollision(tank_, battle_.tanks(), battle_.world());
    command.fireButton = !shot.targetPlayer || !BattleAim::isSameTeam(*shot.targetPlayer, tank_);
  }
  return true;
}

void Robot::useSkills(UserCmd& command, bool isFighting) const {
  const auto press = [&](Tech type) {
    const int button = battle_.readySkill(tank_.id, type);
    if (button == 1) command.skillButton1 = true;
    if (button == 2) command.skillButton2 = true;
    if (button == 3) command.skillButton3 = true;
  };
  const double health = static_cast<double>(tank_.numbers.HP()) / std::max(tank_.numbers.defaultHP, 1u);
  if (health < 0.5) press(Tech::Repair);
  if (!isFighting) return;
  if (health < habits_.courage) press(Tech::Shield);
  if (std::abs(towards(lastSeen_)) < habits_.fireAngle) press(Tech::Bomber);
  press(Tech::Jamming);
}

// Whoever wants to drive and does not move backs off, then looks for a new way.
void Robot::freeItself() {
  const auto own = tank_.physical.position();
  // Nobody holds one place for long: an easy target is no fun to fight.
  if (glm::distance(own, anchor_) > 4) {
    anchor_ = own;
    anchoredSince_ = frame_;
  } else if (frame_ - anchoredSince_ > 38 && frame_ >= restlessUntil_) {
    anchoredSince_ = frame_;
    restlessUntil_ = frame_ + 60;
    goal_ = own;
    path_.clear();
    for (int i = 0; i < 6 && path_.empty(); ++i) {
      const auto place = battle_.field().anywhere(battle_.random());
      if (const double away = glm::distance(place, own); away > 20 && away < 80) goTo(place);
    }
  }
  if (frame_ < checkFrame_) return;
  const bool isStuck = !path_.empty() && glm::distance(own, checkPoint_) < 1.5 &&
                       (state_ != State::ShootEnemy || frame_ < restlessUntil_);
  if (!isStuck) stuckTimes_ = 0;
  checkPoint_ = own;
  checkFrame_ = frame_ + 22;
  if (!isStuck || frame_ < backOffUntil_) return;
  // A wedged hull moves only along itself: back, and forward when that did not help.
  // Two that are wedged together must not go on alike.
  const bool isForward = stuckTimes_ > 1 ? battle_.random().below(2) == 1 : stuckTimes_ == 1;
  backOffThrottle_ = isForward ? 30 : -30;
  ++stuckTimes_;
  backOffUntil_ = frame_ + 12 + battle_.random().below(10);
  checkFrame_ = backOffUntil_ + 22;
  path_.clear();
}

}  // namespace karvo
