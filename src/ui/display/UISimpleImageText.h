#pragma once

#include "ui/display/UIText.h"

namespace karvo {

class Sprite2D;
struct GlyphPattern;

// Numbers and timers that the GPU draws ("simpleimagetext"). The characters of a pattern are drawn once, for all texts
// with that pattern; a new text only moves sprites. Set the format and the outline first, then the pattern, then texts
// made of its characters. Its parent must be a UIViewContainer.
class UISimpleImageText : public UIText {
 public:
  ~UISimpleImageText() override;

  void setPattern(const std::string& characters) override;
  void setText(const std::string& text) override;
  void setText(const StyledText& run) override { setText(run.plain()); }
  void setRenderLayer(uint32_t value) override;

  // Of the characters shown, in pixels.
  double simpleTextWidth() const { return simpleTextWidth_; }
  double simpleTextHeight() const { return simpleTextHeight_; }
  // Those beyond the text's length are hidden.
  const std::vector<std::shared_ptr<Sprite2D>>& glyphs() const { return glyphs_; }

  void setFromXml(const XmlNode& layout) override;
  void screenAdapt(double ws, double hs) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void updatePrimitive() override;
  void dispose() override;

 private:
  void takePattern();
  void showGlyphs();
  Rectangle texelsOf(size_t character) const;

  std::vector<size_t> characters_;  // their places in the pattern
  std::vector<std::shared_ptr<Sprite2D>> glyphs_;
  std::shared_ptr<GlyphPattern> pattern_;
  double simpleTextWidth_ = 0, simpleTextHeight_ = 0;
  bool isChanged_ = false;
  bool isAttached_ = false;
};

}  // namespace karvo
