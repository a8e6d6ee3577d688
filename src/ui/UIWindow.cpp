/*
 * Chooses how large the game's design area is for a screen and scales the root of the view tree to
 * fit. setResolution asks findClass for a design size and zoom, falls back where none fits, and
 * then hands the current viewport to onResized, which also receives later changes. design_ and
 * zoom_ are the state these steps share; an empty zoom_ means that each axis is stretched on its
 * own. Once a frame, update moves the tweens and then the tree.
 */
#include "ui/UIWindow.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Configuration.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "media/Stage.h"
#include "media/display/DisplayNode.h"
#include "system/Device.h"

namespace karvo {

namespace {

// Each row gives the largest size before the smallest, and the first row that fits wins. 1920x1200
// is still B15, while 1920x1280 is B20.
constexpr UIResolutionAtlas resolutions[] = {
    {"B20", {2560, 1600}, {1920, 1280}, 1024, 768, {2, 2}},
    {"B15", {1920, 1200}, {1440, 960}, 1024, 768, {1.5, 1.5}},
    {"M", {1280, 800}, {960, 640}, 1024, 768, {1, 1}},
    {"IPHONE6P", {2208, 1242}, {2208, 1242}, 1024, 768, {1.15 * 1.5, 1.15 * 1.5}},
    {"IPHONE6", {1334, 750}, {1334, 750}, 1024, 768, {1334.0 / 1136, 750.0 / 640}},
    // Only the browser's page; no device lies in that range.
    {"W", {960, 640}, {4096, 3120}, 0, 0, {1, 1}},
};

constexpr Point2D fallbackDesign{1136, 720};
constexpr Point2D desktopDesign{1280, 720};
constexpr double narrowest = 1024;     // that every screen fits into
constexpr double mostStretched = 1.1;  // that nobody sees

// Both limits are inclusive and both axes must fit. Null sends the caller on to shapes outside the
// table.
const UIResolutionAtlas* findResolution(Point2D size) {
  for (auto& one : resolutions) {
    if (size.x >= one.minResolution.x && size.x <= one.maxResolution.x && size.y >= one.minResolution.y &&
        size.y <= one.maxResolution.y) {
      return &one;
    }
  }
  return nullptr;
}

// Null until there is a GraphicsController; setResolution then works with a size of 0x0.
Viewport* viewport() {
  auto* graphics = GraphicsController::instance();
  return graphics ? graphics->viewport() : nullptr;
}

bool isDesktop() { return !configuration().isMobileDevice && !configuration().isWebBrowser; }

}  // namespace

UIWindow::UIWindow() {
  if (instance()) throw std::logic_error("UIWindow is a singleton");
  setName("window");
}

UIWindow::~UIWindow() = default;

void UIWindow::dispose() {
  // The listener captures this, so it goes before the tree is taken down.
  following_.reset();
  UISprite::dispose();
}

// False leaves design_ and zoom_ as they were, and setResolution supplies the fallback. In a
// browser 1024x768 is just a start, which onResized replaces by the page's size.
bool UIWindow::findClass(Point2D size) {
  if (configuration().isWebBrowser) {
    design_ = {1024, 768};
    zoom_ = Point2D(1, 1);
    isWide_ = isHigh_ = false;
    return true;
  }
  auto* found = findResolution(size);
  if (!found) {
    // Telephones come in shapes that no class knows, most of them wide.
    const double height = fallbackDesign.y, width = height * size.x / size.y;
    // How far the shape is from 1136x720 in either direction. 2340x1080 gives a width of 1560 and
    // a stretch of 1.37, hence a design of 1560x720 at zoom 1.5.
    const double stretch = std::max(width / fallbackDesign.x, fallbackDesign.x / width);
    // The negated comparison also catches 0x0, where 0/0 makes stretch NaN. A desktop is refused
    // here because setResolution retries it with desktopDesign.
    if (isDesktop() || !(stretch > mostStretched)) return false;
    // Enlarges both axes together, so the shape stays: 800x600 gives 960x720 and becomes 1024x768.
    design_ = Point2D(width, height) * std::max(1.0, narrowest / width);
    zoom_ = size / design_;
    isWide_ = design_.x > 1024;
    isHigh_ = design_.y > 768;
    return true;
  }
  // 1920x1080 falls into B15, and dividing by 1.5 gives a design of 1280x720: wide, but not high.
  zoom_ = found->fixedZoomFactor;
  design_ = size / *zoom_;
  isWide_ = design_.x > found->normalWidth;
  isHigh_ = design_.y > found->normalHeight;
  return true;
}

void UIWindow::setResolution(std::optional<Point2D> size) {
  auto* port = viewport();
  const Point2D shown = port ? Point2D(port->width(), port->height()) : Point2D(0, 0);
  bool isFound = findClass(size.value_or(shown));
  if (!isFound && isDesktop()) isFound = findClass(desktopDesign);
  // A 960x640 window would get a design of that size. Dividing by 0.9375 widens it to 1024, and
  // the zoom shrinks by the same factor, so their product still fills the window.
  if (isFound && isDesktop() && design_.x < narrowest) {
    const double shrink = design_.x / narrowest;
    design_ = design_ / shrink;
    zoom_ = *zoom_ * shrink;
  }
  if (!isFound) {
    design_ = fallbackDesign;
    // Without a zoom, onResized divides the viewport by the design: 900x600 gives 0.79 across and
    // 0.83 down.
    zoom_.reset();
    isWide_ = isHigh_ = false;
  }
  if (auto* graphics = GraphicsController::instance()) graphics->designScreen = design_;
  initRect({0, 0, design_.x, design_.y});
  // The listener added below hears of later changes only, so the present size is applied here.
  if (shown.x > 0 && shown.y > 0) onResized(shown.x, shown.y);
  if (port) {
    following_ = port->resized.add([this](Viewport&, uint32_t width, uint32_t height) { onResized(width, height); });
  }
  // Bars fill what the window's shape leaves over.
  if (auto* stage = Stage::instance(); stage && isDesktop()) stage->setAspect(design_.x / design_.y);
}

void UIWindow::onResized(double width, double height) {
  // Keeps the last zoom rather than scaling the tree to nothing.
  if (width <= 0 || height <= 0) return;
  // A browser changes the design and keeps zoom 1, a desktop does the reverse, and a mobile device
  // keeps both.
  if (configuration().isWebBrowser) {
    design_ = {width, height};
    if (auto* graphics = GraphicsController::instance()) graphics->designScreen = design_;
    initRect({0, 0, width, height}, true);
    resized(width, height);
  } else if (isDesktop()) {
    zoom_ = Point2D(width, height) / design_;
  }
  const Point2D zoom = zoom_.value_or(Point2D(width, height) / design_);
  screenAdapt(zoom.x, zoom.y);
}

void UIWindow::screenAdapt(double ws, double hs) {
  UISprite::screenAdapt(ws, hs);
  group2D().setScale(ws, hs);
}

UIWindow::ScreenSize UIWindow::getScreenSize() const {
  auto* device = Device::instance();
  if (!device) return MIDDLE_SCREEN;
  const double inches = std::hypot(device->screenWidth, device->screenHeight) / device->screenDensity;
  // Exactly 4 inches is still small, exactly 7 already big.
  return inches <= 4 ? SMALL_SCREEN : inches < 7 ? MIDDLE_SCREEN : BIG_SCREEN;
}

std::string UIWindow::getResourcePath(const std::string& path) const {
  const size_t at = path.rfind('@');
  if (at == std::string::npos || at + 1 >= path.size() || path[at + 1] != '.') return path;
  return path.substr(0, at + 1) + std::string(resourceSize()) + path.substr(at + 1);
}

// Reads the table by exact name, whatever zoom is in force; unknown names get 1.
Point2D UIWindow::getFixedZoomFactor(std::string_view sizeClass) {
  for (auto& one : resolutions) {
    if (one.size == sizeClass) return one.fixedZoomFactor;
  }
  return {1, 1};
}

// The first atlas with the frame wins, so the vector's order decides between equal names.
std::shared_ptr<AtlasTextureResource> UIWindow::getPublicAtlasTextureResource(const std::string& frameName) const {
  for (auto& atlas : atlasTextureResourceVector) {
    if (atlas->hasFrame(frameName)) return atlas;
  }
  return nullptr;
}

void UIWindow::updateState() {
  // Looks at direct children only.
  for (auto& one : children()) {
    if (dynamic_cast<UIViewContainer2D*>(one.get())) one->setTouchable(one->isEffectiveLayer());
  }
}

void UIWindow::update(double seconds) {
  juggler_.advanceTime(seconds);
  UISprite::update(seconds);
}

}  // namespace karvo
