#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Signal.h"
#include "media/Input.h"
#include "media/text/TextFormat.h"
#include "media/text/TextLine.h"

namespace karvo {

// Whether a character may be typed. The pattern lists characters and ranges ("A-Z0-9"); "^" begins those that
// are forbidden, "\" takes the next one as it is. A range that runs backwards stands for its three characters.
bool isCharacterAllowed(std::string_view restrict, char32_t character);

// A line that the player can edit. A press puts the caret there and gives it the focus of the stage.
class TextField : public DisplayGroup {
 public:
  TextField();
  ~TextField() override;

  const std::string& text() const { return text_; }
  // Any text may be set, whatever may be typed; only line breaks go. Raises no signalChange.
  void setText(std::string_view text);
  void setFormat(TextFormat format);
  const TextFormat& format() const { return format_; }
  // The box in which the text is seen, centred vertically; longer text scrolls with the caret. Until it is set the box
  // grows with the text.
  void setSize(double width, double height);
  double boxWidth() const { return width_; }
  double boxHeight() const { return height_; }

  // Nothing: every character may be typed.
  std::optional<std::string> restrict;
  size_t maxChars = 0;  // in UTF-16 units; 0 is without limit
  void setPassword(bool isPassword);
  void setEditable(bool isEditable);
  bool isEditable() const { return isEditable_; }

  bool hasFocus() const;
  void focus();
  void blur();
  // In characters; the selection runs from the anchor to the caret.
  size_t caret() const { return caret_; }
  size_t anchor() const { return anchor_; }
  void select(size_t anchor, size_t caret);

  Signal<> signalChange{"TextField.change"};    // the player changed the text
  Signal<> signalSubmit{"TextField.submit"};    // … pressed Enter
  Signal<bool> signalFocus{"TextField.focus"};  // it has it now, or lost it

  // Called by the stage.
  void type(std::string_view text);
  // Characters that are still being put together, as in Korean: seen at the caret, and not yet part of the text.
  void compose(std::string_view unfinished);
  // True for a key that the field used.
  bool handleKey(const KeyEvent& event);
  void focusChanged(bool hasFocus);
  void blink(int64_t milliseconds);
  bool handlePointer(const PointerEvent& event, Point2D own) override;
  Rectangle ownBounds() const override { return {0, 0, width_, height_}; }
  DisplayNode* hitTest(Point2D own) override;

 private:
  void replaceSelection(std::u32string_view typed);
  void layOut();
  void placeCaret();
  double caretX(size_t index) const;  // of what is shown
  size_t indexAt(double x) const;
  std::vector<TextItem> shown() const;

  std::string text_;
  std::u32string characters_;
  std::u32string unfinished_;
  TextFormat format_;
  double width_ = 0;
  double height_ = 0;
  bool isSized_ = false;
  bool isPassword_ = false;
  bool isEditable_ = true;
  size_t caret_ = 0;
  size_t anchor_ = 0;
  double scroll_ = 0;
  int64_t caretSince_ = 0;
  std::shared_ptr<DisplayGroup> content_;
  std::shared_ptr<TextLine> line_;
  DisplayPtr caretNode_;
  DisplayPtr selectionNode_;
};

}  // namespace karvo
