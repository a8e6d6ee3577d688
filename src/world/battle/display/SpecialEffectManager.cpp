/*
 * Sorts incoming effects into those on a tank, which go to that tank's display object, and those
 * on the map, which are shown here. A bomber's warning has a mark and a sound and stays in a list
 * until a strike or its own end takes it out. A strike shows the blast, shakes the camera, plays
 * its sound and may light up the scene. That flash spans frames: flash starts it, and
 * updateDisplay ends it once the scene's time for it has run out.
 */
#include "world/battle/display/SpecialEffectManager.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

#include "base/ConstTypes.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "engine/sound/SoundController.h"
#include "world/Map.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

// 0.7 times 150 makes 105: a strike at that distance from the local player, or farther off, brings
// no flash.
constexpr double flashDistance = 0.7 * SpecialEffectManager::BOMBER_DISTANCE;
constexpr double flashSeconds = 1;
constexpr double warmSeconds = 0.3;  // more than one frame
constexpr double markRadius = 30;

// The map's y is the world's z; the world's y is the height.
glm::mat4 at(glm::dvec2 point, double height) { return glm::translate(glm::mat4(1), {point.x, height, point.y}); }

}  // namespace

std::string SpecialEffectManager::BomberWarning::sound() const {
  // Carries the point, so that stopWarning can form the same name again and stop what
  // updateDisplay started.
  return fmt::format("{}{}{}{}", SoundController::BOMBER_PREPARE_DEF, SoundController::SPLIT, point.x, point.y);
}

void SpecialEffectManager::applyEffect(uint32_t type, int32_t playerId, glm::dvec2 point) {
  if (playerId != ON_MAP) {
    const auto* player = world_.getPlayer(static_cast<uint32_t>(playerId));
    if (player && player->isActive() && player->isAlive()) {
      player->displayObject().applyEffect(static_cast<int>(type));
    }
    return;
  }
  // One check covers both numbers: a sum with an infinite or undefined part is not finite either.
  if (!std::isfinite(point.x + point.y)) return;
  if (type == SPECIAL_EFFECT_TYPE::BOMBER_PREPARE) {
    auto& warning = warnings_.emplace_back();
    warning.point = point;
    warning.mark.show(world_, "skill_boom_prepare", markRadius, at(point, 0.1));
  } else if (type == SPECIAL_EFFECT_TYPE::BOMBER) {
    strike(point);
  } else if (type == SPECIAL_EFFECT_TYPE::RADAR_JAMMING) {
    showOnce(world_, "radar_jamming", markRadius, at(point, 1));
    if (auto* sounds = SoundController::instance()) sounds->playAtPosition(SoundController::RADAR_JAMMING_DEF, point);
  }
}

// A tank's warning that ends takes one from the map too.
void SpecialEffectManager::unapplyEffect(uint32_t type, int32_t playerId, glm::dvec2 point) {
  if (playerId != ON_MAP) {
    const auto* player = world_.getPlayer(static_cast<uint32_t>(playerId));
    if (!player || !player->isActive()) return;
    player->displayObject().unapplyEffect(static_cast<int>(type));
  }
  if (type == SPECIAL_EFFECT_TYPE::BOMBER_PREPARE) stopWarning(point);
}

// The one at the point or, without one, the oldest.
void SpecialEffectManager::stopWarning(glm::dvec2 point) {
  if (warnings_.empty()) return;
  auto warning = std::ranges::find(warnings_, point, &BomberWarning::point);
  if (warning == warnings_.end()) warning = warnings_.begin();
  // The name is made from the warning, so the sound has to stop before the warning is erased.
  if (auto* sounds = SoundController::instance()) sounds->stop(warning->sound());
  warnings_.erase(warning);
}

void SpecialEffectManager::strike(glm::dvec2 point) {
  showOnce(world_, "skill_boom", markRadius, at(point, 0.1));
  world_.cameraController().setCameraShake(FollowCamera::BOMBER_SHAKE, {point.x, 0, point.y});
  if (auto* sounds = SoundController::instance()) sounds->playAtPosition(SoundController::BOMBER_DEF, point);
  stopWarning(point);
  const auto* own = world_.localPlayer();
  // Falls evenly with distance: 1 at the player's own place, 0.8 at 21 away, and 0 or less from
  // 105 on, where no flash follows.
  const double strength = own ? 1 - glm::distance(own->position(), point) / flashDistance : 0;
  if (strength > 0) flash(strength, flashSeconds);
}

void SpecialEffectManager::flash(double strength, double seconds) {
  auto& scene = *world_.scene();
  scene.setBoomTime(seconds);
  scene.properties().setProperty(Property::boomTime, seconds);
  scene.properties().setProperty(Property::distance, strength);
  isFlashing_ = true;
  changePasses();
}

// During a battle, programs are only chosen anew where this asks for it.
void SpecialEffectManager::changePasses() const {
  if (const auto* map = world_.map(); map && map->displayObject()->effect) map->displayObject()->effect->changePasses();
  TankDisplayObject::EFFECT()->changePasses();
}

void SpecialEffectManager::updateDisplay(double) {
  // One that nobody sees, in the first frame: later the programs are there.
  if (!std::exchange(isWarm_, true)) flash(0, warmSeconds);
  auto* sounds = SoundController::instance();
  for (const auto& warning : warnings_) {
    if (!sounds || world_.gameOver()) break;
    if (!sounds->playAtPosition(warning.sound(), warning.point)) sounds->stop(warning.sound());
  }
  // Once the flash is over, the flag lets only one frame through, so programs are chosen anew once
  // and not in every frame.
  if (!isFlashing_ || world_.scene()->boomTime() > 0) return;
  isFlashing_ = false;
  changePasses();
}

}  // namespace karvo
