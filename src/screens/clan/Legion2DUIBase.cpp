/*
 * Carries a page of the clan screen from loading to disposal and gives the families of pages their
 * common tools. startLoading() fetches the pictures, onloadResourcesCompleted() builds the layout,
 * hangs the page into the screen and calls load(), and update() then keeps the player's own row
 * and the shadows in step with the scrolling. Layout, list size and own row follow from the mode's
 * row in the table of pages. Replies and clan news go through weak pointers, so a page that is
 * gone gets none. On disposal a page may push its state to prevModeList, from which
 * returnLastLegion2D() takes it again.
 */
#include "screens/clan/Legion2DUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Player.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/clan/ClanPages.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

// In design units. The page leaves room for the bars above it, and lists are measured for the lowest one.
constexpr double pageWidth = 1023, besidePage = 170, besideInBrowser = 176, belowPage = 9, lowestPage = 470;
constexpr double rowHeight = 66;

double pageHeight() {
  return UIWindow::instance()->defaultScreenResolution().y -
         (configuration().isWebBrowser ? besideInBrowser : besidePage);
}

// Corps has one listener for each kind of news, and a new page may listen before the old one goes.
struct NewsReader {
  // Compared with `this` in dispose(), so that an old page going late does not clear the listeners
  // of the new one.
  const Legion2DUIBase* page = nullptr;
};

}  // namespace

// ---- Life

const ClanPage& Legion2DUIBase::row() const { return *findClanPage(mode_); }

void Legion2DUIBase::startLoading() {
  setName("legion2d");
  // Taken now, because the records may name another clan, player or search by the time save()
  // needs it.
  key_ = currentKey();
  if (auto* panel = ExclamationUIBase::instance()) panel->dispose();
  std::vector<UIViewResource> files;
  for (const char* picture : pictures()) {
    files.push_back({picture, fmt::format("assets/baseui/legion/{}.png", picture)});
  }
  loadResources(files);
  // If the pictures were there at once, the page is already built and needs no waiting view.
  if (!isBuilt_) Presenter::instance().createWaitingResource([] {});
}

void Legion2DUIBase::onloadResourcesCompleted() {
  // The pictures are registered before the layout is built, so that it can refer to them by name.
  for (const char* picture : pictures()) addResource(picture, getBitmapDataResource(picture));
  buildLayout();
  isBuilt_ = true;
  build();
  initList();
  UISprite::onloadResourcesCompleted();
  // The page joins the screen fully built, and load() comes last because it may fill the list at
  // once, which needs initList() to have run.
  controller_.addChild(shared_from_this());
  load();
}

void Legion2DUIBase::buildLayout() {
  const auto layout = XMLResourcesBase::getXMLByName(row().layout);
  for (const auto one : row().templates) addTemplates(getTemplates(layout, one), layout);
  // A browser's page may grow and shrink: the tabs above must stay free.
  const bool isInBrowser = configuration().isWebBrowser;
  // In a browser the page hangs from the top at 176 - 9 = 167; on devices it stands 9 above the
  // bottom.
  layout->set("layout", isInBrowser ? "north" : "south");
  layout->set("y", fmt::format("{}", isInBrowser ? besideInBrowser - belowPage : belowPage));
  layout->set("width", fmt::format("{}", pageWidth));
  layout->set("height", fmt::format("{}", pageHeight()));
  // The screen lends it the pictures that all pages share.
  setParent(&controller_);
  UIViewFactory::instace().loadFromXml(*this, layout);
  // The parent was lent for building alone; addChild() hangs the page in properly later.
  setParent(nullptr);
}

void Legion2DUIBase::update(double seconds) {
  UISprite::update(seconds);
  if (!isBuilt_) return;
  updateMyList();
  updateShadow();
  refresh();
}

void Legion2DUIBase::resized(double width, double height) {
  UISprite::resized(width, height);
  setHeight(getAdaptY(pageHeight()));
  // There is no list before the layout is built, nor on pages without one.
  if (scrollbar()) placeList();
}

void Legion2DUIBase::dispose() {
  if (disposed()) return;
  // Saving reads the list's position and so has to come before the base class takes the page
  // apart.
  if (saveWhenDispose && isBuilt_) save();
  if (auto& reader = Application::current()->ensure<NewsReader>(); reader.page == this) {
    reader.page = nullptr;
    Corps::instance().eventInfoChanged = Corps::instance().eventMemberChanged = nullptr;
  }
  UISprite::dispose();
}

// ---- Asking and listening

void Legion2DUIBase::ask(GameDataManager::Kind kind, Value::List arguments, Then then, Then refused) {
  struct Answer {
    op::Reply reply;
  };
  const auto answer = std::make_shared<Answer>();
  const auto run = [weak = weak_from_this(), answer](const Then& next) {
    const auto self = weak.lock();
    if (next && self && !self->disposed()) next(answer->reply);
  };
  // The waiting view is made before the request, so that even an immediate reply finds it.
  Presenter::instance().createWaiting([run, then] { run(then); });
  GameDataManager::requestData(
      kind, true,
      [answer](const op::Reply& reply) {
        answer->reply = reply;
        Presenter::instance().setWaitingPrepared();
      },
      [answer, run, refused](const op::Reply& reply) {
        answer->reply = reply;
        Presenter::instance().destoryWaiting();
        run(refused);
      },
      std::move(arguments));
}

void Legion2DUIBase::follow(News ofClan, News ofMembers) {
  // An empty handler stays empty instead of becoming a wrapper around nothing.
  const auto whileAlive = [this](News news) -> News {
    if (!news) return nullptr;
    return [weak = weak_from_this(), news](Corps::Event event) {
      const auto self = weak.lock();
      if (self && !self->disposed()) news(event);
    };
  };
  // Both listeners are replaced, even by null, so none of the previous page's remains.
  Application::current()->ensure<NewsReader>().page = this;
  Corps::instance().eventInfoChanged = whileAlive(std::move(ofClan));
  Corps::instance().eventMemberChanged = whileAlive(std::move(ofMembers));
}

void Legion2DUIBase::enterParentCreatLater(Corps::Event event) {
  auto* notifications = NotificationManager::instance();
  if (event == Corps::EVENT_TYPE_GOT_ARMY_INFO && notifications) {
    notifications->pushNotification(Notification::joinedArmy());
  }
}

// ---- The list

UILongList2D* Legion2DUIBase::scrollbar() const { return child<UILongList2D>("content_group"); }

// The table gives the height for a page of 470, and a higher page passes its surplus to the list.
// On a device with a height of 768 the page has 768 - 170 = 598, so the list gains 128.
double Legion2DUIBase::listHeight() const { return row().listHeight + pageHeight() - lowestPage; }

void Legion2DUIBase::initList() {
  auto* list = scrollbar();
  if (!list) return;
  list->init(pageWidth, listHeight());
  placeList();
}

// Down to the player's own row, or over its place.
void Legion2DUIBase::placeList() {
  constexpr double overlap = 2;
  auto* list = scrollbar();
  auto* own = child("mylist");
  // While the own row is hidden, the list also takes its place, less the overlap of 2. Sizes on
  // the screen are turned back into design units for this sum.
  list->resize(listHeight() + (own && !isPinned_ ? list->getAntiAdaptY(own->height()) - overlap : 0));
  // Reckoned from the plain height, not the extended one, so the own row keeps its place whether
  // it shows or not.
  const double end = list->y() + list->getAdaptY(listHeight());
  if (own) own->setY(end);
  if (auto* shadow = child("bottomshadow")) shadow->setY(end - shadow->height());
}

bool Legion2DUIBase::isOwn(const ClanEntry& entry) const {
  const auto* player = PlayerAccount::player();
  switch (row().own) {
    case ClanPage::Own::Clan:
      // Without the test for 0, a player whose Corps has the id 0 would own any entry without an
      // id.
      return entry.id != 0 && entry.id == Corps::instance().id;
    case ClanPage::Own::Player:
      return player && entry.id == player->role_id;
    case ClanPage::Own::None:
      break;
  }
  return false;
}

void Legion2DUIBase::showRows(size_t count, std::function<ClanEntry(size_t)> entry) {
  auto* list = scrollbar();
  if (!list) return;
  ownEntry_.reset();
  // Stops at the first match. Without one, `entry` is called for the whole count, and again for
  // rows that come into sight, so it should be cheap and give the same result each time.
  for (size_t i = 0; row().own != ClanPage::Own::None && i < count && !ownEntry_; ++i) {
    if (isOwn(entry(i))) ownEntry_ = i;
  }
  list->setRows({.count = count,
                 .pitch = rowHeight,
                 .top = row().firstRow,
                 .create = [this] { return make<Legion2DListUIBase>(*this, row().rows); },
                 .show =
                     [entry = std::move(entry)](UIView& view, size_t index) {
                       ClanEntry one = entry(index);
                       // An entry without a rank gets its place in the list: index 0 becomes rank
                       // 1.
                       if (one.rank == 0) one.rank = static_cast<uint32_t>(index + 1);
                       static_cast<Legion2DListUIBase&>(view).show(std::move(one));
                     }});
  updateMyList();
  // The exchange empties `restored`, so a later filling of the list does not jump back to the old
  // position. updateMyList() has run before, as the scroll range depends on whether the own row
  // shows.
  if (const auto kept = std::exchange(restored, {})) standAt(list->getAdaptY(kept->scroller_position));
  updateShadow();
}

// The row below the list comes and goes with the place, and the list's height with it.
void Legion2DUIBase::standAt(double position) {
  auto& scroller = scrollbar()->scroller();
  // The first pass may show or hide the own row, which changes the list's height and with it the
  // scroll range; the second clamps against the new range.
  for (int pass = 0; pass < 2; ++pass) {
    scroller.setVerticalScrollPosition(std::clamp(position, scroller.vertical().min, scroller.vertical().max));
    updateMyList();
  }
}

// The player's own row, below the list, while the list does not show it.
void Legion2DUIBase::updateMyList() {
  auto* list = scrollbar();
  auto* own = child("mylist");
  if (!list || !own || row().own == ClanPage::Own::None) return;
  bool isInSight = false;
  if (ownEntry_) {
    // Distance of the own entry from the upper edge of the visible part: entry 10 with firstRow 0
    // starts at 660, and scrolled by 300 it stands at 360. It counts as in sight when the whole
    // row fits, give or take one unit. Without an own entry the row below stays visible.
    const double top = row().firstRow + static_cast<double>(*ownEntry_) * rowHeight -
                       list->getAntiAdaptY(list->scroller().vertical().position);
    isInSight = top > -1 && top + rowHeight < list->getAntiAdaptY(list->height()) + 1;
  }
  // Called each frame; the list is laid out anew just when the state flips.
  if (isPinned_ == !isInSight) return;
  isPinned_ = !isInSight;
  own->setVisible(isPinned_);
  if (auto* shadow = child("bottomshadow")) shadow->setVisible(isPinned_);
  placeList();
}

void Legion2DUIBase::updateShadow() {
  const auto* list = scrollbar();
  if (auto* shadow = child("topshadow"); list && shadow) shadow->setVisible(list->scroller().vertical().position > 0);
}

// ---- The way back

std::string Legion2DUIBase::currentKey() const {
  switch (row().key) {
    case ClanPage::Key::Search:
      return ClanRecords::instance().search_key;
    case ClanPage::Key::Player:
      return std::to_string(Rankings::instance().state_id);
    case ClanPage::Key::Clan:
      return std::to_string(ClanRecords::instance().army_detail_id);
    case ClanPage::Key::None:
      break;
  }
  return {};
}

void Legion2DUIBase::save() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  // A range over the enum's numbers: it takes in modes 6 to 9. The sub button is set before the
  // status below copies it.
  if (mode_ >= MYLEGION_MODE && mode_ <= GLOBAL_PERSON_MODE) {
    controller_.select_sub_button(LegionUIBase::GLOBLE_SMALL_BUTTON);
  } else if (mode_ == SEASON_LEGION_MODE || mode_ == SEASON_PERSON_MODE) {
    controller_.select_sub_button(LegionUIBase::SEASON_SMALL_BUTTON);
  }
  auto& pages = lobby->prevModeList;
  // The same page is not stacked twice in a row; the entry that is there keeps its older scroll
  // position.
  if (!pages.empty() && pages.back().legion2DUIMode == mode_ && pages.back().key == key_) return;
  PrevLegion2DStatus status{.parentViewType = controller_.type(),
                            .legion2DUIMode = mode_,
                            .key = key_,
                            .select_button = controller_.select_button(),
                            .select_sub_button = controller_.select_sub_button(),
                            .myList = isPinned_,
                            .needback = controller_.needback()};
  if (const auto* list = scrollbar()) {
    // Kept in design units, so the place still fits if the window has another size on return;
    // showRows() converts it back.
    status.scroller_position = list->getAntiAdaptY(list->scroller().vertical().position);
  }
  pages.push_back(std::move(status));
}

void Legion2DUIBase::returnLastLegion2D() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby || lobby->prevModeList.empty()) return;
  // Otherwise this page would push itself while going back, and the next "back" would return to
  // it.
  saveWhenDispose = false;
  PrevLegion2DStatus last = std::move(lobby->prevModeList.back());
  lobby->prevModeList.pop_back();
  // A ranking that was left by the other tab: the player went on from there, not into a page below it.
  const uint32_t mode = last.legion2DUIMode;
  const bool isOfClans =
      mode == GLOBAL_LEGION_MODE || mode == SEASON_LEGION_MODE || mode == SEASON_LEGION_VS_LEGION_MODE;
  const bool isOfPlayers = mode == GLOBAL_PERSON_MODE || mode == SEASON_PERSON_MODE || mode == SEASON_MY_PERSON_MODE;
  if ((isOfPlayers && last.select_button == LegionUIBase::LEGION_BUTTON) ||
      (isOfClans && last.select_button == LegionUIBase::PERSONAL_BUTTON)) {
    return lobby->backUI();
  }
  // The player's own pages may have been opened from a ranking, which has other tabs.
  if (last.parentViewType != controller_.type()) {
    // Copied first, since the arguments below may be evaluated in any order and one of them moves
    // `last` away.
    const uint32_t side = last.parentViewType;
    return lobby->enterLegionUI(side, false, std::make_shared<PrevLegion2DStatus>(std::move(last)), false);
  }
  controller_.enterLegion2DStatusMode(std::move(last));
}

// ---- Texts

const Legion2DUIBase::Look& Legion2DUIBase::look() {
  static constexpr Look onDevices{LTOption::T26, LTOption::NUMBER_MODE_NORMAL, "50"};
  static constexpr Look inBrowser{LTOption::T18, LTOption::NUMBER_MODE_SMALL, "30"};
  return configuration().isWebBrowser ? inBrowser : onDevices;
}

const char* Legion2DUIBase::getDutyString(const XMO_Army_Info_members_info& member) {
  // The first match wins, so a founder who is also a manager is called founder.
  if (member.is_founder) return "ARMY_FOUNDER";
  if (member.is_manager) return "ARMY_MANAGER";
  if (member.access == Corps::ACCESS_KICKADD) return "ARMY_ADVISOR";
  return member.access == Corps::ACCESS_ADDONLY ? "ARMY_SENIOR_MEMBER" : "ARMY_MEMBER";
}

const char* Legion2DUIBase::getLegionTypeString(uint32_t joinMode) {
  return joinMode == 1   ? "ARMY_CREAT_MODE_CLOSE"
         : joinMode == 2 ? "ARMY_CREAT_MODE_NEED_REQUEST"
                         : "ARMY_CREAT_MODE_PUBLIC";
}

void Legion2DUIBase::showFirstJoinArmyAvatar(const char* key) {
  const auto* player = PlayerAccount::player();
  // haveSettings() stands before the setting that is read next. From create_army_rank_level on,
  // the advisor stays away.
  if (!player || player->has_join_army_bonus || !GameSettings::haveSettings() ||
      player->rank_level >= GameSettings::whole("create_army_rank_level")) {
    return;
  }
  const auto text = LT(LTString(key), LTOption::AVATAR, LTOption::COLOR_LIGHTKHAKI,
                       {{"diamond", GameSettings::whole("first_army_diamond"), LTOption::NUMBER_DIAMOND}});
  auto* views = UIViewManager::instance();
  views->createThisDialog(views->createAvatar(
      {.valueKey = key, .value = std::make_shared<StyledText>(text), .mode = AvatarUIBase::NORMAL_MODE}));
}

}  // namespace karvo
