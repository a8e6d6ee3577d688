/*
 * Starts, moves and ends what technologies show on a tank. applyEffect() and unapplyEffect()
 * choose by type; effects that last are kept in members, whose being filled also tells that the
 * effect is on, while a single burst is shown and forgotten. Marks are placed when they appear and
 * again as the tank moves; the shield and the jammed mark depend on the camera too and have place
 * methods of their own. News of the owner goes to the HUD, that of other tanks to their icons.
 * Types without a case are ignored.
 */
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

#include "base/ConstTypes.h"
#include "world/battle/BattleHud.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/Player.h"
#include "world/battle/display/PlayerDisplayObject.h"
#include "world/battle/display/PlayerIconDisplayObject.h"

// What technologies do to a tank.
namespace karvo {

namespace {

constexpr double effectRadius = 10;
constexpr float onGround = 0.1f;
constexpr float outOfSight = -100;  // below the ground
constexpr float markDistance = 4;   // towards the camera
constexpr float markFullSize = 20;  // from the camera

}  // namespace

void PlayerDisplayObject::applyEffect(int type) {
  const auto& sounds = player_.soundObject();
  switch (type) {
    case SPECIAL_EFFECT_TYPE::CRITICAL_STRIKE:
      // Only remembered: the next onHealthChanged() uses it up.
      isStruck_ = true;
      break;
    case SPECIAL_EFFECT_TYPE::HIGH_INJURY_FIRE:
      // The filled handle also stands for the running sound loop, so a repeat starts neither
      // again.
      if (skillFire_) break;
      skillFire_.show(world_, "burning", effectRadius, hull_->matrix4x4());
      player_.soundObject().playSkillFire(true);
      break;
    case SPECIAL_EFFECT_TYPE::BOMBER_PREPARE:
      // Warnings may overlap, so each gets its own entry; unapplyEffect() ends the oldest.
      bomberWarnings_.emplace_back().show(world_, "skill_boom_prepare", 2, hull_->matrix4x4());
      break;
    case SPECIAL_EFFECT_TYPE::BOMBER:
      showOnce(world_, "skill_boom", 2, hull_->matrix4x4());
      break;
    case SPECIAL_EFFECT_TYPE::HUNTER_MARK:
      sounds.playHunterMark();
      if (icon_) icon_->setHunterMarkVisible(true);
      showHunterMark();
      break;
    case SPECIAL_EFFECT_TYPE::REPAIR_PACKAGE:
      sounds.playRepairPackage();
      showRepair(true);
      break;
    case SPECIAL_EFFECT_TYPE::ELECTROMAGNETIC:
      sounds.playElectromagnetic();
      showShield();
      break;
    case SPECIAL_EFFECT_TYPE::RADAR_JAMMING:
      sounds.playRadarJamming();
      jamming_.look.release();  // one before it goes on where it is
      jamming_.show(world_, "radar_jamming", effectRadius, hull_->matrix4x4());
      jamming_.place->setY(onGround);
      break;
    case SPECIAL_EFFECT_TYPE::RADAR_JAMMING_RECEIVER:
      if (player_.isOwner) world_.hud().setMinimapAnimation();
      showJammedMark();
      break;
    default:
      break;
  }
}

void PlayerDisplayObject::unapplyEffect(int type) {
  switch (type) {
    case SPECIAL_EFFECT_TYPE::HIGH_INJURY_FIRE:
      // Asked before the reset, which would lose the knowledge that the loop runs.
      if (skillFire_) player_.soundObject().playSkillFire(false);
      skillFire_.reset();
      break;
    case SPECIAL_EFFECT_TYPE::BOMBER_PREPARE:
      if (!bomberWarnings_.empty()) bomberWarnings_.erase(bomberWarnings_.begin());
      break;
    case SPECIAL_EFFECT_TYPE::HUNTER_MARK:
      if (icon_) icon_->setHunterMarkVisible(false);
      hunterMark_.reset();
      break;
    case SPECIAL_EFFECT_TYPE::REPAIR_PACKAGE:
      showRepair(false);
      break;
    case SPECIAL_EFFECT_TYPE::ELECTROMAGNETIC:
      shield_.reset();
      halo_.reset();
      break;
    case SPECIAL_EFFECT_TYPE::RADAR_JAMMING_RECEIVER:
      // Only showJammedMark() set the enemies' icons dissolving, so without the mark there is
      // nothing to undo.
      if (jammed_ && player_.isOwner) dissolveEnemies(false);
      jammed_.reset();
      break;
    default:
      break;
  }
}

void PlayerDisplayObject::showRepair(bool isRepairing) {
  isRepairing_ = isRepairing;
  if (player_.isOwner) world_.hud().showRepair(isRepairing);
  if (icon_) icon_->showTargetHealth(isRepairing);
}

void PlayerDisplayObject::showHunterMark() {
  if (hunterMark_) return;
  const auto gun = getFireStartPoint();
  hunterMark_.show(world_, "hunter_mark", effectRadius, glm::translate(glm::mat4(1), {gun.x, onGround, gun.y}));
}

// -- a shield, whose round side faces the camera ----------------------------------------------------------

void PlayerDisplayObject::showShield() {
  if (shield_) return;
  shield_.show(world_, "electromagnetic_shield", effectRadius, hull_->matrix4x4());
  halo_.show(world_, "electromagnetic_halo", effectRadius, hull_->matrix4x4());
  // The hull's matrix gave it the hull's direction; this turns it to the camera at once and not
  // only in the next frame.
  placeShield();
}

void PlayerDisplayObject::placeShield() {
  // The scope must pass even when the tank is out of view, or the shield would stay in the owner's
  // sight.
  if (!shield_ || !(player_.inFrustum() || isInScope())) return;
  const auto& camera = player_.cameraController();
  const glm::vec3 way = hull_->translate() - camera.position();
  const glm::vec3& look = camera.targetDirection();
  // The pitch comes from where the camera looks, 45 degrees for a look of (0, -1, 1); the yaw
  // below comes from the line between camera and tank.
  const float pitch = std::atan2(-look.y, std::hypot(look.x, look.z));
  for (auto* mark : {&shield_, &halo_}) {
    mark->place->setTo(hull_->x(), isInScope() ? outOfSight : 0, hull_->z());
    mark->place->setRotate(pitch, std::atan2(way.x, way.z), 0);
  }
}

// -- a jammed radar -------------------------------------------------------------------------------------

void PlayerDisplayObject::showJammedMark() {
  if (jammed_) return;
  jammed_.show(world_, "radar_jamming_receiver", effectRadius, hull_->matrix4x4());
  placeJammedMark();
  if (player_.isOwner) dissolveEnemies(true);
}

// Before the tank, and small where the camera is near.
void PlayerDisplayObject::placeJammedMark() {
  if (!jammed_ || !player_.inFrustum()) return;
  const auto gun = getFireStartPoint();
  glm::vec3 place(gun.x, gunHeight() - 1, gun.y);
  const glm::vec3 way = player_.cameraController().position() - place;
  const float distance = glm::length(way);
  // At distance 0 there is no direction to move in, and the division would give no usable number.
  if (distance > 0) place += way * (markDistance / distance);
  // Half size at 10 units, full from 20 on, and never quite 0.
  const float size = std::clamp(distance / markFullSize, 0.01f, 1.f);
  jammed_.place->setTo(place.x, place.y, place.z);
  // Drops the turn taken over from the hull when it was shown.
  jammed_.place->setRotate(0, 0, 0);
  jammed_.place->setScale(size, size, size);
}

void PlayerDisplayObject::dissolveEnemies(bool isDissolving) const {
  for (const auto& other : world_.players()) {
    if (!GameplayWorld::isSameTeam(player_, *other)) other->displayObject().dissolveIcon(isDissolving);
  }
}

// Who shoots or comes back is seen for a moment all the same.
void PlayerDisplayObject::revealWhileJammed() {
  const auto* own = world_.localPlayer();
  if (player_.isOwner || !own || GameplayWorld::isSameTeam(player_, *own)) return;
  // Starting over brings the icon back before it fades again, see dissolveIcon().
  if (own->displayObject().specEff_radar_jamming_receiver()) dissolveIcon(true);
}

}  // namespace karvo
