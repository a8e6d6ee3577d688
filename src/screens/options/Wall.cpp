/*
 * Gives a screen its background: adds the wall's atlas unless findAtlas already finds it, then
 * builds the screen's whole layout and sends the background image to the back.
 */
#include "screens/options/Wall.h"

#include "base/EngineSettings.h"
#include "engine/graphics/Sprite2D.h"
#include "ui/UISprite.h"
#include "ui/UIViewFactory.h"
#include "ui/display/UIImage.h"

namespace karvo {

const UIViewResource Wall::description{"WALL_JSON", "assets/ui/MainUI/store_background.json"};

void Wall::build(UISprite& screen, const Xml& layout) {
  // The lobby's window mostly has it already.
  if (!findAtlas(screen, "Store_BackGround.png")) {
    // The screen must have loaded description beforehand, as its JSON is fetched by that key.
    screen.addAtlasTextureRes(screen.getJSONResource(description.key), "assets/ui/MainUI/store_background.atf",
                              engineSettings().defaultSamplerFormat, RenderLayer::SPRITE2D_BACKGROUND_LAYER);
  }
  UIViewFactory::instace().loadFromXml(screen, layout);
  if (auto& picture = screen.at<UIImage>("background").sprite2D()) picture->setToBackground();
}

}  // namespace karvo
