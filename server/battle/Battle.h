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
#include "rules/Tank.h"
#include "server/battle/Robot.h"
#include "system/Physics.h"
#include "system/Random.h"

namespace karvo {

class Battlefield;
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
  uint32_t rebornPayMoney = 0;
  uint32_t rebornPayFund = 0;
  uint32_t seed = 1;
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
};

struct FighterResult {
  uint32_t id = 0;
  uint32_t role_id = 0;
  std::string nickname;
  uint32_t team = 0;
  int kills = 0;
  int deaths = 0;
  int assists = 0;
  int score = 0;
  int shots = 0;
  int hits = 0;
  int hitsTaken = 0;
  int bestStreak = 0;
  int oneShotKills = 0;
  int damageDealt = 0;
  int damageTaken = 0;
  double distance = 0;  // driven, in units
  int pickedFund = 0;
  int pickedDiamond = 0;
  bool isOffline = false;
};

// Whether the score board of that kind of battle shows `a` above `b`.
bool isRankedAbove(const FighterResult& a, const FighterResult& b, int battleType);

// One battle, from its first frame to its last. It decides; the players' clients only predict.
class Battle {
 public:
  using Send = std::function<void(const XMO_Interface&)>;
  static constexpr double shellSpeed = 500;  // units a second

  // The models may be null; all tanks then have a common size.
  Battle(BattleSetup setup, std::shared_ptr<const Battlefield> field, const TankInfoManager* models);
  ~Battle();

  // Takes a place; the tank enters the field when its player starts. Robots start at once.
  uint32_t addPlayer(const Fighter& fighter);
  uint32_t addRobot(const Fighter& fighter, RobotSkill skill);

  // A player's connection: what it sends, and what it hears. Who lost it may come back.
  void connect(uint32_t id, Send send);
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

  // Charges the price of a rebirth at once; false where the player cannot pay.
  std::function<bool(uint32_t role_id)> payForRebirth;

  // What robots and reports look at.
  const Battlefield& field() const { return *field_; }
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

 private:
  static constexpr int32_t rebirthFrames = 75;

  struct Participant;
  struct Hit;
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

  void nextCommand(Participant& who);
  void judgeMoveState(Participant& who, MoveState claimed);
  void correct(Participant& who);
  void act(Participant& who);
  void fire(Participant& who);
  void layMine(Participant& who);
  void hurt(Participant& victim, uint32_t attacker, uint32_t damage, int32_t arrival, glm::dvec2 impact,
            bool isHeadShot);
  void applyHits();
  uint32_t hpAfterHits(const Participant& who) const;
  void die(Participant& who, const Hit& hit);
  void rewardKill(Participant& killer, Participant& victim, bool isHeadShot);
  void addScore(Participant& who, int score);
  void applyEffect(Participant& who, int type, double value, int frames, int32_t from);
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

  BattleSetup setup_;
  std::shared_ptr<const Battlefield> field_;
  const TankInfoManager* models_;
  Random random_;
  PhysicsWorld world_;
  std::vector<std::unique_ptr<Participant>> participants_;
  std::vector<Tank*> tanks_;  // those on the field, in the order of their ids
  std::vector<Hit> hits_;
  std::vector<Mine> mines_;
  std::vector<Prop> props_;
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
