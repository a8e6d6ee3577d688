/*
 * Shows one picture as up to nine stretched bitmaps in a display group that is laid out in design
 * units, while the view keeps its own adapted size. Every picture goes through setFileName: a lent
 * one is looked up at once, while loadImage first fetches one, registers it under its key and then
 * asks for it by that name. setPicture cuts the pieces, layOut stretches them and takeSize hands
 * the result back to the view. Position, fit and alpha wait for updatePrimitive. imagename_ holds
 * the name wanted last, and answers for other keys are dropped.
 */
#include "ui/display/UIImage2D.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Log.h"
#include "base/Reports.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourcePaths.h"
#include "media/display/DisplayBitmap.h"
#include "system/Device.h"
#include "system/Network.h"
#include "ui/MissingPicture.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"

namespace karvo {

UIImage2D::UIImage2D() : sprite_(std::make_shared<DisplayGroup>()) {
  setTouchable(false);
  sprite_->setTouchable(false);
}

UIImage2D::~UIImage2D() = default;

// ---- The picture

void UIImage2D::setFileName(const std::string& name) {
  imagename_ = name;
  auto picture = getResourceOwner(name);
  // An empty name that finds nothing just clears the picture; any other unknown name is logged and
  // gets a substitute.
  if (!picture && !name.empty()) {
    logWarning("No view lends the picture {} to {}", name, this->name());
    picture = missingPicture();
  }
  setPicture(std::move(picture));
  takeSize();
}

// The old pieces go first, so a null picture leaves the group empty. shownWidth_ and shownHeight_
// then keep their last values.
void UIImage2D::setPicture(PicturePtr picture) {
  picture_ = std::move(picture);
  pieces_.clear();
  sprite_->removeAll();
  if (!picture_) return;
  const double width = picture_->width(), height = picture_->height();
  // Middle, first, last.
  const Span columns[] = {
      {slices_.left, width - slices_.left - slices_.right}, {0, slices_.left}, {width - slices_.right, slices_.right}};
  // In a picture 100 high with slices of 10 above and 20 below, the middle starts at 10 and is 70
  // high, and the last starts at 80 and is 20 high.
  const Span rows[] = {{slices_.top, height - slices_.top - slices_.bottom},
                       {0, slices_.top},
                       {height - slices_.bottom, slices_.bottom}};
  // The middle, then the four edges, then the four corners, so that corners lie on top where
  // pieces overlap.
  static constexpr std::pair<int, int> order[] = {{0, 0}, {1, 0}, {2, 0}, {0, 1}, {0, 2},
                                                  {1, 1}, {2, 1}, {1, 2}, {2, 2}};
  for (auto& [column, row] : order) {
    const Rectangle part{columns[column].start, rows[row].start, columns[column].length, rows[row].length};
    // Without slices only the middle has an area, and the picture stays a single bitmap.
    if (isEmpty(part)) continue;
    pieces_.push_back({std::make_shared<DisplayBitmap>(picture_, part), column, row});
    pieces_.back().bitmap->setSmooth(isSmooth_);
    sprite_->add(pieces_.back().bitmap);
  }
  // On an axis where the view has no size yet, the picture's own size is used.
  layOut(this->width() > 0 ? getAntiAdaptX(this->width()) : width,
         this->height() > 0 ? getAntiAdaptY(this->height()) : height);
}

// Places the pieces over a size, so that the group itself stays in design units, as masks need it.
void UIImage2D::layOut(double width, double height) {
  shownWidth_ = width;
  shownHeight_ = height;
  const auto& [left, right, top, bottom] = slices_;
  // With slices of 10 and 20 over a width of 200, the middle gets 170 and the last starts at 180.
  // Over a width of 25 the middle would get -5, which is cut to 0 below, and the last starts at 5,
  // over the first.
  const Span columns[] = {{left, width - left - right}, {0, left}, {width - right, right}};
  const Span rows[] = {{top, height - top - bottom}, {0, top}, {height - bottom, bottom}};
  for (auto& piece : pieces_) {
    const Span& column = columns[piece.column];
    const Span& row = rows[piece.row];
    piece.bitmap->setPosition(column.start, row.start);
    piece.bitmap->setWidth(std::max(0.0, column.length));
    piece.bitmap->setHeight(std::max(0.0, row.length));
  }
}

// An axis that was never laid out is left alone, so the view does not shrink to nothing on it.
void UIImage2D::takeSize() {
  if (shownWidth_ > 0) setWidth(getAdaptX(shownWidth_));
  if (shownHeight_ > 0) setHeight(getAdaptY(shownHeight_));
  setNeedUpdatePrimitive(true);
}

void UIImage2D::setColor(std::string_view color) {
  if (!color.starts_with('#')) return;
  const auto tint = parseColor(color);
  if (!tint) return;
  for (auto& piece : pieces_) piece.bitmap->setTint(*tint);
}

// The sign of the group's scale is the only record of a flip. Whatever sets that scale has to keep
// the sign.
bool UIImage2D::filpu() const { return sprite_->scaleX() < 0; }
bool UIImage2D::filpv() const { return sprite_->scaleY() < 0; }

void UIImage2D::setFilpu(bool flip) {
  if (flip == filpu()) return;
  // A mirrored group extends to the left of its position. The update asked for here moves it to
  // the other edge and puts the fitted scale back.
  sprite_->setScaleX(flip ? -1 : 1);
  setNeedUpdatePrimitive(true);
}

void UIImage2D::setFilpv(bool flip) {
  if (flip == filpv()) return;
  sprite_->setScaleY(flip ? -1 : 1);
  setNeedUpdatePrimitive(true);
}

void UIImage2D::setXmlWidth(double width) {
  xmlWidth_ = width;
  // Zero keeps the present layout; a picture loaded later then brings its own width.
  if (width > 0) layOut(width, shownHeight_);
}

void UIImage2D::setXmlHeight(double height) {
  xmlHeight_ = height;
  if (height > 0) layOut(shownWidth_, height);
}

void UIImage2D::setScaleX(double scale) {
  UIViewContainer2D::setScaleX(scale);
  // The pieces are stretched to the new width instead of scaling the group, whose scale already
  // carries the flip and the fit.
  layOut(getAntiAdaptX(width()), shownHeight_);
}

void UIImage2D::setScaleY(double scale) {
  UIViewContainer2D::setScaleY(scale);
  layOut(shownWidth_, getAntiAdaptY(height()));
}

void UIImage2D::updatePrimitive() {
  UIViewContainer2D::updatePrimitive();
  // Where the screen stretches one side more, a picture that keeps its proportions leaves the rest of it free.
  const double least = std::min(getAdaptX(), getAdaptY());
  // With ratios of 2 across and 1.5 down, fit is 0.75 by 1, which leaves 0.125 of the width free
  // on either side.
  const Point2D fit = saveRatio() ? Point2D(least / getAdaptX(), least / getAdaptY()) : Point2D(1);
  sprite_->setScale(filpu() ? -fit.x : fit.x, filpv() ? -fit.y : fit.y);
  const Point2D free = (Point2D(1) - fit) / 2.0;
  // With a shown width of 100 and 0.125 free, the group starts at 12.5. Mirrored, it starts at
  // 87.5 and reaches back to 12.5, so both cover the same area.
  sprite_->setPosition(getAntiAdaptX(x()) + shownWidth_ * (filpu() ? 1 - free.x : free.x),
                       getAntiAdaptY(y()) + shownHeight_ * (filpv() ? 1 - free.y : free.y));
  sprite_->setVisible(visible());
  sprite_->setAlpha(computedAlpha());
}

void UIImage2D::resized(double width, double height) {
  const Point2D before(this->width(), this->height());
  UIViewContainer2D::resized(width, height);
  // The sizes are compared after the base class has had its say, so pieces are only laid out again
  // when the view really changed.
  if (Point2D(this->width(), this->height()) == before) return;
  layOut(getAntiAdaptX(this->width()), getAntiAdaptY(this->height()));
}

// ---- Loading

void UIImage2D::loadImage(const std::string& key, const std::string& url, const std::string& replaceUrl, bool isIcon) {
  // Asking again for a key that has a loader changes nothing. An unfinished fetch for another key
  // is given up before the new one starts.
  if (auto current = loader(imagename_)) {
    if (key == imagename_) return;
    if (!current->isComplete()) loaderReset(imagename_);
  }
  imagename_ = key;
  // The network may answer long after this view has gone.
  auto arrived = [weak = weak_from_this(), key](ByteArrayLoader& picture) {
    auto self = std::static_pointer_cast<UIImage2D>(weak.lock());
    if (!self || self->disposed()) return;
    // The picture comes with its own loader, which must stand under the key before
    // loadImageCompleted asks for it.
    self->setLoader(key, std::static_pointer_cast<ByteArrayLoader>(picture.shared_from_this()));
    self->loadImageCompleted(key);
  };
  loadResources({{key, url, replaceUrl, std::move(arrived), isIcon}}, [this, key] { loadImageCompleted(key); });
}

void UIImage2D::loadLegionIcon(uint32_t icon, std::string_view size) {
  // Icon 0 is logged with a stack trace and shown as icon 1. Icon 7 in size "64" gets the key
  // Legion_Flag_7_64 and the file 7_64.png.
  if (icon == 0) {
    ClientLog::push("ERROR", "LegionIcon", "icon is 0!" + getStackTrace());
    icon = 1;
  }
  loadImage(fmt::format("Legion_Flag_{}_{}", icon, size),
            fmt::format("{}ui/legionflag/{}_{}.png", ResourcePaths::RES_PATH, icon, size), {}, true);
}

void UIImage2D::loadImageCompleted(const std::string& key) {
  if (key != imagename_) return;  // another one was asked for meanwhile
  auto picture = getBitmapDataResource(key);
  // setFileName looks the picture up by its name, so it is registered first. The view's size is
  // also set before that call, because setPicture lays the pieces over it.
  addResource(key, picture);
  const bool isPortrait = loader(key)->isFacebookIcon();
  // A portrait with a width of its own takes that place; otherwise a room of 60 by 40 makes it a
  // square of 40. In the last case each axis takes the layout's size if it is above zero, else the
  // picture's.
  if (isPortrait && facebookIconWidth > 0) {
    setWidth(getAdaptX(facebookIconWidth));
    setHeight(getAdaptY(facebookIconheight));
    setAlignPointPosition({getAdaptX(facebookIconX), getAdaptY(facebookIconY)});
  } else if (isPortrait && std::min(xmlWidth_, xmlHeight_) > 0) {
    // Without a place of its own it takes the room of a flag, but stays square.
    setWidth(getAdaptX(std::min(xmlWidth_, xmlHeight_)));
    setHeight(getAdaptY(std::min(xmlWidth_, xmlHeight_)));
  } else {
    setWidth(getAdaptX(xmlWidth_ > 0 ? xmlWidth_ : picture->width()));
    setHeight(getAdaptY(xmlHeight_ > 0 ? xmlHeight_ : picture->height()));
  }
  setFileName(key);
  // Until it has its new place.
  sprite_->setVisible(false);
}

// ---- Tree and layouts

void UIImage2D::addToParent(UIView* parent) {
  UIViewContainer2D::addToParent(parent);
  // Added after the base class has done its part, so the pieces come above the view's own group.
  parent->group2D().add(sprite_);
}

void UIImage2D::removeFromParent(bool needDispose) {
  // The group hangs in the parent's group and not in this view's, so it has to be taken out
  // separately.
  sprite_->removeFromParent();
  UIViewContainer2D::removeFromParent(needDispose);
}

void UIImage2D::setFromXml(const XmlNode& layout) {
  UIViewContainer2D::setFromXml(layout);
  // Slices and smoothing are used while the pieces are cut, so they are read before any picture is
  // set below.
  slices_ = {layout.number("sliceL"), layout.number("sliceR"), layout.number("sliceT"), layout.number("sliceB")};
  isSmooth_ = layout.get("smoothing") == "true";
  xmlWidth_ = width();
  xmlHeight_ = height();
  facebookIconWidth = layout.number("facebookIconWidth");
  facebookIconheight = layout.number("facebookIconheight");
  facebookIconX = layout.number("facebookIconX");
  facebookIconY = layout.number("facebookIconY");
  // A web address is both key and source. An icon has its file name as key and comes from the icon
  // folder; any other name is looked up among the lent pictures.
  if (auto& file = layout.get("filename"); isWebAddress(file)) {
    loadImage(file, file, {}, true);
  } else if (layout.get("isicon") == "true" && !file.empty()) {
    loadImage(file, fmt::format("{}baseui/icon/{}", ResourcePaths::RES_PATH, file), {}, true);
  } else if (!file.empty()) {
    setFileName(file);
  }
  if (auto& mode = layout.get("mode"); !mode.empty()) info = mode;
  setFilpu(layout.get("filpu") == "true");
  setFilpv(layout.get("filpv") == "true");
  if (auto* window = UIWindow::instance(); window && layout.get("fullscreen") == "true") {
    // This replaces the size that the picture or the layout gave, and takeSize below passes it on
    // to the view.
    const Point2D design = window->defaultScreenResolution();
    layOut(design.x, design.y);
  }
  sprite_->setRotation(layout.number("rotation"));
  takeSize();
}

}  // namespace karvo
