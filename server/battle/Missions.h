#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <vector>

#include "server/battle/Battle.h"

namespace karvo {

struct XMO_BC_Freshman_Mission_Info;

// A newcomer's first battle, which belongs to this player alone: drive over targets, shoot tanks that stand still, win
// against beginners. What a mission needs appears with it.
class BattleMissions {
 public:
  enum Mission : uint32_t { Drive = 1, Shoot, Win, Over };

  // The enemies lend the beginners their names.
  BattleMissions(Battle& battle, Battle::Participant& player, const std::vector<Fighter>& enemies);

  Mission running() const { return mission_; }
  // Of the running mission. The points are numbered in the order in which the player gets them.
  XMO_BC_Freshman_Mission_Info message() const;
  void update();  // after each frame
  bool finish();  // the running mission, as testers want it; false while nobody plays it

 private:
  struct Point {
    uint32_t id = 0;  // of the target or the tank
    glm::dvec2 place{0, 0};
  };
  void addFighters(const std::vector<Fighter>& enemies);
  void begin(Mission mission);
  void placeTargets();
  void placeStanding();
  void enterFighters(const std::vector<Battle::Participant*>& fighters);
  bool isTaken(const Point& point) const;
  void followPushed();
  void watchPoints();
  void watchKills();
  void count();
  void sendProgress(Mission mission, uint32_t value);
  void send(const XMO_Interface& message);

  Battle& battle_;
  Battle::Participant& player_;
  std::vector<glm::dvec2> targets_;
  std::vector<Battle::Participant*> standing_, recruits_;

  Mission mission_ = Over;
  std::vector<Point> points_;  // what is done comes first
  uint32_t value_ = 0;         // how many are
  int killsBefore_ = 0;
  int32_t endsAt_ = 0;
};

}  // namespace karvo
