#pragma once

#include <glm/vec2.hpp>
#include <vector>

#include "net/UserCmd.h"
#include "rules/TurnAccumulator.h"

namespace karvo {

class Battle;
class Tank;

enum class RobotSkill { Recruit, Soldier, Veteran };

// Drives one tank as a person would: with the same joystick, a reaction time and a hand that trembles.
// A hull turns towards its turret, and only while it drives, so it steers by aiming where it wants to go.
class Robot {
 public:
  Robot(Battle& battle, Tank& tank, RobotSkill skill);

  // The command of the coming frame.
  UserCmd think(int32_t frame);
  // After a rebirth.
  void forget();

  // Its mind, as players may be shown it: what it does, with which player or pickup, and its way, the end first.
  uint32_t state() const { return static_cast<uint32_t>(state_); }
  uint32_t target() const;
  const std::vector<glm::dvec2>& path() const { return path_; }

 private:
  enum class State { Initialize, Wander, ChaseEnemy, ShootEnemy, ChaseProp, EatProp };
  struct Habits;
  static const Habits& habitsOf(RobotSkill skill);

  void look();
  void followMark();
  void decide();
  bool goTo(glm::dvec2 goal);
  bool takeCover();
  void freeItself();
  double towards(glm::dvec2 point) const;  // from the turret's direction, to the left positive
  int turn(double angle);
  void driveAlong(UserCmd& command);
  bool shoot(UserCmd& command);
  void useSkills(UserCmd& command, bool isFighting) const;

  Battle& battle_;
  Tank& tank_;
  const Habits& habits_;
  State state_ = State::Initialize;
  int32_t frame_ = 0;
  int32_t offset_ = 0;  // spreads the robots' thoughts over the frames

  uint32_t enemy_ = 0;
  bool isEnemyInSight_ = false;
  int32_t seenSince_ = 0;
  glm::dvec2 lastSeen_{0, 0};
  uint32_t prop_ = 0;  // the pickup it wants

  std::vector<glm::dvec2> path_;  // the next corner last
  glm::dvec2 goal_{0, 0};
  TurnAccumulator hand_;
  double tremble_ = 0;

  glm::dvec2 anchor_{0, 0};  // where it has been for a while
  int32_t anchoredSince_ = 0;
  int32_t restlessUntil_ = 0;  // drives on before it fights again
  glm::dvec2 checkPoint_{0, 0};
  int32_t checkFrame_ = 0;
  int32_t backOffUntil_ = 0;
  int backOffThrottle_ = 0;
  int stuckTimes_ = 0;
};

}  // namespace karvo
