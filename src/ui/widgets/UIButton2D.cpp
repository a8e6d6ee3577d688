/*
 * Handles taps for the display-list button, which listens for touches only between addToParent()
 * and removeFromParent().
 */
#include "ui/widgets/UIButton2D.h"

#include "base/ZQUtility.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

using ZQUtility::ReleaseAssert;

void UIButton2D::addToParent(UIView* parent) {
  ButtonOf::addToParent(parent);
  addEventListener(UIEventType::TOUCH, this, &UIButton2D::onTouch);
}

void UIButton2D::removeFromParent(bool needDispose) {
  removeEventListener(UIEventType::TOUCH, this, &UIButton2D::onTouch);
  ButtonOf::removeFromParent(needDispose);
}

void UIButton2D::touchEnded() {
  // Comes before the disabled check, so the look is restored even when the click is ignored.
  setDefault();
  onButtonClicked();
}

void UIButton2D::onButtonClicked() {
  if (isDisabled()) return;
  // Played ahead of the handler, so nothing of the sound's settings is needed once the handler has
  // run.
  if (enablesound) playWidgetSound(soundname);
  ReleaseAssert(getCallbackSprite(), "[UIButton2D] [onButtonClicked] callbackSprite is null");
  ReleaseAssert(!callbackFuncName.empty(), "[UIButton2D] [onButtonClicked] callbackFuncName is null");
  callHandler(*this, callbackFuncName);
}

}  // namespace karvo
