/*
 * Shows a touch icon at one point, lets it double in size and fade within 0.3 seconds, and
 * disposes of itself. The loading callback holds a shared pointer to the view until the window
 * takes it over as a child.
 */
#include "screens/advisor/ShowTouchAnimation.h"

#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

void ShowTouchAnimation::startLoading() {
  layer = UIViewManager::WAITING_LAYER;
  // Nobody else holds it until then.
  loadResources({{"Touch_Icon", "assets/baseui/icon/Touch_Icon.png"}},
                [self = shared_from_this()] { self->onloadResourcesCompleted(); });
}

void ShowTouchAnimation::onloadResourcesCompleted() {
  auto* window = UIWindow::instance();
  // Either may have gone while the picture was loading.
  if (disposed() || !window) return;
  addResource("Touch_Icon", getBitmapDataResource("Touch_Icon"));
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::TOUCH_ANIMATION));
  setCenterPos(centre_);
  window->addChild(shared_from_this());
  growing_ = window->juggler().tween(&at("touch_icon"), 0.3,
                                     {{TweenField::scaleX, 2}, {TweenField::scaleY, 2}, {TweenField::alpha, 0}});
  growing_->onComplete = [this] { dispose(); };
}

// The tween's callback holds a bare this, so the tween must leave the juggler before the view
// goes. The exchange keeps it alive until remove() returns.
void ShowTouchAnimation::dispose() {
  if (auto* window = UIWindow::instance()) window->juggler().remove(std::exchange(growing_, nullptr).get());
  UIViewContainer2D::dispose();
}

}  // namespace karvo
