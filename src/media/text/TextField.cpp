/*
 * Edits one line of text, kept as code points in characters_ with text_ as its UTF-8 copy, which
 * must be renewed whenever characters_ changes. Typing, pasting, cutting and deleting meet in
 * replaceSelection(), which edits, lays out and then signals; setText() goes its own way and
 * signals nothing. layOut() rebuilds the shown line and ends in placeCaret(), which scrolls and
 * draws caret and selection from the bounds of that line. While characters are being composed
 * nothing is selected: compose() removes a selection, and select() ends the composition.
 */
#include "media/text/TextField.h"

#include <SDL.h>

#include "base/Utf8.h"
#include "media/Stage.h"
#include "media/display/DisplayShape.h"
#include "media/text/FontFace.h"
#include "media/text/Fonts.h"
#include "system/Clock.h"

namespace karvo {

namespace {
constexpr int64_t kBlink = 530;  // milliseconds between caret shown and hidden
constexpr uint32_t kSelection = 0xFFC000;
constexpr double kCaretWidth = 2;
constexpr double kLineHeight = 1.2;
}  // namespace

// The caret and selection nodes are members, so layOut() can empty content_ and put them back. The
// layOut() at the end gives even an empty field a box: at size 20 it is at least 20 wide and 24
// high.
TextField::TextField() : content_(std::make_shared<DisplayGroup>()) {
  format_.size = 20;
  format_.color = 0xEAE8D6;
  caretNode_ = std::make_shared<DisplayShape>();
  selectionNode_ = std::make_shared<DisplayShape>();
  caretNode_->setVisible(false);
  add(content_);
  layOut();
}

// The stage is given a plain pointer to the field, so the focus must go before the field does.
TextField::~TextField() {
  if (hasFocus()) Stage::instance()->setFocus(nullptr);
}

void TextField::setText(std::string_view text) {
  characters_ = decodeUtf8(text);
  std::erase_if(characters_, [](char32_t c) { return c < ' ' || c == 0x7F || c == 0x2028 || c == 0x2029; });
  // Encoded again from what the filter left, so that both forms agree: "a\nb" is stored as "ab" in
  // each.
  text_ = encodeUtf8(characters_);
  caret_ = anchor_ = characters_.size();
  unfinished_.clear();
  layOut();
}

void TextField::setFormat(TextFormat format) {
  format_ = std::move(format);
  layOut();
}

void TextField::setSize(double width, double height) {
  // Stays set from here on, so layOut() no longer fits the box to the text.
  isSized_ = true;
  width_ = std::max(0.0, width);
  height_ = std::max(0.0, height);
  auto frame = std::make_shared<DisplayShape>();
  frame->setFill(0);
  frame->rectangle(0, 0, width_, height_);
  // The mask moves with the field, not with the text that it clips.
  if (auto old = content_->mask()) old->removeFromParent();
  add(frame);
  content_->setMask(frame);
  layOut();
}

void TextField::setPassword(bool isPassword) {
  isPassword_ = isPassword;
  layOut();
}

void TextField::setEditable(bool isEditable) {
  isEditable_ = isEditable;
  if (!isEditable) blur();
}

// False without a stage, which is why the destructor and blur() may use the instance without a
// test of their own.
bool TextField::hasFocus() const {
  auto* stage = Stage::instance();
  return stage && stage->focus() == this;
}

void TextField::focus() {
  if (auto* stage = Stage::instance(); stage && isEditable_) stage->setFocus(this);
}

void TextField::blur() {
  if (hasFocus()) Stage::instance()->setFocus(nullptr);
}

void TextField::focusChanged(bool hasIt) {
  if (!hasIt) {
    // A tap on "send" must not eat the last syllable, which Korean keeps open until the next one.
    const std::string open = encodeUtf8(unfinished_);
    // compose({}) clears unfinished_, hence the copy above. type() then adds the characters like
    // any others, under restrict and maxChars, and raises signalChange if some get in.
    compose({});
    type(open);
    anchor_ = caret_;
  }
  caretSince_ = clockMilliseconds();
  placeCaret();
  caretNode_->setVisible(hasIt);
  signalFocus.execute(hasIt);
}

// Counted from the last edit or move, so the caret shows at once after either: visible from 0 to
// 529 ms, hidden from 530 to 1059, and so on.
void TextField::blink(int64_t milliseconds) { caretNode_->setVisible((milliseconds - caretSince_) / kBlink % 2 == 0); }

// Drops unfinished characters without typing them. Places past the end are cut to it, and the
// anchor may lie behind the caret.
void TextField::select(size_t anchor, size_t caret) {
  compose({});
  anchor_ = std::min(anchor, characters_.size());
  caret_ = std::min(caret, characters_.size());
  caretSince_ = clockMilliseconds();
  placeCaret();
}

void TextField::type(std::string_view text) {
  if (!isEditable_) return;
  compose({});
  std::u32string typed;
  for (char32_t c : decodeUtf8(text)) {
    if (c >= ' ' && c != 0x7F && (!restrict || isCharacterAllowed(*restrict, c))) typed += c;
  }
  if (typed.empty()) return;
  if (maxChars > 0) {
    // What is selected makes room.
    const size_t first = std::min(anchor_, caret_), last = std::max(anchor_, caret_);
    // Example: maxChars is 5, the text "abcd" and "cd" is selected. used starts at 4 - 2 = 2, so
    // of "wxyz" the first three fit and "z" is cut off.
    size_t used =
        utf16Length(text_) - utf16Length(encodeUtf8(std::u32string_view(characters_).substr(first, last - first)));
    size_t fitting = 0;
    for (; fitting < typed.size(); ++fitting) {
      // A character above 0xFFFF takes two UTF-16 units. It goes in whole or not at all, and
      // nothing after it is tried.
      used += typed[fitting] > 0xFFFF ? 2 : 1;
      if (used > maxChars) break;
    }
    typed.resize(fitting);
    // With no room for even one character the selection stays as it was.
    if (typed.empty()) return;
  }
  replaceSelection(typed);
}

void TextField::compose(std::string_view unfinished) {
  // Clearing is let through even when the field is not editable, but does nothing if there is
  // nothing to clear.
  if (unfinished.empty() ? unfinished_.empty() : !isEditable_) return;
  unfinished_ = decodeUtf8(unfinished);
  caretSince_ = clockMilliseconds();
  // What is selected makes room.
  anchor_ == caret_ ? layOut() : replaceSelection({});
}

// Also deletes, when typed is empty. With nothing selected and nothing typed it returns early, so
// no signal is raised without an edit.
void TextField::replaceSelection(std::u32string_view typed) {
  const size_t first = std::min(anchor_, caret_), last = std::max(anchor_, caret_);
  if (first == last && typed.empty()) return;
  characters_.replace(first, last - first, typed);
  text_ = encodeUtf8(characters_);
  caret_ = anchor_ = first + typed.size();
  caretSince_ = clockMilliseconds();
  layOut();
  // Comes last, so that listeners find text, caret and layout already up to date.
  signalChange.execute();
}

bool TextField::handleKey(const KeyEvent& event) {
  const auto modifiers = SDL_GetModState();
  const bool isSelecting = modifiers & KMOD_SHIFT, isCommand = modifiers & (KMOD_CTRL | KMOD_GUI);
  // With Shift the anchor stays and the selection grows or shrinks; without it both ends go to the
  // new place.
  auto moveTo = [&](size_t place) { select(isSelecting ? anchor_ : place, place); };
  const size_t first = std::min(anchor_, caret_), last = std::max(anchor_, caret_);
  switch (event.code) {
    case Key::Left:
      // A selection without Shift collapses to its left end instead of moving on. Subtracting the
      // comparison keeps the unsigned caret from wrapping below 0.
      moveTo(first != last && !isSelecting ? first : caret_ - (caret_ > 0));
      return true;
    case Key::Right:
      moveTo(first != last && !isSelecting ? last : std::min(caret_ + 1, characters_.size()));
      return true;
    case Key::Home:
      moveTo(0);
      return true;
    case Key::End:
      moveTo(characters_.size());
      return true;
    case Key::Backspace:
      // Selects the character before the caret, then removes it as any selection: caret 3 sets the
      // anchor to 2. At 0 both stay equal and nothing happens.
      if (first == last) anchor_ = caret_ - (caret_ > 0);
      replaceSelection({});
      return true;
    case Key::Delete:
      if (first == last) anchor_ = std::min(caret_ + 1, characters_.size());
      replaceSelection({});
      return true;
    case Key::Enter:
      signalSubmit.execute();
      return true;
    case Key::Escape:
    case Key::Back:
      // Ends the typing, not the screen around it.
      blur();
      return true;
    default:
      break;
  }
  if (isCommand) {
    const std::string selected = encodeUtf8(std::u32string_view(characters_).substr(first, last - first));
    if (event.code == 'A') select(0, characters_.size());
    if (event.code == 'V') {
      if (char* pasted = SDL_GetClipboardText()) {
        type(pasted);
        SDL_free(pasted);
      }
    }
    // Hidden text must not reach the clipboard, so a password field neither copies nor cuts.
    if ((event.code == 'C' || event.code == 'X') && !isPassword_ && !selected.empty()) {
      SDL_SetClipboardText(selected.c_str());
      if (event.code == 'X') replaceSelection({});
    }
  }
  // Letters arrive as typed text; the game must not hear them.
  return event.code < Key::F1 || event.code > Key::F1 + 11;
}

bool TextField::handlePointer(const PointerEvent& event, Point2D own) {
  if (!isEditable_) return false;
  // The content is shifted left by scroll_, so adding it turns a place in the box into one along
  // the text.
  const size_t place = indexAt(own.x + scroll_);
  if (event.phase == PointerPhase::Down) {
    focus();
    select(place, place);
  } else if (event.phase == PointerPhase::Move) {
    // The anchor stays where the press put it, so dragging selects from there.
    select(anchor_, place);
  }
  return true;
}

DisplayNode* TextField::hitTest(Point2D own) { return DisplayNode::hitTest(own); }

std::vector<TextItem> TextField::shown() const {
  auto piece = [this](const std::u32string& text, const TextFormat& format) -> TextItem {
    // One bullet for each character keeps the count the same, so caret places still match the
    // bounds of the line.
    return TextPiece{encodeUtf8(isPassword_ ? std::u32string(text.size(), U'•') : text), format};
  };
  if (unfinished_.empty()) return {piece(characters_, format_)};
  TextFormat underlined = format_;
  underlined.isUnderlined = true;
  // With the caret at 2 in "abcd" the unfinished characters stand between "ab" and "cd", though
  // characters_ does not hold them.
  return {piece(characters_.substr(0, caret_), format_), piece(unfinished_, underlined),
          piece(characters_.substr(caret_), format_)};
}

void TextField::layOut() {
  content_->removeAll();
  auto lines = composeLines(shown());
  line_ = lines.empty() ? nullptr : lines.front();
  if (!isSized_) {
    // An empty one can still be touched.
    width_ = std::max(format_.size, (line_ ? line_->textWidth() : 0) + kCaretWidth);
    height_ = format_.size * kLineHeight;
  }
  // The order of adding is the order of drawing: selection below the text, caret above it. The box
  // must be settled before placeCaret(), which scrolls by its width.
  content_->add(selectionNode_);
  if (line_) content_->add(line_);
  content_->add(caretNode_);
  placeCaret();
}

// The right edge of the character before the index, which counts unfinished characters too.
double TextField::caretX(size_t index) const {
  if (!line_ || index == 0) return 0;
  auto& bounds = line_->characterBounds();
  return bounds[std::min(index, bounds.size()) - 1].right();
}

// A place past the middle of a character counts as after it: with characters 10 wide, 4 gives 0
// and 6 gives 1.
size_t TextField::indexAt(double x) const {
  if (!line_) return 0;
  auto& bounds = line_->characterBounds();
  size_t index = 0;
  while (index < bounds.size() && x > bounds[index].x + bounds[index].width / 2) ++index;
  return index;
}

void TextField::placeCaret() {
  const size_t more = unfinished_.size();
  // The caret stands behind the unfinished characters, and the end leaves room for a caret after
  // the last one.
  const double x = caretX(caret_ + more), end = caretX(characters_.size() + more) + kCaretWidth;
  // Scrolls just far enough to show the caret: in a box 100 wide, a caret at 150 moves scroll_
  // from 0 to 52. The inner min keeps the lower bound from passing the upper in a box narrower
  // than the caret.
  scroll_ = std::clamp(scroll_, std::min(x, x + kCaretWidth - width_), x);
  // Leaves no gap at the right once text is deleted, and goes back to 0 when everything fits.
  scroll_ = std::clamp(scroll_, 0.0, std::max(0.0, end - width_));
  auto* face = Fonts::instance().chain(format_.font).faceOf('0');
  const double ascent = line_ ? line_->ascent() : face ? face->ascent() * format_.size : format_.size;
  // Centres the ascent alone: height 24 and ascent 16 put the baseline at 20, with 4 above the
  // text and 4 below the baseline.
  const double baseline = (height_ + ascent) / 2;
  content_->setPosition(-scroll_, 0);
  if (line_) line_->setPosition(0, baseline);

  const double tall = format_.size * 1.1, top = (height_ - tall) / 2;
  auto& caret = static_cast<DisplayShape&>(*caretNode_);
  caret.clear();
  caret.setFill(format_.color);
  caret.rectangle(x, top, kCaretWidth, tall);
  auto& selection = static_cast<DisplayShape&>(*selectionNode_);
  selection.clear();
  selection.setFill(kSelection, 0.4);
  if (anchor_ == caret_) return;
  const double from = caretX(std::min(anchor_, caret_));
  selection.rectangle(from, top, caretX(std::max(anchor_, caret_)) - from, tall);
}

}  // namespace karvo
