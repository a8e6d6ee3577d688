/*
 * Turns touches and wheel steps into calls on a shared camera controller: one moving finger turns
 * the camera, two change its distance, and a drag can end in a fling. Touches pass through onTouch
 * to setPressed, which marks where a press begins and ends. setCameraPosition instead sends the
 * camera to one of five stored places, whose points come from setLookAt. Without a camera the
 * handlers do nothing.
 */
#include "world/showroom/ExhibitionCasement.h"

#include <cmath>
#include <numbers>

#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/events/UITouch.h"

namespace karvo {

ExhibitionCasement::ExhibitionCasement(std::shared_ptr<ExhibitionCameraController> camera)
    : camera_(std::move(camera)),
      upgrades_{{
          {std::numbers::pi, 1.4, 11, {5, 0, 0}},  // track
          {4.92, 1.39, 14, {10, 0, 0}},            // engine
          {3.7, 1.16, 8, {0, 3, 0}},               // turret
          {2.54, 1.48, 8, {0, 0, 0}},              // gun barrel
          {3.29, 1.37, 11, {0, 0, 0}},             // armour
      }} {
  setName("ExhibitionCasement");
  layer = UIViewManager::LOWEST_LAYER;
  fill();
  addEventListener(UIEventType::TOUCH, this, &ExhibitionCasement::onTouch);
  addEventListener(UIEventType::MOUSE_WHEEL, this, &ExhibitionCasement::onWheel);
}

// With a design size of 1000 by 600 the view begins 75 below the top and is 525 high.
void ExhibitionCasement::fill() {
  const auto* window = UIWindow::instance();
  const Point2D design = window ? window->defaultScreenResolution() : Point2D(0, 0);
  setScreenAdaptRatio({1, 1});
  setAlignPointPosition({0, TOP_UI_HEIGHT});
  initRect({0, TOP_UI_HEIGHT, design.x, design.y - TOP_UI_HEIGHT});
}

void ExhibitionCasement::resized(double width, double height) {
  UIView::resized(width, height);
  fill();
}

void ExhibitionCasement::dispose() {
  camera_ = nullptr;
  removeEventListeners();
  UIView::dispose();
}

// Acts on changes alone, so the fling is stopped once as a press begins and worked out once as it
// ends.
void ExhibitionCasement::setPressed(bool pressed) {
  if (isPressed_ == pressed) return;
  isPressed_ = pressed;
  if (!camera_) return;
  camera_->isEffective = pressed;
  if (pressed) {
    camera_->yawVel = 0;
    camera_->resetAutoroatationLeftSec();
    return;
  }
  // A last step of 0.02 radians becomes a fling of 0.1 radians a second. Clearing yawMove keeps a
  // later tap from flinging again.
  if (std::abs(camera_->yawMove) > 0.01) camera_->yawVel = camera_->yawMove * 5;
  camera_->yawMove = 0;
}

void ExhibitionCasement::onTouch(UITouchEvent& event) {
  if (!camera_) return;
  std::vector<UITouch*> moved, still;
  bool isDown = false, hasEnded = false;
  for (auto* touch : event.getTouches(this)) {
    if (touch->phase == UITouchPhase::MOVED) moved.push_back(touch);
    if (touch->phase == UITouchPhase::STATIONARY) still.push_back(touch);
    isDown |= touch->phase == UITouchPhase::BEGAN;
    hasEnded |= touch->phase == UITouchPhase::ENDED;
  }
  // When one of two fingers lifts, the other keeps the press going.
  isDown |= !moved.empty() || !still.empty();
  if (!isDown) {
    // A drag that something else cut off leaves no fling behind.
    if (!hasEnded) camera_->yawMove = 0;
    return setPressed(false);
  }
  setPressed(true);

  if (moved.size() == 1 && still.empty()) {
    if (!camera_->enabled || !camera_->isEffective) return;
    const Point2D way = moved[0]->moveDelta();
    camera_->yawMove = -way.x * camera_->yawStep;
    camera_->setYaw(camera_->yaw() + camera_->yawMove);
    camera_->setPitch(camera_->pitch() - way.y * camera_->pitchStep);
  } else if (!moved.empty() && moved.size() + still.size() == 2) {
    const auto& one = *moved[0];
    const auto& other = still.empty() ? *moved[1] : *still[0];
    const Point2D now = one.pos() - other.pos(), before = one.prevPos() - other.prevPos();
    const double apart = std::hypot(before.x, before.y);
    // Fingers that spread from 100 to 200 apart give a ratio of 2, which halves the distance. A
    // ratio of 0 is skipped, as it would divide by zero.
    const double ratio = apart > 0 ? std::hypot(now.x, now.y) / apart : 0;
    if (ratio > 0) camera_->setDistance(camera_->distance() / ratio);
  }
}

void ExhibitionCasement::onWheel(UIMouseWheelEvent& event) {
  const auto* wheel = event.getMouseWheel(this);
  if (wheel && touchable() && camera_) camera_->mouseWheelHandler(wheel->delta);
}

void ExhibitionCasement::setLookAt(const glm::dvec3& track, const glm::dvec3& engine, const glm::dvec3& turret,
                                   const glm::dvec3& gunBarrel, const glm::dvec3& armor) {
  size_t next = 0;
  // The order has to match upgrades_. Angles and distances stay as constructed.
  for (const auto& point : {track, engine, turret, gunBarrel, armor}) upgrades_[next++].lookAt = point;
}

void ExhibitionCasement::setCameraPosition(std::string_view group, size_t index) {
  if (!camera_) return;
  // Touch and automatic rotation stay as they are here, so the caller has to turn them on again
  // after a visit to a component.
  if (group != UPGRADE || index >= upgrades_.size()) return camera_->setTargetPosition({});
  setTouchable(false);
  camera_->enableAutoRotate = false;
  camera_->setTargetPosition(upgrades_[index]);
}

}  // namespace karvo
