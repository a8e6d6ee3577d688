/*
 * Switches the player's showroom between tanks and plans without a gap. show() creates the wanted
 * view, which loads its pictures, builds its layout and then reports itself through itemView();
 * only there is the one before disposed of. Until then coming_ holds the new view and itemView_
 * the old one.
 */
#include "screens/garage/MyShowRoomUIBase.h"

#include <vector>

#include "engine/resource/LT.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/garage/ItemShowRoomUIBase.h"
#include "screens/garage/TankShowRoomUIBase.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

// ---- What is shown

void ShowRoomView::startLoading() {
  std::vector<UIViewResource> resources;
  for (const auto& [key, url] : pictures_) resources.push_back({key, url});
  loadResources(resources);
}

void ShowRoomView::onloadResourcesCompleted() {
  for (const auto& picture : pictures_) addResource(picture.key, getBitmapDataResource(picture.key));
  const Xml layout = XMLResourcesBase::getXMLByName(layout_);
  // Comes before loadFromXml(), which builds the views from this same layout, added copies
  // included.
  addParts(layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  built();
  // The view hands itself over only when it is built, so the old one stays on screen while the
  // files load. This needs a view that is owned by a shared_ptr.
  roomView_.itemView(std::static_pointer_cast<ShowRoomView>(shared_from_this()));
  setdefault();
  UISprite::onloadResourcesCompleted();
}

// ---- The screen around it

const Handlers& MyShowRoomUIBase::handlers() const {
  static const Handlers table{{"onTankButtonClicked", &MyShowRoomUIBase::onTankButtonClicked},
                              {"onPlanButtonClicked", &MyShowRoomUIBase::onPlanButtonClicked}};
  return table;
}

void MyShowRoomUIBase::startLoading() {
  loadResources({{"UpdatePrompt_With_Icon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"}});
}

void MyShowRoomUIBase::onloadResourcesCompleted() {
  addResource("UpdatePrompt_With_Icon", getBitmapDataResource("UpdatePrompt_With_Icon"));
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::MyShowRoom));
  show(mode_);
  OnlyOne::onloadResourcesCompleted();
}

void MyShowRoomUIBase::dispose() {
  for (auto* view : {&itemView_, &coming_}) {
    // The member is emptied first, while the local pointer keeps the view alive until its
    // dispose() is through.
    if (const auto one = std::exchange(*view, nullptr); one && !one->disposed()) one->dispose();
  }
  OnlyOne::dispose();
}

void MyShowRoomUIBase::show(uint32_t mode) {
  viewMode_ = mode;
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->lastMyRoomMode = mode;
  const bool isPlans = mode == PLAN_VIEW;
  for (const auto& [name, key, isShown] :
       {std::tuple("tab_tank_button", "STATS_RANK", !isPlans), std::tuple("tab_Plan_button", "MENU_PLAN", isPlans)}) {
    auto& tab = at<UIButton>(name);
    tab.at<UIText>("text").setText(LT(LTString(key), LTOption::T24, LTOption::COLOR_WHITE));
    // The tab that is shown cannot be pressed again.
    tab.setEnabled(!isShown);
  }
  // A view that is still loading when the tab changes is given up, or it would later push itself
  // into the place of the newer one.
  if (coming_ && !coming_->disposed()) coming_->dispose();
  // Its files may be there already: then it is in its place before this returns.
  coming_ = nullptr;
  std::shared_ptr<ShowRoomView> view;
  if (isPlans) {
    view = ItemShowRoomUIBase::createInstance(*this);
  } else {
    view = TankShowRoomUIBase::createInstance(*this);
  }
  // Only a view that has yet to report is kept here. Were the shown one kept too, the next show()
  // would dispose of it at once and leave the middle empty during loading.
  if (view != itemView_) coming_ = view;
}

void MyShowRoomUIBase::itemView(std::shared_ptr<ShowRoomView> view) {
  // The comparisons must come before the move below, which empties the parameter.
  if (itemView_ && itemView_ != view && !itemView_->disposed()) itemView_->dispose();
  if (coming_ == view) coming_ = nullptr;
  itemView_ = std::move(view);
  at<UISprite>("group").addChild(itemView_);
}

}  // namespace karvo
