/*
 * Runs the weekly ranking of the player's friends and the collecting of their funds. Without a
 * social account setdefault() shows just a tip; otherwise it subscribes to the friends service and
 * asks for the first page, whose arrival fills the list and the player's own row. The page stays
 * with the service and is read from there by the list, the rows and update(). Each request shows a
 * waiting sign that its answer takes away, and dispose() ends subscriptions, waiting and page
 * together.
 */
#include "screens/social/FriendUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/packet/Social.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "screens/progress/ListRow.h"
#include "screens/social/FaceBookFriendListUI.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

// Each name is both the key and the file's name without its ending, so a new picture needs no more
// than an entry here.
constexpr const char* pictures[] = {
    "Friend_List_Bg",        "Friend_List_Bg_Pressed", "My_List_Bg",           "My_List_Bg_Pressed",  "Friend_Rank",
    "Friend_Online",         "Friend_OnBattle",        "Friend_Gift",          "Friend_Gift_Pressed", "Friend_Time_Bg",
    "Friend_Time",           "Friend_Fund_Bg",         "Friend_Fund",          "Friend_Line",         "Friend_Logout",
    "Friend_Logout_Pressed", "Friend_Invite",          "Friend_Invite_Pressed"};

// pinOwnRow() calculates the place of a row from firstRow and rowPitch, so they have to be the
// same values that setRows() receives.
constexpr double listWidth = 394, rowPitch = 68, firstRow = 2;
constexpr double buttonsHeight = 65, ownRowHeight = 68;  // below the list
// Serves as the key of the dialog's text and as the error that onGift() recognises.
constexpr char conflictKey[] = "FACEBOOK_ERR_CONFLICT";

StyledText centred(const std::string& text, const char* size, const char* colour = LTOption::COLOR_LIGHTKHAKI) {
  return LT(text, size, {colour, LTOption::ALIGN_CENTER});
}

void closePanel() {
  if (auto* panel = ExclamationUIBase::instance()) panel->dispose();
}

}  // namespace

const Handlers& FriendUIBase::handlers() const {
  static const Handlers table{{"onFaceBookLogoutClicked", &FriendUIBase::onFaceBookLogoutClicked},
                              {"onInviteClicked", &FriendUIBase::onInviteClicked}};
  return table;
}

// ---- Building

void FriendUIBase::startLoading() {
  std::vector<UIViewResource> resources;
  for (const char* key : pictures) resources.push_back({key, std::string("assets/baseui/friend/") + key + ".png"});
  loadResources(resources);
}

void FriendUIBase::onloadResourcesCompleted() {
  for (const char* key : pictures) addResource(key, getBitmapDataResource(key));
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::Friend));
  OnlyOne::onloadResourcesCompleted();
}

UILongList2D& FriendUIBase::scrollbar() const { return at<UILongList2D>("content_group"); }

void FriendUIBase::setdefault() {
  const bool isLoggedIn = SocialAccount::hasSocialAccount();
  at<UIText>("title").setText(centred(LTString("FRIEND_WEEKLY_TOURNAMENT"), LTOption::T28));
  for (const char* part : {"bottom_line", "facebook_logout", "invite"}) at(part).setVisible(isLoggedIn);
  at("tip").setVisible(!isLoggedIn);
  if (!isLoggedIn) {
    at<UIText>("tip").setText(centred(SocialIOS::replaceText(LTString("DIALOG_NOT_LOGIN_FACEBOOK")), LTOption::T24));
    // Nothing is subscribed or requested without an account, and update() returns early in that
    // case too.
    return;
  }
  writeFitting(at<UIText>("facebook_logout/text"), 160,
               {centred(LTString("FACEBOOK_LOGOUT_FACEBOOK"), LTOption::T22),
                centred(LTString("FACEBOOK_LOGOUT_FACEBOOK"), LTOption::T18)});
  auto& friends = SocialIOS::friends();
  // Connected before the request goes out, so that even an immediate answer finds its listener.
  // The first two hold this screen and must be gone before it is, which dispose() sees to.
  hooks_.push_back(friends.signalPage.add([this](const std::string& error) { onQueryFriendComplete(error); }));
  hooks_.push_back(friends.signalGift.add([this](const auto& gift) { onGift(gift.fund, gift.error); }));
  hooks_.push_back(friends.signalConflict.add(showConflict));
  wait();
  friends.queryFriendsByPage(1, GameSettings::whole("friend_page_num"));
}

void FriendUIBase::dispose() {
  // An answer that is still on its way finds no hooks any more and could not take the waiting sign
  // away, so it is removed here.
  stopWaiting();
  hooks_.clear();
  SocialIOS::friends().forgetPage();
  ownRow_ = nullptr;
  OnlyOne::dispose();
}

void FriendUIBase::wait() {
  // The flag keeps the calls in pairs: two calls of wait() create one sign, and one stopWaiting()
  // removes it. A further stopWaiting() does not touch a sign that another screen has put up.
  if (!std::exchange(isWaiting_, true)) Presenter::instance().createWaiting();
}

void FriendUIBase::stopWaiting() {
  if (std::exchange(isWaiting_, false)) Presenter::instance().setWaitingPrepared();
}

// ---- The ranking

void FriendUIBase::onQueryFriendComplete(const std::string& error) {
  stopWaiting();
  const auto& page = SocialIOS::friends().friendsPage();
  // Has to come before the rest, since showOwnRow() uses the page without checking it again.
  if (!page || !error.empty()) return showConflict();

  auto& list = scrollbar();
  // What the list cannot have of the height: its own upper edge plus the 65 units for the buttons.
  const double beside = list.getAntiAdaptY(list.y()) + buttonsHeight;
  list.init(listWidth, list.followHeight(beside));
  list.setRows({.count = page->list.size(),
                .pitch = rowPitch,
                .top = firstRow,
                .create = [this] { return make<FaceBookFriendListUI>(*this); },
                .show =
                    [](UIView& row, size_t entry) {
                      // Looked up anew for each row instead of being captured, because dispose()
                      // has the page forgotten and another may be shorter than the list was told.
                      const auto& shown = SocialIOS::friends().friendsPage();
                      if (!shown || entry >= shown->list.size()) return;
                      static_cast<FaceBookFriendListUI&>(row).show(shown->list[entry],
                                                                   static_cast<uint32_t>(entry + 1));
                    }});
  showOwnRow();
}

// The player's own row stands below the list as long as it is out of sight there.
void FriendUIBase::showOwnRow() {
  const auto& page = SocialIOS::friends().friendsPage();
  // Made once and filled again when a later page arrives.
  if (!ownRow_) {
    ownRow_ = make<FaceBookFriendListUI>(*this);
    static_cast<UIViewContainer2D&>(at("my_information")).addChild(ownRow_);
  }
  // The page gives the player's own figures separately, so they are put together into an entry
  // like a friend's. The fund is left out because the row takes it from the page.
  FaceBookFriendListUI::Friend own;
  own.role_id = RoleManager::currentRoleID();
  own.nickname = page->nickname;
  own.exploit = page->exploit;
  own.online_tag = 1;
  ownRow_->show(own, page->rank);
}

void FriendUIBase::pinOwnRow() {
  const auto& page = SocialIOS::friends().friendsPage();
  auto& list = scrollbar();
  if (!page || !list.content()) return;
  const double height = list.getAntiAdaptY(list.height());
  // The upper edge of the player's row within the window. Rank 10 in a list that is not scrolled
  // stands at 2 + 9 * 68 = 614; scrolled by 300 it is at 314. Subtracting 1.0 keeps the sum in
  // floating point, so a rank of 0 cannot wrap.
  const double top = list.getAntiAdaptY(list.content()->y()) + firstRow + (page->rank - 1.0) * rowPitch;
  const bool isLong = list.getAntiAdaptY(list.content()->height()) > height;
  auto& pinned = at("my_information");
  // In a window of 400 a row at 614 is out of sight and gets pinned, which leaves 332 for the
  // list. It is released again below 332, not below 400. At 350 the state therefore stays as it
  // is, and the row does not flicker between the two.
  const bool isNeeded = (isLong || pinned.visible()) && !(top > 0 && top < height);
  if (pinned.visible() == isNeeded) return;
  pinned.setVisible(isNeeded);
  // Relies on the early return above: the height is changed by 68 only when the visibility
  // changes, or the window would shrink further with every frame.
  list.setWindowHeight(height + (isNeeded ? -ownRowHeight : ownRowHeight));
}

// ---- The frame

void FriendUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  if (!isLoadResourcesCompleted() || !SocialAccount::hasSocialAccount()) return;
  showHeader();
  showInvite();
  pinOwnRow();
  const double interval = GameSettings::number("friend_heart_interval");
  heartbeat_ += seconds;
  // An interval of 0 or less turns the heartbeat off. Otherwise the time starts from 0 after each
  // message, and what went beyond the interval is dropped.
  if (interval <= 0 || heartbeat_ < interval) return;
  heartbeat_ = 0;
  SocialIOS::friends().sendSocialHeartMessage();
}

// What came together since the last long wait, or that wait.
void FriendUIBase::showHeader() {
  const auto& friends = SocialIOS::friends();
  const uint32_t wait = friends.cd(), fund = friends.obtain_fund();
  at("my_cd").setVisible(wait > 0);
  at("my_fund").setVisible(wait == 0);
  if (wait > 0) {
    // The text is written only when the number of seconds has changed, not every frame.
    if (!callbackPerSecond("wait", wait)) return;
    const std::string text = LTString("FRIEND_MAX_BONUS_FULL") + ": " + GameTexts::getShowTimeString(1000.0 * wait);
    return writeShrunk(at<UIText>("my_cd"), listWidth, centred(text, LTOption::T22));
  }
  const uint32_t most = SocialFriends::max_can_obtain_fund();
  // Both are asked before either is tested. In a single condition, || would skip the second call
  // whenever the first is true, and the new maximum would be noticed a frame late.
  const bool isFundNew = callbackPerSecond("fund", fund), isMostNew = callbackPerSecond("most", most);
  if (!isFundNew && !isMostNew) return;
  auto& title = at<UIText>("my_fund/fund_title");
  auto& amount = at<UIText>("my_fund/fund_text");
  title.setText(LT(LTString("DIALOG_BONUS") + ":", LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  amount.setText(LT(fmt::format("{} / {}", fund, most), LTOption::T20, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  // 30 of 120 fills a quarter; the cast matters, since whole numbers would give 0. More than the
  // maximum stops at 1, and a maximum of 0 leaves the bar empty.
  at<UIMask2D>("my_fund/fund_bar/fund_progress/mask").setValue(most > 0 ? std::min(1.0, double(fund) / most) : 0);
  // Comes last because the widths of the two texts depend on what was just written.
  centreTogether(at("my_fund").width() / 2, 8, {&title, &at("my_fund/fund_bar"), &amount});
}

// With the energy that it brings, as long as it brings some.
void FriendUIBase::showInvite() {
  const uint32_t energy =
      RunState::instance().isFacebookInviteBonusReceived ? 0 : GameSettings::facebook_invite_energy();
  if (!callbackPerSecond("invite", energy)) return;
  // Builds the whole label in one size, so that writeFitting() can be offered the same words at
  // three sizes, the largest first.
  const auto label = [energy](const char* size) {
    auto text = LT(LTString("FACEBOOK_INVITE"), size, {LTOption::COLOR_BLACK, LTOption::ALIGN_CENTER});
    if (energy == 0) return text;
    return joined({text, LT("  ", size),
                   LT(fmt::format("+{}", energy), LTOption::NUMBER_FUEL,
                      {LTOption::NUMBER_MODE_SMALL, LTOption::NUMBER_COLOR_BLACK, LTOption::NUMBER_ICON_LAST})});
  };
  writeFitting(at<UIText>("invite/text"), 200, {label(LTOption::T22), label(LTOption::T18), label(LTOption::T16)});
}

// ---- Gifts

void FriendUIBase::collect(uint32_t roleId) {
  // Before the request, so that the answer in onGift() finds a sign to take away even if it comes
  // at once.
  wait();
  SocialIOS::friends().obtainFriendMoney(roleId);
}

void FriendUIBase::onGift(uint32_t fund, const std::string& error) {
  stopWaiting();
  // A fund above 0 decides for success before the error is looked at. Without one, a conflict
  // leads to the way out, an empty error reopens the screen at once, and any other error is shown
  // first.
  if (fund > 0) {
    PlayerAccount::instance().setFund();  // the top bar shows it now
    HighLights::instance().createHighLight(LTOption::NUMBER_FUND, fund);
    return;
  }
  if (error == conflictKey) return showConflict();
  // What the list showed was not so: it is built anew.
  const auto renew = [] { Presenter::instance().open(Screen::Friend); };
  if (error.empty()) return renew();
  Presenter::instance().createDialog({.content = error, .style = 1, .yes = renew});
}

// ---- Ways out

void FriendUIBase::showConflict() {
  // Yes and no do the same: after a conflict the player cannot stay logged in here. No object is
  // needed for it, so the dialog may outlast the screen.
  Presenter::instance().createDialog({.content = conflictKey,
                                      .message = SocialIOS::replaceText(LTString(conflictKey)),
                                      .style = 1,
                                      .yes = loginFromAnotherDevides,
                                      .no = loginFromAnotherDevides});
}

void FriendUIBase::loginFromAnotherDevides() {
  closePanel();
  SocialIOS::logout();
}

void FriendUIBase::onFaceBookLogoutClicked() {
  // Here only yes logs out; no has no action attached.
  Presenter::instance().createDialog({.content = "DIALOG_FACEBOOK_LOGOUT",
                                      .mode = DialogModes::DIALOG_NO_MODE,
                                      .style = 1,
                                      .yes = loginFromAnotherDevides});
}

void FriendUIBase::onInviteClicked() { SocialIOS::inviteFriend(); }

}  // namespace karvo
