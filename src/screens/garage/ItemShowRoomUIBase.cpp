/*
 * Shows in the plan view either a tip over the list or a line that there is nothing, depending on
 * whether itemTypeList_ is empty. The base class calls built() once the layout is there and
 * setdefault() after it; later each signal about plans from the player's account calls
 * setdefault() again.
 */
#include "screens/garage/ItemShowRoomUIBase.h"

#include "engine/resource/LT.h"
#include "lobby/account/PlayerAccount.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"Plan_Button_Background", "assets/baseui/plan_show_room/Plan_Button_Background.png"},
    {"Plan_Button_Pressed", "assets/baseui/plan_show_room/Plan_Button_Pressed.png"},
    {"Text_Background", "assets/baseui/tank_show_room/Text_Background.png"},
    {"LegionArenaBackGround", "assets/baseui/legion/LegionArenaBackGround.png"},
};

}  // namespace

ItemShowRoomUIBase::ItemShowRoomUIBase(MyShowRoomUIBase& room)
    : OnlyOne(room, XMLResourcesBase::ITEM_SHOW_ROOM, pictures) {}

void ItemShowRoomUIBase::built() {
  constexpr double width = 960 - 40, below = 75;
  auto& list = at<UIScrollBar2D>("scrollbar");
  const double beside = list.alignPointY() + below;
  list.init(width, list.followHeight(beside));
  // Added only here because setdefault() needs the views of the layout.
  plans_ = PlayerAccount::instance().signalPlans.add([this] { setdefault(); });
}

void ItemShowRoomUIBase::dispose() {
  // The slot holds a bare pointer to this view, so it must be gone before the view is taken down.
  plans_.reset();
  OnlyOne::dispose();
}

void ItemShowRoomUIBase::setdefault() {
  const bool hasItems = !itemTypeList_.empty();
  auto& list = at<UIScrollBar2D>("scrollbar");
  auto& none = at("no_item");
  // Lies inside the list's content, whereas no_item stands beside the list; only one of the two is
  // visible.
  auto& some = list.at("content/has_item");
  none.setVisible(!hasItems);
  some.setVisible(hasItems);
  list.scrollable = hasItems;
  (hasItems ? some : none)
      .at<UIText>("top_text")
      .setText(
          LT(LTString(hasItems ? "ITEM_ROOM_TIPS" : "ITEM_ROOM_TIPS_NULL"), LTOption::T24, LTOption::COLOR_LIGHTKHAKI));
}

}  // namespace karvo
