/*
 * Keeps the changing numbers of one tank and tells its observer of changes in health, heat,
 * effects and items. Firing adds heat and widens the aim; update() cools and narrows it step by
 * step, while updateEffect() counts the effects down. Effects are reckoned from the default
 * values, which must therefore be set before the first reset or effect.
 */
#include "rules/PlayerNumericalObject.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Value.h"
#include "base/ZQUtility.h"
#include "rules/Tank.h"

namespace karvo {

namespace {
// At least 1, because the cool-down is divided by it.
int ammoOf(const Tank& tank) { return static_cast<int>(std::clamp<uint32_t>(tank.tankInfo.tankAmmo, 1, 100)); }
}  // namespace

// The observer gets the value as asked for, before it is clamped to 0 and defaultHP. hittedByMe is
// cleared here, so it has to be set after the hit points change.
void PlayerNumericalObject::setHP(double value) {
  hp_ = static_cast<uint32_t>(std::clamp(value, 0.0, static_cast<double>(defaultHP)));
  tank_.observer().onHealthChanged(value, defaultHP);
  hittedByMe = false;
}

int PlayerNumericalObject::getFireCoolDownFramesPerFire() const {
  return ZQUtility::getCeilingDivideValue(fireCoolDownFrames_, ammoOf(tank_));
}

// There must be room for one more shot below the full cool-down. With 45 frames and 3 rounds a
// shot costs 15, so heat of 0, 15 and 30 lets it fire, and 45 makes it wait 15 frames.
bool PlayerNumericalObject::canFire(int tolerance) const {
  return overheating_ <= fireCoolDownFrames_ - getFireCoolDownFramesPerFire() + tolerance;
}

void PlayerNumericalObject::setOverheating(double frames) {
  overheating_ = static_cast<int>(frames);
  tank_.observer().onCoolDown(fireOverheadtingSecs(), fireCoolDownSecs(), ammoOf(tank_));
}

double PlayerNumericalObject::maxErrorDegree() const {
  return tank_.scopeMode ? SCOPE_MAX_ERROR_DEGREE : NORMAL_MAX_ERROR_DEGREE;
}

// Does not ask canFire; that is up to the caller.
void PlayerNumericalObject::fire() {
  setOverheating(overheating_ + getFireCoolDownFramesPerFire());
  errorDegree_ = maxErrorDegree();
}

// The subtraction is done in double, so damage beyond the hit points goes below zero and is
// clamped instead of wrapping round. Invincibility is not looked at here.
void PlayerNumericalObject::hitted(double damage, int playerId, bool shock) {
  setHP(hp_ - damage);
  hittedPlayerId = playerId;
  if (shock) errorDegree_ = maxErrorDegree();
}

// The spread grows from 0 to 2 in three fast steps and needs fourteen slow ones to close again.
// The clamp also cuts it to 1 in the first step after scope mode begins.
void PlayerNumericalObject::update() {
  if (overheating_ > 0) --overheating_;
  const auto velocity = tank_.physical.velocity();
  const bool isFast = velocity.x * velocity.x + velocity.y * velocity.y > ERROR_LIMIT_SPEED_SQUARE;
  errorDegree_ =
      std::clamp(errorDegree_ + (isFast ? ERROR_DEGREE_INCREASE : -ERROR_DEGREE_DECREASE), 0.0, maxErrorDegree());
}

void PlayerNumericalObject::updateEffect() {
  for (int type = 0; type < EFFECT_TYPE::MAX_EFFECT_TYPE; ++type) {
    if (effectTable_[type] <= 0) continue;
    --effectTable_[type];
    // The effects of other tanks end when the server says so.
    if (effectTable_[type] == 0 && tank_.endsEffectsItself) unapplyEffect(type);
  }
}

// Lasting effects start from the defaults and keep the stronger value, so repeating one does not
// pile up. With `left` at 0 they change no value, but the observer is still told. An unknown type
// throws before effectTable_ is touched.
void PlayerNumericalObject::applyEffect(int type, double value, double maxValue, int left, int total) {
  const auto raised = [&](double normal) { return (1 + value) * normal; };
  switch (type) {
    case EFFECT_TYPE::INVINCIBLE:
      if (left != 0) isInvincible_ = true;
      break;
    case EFFECT_TYPE::MEDICAL:
      setHP(hp_ + value * defaultHP);
      break;
    case EFFECT_TYPE::COOLANT:
      // A value of -1 or less would make the divisor zero or negative.
      if (left != 0 && value > -1) {
        const double old = fireCoolDownFrames_;
        fireCoolDownFrames_ =
            std::clamp(static_cast<int>(defaultFireCoolDownFrames / (1 + value)), 1, fireCoolDownFrames_);
        // Heat shrinks with the cool-down, so the share of the magazine stays the same: from 60
        // frames to 30, heat of 40 becomes 20. unapplyEffect scales it back.
        setOverheating(std::min<double>(overheating_, fireCoolDownFrames_ / old * overheating_));
      }
      break;
    case EFFECT_TYPE::DAMAGE:
      if (left != 0) fireDamage_ = std::max(fireDamage_, toUint32(raised(defaultFireDamage)));
      break;
    case EFFECT_TYPE::N2O:
      if (left != 0) lineAccFactor = std::max(lineAccFactor, raised(defaultLineAccFactor));
      break;
    case EFFECT_TYPE::ADD_HP:
      setHP(hp_ + value);
      break;
    default:
      throw std::invalid_argument(fmt::format("Type: {} is Unknown Effect Type.", type));
  }
  tank_.observer().onEffect(type, value, maxValue, left, total);
  effectTable_[type] = left;
}

// Puts back the defaults, whatever the effect had raised. Healing has nothing to take back, so
// only its counter is cleared and the observer told.
void PlayerNumericalObject::unapplyEffect(int type) {
  if (type < 0 || type >= EFFECT_TYPE::MAX_EFFECT_TYPE) return;
  effectTable_[type] = 0;
  switch (type) {
    case EFFECT_TYPE::INVINCIBLE:
      isInvincible_ = false;
      break;
    case EFFECT_TYPE::COOLANT: {
      const double old = fireCoolDownFrames_;
      fireCoolDownFrames_ = std::max(defaultFireCoolDownFrames, 1);
      setOverheating(std::max<double>(overheating_, fireCoolDownFrames_ / old * overheating_));
      break;
    }
    case EFFECT_TYPE::DAMAGE:
      fireDamage_ = defaultFireDamage;
      break;
    case EFFECT_TYPE::N2O:
      lineAccFactor = defaultLineAccFactor;
      break;
    default:
      break;
  }
  tank_.observer().onEffectEnd(type);
}

// True while the counter is above 128, which is the first 22 of the 150 frames.
bool PlayerNumericalObject::isN2OStartup() const {
  return effectTable_[EFFECT_TYPE::N2O] > N2O_EFFECT_LAST_FRAMES - N20_STARTUP_FRAMES;
}

// Holds only during the startup; later the ratio would be negative. The push is three times the
// default until the ratio falls below 0.66, then fades evenly: with 139 frames left it is 11 / 22
// = 0.5, and the push about 2.27 times the default.
double PlayerNumericalObject::N2OStartupLineAcc() const {
  const double ratio =
      (effectTable_[EFFECT_TYPE::N2O] - (N2O_EFFECT_LAST_FRAMES - N20_STARTUP_FRAMES)) / double{N20_STARTUP_FRAMES};
  return N20_STARTUP_ACC_FACTOR * defaultLineAccFactor * (ratio >= N20_FADING_RATIO ? 1 : ratio / N20_FADING_RATIO);
}

void PlayerNumericalObject::applyItem(int itemType, int count) {
  if (count <= 0) return;
  if (itemType != ITEM_TYPE::MINE && itemType != ITEM_TYPE::N2O) throw std::invalid_argument("Unknown Item Type.");
  int& have = itemType == ITEM_TYPE::MINE ? mines_ : n2os_;
  // A locked N2O is not added, yet the observer hears of it with a count of 0.
  const bool isUnlocked = itemType == ITEM_TYPE::MINE || tank_.observer().isN2oUnlock();
  if (isUnlocked) have += count;
  tank_.observer().onItem(itemType, have, isUnlocked ? count : 0);
}

void PlayerNumericalObject::unapplyItem(int itemType, int count) {
  if (count <= 0) return;
  if (itemType != ITEM_TYPE::MINE && itemType != ITEM_TYPE::N2O) throw std::invalid_argument("Unknown Item Type.");
  int& have = itemType == ITEM_TYPE::MINE ? mines_ : n2os_;
  have -= count;
  tank_.observer().onItem(itemType, have, -count);
}

// A paid reset keeps the raised values and the running effects, but not invincibility. Carried
// items stay in both cases.
void PlayerNumericalObject::reset2DefaultValue(bool isPaid) {
  setHP(defaultHP);
  angAccFactor_ = defaultAngAccFactor;
  turretAccFactor = defaultTurretAccFactor;
  if (!isPaid) {
    fireDamage_ = defaultFireDamage;
    fireCoolDownFrames_ = std::max(defaultFireCoolDownFrames, 1);
    lineAccFactor = defaultLineAccFactor;
    for (int type = 0; type < EFFECT_TYPE::MAX_EFFECT_TYPE; ++type) {
      if (effectTable_[type] != 0) unapplyEffect(type);
    }
  }
  isInvincible_ = false;
  // Comes after the effects are ended, since ending a coolant sets the heat too.
  overheating_ = 0;
  errorDegree_ = 0;
}

// For a half length of 10, a distance over 15 misses, 10 to 15 gives 0.5, 5 gives about 1.06, and
// less than 1 gives the full 2. The negated comparison also turns a distance that is not a number
// into a miss.
double PlayerNumericalObject::getHitAddition(double distanceToCenter, double halfLength) {
  if (!(distanceToCenter <= LEN_LIMIT_FACTOR * halfLength) || halfLength <= 0) return 0;
  const double ratio = (halfLength - std::min(distanceToCenter, halfLength)) / halfLength;
  return ratio > MAX_LIMIT ? MAX_HIT_ADDITION : ratio / MAX_LIMIT * AMPLIFY + MIN_HIT_ADDITION;
}

}  // namespace karvo
