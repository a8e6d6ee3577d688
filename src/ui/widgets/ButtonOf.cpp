/*
 * Turns touches into button modes, and modes into visible pictures. followTouch() drives a press:
 * a touch that begins sets the pressed mode, scrolling or leaving the drag area drops it, and
 * lifting the finger while still pressed reaches touchEnded(), where the derived class does its
 * tap. The mode setters merely write mode_; updateMode(), run by update(), later compares it with
 * shownMode_ and switches the children whose info names a role.
 */
#include "ui/widgets/ButtonOf.h"

#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/events/UITouch.h"

namespace karvo {

// The margin goes on both sides, so the size grows by twice as much: x 100 and width 50 with an
// adapted distance of 20 become x 80 and width 90.
Rectangle growForDrag(const UIView& view, Rectangle rect) {
  const double x = view.getAdaptX(UIView::MAX_DRAG_DIST), y = view.getAdaptY(UIView::MAX_DRAG_DIST);
  return {rect.x - x, rect.y - y, rect.width + 2 * x, rect.height + 2 * y};
}

// A child counts if its info matches and it really is an Image. The pointers stay owned by the
// children, so don't keep them beyond a change of the child list.
template <class Container, class Image>
std::vector<Image*> ButtonOf<Container, Image>::images(std::string_view role) const {
  std::vector<Image*> found;
  for (auto& child : this->children()) {
    auto* image = child->info == role ? dynamic_cast<Image*>(child.get()) : nullptr;
    if (image) found.push_back(image);
  }
  return found;
}

// A focused default button has mode 1 | 8 = 9; a press makes it 2 | 8 = 10, so the default picture
// goes, the pressed one comes and the focused one stays.
template <class Container, class Image>
void ButtonOf<Container, Image>::updateMode(bool force) {
  if (mode_ == shownMode_ && !force) return;
  shownMode_ = mode_;
  auto show = [this](std::string_view role, bool isShown) {
    auto found = images(role);
    for (auto* image : found) {
      if (image->effective()) image->setVisible(isShown);
    }
    return !found.empty();
  };
  // Asked first, because a disabled button without a disabled picture falls back on its default
  // one below.
  const bool hasDisabledLook = show("disabled", isDisabled());
  for (auto& child : this->children()) child->setDisable(isDisabled());
  if constexpr (std::is_same_v<Image, UIImage>) show("normal", true);
  show("focused", isFocused());
  show("default", isDefault() || (isDisabled() && !hasDisabledLook));
  show("pressed", isPressed());
  this->setNeedUpdatePrimitive(true);
}

template <class Container, class Image>
UIView* ButtonOf<Container, Image>::hitTest(Point2D point) {
  return isDisabled() ? nullptr : UIView::hitTest(point);
}

template <class Container, class Image>
void ButtonOf<Container, Image>::setFromXml(const XmlNode& layout) {
  Container::setFromXml(layout);
  // An empty text is not stored, so a parameter that the layout leaves out keeps its earlier
  // value.
  std::pair<const char*, std::any*> params[] = {
      {"param1", &this->param1}, {"param2", &this->param2}, {"param3", &this->param3}, {"param4", &this->param4}};
  for (auto& [name, param] : params) {
    if (auto& text = layout.get(name); !text.empty()) *param = text;
  }
  if (this->soundname.empty()) this->soundname = "clicked";
  callbackFuncName = layout.get("callback");
  mode_ = DEFAULT_MODE;
}

// Forced, since the children's visibility may not yet match a mode that shownMode_ already
// records.
template <class Container, class Image>
void ButtonOf<Container, Image>::process() {
  Container::process();
  updateMode(true);
}

template <class Container, class Image>
void ButtonOf<Container, Image>::update(double seconds) {
  updateMode();
  Container::update(seconds);
}

template <class Container, class Image>
void ButtonOf<Container, Image>::onTouch(UITouchEvent& event) {
  if (isDisabled() || !this->visible()) return;
  followTouch(event);
}

template <class Container, class Image>
void ButtonOf<Container, Image>::followTouch(UITouchEvent& event) {
  auto* touch = event.getTouch(this);
  if (!touch) return setDefault();
  // What a tap does may end the touch once more, and must not reset a button that it has disabled.
  const auto phase = touch->phase;
  if (phase == UITouchPhase::BEGAN) {
    if (!isPressed()) touchBegan(*touch);
  } else if (isPressed()) {
    // A quick finger may leave the button in the very frame in which it is lifted.
    const bool hasEnded = phase == UITouchPhase::ENDED;
    if (hasEnded || phase == UITouchPhase::MOVED) touchMoved(*touch);
    // touchMoved() may just have dropped the press, and then lifting the finger is no tap.
    if (hasEnded && isPressed()) touchEnded();
    if (phase == UITouchPhase::DEACTIVED) setDefault();
  }
}

template <class Container, class Image>
void ButtonOf<Container, Image>::touchBegan(UITouch&) {
  setPressed();
}

template <class Container, class Image>
void ButtonOf<Container, Image>::touchMoved(UITouch& touch) {
  if (touch.isScrolling || !dragRect().contains(touch.pos().x, touch.pos().y)) setDefault();
}

template <class Container, class Image>
Rectangle ButtonOf<Container, Image>::dragRect() const {
  return growForDrag(*this, this->absRect());
}

// The template bodies are visible in this source alone, so every pair declared extern in the
// header must be instantiated here.
template class ButtonOf<UIViewContainer, UIImage>;
template class ButtonOf<UIViewContainer2D, UIImage2D>;

}  // namespace karvo
