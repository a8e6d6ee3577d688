/*
 * Works off queued raw touches in passes and sends each change that has a target as an event
 * carrying all current touches. Listeners run in the middle of a pass and may call `clearQueue`;
 * the counter `clears_` then tells the pass to stop, since its records are no longer current. Keys
 * and wheel steps skip the queue.
 */
#include "ui/input/UITouchProcessor.h"

#include <algorithm>

#include "base/NotifyCenter.h"
#include "ui/UIWindow.h"

namespace karvo {

namespace {

std::shared_ptr<UIView> hit(Point2D position) {
  auto* window = UIWindow::instance();
  auto* view = window ? window->hitTest(position) : nullptr;
  return view ? view->shared_from_this() : nullptr;
}

}  // namespace

void UITouchProcessor::enqueue(int touchId, UITouchPhase phase, Point2D position) {
  if (phase != UITouchPhase::HOVER) queue_.push_back({touchId, phase, position});
}

UITouch* UITouchProcessor::getCurrentTouch(int touchId) const {
  for (auto& touch : current_) {
    if (touch->id == touchId) return touch.get();
  }
  return nullptr;
}

void UITouchProcessor::update() {
  while (!queue_.empty()) pass();
}

void UITouchProcessor::pass() {
  for (auto& touch : current_) {
    if (touch->phase == UITouchPhase::BEGAN || touch->phase == UITouchPhase::MOVED) {
      touch->phase = UITouchPhase::STATIONARY;
    }
    // A view taken off the window during a touch is replaced by whatever now lies under the
    // finger.
    if (touch->target && !touch->target->window()) touch->target = hit(touch->pos());
  }

  UITouches changed;
  while (!queue_.empty()) {
    const Raw raw = queue_.front();
    // Down, move and up of one finger need three passes, while the downs of two fingers can share
    // one.
    if (std::any_of(changed.begin(), changed.end(), [&](auto& touch) { return touch->id == raw.id; })) break;
    queue_.pop_front();
    // A finger still down after `clearQueue` comes back here without a target, so its moves and
    // its end are sent to nobody.
    if (!getCurrentTouch(raw.id)) current_.push_back(std::make_shared<UITouch>(raw.id, raw.position, raw.phase));
    auto touch = *std::find_if(current_.begin(), current_.end(), [&](auto& one) { return one->id == raw.id; });
    touch->setPos(raw.position);
    touch->phase = raw.phase;
    if (raw.phase == UITouchPhase::BEGAN) touch->target = hit(raw.position);
    changed.push_back(std::move(touch));
  }

  const uint32_t clears = clears_;
  for (auto& touch : changed) {
    if (!touch->target) continue;
    if (auto* center = NotifyCenter::instance()) center->notifyTouchEvent(touch.get());
    // A listener that opens or closes a dialog ends the pass.
    if (clears_ != clears) return;
    UITouchEvent event(current_);
    touch->target->dispatchEvent(event);
    if (clears_ != clears) return;
  }
  std::erase_if(current_, [](auto& touch) { return touch->phase == UITouchPhase::ENDED; });
}

void UITouchProcessor::clearQueue() {
  ++clears_;
  queue_.clear();
  // Taken out first, so that a listener that calls `clearQueue` again finds no touches to end
  // twice. All get their phase before the first event goes out.
  auto ended = std::exchange(current_, {});
  for (auto& touch : ended) touch->phase = UITouchPhase::DEACTIVED;
  for (auto& touch : ended) {
    if (!touch->target) continue;
    UITouchEvent event(ended);
    touch->target->dispatchEvent(event);
  }
}

void sendKey(int code) {
  auto* window = UIWindow::instance();
  auto* target = window ? window->keyBoardTest() : nullptr;
  if (!target) return;
  // The event holds the target, which so outlives a listener that disposes of it.
  UIKeyBoardEvent event({code, target->shared_from_this()});
  target->dispatchEvent(event);
}

void sendWheel(Point2D position, int delta) {
  auto* window = UIWindow::instance();
  auto* target = window ? window->wheelTest(position) : nullptr;
  if (!target) return;
  UIMouseWheelEvent event({position, delta, target->shared_from_this()});
  target->dispatchEvent(event);
}

}  // namespace karvo
