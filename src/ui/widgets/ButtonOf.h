#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "ui/UIViewContainer.h"

namespace karvo {

class UITouch;
class UITouchEvent;

enum ButtonMode : uint32_t {
  NONE_MODE = 0,  // before the layout is read
  DEFAULT_MODE = 1,
  PRESSED_MODE = 2,
  DISABLE_MODE = 4,
  FOCUSED_MODE = 8,  // beside any of the others
};

// What buttons of both families share: pictures for each mode ("default", "pressed", "disabled", "focused" and
// "normal" by their `info`), and the way from a touch to a tap.
template <class Container, class Image>
class ButtonOf : public Container {
 public:
  bool isDefault() const { return (mode_ & DEFAULT_MODE) != 0; }
  bool isPressed() const { return (mode_ & PRESSED_MODE) != 0; }
  bool isDisabled() const { return (mode_ & DISABLE_MODE) != 0; }
  bool isFocused() const { return (mode_ & FOCUSED_MODE) != 0; }
  // The pictures follow with the next update.
  virtual void setDefault() { setMode(DEFAULT_MODE); }
  void setPressed() { setMode(PRESSED_MODE); }
  void setDisabled() { setMode(DISABLE_MODE); }
  void setEnabled(bool isEnabled) { isEnabled ? setDefault() : setDisabled(); }
  void setFocused(bool isFocused) { mode_ = isFocused ? mode_ | FOCUSED_MODE : mode_ & ~FOCUSED_MODE; }
  void updateMode(bool force = false);

  // The pictures of one role.
  std::vector<Image*> images(std::string_view role) const;
  std::vector<Image*> normalImages() const { return images("normal"); }
  std::vector<Image*> defaultImages() const { return images("default"); }
  std::vector<Image*> pressedImages() const { return images("pressed"); }
  std::vector<Image*> focusedImages() const { return images("focused"); }
  std::vector<Image*> disabledImages() const { return images("disabled"); }
  // The handler of the layout's root that a tap calls.
  std::string callbackFuncName;

  UIView* hitTest(Point2D point) override;
  void setFromXml(const XmlNode& layout) override;
  void process() override;
  void update(double seconds) override;

  virtual void onTouch(UITouchEvent& event);

 protected:
  void followTouch(UITouchEvent& event);
  virtual void touchBegan(UITouch& touch);
  virtual void touchMoved(UITouch& touch);
  virtual void touchEnded() = 0;
  // A press ends when the finger leaves this, in pixels of the screen.
  virtual Rectangle dragRect() const;

 private:
  void setMode(uint32_t mode) { mode_ = (mode_ & FOCUSED_MODE) | mode; }

  uint32_t mode_ = NONE_MODE;
  uint32_t shownMode_ = NONE_MODE;
};

// The area grown by how far a finger may stray, which is in design units.
Rectangle growForDrag(const UIView& view, Rectangle rect);

class UIImage;
class UIImage2D;
extern template class ButtonOf<UIViewContainer, UIImage>;
extern template class ButtonOf<UIViewContainer2D, UIImage2D>;

}  // namespace karvo
