/*
 * Turns the aim reported by the battle into a ring size, a tilt and a goal for the cursor.
 * setFrontSight and resetFrontSight store the goals, and updateFireCursor moves the cursor and its
 * tilt towards them by one step a call, whatever time has passed. In the scope the cursor is held
 * in the centre and the gliding stops. point_ doubles as the store of the goal, so it is placed
 * even while hidden.
 */
#include "screens/hud/FrontSight.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/ZQUtility.h"
#include "engine/graphics/Sprite2D.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"

namespace karvo {

namespace {

constexpr double centerHit = 2;                         // the hit addition of a shell into the middle
constexpr double leastAddition = 0.5, addition = 1;     // of all others: from the edge to near the middle
constexpr double mostTilt = 15, tiltStep = 0.5;         // degrees
constexpr double followShare = 0.3, returnShare = 0.1;  // of the way that is left
constexpr double leastStep = 0.00001;
constexpr double ringSize = 60, ringShare = 0.75, ringSeconds = 0.3;
constexpr double restLift = 40;  // above the middle of the screen

}  // namespace

FrontSight::FrontSight(const UIView& hud)
    : hud_(hud),
      cursor_(hud.at("firecursor_group")),
      ring_(cursor_.at<UIImage>("aim_samll_outside")),
      cross_(cursor_.at<UIImage>("aim_cross")),
      scopeRing_(hud.at<UIImage>("aim_big_outside")),
      point_(hud.at<UIImage>("opticalsightaimpoint")) {
  cursor_.setAbsCenterPos(restPosition());
}

Point2D FrontSight::center() const { return hud_.absCenterPos(); }
Point2D FrontSight::restPosition() const { return center() - Point2D(0, hud_.getAdaptY(restLift)); }

void FrontSight::setFrontSight(int x, int y, double errorDegree, double hitAddition, double hitSide, bool needUpdate) {
  const Aim aim{x, y, errorDegree, hitSide};
  if (isDisabled_ || (hasAim_ && !needUpdate && aim == aim_)) return;
  aim_ = aim;
  hasAim_ = true;
  const bool isCenter = hitAddition == centerHit;
  // An addition of 0.5 gives offness 1 and the full 15 degrees, and 1.5 gives 0, which stands
  // upright. With 1.0 the share is 0.5, and trunc turns 7.5 into 7 degrees, leaning against the
  // sign of hitSide.
  const double offness = isCenter ? 0 : std::clamp(1 - (hitAddition - leastAddition) / addition, 0.0, 1.0);
  const int side = (hitSide > 0) - (hitSide < 0);
  targetTilt_ = -side * std::trunc(offness * mostTilt);
  drawsFrontSight(errorDegree);

  const Point2D goal = isInScope_ ? center() : Point2D(x, y);
  point_.setVisible(isCenter && isInScope_);
  point_.setAbsCenterPos(goal);
  if (std::exchange(isJumpPending_, false) || isInScope_) cursor_.setAbsCenterPos(goal);
}

void FrontSight::resetFrontSight(double errorDegree) {
  drawsFrontSight(errorDegree);
  point_.setVisible(false);
  hasAim_ = false;
  targetTilt_ = 0;
}

void FrontSight::disvisibleFrontSight() {
  isDisabled_ = true;
  hasAim_ = false;
  point_.setVisible(false);
}

void FrontSight::setScope(bool isOn) {
  isInScope_ = isOn;
  // The rings have another size in and out of the scope. Clearing the stored error makes the next
  // aim with a nonzero error differ from aim_, so it is drawn even if the target stands still.
  aim_.errorDegree = 0;
  scopeRing_.setVisible(isOn);
  showCursor(!isOn);
  if (isOn) return cursor_.setAbsCenterPos(center());
  point_.setVisible(false);
  isJumpPending_ = hasAim_;
  if (!hasAim_) cursor_.setAbsCenterPos(restPosition());
}

void FrontSight::showCursor(bool isShown) { cursor_.setVisible(isShown); }

double FrontSight::getFrontSightSizeByErrorDegree(double errorDegree) const {
  // With 30 for both adapted lengths, an error of 2 gives 60 + 60 = 120 outside the scope and 60 +
  // 150 = 210 in it; drawsFrontSight then scales the rings to 1.5 or 2.625.
  const double least = std::min(hud_.getAdaptX(30), hud_.getAdaptY(30)) + 30;
  return least + (isInScope_ ? 75 * errorDegree : 30 * errorDegree);
}

void FrontSight::drawsFrontSight(double errorDegree) {
  const double size = getFrontSightSizeByErrorDegree(errorDegree);
  auto* window = UIWindow::instance();
  // The window is tested first, so size_ is not taken over while there is nothing to animate the
  // rings with, and a later call tries again.
  if (!window || size == std::exchange(size_, size)) return;
  const double scale = size * ringShare / ringSize;
  for (auto* ring : {&ring_, &scopeRing_}) {
    window->juggler().removeTweens(ring);
    window->juggler().tween(ring, ringSeconds, {{TweenField::scaleX, scale}, {TweenField::scaleY, scale}});
  }
}

void FrontSight::setFireCursorGroupRotation(double degrees) {
  tilt_ = degrees;
  for (auto* image : {&ring_, &cross_}) image->sprite2D()->setRotate(-degrees * ZQUtility::DEGREES_TO_RADIANS);
}

void FrontSight::updateFireCursor() {
  if (isInScope_) return;
  if (tilt_ != targetTilt_) {
    // The clamp lands on the target exactly, which ends the turning; a full 15 degrees takes 30
    // frames.
    setFireCursorGroupRotation(tilt_ + std::clamp(targetTilt_ - tilt_, -tiltStep, tiltStep));
  }
  const Point2D way = hasAim_ ? followShare * (point_.absCenterPos() - cursor_.absCenterPos())
                              : returnShare * (restPosition() - cursor_.absCenterPos());
  if (glm::length(way) > leastStep) cursor_.setAbsCenterPos(cursor_.absCenterPos() + way);
}

}  // namespace karvo
