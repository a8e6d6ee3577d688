/*
 * Picks the atlas for the controls in use, loads its description and registers it, and only then
 * calls the derived class's build(), which can so already use the atlas's images.
 */
#include "world/battle/display/HudSprite.h"

#include "base/Configuration.h"
#include "base/EngineSettings.h"

namespace karvo {

std::string HudSprite::atlas() {
  const bool hasKeyboard = configuration().controllerType == Configuration::Controller::Keyboard;
  return hasKeyboard ? "assets/ui/battle/HUD_WEB" : "assets/ui/battle/HUD";
}

void HudSprite::startLoading() { loadResources({{.key = "atlas", .url = atlas() + ".json"}}); }

void HudSprite::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("atlas"), atlas() + ".png", 0, RenderLayer::SPRITE2D_LAYER);
  build();
  UISprite::onloadResourcesCompleted();
}

}  // namespace karvo
