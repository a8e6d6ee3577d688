/*
 * Builds the two views of the start. The splash puts its white ground, centred logo and, for some
 * platforms, a version line together in its constructor. The loading picture goes step by step:
 * startLoading requests the JSON, then onloadResourcesCompleted registers the atlas with it,
 * builds the layout from XML and starts to listen for the back key. The static methods handle the
 * same two files without an instance.
 */
#include "ui/dialogs/SplashUIBase.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/TextureLoader.h"
#include "media/Input.h"
#include "media/display/DisplayBitmap.h"
#include "media/display/DisplayShape.h"
#include "media/text/DisplayText.h"
#include "ui/EmbedImageResources.h"
#include "ui/UIHooks.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/events/UITouch.h"

namespace karvo {

SplashUIBase::SplashUIBase() {
  setName("splash");
  auto* window = UIWindow::instance();
  // Without a window the layout falls back to 1280 by 720.
  const Point2D screen = window ? window->defaultScreenResolution() : Point2D(1280, 720);
  auto& group = group2D();

  auto white = std::make_shared<DisplayShape>();
  white->setFill(0xFFFFFF);
  white->rectangle(0, 0, screen.x, screen.y);
  group.add(white);

  const auto& config = configuration();
  auto logo = std::make_shared<DisplayBitmap>(EmbedImageResources::getPicture(EmbedImageResources::ZarnLogo));
  // Both sides must be small: 790 by 500 does not count as tiny.
  const bool isTiny = window && window->width() < 800 && window->height() < 480;
  const bool hasZoom = window && window->fixedZoomFactor();
  const bool isFull = hasZoom || (config.PACKAGE_PLATFORM == 0 && config.isMobileDevice && !isTiny);
  // An empty picture is left out, as the scale divides by its size. A logo of 1000 by 500 on 1280
  // by 720 gets max(1.28, 1.44) = 1.44, so its height fits and its width overhangs.
  if (isFull && logo->width() > 0) {
    // A screen of another shape cuts off the picture's edge rather than bend its letters.
    const double scale = std::max(screen.x / logo->width(), screen.y / logo->height());
    logo->setScale(scale, scale);
  }
  logo->setPosition((screen.x - logo->width()) / 2, (screen.y - logo->height()) / 2);
  group.add(logo);
  if (config.PACKAGE_PLATFORM != 0) {
    auto version = XMLResourcesBase::getXMLByName(XMLResourcesBase::VERSION)->get("text") + "v" + config.clientVersion;
    auto line = std::make_shared<DisplayText>(TextContent(version, {"Verdana", 20, 0xD0CABD}), 200);
    line->setPosition(60, 40);  // on the steel, clear of the stripes and the bolt
    group.add(line);
  }
  initRect({0, 0, screen.x, screen.y});
}

namespace {
constexpr char atlasJson[] = "assets/ui/MainUI/loading_background.json";
constexpr char atlasTexture[] = "assets/ui/MainUI/loading_background.atf";
}  // namespace

SplashLoadingUIBase::SplashLoadingUIBase() {
  isPop = true;
  layer = UIViewManager::LOAD_LAYER;  // the bar's, or the back key never gets here
}

std::vector<std::string> SplashLoadingUIBase::resourcesURL() { return {atlasJson, atlasTexture}; }

void SplashLoadingUIBase::preloadResource() {
  ByteArrayLoader::load(atlasJson);
  TextureLoader::load(atlasTexture, false);
}

void SplashLoadingUIBase::unloadResource() {
  auto* library = ResourceLibrary::instance();
  library->removeItem(atlasTexture);
  library->removeItem(atlasJson);
}

void SplashLoadingUIBase::startLoading() { loadResources({{"LoadingUI_JSON", atlasJson}}); }

void SplashLoadingUIBase::onloadResourcesCompleted() {
  // The name must be the one that startLoading gave. The atlas comes before the layout, whose
  // images look up their frames while they are being built.
  addAtlasTextureRes(getJSONResource("LoadingUI_JSON"), atlasTexture, engineSettings().defaultSamplerFormat, 50);
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::SPLASHLOADING));
  addEventListener(UIEventType::KEYBOARD, this, &SplashLoadingUIBase::onBack);
  UISprite::onloadResourcesCompleted();
}

void SplashLoadingUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  auto& outGame = UIHooks::instance().outGame;
  // The hook may be unset, and then the key does nothing.
  if (key && key->keycode == Key::Escape && outGame) outGame();
}

}  // namespace karvo
