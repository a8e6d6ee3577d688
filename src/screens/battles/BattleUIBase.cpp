/*
 * Runs the battle screen: tabs choose a mode, the mode fills a scrolling list with rows, and one
 * team panel moves between those rows. The chosen mode lives in Battles and outlasts the screen;
 * mode_ is the copy that the tabs and the list were last built for. setdefault rebuilds everything
 * from the chosen mode, and signals about teams, equipment and activities trigger partial or full
 * refreshes. A countdown, started by a row or by a started team, locks touch on the whole window
 * until it enters the battle or is ended. Nothing works on the panel before loading has created
 * it.
 */
#include "screens/battles/BattleUIBase.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/packages/PackageController.h"
#include "engine/packages/PackageRecords.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleMaps.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/JoinChecks.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "net/Connection.h"
#include "net/Feature.h"
#include "net/SessionManager.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleLegionTeamUIBase.h"
#include "screens/battles/BattleListEquipItem.h"
#include "screens/battles/BattleListItem.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/Screens.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

constexpr char battleJson[] = "assets/ui/MainUI/battle.json";
constexpr char battleTexture[] = "assets/ui/MainUI/battle.png";
constexpr char mapJson[] = "assets/ui/MainUI/map.json";
constexpr char mapTexture[] = "assets/ui/MainUI/map.atf";

// By the mode, which is also the tab's place. The last two have no tab.
struct ModeRow {
  const char* icon;
  const char* label;
  const char* help;
};
// setTabButtonState reads icon and label only for the three tabs, so the null ones in the last row
// are never used.
constexpr ModeRow modes[] = {{"FFA_icon", "BATTLE_FFA", "HELP_FFA"},
                             {"Team_icon", "BATTLE_TEAM", "HELP_TEAM"},
                             {"Event_Icon", "BATTLE_EVENT", "HELP_EVENT"},
                             {nullptr, nullptr, "HELP_DEATH_MATCH"}};

// A reference, so assigning to it changes the mode for later screens too.
uint32_t& lastMode() { return Battles::instance().last_select_battle_play_mode; }

}  // namespace

const Handlers& BattleUIBase::handlers() const {
  using B = BattleUIBase;
  static const Handlers table{
      {"onTabButtonClicked", &B::onTabButtonClicked},
      {"onTaskButtonClicked", &B::onTaskButtonClicked},
      {"onJoinLegionButtonClicked", &B::onJoinLegionButtonClicked},
  };
  return table;
}

// ---- Building

BattleUIBase::BattleUIBase() : mode_(lastMode()) {}
BattleUIBase::~BattleUIBase() = default;

void BattleUIBase::startLoading() { loadResources({{"BattleUI_JSON", battleJson}, {"Map_JSON", mapJson}}); }

void BattleUIBase::onloadResourcesCompleted() {
  constexpr uint32_t pictures = RenderLayer::SPRITE2D_LAYER, rest = pictures + 1;
  addAtlasTextureRes(getJSONResource("BattleUI_JSON"), battleTexture, engineSettings().defaultSamplerFormat, rest);
  addAtlasTextureRes(getJSONResource("Map_JSON"), mapTexture, engineSettings().defaultAlphaSamplerFormat, pictures);
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::Battle));
  // Its presence also tells that loading is done: setdefault, showOwnTeam and update return early
  // without it.
  team_ = make<BattleLegionTeamUIBase>(*this);
  // Without a tank there are no slots to show. techs_ then stays null, which its users check.
  if (PlayerGoods::defaultTankId() != 0) {
    techs_ = make<BattleListEquipItem>(*this);
    addChild(techs_);
  }
  if (auto& picture = at<UIImage>("background").sprite2D()) picture->setToBackground();
  at<UIText>("task_button/task_text")
      .setText(LT(LTString("DAILY_CHALLENGE_TITLE"), LTOption::T18, LTOption::COLOR_WHITE));
  at<UIText>("no_corps/no_corps_tip")
      .setText(LT(LTString("LEGION_TEAMS_NO_CORPS"), LTOption::T22, LTOption::COLOR_WHITE));
  at<UIText>("no_corps/button/text")
      .setText(LT(LTString("ARMY_JOIN_LEGION"), LTOption::T22, LTOption::COLOR_BROWNGREEN));

  // The hooks capture this screen directly, so dispose has to drop them before anything else goes.
  hooks_.push_back(LegionTeams::instance().signalOwnTeam.add([this](const auto&) { showOwnTeam(); }));
  hooks_.push_back(TechManager::instance().signalEquipped.add([this](uint32_t, uint32_t) { refreshEquipTechView(); }));
  hooks_.push_back(LegionTeams::instance().signalStartFailed.add([this] { endCountDown(); }));
  hooks_.push_back(BattleActivities::instance().signalActivities.add([this] {
    // New activities change only the list of events, so other modes are left as they are.
    if (lastMode() == BATTLE_PLAY_MODE::EVENT) setdefault();
  }));
  // Comes last, when the panel, the strip and the hooks are all in place.
  OnlyOne::onloadResourcesCompleted();
}

void BattleUIBase::dispose() {
  // First, so that no signal reaches a screen that is half taken down.
  hooks_.clear();
  if (start_) {
    // Without this the window would stay untouchable after the screen is gone.
    endCountDown();
    LegionTeams::instance().battleServerInfo = nullptr;  // nobody goes there any more
  }
  messages_.clear();
  // A panel that lies on a row belongs to that row's views; one without a parent would be left
  // over, so it is disposed of here.
  if (team_ && !team_->parent()) team_->dispose();
  OnlyOne::dispose();
}

UIScrollBarView* BattleUIBase::scrollbar() const { return child<UIScrollBarView>("scrollbar"); }

std::vector<BattleListItem*> BattleUIBase::rows() const {
  std::vector<BattleListItem*> found;
  if (const auto* list = scrollbar()) {
    // The cast holds because fillList puts nothing but BattleListItem into the list.
    for (auto* view : list->views()) found.push_back(static_cast<BattleListItem*>(view));
  }
  return found;
}

std::vector<UIButton*> BattleUIBase::tabs() const {
  // The place in this vector is the mode of the tab.
  return {child<UIButton>("tab_button_01"), child<UIButton>("tab_button_02"), child<UIButton>("tab_button_03")};
}

// ---- The mode

void BattleUIBase::setdefault() {
  if (!team_) return;  // still loading
  glideTab(lastMode(), true);
  // Brings mode_ up to the chosen mode, so it must come before the list, the help and the clan
  // hint, which all depend on it.
  setTabButtonState();
  setListView();
  showHelp();
  // The hint to join a clan shows only in the clan teams mode, and only while the player has none.
  at("no_corps").setVisible(mode_ == BATTLE_PLAY_MODE::LEGION_TEAMS && Corps::instance().id == 0);
  updateTask();
}

void BattleUIBase::enterListViewByMode(uint32_t mode) {
  // The old tab glides back while lastMode() still names it; setdefault then moves the new one
  // out.
  glideTab(lastMode(), false);
  lastMode() = mode;
  setdefault();
}

void BattleUIBase::glideTab(uint32_t mode, bool isOut) {
  // Two heights for a tab: 60 when it is chosen and 30 when it is not.
  constexpr double in = 30, out = 60, seconds = 0.3;
  const auto all = tabs();
  // Modes without a tab have nothing to move.
  if (mode >= all.size()) return;
  const auto tween = UIWindow::instance()->juggler().tween(all[mode], seconds,
                                                           {{TweenField::alignPointY, getAdaptY(isOut ? out : in)}});
  tween->setTransition(isOut ? "easeIn" : "easeOut");
}

void BattleUIBase::setTabButtonState() {
  mode_ = lastMode();
  const auto all = tabs();
  for (size_t i = 0; i < all.size(); ++i) {
    const bool isShown = i == mode_;
    // The chosen tab is disabled, so tapping it again does not rebuild the list.
    all[i]->setEnabled(!isShown);
    // For FFA this gives "FFA_icon_Pressed.png" when chosen and "FFA_icon.png" otherwise.
    all[i]->at<UIImage>("icon").setFrame(std::string(modes[i].icon) + (isShown ? "_Pressed.png" : ".png"));
  }
  // All in the same letters, in which the longest fits.
  constexpr double room = 144;
  // Each pass writes all three tabs in one size and measures them. If the longest takes 160 at T24
  // and 140 at T20, the loop stops at T20. If none fits, the texts stay at T17.
  for (const char* size : {LTOption::T24, LTOption::T20, LTOption::T17}) {
    double longest = 0;
    for (size_t i = 0; i < all.size(); ++i) {
      auto& text = all[i]->at<UIText>("text");
      const char* colour = i == mode_ ? LTOption::COLOR_BROWNGREEN : LTOption::COLOR_WHITE;
      text.setText(LT(LTString(modes[i].label), size, {colour, LTOption::ALIGN_CENTER}));
      longest = std::max(longest, text.textWidth());
    }
    if (longest <= room) break;
  }
}

void BattleUIBase::showHelp() {
  constexpr double margin = 40;
  // A mode beyond the table has no help, and the text stays as it was.
  if (mode_ >= std::size(modes)) return;
  const auto text = GameTexts::fill(modes[mode_].help, "#{number}", "3");
  auto& help = at<UIText>("help_text");
  writeFitting(help, UIWindow::instance()->defaultScreenResolution().x - margin,
               {LT(text, LTOption::T22, LTOption::COLOR_WHITE), LT(text, LTOption::T18, LTOption::COLOR_WHITE)});
}

// ---- The list

void BattleUIBase::setListView() {
  auto* list = scrollbar();
  if (!list) return;
  // The one panel must leave its row before the rows are disposed of, as it is used again on the
  // new ones.
  addLegionTeamView(nullptr);
  // rows() returns a list of its own, so disposing of the rows does not disturb the loop.
  for (auto* row : rows()) row->dispose();
  if (techs_) techs_->checkShowTechEquip(lastMode());
  fillList();
  uint32_t place = 0;
  // Numbers the rows in the order in which fillList added them, before the list processes them.
  for (auto& one : list->children()) one->serialNO = place++;
  list->process();
  placeList(*list);
  // The new rows know nothing of the team, so the panel is put back where it belongs.
  showOwnTeam();
}

void BattleUIBase::placeList(UIScrollBarView& list) {
  constexpr double rowHeight = 480, lift = 75;
  const Point2D screen = UIWindow::instance()->defaultScreenResolution();
  // Centred and then lifted by 75: on a screen 768 high, (768 - 480) / 2 - 75 gives 69. Across, a
  // list wider than the screen starts at 0.
  for (auto& one : list.children()) one->setAlignPointY(getAdaptY((screen.y - rowHeight) / 2 - lift));
  // A short list stands in the middle.
  list.setAlignPointX(std::max(0.0, (getAdaptX(screen.x) - list.rowLength()) / 2));
}

void BattleUIBase::resized(double width, double height) {
  OnlyOne::resized(width, height);
  // Before loading is done there may be no list to place.
  if (auto* list = scrollbar()) placeList(*list);
}

void BattleUIBase::fillList() {
  auto& list = *scrollbar();
  const auto isOnSale = [](const DataRow& map) { return GameTables::onSale(map.whole("sale_in")); };
  switch (lastMode()) {
    case BATTLE_PLAY_MODE::FFA:
    case BATTLE_PLAY_MODE::TEAM:
      for (const auto& map : GameTables::MAP_INFO()) {
        const auto kind = lastMode() == BATTLE_PLAY_MODE::FFA ? BattleListItem::FFA : BattleListItem::TEAM;
        if (isOnSale(map)) list.addChild(make<BattleListItem>(*this, kind, map));
      }
      break;
    case BATTLE_PLAY_MODE::EVENT:
      for (const auto& activity : BattleActivities::instance().battleActivitys()) {
        // An activity whose map is not in the table, or not on sale, gets no row.
        const auto map = GameTables::MAP_INFO().find("map_id", activity->map_id());
        if (map && isOnSale(map)) list.addChild(make<BattleListItem>(*this, activity, map));
      }
      break;
    case BATTLE_PLAY_MODE::DEATH_MATCH:
      // A row needs some map, so it gets the first one. For this kind the row skips the checks of
      // that map's level and download.
      list.addChild(make<BattleListItem>(*this, BattleListItem::DEATH_MATCH, GameTables::MAP_INFO()[0]));
      break;
    default:
      break;
  }
}

void BattleUIBase::refreshEquipTechView() {
  if (!techs_) return;
  // Refills the slots first, then decides anew whether the strip counts in this mode.
  techs_->setTechList();
  techs_->checkShowTechEquip(lastMode());
}

// ---- The team

bool BattleUIBase::hasTeam(const BattleListItem& row) const { return team_->parent() == &row; }

// Moves the panel onto a row, or takes it away when the row is null. The row that loses it gets
// its poster back.
void BattleUIBase::addLegionTeamView(BattleListItem* row) {
  auto* before = dynamic_cast<BattleListItem*>(team_->parent());
  // Also covers no row before and none now. Calling this again for the same row neither rebuilds
  // it nor scrolls the list.
  if (before == row) return;
  if (before) {
    team_->removeFromParent();
    // openTeam has hidden the poster's button, and initViews shows it again.
    before->initViews();
  }
  team_->setVisible(row != nullptr);
  if (!row) return;
  row->addChild(team_);
  bringIntoView(*row);
}

void BattleUIBase::bringIntoView(const BattleListItem& row) {
  auto& list = *scrollbar();
  const double gap = getAdaptX(list.offset()), screen = getAdaptX(UIWindow::instance()->defaultScreenResolution().x);
  const double right = row.absX() + row.width() + gap, left = row.absX() - gap;
  // Scrolls only as far as needed to show the row with its gap. On a screen 1000 wide with a gap
  // of 10, a row 200 wide at 900 ends at 1110 and moves the list by 110; a row at -50 moves it by
  // -60; one that fits gives 0.
  const double step = right > screen ? right - screen : std::min(left, 0.0);
  if (step != 0) list.scroller().throwTo(list.scroller().horizontalScrollPosition() + step, std::nullopt, 0.3);
}

BattleListItem* BattleUIBase::rowOf(uint32_t map, uint32_t activity) const {
  for (auto* row : rows()) {
    // Death match has a single row, whose map says nothing about the team's map.
    if (mode_ == BATTLE_PLAY_MODE::DEATH_MATCH) return row;
    // Plain rows have activity 0, so a team without an event never lands on an event's row, nor
    // the other way round.
    if (row->activityId() != activity) continue;
    // The next run of a team's event is another one.
    if (activity != 0 ? row->isRunning() : row->mapId() == map) return row;
  }
  return nullptr;
}

void BattleUIBase::showOwnTeam() {
  if (!team_) return;
  auto& teams = LegionTeams::instance();
  // Taken and cleared in one step, so that one start leads to one countdown even though this runs
  // again whenever the list is rebuilt.
  const auto started = std::exchange(teams.startedTeam, nullptr);
  const auto team = started ? started : teams.myLegionTeam();
  if (!team) {
    // During a countdown the panel stays, since it shows the seconds and a player who goes alone
    // has no team at all.
    if (!start_) addLegionTeamView(nullptr);
    return;
  }
  const auto map = static_cast<uint32_t>(team->map_id), activity = static_cast<uint32_t>(team->activity_id);
  const auto type = static_cast<uint32_t>(team->battle_type);
  // FFA has no team battles, so the panel is not looked for there.
  if (auto* row = mode_ == BATTLE_PLAY_MODE::FFA ? nullptr : rowOf(map, activity)) row->showTeam(*team);
  // For a started team of another type, the panel is shown but no countdown begins here.
  const bool countsDown = type == BATTLE_TYPE::LEGION_ENCOUNTER_TYPE || type == BATTLE_TYPE::DEATH_MATCH_TYPE;
  if (started && countsDown) playCountDown({map, type, activity, false});
}

void BattleUIBase::playCountDown(const Start& start) {
  constexpr double seconds = 4;
  start_ = start;
  secondsToStart_ = seconds;
  // Nobody may leave or change the mode during the countdown. Only endCountDown gives touch back,
  // so every way out has to go through it.
  UIWindow::instance()->setTouchable(false);
  // Shows the first number at once instead of in the next frame.
  updateCountDown(0);
}

void BattleUIBase::updateCountDown(double seconds) {
  if (!start_) return;
  // Without the lobby nobody says where the battle is.
  if (!SessionManager::lobby() || !SessionManager::lobby()->isOnline()) return endCountDown();
  secondsToStart_ -= seconds;
  // A list that was built anew has another row for it.
  if (auto* row = team_->parent() ? nullptr : rowOf(start_->map, start_->activity)) {
    // Alone, the panel only lies over the poster to carry the number. For a team, openTeam also
    // hides the poster and sets the title.
    start_->isAlone ? addLegionTeamView(row) : row->openTeam();
  }
  // When no row matches, the countdown goes on unseen.
  if (team_->parent()) team_->showCountDown(secondsToStart_, start_->isAlone);
  // The battle is entered at half a second left, so 3.5 seconds after the start.
  constexpr double goesAt = 0.5;
  if (secondsToStart_ > goesAt) return;
  // A copy, because endCountDown empties start_ before the values are used.
  const Start start = *start_;
  endCountDown();
  Presenter::instance().playSound("enter_battle");
  Battles::instance().enterBattle(start.map, start.type, start.activity, nullptr);
}

void BattleUIBase::endCountDown() {
  // Several callers may end a countdown that never began or is already over. Touch is then left
  // alone, as something else may have locked it.
  if (!start_) return;
  start_ = std::nullopt;
  UIWindow::instance()->setTouchable(true);
}

// ---- The frame

void BattleUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  // The rest needs what loading creates.
  if (!team_) return;
  updateCountDown(seconds);
  updateEventTime();
  updateDownload();
  messages_.update(seconds);
  updateTask();
}

void BattleUIBase::updateEventTime() {
  const auto* player = PlayerAccount::player();
  const auto isOpen = [&](const auto& activity) {
    if (activity->eventState() != BATTLE_EVENT_TYPE::GOING) return false;
    const uint32_t map = activity->map_id(), level = activity->date.min_join_level;
    if (!GameTables::MAP_INFO().find("map_id", map)) return false;
    // A map that is not downloaded yet may ask for another level than the event itself, so
    // BattleMaps decides there.
    return player->level >= (BattleMaps::isDownloaded(map) ? level : BattleMaps::unlockLevel(map, level));
  };
  // The mark points to the events tab, so it is not needed while that tab is open. The test for
  // the player comes before any_of, as isOpen reads the player's level.
  MenuBar::show(child("tab_button_03/update"),
                player && mode_ != BATTLE_PLAY_MODE::EVENT &&
                    std::ranges::any_of(BattleActivities::instance().battleActivitys(), isOpen));
}

void BattleUIBase::updateTask() {
  const auto& challenge = Missions::instance().day_mission;
  // Until the challenge has arrived, the mark stays as it is.
  if (!challenge) return;
  MenuBar::show(child("task_button/update"),
                std::ranges::any_of(challenge->day_signs, [](const auto& day) { return day.has_given == 0; }));
}

// Asks whether maps may be loaded without Wi-Fi. It asks only when downloads are held back for
// want of Wi-Fi and a map in the current list is missing.
void BattleUIBase::updateDownload() {
  auto& maps = ControllerMaps();
  const auto* player = PlayerAccount::player();
  if (Battles::instance().show_3g_download || !player || player->level < configuration().ENALBE_DOWNLOAD_LEVEL) return;
  if (maps.getCurrentStatus() == packages::STATE::CHECKING || !maps.isWifiRequired() || Feature::isNetworkWifi())
    return;
  const bool isWaiting =
      std::ranges::any_of(rows(), [](const auto* row) { return !BattleMaps::isDownloaded(row->mapId()); });
  if (!isWaiting || maps.getUnfinishSize() <= 0) return;
  // Set before the dialog opens, because this runs in each frame and would open another one each
  // time. The flag lives in Battles, so a new battle screen does not ask again.
  Battles::instance().show_3g_download = true;
  constexpr char key[] = "DOWNLOADING_USED3G_2";
  Presenter::instance().createDialog(
      {.content = key,
       .mode = DialogModes::DIALOG_YES_MODE,
       .message = replaceFirst(LTString(key), "#{value}", downloadSizeText(maps.getUnfinishSize())),
       .style = 1,
       .yes = [] { ControllerMaps().setWifiRequired(false); },
       .no = [] { ControllerMaps().setWifiRequired(true); }});
}

// ---- Buttons

void BattleUIBase::onTabButtonClicked(UIButton* tab) {
  if (!tab) return;
  // Keeps the mode by value and the screen weakly, as the change may have to wait until the player
  // has left the team.
  const auto change = [screen = weak_from_this(), mode = tab->serialNO] {
    const auto self = std::static_pointer_cast<BattleUIBase>(screen.lock());
    if (self && !self->disposed()) self->enterListViewByMode(mode);
  };
  // Without a team the change happens at once. Otherwise it is left to the check, and the old mode
  // stays until then.
  if (JoinChecks::isWithoutTeam(change)) change();
}

void BattleUIBase::onTaskButtonClicked() {
  // As with joining a battle, a callback that waits in the tutorial takes the tap.
  if (const auto completed = GameStepManager::instance().show_hl_completed()) return completed();
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  lobby->enterTaskDialogUI();
  AnalyticsIOS::logClickDailyChallenges();
}

void BattleUIBase::onJoinLegionButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  // The page to open, with its button selected to match.
  constexpr uint32_t search = 2;
  PrevLegion2DStatus page;
  page.parentViewType = SCREEN_MODE::LEGION_PERSONAL;
  page.legion2DUIMode = search;
  page.select_button = "search_button";
  lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL, false, std::make_shared<PrevLegion2DStatus>(std::move(page)));
}

}  // namespace karvo
