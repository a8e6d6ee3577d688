#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

namespace karvo {

// The numbers that a tween can move.
enum class TweenField : uint8_t {
  alpha,
  x,
  y,
  width,
  scaleX,
  scaleY,
  alignPointX,
  alignPointY,
  widthPercent,
  value,
  horizontalScrollPosition,
  verticalScrollPosition,
};

std::string_view tweenFieldName(TweenField field);

// What tweens animate: views and scrollers. A target that dies, or stops its tweens, ends them
// without a further call.
class TweenTarget {
 public:
  TweenTarget() = default;
  TweenTarget(const TweenTarget&) = delete;
  TweenTarget& operator=(const TweenTarget&) = delete;
  virtual ~TweenTarget() = default;

  // Nothing where this target has no such number.
  virtual std::optional<double> tweenField(TweenField field) const = 0;
  virtual void setTweenField(TweenField field, double value) = 0;

  void stopTweens() { life_ = nullptr; }

 private:
  friend class Tween;
  std::weak_ptr<TweenTarget*> life() {
    if (!life_) life_ = std::make_shared<TweenTarget*>(this);
    return life_;
  }

  std::shared_ptr<TweenTarget*> life_;
};

}  // namespace karvo
