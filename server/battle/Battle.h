#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "net/UserCmd.h"
#include "rules/BattleRanking.h"
#include "rules/Tank.h"
#include "server/battle/Robot.h"
#include "server/battle/Techs.h"
#include "system/Physics.h"
#include "system/Random.h"

namespace karvo {

class Battleground;
class BattleMissions;
class XMO_Interface;
struct XMO_BC_DynamicGameInfo;
struct XMO_BC_MineInfo;
struct XMO_BC_PropInfo;
struct SpawnPoint;

constexpr uint32_t deathMatchKills = 25;  // of one side, which end a death match

struct BattleSetup {
  uint32_t mapID = 0;
  int type = 0;  // a BATTLE_TYPE
  int32_t totalFrames = 180 * Configuration::FRAMES_PER_SECOND;
  uint32_t deathMatchTarget = 0;
  uint32_t activityID = 0;
  uint32_t fallRate = 100;  // per cent of the usual number of pickups
  uint32_t rebornPayMoney = 0;
  uint32_t rebornPayFund = 0;
  uint32_t seed = 1;
  bool allowsTechs = true;
  uint32_t clanBattle = 0;  // the lobby's number for a battle of two clans
};

// Who takes part, and with what.
struct Fighter {
  uint32_t role_id = 0;  // 0: a robot
  std::string nickname;
  std::string country = "IF";
  uint32_t rankLevel = 1;
  uint32_t army_id = 0;
  std::string army_name;
  uint32_t army_icon = 0;
  uint32_t team = 0;  // 1 or 2; 0 fights alone
  TankInfo tank;
  uint32_t hp = 1000;
  uint32_t damage = 200;
  uint32_t coolDownFrames = 38;
  uint32_t lineFactor = 15000;  // these three in thousandths
  uint32_t bodyFactor = 900;
  uint32_t turretFactor = 1500;
  std::vector<CarriedTech> techs;
};

struct FighterResult : BattleScore {
  uint32_t id = 0;
  uint32_t role_id = 0;
  std::string nickname;
  uint32_t team = 0;
  int assists = 0;
  int shots = 0;
  int hits = 0;
  int hitsTaken = 0;
  int bestStreak = 0;
  int oneShotKills = 0;
  int damageDealt = 0;
  int damageTaken = 0;
  double distance = 0;  // driven, in units
  bool isOffline = false;
};

// One battle, from its first frame to its last. It decides; the players' clients only predict.
class Battle {
 public:
  using Send = std::function<void(const XMO_Interface&)>;
  static constexpr double shellSpeed = 500;  // units a second

  // The models may be null; all tanks then have a common size.
  Battle(BattleSetup setup, std::shared_ptr<const Battleground> field, const TankInfoManager* models);
  ~Battle();

  // Takes a place; the tank enters the field when its player starts. Robots start at once.
  uint32_t addPlayer(const Fighter& fighter);
  uint32_t addRobot(const Fighter& fighter, RobotSkill skill);
  // Makes this a newcomer's first battle, which nobody else may join.
  void teach(uint32_t player, const std::vector<Fighter>& enemies);
  BattleMissions* missions() const { return missions_.get(); }  // null in all others

  // A player's connection: what it sends, and what it hears. Who lost it may come back. `roundTrip`: milliseconds
  // that a message takes there and back.
  void connect(uint32_t id, Send send, int64_t roundTrip = 0);
  void receive(uint32_t id, const XMO_Interface& message);
  void disconnect(uint32_t id);

  // One frame of 66 ms.
  void tick();
  void end();  // before its time, when called from outside
  bool isOver() const { return isOver_; }
  size_t size() const { return participants_.size(); }
  size_t teamSize(uint32_t team) const;
  int winner() const;  // 1 or 2, 0 for a draw
  std::vector<FighterResult> results() const;
  const BattleSetup& setup() const { return setup_; }

  // Whether the player has the price of a rebirth, and charges it at once; false where the player cannot pay.
  std::function<bool(uint32_t role_id)> canPayForRebirth;
  std::function<bool(uint32_t role_id)> payForRebirth;
  // Tells everybody what the robots want and where they go.
  bool showsMinds = false;

  // What robots and reports look at.
  const Battleground& field() const { return *field_; }
  const PhysicsWorld& world() const { return world_; }
  Random& random() { return random_; }
  int32_t frame() const { return frame_; }  // the next to be simulated
  const std::vector<Tank*>& tanks() const { return tanks_; }
  Tank* tank(uint32_t id) const;
  struct Prop {
    uint32_t id = 0;
    int type = 0;  // a PROP_TYPE
    glm::dvec2 position{0, 0};
    int32_t landsAt = 0;
  };
  const std::vector<Prop>& props() const { return props_; }
  // The button of a technology that the tank could use now; 0: none.
  int readySkill(uint32_t id, Tech type) const;
  bool isJammed(uint32_t id) const;
  // A hunter of that tank's side has marked the enemy, who hides from nobody there.
  bool isMarkedFor(const Tank& hunter, uint32_t enemy) const;

 private:
  friend class BattleMissions;
  static constexpr int32_t rebirthFrames = 75;
  static constexpr int longStreak = 5;  // of kills, for an arrow over the tank

  struct Participant;
  struct Hit;
  struct Bomb;
  // What is to hurt a tank.
  struct Blow {
    uint32_t attacker = 0;
    double damage = 0;
    int32_t arrival = 0;  // the frame in which it is felt
    glm::dvec2 impact{0, 0};
    bool isShell = false;
    bool isHeadShot = false;
    bool isShock = true;  // shakes the tank
  };
  struct Mine {
    uint32_t id = 0;
    uint32_t owner = 0;
    uint32_t team = 0;
    glm::dvec2 position{0, 0};
    int32_t armedAt = 0;
    uint32_t damage = 0;
  };

  Participant& add(const Fighter& fighter);
  Participant* find(uint32_t id) const;
  void enter(Participant& who);
  void broadcast(const XMO_Interface& message, const Participant* except = nullptr);
  bool isTeamBattle() const;
  bool isTargetMet() const;

  void sendStaticInfo(Participant& to, const Participant& about);
  void sendDynamicInfo(Participant& to);
  XMO_BC_DynamicGameInfo gameInfo() const;
  void start(Participant& who);
  void setStatus(Participant& who, uint32_t status);
  void takeCommands(Participant& who, const XMO_Interface& message);
  void acknowledge(Participant& who, uint32_t frame);
  void answerFrameSync(Participant& who, uint32_t lag);

  void nextCommand(Participant& who);
  void judgeMoveState(Participant& who, MoveState claimed);
  void correct(Participant& who);
  void act(Participant& who);
  void fire(Participant& who);
  void layMine(Participant& who);
  void hurt(Participant& victim, const Blow& blow);
  void applyHits();
  uint32_t hpAfterHits(const Participant& who) const;
  void die(Participant& who, const Hit& hit);
  void rewardKill(Participant& killer, Participant& victim, bool isHeadShot);
  void addScore(Participant& who, int score);
  void applyEffect(Participant& who, int type, double value, int frames, int32_t from, double maxValue = 0);
  void changeItem(Participant& who, int item, int change);
  void announceAction(uint32_t entity, uint32_t player, uint32_t type);
  XMO_BC_MineInfo messageOf(const Mine& mine) const;
  XMO_BC_PropInfo messageOf(const Prop& prop) const;
  void watchMines();
  void updateProps();
  void dropProp();
  void take(Participant& who, const Prop& prop);
  int treasure() const;
  void hideTreasures();
  void loseTreasure(Participant& who);
  void reward(const Participant& who, int type, int value);
  void updateDead();
  void bear(Participant& who, bool isPaid);
  const SpawnPoint& freeSpawnPoint(const Participant& who);
  void relay();

  // Technologies.
  void useSkills(Participant& who, const UserCmd& command, bool mayCast);
  bool cast(Participant& who, size_t index);
  void callBomber(Participant& who, const CarriedTech& tech);
  void jam(Participant& who, const CarriedTech& tech);
  const CarriedTech* trigger(Participant& who, Tech type, int32_t frame);
  double sharpen(Participant& victim, const Blow& blow);
  void leaveMarks(Participant& attacker, Participant& victim);
  void mark(Participant& who, int effect, int32_t frames, uint32_t by = 0, uint32_t dose = 0);
  void updateMarks(Participant& who);
  void clearMarks(Participant& who);
  void dropBombs();

  // What shows over tanks and pickups.
  void showEffect(int effect, const Participant& who, bool isStart, int32_t frame);
  void showArrow(uint32_t type, uint32_t id, bool isShown);
  void updateArrows();
  void sendSigns(Participant& to);
  void updateMinds();

  BattleSetup setup_;
  std::shared_ptr<const Battleground> field_;
  const TankInfoManager* models_;
  Random random_;
  PhysicsWorld world_;
  std::vector<std::unique_ptr<Participant>> participants_;
  std::vector<Tank*> tanks_;  // those on the field, in the order of their ids
  std::vector<Hit> hits_;
  std::vector<Bomb> bombs_;
  std::vector<Mine> mines_;
  std::vector<Prop> props_;
  std::unique_ptr<BattleMissions> missions_;
  int32_t clock_ = 0;  // the running frame
  int32_t frame_ = 0;
  int32_t nextProp_ = 150;
  uint32_t nextPlayerID_ = 101;
  uint32_t nextEntityID_ = 1;
  uint32_t treasureTotal_ = 0;
  uint32_t teamScore_[2] = {0, 0};
  uint32_t teamKills_[2] = {0, 0};
  bool hadFirstKill_ = false;
  bool isOver_ = false;
};

}  // namespace karvo
