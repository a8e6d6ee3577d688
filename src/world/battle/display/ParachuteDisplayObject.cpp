/*
 * Lowers a parachute's model from 30 units up to the ground while it swings, above a shadow that
 * lies there from the start. Each update() first sinks the model and then puts the swing on it;
 * once it has landed, only the edge icon is still updated. The parachute is held by reference and
 * must outlive this object.
 */
#include "world/battle/display/ParachuteDisplayObject.h"

#include <algorithm>
#include <limits>
#include <numbers>
#include <random>

#include "base/Configuration.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/SceneNode.h"
#include "world/battle/Entities.h"
#include "world/battle/Player.h"

namespace karvo {

ParachuteDisplayObject::ParachuteDisplayObject(Parachute& parachute) : parachute_(parachute) {
  const auto& world = parachute.world();
  const auto x = static_cast<float>(parachute.position.x), y = static_cast<float>(parachute.position.y);
  auto place = std::make_shared<Transform3D>();
  place->setTo(x, PARACHUTE_START_HEIGHT, y);
  model_.follow(world, "parachute", PARACHUTE_RADIUS, std::move(place));

  place = std::make_shared<Transform3D>();
  auto* resources = ResourceController::instance();
  // Keeps the turn and size of the mesh's own transform; only its place is replaced below.
  if (const auto mesh = resources->getMesh("itemShadow")) place->copyFormMatrix3D(mesh->transform());
  place->setTo(x, 0.1f, y);
  shadow_.follow(world, "itemShadow", PARACHUTE_RADIUS, std::move(place));

  if (world.parts().edgeIcon) icon_ = world.parts().edgeIcon(parachute, "ItemBuff.png");
  // No two swing alike.
  const double axis = std::fmod(parachute.id * std::numbers::phi, 1.0) * 2 * std::numbers::pi;
  // Up to 15 degrees off, and without an end of its own: landing resets it.
  swing_.add({.maxOffAngle = std::numbers::pi / 12,
              .shakeRounds = std::numeric_limits<uint32_t>::max(),
              .seperateSteps = static_cast<int>(configuration().CLIENT_FRAME_RATE),
              .axisAng = axis,
              .pendulumStyle = true});
}

void ParachuteDisplayObject::update(double seconds, bool isInView) {
  auto& place = *model_.place;
  if (place.y() > 0) {
    // Held at exactly 0, since the test for landing below compares for equality.
    place.setY(std::max(0.f, place.y() - static_cast<float>(PARACHUTE_VEL * seconds)));
    if (place.y() == 0) swing_.reset();  // landed, it stands upright
    swing_.update(isInView);
    swing_.updateTransform(place);
  }
  const auto* player = parachute_.world().localPlayer();
  if (icon_ && player) icon_->updateIcon(isInView, PARACHUTE_HEIGHT, player->displayPosition());
}

}  // namespace karvo
