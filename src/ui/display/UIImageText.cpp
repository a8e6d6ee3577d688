/*
 * Draws a text into a texture and shows it through a sprite in the parent's 3D group, in place of
 * the usual 2D group. Changes to content or screen ratio only set isChanged_; the next
 * updatePrimitive with the text visible redraws the texture and then places the sprite. Sprite and
 * texture are made together on first use and released together in dispose.
 */
#include "ui/display/UIImageText.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/scene/Group.h"
#include "media/display/DisplayNode.h"
#include "ui/display/UIImage.h"

namespace karvo {

// 300 pixels give 512 and 3000 give 2048; anything up to 1 gives 1.
int textureSide(double pixels) {
  int side = 1;
  while (side < pixels && side < 2048) side *= 2;
  return side;
}

UIImageText::~UIImageText() = default;

const std::shared_ptr<Sprite2D>& UIImageText::sprite2D() {
  if (!sprite_) {
    texture_ = std::make_shared<TextureResource>();
    sprite_ = std::make_shared<Sprite2D>(0, 0, width(), height(), texture_, useVisibility());
    sprite_->setLayer(renderLayer());
    // A new texture is empty, so the next update has to draw.
    isChanged_ = true;
  }
  return sprite_;
}

void UIImageText::setRenderLayer(uint32_t value) {
  UIText::setRenderLayer(value);
  // A sprite made later takes the layer when it is created.
  if (sprite_) sprite_->setLayer(value);
}

void UIImageText::setFromXml(const XmlNode& layout) {
  UIText::setFromXml(layout);
  if (layout.has("textlayer"))
    setRenderLayer(static_cast<uint32_t>(std::clamp(layout.number("textlayer"), 0.0, 1000.0)));
}

void UIImageText::screenAdapt(double ws, double hs) {
  // Compared before the base class takes over the new ratio; the same ratio needs no new drawing.
  if (screenAdaptRatio() != Point2D(ws, hs)) isChanged_ = true;
  UIText::screenAdapt(ws, hs);
}

void UIImageText::addToParent(UIView* parent) {
  // The sprite must exist before it can be hung into the parent's group. The 2D group is taken out
  // again below, or the text would appear twice.
  sprite2D();
  UIText::addToParent(parent);
  group2D().removeFromParent();
  if (auto& group = parent->group3D()) group->addChild(sprite_);
}

void UIImageText::removeFromParent(bool needDispose) {
  if (sprite_) sprite_->setParent(nullptr);
  UIText::removeFromParent(needDispose);
}

void UIImageText::dispose() {
  if (sprite_) sprite_->setParent(nullptr);
  if (texture_) texture_->dispose();
  sprite_ = nullptr;
  texture_ = nullptr;
  UIText::dispose();
}

void UIImageText::draw() {
  isChanged_ = false;
  // The texture holds the unscaled text, and the sprite's area brings the scale back. A scale of 0
  // counts as no size, which avoids a division by zero.
  const double w = scaleX() == 0 ? 0 : width() / scaleX(), h = scaleY() == 0 ? 0 : height() / scaleY();
  if (w < 1 || h < 1) return;
  const int sideX = textureSide(w), sideY = textureSide(h);
  // A text longer than any texture is drawn smaller, and stretched again by its sprite.
  const double sampleX = std::min(1.0, sideX / w), sampleY = std::min(1.0, sideY / h);
  texture_->setContentFromBitmapData(
      drawToImage(group2D(), sideX, sideY, Matrix2D::scaling(getAdaptX(sampleX), getAdaptY(sampleY))), false);
  sprite_->setName(text());
  // A width of 3000 gets a side of 2048 and a sample of about 0.68, so the frame is 2048 wide and
  // the sprite stretches it to 3000 again.
  sprite_->setFrame(0, 0, w * sampleX, h * sampleY, sideX, sideY);
}

void UIImageText::updatePrimitive() {
  setNeedUpdatePrimitive(false);
  // A text that has just been hidden still passes once, so that its sprite is hidden too. After
  // that, changes wait in isChanged_ until it is shown.
  if (!sprite_ || (!visible() && !sprite_->visible())) return;
  if (isChanged_ && visible()) draw();
  if (canSetAlpha(*this, *sprite_)) sprite_->setAlpha(computedAlpha());
  const Point2D corner = absPosition();
  if (saveRatio() && sprite_->frameWidth() > 0 && sprite_->frameHeight() > 0) {
    // A frame of 100 by 100 in a view of 200 by 100 keeps scale 1 and is moved 50 to the right.
    // Whole coordinates keep the letters sharp.
    const double scale = std::min(width() / sprite_->frameWidth(), height() / sprite_->frameHeight());
    const double w = sprite_->frameWidth() * scale, h = sprite_->frameHeight() * scale;
    sprite_->setArea(std::trunc(corner.x + (width() - w) / 2), std::trunc(corner.y + (height() - h) / 2), w, h);
  } else {
    sprite_->setArea(std::trunc(corner.x), std::trunc(corner.y), width(), height());
  }
  sprite_->setVisible(visible());
}

}  // namespace karvo
