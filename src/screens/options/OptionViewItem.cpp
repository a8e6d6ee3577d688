/*
 * Picks the page class for a number and gives the pages their common way of loading. Once the
 * pictures are there, the page's block and its rows go into the layout, the views are built from
 * that, setDefault fills them, and the page becomes a child of the screen's group.
 */
#include "screens/options/OptionViewItem.h"

#include <fmt/format.h>

#include "screens/options/AccountPage.h"
#include "screens/options/LanguagePage.h"
#include "screens/options/NewsPage.h"
#include "screens/options/OptionUIBase.h"
#include "screens/options/OthersPage.h"
#include "screens/options/SoundPage.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

std::shared_ptr<OptionViewItem> OptionViewItem::create(OptionUIBase& optionView, uint32_t viewMode) {
  switch (viewMode) {
    case LANGUAGE_VIEW:
      return std::make_shared<LanguagePage>(optionView);
    case USERINFO_VIEW:
      return std::make_shared<OptionViewItemUserInfo>(optionView);
    case NEWS_VIEW:
      return std::make_shared<OptionViewItemNews>(optionView);
    case OHTERS_VIEW:
      return std::make_shared<OthersPage>(optionView);
    // MUSIC_VIEW comes here too, along with any unknown number.
    default:
      return std::make_shared<SoundPage>(optionView);
  }
}

void OptionViewItem::startLoading() {
  layer = UIViewManager::BACK_LAYER;
  std::vector<UIViewResource> files;
  for (const std::string picture : page_.pictures) {
    // The name is both resource key and file name: "Row" loads assets/baseui/option/Row.png.
    files.push_back({picture, fmt::format("assets/baseui/option/{}.png", picture)});
  }
  loadResources(files);
}

void OptionViewItem::onloadResourcesCompleted() {
  constexpr double frame = 80;
  for (const char* picture : page_.pictures) addResource(picture, getBitmapDataResource(picture));
  auto& group = optionView_.at<UISprite>("group");
  // A group 700 high leaves 620; a full page gets the 80 back in the layout's height.
  parentHeight_ = group.getAntiAdaptY(group.height()) - frame;
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::OPTION_VIEW_ITEM);
  layout->set("height", std::to_string(parentHeight_ + (page_.isFull ? frame : 0)));
  addTemplates(getTemplates(layout, page_.block), layout);
  addRows(layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  setDefault();
  // Needs an owning shared_ptr, which create provides.
  group.addChild(shared_from_this());
  UIViewContainer2D::onloadResourcesCompleted();
}

}  // namespace karvo
