/*
 * Runs the clan screen as a bar of tabs with one page at a time, in a personal and a leaderboard
 * form. A tap or a saved state marks a tab; an enter method then notes the page in the lobby's
 * prevSelected and starts a wait, after which show replaces the old page with the new. Pages about
 * one clan go through view, which requests its data unless that is still at hand. A state to
 * restore travels in legion2DStatus_ until show uses it up, while ClanRecords and Rankings hold
 * the clan, player or search key that a page is about.
 */
#include "screens/clan/LegionUIBase.h"

#include <array>
#include <cmath>
#include <functional>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/requests/NetOp.h"
#include "lobby/services/GameCenterIOS.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "screens/clan/ClanPages.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/options/Wall.h"
#include "ui/Layout.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

constexpr char atlasJson[] = "assets/ui/MainUI/clans.json";
constexpr char atlasTexture[] = "assets/ui/MainUI/clans.png";
constexpr uint32_t tabLayer = 55;  // below the top bar
// A tab's y before getAdaptY converts it: the chosen one slides from 22 to 45 in 0.3 seconds, the
// others back to 22.
constexpr double raised = 22, lowered = 45, moveSeconds = 0.3;
// The height that the content frame leaves free: on a screen 640 high the frame gets 480.
constexpr double besideContent = 160;

// Lent to all pages: the frames, and what rows are made of.
constexpr const char* pictures[] = {"Clan_Content", "Clan_Line", "Clan_Name_BackGround",
                                    // Buttons of a page
                                    "Clan_Button", "Clan_Button_Pressed", "Clan_Button_Disabled", "Clan_Button_Amber",
                                    "Clan_Button_Amber_Pressed", "Clan_Confirm", "Clan_Confirm_Pressed",
                                    "Clan_Confirm_Disabled", "Hook", "Hook_Right",
                                    // Rows
                                    "Button_BackGround", "Button_Press", "Legion_Name_Text", "Legion_Detailed",
                                    "OnLine", "OffLine", "OnBattle", "LegionEditButton", "LegionEditButton_Press"};

using L = LegionUIBase;

struct Tab {
  const char* name;
  const char* title;
};
constexpr Tab personalTabs[] = {{L::PERSONAL_BUTTON, "MAIN_REGISTER"},
                                {L::LEGION_BUTTON, "BOTTOM_LEGION"},
                                {L::SEARCH_BUTTON, "ARMY_SEARCH_LEGION"}};
// The place in this table is the number that rankingOf returns, that last_rank_sub_ holds, and
// that ofPlayers and ofClans are indexed with. Reordering it means changing all of these, and the
// two constants in openRankingTab.
constexpr Tab subTabs[] = {{L::SEASON_MY_BUTTON, "ARMY_LEAGUE"},
                           {L::SEASON_SMALL_BUTTON, "ARMY_SEASON"},
                           {L::GLOBLE_SMALL_BUTTON, "ARMY_GLOBAL"}};

// What each of them opens, for players and for clans.
using Open = void (L::*)();
constexpr std::array<Open, 3> ofPlayers{&L::enterSeasonTopPersonMode, &L::enterSeasonPersonMode,
                                        &L::enterGlobalPersonMode};
constexpr std::array<Open, 3> ofClans{&L::enterLegionVsLegionMode, &L::enterSeasonLegionMode,
                                      &L::enterGlobalLegionMode};

// The place of the sub-button that such a page belongs to; none for pages that are no ranking.
std::optional<size_t> rankingOf(uint32_t mode) {
  using Page = Legion2DUIBase;
  if (mode == Page::SEASON_MY_PERSON_MODE || mode == Page::SEASON_LEGION_VS_LEGION_MODE) return 0;
  if (mode == Page::SEASON_PERSON_MODE || mode == Page::SEASON_LEGION_MODE) return 1;
  if (mode == Page::GLOBAL_PERSON_MODE || mode == Page::GLOBAL_LEGION_MODE) return 2;
  return {};
}

// A key that yields no number becomes 0, which enterStatisticsMode replaces with the player's own
// id.
uint32_t numberOf(const std::string& key) { return toUint32(parseNumber(key).value_or(0)); }

}  // namespace

const Handlers& LegionUIBase::handlers() const {
  static const Handlers table{
      {"onPersonalButtonClicked", &L::onPersonalButtonClicked},
      {"onLegionButtonClicked", &L::onLegionButtonClicked},
      {"onSearchButtonClicked", &L::onSearchButtonClicked},
      {"onRankPersonalButtonClicked", &L::onRankPersonalButtonClicked},
      {"onRankLegionButtonClicked", &L::onRankLegionButtonClicked},
      {"onSeasonMyButtonClicked", &L::onSeasonMyButtonClicked},
      {"onSeasonButtonClicked", &L::onSeasonButtonClicked},
      {"onGlobleButtonClicked", &L::onGlobleButtonClicked},
      {"onAchievementButtonClicked", &L::onAchievementButtonClicked},
      {"onGameCenterButtonClicked", &L::onGameCenterButtonClicked},
  };
  return table;
}

// ---- Life

LegionUIBase::LegionUIBase(const ScreenArguments& arguments) : type_(arguments.mode) {
  if (arguments.legion) {
    legion2DStatus_ = *arguments.legion;
    needback_ = arguments.legion->needback;
  }
  // The one that it replaces still shows its page.
  auto* replaced = instance();
  // The old page is told not to save itself when disposed, unless the caller wants it kept and
  // this screen does not open as a front page.
  if (replaced && (!arguments.needSave || arguments.isFrontPage)) replaced->setSaveWhenDispose(false);
}

void LegionUIBase::startLoading() {
  std::vector<UIViewResource> files{{"clans", atlasJson}, Wall::description};
  for (const char* picture : pictures) {
    files.push_back({picture, std::string("assets/baseui/legion/") + picture + ".png"});
  }
  loadResources(files);
}

void LegionUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("clans"), atlasTexture, 0, tabLayer);
  for (const char* picture : pictures) addResource(picture, getBitmapDataResource(picture));
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::LEGION);
  // The frame around the pages reaches down to the screen's end.
  const double height = UIWindow::instance()->defaultScreenResolution().y - besideContent;
  // The height has to be in the layout before Wall::build makes views of it.
  findView(layout, "content_bg")->set("height", std::to_string(height));
  Wall::build(*this, layout);
  at("content_bg").followHeight(besideContent);
  at("personal_bar").setVisible(type_ == PERSONAL_TYPE);
  at("leaderboard_bar").setVisible(type_ == LEADERBOARD_TYPE);
  OnlyOne::onloadResourcesCompleted();
}

void LegionUIBase::dispose() {
  // The member is already empty when the page's dispose runs, so nothing called from there finds a
  // page that is being torn down. The page goes before the base class disposes of the screen.
  if (LegionContent_) std::exchange(LegionContent_, nullptr)->dispose();
  OnlyOne::dispose();
}

// ---- The first page

void LegionUIBase::setdefault() {
  if (legion2DStatus_) return enterLegion2DStatusMode(*std::exchange(legion2DStatus_, {}));
  auto* lobby = ExhibitionUIBase::instance();
  // Whoever opens a certain page leaves a state here that tells its tab. Those that steps of the way back lead to stay.
  auto& pages = lobby->prevModeList;
  // Entries up to getclearPrevModenumber are left alone. If that number is 1 and there are two
  // entries, the last is taken for its tab; if there is one, it stays.
  if (pages.size() > lobby->getclearPrevModenumber()) {
    const PrevLegion2DStatus tab = std::move(pages.back());
    pages.pop_back();
    selectButton(tab.select_button, tab.select_sub_button);
  }
  openSelected(lobby->prevSelected);
}

void LegionUIBase::openSelected(uint32_t selected) {
  using Page = Legion2DUIBase;
  const auto& records = ClanRecords::instance();
  if (!findClanPage(selected)) return openFrontPage();
  // No tab was restored, so it is derived from the page. Whatever is neither about a player nor a
  // search falls to the clan tab, clan rankings included.
  if (select_button_.empty()) {
    const bool isPerson = selected == Page::STATISTICS_MODE || selected == Page::GLOBAL_PERSON_MODE ||
                          selected == Page::SEASON_PERSON_MODE || selected == Page::SEASON_MY_PERSON_MODE;
    const bool isSearch = selected == Page::SEARCH_LEGION_MODE || selected == Page::SEARCH_PERSON_MODE;
    selectButton(isPerson ? PERSONAL_BUTTON : isSearch ? SEARCH_BUTTON : LEGION_BUTTON);
  }
  switch (selected) {
    // Both go through enterCreatMode, which decides by present membership; that may have changed
    // since the page was noted.
    case Page::CREAT_MODE:
    case Page::MYLEGION_MODE:
      return enterCreatMode();
    case Page::DETAILS_MODE:
      return enterDetailsMode(records.army_detail_id);
    case Page::LEGIONZ_VS_LEGION_DETAILS_MODE:
      return enterLegionzVsLegionDetailsMode(records.army_detail_id);
    default:
      enter(selected);
  }
}

void LegionUIBase::openFrontPage() {
  // The leaderboard starts at the players' league. Elsewhere a clan id of 0 means no clan, and the
  // statistics open instead of the clan page.
  if (type_ == LEADERBOARD_TYPE) {
    selectButton(PERSONAL_BUTTON, SEASON_MY_BUTTON);
    enterSeasonTopPersonMode();
  } else if (Corps::instance().id != 0) {
    selectButton(LEGION_BUTTON);
    enterCreatMode();
  } else {
    selectButton(PERSONAL_BUTTON);
    enterStatisticsMode();
  }
}

void LegionUIBase::enterLegion2DStatusMode(PrevLegion2DStatus status) {
  using Page = Legion2DUIBase;
  // Mode, key and tab names are read first, because the status is then moved into legion2DStatus_,
  // where view and show look for the scroll position.
  const uint32_t mode = status.legion2DUIMode;
  const std::string key = status.key;
  selectButton(status.select_button, status.select_sub_button);
  legion2DStatus_ = std::move(status);
  switch (mode) {
    case Page::CREAT_MODE:
    case Page::MYLEGION_MODE:
      return enterCreatMode();
    case Page::SEARCH_LEGION_MODE:
      return enterSearchLegionMode(key);
    case Page::SEARCH_PERSON_MODE:
      return enterSearchPersonMode(key);
    case Page::STATISTICS_MODE:
      return enterStatisticsMode(numberOf(key));
    case Page::DETAILS_MODE:
      return enterDetailsMode(numberOf(key));
    case Page::LEGIONZ_VS_LEGION_DETAILS_MODE:
      return enterLegionzVsLegionDetailsMode(numberOf(key));
    default:
      if (findClanPage(mode)) enter(mode);
  }
}

// ---- Pages

void LegionUIBase::enterCreatMode() {
  const bool isMember = Corps::instance().id != 0;
  // The lobby remembers CREAT_MODE in both cases, so that a later return asks again whether the
  // player is a member.
  enter(Legion2DUIBase::CREAT_MODE, isMember ? Legion2DUIBase::MYLEGION_MODE : Legion2DUIBase::CREAT_MODE);
}

void LegionUIBase::enterSearchLegionMode(const std::optional<std::string>& key, bool getRecommend) {
  // A key wins over getRecommend, and getRecommend alone empties the stored key. With neither, the
  // last search stays.
  if (key || getRecommend) ClanRecords::instance().search_key = key.value_or("");
  enter(Legion2DUIBase::SEARCH_LEGION_MODE);
}

void LegionUIBase::enterSearchPersonMode(const std::optional<std::string>& key, bool getRecommend) {
  if (key || getRecommend) ClanRecords::instance().search_key = key.value_or("");
  enter(Legion2DUIBase::SEARCH_PERSON_MODE);
}

void LegionUIBase::enterStatisticsMode() {
  // This is a reference, so the assignment changes Rankings. Only 0 is replaced; another id stays,
  // and that player is shown again.
  auto& shown = Rankings::instance().state_id;
  if (shown == 0 && PlayerAccount::player()) shown = PlayerAccount::player()->role_id;
  enter(Legion2DUIBase::STATISTICS_MODE);
}

void LegionUIBase::enterStatisticsMode(uint32_t role) {
  Rankings::instance().state_id = role;
  enterStatisticsMode();
}

void LegionUIBase::enterDetailsMode(uint32_t clan) { view(clan, Legion2DUIBase::DETAILS_MODE); }
void LegionUIBase::enterLegionzVsLegionDetailsMode(uint32_t clan) {
  view(clan, Legion2DUIBase::LEGIONZ_VS_LEGION_DETAILS_MODE);
}

void LegionUIBase::enter(uint32_t mode) { enter(mode, static_cast<Legion2DUIBase::Mode>(mode)); }

namespace {

// Whatever waits may come after the screen has gone.
std::function<void()> whileShown(const LegionUIBase& screen, std::function<void()> run) {
  // `run` may hold a bare `this`, so it is called only while the lock keeps the screen alive. A
  // disposed screen can still be held elsewhere, hence the second check. The screen must already
  // be owned by a shared_ptr: in the constructor the weak pointer would be empty and `run` would
  // never be called.
  return [weak = std::weak_ptr<const UIView>(screen.weak_from_this()), run = std::move(run)] {
    const auto self = weak.lock();
    if (self && !self->disposed()) run();
  };
}

}  // namespace

void LegionUIBase::enter(uint32_t selected, Legion2DUIBase::Mode mode) {
  // `selected` is what setdefault later passes to openSelected. It can differ from the page shown,
  // as in enterCreatMode.
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->prevSelected = selected;
  Presenter::instance().createWaitingResource(whileShown(*this, [this, mode] { show(mode); }));
}

void LegionUIBase::view(uint32_t clan, Legion2DUIBase::Mode mode) {
  auto& records = ClanRecords::instance();
  records.army_detail_id = clan;
  // The way back shows what is there, unless another clan was looked at since. Only a page that was left has a place
  // in its list.
  const auto& known = records.army_details;
  const bool isWayBack = legion2DStatus_ && !std::isnan(legion2DStatus_->scroller_position);
  // Returning to clan 7 while army_details still holds clan 7 needs no request. If it holds clan 9
  // by then, clan 7 is requested anew.
  if (isWayBack && known && known->army_id == clan) return enter(mode);
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->prevSelected = mode;
  // The wait is set up before the request, since the reply acts on it: success marks it prepared
  // so that show can run, refusal destroys it.
  Presenter::instance().createWaiting(whileShown(*this, [this, mode] { show(mode); }));
  // The page that was to go on a step back stays. Where there is none yet, the player sees his own.
  const auto refused = whileShown(*this, [this] {
    // If it were kept, the state would be applied to the next page of the same mode. Saving is
    // switched on again because the page that stays may have been told not to save.
    legion2DStatus_.reset();
    setSaveWhenDispose(true);
    if (LegionContent_ || !PlayerAccount::player()) return;
    selectButton(PERSONAL_BUTTON);
    enterStatisticsMode(PlayerAccount::player()->role_id);
  });
  GameDataManager::requestData(
      GameDataManager::ARMY_VIEW_TYPE, true, [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); },
      [refused](const op::Reply&) {
        // This comes first because `refused` may start a wait of its own for the statistics page,
        // which must not be destroyed.
        Presenter::instance().destoryWaiting();
        refused();
      },
      {clan, Rankings::instance().is_season});
}

void LegionUIBase::show(Legion2DUIBase::Mode mode) {
  const auto* row = findClanPage(mode);
  // Checked before the old page goes, so an unknown mode leaves it standing.
  if (!row) return;
  if (LegionContent_) std::exchange(LegionContent_, nullptr)->dispose();
  // This marks the right sub-button even when the page was not opened by tapping it, and records
  // the choice for openRankingTab.
  if (const auto ranking = rankingOf(mode); ranking && type_ == LEADERBOARD_TYPE) {
    last_rank_sub_ = ranking;
    showSubPage(subTabs[*ranking].name);
  }
  // Kept before it loads: that may end inside the call, and open another page.
  LegionContent_ = row->create(*this, mode);
  // The state is used up even if it does not fit, so it cannot reach a later page. It is handed
  // over before startLoading, which may finish inside the call.
  const auto status = std::exchange(legion2DStatus_, {});
  if (status && status->legion2DUIMode == mode && !std::isnan(status->scroller_position)) {
    LegionContent_->restored = status;
  }
  LegionContent_->startLoading();
}

// ---- The way back

bool LegionUIBase::stepBack() {
  auto* lobby = ExhibitionUIBase::instance();
  // While entries remain above the lobby's number, the page itself leads back. Otherwise false
  // tells the caller that no step was taken here, and the page will not be saved.
  if (needback_ && LegionContent_ && lobby->prevModeList.size() > lobby->getclearPrevModenumber()) {
    LegionContent_->returnLastLegion2D();
    return true;
  }
  setSaveWhenDispose(false);
  return false;
}

void LegionUIBase::clearPrevModeList() {
  Rankings::instance().is_season = false;
  legion2DStatus_.reset();
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->clearPrevModeList();
  setSaveWhenDispose(false);
}

void LegionUIBase::setSaveWhenDispose(bool saves) {
  if (LegionContent_) LegionContent_->saveWhenDispose = saves;
}

// ---- Tabs

UIButton& LegionUIBase::button(const std::string& name) const {
  // PERSONAL_BUTTON and LEGION_BUTTON are looked up in both bars, so the path has to begin with
  // the bar of this screen's type.
  return at<UIButton>((type_ == PERSONAL_TYPE ? "personal_bar/" : "leaderboard_bar/") + name);
}

void LegionUIBase::showTab(const std::string& name, bool isChosen) {
  auto& tab = button(name);
  tab.setEnabled(!isChosen);
  const double y = tab.getAdaptY(isChosen ? lowered : raised);
  auto& juggler = UIWindow::instance()->juggler();
  // A tween still running would go on pulling the tab towards its former target.
  juggler.removeTweens(&tab);
  // Without a parent the screen is not on display yet, so the tab is put straight into place.
  if (!parent()) return tab.setY(y);
  juggler.tween(&tab, moveSeconds, {{TweenField::y, y}})->setTransition(isChosen ? "easeIn" : "easeOut");
}

void LegionUIBase::selectButton(const std::string& tab, const std::string& subPage) {
  select_button_ = tab;
  select_sub_button_ = subPage;
  Rankings::instance().is_season = subPage == SEASON_BUTTON || subPage == SEASON_MY_BUTTON;
  if (type_ == PERSONAL_TYPE) {
    for (const auto& [name, title] : personalTabs) {
      showTab(name, name == tab);
      button(name).at<UIText>("text").setText(LT(LTString(title), LTOption::T22, LTOption::COLOR_WHITE));
    }
    return;
  }
  setTypeButton(tab);
  // SEASON_BUTTON and GLOBLE_BUTTON are not in subTabs, so they are translated to the names that
  // are. SEASON_MY_BUTTON is in the table and passes unchanged.
  showSubPage(subPage == SEASON_BUTTON   ? SEASON_SMALL_BUTTON
              : subPage == GLOBLE_BUTTON ? GLOBLE_SMALL_BUTTON
                                         : subPage);
}

void LegionUIBase::setTypeButton(const std::string& tab) {
  for (const char* name : {PERSONAL_BUTTON, LEGION_BUTTON}) showTab(name, name == tab);
  // Any other tab, such as SEARCH_BUTTON, leaves both buttons raised and the heading blank.
  const char* title = tab == LEGION_BUTTON ? "BOTTOM_LEGION" : tab == PERSONAL_BUTTON ? "MAIN_REGISTER" : "";
  at<UIText>("leaderboard_bar/background_rect_text")
      .setText(LT(*title ? LTString(title) : "", LTOption::T20, LTOption::COLOR_LIGHTKHAKI));
}

void LegionUIBase::showSubPage(const std::string& subButton) {
  for (const auto& [name, title] : subTabs) {
    const bool isChosen = name == subButton;
    showTab(name, isChosen);
    button(name).at<UIText>("text").setText(
        LT(LTString(title), LTOption::T22, isChosen ? LTOption::COLOR_WHITE : LTOption::COLOR_LIGHTKHAKI));
  }
}

void LegionUIBase::onPersonalButtonClicked() {
  selectButton(PERSONAL_BUTTON);
  clearPrevModeList();
  // The player's own id is passed because state_id may still hold another player from an earlier
  // page.
  if (PlayerAccount::player()) enterStatisticsMode(PlayerAccount::player()->role_id);
}

void LegionUIBase::onLegionButtonClicked() {
  selectButton(LEGION_BUTTON);
  clearPrevModeList();
  enterCreatMode();
}

void LegionUIBase::onSearchButtonClicked() {
  selectButton(SEARCH_BUTTON);
  clearPrevModeList();
  enterSearchLegionMode({}, true);
}

// ---- Rankings

void LegionUIBase::openRanking(size_t subButton) {
  // subButton is a place in subTabs, so 0, 1 or 2. It is stored before openRanking() reads it, and
  // the way back is cleared before the new page is entered.
  last_rank_sub_ = subButton;
  select_sub_button_ = subTabs[subButton].name;
  showSubPage(select_sub_button_);
  clearPrevModeList();
  openRanking();
}

void LegionUIBase::openRanking() {
  // The tab and last_rank_sub_ must be set by now. With 1 stored, LEGION_BUTTON leads to
  // enterSeasonLegionMode and any other tab to enterSeasonPersonMode.
  const auto& pages = select_button_ == LEGION_BUTTON ? ofClans : ofPlayers;
  std::invoke(pages[*last_rank_sub_], *this);
}

// The other tab opens what was chosen last. From a league it goes to the season: leagues have members of their own.
void LegionUIBase::openRankingTab(const char* tab) {
  constexpr size_t league = 0, season = 1;
  select_button_ = tab;
  setTypeButton(tab);
  // With 0 stored, either tab leads to 1. A stored 2 stays, so the global ranking of players leads
  // to that of clans. With nothing stored, clans start at the season and players at the league.
  if (last_rank_sub_ == league || (!last_rank_sub_ && tab == std::string_view(LEGION_BUTTON))) last_rank_sub_ = season;
  if (!last_rank_sub_) last_rank_sub_ = league;
  select_sub_button_ = subTabs[*last_rank_sub_].name;
  showSubPage(select_sub_button_);
  openRanking();
}

// ---- The telephone's game services

void LegionUIBase::openGameService(void (*open)()) {
  const bool isIOS = configuration().isIOSDevice;
  if (!isIOS && !configuration().isAndroidDevice) return;
  // GameCenterIOS is asked on Android as well. A player who is not signed in gets a dialog worded
  // for the platform, and `open` is not called.
  if (GameCenterIOS::isLogin()) return open();
  const char* refusal = isIOS ? "SERVER_ERROR_NOT_LOGIN_GAME_CENTER" : "SERVER_ERROR_NOT_LOGIN_GOOGLE";
  Presenter::instance().createDialog({.content = refusal, .style = 1});
}

void LegionUIBase::onAchievementButtonClicked() { openGameService(&GameCenterIOS::showStandardAchievements); }
void LegionUIBase::onGameCenterButtonClicked() { openGameService(&GameCenterIOS::showLeaderboard); }

}  // namespace karvo
