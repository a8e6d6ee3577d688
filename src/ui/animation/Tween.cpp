/*
 * Moves numeric fields of a target from their present values to given ends along a named curve.
 * advanceTime turns elapsed time into a ratio, bends it with the curve and writes each field
 * through setTweenField. Time below zero stands for a delay, both before the start and between
 * repeats. The target is held weakly, so a tween never keeps it alive and stops writing once it is
 * gone. At the end REMOVE_FROM_JUGGLER goes out before onComplete runs.
 */
#include "ui/animation/Tween.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>
#include <stdexcept>

namespace karvo {

namespace {

double linear(double r) { return r; }
// Halfway through, easeIn has covered 0.125 of the distance and easeOut 0.875.
double easeIn(double r) { return r * r * r; }
double easeOut(double r) { return (r - 1) * (r - 1) * (r - 1) + 1; }

constexpr double overshoot = 1.70158;
// Dips below 0 first: at 0.5 it gives about -0.088, so a field briefly moves away from its end.
// Setters must bear values outside the range between start and end.
double easeInBack(double r) { return r * r * ((overshoot + 1) * r - overshoot); }
double easeOutBack(double r) { return 1 - easeInBack(1 - r); }

double easeOutElastic(double r) {
  // The formula gives about 1.0005 at 1; returning r makes the tween land exactly on its end.
  if (r <= 0 || r >= 1) return r;
  constexpr double period = 0.3;
  return std::pow(2, -10 * r) * std::sin((r - period / 4) * 2 * std::numbers::pi / period) + 1;
}
double easeInElastic(double r) { return 1 - easeOutElastic(1 - r); }

double easeOutBounce(double r) {
  // Four parabolas, each touching 1 where the next begins.
  constexpr double steep = 7.5625, part = 2.75;
  auto arc = [&](double centre, double height) { return steep * (r - centre) * (r - centre) + height; };
  // steep is part squared, so this arc reaches 1 exactly at 1 / part.
  if (r < 1 / part) return steep * r * r;
  if (r < 2 / part) return arc(1.5 / part, 0.75);
  if (r < 2.5 / part) return arc(2.25 / part, 0.9375);
  return arc(2.625 / part, 0.984375);
}
// The In forms of back, elastic and bounce mirror their Out forms in time and value, or the
// reverse.
double easeInBounce(double r) { return 1 - easeOutBounce(1 - r); }

// Runs First over the first half of the time and distance, Second over the rest. easeInOut gives
// 0.0625 at 0.25 and 0.9375 at 0.75.
template <Transition First, Transition Second>
double halves(double r) {
  return r < 0.5 ? 0.5 * First(r * 2) : 0.5 * Second((r - 0.5) * 2) + 0.5;
}

struct NamedTransition {
  std::string_view name;
  Transition function;
};
constexpr NamedTransition transitions[] = {
    {"linear", linear},
    {"easeIn", easeIn},
    {"easeOut", easeOut},
    {"easeInOut", halves<easeIn, easeOut>},
    {"easeOutIn", halves<easeOut, easeIn>},
    {"easeInBack", easeInBack},
    {"easeOutBack", easeOutBack},
    {"easeInOutBack", halves<easeInBack, easeOutBack>},
    {"easeOutInBack", halves<easeOutBack, easeInBack>},
    {"easeInElastic", easeInElastic},
    {"easeOutElastic", easeOutElastic},
    {"easeInOutElastic", halves<easeInElastic, easeOutElastic>},
    {"easeOutInElastic", halves<easeOutElastic, easeInElastic>},
    {"easeInBounce", easeInBounce},
    {"easeOutBounce", easeOutBounce},
    {"easeInOutBounce", halves<easeInBounce, easeOutBounce>},
    {"easeOutInBounce", halves<easeOutBounce, easeInBounce>},
};

}  // namespace

std::string_view tweenFieldName(TweenField field) {
  // Indexed by the enum's number, so the names must stay in the order of TweenField.
  static constexpr std::string_view names[] = {"alpha",
                                               "x",
                                               "y",
                                               "width",
                                               "scaleX",
                                               "scaleY",
                                               "alignPointX",
                                               "alignPointY",
                                               "widthPercent",
                                               "value",
                                               "horizontalScrollPosition",
                                               "verticalScrollPosition"};
  return names[static_cast<int>(field)];
}

// Exact names only; setTransition turns the null for an unknown one into an exception.
Transition findTransition(std::string_view name) {
  for (auto& transition : transitions) {
    if (transition.name == name) return transition.function;
  }
  return nullptr;
}

Tween::Tween(TweenTarget* target, double seconds, std::string_view transition) { reset(target, seconds, transition); }

Tween& Tween::reset(TweenTarget* target, double seconds, std::string_view transition) {
  // Comes first because it may throw, and then the tween is still as it was.
  setTransition(transition);
  target_ = target ? target->life() : std::weak_ptr<TweenTarget*>();
  hadTarget_ = target;
  currentTime_ = 0;
  // Never zero, since advanceTime divides by it.
  totalTime_ = std::max(0.0001, seconds);
  delay_ = repeatDelay = 0;
  onStart = onUpdate = onComplete = nullptr;
  roundToInt = reverse = false;
  repeatCount = 1;
  // Below 0 means that onStart has not been called yet.
  cycle_ = -1;
  fields_.clear();
  return *this;
}

TweenTarget* Tween::target() const {
  auto life = target_.lock();
  return life ? *life : nullptr;
}

// Without a living target this does nothing; a living one that lacks the field makes it throw.
Tween& Tween::animate(TweenField field, double end) {
  auto* to = target();
  if (!to) return *this;
  if (!to->tweenField(field)) {
    throw std::invalid_argument(fmt::format("Invalid property: {}", tweenFieldName(field)));
  }
  // NaN marks a start not yet known. It is read at the first step after the delay, so what moves
  // the target until then still counts.
  fields_.push_back({field, std::numeric_limits<double>::quiet_NaN(), end});
  return *this;
}

// Shifts a running movement without a jump. A start that is still NaN stays so and is read later;
// only the end moves then.
void Tween::changeAnimate(TweenField field, double delta) {
  for (auto& moved : fields_) {
    if (moved.field != field) continue;
    moved.start += delta;
    moved.end += delta;
    return;
  }
}

Tween& Tween::setDelay(double seconds) {
  // Takes the old delay back before applying the new one: 0.5 and then 0.2 leaves the time at
  // -0.2, not -0.7.
  currentTime_ += delay_ - seconds;
  delay_ = seconds;
  return *this;
}

void Tween::setTransition(std::string_view transitionName) {
  auto curve = findTransition(transitionName);
  if (!curve) throw std::invalid_argument(fmt::format("Invalid transiton: {}", transitionName));
  curve_ = curve;
  transitionName_ = transitionName;
}

void Tween::setTransitionFunc(std::function<double(double)> curve) {
  curve_ = std::move(curve);
  // Not a name in the table, so passing it back to setTransition throws.
  transitionName_ = "custom";
}

void Tween::advanceTime(double seconds) {
  // A loop, not a recursion: one long frame may hold thousands of short cycles.
  while (seconds != 0 && !(repeatCount == 1 && currentTime_ == totalTime_)) {
    const double before = currentTime_;
    const double rest = totalTime_ - before;
    // What goes beyond this cycle feeds the next round. With a duration of 1, three cycles and a
    // step of 2.5, two cycles finish and the third stands at 0.5.
    const double overflow = seconds > rest ? seconds - rest : 0;
    currentTime_ = std::min(totalTime_, before + seconds);
    // Still within the delay: nothing is written and onStart waits.
    if (currentTime_ <= 0) return;

    if (cycle_ < 0) {
      cycle_ = 0;
      // Calls a copy, so the callback may replace onStart or reset the tween while it runs.
      if (auto call = onStart) call();
    }
    const double ratio = currentTime_ / totalTime_;
    // With reverse, every second cycle runs the curve backwards, from the end to the start.
    const double eased = curve_(reverse && cycle_ % 2 == 1 ? 1 - ratio : ratio);
    // Setters may dispose the target or add fields.
    for (size_t i = 0; i < fields_.size(); ++i) {
      auto* to = target();
      if (!to) return;
      auto& moved = fields_[i];
      if (std::isnan(moved.start)) moved.start = to->tweenField(moved.field).value_or(0);
      double value = moved.start + eased * (moved.end - moved.start);
      // Halves go up: 2.5 becomes 3 and -2.5 becomes -2.
      if (roundToInt) value = std::floor(value + 0.5);
      to->setTweenField(moved.field, value);
    }
    if (auto call = onUpdate) call();

    if (before < totalTime_ && currentTime_ >= totalTime_) {
      if (repeatCount != 1) {
        currentTime_ = -repeatDelay;
        ++cycle_;
        // Counts down to the last cycle at 1. A count of 0 is never lowered and repeats without
        // end.
        if (repeatCount > 1) --repeatCount;
        if (auto call = onRepeat) call();
      } else {
        // Copied first, as listeners of the event may change the tween. By the time it runs the
        // juggler has let go, so the callback can add the same tween again.
        auto done = onComplete;
        dispatchEventWith(UIEventType::REMOVE_FROM_JUGGLER);
        if (done) done();
      }
    }
    seconds = overflow;
  }
}

}  // namespace karvo
