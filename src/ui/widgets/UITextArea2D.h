#pragma once

#include <span>

#include "media/text/RichText.h"
#include "ui/widgets/ScrollWindow.h"

namespace karvo {

// A long text with links and pictures, such as a chat ("textArea2d"). New messages go to the top of its list; whoever
// reads further down keeps the place.
class UITextArea2D : public ScrollWindow {
 public:
  static constexpr double FRONT_HEIGHT = 36;  // design units that still count as the top

  // Once the layout is built; in design units. The list stays its owner's.
  void init(double width, double height, RichListPtr list);
  // After the list changed. Gives the shift that keeps the reader's place, in pixels.
  double updateText();
  double ccContentHeight();
  void moveToHead();
  bool isAtFront() const;
  void clear();
  // Whether its links can be tapped.
  void setMouseEnabled(bool isEnabled);

  RichText* content() const { return text_.get(); }

  void setFromXml(const XmlNode& layout) override;
  void update(double seconds) override;

 protected:
  void scrolled(double step) override;
  void fit(double height) override;

 private:
  void measure();
  double shiftOf(std::span<const RichText::Line> before) const;

  bool isMouseEnabled_ = false;
  std::shared_ptr<RichText> text_;
};

}  // namespace karvo
