/*
 * Runs tweens and delayed calls from one list of slots. An object reports its end with
 * REMOVE_FROM_JUGGLER, to which finish responds by removing it and adding the tween that follows.
 * Removal only empties a slot, so indices stay valid while advanceTime walks the list; the gaps
 * are closed after the walk.
 */
#include "ui/animation/Juggler.h"

#include <algorithm>

namespace karvo {

namespace {

// Counts down and calls once. A delay of 0.5 with frames of 0.2 fires in the third frame.
class DelayedCall : public IAnimatable {
 public:
  DelayedCall(std::function<void()> function, double seconds) : function_(std::move(function)), left_(seconds) {}

  void advanceTime(double seconds) override {
    if (!function_) return;
    left_ -= seconds;
    if (left_ > 0) return;
    // Taken out before the call, so advancing again from within it cannot fire twice.
    auto call = std::exchange(function_, nullptr);
    call();
    dispatchEventWith(UIEventType::REMOVE_FROM_JUGGLER);
  }

 private:
  std::function<void()> function_;
  double left_;
};

}  // namespace

// Null and objects already present are ignored; finish relies on this when no tween follows. The
// listener holds a raw pointer, as a shared one would make the object keep itself alive.
void Juggler::add(std::shared_ptr<IAnimatable> object) {
  if (!object || contains(object.get())) return;
  auto finished =
      object->listen(UIEventType::REMOVE_FROM_JUGGLER, [this, raw = object.get()](UIEvent&) { finish(raw); });
  slots_.push_back({std::move(object), std::move(finished)});
}

bool Juggler::contains(const IAnimatable* object) const {
  return object && std::any_of(slots_.begin(), slots_.end(), [&](auto& slot) { return slot.object.get() == object; });
}

void Juggler::empty(const std::function<bool(IAnimatable&)>& isMeant) {
  // What dies may add others, so it goes when the loop is over. The slots stay: the walk in progress, or the next one,
  // closes the gaps.
  std::vector<Slot> emptied;
  for (auto& slot : slots_) {
    if (slot.object && isMeant(*slot.object)) emptied.push_back(std::exchange(slot, {}));
  }
}

void Juggler::remove(const IAnimatable* object) {
  empty([object](IAnimatable& one) { return &one == object; });
}

// A null target matches the tweens whose target is gone.
void Juggler::removeTweens(const TweenTarget* target) {
  empty([target](IAnimatable& one) {
    auto* tween = dynamic_cast<Tween*>(&one);
    return tween && tween->target() == target;
  });
}

void Juggler::purge() {
  empty([](IAnimatable&) { return true; });
}

Handle Juggler::delayCall(std::function<void()> function, double seconds) {
  if (!function) return {};
  auto call = std::make_shared<DelayedCall>(std::move(function), seconds);
  add(call);
  // Both pointers are weak, so the handle may outlive the call and the juggler.
  return Handle([this, alive = std::weak_ptr<int>(alive_), weak = std::weak_ptr<DelayedCall>(call)] {
    auto pending = weak.lock();
    if (pending && !alive.expired()) remove(pending.get());
  });
}

std::shared_ptr<Tween> Juggler::tween(TweenTarget* target, double seconds,
                                      std::initializer_list<std::pair<TweenField, double>> ends) {
  auto tween = std::make_shared<Tween>(target, seconds);
  for (auto& [field, end] : ends) tween->animate(field, end);
  add(tween);
  return tween;
}

void Juggler::finish(IAnimatable* object) {
  auto* tween = dynamic_cast<Tween*>(object);
  // Read before the removal, which may free the tween. A tween removed early starts no successor.
  auto next = tween && tween->isComplete() ? tween->nextTween : nullptr;
  remove(object);
  add(std::move(next));
}

void Juggler::advanceTime(double seconds) {
  elapsedTime_ += seconds;
  // The count is fixed beforehand, so additions wait for the next frame.
  const size_t count = slots_.size();
  for (size_t i = 0; i < count && i < slots_.size(); ++i) {
    // This copy keeps the object alive even if its own callback removes it.
    auto object = slots_[i].object;
    if (!object) continue;
    auto* tween = dynamic_cast<Tween*>(object.get());
    if (tween && tween->isOrphan()) {
      // Dropped without an event, so neither onComplete nor nextTween follows.
      slots_[i] = {};
    } else {
      object->advanceTime(seconds);
    }
  }
  // What was added during the walk stands behind the rest and waits for the next frame.
  std::erase_if(slots_, [](auto& slot) { return !slot.object; });
}

}  // namespace karvo
