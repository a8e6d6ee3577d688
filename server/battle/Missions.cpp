#include "server/battle/Missions.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "net/packet/Battle.h"
#include "rules/PropTypes.h"
#include "server/battle/Battleground.h"
#include "server/battle/Participant.h"

namespace karvo {

namespace {

constexpr size_t targetCount = 4, standingCount = 3;
constexpr uint32_t killCount = 3;
constexpr int32_t second = Configuration::FRAMES_PER_SECOND;
constexpr int32_t lastWords = 5 * second;  // so long the player is praised; a result would cut it short
constexpr char standingName[] = "TUTORIAL_BATTLE_TARGET_NAME";

// A beginner's shell scratches; losing is learned later.
constexpr uint32_t recruitDamageShare = 25, recruitHealthShare = 4;

glm::dvec2 ahead(glm::dvec2 from, double angle, double distance) {
  return from + distance * glm::dvec2(-std::sin(angle), std::cos(angle));
}

// The turns from one place to the next, best first: some steering, but no sharp corners.
std::vector<double> turns(double wanted, double most) {
  std::vector<double> all;
  for (double turn = 0; turn <= most; turn += 0.1) all.push_back(turn), all.push_back(-turn);
  std::ranges::stable_sort(all, {}, [wanted](double turn) { return std::abs(std::abs(turn) - wanted); });
  return all;
}

// Places for the standing tanks, or fewer where there is no room: side by side, as seen from there, and broadside,
// where a tank is easy to hit. Not too near a wall, if that can be had.
std::vector<SpawnPoint> placesInSight(const Battleground& field, glm::dvec2 from, double angle, double mostTurn) {
  std::vector<SpawnPoint> places;
  for (const auto isGood : {&Battleground::isWide, &Battleground::isFree}) {
    places.clear();
    std::vector<double> taken;
    for (const double turn : turns(0, mostTurn)) {
      if (std::ranges::any_of(taken, [&](double other) { return std::abs(other - turn) < 0.25; })) continue;
      for (const double distance : {34, 28, 42, 22}) {
        const auto place = ahead(from, angle + turn, distance);
        if (!(field.*isGood)(place) || !field.isOpen(from, place)) continue;
        places.push_back({"", 0, place, angle + turn + std::numbers::pi / 2});
        taken.push_back(turn);
        break;
      }
      if (places.size() == standingCount) return places;
    }
  }
  return places;
}

// Where the player begins, the way from target to target, and the standing tanks around its end. Each place lies in
// sight of the one before, and the first straight ahead.
class Course {
 public:
  Course(const Battleground& field, Random& random) : field_(field) {
    auto starts = field.map().playerSpawnPoints;
    for (size_t i = starts.size(); i > 1; --i)
      std::swap(starts[i - 1], starts[static_cast<size_t>(random.below(static_cast<int>(i)))]);
    for (const auto& point : starts) {
      start = point;
      targets.clear();
      tries_ = 0;
      if (drive(point.position, point.angle)) return;
    }
    // A map without such a way: the arrow leads there all the same.
    targets.clear();
    standing.clear();
    while (targets.size() < targetCount) targets.push_back(field.anywhere(random));
    while (standing.size() < standingCount) standing.push_back({"", 0, field.anywhere(random), 0});
  }

  SpawnPoint start;
  std::vector<glm::dvec2> targets;
  std::vector<SpawnPoint> standing;

 private:
  static constexpr int mostTries = 20'000;

  bool drive(glm::dvec2 from, double angle) {
    static const auto first = turns(0, 0.2), others = turns(0.5, 1.6);
    if (targets.size() == targetCount) return placeTanks(from, angle);
    for (const double turn : targets.empty() ? first : others) {
      for (const double distance : {32, 26, 20}) {
        const auto place = ahead(from, angle + turn, distance);
        if (++tries_ > mostTries) return false;
        const bool isNear =
            std::ranges::any_of(targets, [&](glm::dvec2 other) { return glm::distance(other, place) < 16; });
        if (isNear || !field_.isWide(place) || !field_.isOpen(from, place)) continue;
        targets.push_back(place);
        if (drive(place, angle + turn)) return true;
        targets.pop_back();
      }
    }
    return false;
  }

  bool placeTanks(glm::dvec2 from, double angle) {
    standing = placesInSight(field_, from, angle, 1);
    return standing.size() == standingCount;
  }

  const Battleground& field_;
  int tries_ = 0;
};

}  // namespace

BattleMissions::BattleMissions(Battle& battle, Battle::Participant& player, const std::vector<Fighter>& enemies)
    : battle_(battle), player_(player) {
  const Course course(battle.field(), battle.random());
  player.place = course.start;
  targets_ = course.targets;
  addFighters(enemies);
  for (size_t i = 0; i < standing_.size(); ++i) standing_[i]->place = course.standing[i];
  begin(Drive);
}

// They are known from the start, so that the player's loading bar waits for their looks.
void BattleMissions::addFighters(const std::vector<Fighter>& enemies) {
  Fighter fighter = player_.fighter;
  fighter.role_id = fighter.army_id = 0;
  fighter.techs.clear();
  // All against the one who learns.
  fighter.team = TEAM_TYPE::TEAM_2;
  fighter.hp = 1;
  fighter.nickname = standingName;
  for (size_t i = 0; i < standingCount; ++i) {
    auto& who = *standing_.emplace_back(&battle_.add(fighter));
    who.status = PLAYER_STATUS_TYPE::ROBOT_PLAYER;
    who.staysWreck = true;
  }
  fighter.hp = std::max(player_.fighter.hp / recruitHealthShare, 1u);
  fighter.damage = std::max(player_.fighter.hp / recruitDamageShare, 1u);
  for (const auto& enemy : enemies) {
    fighter.nickname = enemy.nickname;
    fighter.country = enemy.country;
    fighter.rankLevel = enemy.rankLevel;
    auto& who = *recruits_.emplace_back(&battle_.add(fighter));
    who.status = PLAYER_STATUS_TYPE::ROBOT_PLAYER;
    who.robot = std::make_unique<Robot>(battle_, *who.tank, RobotSkill::Recruit);
    who.comesNear = true;
  }
}

void BattleMissions::begin(Mission mission) {
  mission_ = mission;
  value_ = 0;
  points_.clear();
  if (mission == Drive) {
    placeTargets();
  } else if (mission == Shoot) {
    placeStanding();
    enterFighters(standing_);
  } else if (mission == Win) {
    enterFighters(recruits_);
    points_.resize(killCount);
    killsBefore_ = player_.result.kills;
  } else {
    endsAt_ = battle_.frame() + lastWords;
    for (auto* who : recruits_) who->robot = nullptr;  // they give up
  }
}

void BattleMissions::placeTargets() {
  for (const auto place : targets_) {
    battle_.props_.push_back({battle_.nextEntityID_++, PROP_TYPE::TARGET, place, 0});
    points_.push_back({battle_.props_.back().id, place});
  }
}

// Who left out a target and came back for it sees them all the same.
void BattleMissions::placeStanding() {
  const auto own = player_.tank->physical.position(), look = player_.tank->getTurretForwardDir();
  const auto places = placesInSight(battle_.field(), own, std::atan2(-look.x, look.y), std::numbers::pi);
  for (size_t i = 0; places.size() == standing_.size() && i < places.size(); ++i) standing_[i]->place = places[i];
}

void BattleMissions::enterFighters(const std::vector<Battle::Participant*>& fighters) {
  for (auto* who : fighters) {
    battle_.enter(*who);
    points_.push_back({who->id, who->tank->physical.position()});
  }
}

XMO_BC_Freshman_Mission_Info BattleMissions::message() const {
  XMO_BC_Freshman_Mission_Info message;
  message.mission_id = mission_;
  message.cur_val = value_;
  message.target_val = static_cast<uint32_t>(points_.size());
  for (const auto& point : points_) {
    auto& told = message.points.emplace_back();
    told.index = static_cast<uint32_t>(message.points.size());
    told.x = point.place.x;
    told.y = point.place.y;
  }
  return message;
}

void BattleMissions::send(const XMO_Interface& message) {
  if (player_.send) player_.send(message);
}

void BattleMissions::sendProgress(Mission mission, uint32_t value) {
  XMO_BC_Freshman_Mission_Progress progress;
  progress.mission_id = mission;
  progress.cur_val = value;
  send(progress);
}

void BattleMissions::update() {
  if (mission_ == Over) {
    if (battle_.frame() >= endsAt_) battle_.end();
  } else if (mission_ == Win) {
    watchKills();
  } else {
    if (mission_ == Shoot && battle_.frame() % second == 0) followPushed();
    watchPoints();
  }
}

// Who rams a standing tank takes it along.
void BattleMissions::followPushed() {
  bool hasMoved = false;
  for (auto& point : points_) {
    const auto place = battle_.tank(point.id)->physical.position();
    if (glm::distance(place, point.place) < 1) continue;
    point.place = place;
    hasMoved = true;
  }
  if (!hasMoved) return;
  send(message());
  sendProgress(mission_, value_);
}

bool BattleMissions::isTaken(const Point& point) const {
  if (mission_ == Shoot) return !battle_.tank(point.id)->isAlive;
  return std::ranges::count(battle_.props_, point.id, &Battle::Prop::id) == 0;
}

void BattleMissions::watchPoints() {
  const Mission mission = mission_;
  for (size_t i = value_; i < points_.size(); ++i) {
    if (!isTaken(points_[i])) continue;
    if (i != value_) {
      // Another one than the arrow showed: the numbers change, so that it goes on to one that is left.
      std::rotate(points_.begin() + value_, points_.begin() + static_cast<ptrdiff_t>(i),
                  points_.begin() + static_cast<ptrdiff_t>(i) + 1);
      send(message());
    }
    count();
    if (mission_ != mission) return;
  }
}

// The arrow follows the nearest enemy.
void BattleMissions::watchKills() {
  const auto kills = static_cast<uint32_t>(std::max(player_.result.kills - killsBefore_, 0));
  const bool isKill = kills > value_;
  if (!isKill && battle_.frame() % second != 0) return;
  const auto own = player_.tank->physical.position();
  const Battle::Participant* nearest = nullptr;
  const auto distance = [&](const Battle::Participant& who) {
    return glm::distance(who.tank->physical.position(), own);
  };
  for (const auto* who : recruits_) {
    if (who->tank->isAlive && (!nearest || distance(*who) < distance(*nearest))) nearest = who;
  }
  if (nearest) {
    for (size_t i = value_; i < points_.size(); ++i) points_[i] = {nearest->id, nearest->tank->physical.position()};
  }
  send(message());
  if (!isKill) sendProgress(mission_, value_);
  while (mission_ == Win && kills > value_) count();
}

// What comes next is announced before the end of what was, because the player sees it at once.
void BattleMissions::count() {
  const Mission mission = mission_;
  const uint32_t value = ++value_;
  if (value == points_.size()) {
    begin(static_cast<Mission>(mission + 1));
    if (mission_ != Over) send(message());
  }
  sendProgress(mission, value);
}

bool BattleMissions::finish() {
  if (!player_.hasStarted || mission_ == Over) return false;
  if (mission_ == Drive) {
    for (const auto& point : points_) {
      if (!isTaken(point)) battle_.announceAction(point.id, player_.id, PROP_TYPE::TARGET);
    }
    std::erase_if(battle_.props_, [](const Battle::Prop& prop) { return prop.type == PROP_TYPE::TARGET; });
  } else if (mission_ == Shoot) {
    for (auto* who : standing_) {
      if (who->tank->isAlive) battle_.hurt(*who, {.attacker = player_.id, .damage = 1, .arrival = battle_.frame()});
    }
  } else if (mission_ == Win) {
    killsBefore_ = player_.result.kills - static_cast<int>(killCount);
  }
  return true;
}

}  // namespace karvo
