/*
 * Lays icons over a tank or a pickup and turns them. createHeadIcon() gives each mark a transform
 * of its own, so the icon can spin while its glow stands still; later updates of the place move
 * only x and z, and the height stays as it was made. A pickup's arrow is placed once, from a
 * transform that is needed only during construction.
 */
#include "world/battle/display/HeadIcon3D.h"

#include <cmath>
#include <numbers>

#include "base/ConstTypes.h"
#include "world/battle/Entities.h"

namespace karvo {

namespace {

constexpr double turn = 2 * std::numbers::pi;
constexpr double spinSpeed = turn / 3;
constexpr double ownScale = 0.65;

}  // namespace

void HeadIcon3D::createHeadIcon(bool isOwner, int mode, Transform3D& above, double height) {
  mode_ = mode;
  if (icon_) return;
  const auto scale = static_cast<float>(isOwner ? ownScale : 1);
  const auto make = [&](EffectHandle& mark, const char* name, double radius) {
    auto place = std::make_shared<Transform3D>();
    place->copyForm(above);
    place->setScale(scale, scale, scale);
    // An owner's icon is smaller and so sits lower: 3 * 0.65 = 1.95 above the given height, where
    // others have 3.
    place->setY(static_cast<float>(HEAD_ICON_HEIGHT * scale + height));
    mark.follow(world_, name, radius, std::move(place));
  };
  if (mode == HEAD_ICON_TYPE::ARROW) return make(icon_, "target_arrow", 10);
  make(icon_, mode == HEAD_ICON_TYPE::DIAMOND ? "diamond" : "fund", 2);
  make(glow_, "iconFx", 2);
}

void HeadIcon3D::removeHeadIcon() {
  icon_.reset();
  glow_.reset();
}

void HeadIcon3D::updateHeadIconTransform(glm::dvec2 place) {
  for (auto* mark : {&icon_, &glow_}) {
    if (!*mark) continue;
    mark->place->setX(static_cast<float>(place.x));
    mark->place->setZ(static_cast<float>(place.y));
  }
}

void HeadIcon3D::updateHeadIcon(double seconds) {
  if (!icon_) return;
  // An arrow takes 12 seconds for a turn, the others 3.
  const double speed = mode_ == HEAD_ICON_TYPE::ARROW ? spinSpeed / 4 : spinSpeed;
  rotateY_ = std::fmod(rotateY_ + speed * seconds, turn);
  icon_.place->setRotateY(static_cast<float>(rotateY_));
}

PropArrow::PropArrow(const Prop& prop) : icon_(prop.world()) {
  Transform3D place;
  place.setTo(static_cast<float>(prop.position.x), 0, static_cast<float>(prop.position.y));
  icon_.createHeadIcon(false, HEAD_ICON_TYPE::ARROW, place, HeadIcon3D::PROP_ARROW_HEIGHT);
}

}  // namespace karvo
