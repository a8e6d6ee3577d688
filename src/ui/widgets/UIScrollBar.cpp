/*
 * Lets the buttons of a paged row tell a tap from a swipe, and fits the number of buttons shown to
 * the row's width. A button finds its row through its parent each time it needs it, and asks it
 * whether a drag or a page change is under way before it calls its handler. The row in turn hands
 * out its entries as buttons, which relies on asItem accepting no other type.
 */
#include "ui/widgets/UIScrollBar.h"

#include <fmt/format.h>

#include <cmath>

#include "base/ZQUtility.h"
#include "ui/widgets/UISlider.h"

namespace karvo {

UIScrollBar* UIScrollBarButton::scrollBar() const { return dynamic_cast<UIScrollBar*>(parent()); }

UIScrollBarButton* UIScrollBarButton::beside(int places) const {
  auto* bar = scrollBar();
  return bar ? static_cast<UIScrollBarButton*>(bar->beside(*this, places)) : nullptr;
}

void UIScrollBarButton::callback() {
  // Comes first, so the button returns to its normal look even when the tap is dropped below.
  setDefault();
  auto* bar = scrollBar();
  // A row without pages only has to be free of a drag; one with pages must also have reached its
  // page. A button outside a row acts at once.
  if (bar && (bar->dragHappened() || (!bar->noPages() && !bar->isAtDestPage()))) return;
  act();
}

void UIScrollBarButton::act() {
  playWidgetSound(soundname);
  callHandler(*this, callbackFuncName);
}

void UIScrollBarButton::setFromXml(const XmlNode& layout) {
  UIButton::setFromXml(layout);
  rectContribute = false;
}

void UIScrollBarScrollButton::touchEnded() {
  setDefault();
  auto* bar = scrollBar();
  // Instead of calling the handler, a tap sends the button to the centre. Its callback then runs
  // act without the test for rest that the base class makes.
  if (!bar || !bar->dragHappened()) setToCenter();
}

std::vector<UIScrollBarButton*> UIScrollBar::buttons() const {
  std::vector<UIScrollBarButton*> found;
  for (auto& entry : entries_) found.push_back(static_cast<UIScrollBarButton*>(entry.view.get()));
  return found;
}

UIScrollBarButton* UIScrollBar::getButton(std::string_view name) const {
  for (auto* button : buttons()) {
    if (button->name() == name) return button;
  }
  return nullptr;
}

UIScrollBarButton* UIScrollBar::getCenterButton() const {
  auto* middle = center();
  return middle ? static_cast<UIScrollBarButton*>(middle->view.get()) : nullptr;
}

void UIScrollBar::boundWith(UISlider& slider) {
  ZQUtility::ReleaseAssert(
      slider.isHorizontal(),
      fmt::format("[UIScrollBar][boundWith] UISlider bound with UIScrollbar is not horizontal mode!, pageCnt:{}",
                  pageCnt_));
  ScrollRow::boundWith(slider);
}

void UIScrollBar::setFromXml(const XmlNode& layout) {
  ScrollRow::setFromXml(layout);
  interval_ = layout.number("interval");
  countByInterval();
}

void UIScrollBar::countByInterval() {
  // The width is brought to design units, as the interval is in those. A width of 600 with an
  // interval of 140 shows 4 items, and a row narrower than one interval still shows 1.
  if (interval_ > 0) showItemCnt_ = std::max(1.0, std::trunc(getAntiAdaptX(width()) / interval_));
}

void UIScrollBar::resized(double width, double height) {
  ScrollRow::resized(width, height);
  // After the base has taken the new width, since the count is derived from width(), and before
  // the layout that uses the count.
  if (interval_ > 0) {
    countByInterval();
    layOut();
  }
}

void UIScrollBar::touched(UITouchPhase phase) {
  if (phase != UITouchPhase::DEACTIVED) return;
  // The selected view may be gone by now; the lock then gives null and nothing is moved.
  if (auto* item = dynamic_cast<ScrollItem*>(selected_.lock().get())) item->setToCenter();
}

}  // namespace karvo
