#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/resource/LT.h"
#include "media/text/TextFormat.h"
#include "ui/UIView.h"

namespace karvo {

class DisplayShape;
class TextLine;
class UITouchEvent;

// The fonts for which the styles were once made stand low in their line: the first line is lifted, and pictures beside
// it are taken for taller. The fonts that now go by their names do not; who brings the old ones owns one of these in
// the Application.
struct FontCorrections {};

// Shows a text: a plain one in one format, or a styled run that `LT` built. It draws on the display list, in design
// units. "text", "simpletext" and "scrolltext2d" in layouts.
class UIText : public UIView {
 public:
  static constexpr double SPACE_RATIO = 0.25;

  UIText();
  ~UIText() override;

  // For plain texts and patterns. The colour is "#" and six hexadecimal digits.
  void setFormat(const std::string& fontName, double fontSize, std::string_view color, std::string_view align = "left");
  // Both show the text at once.
  virtual void setText(const std::string& text);
  virtual void setText(const StyledText& run);
  void clear() { setText(std::string()); }
  // The characters that a plain text will be made of; an unchanged text then costs nothing.
  virtual void setPattern(const std::string& characters);

  // "center", "east", "south", … as in layouts.
  void setTextAlign(std::string_view align);
  // "left", "center", "right" or "justify"; the vertical part stays.
  void setTextHAlign(std::string_view align);
  bool isTextAlign(uint32_t bits) const { return (textAlign_ & bits) != 0; }
  void setOutline(const std::optional<GlowFilter>& outline);
  void setShadow(const std::optional<ShadowFilter>& shadow);
  // Greys the text, where its layout calls it colourful.
  void setDisable(bool isDisabled) override;

  // The fixed box, in design units; 0 takes the text's own size.
  double composeWidth() const { return composeWidth_; }
  double composeHeight() const { return composeHeight_; }
  void setComposeWidth(double width);
  void setComposeHeight(double height);
  void setComposeWidthWithAdapt(double pixels) { setComposeWidth(getAntiAdaptX(pixels)); }
  void setComposeHeightWithAdapt(double pixels) { setComposeHeight(getAntiAdaptY(pixels)); }
  // Both from the next text on.
  void setWordWrap(bool wrap);
  void setBalanced(bool isBalanced);  // lines of much the same length
  void setVSpaceRatio(double ratio);

  // The size of what is written, in design units, with the space around it.
  double textWidth() const { return textWidth_; }
  double textHeight() const { return textHeight_; }
  size_t numLines() const { return lines_.size(); }
  const std::string& text() const { return text_; }
  std::string readable() const { return isPlain_ ? text_ : run_.plain(); }  // also where digits are pictures
  const std::string& patternText() const { return patternText_; }
  // Holds the lines; lies in the parent's group2D.
  DisplayGroup& container() { return group2D(); }

  // The handler that a tap calls; given by the layout.
  std::string callbackFuncName;
  bool isPressed() const { return isPressed_; }
  void callback();  // what a tap does

  double showtime = 0.5;  // seconds that a fading text stays
  double showtemp = 0;    // … and has stayed
  uint32_t renderLayer() const { return renderLayer_; }
  virtual void setRenderLayer(uint32_t value) { renderLayer_ = value; }
  // The layout element, where it carried a text.
  const std::shared_ptr<XmlNode>& xml() const { return xml_; }

  void setFromXml(const XmlNode& layout) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void updatePrimitive() override;
  void dispose() override;

 protected:
  const TextFormat& format() const { return format_; }
  const std::optional<GlowFilter>& outline() const { return outline_; }
  const std::vector<std::shared_ptr<TextLine>>& lines() const { return lines_; }
  double patternHSpace() const { return patternHSpace_; }
  double patternVSpace() const { return patternVSpace_; }
  // Remembers a text that the subclass shows itself.
  void rememberText(const std::string& text) { text_ = text; }
  // The lines, or how they look, have changed.
  virtual void contentChanged() {}
  void onTouch(UITouchEvent& event);

 private:
  void layOut();
  void placeLines();
  void showFilters();
  void showBorder();
  void showLayoutText(const XmlNode& layout);

  TextFormat format_;
  std::string text_;
  std::string patternText_;
  std::vector<TextItem> items_;  // what is shown
  StyledText run_;               // … where it is no plain text
  std::vector<std::shared_ptr<TextLine>> lines_;
  uint32_t textAlign_ = CENTER_BORDER | WEST_BORDER;
  bool isJustified_ = false;
  bool isPlain_ = false;  // what is shown is a plain text
  bool wordWrap_ = false;
  bool isBalanced_ = false;
  bool vStretch_ = false;
  bool isColorful_ = false;
  bool isGrey_ = false;
  bool isPressed_ = false;
  bool isLow_ = false;    // see FontCorrections
  bool isStale_ = false;  // the next text is laid out, also when it is the same
  std::optional<GlowFilter> outline_;
  std::optional<ShadowFilter> shadow_;
  std::shared_ptr<DisplayShape> border_;
  double textWidth_ = 0, textHeight_ = 0;
  double composeWidth_ = 0, composeHeight_ = 0;
  double vSpaceRatio_ = SPACE_RATIO;
  double patternHSpace_ = 0, patternVSpace_ = 0;
  uint32_t renderLayer_ = 90;
  std::shared_ptr<XmlNode> xml_;
};

// 0xRRGGBB of "#RRGGBB" or a number; nothing for other texts.
std::optional<uint32_t> parseColor(std::string_view text);
// What a layout's text has around its letters.
std::optional<GlowFilter> outlineOf(const XmlNode& layout);

}  // namespace karvo
