/*
 * Shows changing text without redrawing it: the characters of a pattern are drawn once into a
 * texture, and each character of the text is a sprite that shows its part of it. setText turns
 * characters into places in the pattern, showGlyphs points the sprites at the matching parts, and
 * updatePrimitive lines them up. takePattern finds or makes the shared GlyphPattern once the base
 * class has lines for the pattern text. Texts with the same pattern text share one texture, which
 * goes when the last of them lets go of it.
 */
#include "ui/display/UISimpleImageText.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Application.h"
#include "base/Utf8.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/scene/Group.h"
#include "media/text/TextLine.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImageText.h"

namespace karvo {

// The drawn characters that texts of one pattern share: those of the text that came first.
struct GlyphPattern {
  // Kept after the first drawing, because another screen ratio needs the line drawn again.
  std::shared_ptr<TextLine> line;
  std::shared_ptr<TextureResource> texture = std::make_shared<TextureResource>();
  std::vector<Rectangle> frames;  // of each character, in design units
  double hSpace = 0, vSpace = 0;  // around the line
  double blurX = 0;
  // Zero until the first drawing; takePattern tells an undrawn pattern by its zoom of 0.
  Point2D ratio{0, 0};  // for which it was drawn
  Point2D zoom{0, 0};   // texels of a design unit
  int sideX = 1, sideY = 1;

  // Runs when the last text that shares the pattern drops it.
  ~GlyphPattern() { texture->dispose(); }

  double width() const { return line->textWidth(); }
  double height() const { return line->lineHeight(); }

  void draw(Point2D pixels) {
    ratio = pixels;
    const double w = ratio.x * (width() + 2 * hSpace), h = ratio.y * (height() + 2 * vSpace);
    sideX = textureSide(w);
    sideY = textureSide(h);
    // At a ratio of 2, a line of 1520 units with its margins needs 3040 pixels but gets 2048, so
    // zoom.x falls to about 1.35. As long as the line fits, zoom equals ratio.
    zoom = {ratio.x * std::min(1.0, sideX / w), ratio.y * std::min(1.0, sideY / h)};
    // Moves the line in by its margins and down to its baseline. The frames are reckoned from the
    // same offsets, so the two must change together.
    const Matrix2D matrix{zoom.x, 0, 0, zoom.y, hSpace * zoom.x, (vSpace + line->ascent()) * zoom.y};
    texture->setContentFromBitmapData(drawToImage(*line, sideX, sideY, matrix), false);
  }
};

namespace {

struct GlyphPatterns {
  // Weak pointers, so that the map does not keep a pattern alive that no text uses.
  std::map<std::string, std::weak_ptr<GlyphPattern>> patterns;
};

}  // namespace

UISimpleImageText::~UISimpleImageText() = default;

void UISimpleImageText::setPattern(const std::string& characters) {
  UIText::setPattern(characters);
  // Sprites and places belong to the old texture and the old order of characters, so they go
  // together with the pattern.
  for (auto& glyph : glyphs_) glyph->setParent(nullptr);
  glyphs_.clear();
  characters_.clear();
  pattern_ = nullptr;
  isChanged_ = true;
}

void UISimpleImageText::setText(const std::string& text) {
  if (text == this->text()) return;
  rememberText(text);
  characters_.clear();
  // In the pattern " 0123456789" the text "42?" becomes the places 5, 3 and 0.
  const std::u32string known = decodeUtf8(patternText());
  for (char32_t character : decodeUtf8(text)) {
    // The pattern begins with a blank, which stands for whatever it lacks.
    const size_t place = known.find(character);
    characters_.push_back(place == std::u32string::npos ? 0 : place);
  }
  // Comes before the update, which expects a sprite for each character once there is a pattern.
  showGlyphs();
  updatePrimitive();
}

void UISimpleImageText::setRenderLayer(uint32_t value) {
  UIText::setRenderLayer(value);
  for (auto& glyph : glyphs_) glyph->setLayer(value);
}

void UISimpleImageText::takePattern() {
  isChanged_ = false;
  // Without lines there is nothing to draw from yet.
  if (lines().empty()) return;
  if (!pattern_) {
    auto& patterns = Application::current()->ensure<GlyphPatterns>().patterns;
    // Entries whose texts have all gone are removed here, or the map would grow with every pattern
    // ever used.
    std::erase_if(patterns, [](auto& entry) { return entry.second.expired(); });
    auto& shared = patterns[patternText()];
    pattern_ = shared.lock();
    if (!pattern_) {
      pattern_ = std::make_shared<GlyphPattern>();
      shared = pattern_;
      pattern_->line = lines().front();
      pattern_->hSpace = patternHSpace();
      pattern_->vSpace = patternVSpace();
      // Without an outline the glow is zero and the frames are just the character bounds with the
      // vertical margin.
      const GlowFilter glow = outline().value_or(GlowFilter{0, 0, 0, 0, 0});
      pattern_->blurX = glow.blurX;
      for (const Rectangle& bounds : pattern_->line->characterBounds()) {
        // Half the blur is added on each side for the glow. The height also takes in both vertical
        // margins, so y already counts from the top of the texture, while x still lacks hSpace,
        // which texelsOf adds.
        pattern_->frames.push_back({bounds.x - glow.blurX / 2, bounds.y + pattern_->line->ascent() - glow.blurY / 2,
                                    bounds.width + glow.blurX, bounds.height + glow.blurY + 2 * pattern_->vSpace});
      }
    }
  }
  // A text that is not shown yet must not spoil the picture for the others.
  if (pattern_->zoom.x == 0 || (window() && pattern_->ratio != screenAdaptRatio())) pattern_->draw(screenAdaptRatio());
  // The view is as large as the whole pattern and not as the text; updatePrimitive aligns the text
  // inside it.
  setWidth(getAdaptX(pattern_->width()) * scaleX());
  setHeight(getAdaptY(pattern_->height()) * scaleY());
  // A new drawing can change the zoom and the texture's sides, so the sprites' frames are set
  // again.
  showGlyphs();
}

void UISimpleImageText::showGlyphs() {
  if (!pattern_) return;
  const std::u32string shown = decodeUtf8(text());
  for (size_t i = 0; i < characters_.size(); ++i) {
    // Sprites are kept for reuse: a longer text adds some, a shorter one hides the surplus at the
    // end.
    if (i >= glyphs_.size()) {
      glyphs_.push_back(std::make_shared<Sprite2D>(0, 0, 1, 1, pattern_->texture, useVisibility()));
      glyphs_.back()->setLayer(renderLayer());
      // addToParent has already run for an attached text, so a sprite made later has to be added
      // here.
      if (isAttached_) parent()->group3D()->addChild(glyphs_.back());
    }
    glyphs_[i]->setName(text() + ":" + encodeUtf8({&shown[i], 1}));
    const Rectangle texels = texelsOf(characters_[i]);
    glyphs_[i]->setFrame(texels.x, texels.y, texels.width, texels.height, pattern_->sideX, pattern_->sideY);
  }
  for (size_t i = characters_.size(); i < glyphs_.size(); ++i) glyphs_[i]->setVisible(false);
}

void UISimpleImageText::updatePrimitive() {
  setNeedUpdatePrimitive(false);
  if (isChanged_) takePattern();
  if (!pattern_) return;
  simpleTextWidth_ = simpleTextHeight_ = 0;
  for (size_t character : characters_) {
    const Rectangle& frame = pattern_->frames[character];
    // With a blur of 4, a character 10 wide has a frame of 14 and moves the next one on by 12, so
    // neighbouring glows overlap by 2.
    simpleTextWidth_ += getAdaptX(frame.width - pattern_->blurX / 2);
    simpleTextHeight_ = getAdaptY(frame.height - 2 * pattern_->vSpace);
  }
  // In a view of 200, a text of 120 leaves 80: it starts at 0 with the west border, at 80 with the
  // east one and at 40 otherwise. A text wider than the view gets a negative rest and, when
  // centred, sticks out on both sides.
  const double rest = width() - simpleTextWidth_;
  const Point2D corner = absPosition();
  double x = corner.x + (isBorder(WEST_BORDER) ? 0 : isBorder(EAST_BORDER) ? rest : rest / 2);
  for (size_t i = 0; i < characters_.size(); ++i) {
    const Rectangle& frame = pattern_->frames[characters_[i]];
    auto& glyph = *glyphs_[i];
    // Texels fall on pixels: the frame begins on a whole one, a little before the character.
    const Rectangle texels = texelsOf(characters_[i]);
    // Screen pixels for one texel: 1 while zoom equals ratio, more where the texture's largest
    // side forced a smaller drawing.
    const Point2D size = screenAdaptRatio() / pattern_->zoom;
    // If the frame starts at texel 10.4, its part begins at 10, so at one pixel for each texel the
    // sprite starts 0.4 before x.
    const double left = x + texels.x * size.x - getAdaptX(frame.x + pattern_->hSpace);
    // The offset inside the texture is kept, so that low and high characters stand correctly on
    // their common line.
    const double top = corner.y + texels.y * size.y;
    glyph.setArea(std::round(left), std::round(top), texels.width * size.x, texels.height * size.y);
    glyph.setVisible(visible());
    if (canSetAlpha(*this, glyph)) glyph.setAlpha(computedAlpha());
    x += getAdaptX(frame.width - pattern_->blurX / 2);
  }
}

Rectangle UISimpleImageText::texelsOf(size_t character) const {
  const Rectangle& frame = pattern_->frames[character];
  const Point2D zoom = pattern_->zoom;
  // Rounded outwards so that no edge of the glow is cut: 10.4 to 22.3 becomes 10 with a width of
  // 13. A glow wider than the margin would begin before the texture, so the start is held at 0.
  const double left = std::max(0.0, std::floor((frame.x + pattern_->hSpace) * zoom.x));
  const double top = std::max(0.0, std::floor(frame.y * zoom.y));
  return {left, top, std::ceil((frame.x + frame.width + pattern_->hSpace) * zoom.x) - left,
          std::ceil((frame.y + frame.height) * zoom.y) - top};
}

// ---- Tree

void UISimpleImageText::setFromXml(const XmlNode& layout) {
  UIText::setFromXml(layout);
  if (layout.has("textlayer"))
    setRenderLayer(static_cast<uint32_t>(std::clamp(layout.number("textlayer"), 0.0, 1000.0)));
}

void UISimpleImageText::screenAdapt(double ws, double hs) {
  UIText::screenAdapt(ws, hs);
  // Each text marks itself, because a redraw by one of them changes the shared texture and the
  // others must set their frames again.
  isChanged_ = true;
}

void UISimpleImageText::addToParent(UIView* parent) {
  UIText::addToParent(parent);
  // The sprites show the text, so the 2D group of the base class would only show the pattern
  // beside them.
  group2D().removeFromParent();
  isAttached_ = parent->group3D() != nullptr;
  for (auto& glyph : glyphs_) {
    if (isAttached_) parent->group3D()->addChild(glyph);
  }
}

void UISimpleImageText::removeFromParent(bool needDispose) {
  // The sprites are kept for the next addToParent. Clearing isAttached_ stops showGlyphs from
  // reaching for a parent meanwhile.
  for (auto& glyph : glyphs_) glyph->setParent(nullptr);
  isAttached_ = false;
  UIText::removeFromParent(needDispose);
}

void UISimpleImageText::dispose() {
  for (auto& glyph : glyphs_) glyph->setParent(nullptr);
  glyphs_.clear();
  // Gives up this text's share of the pattern; other texts that use it keep their texture.
  pattern_ = nullptr;
  UIText::dispose();
}

}  // namespace karvo
