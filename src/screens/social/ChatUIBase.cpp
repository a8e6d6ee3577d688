/*
 * Shows one chat channel at a time and lets the player write to it, report what is in sight or
 * change tabs. The mode picks a ModeRow, which decides on layout block, channel, current tab and
 * input field. When the pictures are loaded the view is built, and startRefreshMessages() puts
 * functions into the shared GlobalRows, ClanRows and Corps that turn messages into rows. Each
 * frame updateToController() lays the text out again if its list has changed. Those functions stay
 * in the shared objects until stopRefreshMessages() clears them, which dispose() does for the
 * current chat.
 */
#include "screens/social/ChatUIBase.h"

#include <algorithm>
#include <cctype>
#include <memory>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTexts.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/chat/ClanChannel.h"
#include "lobby/chat/GlobalChannel.h"
#include "net/packet/Player.h"
#include "screens/clan/LegionHistoryListUIBase.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/Screens.h"
#include "screens/social/ChannelRows.h"
#include "screens/social/NewsBase.h"
#include "ui/ApplicationManager.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {

// What distinguishes one mode from another. The methods ask the row for channel or input instead
// of comparing modes, so a new mode is mostly a new line in the table below.
struct ChatUIBase::ModeRow {
  enum class Channel : uint8_t { Global, Clan, Results };

  Mode mode;
  const char* block;  // of the layout
  Channel channel;
  const char* tab;
  bool hasInput = false;
  double below = 0;  // what stays free under the text, in design units
};

namespace {

using Channel = ChatUIBase::ModeRow::Channel;

// The first line doubles as the fallback of rowOf(), so the global chat has to stay on top. Both
// Korean modes share one layout block and differ in channel and tab.
constexpr ChatUIBase::ModeRow modes[] = {
    {ChatUIBase::GLOBLE_MODE, "globle", Channel::Global, "globle", true, 52},
    {ChatUIBase::LEGION_MODE, "legion", Channel::Clan, "legion", true, 52},
    {ChatUIBase::LEGION_EVENT_MODE, "team", Channel::Results, "legion_team"},
    {ChatUIBase::KOREA_LEGION_MODE, "korea", Channel::Clan, "kore_legion", false, 2},
    {ChatUIBase::KOREA_LEGION_EVENT_MODE, "korea", Channel::Results, "kore_legion_team"},
};

// Gives a reference into the constexpr table, which is why the view can keep it in row_ for its
// whole life. A mode that is not listed, such as 0, gets the global chat, and mode() then reports
// 2.
const ChatUIBase::ModeRow& rowOf(uint32_t mode) {
  const auto found = std::ranges::find_if(modes, [mode](const auto& row) { return row.mode == mode; });
  return found == std::end(modes) ? modes[0] : *found;
}

// The key serves twice: startLoading() requests the file under it, and onloadResourcesCompleted()
// fetches the loaded picture by it and registers it for the layout and for picture().
constexpr struct {
  const char* key;
  const char* url;
} pictures[] = {
    {"Text_BackGround", "assets/baseui/chat/Text_BackGround.png"},
    {"NewsButton_BackGround", "assets/baseui/chat/NewsButton_BackGround.png"},
    {"NewsButton_Press", "assets/baseui/chat/NewsButton_Press.png"},
    {"NewsButton_Disable", "assets/baseui/chat/NewsButton_Disable.png"},
    {"UpdatePromptWithIcon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
    {"ChatTabButton", "assets/baseui/chat/ChatTabButton.png"},
    {"ChatTabButton_Pessed", "assets/baseui/chat/ChatTabButton_Pessed.png"},
    {"Top_Shadow", "assets/baseui/chat/Top_Shadow.png"},
    {"SearchButtonBackGroud", "assets/baseui/chat/SearchButtonBackGroud.png"},
    {"SearchButtonPress", "assets/baseui/chat/SearchButtonPress.png"},
    {"Report_Button", "assets/baseui/chat/Report_Button.png"},
    {"Report_Button_Press", "assets/baseui/chat/Report_Button_Press.png"},
    {"Legion_History_List_Bg", "assets/baseui/legion/Legion_History_List_Bg.png"},
    {"History_Swords", "assets/baseui/legion/History_Swords.png"},
    {"History_Winner", "assets/baseui/legion/History_Winner.png"},
    {"Win", "assets/baseui/legion/Win.png"},
    {"Draw", "assets/baseui/legion/Draw.png"},
    {"Lose", "assets/baseui/legion/Lose.png"},
    // In the rows.
    {"Allow_Button_BackGround", "assets/baseui/chat/AllowButton_BackGround.png"},
    {"Allow_Button_Press", "assets/baseui/chat/AllowButton_Press.png"},
    {"Diffuse_Button_BackGround", "assets/baseui/chat/Diffuse_Button_BackGround.png"},
    {"Diffuse_Button_Press", "assets/baseui/chat/Diffuse_Button_Press.png"},
};

bool isInClan() { return Corps::instance().id != 0; }

void open(uint32_t tab) { Presenter::instance().open(Screen::Chat, {.subMode = tab}); }

// "  hi \n" has its first other character at 2 and its last at 3, so 3 - 2 + 1 = 2 characters are
// kept. Text of nothing but blanks has no first one and comes back empty, before the subtraction
// could work with npos.
std::string trimmed(std::string_view text) {
  const char* blanks = " \t\r\n";
  const size_t first = text.find_first_not_of(blanks);
  return first == text.npos ? "" : std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

}  // namespace

// ---- For the rows

bool ChatUIBase::isReady() {
  const auto* chat = instance();
  return chat && chat->parent() && chat->isLoadResourcesCompleted();
}

bool ChatUIBase::takesTap(const std::string& button) {
  // Stays null in the modes with results too, as they have no scrolling text; a tap is refused
  // there just as before the chat is ready.
  const auto* text = isReady() ? instance()->scrollText_ : nullptr;
  if (!text || text->dragHappened() || UIViewManager::instance()->haveWaitingView()) return false;
  // The breadcrumb's callback is the button's name with a small first letter: "ReportButton"
  // becomes "reportButtonClicked". An empty name does no harm, since "Clicked" has been appended
  // before the first letter is touched.
  std::string callback = button + "Clicked";
  callback[0] = static_cast<char>(std::tolower(callback[0]));
  ApplicationManager::saveOperating("chat", button, callback);
  return true;
}

PicturePtr ChatUIBase::picture(const char* name) {
  // Asks for an instance only, not for isReady(): showText() has the rows made before
  // OnlyOne::onloadResourcesCompleted() is called. Callers have to expect null when there is no
  // chat.
  const auto* chat = instance();
  return chat ? chat->getResourceOwner(name) : nullptr;
}

int64_t ChatUIBase::getLastViewMessageTime(uint32_t mode) {
  switch (rowOf(mode).channel) {
    case Channel::Global:
      return GlobalChannel::instance().newestTime();
    case Channel::Clan:
      return ClanChannel::newestTime();
    case Channel::Results:
      break;
  }
  // Results carry their time as text, and their order is not relied on, so the whole list is
  // searched. A date that cannot be parsed counts as 0 and so cannot become the newest.
  int64_t newest = 0;
  for (const auto& result : Corps::instance().legion_history_messages.result_messages) {
    newest = std::max(newest, GameTexts::parseDate(result.send_time).value_or(0));
  }
  return newest;
}

// ---- Building

const Handlers& ChatUIBase::handlers() const {
  using C = ChatUIBase;
  // Built once and shared by all instances, which works because it holds member pointers and no
  // objects. The keys are plain strings: the compiler does not notice if a method is renamed and
  // its key is not.
  static const Handlers table{
      {"onGlobleButtonClicked", &C::onGlobleButtonClicked},
      {"onLegionButtonClicked", &C::onLegionButtonClicked},
      {"onLegionGageButtonClicked", &C::onLegionGageButtonClicked},
      {"onSearchButtonClicked", &C::onSearchButtonClicked},
      {"onSendClicked", &C::onSendClicked},
      {"onReportClicked", &C::onReportClicked},
  };
  return table;
}

ChatUIBase::ChatUIBase(const ScreenArguments& arguments) : row_(rowOf(arguments.mode)) {}

uint32_t ChatUIBase::mode() const { return row_.mode; }

void ChatUIBase::startLoading() {
  setName("ChatUI");
  layer = UIViewManager::FRONT_LAYER;
  std::vector<UIViewResource> resources;
  for (const auto& [key, url] : pictures) resources.push_back({key, url});
  loadResources(resources);
}

void ChatUIBase::onloadResourcesCompleted() {
  // Pictures and templates are registered before loadFromXml() builds the view from the layout
  // that refers to them.
  for (const auto& picture : pictures) addResource(picture.key, getBitmapDataResource(picture.key));
  const auto layout = ScreenTable::layout(Screen::Chat);
  addTemplates(getTemplates(layout, row_.block), layout, "group");
  UIViewFactory::instace().loadFromXml(*this, layout);
  writeTabs();
  // The invitation comes before the text because showText() looks at whether the search button is
  // visible and where it ends. Without a clan, the global chat is the one channel that shows no
  // invitation.
  const bool hasChannel = row_.channel == Channel::Global || isInClan();
  if (!hasChannel) showInvitation();
  if (row_.hasInput) showInput();
  row_.channel == Channel::Results ? showResults() : showText();
  OnlyOne::onloadResourcesCompleted();
}

void ChatUIBase::writeTabs() {
  const bool isKorea = configuration().isApplicationKoreaLaunch();
  constexpr struct {
    const char* name;
    const char* text;
  } tabs[] = {{"globle", "CHAT_GLOBLE"},
              {"legion", "CHAT_LEGION"},
              {"legion_team", "CHAT_LEGION_TEAM"},
              {"kore_legion", "CHAT_LEGION"},
              {"kore_legion_team", "CHAT_LEGION_TEAM"}};
  for (const auto& [name, text] : tabs) {
    auto* tab = child<UIButton2D>(std::string("group/") + name);
    // A layout block need not contain all five tabs; those that it lacks are passed over.
    if (!tab) continue;
    tab->at<UIText>("text").setText(LT(LTString(text), LTOption::T26, LTOption::COLOR_WHITE));
    // The tab of the mode on display is disabled, so a tap on it does not open the same screen
    // again.
    tab->setEnabled(std::string_view(name) != row_.tab);
    const bool isKorean = std::string_view(name).starts_with("kore_");
    // A tab shows if its "kore_" prefix agrees with the edition. "legion_team" needs a clan
    // besides: a player without one sees "globle" and "legion" in the usual edition, while
    // "kore_legion_team" does not depend on the clan.
    tab->setVisible(isKorean == isKorea && (std::string_view(name) != "legion_team" || isInClan()));
    // Up to the edge of the screen, where a thumb cannot miss it.
    tab->setTouchRect(Rectangle{tab->x(), 0, tab->width(), tab->y() + tab->height()});
  }
}

void ChatUIBase::showInput() {
  // A player without a clan can open the clan tab but has nobody to write to, so field and buttons
  // are hidden. They are set up below all the same, which keeps the later lookups in update()
  // valid.
  const bool canWrite = row_.channel == Channel::Global || isInClan();
  for (const char* view : {"textbackground", "news_text", "news_button", "report_button"}) {
    at(std::string("group/") + view).setVisible(canWrite);
  }
  auto& field = at<UIInputText>("group/news_text").textField();
  constexpr size_t longestLine = 125;
  field.maxChars = longestLine;
  field.setFormat({LTOption::nowFont(), 30, 0xFFFFFF});
  // The handle keeps the Enter key connected to this object; dispose() empties it so that the
  // field cannot call a view that is gone.
  submitted_ = field.signalSubmit.add(this, &ChatUIBase::onSendClicked);
  at<UIText>("group/report_button/text")
      .setText(LT(LTString("CHAT_REPORT"), LTOption::T18, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
}

// From the view's upper edge down to what stays free at the bottom of the screen, in design units; from now on the view
// follows the screen's height.
double ChatUIBase::roomBelow(UIView& view) const {
  // A view that starts at 100 with 52 to stay free below passes 152, the part of the height that
  // it does not get itself.
  return view.followHeight(view.getAntiAdaptY(view.y()) + row_.below);
}

void ChatUIBase::showText() {
  scrollText_ = &at<UITextArea2D>("group/content_text");
  auto& list =
      row_.channel == Channel::Global ? GlobalRows::instance().chat_globle_list : ClanRows::instance().chat_legion_list;
  // A social network may lend the player another picture.
  country_ = PlayerAccount::instance().signalNationality.add([&list] {
    list.removeAllFlags();
    list.addAllFlags();
  });
  // Whoever was thrown out of a clan still reads of it, below the way to the next one.
  constexpr double gap = 8;
  const auto* search = child("group/search_button");
  // Has to come before init(), because roomBelow() measures from the view's current y. With a
  // button at 100 that is 50 high, and a scale of 1, the text starts at 158.
  if (search && search->visible()) scrollText_->setY(search->y() + search->height() + getAdaptY(gap));
  scrollText_->init(scrollText_->getAntiAdaptX(scrollText_->width()), roomBelow(*scrollText_), list.listElement());
  MenuBar::show(child("group/legion_tips"), isInClan());
  startRefreshMessages();
  // Lays out the rows just made at once instead of leaving the text blank until the first
  // update().
  updateToController();
}

// Whoever has no clan reads what one brings.
void ChatUIBase::showInvitation() {
  const auto* player = PlayerAccount::player();
  // Without settings the number of diamonds is not known, so the plain text is shown as if the
  // bonus had been paid. A missing player record, on the other hand, leaves the offer standing.
  const bool hadBonus = !GameSettings::haveSettings() || (player && player->has_join_army_bonus != 0);
  auto& tips = at<UIText>("group/tips_text");
  if (hadBonus) {
    tips.setText(LT(LTString("CHAT_NO_LEGION"), LTOption::T26, {LTOption::COLOR_APRICOT, LTOption::ALIGN_LEFT}));
  } else {
    const auto diamonds = GameSettings::whole("first_army_diamond");
    tips.setText(LT(LTString("AVATAR_FIRST_ARMY_3"), LTOption::T26, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT},
                    {{"diamond", diamonds, LTOption::NUMBER_DIAMOND}}));
  }
  tips.setVisible(true);
  auto& button = at<UIButton2D>("group/search_button");
  button.at<UIText>("text").setText(
      LT(LTString("ARMY_JOIN_LEGION"), LTOption::T26, {LTOption::COLOR_BLACK, LTOption::ALIGN_CENTER}));
  button.setVisible(true);
  // The button takes taps up to 20 design units beyond each edge, hence twice that on width and
  // height.
  const double x = getAdaptX(20), y = getAdaptY(20);
  button.setTouchRect(Rectangle{button.x() - x, button.y() - y, button.width() + 2 * x, button.height() + 2 * y});
  MenuBar::show(child("group/title_line"), false);
}

void ChatUIBase::showResults() {
  MenuBar::show(child("group/content_text"), false);
  // Without a clan the list stays unbuilt and showInvitation() has already filled the panel.
  if (!isInClan()) return;
  const auto& history = Corps::instance().legion_history_messages;
  auto& list = at<UIScrollBar2D>("group/content_group");
  constexpr double rowWidth = 402;
  list.init(rowWidth, roomBelow(list));
  LegionHistoryListUIBase::addAll(list, history, LegionHistoryListUIBase::CHAT);
  auto& empty = at<UIText>("group/no_history_text");
  empty.setText(LT(LTString("SKIRMISH_LOG_NO_BATTLE"), LTOption::T26, {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  empty.setVisible(history.result_messages.empty());
}

void ChatUIBase::entered() { saveView(); }

// What the player has before their eyes is not new.
void ChatUIBase::saveView() const {
  ChatTimes::savelastViewMessages(mode(), static_cast<double>(getLastViewMessageTime(mode())));
}

void ChatUIBase::dispose() {
  // Another chat may have become the instance before this one is disposed of. The functions in the
  // shared objects are then the other's, and clearing them would cut it off from its channel.
  if (instance() == this) {
    stopRefreshMessages();
    // Writes down what updateToController() has only noted through sawMessages(), provided that
    // the view is still on display.
    if (parent()) saveView();
  }
  submitted_ = {};
  country_ = {};
  scrollText_ = nullptr;
  OnlyOne::dispose();
}

// ---- Following the channel

void ChatUIBase::startRefreshMessages() {
  // Puts createRow in place first and then has all rows built anew, since without it there is
  // nothing to make rows with. That also makes it fit to resume after a report: messages that came
  // in between are picked up by the rebuild.
  if (row_.channel == Channel::Global) {
    auto& channel = GlobalRows::instance();
    channel.createRow = [&list = channel.chat_globle_list](const ChatMessage& message) {
      return std::make_unique<NewsBase>(newsOf(message), list);
    };
    channel.addAllGlobleNews();
  } else if (row_.channel == Channel::Clan) {
    auto& channel = ClanRows::instance();
    auto& corps = Corps::instance();
    channel.createRow = [&list = channel.chat_legion_list](const LegionNewsXMO& message) {
      // Some clan news has nothing to show. The null is passed on, and ClanRows accepts it as news
      // without a row.
      const auto news = newsOf(message);
      return news ? std::make_unique<NewsBase>(*news, list) : nullptr;
    };
    channel.addAllLegionNews();
    corps.eventAddMessage = [&channel](const LegionNewsXMO& news) { channel.addLegionNews(news); };
    corps.eventChangeMessage = [&channel](const LegionNewsXMO& news) { channel.changeLegionNews(news); };
    corps.eventRemoveMessage = [&channel](const LegionNewsXMO* news) { channel.removeLegionNews(news); };
    // Takes the mode by value and not the view, and leaves the rebuilding to the queue, so the
    // refresh does not replace the chat from within the clan's own call.
    corps.eventOnArmyRefresh = [mode = mode()] {
      // The clan has come, gone or changed as a whole: the tab is built anew.
      if (auto* queue = NotificationManager::instance()) queue->pushNotification(Notification::refreshedArmy(mode));
    };
  }
}

void ChatUIBase::stopRefreshMessages() {
  // Clears both channels whatever the mode is. Each of these is a single slot that
  // startRefreshMessages() overwrites, so calling this twice is harmless.
  auto& corps = Corps::instance();
  GlobalRows::instance().createRow = nullptr;
  ClanRows::instance().createRow = nullptr;
  corps.eventAddMessage = corps.eventChangeMessage = nullptr;
  corps.eventRemoveMessage = nullptr;
  corps.eventOnArmyRefresh = nullptr;
}

void ChatUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  if (!isReady()) return;
  if (row_.hasInput) updateSendBlock();
  updateMarks();
  updateToController();
}

void ChatUIBase::updateSendBlock() {
  const auto& times = ChatTimes::instance();
  const bool isGlobal = row_.channel == Channel::Global;
  // The rest is given in seconds, the counter in milliseconds: with a rest of 5 the button stays
  // disabled while the counter is below 5000. onSendClicked() sets the counter to 0, and a rest of
  // 0 blocks nothing.
  const int64_t rest = isGlobal ? GameSettings::global_block_seconds() : GameSettings::legion_block_seconds();
  const bool isBlocked = (isGlobal ? times.global_block_now : times.legion_block_now) < rest * 1000;
  auto& button = at<UIButton2D>("group/news_button");
  // Touches the button only when its state really changes, as this runs every frame.
  if (button.isDisabled() != isBlocked) button.setEnabled(!isBlocked);
}

void ChatUIBase::updateMarks() {
  using Counts = ExclamationButtonUIBase;
  const auto mark = [this](const char* tab, uint32_t count) {
    MenuBar::show(child(std::string("group/") + tab + "/update"), count != 0);
  };
  // The channel on display gets no mark of its own, for its news is being read.
  if (row_.channel != Channel::Clan) mark("legion", Counts::getNewLegionMessageCount());
  if (row_.channel != Channel::Results) mark("legion_team", Counts::getNewLegionEventMessageCount());
}

void ChatUIBase::updateToController() {
  if (!scrollText_) return;
  auto& list =
      row_.channel == Channel::Global ? GlobalRows::instance().chat_globle_list : ClanRows::instance().chat_legion_list;
  // Takes the flag and resets it in one step, so that any number of new rows in a frame cost one
  // layout.
  if (!std::exchange(list.hasChanged, false)) return;
  scrollText_->updateText();
  // Not on the disk: lines may come several times a second.
  if (parent()) ChatTimes::sawMessages(mode(), static_cast<double>(getLastViewMessageTime(mode())));
}

// ---- What the player does

void ChatUIBase::onGlobleButtonClicked() { open(GLOBLE_MODE); }
void ChatUIBase::onLegionButtonClicked() { open(LEGION_MODE); }
void ChatUIBase::onLegionGageButtonClicked() { open(LEGION_EVENT_MODE); }

void ChatUIBase::onSearchButtonClicked() {
  constexpr uint32_t searchPage = 2;
  auto page = std::make_shared<PrevLegion2DStatus>();
  page->parentViewType = SCREEN_MODE::LEGION_PERSONAL;
  page->legion2DUIMode = searchPage;
  page->select_button = "search_button";
  Presenter::instance().open(Screen::Legion, {.mode = SCREEN_MODE::LEGION_PERSONAL, .legion = std::move(page)});
}

void ChatUIBase::onSendClicked() {
  // Enter comes here too.
  if (at<UIButton2D>("group/news_button").isDisabled()) return;
  auto& field = at<UIInputText>("group/news_text").textField();
  // A line of blanks only is treated as empty: the field is cleared, nothing is sent and no rest
  // begins.
  const auto text = trimmed(field.text());
  const bool isGlobal = row_.channel == Channel::Global;
  if (!text.empty()) {
    // What could not be sent stays in the field.
    if (!(isGlobal ? GlobalChannel::instance().sendChatMessage(text) : Corps::instance().sendChatMessage(text))) return;
    auto& times = ChatTimes::instance();
    (isGlobal ? times.global_block_now : times.legion_block_now) = 0;
    // The newest line stands on top, so this brings the player's own message into view.
    scrollText_->moveToHead();
  }
  field.setText("");
}

// ---- Reports

void ChatUIBase::onReportClicked() {
  // The lines stand still while the player is asked.
  GlobalChannel::instance().backup_messages = GlobalChannel::instance().messages();
  Corps::instance().backup_messages = Corps::instance().messages;
  stopRefreshMessages();
  // The answer holds no pointer to this view but looks for the instance when it is given. If the
  // chat has been closed by then, nothing happens.
  const auto answer = [](void (ChatUIBase::*answered)()) {
    return [answered] {
      if (isReady()) (instance()->*answered)();
    };
  };
  Presenter::instance().createDialog({.content = "REPORT_CONTENT",
                                      .mode = DialogModes::DIALOG_NO_MODE,
                                      .title = "REPORT_TITLE",
                                      .yes = answer(&ChatUIBase::onReportDialogYesClicked),
                                      .no = answer(&ChatUIBase::startRefreshMessages)});
}

void ChatUIBase::onReportDialogYesClicked() {
  // The numbers must be read before startRefreshMessages() builds the rows anew, because
  // afterwards the lines in sight may be others than those the player meant.
  const auto ids = idsInSight();
  row_.channel == Channel::Global ? GlobalChannel::instance().onGetRemoveList(ids) : ClanChannel::onGetRemoveList(ids);
  startRefreshMessages();
  scrollText_->moveToHead();
}

// Only what somebody typed has a number here.
std::vector<int32_t> ChatUIBase::idsInSight() const {
  std::vector<int32_t> ids;
  const auto& text = *scrollText_->content();
  // A line counts if its lower edge is in the window. With a scroll of 100 and a height of 300, a
  // line from 90 to 110 is taken although its top is cut off, and one from 390 to 410 is not.
  const double top = text.scroll(), bottom = top + scrollText_->getAntiAdaptY(scrollText_->height());
  for (const auto& line : text.lines()) {
    const double edge = line.y + line.height;
    if (edge < top || edge > bottom || line.item->id.empty()) continue;
    const auto id = std::stoi(line.item->id);
    // A message that wraps gives several lines in a row with the same id; comparing with the last
    // one is enough to list it once.
    if (ids.empty() || ids.back() != id) ids.push_back(id);
  }
  return ids;
}

}  // namespace karvo
