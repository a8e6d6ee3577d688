/*
 * Keeps the sounds of one player in step with its tank. The update drives the lasting ones: a
 * living tank has its engine, a wreck on the field burns, and a skill's fire can burn besides.
 * Flags remember which of them were started, so that they are stopped once and not on every
 * update. The other methods play single sounds when something happens. Without a sound controller
 * everything here stays silent.
 */
#include "world/battle/PlayerSoundObject.h"

#include <algorithm>
#include <cmath>

#include "engine/sound/SoundController.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

using Sounds = SoundController;

PlayerSoundObject::~PlayerSoundObject() { stopAll(); }

// The player's id makes the name its own, so stopping one tank's engine or fire leaves those of
// the others alone.
std::string PlayerSoundObject::name(const char* key) const {
  return fmt::format("{}{}{}", key, Sounds::SPLIT, player_.id);
}

// False where the listener is out of earshot.
bool PlayerSoundObject::playHere(const std::string& sound, double volume) const {
  auto* sounds = Sounds::instance();
  return !sounds || sounds->playAtPosition(sound, player_.position(), volume, player_.isOwner);
}

void PlayerSoundObject::update() {
  if (player_.world().gameOver()) return;
  if (player_.isAlive()) {
    setBurning(false);
    playEngine();
  } else {
    stopEngine();
    setBurning(!player_.isDissmissed());
  }
  // Wreck and skill share one sound name, so this comes last: if setBurning has just stopped the
  // fire, a skill that still burns asks for it again. The controller exists when stop is reached,
  // because playHere returns true without one.
  if (hasSkillFire_ && !playHere(name(Sounds::BURN_DEF))) Sounds::instance()->stop(name(Sounds::BURN_DEF));
}

// As loud as the drive pulls. The own engine is always there, if silent, and takes nobody's place.
void PlayerSoundObject::playEngine() {
  auto* sounds = Sounds::instance();
  const double full = player_.tank().numbers.lineAccFactor;
  if (!sounds) return;
  // Also keeps the division below from a zero divisor. Braking counts like driving: -3 out of 6
  // gives a level of 0.5.
  if (full <= 0) return stopEngine();
  const double level = std::abs(player_.tank().physical.currLineAcc()) / full;
  const auto engine = name(Sounds::TANK_ENGINE_DEF);
  // Set before playing, as stopEngine does nothing without the flag and could not silence an
  // engine that has gone out of earshot.
  hasEngine_ = true;
  if (player_.isOwner) {
    sounds->resume(engine, level);
  } else if (!sounds->playAtPosition(engine, player_.position(), level)) {
    stopEngine();
  }
}

void PlayerSoundObject::stopEngine() {
  auto* sounds = Sounds::instance();
  // The flag falls even if there is no controller, and a second call ends here. The own engine is
  // only paused, as playEngine resumes it.
  if (!std::exchange(hasEngine_, false) || !sounds) return;
  const auto engine = name(Sounds::TANK_ENGINE_DEF);
  player_.isOwner ? sounds->pause(engine) : sounds->stop(engine);
}

// While it burns, each call asks for the sound again at the tank's position; the stop goes out
// only when the flag falls from true to false.
void PlayerSoundObject::setBurning(bool isBurning) {
  const auto fire = name(Sounds::BURN_DEF);
  if (isBurning) playHere(fire);
  if (std::exchange(isBurning_, isBurning) && !isBurning && Sounds::instance()) Sounds::instance()->stop(fire);
}

void PlayerSoundObject::stopAll() {
  stopEngine();
  setBurning(false);
}

void PlayerSoundObject::fire() const { playHere(Sounds::TANK_FIRE_DEF); }
void PlayerSoundObject::N2O() const { playHere(Sounds::N2O_DEF); }

void PlayerSoundObject::explosion(glm::dvec2 place) const {
  auto* sounds = Sounds::instance();
  if (!sounds) return;
  // The heavy sound is chosen if some player was last marked as hit by this one and shows a
  // critical strike at this moment.
  const auto isStruck = [this](const auto& other) {
    return other->tank().numbers.hittedPlayerId == static_cast<int>(player_.id) &&
           other->displayObject().specEff_critical_strike();
  };
  const bool isHeavy = std::ranges::any_of(player_.world().players(), isStruck);
  sounds->playAtPosition(isHeavy ? Sounds::HIGH_INJURY_EXPLOSION_DEF : Sounds::EXPLOSION_DEF, place, 1,
                         player_.isOwner);
}

void PlayerSoundObject::playSkillFire(bool isOn) {
  // The flag makes update keep the fire going and follow the tank until it is switched off.
  hasSkillFire_ = isOn;
  const auto fire = name(Sounds::BURN_DEF);
  if (isOn) {
    playHere(fire);
  } else if (auto* sounds = Sounds::instance()) {
    sounds->stop(fire);
  }
}
void PlayerSoundObject::playHunterMark() const {
  // Played without a position, so unlike the sounds around it, it does not depend on where the
  // tank is.
  if (auto* sounds = Sounds::instance()) sounds->play(Sounds::HUNTER_MARK_DEF);
}
void PlayerSoundObject::playRepairPackage() const { playHere(name(Sounds::REPAIR_PACKAGE_DEF)); }
void PlayerSoundObject::playElectromagnetic() const { playHere(name(Sounds::ELECTROMAGNETIC_DEF)); }
void PlayerSoundObject::playRadarJamming() const { playHere(name(Sounds::RADAR_JAMMING_DEF)); }

}  // namespace karvo
