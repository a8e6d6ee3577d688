/*
 * Shows a small picture on the HUD for an entity that is out of view. The picture is a HudSprite
 * that builds itself once loaded, and updateIcon() hides, scales and places it from the entity's
 * projected position. The entity is held by reference and so must outlive the icon; without a HUD
 * there is no picture and updates do nothing.
 */
#include "world/battle/display/IconDisplayObject.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/EngineSettings.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/Viewport.h"
#include "ui/display/UIImage.h"
#include "world/battle/BattleHud.h"
#include "world/battle/Entities.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/display/HudSprite.h"

namespace karvo {

namespace {

constexpr double margin = 4;
constexpr double smallest = 0.6;

// The middle of an icon of that size that lies whole on the screen.
double onScreen(double place, double size, double screen) {
  // For a size of 40 on a screen of 1000 the middle stays within 20 and 980. The inner max keeps
  // the upper bound from falling below the lower one on a tiny screen, which std::clamp does not
  // allow.
  return std::clamp(place, size / 2, std::max(size / 2, screen - size / 2));
}

}  // namespace

class IconDisplayObject::Picture : public HudSprite {
 public:
  explicit Picture(std::string file) : file_(std::move(file)) {
    setTouchable(false);
    // Hidden until updateIcon() has found it a place.
    setVisible(false);
  }

 protected:
  void build() override {
    auto image = make<UIImage>();
    image->setName("icon");
    image->setParent(this);
    image->filename = file_;
    image->createSprite2D();
    image->sprite2D()->setLayer(RenderLayer::SPRITE2D_BACKGROUND_LAYER);  // under the buttons in the corners
    image->addToParent(this);
  }

 private:
  std::string file_;
};

IconDisplayObject::IconDisplayObject(const AbstractEntity& entity, std::string imageFile) : entity_(entity) {
  const auto hud = entity.world().hud().view();
  if (!hud) return;
  picture_ = make<Picture>(std::move(imageFile));
  picture_->setName(fmt::format("entity icon{}", entity.id));
  picture_->addToParent(hud.get());
}

IconDisplayObject::~IconDisplayObject() {
  if (picture_ && !picture_->disposed()) picture_->removeFromParent(true);
}

void IconDisplayObject::updateIcon(bool isInView, double itemHeight, glm::dvec2 playerPosition) {
  const auto* viewport = GraphicsController::instance()->viewport();
  if (!picture_ || picture_->disposed() || !viewport) return;
  const auto& place = entity_.position;
  const auto point = entity_.world().getScreenPosition({place.x, itemHeight, place.y});
  // A sum is finite only if all its parts are, so one test covers the three.
  const bool isShown = !isInView && std::isfinite(point.x + point.y + point.z);
  picture_->setVisible(isShown);
  if (!isShown) return;
  const double away = std::min(glm::distance(playerPosition, place), MAX_DISTANCE);
  // Full size at the player, 0.8 at 50 units and 0.6 from 100 on.
  const double scale = 1 - (1 - smallest) * away / MAX_DISTANCE;
  picture_->setScaleX(scale);
  picture_->setScaleY(scale);
  const double width = picture_->width() + margin, height = picture_->height() + margin;
  // What lies behind the player is at the lower edge.
  const bool isAhead = point.z > 0;
  picture_->setAbsCenterPos({std::round(onScreen(isAhead ? point.x : -point.x, width, viewport->width())),
                             std::round(onScreen(isAhead ? point.y : viewport->height(), height, viewport->height()))});
}

}  // namespace karvo
