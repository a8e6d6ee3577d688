/*
 * Shows messages for a time and then fades them out, as a single text or as a stack. Both kinds
 * call hold with the seconds of each update; it counts the time shown, then lowers the alpha, and
 * tells when the text is gone. The stack moves its lines between lines_, which are in use, and
 * spare_, which wait to be used again. A line with a key in param1 is left out of the fading and
 * the stacking, and is shown when no passing message is left.
 */
#include "ui/display/UITextFade.h"

#include <algorithm>

#include "ui/display/UIImage.h"

namespace karvo {

namespace {

constexpr double fadeSpeed = 4;  // of the alpha, a second

// True while the text is still to be seen.
bool hold(UIText& text, double seconds) {
  // With a showtime of 0 the fade starts at once. Otherwise the text stays until showtemp exceeds
  // showtime, then loses 4 of alpha a second, so a full fade takes a quarter of a second. The step
  // that reaches 0 still returns true; the next one returns false.
  if (text.showtime != 0) {
    text.showtemp += seconds;
    if (text.showtemp <= text.showtime) return true;
  }
  if (text.alpha() <= 0) return false;
  text.setAlpha(std::max(0.0, text.alpha() - fadeSpeed * seconds));
  return true;
}

}  // namespace

void UITextFade::setText(const std::string& text) {
  UIText::setText(text);
  show();
}

void UITextFade::setText(const StyledText& run) {
  UIText::setText(run);
  show();
}

void UITextFade::show() {
  // With isDisable set the text stays hidden, and update then leaves it alone.
  if (!isDisable) setVisible(true);
  setAlpha(1);
  // update sets showtime to 0 when a text has gone, so it is given again for the new one.
  showtime = 0.5;
}

void UITextFade::update(double seconds) {
  UIText::update(seconds);
  if (!visible() || hold(*this, seconds)) return;
  setVisible(false);
  showtemp = showtime = 0;
}

// ---- The stack

bool UITextContainer::isMarked(const UIText& line) { return line.param1.has_value(); }

size_t UITextContainer::countMarked() const {
  return static_cast<size_t>(std::count_if(lines_.begin(), lines_.end(), [](auto& line) { return isMarked(*line); }));
}

void UITextContainer::showFirst(bool isShown) {
  if (!lines_.empty()) lines_.front()->setVisible(isShown);
  if (background_) background_->setVisible(isShown);
}

UITextContainer::Line UITextContainer::takeLine() {
  // A full stack gives up its oldest line without a key, which addText then appends as the newest.
  // Lines with a key are never taken, so a stack full of them yields null and the message is
  // dropped.
  if (lines_.size() >= maxLines_) {
    auto found = std::find_if(lines_.begin(), lines_.end(), [](auto& line) { return !isMarked(*line); });
    if (found == lines_.end()) return nullptr;
    auto line = *found;
    lines_.erase(found);
    return line;
  }
  if (!spare_.empty()) {
    auto line = spare_.back();
    spare_.pop_back();
    return line;
  }
  // Made only while the stack has room and no spare is left. The line stays a child from then on,
  // so one used again needs no addChild.
  auto line = std::make_shared<UIText>();
  line->setName("UITextContainer");
  line->layoutBorder = CENTER_BORDER | NORTH_BORDER;
  line->rectContribute = false;
  line->setOutline(outline_);
  addChild(line);
  return line;
}

void UITextContainer::addText(const StyledText& run, const std::string& key) {
  // A passing message takes the place of the waiting one; update shows that again when only lines
  // with a key remain.
  if (key.empty() && countMarked() > 0) showFirst(false);
  auto line = takeLine();
  if (!line) return;
  // A line used before may still carry a key, and isMarked goes by it.
  line->param1.reset();
  if (!key.empty()) line->param1 = key;
  lines_.push_back(line);
  // Width and alignment come before setText, which lays out with them. Alpha and showtemp are
  // reset because a used line may have faded.
  line->setComposeWidth(getAntiAdaptX(width()));
  line->setAlpha(1);
  line->showtime = showtime_;
  line->showtemp = 0;
  line->setTextHAlign(align_);
  line->setText(run);
  line->setX(0);
  if (key.empty()) {
    line->setVisible(true);
  } else {
    constexpr double margin = 8;
    line->setY(margin);
    // A message with a key shows at once only if it is alone; otherwise it waits for update. The
    // background is the text's height plus the margin above and below, so 40 pixels become 56.
    line->setVisible(lines_.size() == 1);
    if (background_) {
      background_->setWidth(getAdaptX(line->textWidth()));
      background_->setHeight(getAdaptY(line->textHeight()) + 2 * margin);
      background_->setVisible(lines_.size() == 1);
    }
  }
  stack();
}

void UITextContainer::removeText(const std::string& key) {
  // Takes the oldest line with that key only; a key used twice needs two calls, and an unknown one
  // changes nothing.
  auto found = std::find_if(lines_.begin(), lines_.end(),
                            [&](auto& line) { return paramAs<std::string>(line->param1) == key && isMarked(*line); });
  if (found == lines_.end()) return;
  (*found)->setVisible(false);
  spare_.push_back(*found);
  lines_.erase(found);
  stack();
  if (background_ && countMarked() == 0) background_->setVisible(false);
}

void UITextContainer::stack() {
  // Heights of 30 and 20 put the lines at 0 and 30. Lines with a key keep the place that addText
  // gave them.
  double y = 0;
  for (auto& line : lines_) {
    if (isMarked(*line)) continue;
    line->setY(y);
    y += line->height();
  }
}

void UITextContainer::update(double seconds) {
  UIViewContainer::update(seconds);
  bool isGone = false;
  // The index moves on only past lines that stay, since erasing brings the next one to the same
  // place.
  for (size_t i = 0; i < lines_.size();) {
    auto line = lines_[i];
    if (isMarked(*line) || hold(*line, seconds)) {
      ++i;
      continue;
    }
    line->setVisible(false);
    spare_.push_back(line);
    lines_.erase(lines_.begin() + static_cast<ptrdiff_t>(i));
    isGone = true;
  }
  // Without a background the lines left keep their places until the next addText or removeText
  // stacks them.
  if (isGone && background_) stack();
  if (!lines_.empty() && countMarked() == lines_.size()) showFirst(true);
}

void UITextContainer::setBackGround(const std::string& fileName) {
  if (background_) background_->removeFromParent(true);
  background_ = std::make_shared<UIImage>();
  background_->setName("backGround");
  // The file name has to be set before createSprite2D. The image stays hidden until a message with
  // a key is shown.
  background_->filename = fileName;
  background_->setParent(this);
  background_->layoutBorder = CENTER_BORDER | NORTH_BORDER;
  background_->rectContribute = false;
  background_->setVisible(false);
  background_->createSprite2D();
  addChild(background_);
}

void UITextContainer::setFromXml(const XmlNode& layout) {
  UIViewContainer::setFromXml(layout);
  // A stack has at least 1 and at most 100 lines, so "line" of 0 gives 1 and 250 gives 100.
  maxLines_ = static_cast<size_t>(std::clamp(layout.number("line"), 1.0, 100.0));
  align_ = layout.get("autosize");
  // Given to lines as they are made, so lines that exist already keep theirs.
  outline_ = outlineOf(layout);
  if (const double seconds = layout.number("showtime"); seconds > 0) showtime_ = seconds;
  if (auto& file = layout.get("filename"); !file.empty()) setBackGround(file);
}

void UITextContainer::dispose() {
  lines_.clear();
  spare_.clear();
  background_ = nullptr;
  UIViewContainer::dispose();
}

}  // namespace karvo
