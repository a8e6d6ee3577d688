/*
 * Draws a rectangle of a texture, the frame, over an area of the screen. The frame becomes the
 * rows u_ and v_, which map the unit quad to texture coordinates, and a mask becomes limits in
 * those same coordinates. A new frame or area passes through updateMask(), which calls
 * updateShown() when the sprite enters or leaves its mask. width_ and height_ keep the real size,
 * while the size in rectangle_ drops to zero for a hidden sprite. Repeats and flips must follow
 * setFrame(), which rebuilds both rows.
 */
#include "engine/graphics/Sprite2D.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "base/EngineSettings.h"
#include "base/ZQUtility.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/TextureResource.h"

namespace karvo {

namespace {
// Limits so far out that no texture coordinate reaches them, which stands for "no mask".
constexpr float kFar = 2147483648.0f;
const glm::vec4 kNoClip(-kFar, -kFar, kFar, kFar);

// Copies the properties into a new material, so a later setLayer() on one sprite leaves others
// alone. Null gives an empty material.
std::shared_ptr<Material> spriteMaterial(const Properties* properties) {
  auto material = std::make_shared<Material>();
  if (properties) material->add(*properties);
  return material;
}
}  // namespace

Sprite2D::Sprite2D(double x, double y, double width, double height, std::shared_ptr<TextureResource> texture,
                   bool useVisibility, const Properties* properties)
    : Mesh("Sprite2D", nullptr, spriteMaterial(properties)),
      texture_(std::move(texture)),
      rectangle_{x, y, width, height},
      width_(width),
      height_(height),
      realMask_(kNoClip),
      useVisibility_(useVisibility) {
  // Frame and image have the same size here, so the whole texture is shown however large it is.
  setFrame(0, 0, width, height, width, height);
}

std::shared_ptr<Sprite2D> Sprite2D::createFromTextureResource(std::shared_ptr<TextureResource> texture, double x,
                                                              double y, bool useVisibility) {
  // The size is read before the pointer is moved into the sprite. The texture must not be null.
  double width = texture->width(), height = texture->height();
  return std::make_shared<Sprite2D>(x, y, width, height, std::move(texture), useVisibility);
}

std::shared_ptr<Sprite2D> Sprite2D::createFromAtlasTextureResource(const AtlasTextureResource& atlas,
                                                                   std::string_view frameName, double x, double y,
                                                                   bool useVisibility, std::string_view cut,
                                                                   double cutX, double cutY, bool noFixd) {
  auto sprite = std::make_shared<Sprite2D>(x, y, atlas.getFrameWidth(frameName), atlas.getFrameHeight(frameName),
                                           atlas.textureResource(), useVisibility);
  setAtlasFrameDependsDevice(*sprite, atlas, frameName, cut, cutX, cutY, noFixd);
  return sprite;
}

namespace {
const Rectangle& frameOf(const AtlasTextureResource& atlas, std::string_view name) {
  if (auto* frame = atlas.getFrame(name)) return *frame;
  throw std::invalid_argument(fmt::format("The atlas has no picture '{}'.", name));
}
}  // namespace

// Swaps the picture but keeps the sprite's area, so a frame of another size is stretched to fit.
// Throws if the atlas lacks the name.
void Sprite2D::setAtlasFrame(Sprite2D& sprite, const AtlasTextureResource& atlas, std::string_view frameName) {
  auto& frame = frameOf(atlas, frameName);
  sprite.setName(std::string(frameName));
  sprite.setFrame(frame.x, frame.y, frame.width, frame.height, atlas.imageWidth(), atlas.imageHeight());
}

// Also resizes the sprite to the frame, after trimming what exceeds the design screen less cutX
// and cutY. Nothing is trimmed with noFixd or before a GraphicsController exists.
void Sprite2D::setAtlasFrameDependsDevice(Sprite2D& sprite, const AtlasTextureResource& atlas,
                                          std::string_view frameName, std::string_view cut, double cutX, double cutY,
                                          bool noFixd) {
  // A copy, because the trimming below must not alter the atlas.
  auto frame = frameOf(atlas, frameName);
  double excessWidth = 0, excessHeight = 0;
  if (auto* graphics = GraphicsController::instance(); graphics && !noFixd) {
    excessWidth = std::max(0.0, frame.width - (graphics->designScreen.x - cutX));
    excessHeight = std::max(0.0, frame.height - (graphics->designScreen.y - cutY));
  }
  frame.width -= excessWidth;
  frame.height -= excessHeight;
  // cut names the side that loses pixels. For a frame 200 too wide, "right" keeps x, "left" moves
  // it by 200, and other values move it by 100 to trim both sides equally.
  frame.x += cut == "right" ? 0 : cut == "left" ? excessWidth : excessWidth / 2;
  frame.y += cut == "down" ? 0 : cut == "up" ? excessHeight : excessHeight / 2;
  sprite.setName(std::string(frameName));
  sprite.setArea(sprite.x(), sprite.y(), frame.width, frame.height);
  // Comes after setArea(), so that its updateMask() sees the new area and the new frame together.
  sprite.setFrame(frame.x, frame.y, frame.width, frame.height, atlas.imageWidth(), atlas.imageHeight());
}

void Sprite2D::setFrame(double x, double y, double width, double height, double imageWidth, double imageHeight) {
  frame_ = {x, y, width, height};
  // A size of zero or less becomes 1, since everything below divides by it.
  imageWidth_ = imageWidth > 0 ? imageWidth : 1;
  imageHeight_ = imageHeight > 0 ? imageHeight : 1;
  // x and y hold the factors for the quad's two coordinates and z the offset. A frame at x 64, 32
  // wide, in an image of 128 gives {0.25, 0, 0.5, 0}, so u runs from 0.5 to 0.75.
  change(u_, {width / imageWidth_, 0, x / imageWidth_, 0});
  change(v_, {0, height / imageHeight_, y / imageHeight_, 0});
  change(isFlippedU_, false);
  change(isFlippedV_, false);
  // The percentages are stored as texture coordinates of the frame, so a new frame has to convert
  // them again.
  setVerticalPercent(verticalPercent_);
  setHorizontalPercent(horizontalPercent_);
  updateMask();
}

void Sprite2D::setArea(double x, double y, double width, double height) {
  // Compares width_ and height_, because the size in rectangle_ is zero while the sprite is
  // hidden.
  if (x == rectangle_.x && y == rectangle_.y && width == width_ && height == height_) return;
  bool isResized = width != width_ || height != height_;
  rectangle_.x = x;
  rectangle_.y = y;
  width_ = width;
  height_ = height;
  // The mask's limits depend on the position too, so a mere move recomputes them.
  if (mask_) updateMask();
  // updateMask() calls this only when the sprite enters or leaves the mask, so a new size needs
  // its own call.
  if (isResized) updateShown();
  isChanged_ = true;
}

Rectangle Sprite2D::rotatedArea() const { return ZQUtility::rotateRectangle(area(), rotate()); }

// visibility_ packs four values into one vector: the horizontal and vertical limits in x and y,
// the angle in z and the alpha in w.
void Sprite2D::setAlpha(double alpha) { change(visibility_.w, static_cast<float>(alpha)); }

void Sprite2D::setRotate(double radians) { change(visibility_.z, static_cast<float>(radians)); }

void Sprite2D::setHorizontalPercent(double percent) {
  horizontalPercent_ = percent;
  // Counted from the left edge: for a frame at 64, 32 wide, in an image of 128, 0.5 gives 80 / 128
  // = 0.625.
  change(visibility_.x, static_cast<float>((frame_.x + frame_.width * percent) / imageWidth_));
}

void Sprite2D::setVerticalPercent(double percent) {
  verticalPercent_ = percent;
  // Counted from the bottom edge: 1 puts the limit at the frame's top and 0 at its bottom.
  change(visibility_.y, static_cast<float>((frame_.y + frame_.height * (1 - percent)) / imageHeight_));
}

void Sprite2D::setCovered(double width, double height) {
  change(coveredWidth_, width);
  change(coveredHeight_, height);
}

void Sprite2D::repeatU(double times) {
  change(isRepeating_, times != 1);
  change(u_.x, (times == 1 ? 1 : u_.x) * static_cast<float>(times));
}

void Sprite2D::repeatV(double times) {
  change(isRepeating_, times != 1);
  change(v_.y, (times == 1 ? 1 : v_.y) * static_cast<float>(times));
}

// Starts at the frame's last column and runs backwards: a frame at 64, 32 wide, in an image of 128
// gets offset 95 / 128 and factor -0.25. False does not undo an earlier flip; setFrame() does.
void Sprite2D::filpU(bool flip) {
  if (!flip) return;
  u_.z = static_cast<float>((frame_.x + frame_.width - 1) / imageWidth_);
  u_.x = -u_.x;
  isFlippedU_ = isChanged_ = true;
}

void Sprite2D::filpV(bool flip) {
  if (!flip) return;
  v_.z = static_cast<float>((frame_.y + frame_.height - 1) / imageHeight_);
  v_.y = -v_.y;
  isFlippedV_ = isChanged_ = true;
}

void Sprite2D::setMask(double x, double y, double width, double height) {
  hasMask_ = true;
  change(mask_, Rectangle{x, y, width, height});
  updateMask();
}

void Sprite2D::clearMask() {
  change(mask_, std::nullopt);
  // Lifts the limits and brings back a sprite that lay outside the mask.
  updateMask();
}

// Sorts the sprite into one of three cases: outside, which hides it; strictly inside, which needs
// no limits; or across an edge, which converts the mask to texture coordinates. Touching an edge
// counts as across.
void Sprite2D::updateMask() {
  bool isInMask = true;
  realMask_ = kNoClip;
  if (mask_) {
    double x = rectangle_.x, y = rectangle_.y;
    const auto& m = *mask_;
    bool isOutside = x > m.right() || y > m.bottom() || x + width_ < m.x || y + height_ < m.y;
    bool isInside = x > m.x && y > m.y && x + width_ < m.right() && y + height_ < m.bottom();
    // A sprite without width or height that is not strictly inside is hidden too, which keeps the
    // divisions below from dividing by zero.
    if (isOutside || (!isInside && (width_ == 0 || height_ == 0))) {
      isInMask = false;
      realMask_ = {0, 0, 0, 1};
    } else if (!isInside) {
      double u = frame_.width / width_, v = frame_.height / height_;
      // For a sprite at 0, 100 wide, showing a frame at 0, 50 wide, in an image of 200, a mask
      // from 20 to 60 gives u = 0.5 and limits of 10 / 200 = 0.05 and 30 / 200 = 0.15.
      realMask_ = {(frame_.x + (m.x - x) * u) / imageWidth_, (frame_.y + (m.y - y) * v) / imageHeight_,
                   (frame_.x + frame_.width + (m.right() - x - width_) * u) / imageWidth_,
                   (frame_.y + frame_.height + (m.bottom() - y - height_) * v) / imageHeight_};
    }
  }
  if (isInMask == isInMask_) return;
  isInMask_ = isInMask;
  updateShown();
}

// Hides the sprite by giving it no size, and restores the size from width_ and height_ once both
// the mask and the node's visibility allow it.
void Sprite2D::updateShown() {
  bool isShown = isInMask_ && computedVisibility();
  rectangle_.width = isShown ? width_ : 0;
  rectangle_.height = isShown ? height_ : 0;
  isChanged_ = true;
}

void Sprite2D::disable(bool isGrey) { change(isGrey_, isGrey); }

void Sprite2D::setDiffuseMap(std::shared_ptr<TextureResource> texture) { change(texture_, texture); }

// The layer lives in the material, under the property that ShaderSettings::read() also looks up.
uint32_t Sprite2D::layer() const {
  auto* layer = material()->getProperty(Property::layer);
  return layer ? layer->code() : RenderLayer::NORMAL_LAYER;
}
void Sprite2D::setLayer(uint32_t layer) { material()->setProperty(Property::layer, layer); }
void Sprite2D::setToBackground() { setLayer(RenderLayer::SPRITE2D_BACKGROUND_LAYER); }
void Sprite2D::setToForeground() { setLayer(RenderLayer::SPRITE2D_FOREGROUND_LAYER); }

NodePtr Sprite2D::cloneNode() const {
  auto copy = std::make_shared<Sprite2D>(x(), y(), width_, height_, texture_, useVisibility_, material().get());
  copy->setName(name());
  // The fields are copied directly, because setFrame() would drop the flips and repeats. The
  // texture is shared with the original.
  copy->frame_ = frame_;
  copy->imageWidth_ = imageWidth_;
  copy->imageHeight_ = imageHeight_;
  copy->horizontalPercent_ = horizontalPercent_;
  copy->verticalPercent_ = verticalPercent_;
  copy->coveredWidth_ = coveredWidth_;
  copy->coveredHeight_ = coveredHeight_;
  copy->u_ = u_;
  copy->v_ = v_;
  copy->visibility_ = visibility_;
  copy->mask_ = mask_;
  copy->hasMask_ = hasMask_;
  copy->isRepeating_ = isRepeating_;
  copy->isFlippedU_ = isFlippedU_;
  copy->isFlippedV_ = isFlippedV_;
  copy->isGrey_ = isGrey_;
  // realMask_ and the shown size are derived rather than copied. Both calls are needed, since
  // updateMask() returns early when the in-mask state stays the same.
  copy->updateMask();
  copy->updateShown();
  return copy;
}

}  // namespace karvo
