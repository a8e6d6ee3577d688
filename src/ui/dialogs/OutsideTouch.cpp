/*
 * Counts a delay down in update, then subscribes to the touch event and passes on a touch only if
 * it begins outside the view.
 */
#include "ui/dialogs/OutsideTouch.h"

#include "base/NotifyCenter.h"
#include "ui/UIView.h"
#include "ui/UIViewManager.h"
#include "ui/events/UITouch.h"

namespace karvo {

void OutsideTouch::update(double seconds) {
  if (listening_ || !view_.parent()) return;
  // Time counts only while the view has a parent.
  wait_ -= seconds;
  auto* center = NotifyCenter::instance();
  if (wait_ <= 0 && center) listening_ = center->touchEvent.add(this, &OutsideTouch::onTouch);
}

void OutsideTouch::onTouch(UITouch* touch) {
  auto* manager = UIViewManager::instance();
  if (touch->phase != UITouchPhase::BEGAN || !touch->target || !view_.parent()) return;
  if (view_.contains(touch->target.get()) || (manager && !manager->isEffectiveLayer(view_.layer))) return;
  callback_();
}

}  // namespace karvo
