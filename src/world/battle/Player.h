#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "engine/sound/SoundController.h"
#include "net/UserCmd.h"
#include "net/packet/Battle.h"
#include "rules/Tank.h"
#include "world/battle/PlayerSoundObject.h"
#include "world/battle/PlayerStatisticObject.h"

namespace karvo {

class FollowCamera;
class GameplayWorld;
class Joystick;
class PlayerAIObject;
class PlayerDisplay;
class Transform3D;

// One driver of a battle and the tank. The local player's commands come from a joystick and count at once; those of the
// others are replayed as the server relays them.
class Player : public TankObserver, public SoundListener {
 public:
  // The flag is one of FLAG_TYPE.
  Player(GameplayWorld& world, const XMO_BC_StaticPlayerInfo& info, std::string nickname, uint32_t flag);
  ~Player() override;

  const uint32_t id;
  const uint32_t role_id;  // 0 for a robot
  const std::string nickname;
  const uint32_t rankLevel;
  const std::string countryCode;
  const uint32_t army_id;
  const std::string army_name;
  const uint32_t army_icon;
  const uint32_t team;
  const uint32_t flag;
  const bool isOwner;  // the local player
  const std::vector<XMO_BC_StaticPlayerInfo_techs_tech> techInfo;
  int netRole() const;

  GameplayWorld& world() const { return world_; }
  Tank& tank() { return tank_; }
  const Tank& tank() const { return tank_; }
  const TankInfo& tankInfo() const { return tank_.tankInfo; }
  PlayerPhysicalObject& physicalObject() { return tank_.physical; }
  PlayerTurretObject& turretObject() { return tank_.turret; }
  PlayerNumericalObject& numericalObject() { return tank_.numbers; }
  PlayerStatisticObject& statisticObject() { return statistic_; }
  PlayerSoundObject& soundObject() { return sound_; }
  PlayerDisplay& displayObject() const { return *display_; }
  Joystick* joystick() const { return joystick_.get(); }  // the local player's; null for the others
  FollowCamera& cameraController() const;

  // A player takes part from its first dynamic information on. Off the field the tank neither moves nor shows.
  bool isActive() const { return isActive_; }
  void setActive(bool isActive);
  bool isDissmissed() const { return isDissmissed_; }
  void setDissmissed(bool isDissmissed);
  bool isAlive() const { return tank_.isAlive; }
  void setAlive(bool isAlive);
  uint32_t status() const { return status_; }  // of PLAYER_STATUS_TYPE
  void setStatus(uint32_t status);
  bool isRobotManagedPlayer() const;
  bool scopeMode() const { return tank_.scopeMode; }
  void setScopeMode(bool isOn);

  // The steps of a tick, each for all players that advance before the next begins.
  bool isNeedUpdate() const;
  void savePreMoveState();
  void synchronize();
  void updateJoystick(double dt);
  void updateMoveResult();
  void updateAction();
  void updateAI();
  void updateDisplay(double dt);  // once a frame

  void explosion(const glm::vec3& impact);
  static void payToReborn();
  void born(glm::dvec2 position, double angle, bool isPaid);
  void restoreMoveState(const MoveState& state);
  // As the server names them; what it cannot mean is ignored.
  void applyEffect(uint32_t type, double value, double maxValue, uint32_t left, uint32_t total);
  void changeItem(uint32_t item, uint32_t count, bool isGained);

  // Between the last two ticks, as the picture shows it. Angles are those of the scene: negated.
  glm::dvec2 displayPosition() const;
  double displayAngle() const;
  double turretDisplayAngle() const;  // relative to the hull
  glm::dvec2 getLerpTurretForwardDir() const;
  bool inFrustum() const { return inFrustum_; }
  double radius() const { return tank_.physical.bodyLength() / 2; }
  // How far behind the turret the first wall stands, low ones left aside.
  std::optional<double> detectCameraObstruct() const;
  // Speed lines and dust of a nitro boost.
  void setBoostEffects(bool isOn);

  glm::dvec2 position() const override { return tank_.physical.position(); }
  glm::dvec2 getTurretRightDir() const override { return tank_.getTurretRightDir(); }

  UserCmds pendingUserCmds{"PENDING"};  // recorded and not yet sent
  UserCmds checkUserCmds{"CHECK"};      // relayed and not yet replayed
  // What the server's robots think, where that is shown.
  PlayerAIObject& aiObject();

 private:
  void onHealthChanged(double unclamped, uint32_t defaultHP) override;
  void onCoolDown(double owedSeconds, double fullSeconds, int ammo) override;
  void onEffect(int type, double value, double maxValue, int left, int total) override;
  void onEffectEnd(int type) override;
  void onItem(int itemType, int count, int change) override;
  bool isN2oUnlock() const override;

  void makeJoystick();
  void sampleJoystick(double dt);
  void replayCommand(double dt);
  void takeButtons(UserCmd& command);
  void toggleScope();
  void fire();
  void playFire();
  void updateGauge();

  // An effect that shows while the tank moves.
  struct Trail {
    std::shared_ptr<Transform3D> place;
    Handle effect;
    uint32_t frames = 0;  // since it shows
  };
  void showTrail(Trail& trail);
  void placeTrail(Trail& trail);
  void updateBoostEffects();

  GameplayWorld& world_;
  Tank tank_;
  std::unique_ptr<PlayerDisplay> display_;
  PlayerSoundObject sound_;
  PlayerStatisticObject statistic_;
  std::unique_ptr<Joystick> joystick_;
  std::unique_ptr<PlayerAIObject> ai_;
  std::optional<UserCmd> currUserCmd_;  // of this step, before the joystick's turn of the last one
  std::optional<glm::dvec2> prePos_;    // none: the tank is drawn where it is
  std::optional<double> preAng_;
  bool isActive_ = false;
  bool isDissmissed_ = true;
  bool inFrustum_ = true;
  uint32_t status_ = 0;
  Handle delayedShot_;
  bool hasBoostEffects_ = false;
  Trail speedLines_, dust_;
};

}  // namespace karvo
