/*
 * Runs a list of sprites in one direction, by default as an endless ring. setFromXml picks the
 * direction from info and listens for the scroller's loop events, process collects the items and
 * goes to the first page, and each loop event makes rotate hand the items' coordinates round. The
 * order of entries_ stays as it was meanwhile; only the places on screen change.
 */
#include "ui/widgets/UIScrollBarView.h"

#include "base/ZQUtility.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UISlider.h"

namespace karvo {

UIScrollBarView* UIScrollBarSprite::scrollBar() const { return dynamic_cast<UIScrollBarView*>(parent()); }

UIScrollBarSprite* UIScrollBarSprite::beside(int places) const {
  auto* list = scrollBar();
  return list ? static_cast<UIScrollBarSprite*>(list->beside(*this, places)) : nullptr;
}

// Calls the handler without asking whether the list is moving, unlike UIScrollBarButton.
void UIScrollBarSprite::callback() { callHandler(*this, callbackFuncName); }

void UIScrollBarSprite::setFromXml(const XmlNode& layout) {
  UISprite::setFromXml(layout);
  // An empty parameter keeps the value from before, while the callback below is replaced even by
  // an empty one.
  if (auto& text = layout.get("param1"); !text.empty()) param1 = text;
  if (auto& text = layout.get("param2"); !text.empty()) param2 = text;
  callbackFuncName = layout.get("callback");
}

std::vector<UIScrollBarSprite*> UIScrollBarView::views() const {
  std::vector<UIScrollBarSprite*> found;
  for (auto& entry : entries_) found.push_back(static_cast<UIScrollBarSprite*>(entry.view.get()));
  return found;
}

UIScrollBarSprite* UIScrollBarView::getCenterView() const {
  auto* middle = center();
  return middle ? static_cast<UIScrollBarSprite*>(middle->view.get()) : nullptr;
}

// An info that is neither mode gives no direction, and setFromXml then switches both scroll
// policies off.
std::optional<Scroller::Direction> UIScrollBarView::direction() const {
  if (isVertical()) return Scroller::VERTICAL;
  if (isHorizontal()) return Scroller::HORIZONTAL;
  return {};
}

void UIScrollBarView::setFromXml(const XmlNode& layout) {
  ScrollRow::setFromXml(layout);
  isDynamic = layout.get("isDynamic") == "true";
  std::pair<const char*, std::any*> params[] = {
      {"param1", &param1}, {"param2", &param2}, {"param3", &param3}, {"param4", &param4}};
  for (auto& [name, param] : params) {
    // Parameters that the layout leaves out keep what they held.
    if (auto& text = layout.get(name); !text.empty()) *param = text;
  }
  for (Direction one : {Scroller::HORIZONTAL, Scroller::VERTICAL}) {
    scroller().setPolicy(one, direction() == one ? ScrollPolicy::ON : ScrollPolicy::OFF);
  }
  // Any other value, or none, makes a ring. What a plain list needs as well must stand above this
  // return.
  if (layout.get("looped") == "false") return;
  if (isVertical()) {
    scroller().addEventListener(UIEventType::VERTICAL_LOOPED, this, &UIScrollBarView::onVerticalLooped);
  } else {
    scroller().addEventListener(UIEventType::HORIZONTAL_LOOPED, this, &UIScrollBarView::onHorizontalLooped);
  }
  scroller().setLooped(isVertical() ? Scroller::VERTICAL : Scroller::HORIZONTAL, true);
}

void UIScrollBarView::process() {
  UIViewContainer::process();
  // A dynamic list collects nothing here. Once its items are there, the flag has to be cleared and
  // process called again.
  if (isDynamic) return;
  collect();
  setToPage(0, 0);
}

void UIScrollBarView::boundWith(UISlider& slider) {
  ZQUtility::ReleaseAssert(slider.isHorizontal() || slider.isVertical(),
                           "[UIScrollBar][boundWith] UISlider bound with UIScrollBarView is not horizontal mode or "
                           "vertical mode!");
  ScrollRow::boundWith(slider);
}

// ---- The ring

void UIScrollBarView::onHorizontalLooped(UIEvent& event) {
  // The sign of the data gives the way round, and 0 moves nothing.
  if (event.data != 0) rotate(Scroller::HORIZONTAL, event.data > 0);
}

void UIScrollBarView::onVerticalLooped(UIEvent& event) {
  if (event.data != 0) rotate(Scroller::VERTICAL, event.data > 0);
}

// Forward, each item takes the place of the one behind it, and the last that of the first.
void UIScrollBarView::rotate(Direction way, bool isForward) {
  const size_t count = entries_.size();
  // All places are copied before one is set, or an item would take a place already overwritten.
  // Items at 0, 100 and 200 go to 100, 200 and 0 forward, and to 200, 0 and 100 backward.
  std::vector<double> places;
  for (auto& entry : entries_) places.push_back(way == Scroller::HORIZONTAL ? entry.view->x() : entry.view->y());
  for (size_t i = 0; i < count; ++i) {
    // Adding count - 1 steps back by one without going below zero in unsigned numbers. An empty
    // list does not enter the loop, so there is no modulo by 0.
    const double place = places[(i + (isForward ? 1 : count - 1)) % count];
    way == Scroller::HORIZONTAL ? entries_[i].view->setX(place) : entries_[i].view->setY(place);
  }
}

void UIScrollBarView::throwHorizontally(int direction) {
  constexpr double head = 150;  // the first stretch is skipped
  // Expects 1 or -1: 1 starts at -150 and rotates forward, -1 starts at 150 and rotates backward.
  // A 2 would start at -300 and still rotate by one item.
  scroller().setHorizontalScrollPosition(-head * direction);
  rotate(Scroller::HORIZONTAL, direction > 0);
  scroller().throwHorizontally(1);
}

}  // namespace karvo
