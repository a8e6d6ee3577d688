#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ui/animation/TweenTarget.h"
#include "ui/events/UIEventDispatcher.h"

namespace karvo {

// Anything that a juggler can advance. It leaves the juggler by sending REMOVE_FROM_JUGGLER.
class IAnimatable : public UIEventDispatcher {
 public:
  virtual void advanceTime(double seconds) = 0;
};

// Maps a progress from 0 to 1 to an eased one.
using Transition = double (*)(double ratio);

// "linear", "easeIn", "easeOut", "easeInOut", "easeOutIn", and the same four with "Back", "Elastic"
// and "Bounce" behind. Null for any other name.
Transition findTransition(std::string_view name);

// Moves numbers of one target from where they stand at the first running step to given ends.
class Tween : public IAnimatable {
 public:
  // Throws std::invalid_argument for an unknown transition.
  explicit Tween(TweenTarget* target, double seconds, std::string_view transition = "linear");

  // For another run; `onRepeat`, `nextTween` and the name stay.
  Tween& reset(TweenTarget* target, double seconds, std::string_view transition = "linear");

  // Throws std::invalid_argument where the target has no such number.
  Tween& animate(TweenField field, double end);
  // Shifts a running move with its content.
  void changeAnimate(TweenField field, double delta);
  Tween& scaleTo(double factor) { return animate(TweenField::scaleX, factor).animate(TweenField::scaleY, factor); }
  Tween& moveTo(double x, double y) { return animate(TweenField::x, x).animate(TweenField::y, y); }
  Tween& fadeTo(double alpha) { return animate(TweenField::alpha, alpha); }

  void advanceTime(double seconds) override;

  bool isComplete() const { return currentTime_ >= totalTime_ && repeatCount == 1; }
  // True once the target is gone; the juggler then drops the tween.
  bool isOrphan() const { return hadTarget_ && target_.expired(); }
  TweenTarget* target() const;
  double totalTime() const { return totalTime_; }
  double currentTime() const { return currentTime_; }
  double delay() const { return delay_; }
  Tween& setDelay(double seconds);
  const std::string& transition() const { return transitionName_; }
  void setTransition(std::string_view transitionName);
  void setTransitionFunc(std::function<double(double)> curve);

  std::string name;
  std::function<void()> onStart, onUpdate, onRepeat, onComplete;
  bool roundToInt = false;
  bool reverse = false;  // every second cycle runs backwards
  int repeatCount = 1;   // cycles left with the current one; 0 is without end
  double repeatDelay = 0;
  std::shared_ptr<Tween> nextTween;  // starts when this one completes

 private:
  struct Field {
    TweenField field;
    double start;  // not a number until the first running step
    double end;
  };

  std::weak_ptr<TweenTarget*> target_;
  bool hadTarget_ = false;
  std::function<double(double)> curve_;
  std::string transitionName_;
  std::vector<Field> fields_;
  double totalTime_ = 0;
  double currentTime_ = 0;
  double delay_ = 0;
  int cycle_ = -1;
};

}  // namespace karvo
