/*
 * Answers whether an event's touches, key or wheel step concern a given view. The queries rest on
 * one test, that the target is the view or lies within it as a container, so a listener on a
 * parent finds what began on a child. The event keeps the returned records alive, so their
 * pointers should not be kept beyond it.
 */
#include "ui/events/UITouch.h"

#include "ui/UIView.h"

namespace karvo {

namespace {

// A touch that hit nothing has a null target and belongs to no view.
bool belongs(const UIView* target, const UIView* view) {
  if (!target || !view) return false;
  return target == view || (view->isContainer() && view->contains(target));
}

}  // namespace

std::string_view phaseName(UITouchPhase phase) {
  static constexpr std::string_view names[] = {"hover", "began", "moved", "stationary", "ended", "deactived"};
  return names[static_cast<int>(phase)];
}

std::vector<UITouch*> UITouchEvent::getTouches(const UIView* view, std::optional<UITouchPhase> phase) const {
  std::vector<UITouch*> found;
  for (auto& touch : touches_) {
    if ((!phase || touch->phase == *phase) && belongs(touch->target.get(), view)) found.push_back(touch.get());
  }
  return found;
}

UITouch* UITouchEvent::getTouch(const UIView* view, std::optional<UITouchPhase> phase) const {
  for (auto& touch : touches_) {
    if ((!phase || touch->phase == *phase) && belongs(touch->target.get(), view)) return touch.get();
  }
  return nullptr;
}

// Only ENDED is left out: a touch in phase DEACTIVED still counts.
bool UITouchEvent::interactsWith(const UIView* view) const {
  for (auto& touch : touches_) {
    if (touch->phase != UITouchPhase::ENDED && belongs(touch->target.get(), view)) return true;
  }
  return false;
}

const UIKeyBoard* UIKeyBoardEvent::getKeyBoard(const UIView* view) const {
  return belongs(key_.target.get(), view) ? &key_ : nullptr;
}

const UIMouseWheel* UIMouseWheelEvent::getMouseWheel(const UIView* view) const {
  return belongs(wheel_.target.get(), view) ? &wheel_ : nullptr;
}

}  // namespace karvo
