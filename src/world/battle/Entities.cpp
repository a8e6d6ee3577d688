/*
 * Gives mines, parachutes and pickups their looks, motion and sounds. The models follow
 * Transform3D objects that the entities keep, so moving a model means changing its transform.
 * Ticks arrive through updateAI, where a parachute that is down hands back the Prop that replaces
 * it under the same id. Frames arrive through updateDisplay, which sinks, spins or turns the
 * models. A touch arrives through action, after which the world removes the entity.
 */
#include "world/battle/Entities.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "base/ConstTypes.h"
#include "engine/scene/Transform3D.h"
#include "engine/sound/SoundController.h"
#include "rules/PropTypes.h"
#include "world/battle/EntityMarks.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

constexpr double pi = std::numbers::pi;
// A full turn takes three seconds, or 120 degrees a second.
constexpr double spinSpeed = 2 * pi / 3;
constexpr double targetHeight = 0.01;

struct PropKind {
  const char* name;  // of its look
  const char* sound = SoundController::GET_ITEM_DEF;
};
// By PROP_TYPE, from 1.
constexpr std::array<PropKind, 10> propKinds{{{"armor"},
                                              {"coolDown"},
                                              {"attack"},
                                              {"itemMine"},
                                              {"movement"},
                                              {"diamond", SoundController::DIAMOND_DEF},
                                              {"fund", SoundController::FUND_DEF},
                                              {"exploit", SoundController::SCORE_DEF},
                                              {"fuel"},
                                              {"rookie_target"}}};

// Types count from 1, so type 1 reads index 0. Type 0 or 11 would make at() throw, which is why
// types go through Prop::nameOf before an entity is made.
const PropKind& kindOf(int type) { return propKinds.at(static_cast<size_t>(type - 1)); }

std::shared_ptr<Transform3D> placeAt(glm::dvec2 place, double height) {
  // The field is flat: its y becomes the scene's z, and the height goes into the scene's y. Place
  // (3, 7) at height 0 ends up at (3, 0, 7).
  auto transform = std::make_shared<Transform3D>();
  transform->setTo(static_cast<float>(place.x), static_cast<float>(height), static_cast<float>(place.y));
  return transform;
}

// What lies hidden in a battle about finding it shows at the edge of the screen.
const char* edgeImage(int battleType, int propType) {
  if (battleType == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE && propType == PROP_TYPE::DIAMOND) return "FK_Diamond.png";
  if (battleType == BATTLE_TYPE::FREE_FAK_FUND_TYPE && propType == PROP_TYPE::FUND) return "FK_Fund.png";
  return nullptr;
}

}  // namespace

// -- mines ----------------------------------------------------------------------------------------------

Mine::Mine(GameplayWorld& world, uint32_t entityId, glm::dvec2 place)
    : AbstractEntity(world, entityId, place),
      // Those that lay there before the player came have sunk already.
      place_(placeAt(place, world.isDynimicInfoRecved() ? 0 : MINE_HIDDEN_HEIGHT)),
      look_(world.show("mine", MINE_RADIUS, place_)) {}

double Mine::height() const { return place_->y(); }

void Mine::updateDisplay(double dt) {
  constexpr auto lowest = static_cast<float>(MINE_HIDDEN_HEIGHT);
  // From 0 down to -0.399 at 0.1995 a second takes two seconds. The maximum keeps a long frame
  // from pushing the mine below its lowest height.
  if (place_->y() > lowest) place_->setY(std::max(lowest, place_->y() + static_cast<float>(MINE_HIDDEN_SPEED * dt)));
}

void Mine::action(bool) {
  look_.reset();
  if (auto* sounds = SoundController::instance()) sounds->playAtPosition(SoundController::EXPLOSION_DEF, position);
  // The blast is shown and heard whoever set it off. Its handle is released because the mine is
  // removed right after this call, while the effect still has to play to its end.
  world_.show("exploding", 10, place_).release();
}

// -- parachutes -----------------------------------------------------------------------------------------

Parachute::Parachute(GameplayWorld& world, uint32_t entityId, int type, glm::dvec2 place, double flySeconds)
    : AbstractEntity(world, entityId, place), type_(type), lifeTime_(flySeconds) {
  // Without a maker the plain mark stands in and draws nothing, so mark_ is never null and
  // updateDisplay needs no check.
  mark_ = world.parts().parachute ? world.parts().parachute(*this) : std::make_unique<ParachuteMark>();
}

// Defined here because the header only declares ParachuteMark, and unique_ptr needs the whole type
// to delete it. The same holds for the marks of Prop.
Parachute::~Parachute() = default;

std::unique_ptr<AbstractEntity> Parachute::updateAI(double dt) {
  lifeTime_ = std::max(0.0, lifeTime_ - dt);
  if (lifeTime_ > 0) return nullptr;
  // With 0.1 seconds left and ticks of 0.04, the third tick gets here. The caller puts the new
  // Prop in this object's place, which destroys the parachute.
  return std::make_unique<Prop>(world_, id, type_, position);
}

void Parachute::updateDisplay(double dt) { mark_->update(dt, world_.isInView(position, PARACHUTE_RADIUS)); }

// -- pickups --------------------------------------------------------------------------------------------

Prop::Prop(GameplayWorld& world, uint32_t entityId, int type, glm::dvec2 place)
    : AbstractEntity(world, entityId, place), type_(type), place_(placeAt(place, PROP_HEIGHT)) {
  if (type == PROP_TYPE::TARGET) {
    // Turned before it is shown, so the sign never appears with a wrong heading. Targets get
    // neither glow nor edge icon.
    faceCamera();
    look_ = world.show(nameOf(type), 10, place_);
    return;
  }
  look_ = world.show(nameOf(type), PROP_DISPLAY_RADIUS, place_);
  // The glow has a transform of its own and so does not spin with the model.
  glow_ = world.show("itemFx", PROP_DISPLAY_RADIUS, placeAt(place, PROP_HEIGHT));
  const char* image = edgeImage(world.battleType(), type);
  if (image && world.parts().edgeIcon) icon_ = world.parts().edgeIcon(*this, image);
}

Prop::~Prop() = default;

const char* Prop::nameOf(int type) {
  return type >= 1 && type <= static_cast<int>(propKinds.size()) ? kindOf(type).name : nullptr;
}

void Prop::faceCamera() {
  const auto& camera = world_.cameraController().position();
  glm::dvec2 way(camera.x - position.x, camera.z - position.y);
  if (const double length = glm::length(way); length > 0) way /= length;
  // The clamp matters because rounding can push the share slightly past 1, where acos gives NaN.
  // With the camera straight above, the way stays zero, the angle is -pi/2 and the sign is not
  // rotated at all.
  const double angle = std::copysign(std::acos(std::clamp(way.x, -1.0, 1.0)), way.y > 0 ? 1 : -1);
  // This wipes the position too, so setTo has to follow.
  place_->identity();
  place_->setRotateY(static_cast<float>(-(angle + pi / 2)));
  place_->setTo(static_cast<float>(position.x), static_cast<float>(targetHeight), static_cast<float>(position.y));
}

std::unique_ptr<AbstractEntity> Prop::updateAI(double) {
  const auto* player = world_.localPlayer();
  if (icon_ && player) icon_->updateIcon(world_.isInView(position, PROP_RADIUS), PROP_HEIGHT, player->position());
  return nullptr;
}

void Prop::updateDisplay(double dt) {
  if (type_ == PROP_TYPE::TARGET) {
    faceCamera();
  } else {
    // Kept below one turn, so the float made from it stays precise through a long battle.
    spin_ = std::fmod(spin_ + spinSpeed * dt, 2 * pi);
    place_->setRotateY(static_cast<float>(spin_));
  }
  if (arrow_) arrow_->updateHeadIcon(dt);
}

void Prop::action(bool isLocalPlayer) {
  auto* sounds = SoundController::instance();
  // Only the local player hears a pickup being taken, and without a position, unlike a mine's
  // blast.
  if (isLocalPlayer && sounds) sounds->play(kindOf(type_).sound);
}

void Prop::showArrow(bool isShown) {
  if (!isShown) {
    // Dropping the arrow removes it. Asking for one that is already there keeps it, so its turning
    // does not start over.
    arrow_ = nullptr;
  } else if (!arrow_ && world_.parts().arrow) {
    arrow_ = world_.parts().arrow(*this);
  }
}

}  // namespace karvo
