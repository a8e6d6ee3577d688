/*
 * Runs taps and presses for the picture buttons. A tap reaches callback() through touchEnded(),
 * which puts the look back, runs the named handler through callHandler() and then plays the sound.
 * The press button turns this round: touchBegan() fires the handler, and touchEnded() merely
 * restores the look. A tap shown without a finger blocks the whole window's touches until the
 * handle in touchAnimation_ is released.
 */
#include "ui/widgets/UIButton.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ZQUtility.h"
#include "engine/graphics/Sprite2D.h"
#include "ui/ApplicationManager.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/events/UITouch.h"

namespace karvo {

// An empty handler name returns before anything is recorded. Otherwise the tap is saved before the
// handler runs, and a name that the widget can't resolve ends in an assertion.
void callHandler(UIView& widget, const std::string& handler) {
  if (handler.empty()) return;
  auto* molecule = widget.getMoleculeView();
  ApplicationManager::saveOperating(molecule ? molecule->name() + molecule->tapContext() : "", widget.name(), handler);
  if (!widget.invokeCallback(handler)) {
    ZQUtility::Assert(false, fmt::format("{} has no handler {}", widget.name(), handler));
  }
}

void playWidgetSound(const std::string& name) {
  auto* manager = UIViewManager::instance();
  if (manager && !name.empty()) manager->playSound(name);
}

UIButton::UIButton() { addEventListener(UIEventType::TOUCH, this, &UIButton::onTouch); }

void UIButton::callback() {
  if (isDisabled()) return;
  setDefault();
  // The handler may dispose this button.
  const std::string sound = enablesound ? soundname : "";
  callHandler(*this, callbackFuncName);
  playWidgetSound(sound);
}

void UIButton::palyTouchAnimation(std::function<void()> callback) {
  auto* window = UIWindow::instance();
  if (!window) return;
  // Must come before setTouchable(false): releasing a handle left from an earlier run makes the
  // window touchable again, which would undo the block.
  touchAnimation_.reset();
  setPressed();
  window->setTouchable(false);
  if (auto& show = UIHooks::instance().showTouchAnimation) {
    show(getAntiAdaptX(absCenterX()), getAntiAdaptY(absCenterY()));
  }
  auto finish = [this, callback = std::move(callback)] {
    // Lifts the block before the callback runs, so the callback finds a window that takes touches.
    touchAnimation_.reset();
    setDefault();
    if (callback) callback();
  };
  // However it ends, the screen takes touches again.
  auto timer = std::make_shared<Handle>(window->juggler().delayCall(std::move(finish), 0.3));
  touchAnimation_ = Handle([timer] {
    timer->reset();
    if (auto* locked = UIWindow::instance()) locked->setTouchable(true);
  });
}

void UIButton::setEffective(bool effective) {
  ButtonOf::setEffective(effective);
  setVisible(effective);
  updateMode();
}

void UIButton::dispose() {
  touchAnimation_.reset();
  ButtonOf::dispose();
}

Rectangle UIButton::dragRect() const {
  const Point2D offset = touchDifferenceRect.value_or(Point2D(0, 0));
  const Rectangle touch = touchRect();
  return growForDrag(*this, {absX() + offset.x, absY() + offset.y, touch.width, touch.height});
}

// ---- Press buttons

UIView* UIPressButton::hitTest(Point2D point) {
  if (!touchable() || isDisabled()) return nullptr;
  if (fixed) return touchRect().contains(point.x, point.y) ? this : nullptr;
  auto* window = UIWindow::instance();
  const Point2D onScreen = parent() ? point + parent()->absPosition() : point;
  // The corner starts at 5/8 of each side: in a window of 960 by 640, touches count from x = 600
  // and y = 400. The point is relative to the parent, hence the shift to screen coordinates above.
  constexpr double corner = 5.0 / 8;
  const bool isInCorner = window && onScreen.x >= window->width() * corner && onScreen.y >= window->height() * corner &&
                          onScreen.x < window->width() && onScreen.y < window->height();
  return isInCorner ? this : nullptr;
}

void UIPressButton::onTouch(UITouchEvent& event) { followTouch(event); }

void UIPressButton::touchBegan(UITouch& touch) {
  if (!fixed) {
    if (auto* normal = child<UIImage>("fire_button_normal")) normal->stopHL();
    for (auto name : {"fire_button_normal", "fire_button_down"}) {
      auto* image = child<UIImage>(name);
      if (image && image->sprite2D()) image->sprite2D()->setAlpha(1);
    }
    setAbsCenterPos(touch.pos());
    // Tells setDefault() that there is a shown state to undo; a fixed button never sets it.
    isShown_ = true;
  }
  setPressed();
  callback();
}

// Unlike the base, leaves the pressed look alone, since the finger is still down, and plays no
// sound.
void UIPressButton::callback() { callHandler(*this, callbackFuncName); }

void UIPressButton::setDefault() {
  UIButton::setDefault();
  // Repeated calls stop here, so the idle animation restarts once per touch and not on each reset.
  if (fixed || !isShown_) return;
  isShown_ = false;
  auto* normal = child<UIImage>("fire_button_normal");
  if (!normal) return;
  if (visible()) {
    normal->restartAnimations();
  } else {
    normal->stopHL();
  }
}

void UIPressButton::setFromXml(const XmlNode& layout) {
  UIButton::setFromXml(layout);
  initExt(position(), layout.number("validrange"));
  setSaveRatio(true);
  fixed = layout.get("fixed") == "true";
}

void UIPressButton::initExt(Point2D origin, double range) {
  origin_ = origin;
  validRange_ = range;
}

void UIPressButton::screenAdapt(double ws, double hs) {
  const double x = getAntiAdaptX(ws), y = getAntiAdaptY(hs);
  // The range grows by the larger factor: with 1.5 and 1.25, a range of 80 becomes 120 and an
  // origin of (100, 40) becomes (150, 50).
  initExt({origin_.x * x, origin_.y * y}, validRange_ * std::max(x, y));
  UIButton::screenAdapt(ws, hs);
}

}  // namespace karvo
