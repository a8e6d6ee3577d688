/*
 * Turns touches on the full-screen area into movements of the battle's camera, as long as
 * ENABLE_GAMEPLAY_CASEMENT is set. onTouch sorts the fingers by phase, reports through setPressed
 * whether one is down, and then either adds a drag to the yaw or passes the change in finger
 * distance to zoom. camera_ is a plain pointer that may be null.
 */
#include "screens/hud/GameplayCasement.h"

#include <glm/geometric.hpp>

#include "base/Configuration.h"
#include "ui/UIViewManager.h"
#include "ui/events/UITouch.h"
#include "world/battle/FollowCamera.h"

namespace karvo {

namespace {

constexpr double yawStep = 0.0015;  // radians a design unit
constexpr double resetSecs = 1;     // in which a drag that was let go returns

}  // namespace

GameplayCasement::GameplayCasement(FollowCamera* camera) : camera_(camera) {
  setName("GameplayCasement");
  layer = UIViewManager::LOWEST_LAYER;
  initRectFullScreen();
  addEventListener(UIEventType::TOUCH, this, &GameplayCasement::onTouch);
}

void GameplayCasement::setPressed(bool pressed) {
  if (std::exchange(isPressed_, pressed) == pressed || !camera_) return;
  camera_->isHorizontalLocked = pressed;
  if (pressed) {
    // A drag adds to destYaw, so it starts from the present yaw to keep the view from jumping.
    camera_->destYaw = camera_->yaw();
  } else {
    camera_->yawVel = -camera_->yaw() / resetSecs;
  }
}

void GameplayCasement::onTouch(UITouchEvent& event) {
  if (!configuration().ENABLE_GAMEPLAY_CASEMENT) return;
  std::vector<UITouch*> moved, still;
  bool isDown = false;
  for (auto* touch : event.getTouches(this)) {
    if (touch->phase == UITouchPhase::MOVED) moved.push_back(touch);
    if (touch->phase == UITouchPhase::STATIONARY) still.push_back(touch);
    isDown |= touch->phase == UITouchPhase::BEGAN;
  }
  setPressed(isDown || !moved.empty() || !still.empty());
  if (!camera_ || moved.empty()) return;

  if (moved.size() == 1 && still.empty()) {
    camera_->destYaw -= yawStep * getAntiAdaptX(moved[0]->moveDelta().x);
    camera_->setYaw(camera_->destYaw);
  } else if (moved.size() + still.size() == 2) {
    const auto& one = *moved[0];
    const auto& other = still.empty() ? *moved[1] : *still[0];
    // Each finger that moved tells of both.
    const std::pair now{one.pos(), other.pos()};
    if (std::exchange(pinch_, now) == now) return;
    const double before = glm::distance(one.prevPos(), other.prevPos());
    // Fingers that were 100 apart and are now 150 give a factor of 1.5, which narrows a field of
    // view of 60 to 40. A former distance of 0 is skipped, as it can't be divided by.
    if (before > 0) zoom(glm::distance(now.first, now.second) / before);
  }
}

void GameplayCasement::zoom(double factor) {
  if (camera_ && factor > 0) camera_->setFov(camera_->fov() / factor);
}

}  // namespace karvo
