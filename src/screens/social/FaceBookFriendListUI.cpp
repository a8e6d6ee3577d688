/*
 * Fills one row of the friends' ranking and keeps its fund or waiting time current. show() copies
 * the friend and writes what stays the same; update() then asks gift() every frame and redraws
 * through showGift() only if the answer differs from shown_. The changing figures come from the
 * friends page that all rows share, while taps go to the screen or open the player.
 */
#include "screens/social/FaceBookFriendListUI.h"

#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/TypedText.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/game/Openers.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/packet/Player.h"
#include "screens/progress/ListRow.h"
#include "screens/social/FriendUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

// The widths that writeShrunk() has to keep the texts within, in the order name, place and waiting
// time or fund.
constexpr double nameRoom = 154, rankRoom = 34, waitRoom = 114;
constexpr uint32_t online = 1, inBattle = 2;

}  // namespace

const Handlers& FaceBookFriendListUI::handlers() const {
  static const Handlers table{{"onFundButtonClicked", &FaceBookFriendListUI::onFundButtonClicked},
                              {"onFriendButtonClicked", &FaceBookFriendListUI::onFriendButtonClicked}};
  return table;
}

void FaceBookFriendListUI::startLoading() {
  buildRow(*this, screen_, XMLResourcesBase::FRIEND_LIST);
  // Remembered right after building, before a portrait can move the picture; show() goes back to
  // it each time the row is used again.
  flagPlace_ = at("country_flag").alignPointPosition();
}

bool FaceBookFriendListUI::isOwn() const { return friend_.role_id == RoleManager::currentRoleID(); }

void FaceBookFriendListUI::show(const Friend& one, uint32_t place) {
  friend_ = one;
  // The place counts from 1, the list from 0: place 3 is entry 2. A place of 0 wraps to a huge
  // entry, which gift() turns away by its bounds check.
  entry_ = place - 1;
  const std::string background = isOwn() ? "My_List_Bg" : "Friend_List_Bg";
  at<UIImage2D>("friend_button1/default").setFileName(background);
  at<UIImage2D>("friend_button1/pressed").setFileName(background + "_Pressed");
  writeShrunk(
      at<UIText>("rank_text"), rankRoom,
      LT(std::to_string(place), LTOption::T22, {LTOption::FONT_EN, LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  writeShrunk(at<UIText>("name_text"), nameRoom,
              LT(typedText(LTName(one.nickname)), LTOption::T20,
                 {LTOption::FONT_MIX, LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  at<UIText>("ranking_text")
      .setText(LT(one.exploit, LTOption::NUMBER_SCORE,
                  {LTOption::NUMBER_MODE_SMALL, LTOption::NUMBER_ICON_NORMAL, LTOption::ALIGN_LEFT}));
  const auto* player = PlayerAccount::player();
  const auto head = PlayerAccount::instance().headImageData(isOwn() && player ? player->nationality : "", one.role_id);
  auto& picture = at<UIImage2D>("country_flag");
  picture.setAlignPointPosition({getAdaptX(flagPlace_.x), getAdaptY(flagPlace_.y)});  // a portrait moves it
  picture.loadImage(head.key, head.url, head.rurl, true);
  at("online").setVisible(one.online_tag == online);
  at("onbattle").setVisible(one.online_tag == inBattle);
  // Drawn without comparing, because shown_ may still describe the friend who had this row before.
  showGift(gift());
}

void FaceBookFriendListUI::update(double seconds) {
  UIViewContainer2D::update(seconds);
  // As long as shown_ is empty it differs from every gift, so the first pass draws in any case.
  if (const auto now = gift(); shown_ != now) showGift(now);
}

// ---- What the friend gives

FaceBookFriendListUI::Gift FaceBookFriendListUI::gift() const {
  const auto& friends = SocialIOS::friends();
  const auto& page = friends.friendsPage();
  // The page may have been dropped or replaced since show(), so both the index and the role must
  // still fit. Otherwise the copy in friend_ serves, whose figures stand still.
  const bool isThere = page && entry_ < page->list.size() && page->list[entry_].role_id == friend_.role_id;
  const Friend& now = isThere ? page->list[entry_] : friend_;  // whose wait goes on
  // The player's own row has neither a wait nor a button; it displays the fund of the page.
  if (isOwn()) return {.fund = page ? page->fund : now.fund};
  return {.fund = now.fund, .wait = now.cd, .isForNow = friends.isReady(now)};
}

void FaceBookFriendListUI::showGift(const Gift& gift) {
  shown_ = gift;
  const bool isWaiting = gift.wait > 0;
  at("time_bar").setVisible(isWaiting);
  at("fund_button").setVisible(gift.isForNow);
  at("fund_btn_text").setVisible(!isWaiting);
  if (!isWaiting) {
    writeShrunk(at<UIText>("fund_btn_text"), waitRoom,
                LT(gift.fund, LTOption::NUMBER_FUND, {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_CENTER}));
    return;
  }
  writeShrunk(at<UIText>("time_bar/time_text"), waitRoom,
              LT(GameTexts::getShowTimeString(1000.0 * gift.wait), LTOption::T20,
                 {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  // The bar grows as the wait shrinks: with 90 of 360 seconds left it stands at 1 - 0.25 = 0.75. A
  // missing or zero setting gives 0 instead of a division by zero.
  const double whole = GameSettings::number("facebook_friend_fund_cd");
  at<UIMask2D>("time_bar/time_progress/mask").setValue(whole > 0 ? 1 - gift.wait / whole : 0);
}

void FaceBookFriendListUI::onFundButtonClicked() {
  // A tap that ends a drag does not count. The player's own long wait blocks collecting from every
  // friend, whatever this row's button shows.
  if (screen_.scrollbar().dragHappened() || SocialIOS::friends().cd() > 0) return;
  Presenter::instance().playSound("clicked");
  screen_.collect(friend_.role_id);
}

void FaceBookFriendListUI::onFriendButtonClicked() {
  if (screen_.scrollbar().dragHappened()) return;
  Presenter::instance().playSound("clicked");
  openPlayer(friend_.role_id);
}

}  // namespace karvo
