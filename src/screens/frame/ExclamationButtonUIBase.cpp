/*
 * Counts the messages dated after the player's last look, and uses the counts both to light the
 * icon's badge and to choose what a click opens. `update()` counts again in each frame, so parsed
 * dates are kept in one store for the whole application. A click hands over to the lobby, which
 * removes this icon once the panel is ready; the panel's `dispose()` asks the lobby to bring it
 * back.
 */
#include "screens/frame/ExclamationButtonUIBase.h"

#include <algorithm>
#include <optional>
#include <unordered_map>

#include "base/Application.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/chat/GlobalChannel.h"
#include "lobby/clan/Corps.h"
#include "lobby/services/social/SocialAccount.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

namespace {

// The badge asks in every frame, so each message's date is read only once.
struct NewsDates {
  // The date's text is the key, so messages with the same text share an entry. An empty value is
  // kept too, which saves parsing a text that is no date again.
  std::unordered_map<std::string, std::optional<int64_t>> known;

  std::optional<int64_t> of(const std::string& time) {
    constexpr size_t most = 1000;  // more than all channels hold
    if (const auto found = known.find(time); found != known.end()) return found->second;
    // Emptied as a whole rather than entry by entry: the 1001st different text clears the map, and
    // texts still in use are parsed once more. Dates are returned by value, so clearing leaves no
    // caller with a dangling one.
    if (known.size() >= most) known.clear();
    return known[time] = GameTexts::parseDate(time);
  }
};

// Texts that are no date are never new.
bool isNew(const std::string& time, double lastView) {
  // Strictly later: with a last view at 100, a message of 100 is old and one of 101 is new.
  const auto date = Application::current()->ensure<NewsDates>().of(time);
  return date && static_cast<double>(*date) > lastView;
}

// The player's own messages are no news, but for the one that tells of a new member of the team.
bool isFromOthers(const LegionNewsXMO& news, uint32_t ownRole) {
  if (const auto* team = std::get_if<std::shared_ptr<XMO_Legion_Arena_Message>>(&news)) {
    return (*team)->sender_id != ownRole || (*team)->msg_type == MSG_TYPE_ELAMT_Join;
  }
  // News of any other kind has no sender compared here and counts as from others.
  const auto* chat = std::get_if<std::shared_ptr<XMO_Army_Message>>(&news);
  return !chat || (*chat)->sender_id != ownRole;
}

template <class List, class Test>
uint32_t count(const List& list, Test test) {
  return static_cast<uint32_t>(std::ranges::count_if(list, test));
}

}  // namespace

// Goes by the date alone; the sender is not looked at, as it is for the clan's messages.
uint32_t ExclamationButtonUIBase::getNewGlobeMessageCount() {
  return count(GlobalChannel::instance().messages(), [](const auto& message) {
    return isNew(message.msg_time, ChatTimes::instance().lastViewGlobeMessages);
  });
}

uint32_t ExclamationButtonUIBase::getNewLegionMessageCount() {
  // Without a player there is no role id to tell own messages by.
  if (!PlayerAccount::player()) return 0;
  return count(Corps::instance().legion_messages, [&, own = PlayerAccount::player()->role_id](const auto& news) {
    return isFromOthers(news, own) && isNew(newsTime(news), ChatTimes::instance().lastViewLegionMessages);
  });
}

uint32_t ExclamationButtonUIBase::getNewLegionEventMessageCount() {
  return count(Corps::instance().legion_history_messages.result_messages, [&](const auto& result) {
    return isNew(result.send_time, ChatTimes::instance().lastViewLegionEventMessages);
  });
}

// A count, despite the name. Global messages are left out, and a panel that shows the friends does
// not silence it.
uint32_t ExclamationButtonUIBase::hasNewMessage() {
  const auto* panel = ExclamationUIBase::instance();
  if (panel && panel->mode() == ExclamationUIBase::CHAT_MODE) return 0;
  return getNewLegionMessageCount() + getNewLegionEventMessageCount();
}

const Handlers& ExclamationButtonUIBase::handlers() const {
  static const Handlers table{{"onExclamationButtonClicked", &ExclamationButtonUIBase::onExclamationButtonClicked}};
  return table;
}

void ExclamationButtonUIBase::startLoading() {
  loadResources({{"UpdatePromptWithIcon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
                 {"Top_Chat_icon", "assets/baseui/chat/Top_Chat_icon.png"},
                 {"Top_Chat_icon_Pressed", "assets/baseui/chat/Top_Chat_icon_Pressed.png"}});
}

void ExclamationButtonUIBase::onloadResourcesCompleted() {
  for (const char* picture : {"UpdatePromptWithIcon", "Top_Chat_icon", "Top_Chat_icon_Pressed"}) {
    addResource(picture, getBitmapDataResource(picture));
  }
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::EXCLAMATION_BUTTON));
  OnlyOne::onloadResourcesCompleted();
  if (!isDisplayed()) display();
}

void ExclamationButtonUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  const uint32_t messages = hasNewMessage();
  // Either part lights the badge. With the chat open the messages count as 0, so only gifts can
  // light it then.
  MenuBar::show(child("update"), messages + SocialAccount::instance().noRewardFund() > 0);
}

// Opens what is new, in a fixed order: clan messages, clan events, gifts. With no clan messages, 2
// events and 1 gift it opens the chat at tab 4. With nothing new the tab stays NOT_SET and the
// panel chooses one itself.
void ExclamationButtonUIBase::onExclamationButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  auto* top = TopUIBase::instance();
  if (!lobby || (top && top->isCamera)) return;
  constexpr uint32_t clanTab = 3, clanEventTab = 4;
  uint32_t mode = ExclamationUIBase::CHAT_MODE, tab = NOT_SET;
  if (getNewLegionMessageCount() != 0) {
    tab = clanTab;
  } else if (getNewLegionEventMessageCount() != 0) {
    tab = clanEventTab;
  } else if (SocialAccount::instance().noRewardFund() != 0) {
    mode = ExclamationUIBase::FRIEND_MODE;
  }
  // Below the panel, which then gets the back key first.
  if (!top) top = TopUIBase::createInstance().get();
  // Lasts until the panel closes: its `dispose()` puts the bar back on FRONT_LAYER.
  top->layer = UIViewManager::DEFAULT_LAYER;
  lobby->enterExclamationUI(mode, tab);
}

// Touches are off from the start of the slide, not from its end. The previous slide is removed
// first, or two would move the same property.
void ExclamationButtonUIBase::playExclamationUIHideAnimation() {
  setTouchable(false);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.remove(sliding_.get());
  sliding_ = juggler.tween(this, 0.5, {{TweenField::alignPointY, getAdaptY(-95)}});
}

// The icon takes touches again only when it has arrived, through `onComplete`.
void ExclamationButtonUIBase::playExclamationUIShowAnimation() {
  constexpr double place = 90;  // the layout's
  auto& juggler = UIWindow::instance()->juggler();
  juggler.remove(sliding_.get());
  sliding_ = juggler.tween(this, 0.5, {{TweenField::alignPointY, getAdaptY(place)}});
  sliding_->onComplete = [this] { playExclamationUIShowAnimationComplete(); };
}

}  // namespace karvo
