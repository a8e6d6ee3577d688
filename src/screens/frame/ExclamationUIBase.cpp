/*
 * Hosts the chat or the friends as a child screen, created from the screen table to suit the mode.
 * `setMode()` stores what is wanted, `replaceMode()` swaps the tabs and the screen, and
 * `showHosted()` attaches the new screen once its resources are there. A touch outside, the chat
 * tab and the back key all end in `dispose()`, which also restores the chat icon and the top bar's
 * layer.
 */
#include "screens/frame/ExclamationUIBase.h"

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "lobby/Presenter.h"
#include "lobby/clan/Corps.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "media/Input.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/ApplicationManager.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/events/UITouch.h"

namespace karvo {

namespace {

// Any mode but CHAT_MODE leads to the friends.
Screen screenOf(uint32_t mode) { return mode == ExclamationUIBase::CHAT_MODE ? Screen::Chat : Screen::Friend; }

// Where this holds, the panel shows neither the friends' tab nor a mark for gifts.
bool isChannel() { return configuration().PACKAGE_PLATFORM != 0; }

}  // namespace

const Handlers& ExclamationUIBase::handlers() const {
  static const Handlers table{{"onChatButtonClicked", &ExclamationUIBase::onChatButtonClicked},
                              {"onFriendButtonClicked", &ExclamationUIBase::onFriendButtonClicked}};
  return table;
}

void ExclamationUIBase::startLoading() {
  setName("exclamation");
  layer = UIViewManager::FRONT_LAYER;
  addEventListener(UIEventType::KEYBOARD, this, &ExclamationUIBase::onBack);
  loadResources({{"Left_Frame_2", "assets/baseui/legion/Legion_Frame.png"},
                 {"Exclamation_BG", "assets/baseui/icon/exclamation/Exclamation_BG.png"},
                 {"Exclamation_Chat_BackGround", "assets/baseui/icon/exclamation/Exclamation_Chat_BackGround.png"},
                 {"UpdatePromptWithIcon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
                 {"Top_Chat_icon", "assets/baseui/chat/Top_Chat_icon.png"},
                 {"Top_Chat_icon_Pressed", "assets/baseui/chat/Top_Chat_icon_Pressed.png"}});
}

void ExclamationUIBase::onloadResourcesCompleted() {
  for (const char* picture : {"Left_Frame_2", "Exclamation_BG", "Exclamation_Chat_BackGround", "UpdatePromptWithIcon",
                              "Top_Chat_icon", "Top_Chat_icon_Pressed"}) {
    addResource(picture, getBitmapDataResource(picture));
  }
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::EXCLAMATION));
  OnlyOne::onloadResourcesCompleted();
  // A mode set while the resources were loading was only stored; the latest one is built here.
  replaceMode();
}

void ExclamationUIBase::addToParent(UIView* parent) {
  OnlyOne::addToParent(parent);
  auto* events = NotifyCenter::instance();
  // While game steps are running, or in a web browser, no touch is listened to, so a touch outside
  // leaves the panel open.
  if (events && GameStepManager::isOutOfGamestep() && !configuration().isWebBrowser) {
    touches_ = events->touchEvent.add(this, &ExclamationUIBase::onTouch);
  }
}

void ExclamationUIBase::setMode(uint32_t mode, uint32_t subMode) {
  mode_ = mode;
  subMode_ = subMode;
  if (isLoadResourcesCompleted()) replaceMode();
}

// The "disabled" picture of a tab marks the one being shown. In chat mode only `chat_disabled` is
// visible; in friend mode `chat_button` is, together with `friend_disabled` unless `isChannel()`.
void ExclamationUIBase::replaceMode() {
  const bool isChat = mode_ == CHAT_MODE;
  const auto show = [this](const char* name, bool isShown) { MenuBar::show(child(name), isShown); };
  show("buttons/chat_disabled", isChat);
  show("buttons/chat_button", !isChat);
  show("buttons/friend_button", false);
  show("buttons/friend_disabled", !isChat && !isChannel());
  if (hosted_ && !hosted_->disposed()) hosted_->dispose();
  hosted_ = nullptr;
  hosted_ = ScreenTable::instance().row(screenOf(mode_)).create({.mode = isChat ? chatTab() : 0});
  // The panel may be closed while the resources load, so the callback asks for the instance again
  // instead of capturing `this`.
  UIViewManager::instance()->createWaitingResource([] {
    if (auto* panel = instance()) panel->showHosted();
  });
}

// In the Korean launch only tabs 5 and 6 come out: 4 becomes 6, and everything else, NOT_SET
// included, becomes 5. Elsewhere a given tab wins. Left to choose, the panel takes the clan's tab
// only if the global channel has nothing new: 3 new clan messages and 1 global one still open the
// global tab.
uint32_t ExclamationUIBase::chatTab() const {
  constexpr uint32_t global = 2, clan = 3, clanEvents = 4, koreaClan = 5, koreaClanEvents = 6;
  if (configuration().isApplicationKoreaLaunch()) return subMode_ == clanEvents ? koreaClanEvents : koreaClan;
  if (subMode_ != NOT_SET) return subMode_;
  const bool hasClanNews = Corps::instance().id != 0 && ExclamationButtonUIBase::getNewGlobeMessageCount() == 0 &&
                           ExclamationButtonUIBase::getNewLegionMessageCount() > 0;
  return hasClanNews ? clan : global;
}

void ExclamationUIBase::showHosted() {
  // Two quick changes of mode leave two callbacks waiting. The first attaches the latest screen,
  // and the second finds that it has a parent and stops.
  if (!hosted_ || hosted_->disposed() || hosted_->parent()) return;
  hosted_->setdefault();
  addChild(hosted_);
  hosted_->entered();
}

void ExclamationUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  // Frames come before the layout is built, and there is nothing to mark until then.
  if (!child("buttons")) return;
  const auto mark = [this](const char* name, bool isShown) {
    MenuBar::show(child(std::string("buttons/") + name + "/update"), isShown);
  };
  // This is 0 in chat mode, so the chat's mark lights only while the friends are shown. In the
  // same way, gifts are not marked while the friends are on view.
  const bool hasNews = ExclamationButtonUIBase::hasNewMessage() > 0;
  mark("chat_button", hasNews);
  mark("chat_disabled", hasNews);
  const bool hasGifts = !isChannel() && !isFriendMode() && SocialAccount::instance().noRewardFund() > 0;
  mark("friend_button", hasGifts);
  mark("friend_disabled", hasGifts);
}

// ---- Closing

void ExclamationUIBase::onTouch(UITouch* touch) {
  const auto* manager = UIViewManager::instance();
  // Only the start of a touch counts, so letting go after the tap that opened the panel does not
  // close it again.
  if (touch->phase != UITouchPhase::BEGAN || !touch->target || contains(touch->target.get())) return;
  if (manager->isEffectiveLayer(layer)) close();
}

void ExclamationUIBase::close() {
  // Read before `dispose()`, for the record of what the player did. The back key goes straight to
  // `dispose()`, without sound or record.
  auto* owner = parent() ? parent()->getMoleculeView() : nullptr;
  UIViewManager::instance()->playSound("clicked");
  ApplicationManager::saveOperating(owner ? owner->name() : "", name(), "handleTouchEvent");
  dispose();
}

void ExclamationUIBase::onChatButtonClicked() { close(); }

void ExclamationUIBase::onFriendButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  // The server does not know the friends yet.
  if (SocialAccount::hasSocialAccount() && !SocialIOS::friends().syncServerFinish()) return;
  if (!lobby) return;
  // This panel exists already, so the lobby only switches its mode.
  lobby->enterExclamationUI(FRIEND_MODE);
  AnalyticsIOS::logClickFacebookTournaments();
}

void ExclamationUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (key && key->keycode == Key::Escape) dispose();
}

void ExclamationUIBase::dispose() {
  // Listening ends first, so no touch reaches a panel that is being taken down. The hosted screen
  // goes before the panel that holds it.
  touches_.reset();
  if (hosted_ && !hosted_->disposed()) hosted_->dispose();
  hosted_ = nullptr;
  OnlyOne::dispose();
  auto* lobby = ExhibitionUIBase::instance();
  // Without a lobby, neither the icon nor a top bar is made anew.
  if (!lobby) return;
  lobby->showExclamationButton();
  if (!TopUIBase::instance()) TopUIBase::createInstance();
  // Undoes the DEFAULT_LAYER that a click on the icon gave the bar.
  TopUIBase::instance()->layer = UIViewManager::FRONT_LAYER;
}

}  // namespace karvo
