#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>

#include "net/packet/Battle.h"
#include "rules/SvgParser.h"
#include "server/battle/Battle.h"

namespace karvo {

// A shell's effect, decided and announced, which waits for the frame in which it arrives.
struct Battle::Hit {
  XMO_BC_PlayerGettingShot message;
  bool isShell = false;
  bool isHeadShot = false;
};

// On its way to the place where its warning stands.
struct Battle::Bomb {
  XMO_BC_SpecialEffect warning;
  uint32_t owner = 0;
  int32_t fallsAt = 0;
  double damage = 0;
  double range = 0;
};

struct Battle::Participant : TankObserver {
  static constexpr int32_t never = 0x7fffffff;

  Participant(Battle& owner, uint32_t playerID, const Fighter& whoFights)
      : battle(owner), id(playerID), fighter(whoFights) {}

  Battle& battle;
  uint32_t id;
  Fighter fighter;
  std::unique_ptr<Tank> tank;
  std::unique_ptr<Robot> robot;
  Send send;
  uint32_t status = PLAYER_STATUS_TYPE::NORMAL_PLAYER;
  bool hasStarted = false;
  std::set<uint32_t> toldAbout;  // whose dynamic information the player has; empty while it loads
  bool isListening() const { return send && !toldAbout.empty(); }

  // Commands that came ahead of their frames, and the one of this frame.
  std::map<int32_t, UserCmd> commands;
  UserCmd command;
  // What missed its frame and counts in the next: the latest sticks, and all buttons.
  std::optional<UserCmd> overdue;
  // Up to this frame the tank stands where the server put it; `never` until the client acknowledges.
  int32_t heldUntil = 0;
  int32_t lag = 0;        // how far the player's view of the others is behind
  int64_t roundTrip = 0;  // milliseconds
  // Its clock is to run so many frames ahead of the battle's, and by so many the latest command missed its frame.
  int32_t lead = 0;
  int32_t missed = 0;
  double adoptedRoom = 2;  // units by which the client's own reckoning may still move the tank

  // Where the tank was, for shots at what the shooter saw.
  struct Place {
    glm::dvec2 position{0, 0};
    double angle = 0;
  };
  std::array<Place, 64> past{};

  FighterResult result;
  std::optional<SpawnPoint> place;  // where it first appears; none: where there is room
  bool staysWreck = false;
  bool comesNear = false;  // appears not far from its enemy, and not before its gun
  int32_t diedAt = 0;
  bool isDismissed = false;
  uint32_t killedBy = 0;  // for revenge
  int streak = 0;
  std::map<uint32_t, int32_t> damagedBy;  // attacker and frame, for assists

  // The active technologies, in the order of their buttons.
  struct Skill {
    CarriedTech tech;
    int32_t readyAt = 0;
  };
  std::vector<Skill> skills;
  // A SPECIAL_EFFECT_TYPE that shows on the tank for a while, and heals or hurts it in doses.
  struct Mark {
    int effect = 0;
    int32_t until = 0;
    uint32_t by = 0;
    uint32_t dose = 0;
  };
  std::vector<Mark> marks;

  // What the players were told of the robot's mind.
  struct Mind {
    uint32_t state = 0;
    uint32_t target = 0;
    std::vector<glm::dvec2> path;
  };
  Mind toldMind;

  void onEffectEnd(int type) override;
};

}  // namespace karvo
