/*
 * Computes the scroll position of two axes from touches, wheel steps and calls by program, and
 * reports each step as an event; it moves no content itself. Touch handlers record points, while
 * update() measures the speed, starts drags and follows the finger. onTouchEnd() turns the last
 * speeds into a throw, a Tween that writes the position back through setTweenField(). Throws end
 * in finish(), which returns an overshoot to the range or, once both axes rest, sends
 * SCROLL_COMPLETE. With snapToPages, throws aim at page starts, and pageIndex already names the
 * destination while the tween runs.
 */
#include "ui/widgets/Scroller.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "system/Clock.h"
#include "ui/UIWindow.h"
#include "ui/animation/Tween.h"

namespace karvo {

using Direction = Scroller::Direction;

namespace {

constexpr char throwEase[] = "easeOut";
constexpr double elasticSnapDuration = 0.24;
constexpr double elasticity = 0.33;  // share of an overshoot that the content follows
constexpr double pageThrowDuration = 0.5;
constexpr double wheelDuration = 0.2;
constexpr double flightEnd = 50;  // design units before its target
// The current speed counts most, and older ones less and less.
constexpr double currentVelocityWeight = 2.33;
// Needs at least as many entries as an axis has saved speeds, since onTouchEnd() indexes both with
// one counter.
constexpr double velocityWeights[] = {2, 1.66, 1.33, 1};
// Stands for "no speed": every comparison with it is false, so throwWithPages() picks the nearest
// page and throwFree() goes straight to finish().
constexpr double notANumber = std::numeric_limits<double>::quiet_NaN();

// Null while there is no window; throwOne() then jumps instead of animating.
Juggler* juggler() {
  auto* window = UIWindow::instance();
  return window ? &window->juggler() : nullptr;
}

}  // namespace

Scroller::Scroller() = default;

// Running tweens hold this scroller by a plain pointer, so they must leave the juggler before it
// is gone.
Scroller::~Scroller() { stopScrolling(); }

// A part that is not given keeps its values, but the page counts are replaced by every call. The
// position is set without an event, so the caller must place the content to match.
void Scroller::init(const std::optional<Rectangle>& viewport, const std::optional<Rectangle>& content,
                    int horizontalPageCnt, int verticalPageCnt) {
  auto set = [&](Axis& axis, double Rectangle::*origin, double Rectangle::*length, int pages) {
    if (viewport) {
      axis.position = (*viewport).*origin;
      axis.viewport = (*viewport).*length;
    }
    if (content) {
      axis.min = (*content).*origin;
      axis.setContent((*content).*length);
    }
    axis.pageCnt = pages;
  };
  set(axes_[HORIZONTAL], &Rectangle::x, &Rectangle::width, horizontalPageCnt);
  set(axes_[VERTICAL], &Rectangle::y, &Rectangle::height, verticalPageCnt);
}

void Scroller::screenAdapt(double horizontalRatio, double verticalRatio) {
  if (!configuration().isWebBrowser) stopScrolling();
  auto adapt = [](Axis& axis, double ratio) {
    // Lengths are in pixels, so they grow by new over old ratio: a position of 200 at ratio 1
    // becomes 300 at 1.5.
    const double factor = ratio / axis.ratio;
    for (double* length : {&axis.position, &axis.viewport, &axis.min, &axis.max}) *length *= factor;
    axis.ratio = ratio;
  };
  adapt(axes_[HORIZONTAL], horizontalRatio);
  adapt(axes_[VERTICAL], verticalRatio);
  // A page that was turning goes on.
  const auto isBetweenPages = [](const Axis& axis) {
    return !ZQUtility::isNumberEqual(axis.position, axis.pagePos(), 1);
  };
  // pageIndex was set when the throw began, so this leads to the same page as before.
  if (snapToPages && !isPressed_ && std::ranges::any_of(axes_, isBetweenPages)) {
    throwToPage(axes_[HORIZONTAL].pageIndex, axes_[VERTICAL].pageIndex, pageThrowDuration);
  }
}

// ---- Input

void Scroller::onTouchBegan(Point2D point) {
  previousTouchTime_ = clockMilliseconds();
  isPressed_ = true;
  for (Axis& axis : axes_) {
    // Whoever stops a list in its flight taps no row; near its end they can aim already.
    const bool isCaught =
        !snapToPages && axis.autoScroll && std::abs(axis.target - axis.position) > flightEnd * axis.ratio;
    axis.dragHappened = axis.happened = isCaught;
    axis.startTouch = axis.currentTouch = axis.previousTouch = &axis == &axes_[HORIZONTAL] ? point.x : point.y;
    axis.startPosition = axis.position;
  }
  // Comes after the loop, because isCaught still needs the autoScroll that this clears.
  stopScrolling();
}

// Records the finger without moving anything; the content follows in update(), or in onTouchEnd()
// if that comes first.
void Scroller::onTouchMoved(Point2D point) {
  if (!isPressed_) return;
  axes_[HORIZONTAL].currentTouch = point.x;
  axes_[VERTICAL].currentTouch = point.y;
  // At once: the finger may be lifted from a button before the next frame.
  for (Axis& axis : axes_) {
    const double distance = std::abs(axis.currentTouch - axis.startTouch);
    if (distance > MINIMUM_DRAG_DISTANCE * axis.ratio) axis.dragHappened = true;
    if (distance > 1) axis.happened = true;
  }
}

// A drag along an axis that may not be dragged does not count, so buttons in a vertical list
// survive a sideways move.
bool Scroller::isMovedByTouch() const {
  return std::ranges::any_of(axes_, [](const Axis& axis) { return axis.mayDrag() && axis.dragHappened; });
}

void Scroller::update() {
  if (!isPressed_) return;
  const int64_t now = clockMilliseconds();
  // Two updates within one millisecond would divide by zero. Speed is in pixels per millisecond,
  // positive to the right and down: 12 pixels in 16 ms give 0.75.
  if (const int64_t elapsed = now - previousTouchTime_; elapsed > 0) {
    previousTouchTime_ = now;
    for (Axis& axis : axes_) {
      // Shifts the older speeds one place on, dropping the oldest, to free the first slot for the
      // last one.
      std::copy_backward(axis.saved.begin(), axis.saved.end() - 1, axis.saved.end());
      axis.saved[0] = axis.velocity;
      axis.savedCount = std::min(axis.savedCount + 1, axis.saved.size());
      axis.velocity = (axis.currentTouch - axis.previousTouch) / static_cast<double>(elapsed);
      axis.previousTouch = axis.currentTouch;
    }
  }
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    Axis& axis = axes_[direction];
    if (!axis.mayDrag() || axis.isDragging) continue;
    if (std::abs(axis.currentTouch - axis.startTouch) < MINIMUM_DRAG_DISTANCE * axis.ratio) continue;
    // Sent once for a drag on both axes, as the second axis finds the first already dragging.
    if (!other(direction).isDragging) dispatchEventWith(UIEventType::BEGIN_INTERACTION);
    // The drag counts from here, so the content does not jump by the distance needed to start it.
    axis.startTouch = axis.currentTouch;
    axis.startPosition = axis.position;
    axis.isDragging = true;
  }
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (axes_[direction].isDragging && !axes_[direction].autoScroll) follow(direction);
  }
  snap();
}

// What rests between two pages goes to the nearer one.
void Scroller::snap() {
  if (!snapToPages) return;
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    const Axis& axis = axes_[direction];
    if (axis.isStopped() && !ZQUtility::isNumberEqual(axis.position, axis.pagePos(), 1)) {
      throwWithPages(direction, notANumber);
    }
  }
}

// The content under the finger, with the ends of the range in mind.
void Scroller::follow(Direction direction) {
  Axis& axis = axes_[direction];
  const double raw = axis.startPosition + (axis.startTouch - axis.currentTouch) / axis.offsetV;
  const bool isBefore = raw < axis.min;
  const double end = isBefore ? axis.min : axis.max;
  double position = raw;
  if (isBefore || raw > axis.max) {
    const double beyond = raw - end;
    if (axis.looped && axis.range() > 0) {
      // In a looped range from 0 to 500, a raw 530 gives trunc(30 / 500 + 1) = 1 wrap and position
      // 30; a raw -30 gives -1 and 470.
      const double wraps = std::trunc(beyond / axis.range() + (isBefore ? -1 : 1));
      position = (isBefore ? axis.max : axis.min) + std::fmod(beyond, axis.range());
      // Moves the drag's origin by the same jump, so the next raw position lies in the range and
      // does not wrap again.
      axis.startPosition += position - raw;
      if (position != axis.position && wraps != 0) {
        dispatchEventWith(direction == HORIZONTAL ? UIEventType::HORIZONTAL_LOOPED : UIEventType::VERTICAL_LOOPED,
                          false, wraps);
      }
    } else {
      position = hasElasticEdges ? end + beyond * elasticity : end;
    }
  }
  setScrollPosition(direction, position);
}

void Scroller::onTouchEnd() {
  if (!isPressed_) return;
  isPressed_ = false;
  // A quick flick goes most of its way after the last frame, and must still turn the page.
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (axes_[direction].isDragging && !axes_[direction].autoScroll) follow(direction);
  }
  dispatchEventWith(UIEventType::END_INTERACTION);
  // Both axes are judged before any finish(), which may already change a position.
  bool isOutside[2];
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    isOutside[direction] = axes_[direction].inRange(axes_[direction].position) != axes_[direction].position;
  }
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (isOutside[direction]) finish(direction);
  }
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    Axis& axis = axes_[direction];
    if (isOutside[direction] || !axis.isDragging) continue;
    double sum = axis.velocity * currentVelocityWeight, weight = 0;
    for (size_t i = 0; i < axis.savedCount; ++i) {
      sum += axis.saved[i] * velocityWeights[i];
      weight += velocityWeights[i];
    }
    // Used up, so that these speeds cannot enter the next throw.
    axis.savedCount = 0;
    throwAxis(direction, weight > 0 ? sum / weight * THROW_SLOW_FACTOR : notANumber);
  }
  // A tap shorter than a frame may have stopped a throw by program.
  snap();
}

// With pages, a step turns one page and is ignored while a throw on this axis runs.
void Scroller::onWheel(Direction direction, double distance) {
  Axis& axis = axes_[direction];
  if (isPressed_ || axis.policy == ScrollPolicy::OFF || axis.range() <= 0) return;
  if (snapToPages) {
    const int page = std::clamp(axis.pageIndex + (distance > 0 ? 1 : -1), 0, std::max(axis.pageCnt - 1, 0));
    if (axis.autoScroll || page == axis.pageIndex) return;
    if (direction == HORIZONTAL) {
      throwToPage(page, -1);
    } else {
      throwToPage(-1, page);
    }
    return;
  }
  // Further steps add to the way that is left.
  const double from = axis.autoScroll ? axis.target : axis.position;
  const double target = std::clamp(from + distance * axis.ratio, axis.min, axis.max);
  if (target == axis.position && !axis.autoScroll) return;
  throwOne(direction, target, wheelDuration);
  axis.target = target;
}

// ---- Position

void Scroller::setScrollPosition(Direction direction, double position) {
  Axis& axis = axes_[direction];
  if (std::isnan(position)) {
    throw std::invalid_argument(direction == HORIZONTAL ? "horizontalScrollPosition cannot be NaN."
                                                        : "verticalScrollPosition cannot be NaN.");
  }
  if (position == axis.position) return;
  const double step = axis.position - position;
  axis.position = position;
  dispatchEventWith(direction == HORIZONTAL ? UIEventType::HORIZONTAL_SCROLL : UIEventType::VERTICAL_SCROLL, false,
                    step);
}

void Scroller::setToPage(int horizontalIndex, int verticalIndex) {
  const int indexes[] = {horizontalIndex, verticalIndex};
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (indexes[direction] < 0) continue;
    axes_[direction].pageIndex = indexes[direction];
    setScrollPosition(direction, axes_[direction].pagePos());
  }
}

// Neither this nor the next method sends an event; the caller has to move the content itself. The
// next one also leaves a running throw alone.
void Scroller::resetPosition(double x, double y) {
  stopScrolling();
  resetPositionAndRecordScroll(x, y);
}

void Scroller::resetPositionAndRecordScroll(double x, double y) {
  axes_[HORIZONTAL].position = x;
  axes_[VERTICAL].position = y;
}

// Shifts a drag or throw along with the position, so that it goes on from the new place instead of
// pulling back to the old course.
void Scroller::changeScrollPosition(Direction direction, double delta) {
  if (delta == 0) return;
  Axis& axis = axes_[direction];
  setScrollPosition(direction, axis.position + delta);
  axis.startPosition += delta;
  axis.target += delta;
  if (axis.autoScroll) axis.autoScroll->changeAnimate(fieldOf(direction), delta);
}

// The part of a vertical step that stays in range: at 480 of 500, a step of 50 becomes 20. From
// beyond the end the result points back: at 520 it is -20.
double Scroller::getValidDelta(double delta) const {
  const Axis& axis = vertical();
  if (delta > 0) return std::min(delta, axis.max - axis.position);
  if (delta < 0) return std::max(delta, axis.min - axis.position);
  return 0;
}

// ---- Throws

void Scroller::throwAxis(Direction direction, double velocity) {
  if (snapToPages) {
    throwWithPages(direction, velocity);
  } else {
    throwFree(direction, velocity);
  }
}

// The speed is taken to shrink by FRICTION every millisecond until it reaches the slowest. The
// logarithms give distance and time directly, provided that FRICTION lies between 0 and 1.
void Scroller::throwFree(Direction direction, double velocity) {
  const Axis& axis = axes_[direction];
  const double slowest = MINIMUM_VELOCITY * axis.ratio, fastest = MAXIMUM_PIXELS_PER_MS * axis.ratio;
  const double speed = std::abs(velocity);
  // Also without a speed: the finger was lifted before a millisecond had passed.
  if (!(speed > slowest)) return finish(direction);
  double v = speed > fastest ? std::copysign(fastest, velocity) : velocity;
  const double decay = std::log(FRICTION);
  double target = axis.position + (v - slowest) / decay;
  double milliseconds = std::log(slowest / speed) / decay;
  // Past an end the formula no longer holds, so the way is added up millisecond by millisecond,
  // braking harder outside. Without elastic edges it stops at the end; otherwise finish() brings
  // the overshoot back afterwards.
  if (target < axis.min || target > axis.max) {
    target = axis.position;
    milliseconds = 0;
    while (std::abs(v) > slowest) {
      target -= v;
      ++milliseconds;
      const bool isOutside = target < axis.min || target > axis.max;
      if (isOutside && !hasElasticEdges) {
        target = ZQUtility::clamp(target, axis.min, axis.max);
        break;
      }
      v *= isOutside ? FRICTION * EXTRA_FRICTION : FRICTION;
    }
  }
  throwOne(direction, target, milliseconds / 1000);
}

// With pages of 300 and position 340, a fast finger to the left leads to 600, a fast one to the
// right or a slow one to 300. The time follows the distance: 260 of 300 takes about 0.43 seconds.
// Rounding in pageIndex makes 599.9999 count as page 2, where a plain cut would give 1.
void Scroller::throwWithPages(Direction direction, double velocity) {
  const Axis& axis = axes_[direction];
  const double page = axis.viewport, perSecond = velocity * 1000;
  double target = perSecond > MINIMUM_PAGE_VELOCITY    ? ZQUtility::roundDownToNearest(axis.position, page)
                  : perSecond < -MINIMUM_PAGE_VELOCITY ? ZQUtility::roundUpToNearest(axis.position, page)
                                                       : ZQUtility::roundToNearest(axis.position, page);
  target = ZQUtility::clamp(target, axis.min, axis.max);
  const double share = page > 0 ? std::min(page, std::abs(target - axis.position)) / page : 1;
  std::array<double, 2> targets;
  for (Direction one : {HORIZONTAL, VERTICAL}) targets[one] = axes_[one].inRange(axes_[one].position);
  targets[direction] = target;
  // A page's start may lie a hair below a whole number of pages.
  if (page > 0) axes_[direction].pageIndex = static_cast<int>(target / page + 1e-6);
  // Also over no way at all, which ends the drag.
  throwTo(targets[HORIZONTAL], targets[VERTICAL], share * pageThrowDuration);
}

// A negative index keeps that axis where it is, or brings it back into range. Without a duration
// the position is set directly, and no SCROLL_COMPLETE follows from here.
void Scroller::throwToPage(int horizontalIndex, int verticalIndex, double seconds) {
  const int indexes[] = {horizontalIndex, verticalIndex};
  std::array<double, 2> targets;
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    Axis& axis = axes_[direction];
    targets[direction] = axis.inRange(indexes[direction] >= 0 ? axis.viewport * indexes[direction] : axis.position);
    if (indexes[direction] >= 0) axis.pageIndex = indexes[direction];
  }
  if (seconds > 0) return throwTo(targets[HORIZONTAL], targets[VERTICAL], seconds);
  for (Direction direction : {HORIZONTAL, VERTICAL}) setScrollPosition(direction, targets[direction]);
}

void Scroller::throwTo(std::optional<double> horizontal, std::optional<double> vertical, double seconds) {
  if (horizontal) throwOne(HORIZONTAL, *horizontal, seconds);
  if (vertical) throwOne(VERTICAL, *vertical, seconds);
}

// A NaN target is refused before the running throw is touched. If the position already equals the
// target, or there is no juggler, finish() follows at once.
void Scroller::throwOne(Direction direction, double target, double seconds) {
  Axis& axis = axes_[direction];
  if (std::isnan(target)) return;
  stopAutoScroll(axis);
  auto* frames = juggler();
  if (!frames) setScrollPosition(direction, target);
  if (axis.position == target) return finish(direction);
  axis.autoScroll = std::make_shared<Tween>(this, seconds, throwEase);
  axis.target = target;
  axis.autoScroll->animate(fieldOf(direction), target);
  // autoScroll is cleared before finish(), because finish() may start a snap back and clearing
  // afterwards would drop that new tween.
  axis.autoScroll->onComplete = [this, direction] {
    Axis& thrown = axes_[direction];
    thrown.autoScroll = nullptr;
    // The sum of the steps may miss the end by a hair, and then count as outside.
    if (ZQUtility::isNumberEqual(thrown.position, thrown.target)) thrown.position = thrown.target;
    finish(direction);
  };
  frames->add(axis.autoScroll);
}

// The search for the nearest page stops as soon as distances no longer shrink: with pages of 300
// and position 310 they are 310, 10 and 290, so the index is 1. A tie keeps the earlier page, and
// without pages the index stays.
void Scroller::finish(Direction direction) {
  Axis& axis = axes_[direction];
  axis.isDragging = axis.dragHappened = axis.happened = false;
  double nearest = std::numeric_limits<double>::infinity();
  for (int page = 0; page < axis.pageCnt; ++page) {
    const double distance = std::abs(axis.viewport * page - axis.position);
    if (distance >= nearest) break;  // pages ascend
    nearest = distance;
    axis.pageIndex = page;
  }
  const double end = axis.inRange(axis.position);
  if (end != axis.position) {
    throwOne(direction, end, elasticSnapDuration);
  } else if (other(direction).isStopped()) {
    dispatchEventWith(UIEventType::SCROLL_COMPLETE);
  }
}

void Scroller::stopScrolling() {
  for (Axis& axis : axes_) {
    // Who catches it in its flight drags it at once.
    if (axis.autoScroll) {
      stopAutoScroll(axis);
    } else {
      axis.isDragging = false;
    }
    // Old speeds must not feed the throw that follows the next touch.
    axis.velocity = 0;
    axis.savedCount = 0;
  }
}

// Does not call finish(), so what follows the stop is left to the caller.
void Scroller::stopAutoScroll(Axis& axis) {
  if (!axis.autoScroll) return;
  if (auto* frames = juggler()) frames->remove(axis.autoScroll.get());
  axis.autoScroll = nullptr;
}

// ---- Tweens

TweenField Scroller::fieldOf(Direction direction) {
  return direction == HORIZONTAL ? TweenField::horizontalScrollPosition : TweenField::verticalScrollPosition;
}

// Empty for a field that is not one of the two scroll positions.
std::optional<double> Scroller::tweenField(TweenField field) const {
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (field == fieldOf(direction)) return axes_[direction].position;
  }
  return {};
}

// Goes through setScrollPosition(), so a throw sends the same scroll events as a drag.
void Scroller::setTweenField(TweenField field, double value) {
  for (Direction direction : {HORIZONTAL, VERTICAL}) {
    if (field == fieldOf(direction)) setScrollPosition(direction, value);
  }
}

}  // namespace karvo
