#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

#include "ui/animation/Tween.h"

namespace karvo {

// Advances what was added to it, in that order. The window's juggler serves the whole game, once a
// frame, before the view tree updates. Callbacks may add and remove, also what is just advancing.
class Juggler {
 public:
  Juggler() = default;
  ~Juggler() { purge(); }
  Juggler(const Juggler&) = delete;
  Juggler& operator=(const Juggler&) = delete;

  void add(std::shared_ptr<IAnimatable> object);
  bool contains(const IAnimatable* object) const;
  void remove(const IAnimatable* object);
  void removeTweens(const TweenTarget* target);
  void purge();

  // Calls once after the delay; dropping the handle cancels, `release` lets it run on its own.
  [[nodiscard]] Handle delayCall(std::function<void()> function, double seconds);

  // Adds a tween that can still be given its delay, transition and callbacks.
  std::shared_ptr<Tween> tween(TweenTarget* target, double seconds,
                               std::initializer_list<std::pair<TweenField, double>> ends);

  void advanceTime(double seconds);
  double elapsedTime() const { return elapsedTime_; }

 private:
  struct Slot {
    std::shared_ptr<IAnimatable> object;
    Handle finished;
  };
  void finish(IAnimatable* object);
  void empty(const std::function<bool(IAnimatable&)>& isMeant);

  std::vector<Slot> slots_;
  std::shared_ptr<int> alive_ = std::make_shared<int>();
  double elapsedTime_ = 0;
};

}  // namespace karvo
