/*
 * Draws one technology as a row of the equipment list and passes taps on it to the pop-up.
 * startLoading() builds the row, with its pictures, name, level and description, and ends with
 * updateListView(), which the pop-up calls again after a change to refresh the mark. The row
 * decides nothing itself: TechManager holds the state, and info_ is this row's current view of it.
 */
#include "screens/garage/TechEquipListUIBase.h"

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/garage/TechManager.h"
#include "screens/frame/Fitting.h"
#include "screens/garage/TechEquipUIBase.h"
#include "screens/garage/TechPictures.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

const Handlers& TechEquipListUIBase::handlers() const {
  static const Handlers table{{"onTechEquipClicked", &TechEquipListUIBase::onTechEquipClicked}};
  return table;
}

// The pop-up and the list are kept by reference and must outlive the row; the technology must not
// be null, as it is read without a check.
TechEquipListUIBase::TechEquipListUIBase(std::shared_ptr<TechInfo> tech, TechEquipUIBase& popUp, UIView& list)
    : info_(std::move(tech)), popUp_(popUp), list_(list) {}

void TechEquipListUIBase::startLoading() {
  // The parent is set before the layout is loaded, since the list lends the pictures that the
  // layout names.
  setParent(&list_);
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::TECH_EQUIP_LIST));
  const bool isActive = info_->triggerMode() == TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
  const std::string type = std::to_string(info_->type());
  setName("tech_list_" + type);
  // An active technology keeps the backgrounds that the layout names.
  if (!isActive) {
    at<UIImage2D>("icon/icon_background").setFileName("List_Icon_UnActive_BackGround");
    at<UIImage2D>("select").setFileName("List_Select_UnActive_BackGround");
  }
  at<UIImage2D>("icon/icon").loadImage("Tech_Icon" + type, techSign(info_->type()), {}, true);
  // At the last level there is nothing above it on offer.
  const uint32_t owned = info_->isMaxLevel() ? info_->level() : info_->level() - 1;
  const char* colour = isActive ? LTOption::COLOR_WHITE : LTOption::COLOR_BlUE;
  at<UIText>("title").setText(
      joined({LT(LTString("SKILL_NAME_" + type) + "  ", LTOption::T20, {colour, LTOption::ALIGN_LEFT}),
              LT(std::to_string(owned), LTOption::T20_2, colour)}));
  at<UIText>("content").setText(
      LT(LTString("SKILL_DES_SMALL_" + type), LTOption::T17, {LTOption::ALIGN_LEFT, LTOption::COLOR_LIGHTKHAKI}));
  updateListView();
}

void TechEquipListUIBase::updateListView() {
  // The manager may hold a newer object for this type. If it has none, the old one stays, so info_
  // does not become null.
  if (auto now = TechManager::instance().getThisTechnologyInfo(info_->type())) info_ = std::move(now);
  const bool isActive = info_->triggerMode() == TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
  at(isActive ? "active_selected" : "unactive_selected").setVisible(info_->equipped);
}

void TechEquipListUIBase::onTechEquipClicked() { popUp_.toggle(*info_); }

}  // namespace karvo
