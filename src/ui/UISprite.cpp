/*
 * A view container that brings its own texture atlases and, with isPop set, attaches itself to the
 * window when it is shown. findAtlas() looks a frame up from a view outwards through its parents.
 * Attaching needs both display() and loaded resources, and these may come in either order.
 */
#include "ui/UISprite.h"

#include "engine/graphics/AtlasTextureResource.h"
#include "ui/UIWindow.h"

namespace karvo {

UISprite::UISprite() { isMolecule = true; }

// The description is either a parsed Value or a URL; both go to AtlasTextureResource the same way.
// Without a window the path is used as it stands and the size is "M".
template <class Description>
static void addAtlas(UISprite::Atlases& atlases, const Description& description, const std::string& texturePath,
                     uint32_t format, uint32_t renderLayer) {
  auto* window = UIWindow::instance();
  atlases.push_back(std::make_shared<AtlasTextureResource>(
      description, window ? window->getResourcePath(texturePath) : texturePath, format, false, renderLayer,
      std::string(window ? window->resourceSize() : "M")));
}

void UISprite::addAtlasTextureRes(const Value& description, const std::string& texturePath, uint32_t format,
                                  uint32_t renderLayer) {
  addAtlas(atlasTextureResourceVector, description, texturePath, format, renderLayer);
}

void UISprite::addAtlasTextureRes(const std::string& descriptionUrl, const std::string& texturePath, uint32_t format,
                                  uint32_t renderLayer) {
  addAtlas(atlasTextureResourceVector, descriptionUrl, texturePath, format, renderLayer);
}

// The nearest sprite wins, starting with the view itself, and within one sprite the atlas added
// first. The window's public atlases come last.
std::shared_ptr<AtlasTextureResource> findAtlas(const UIView& view, const std::string& frameName) {
  for (auto* one = &view; one; one = one->parent()) {
    auto* screen = dynamic_cast<const UISprite*>(one);
    if (!screen) continue;
    for (auto& atlas : screen->atlasTextureResourceVector) {
      if (atlas->hasFrame(frameName)) return atlas;
    }
  }
  auto* window = UIWindow::instance();
  return window ? window->getPublicAtlasTextureResource(frameName) : nullptr;
}

void UISprite::dispose() {
  atlasTextureResourceVector.clear();
  UIViewContainer::dispose();
}

void UISprite::setFromXml(const XmlNode& layout) {
  UIViewContainer::setFromXml(layout);
  if (layout.get("isPop") == "true") isPop = true;
}

void UISprite::display() {
  UIViewContainer::display();
  if (!isPop) return;
  // While resources are still loading, onloadResourcesCompleted() attaches it instead.
  if (isLoadResourcesCompleted()) attachToWindow();
  updatePrimitive();
}

void UISprite::dismiss() {
  if (isPop) {
    if (parent()) removeFromParent();
    updatePrimitive();
  }
  UIViewContainer::dismiss();
}

void UISprite::onloadResourcesCompleted() {
  UIViewContainer::onloadResourcesCompleted();
  // Loading may end after the sprite was dismissed; it must not appear then.
  if (isPop && isDisplayed()) attachToWindow();
}

}  // namespace karvo
