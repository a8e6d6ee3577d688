/*
 * Loads a pop-up's pictures, registers them under their keys, builds the layout and only then lets
 * the subclass fill it.
 */
#include "screens/frame/LobbyPopUp.h"

#include <vector>

#include "screens/frame/Screens.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

void LobbyPopUp::startLoading() {
  UIView::layer = UIViewManager::DIALOG_LAYER;
  std::vector<UIViewResource> resources;
  for (const auto& [key, url] : pictures_) resources.push_back({key, url});
  loadResources(resources);
}

void LobbyPopUp::onloadResourcesCompleted() {
  // The pictures must be registered before loadFromXml, because the layout refers to them by key.
  for (const auto& picture : pictures_) addResource(picture.key, getBitmapDataResource(picture.key));
  UIViewFactory::instace().loadFromXml(*this, layout());
  fill();
  PopUI::onloadResourcesCompleted();
}

std::shared_ptr<XmlNode> LobbyPopUp::layout() const {
  // layout_ is empty when the pop-up was constructed with a screen.
  return layout_.empty() ? ScreenTable::layout(screen_) : XMLResourcesBase::getXMLByName(layout_);
}

}  // namespace karvo
