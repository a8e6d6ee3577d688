/*
 * Joins a scroller, which counts in pixels, to a RichText laid out in design units. init() makes
 * the text and hangs it in the 2D group; after that measure() passes its size on to the scroller,
 * and scrolled() passes the scroller's position back to the text. updateText() composes a changed
 * list and moves the scroller by as much as the lines in view have moved. The text is missing
 * before init() and after clear(), so what can be called then checks for it.
 */
#include "ui/widgets/UITextArea2D.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace karvo {

void UITextArea2D::init(double width, double height, RichListPtr list) {
  clear();
  text_ = std::make_shared<RichText>(width, std::move(list));
  text_->setTouchable(isMouseEnabled_);
  text_->setVisibleHeight(height);
  text_->compose();
  group2D().add(text_);
  open(width, height);
  measure();
}

void UITextArea2D::fit(double height) {
  resize(getAntiAdaptX(width()), height);
  if (!text_) return;
  text_->setVisibleHeight(height);
  measure();
}

void UITextArea2D::clear() {
  if (text_) text_->removeFromParent();
  text_ = nullptr;
}

void UITextArea2D::measure() { setContentSize(getAdaptX(text_->contentWidth()), getAdaptY(text_->contentHeight())); }

double UITextArea2D::updateText() {
  if (!text_) return 0;
  // Whoever reads further down keeps what is before their eyes, whatever comes and goes around it.
  std::vector<RichText::Line> read;
  if (text_->contentHeight() > 0 && !isAtFront()) {
    // Keeps the lines whose lower edge is below the top of the view: with a scroll of 50, a line
    // at 40 that is 20 high still counts. Near the top nothing is kept, the shift is 0, and new
    // messages come into view.
    std::ranges::copy_if(text_->lines(), std::back_inserter(read),
                         [top = text_->scroll()](const auto& line) { return line.y + line.height > top; });
  }
  text_->compose();
  setNeedUpdatePrimitive(true);
  measure();
  // The reverse of scrolled(), where y is the scroll less the position.
  scroller().resetPosition(0, getAdaptY(text_->scroll() - text_->y()));
  const double shift = getAdaptY(shiftOf(read));
  // The scroller moves by what getValidDelta() makes of the shift; the caller gets the shift as
  // measured.
  scroller().changeVerticalScrollPosition(scroller().getValidDelta(shift));
  return shift;
}

// How far the first of the lines that is still there has moved.
double UITextArea2D::shiftOf(std::span<const RichText::Line> before) const {
  for (const auto& line : before) {
    const auto now = std::ranges::find(text_->lines(), line.paragraph, &RichText::Line::paragraph);
    if (now == text_->lines().end()) continue;
    // A line that went from 100 to 140 gives 40.
    return now->y - std::ranges::find(before, line.paragraph, &RichText::Line::paragraph)->y;
  }
  return 0;
}

double UITextArea2D::ccContentHeight() {
  if (!text_) return 0;
  text_->compose();
  return text_->contentHeight();
}

void UITextArea2D::moveToHead() {
  endTouch();
  scroller().resetPosition();
  if (!text_) return;
  text_->setScroll(0);
  text_->setY(0);
}

bool UITextArea2D::isAtFront() const {
  return scroller().vertical().position <= scroller().vertical().min + getAdaptY(FRONT_HEIGHT);
}

void UITextArea2D::setMouseEnabled(bool isEnabled) {
  // Kept for a text that init() makes later, and for update(), which combines it with the layer's
  // state.
  isMouseEnabled_ = isEnabled;
  group2D().setTouchable(isEnabled);
  if (text_) text_->setTouchable(isEnabled);
}

void UITextArea2D::scrolled(double) {
  if (!text_) return;
  const double position = getAntiAdaptY(scroller().vertical().position);
  text_->setScroll(position);
  // Beyond its ends the text itself moves.
  text_->setY(text_->scroll() - position);
}

void UITextArea2D::update(double seconds) {
  ScrollWindow::update(seconds);
  // The tap that closes a dialog must not open a link below it.
  if (text_) text_->setTouchable(isMouseEnabled_ && isEffectiveLayer());
}

void UITextArea2D::setFromXml(const XmlNode& layout) {
  ScrollWindow::setFromXml(layout);
  setMouseEnabled(layout.get("mouseenable") == "true");
}

}  // namespace karvo
