#pragma once

#include <array>
#include <cstdint>

#include "base/ConstTypes.h"

namespace karvo {

class Tank;

// Hit points, firing budget, aim spread, timed effects and carried items of one tank. The server decides
// hits, effects and items; what follows from the driver's own input is reckoned the same way everywhere.
class PlayerNumericalObject {
 public:
  static constexpr double MAX_HIT_ADDITION = 2;
  static constexpr double MIN_HIT_ADDITION = 0.5;
  static constexpr double NORMAL_MAX_ERROR_DEGREE = 2;
  static constexpr double SCOPE_MAX_ERROR_DEGREE = 1;
  static constexpr double MAX_LIMIT = 0.9;
  static constexpr double LEN_LIMIT_FACTOR = 1.5;
  static constexpr double AMPLIFY = 1;
  static constexpr double ERROR_DEGREE_INCREASE = 0.75;
  static constexpr double ERROR_DEGREE_DECREASE = 0.15;
  static constexpr double ERROR_LIMIT_SPEED_SQUARE = 4;
  static constexpr int N2O_EFFECT_LAST_FRAMES = 150;
  static constexpr int N20_STARTUP_FRAMES = 22;
  static constexpr double N20_STARTUP_ACC_FACTOR = 3;
  static constexpr double N20_EFFECT_VALUE = 0.5;
  static constexpr double N20_FADING_RATIO = 0.66;

  explicit PlayerNumericalObject(Tank& tank) : tank_(tank) {}

  uint32_t defaultHP = 0;
  uint32_t defaultFireDamage = 0;
  int defaultFireCoolDownFrames = 1;  // to refill the whole magazine
  double defaultLineAccFactor = 0;
  double defaultAngAccFactor = 0;
  double defaultTurretAccFactor = 0;
  double defaultMaxLinearSpeed() const { return defaultLineAccFactor; }

  double lineAccFactor = 0;
  double turretAccFactor = 0;
  int hittedPlayerId = -1;  // whose shell hit it last
  bool hittedByMe = false;

  uint32_t HP() const { return hp_; }
  void setHP(double value);
  uint32_t fireDamage() const { return fireDamage_; }
  double angAccFactor() const { return angAccFactor_; }
  int fireCoolDownFrames() const { return fireCoolDownFrames_; }
  double fireCoolDownSecs() const { return fireCoolDownFrames_ / 15.0; }
  int fireOverheatingFrames() const { return overheating_; }
  double fireOverheadtingSecs() const { return overheating_ / 15.0; }
  bool isInvincible() const { return isInvincible_; }
  double errorDegree() const { return errorDegree_; }
  int haveMineCnt() const { return mines_; }
  int haveN2OCnt() const { return n2os_; }

  int getFireCoolDownFramesPerFire() const;
  // `tolerance`: frames that a judge grants for what travels on the wire.
  bool canFire(int tolerance = 0) const;
  bool haveMine() const { return mines_ > 0; }
  bool haveN2O() const { return n2os_ > 0; }
  bool haveEffect(int type) const { return leftFrames(type) > 0; }
  int leftFrames(int type) const { return type >= 0 && type < EFFECT_TYPE::MAX_EFFECT_TYPE ? effectTable_[type] : 0; }
  bool isN2OStartup() const;
  double N2OStartupLineAcc() const;

  void fire();
  void hitted(double damage, int playerId, bool shock);
  void applyEffect(int type, double value, double maxValue, int leftFrames, int totalFrames);
  void unapplyEffect(int type);
  void n2o() { applyEffect(EFFECT_TYPE::N2O, N20_EFFECT_VALUE, 0, N2O_EFFECT_LAST_FRAMES, N2O_EFFECT_LAST_FRAMES); }
  void applyItem(int itemType, int count);
  void unapplyItem(int itemType, int count);
  // In every step in which the tank advances: the first while it lives, the second always.
  void update();
  void updateEffect();
  void reset2DefaultValue(bool isPaid = false);

  // What a shell does that passes the turret's pivot at this distance: 0 is a miss.
  static double getHitAddition(double distanceToCenter, double halfLength);

 private:
  double maxErrorDegree() const;
  void setOverheating(double frames);

  Tank& tank_;
  uint32_t hp_ = 0;
  uint32_t fireDamage_ = 0;
  double angAccFactor_ = 0;
  int fireCoolDownFrames_ = 1;
  int mines_ = 0;
  int n2os_ = 0;
  int overheating_ = 0;
  bool isInvincible_ = false;
  double errorDegree_ = 0;
  std::array<int, EFFECT_TYPE::MAX_EFFECT_TYPE> effectTable_{};
};

}  // namespace karvo
