/*
 * Shows a view's picture through one GPU sprite. createSprite2D picks the source, which is a given
 * texture, else an atlas frame, else a file, and hands the finished sprite to setSprite2D, which
 * puts it into the parent's group if the view is attached. Most later changes only set fields and
 * ask for an update; updatePrimitive then carries position, alpha, size and shown part over to the
 * sprite. A picture by address takes the same way once its loader completes, and a missing one
 * gets a placeholder texture.
 */
#include "ui/display/UIImage.h"

#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "base/ZQUtility.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Group.h"
#include "media/display/Picture.h"
#include "ui/MissingPicture.h"
#include "ui/UISprite.h"
#include "ui/UIWindow.h"

namespace karvo {

namespace {

// Only the texture is replaced, so the sprite keeps its place, size and layer.
void showMissing(Sprite2D& sprite, const std::string& name) {
  logWarning("There is no picture {}", name);
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(missingPicture()->image(), false);
  sprite.setDiffuseMap(std::move(texture));
}

}  // namespace

// The assistive touch setting skips both tests. Otherwise the view must use visibility and the
// sprite must have no controllers, or the view's alpha would overwrite a running fade.
bool canSetAlpha(const UIView& view, const Sprite2D& sprite) {
  return configuration().ENABLE_ASSISTIVE_TOUCH || (view.useVisibility() && sprite.numControllers() == 0);
}

// Rounds both edges and takes the size from their difference, so pictures that share an edge meet
// without a gap. With x 10.4 and width 20.3 the edges are 10 and 31 and the width is 21; rounded
// by itself it would be 20.
void placeSprite(Sprite2D& sprite, double x, double y, double width, double height) {
  const double left = std::round(x), top = std::round(y);
  sprite.setArea(left, top, std::round(x + width) - left, std::round(y + height) - top);
}

UIImage::UIImage() { UIView::setTouchable(false); }

UIImage::~UIImage() = default;

std::shared_ptr<AtlasTextureResource> UIImage::getAtlasTextureResource(const std::string& frameName) const {
  return findAtlas(*this, frameName);
}

// ---- The sprite

void UIImage::createSprite2D(std::string_view cut, double cutX, double cutY, std::shared_ptr<TextureResource> texture,
                             bool noFixd) {
  uint32_t renderLayer = RenderLayer::SPRITE2D_LAYER;
  std::shared_ptr<Sprite2D> sprite;
  auto atlas = texture ? nullptr : getAtlasTextureResource(filename);
  // Lets go of an earlier file's error event, which would otherwise put the placeholder on the new
  // sprite.
  onFileError_.reset();
  if (texture) {
    sprite = Sprite2D::createFromTextureResource(std::move(texture), x(), y(), useVisibility());
    sprite->material()->setProperty(BasicProperties::DIFFUSE_FORMAT, 0);
  } else if (atlas) {
    if (atlas->layer() != AtlasTextureResource::NO_LAYER) renderLayer = atlas->layer();
    sprite =
        Sprite2D::createFromAtlasTextureResource(*atlas, filename, x(), y(), useVisibility(), cut, cutX, cutY, noFixd);
    sprite->material()->setProperty(BasicProperties::DIFFUSE_FORMAT, atlas->format());
    if (!atlas->premultipliedAlpha()) sprite->material()->setProperty(BasicProperties::BLENDING, Blending::ALPHA);
    const Point2D zoom = UIWindow::getFixedZoomFactor(atlas->userData());
    sprite->setArea(x(), y(), sprite->width() * zoom.x, sprite->height() * zoom.y);
  } else {
    renderLayer = RenderLayer::SPRITE2D_TOP_LAYER;
    sprite = std::make_shared<Sprite2D>(x(), y(), width(), height(), nullptr, useVisibility());
    sprite->setName(filename);
    auto* resources = ResourceController::instance();
    auto loader = resources ? resources->getUIImageTexture(filename, sprite.get()) : nullptr;
    // No loader, or one that ended without content, means the placeholder at once. One that still
    // runs is watched for its error, and one that ended with content needs nothing more here.
    if (!loader || (loader->isComplete() && !loader->hasContent())) {
      showMissing(*sprite, filename);
    } else if (!loader->isComplete()) {
      onFileError_ = loader->error.add([this](ILoader&, uint32_t, const std::string&) {
        if (sprite_) showMissing(*sprite_, filename);
      });
    }
  }
  // A layer from the XML goes before that of the atlas or the file. Sprites with visibility stand
  // one higher, so an imagelayer of 30 gives 31 for them.
  if (imageLayer_ != 0) renderLayer = imageLayer_;
  sprite->setLayer(useVisibility() ? renderLayer + 1 : renderLayer);
  if (atlas && showTime_ > 0) atlas->createShowTime(*sprite, showTime_);
  if (flipU_) sprite->filpU(true);
  if (flipV_) sprite->filpV(true);
  sprite->setVisible(visible());
  // A width of 0 means that none was set: the sprite keeps the one it was made with, and
  // setSprite2D copies it to the view. The height works alike.
  if (width() != 0) {
    sprite->setWidth(width());
    // A frame 32 wide repeats 4 times over a width of 128.
    if (isTiled_ && atlas) sprite->repeatU(width() / atlas->getFrameWidth(filename));
  }
  if (height() != 0) {
    sprite->setHeight(height());
    if (isTiled_ && atlas) sprite->repeatV(height() / atlas->getFrameHeight(filename));
  }
  if (useVisibility()) sprite->setAlpha(computedAlpha());
  if (rotateRadians != 0) sprite->setRotate(rotateRadians);
  setSprite2D(std::move(sprite));
}

// The old sprite leaves its group before the new one enters, and null only removes. The view takes
// its size from the new sprite. The highlight is forgotten because its controller sits on the old
// one; addHLController has to be called again.
void UIImage::setSprite2D(std::shared_ptr<Sprite2D> sprite) {
  if (sprite_) sprite_->setParent(nullptr);
  sprite_ = std::move(sprite);
  highlight_ = nullptr;
  if (!sprite_) return;
  if (isAttached_) parent()->group3D()->addChild(sprite_);
  setWidth(sprite_->width());
  setHeight(sprite_->height());
  setNeedUpdatePrimitive(true);
}

// Without a sprite only the name is kept, for a later createSprite2D.
void UIImage::setFrame(const std::string& frameName) {
  filename = frameName;
  if (!sprite_) return;
  if (auto atlas = getAtlasTextureResource(frameName)) {
    Sprite2D::setAtlasFrame(*sprite_, *atlas, frameName);
    sprite_->setDiffuseMap(atlas->textureResource());
  } else {
    showMissing(*sprite_, frameName);
  }
  setNeedUpdatePrimitive(true);
}

void UIImage::setTiledWidth(double width) {
  if (!sprite_) return;
  auto atlas = getAtlasTextureResource(filename);
  sprite_->setWidth(width);
  sprite_->repeatU(1);
  // Without an atlas the sprite's own frame is the measure. A frame 50 wide over a width of 125
  // repeats 2.5 times.
  sprite_->repeatU(width / (atlas ? atlas->getFrameWidth(filename) : sprite_->frameWidth()));
  setWidth(width);
}

void UIImage::setTileHeight(double height) {
  if (!sprite_) return;
  auto atlas = getAtlasTextureResource(filename);
  sprite_->setHeight(height);
  sprite_->repeatV(1);
  sprite_->repeatV(height / (atlas ? atlas->getFrameHeight(filename) : sprite_->frameHeight()));
  setHeight(height);
}

// 0 becomes 0.001, and 1.7 becomes 1.
static double limitPercent(double percent) { return std::clamp(percent, 0.001, 1.0); }

void UIImage::setWidthPercent(double percent) {
  // Compared after limiting, so 1.2 on a full picture asks for no update.
  if (limitPercent(percent) == widthPercent_) return;
  widthPercent_ = limitPercent(percent);
  setNeedUpdatePrimitive(true);
}

void UIImage::setHeightPercent(double percent) {
  if (limitPercent(percent) == heightPercent_) return;
  heightPercent_ = limitPercent(percent);
  setNeedUpdatePrimitive(true);
}

void UIImage::rotateBy(double angle, double centerX, double centerY) {
  // The screen's y points down.
  const Point2D center = absCenterPos();
  // The offset is turned with y pointing up and then flipped back. A quarter turn takes a centre
  // 10 to the right of the point to 10 above it.
  const Point2D turned = ZQUtility::rotatePoint({center.x - centerX, centerY - center.y}, angle);
  setAbsCenterPos({centerX + turned.x, centerY - turned.y});
  if (!sprite_) return;
  sprite_->setRotate(angle);
  updatePrimitive();
}

// A view of 800 by 600 on a screen of 1280 by 720 gives max(1.6, 1.2) = 1.6. Without a window or a
// size the answer is 1, which changes nothing and avoids a division by zero.
double UIImage::missingSize() const {
  const auto* screen = UIWindow::instance();
  if (!screen || width() <= 0 || height() <= 0) return 1;
  return std::max(screen->width() / width(), screen->height() / height());
}

void UIImage::updatePrimitive() {
  UIView::updatePrimitive();
  if (!sprite_) return;
  sprite_->setVisible(visible());
  if (canSetAlpha(*this, *sprite_)) sprite_->setAlpha(computedAlpha());
  const Point2D corner = absPosition();
  // The scale divides by the frame's size, so that must be known. Keeping the ratio goes before
  // covering the screen, and it shows the whole picture whatever the percentages are.
  const bool isFitted = saveRatio() && sprite_->frameWidth() > 0 && sprite_->frameHeight() > 0;
  sprite_->setCovered(isFitted ? 1 : widthPercent_, isFitted ? 1 : heightPercent_);
  if (isFitted) {
    // A frame of 200 by 100 in a view of 100 by 100 gets min(0.5, 1) = 0.5: it is drawn 100 by 50
    // and starts 25 below the top.
    const double scale = std::min(width() / sprite_->frameWidth(), height() / sprite_->frameHeight());
    const double w = sprite_->frameWidth() * scale, h = sprite_->frameHeight() * scale;
    placeSprite(*sprite_, corner.x + (width() - w) / 2, corner.y + (height() - h) / 2, w, h);
  } else if (coversScreen_) {
    // A browser's page may also be smaller than the picture, and would cut its top off.
    const double missing = missingSize(), growth = configuration().isWebBrowser ? missing : std::max(1.0, missing);
    const double w = width() * growth, h = height() * growth;
    // The growth is shared by both sides: 800 grown to 1280 starts 240 to the left of the view's
    // corner.
    placeSprite(*sprite_, corner.x + (width() - w) / 2, corner.y + (height() - h) / 2, w, h);
  } else {
    placeSprite(*sprite_, corner.x, corner.y, width() * widthPercent_, height() * heightPercent_);
  }
}

// ---- The highlight

void UIImage::addHLController() {
  // Only prepares the flash, and playHL starts it. From here on the sprite has a controller, so
  // canSetAlpha usually keeps the view's alpha away from it.
  if (!sprite_) return;
  highlight_ = std::make_shared<AnimationController>(std::vector<std::shared_ptr<Timeline>>{
      std::make_shared<ScalarTimeline>("alpha", std::vector<double>{0, 300, 600, 800},
                                       std::vector<double>{0, 1, 0.9, 0}),
      std::make_shared<BoolenTimeline>("visible", 1100, std::vector<bool>{true, false})});
  highlight_->setTotalTime(1100);
  sprite_->addController(highlight_);
}

void UIImage::playHL(std::function<void()> callback) {
  if (!highlight_) return;
  // The callback of the play before is dropped even when no new one is given.
  highlightStopped_.reset();
  if (callback) {
    highlightStopped_ = highlight_->stopped.add([call = std::move(callback)](AnimationController&) { call(); });
  }
  highlight_->seek(0).play();
}

// Rewinds and stops each animation on the sprite, not just the highlight.
void UIImage::stopHL() {
  if (!sprite_) return;
  for (auto& animation : sprite_->getControllersByType<AnimationController>()) animation->seek(0).stop();
}

void UIImage::restartAnimations() {
  if (!sprite_) return;
  for (auto& animation : sprite_->getControllersByType<AnimationController>()) animation->seek(0).play();
}

// ---- Pictures by address

void UIImage::loadImage(const std::string& key, const std::string& url) {
  // Noted before the request, since loadImageCompleted compares with it and ignores an answer for
  // an older key.
  key_ = key;
  loadResources({{.key = key, .url = url, .bIcon = true}}, [this, key] { loadImageCompleted(key); });
}

void UIImage::loadImageCompleted(const std::string& key) {
  if (key != key_) return;  // another one was asked for meanwhile
  auto picture = std::dynamic_pointer_cast<BitmapDataLoader>(loader(key));
  if (!picture) return;
  const auto& pixels = picture->hasContent() ? picture->picture() : missingPicture();
  // Only a size that is still 0 comes from the picture; one that was set stays.
  if (width() == 0) setWidth(getAdaptX(pixels->width()));
  if (height() == 0) setHeight(getAdaptY(pixels->height()));
  createSprite2D({}, 0, 0, picture->createTextureResource());
  if (!picture->hasContent()) showMissing(*sprite_, key);
}

// ---- Tree and layouts

void UIImage::addToParent(UIView* parent) {
  UIView::addToParent(parent);
  // setSprite2D uses the parent and its group without a test of its own and relies on this flag.
  isAttached_ = parent->group3D() != nullptr;
  ZQUtility::Assert(isAttached_, "[UIImage][addToParent] " + name() + " is in a container without GPU sprites.");
  if (isAttached_ && sprite_) parent->group3D()->addChild(sprite_);
}

// The sprite is given up, not just detached, so a view that is added again needs a new one.
void UIImage::removeFromParent(bool needDispose) {
  setSprite2D(nullptr);
  isAttached_ = false;
  UIView::removeFromParent(needDispose);
}

void UIImage::dispose() {
  setSprite2D(nullptr);
  // The error callback holds this view, so it goes before the base class is disposed.
  onFileError_.reset();
  highlightStopped_.reset();
  UIView::dispose();
}

void UIImage::setFromXml(const XmlNode& layout) {
  UIView::setFromXml(layout);
  auto isTrue = [&](std::string_view name) { return layout.get(name) == "true"; };
  filename = layout.get("filename");
  if (layout.has("mode")) info = layout.get("mode");
  flipU_ = isTrue("filpu");
  flipV_ = isTrue("filpv");
  isTiled_ = isTrue("tiled");
  coversScreen_ = isTrue("cover");
  showTime_ = layout.number("showtime");
  // Must come before createSprite2D, which gives the flag to the sprite and chooses the layer by
  // it.
  if (showTime_ > 0) setUseVisibility(true);
  rotateRadians = layout.number("rotate") * ZQUtility::DEGREES_TO_RADIANS;
  // Limited before the cast, as a negative number does not fit an unsigned type: -5 becomes 0,
  // which means no layer of its own.
  imageLayer_ = static_cast<uint32_t>(std::clamp(layout.number("imagelayer"), 0.0, 1000.0));
  // A page may grow at any time.
  const bool isWhole = coversScreen_ && configuration().isWebBrowser;
  if (isWhole) rectContribute = false;
  // Comes last, because createSprite2D reads the flips, tiling, layer, show time and rotation set
  // above. Without a name no sprite is made yet.
  if (!filename.empty()) {
    createSprite2D(layout.get("cut"), layout.number("cutx"), layout.number("cuty"), nullptr,
                   isWhole || isTrue("nofixd"));
  }
}

std::optional<double> UIImage::tweenField(TweenField field) const {
  return field == TweenField::widthPercent ? widthPercent_ : UIView::tweenField(field);
}

void UIImage::setTweenField(TweenField field, double value) {
  // Through the setter, so a tween that overshoots to 1.1 stays at 1 and the change is drawn.
  if (field == TweenField::widthPercent) return setWidthPercent(value);
  UIView::setTweenField(field, value);
}

}  // namespace karvo
