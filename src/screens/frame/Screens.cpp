/*
 * Holds one row for each Screen value: its name, its layout, how it is made and how it takes its
 * place. The constructor copies these rows into slots indexed by the enum, so row() is a plain
 * array access, while find() searches by name. A row fills either create or createPopUp, and its
 * factory is stored here to be called when the screen is wanted. The panels at the side of the
 * main screen have their own small array of factories. Since the table belongs to the Application
 * and is not constant, a row changed through row() or find() stays changed for later callers.
 */
#include "screens/frame/Screens.h"

#include "screens/advisor/Introductions.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/clan/LegionVsLegionIntroduce.h"
#include "screens/frame/Billboard.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/MainSeason.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/TextureDownloadingUIBase.h"
#include "screens/garage/CustomizeUIBase.h"
#include "screens/garage/GarageUIBase.h"
#include "screens/garage/InformationUIBase.h"
#include "screens/garage/MyShowRoomUIBase.h"
#include "screens/garage/PatternDecalCountdownUIBase.h"
#include "screens/garage/PlanShowItemUIBase.h"
#include "screens/garage/TechEquipUIBase.h"
#include "screens/garage/TechnologyUIBase.h"
#include "screens/garage/UpgradeUIBase.h"
#include "screens/options/AboutUIBase.h"
#include "screens/options/CreditUIBase.h"
#include "screens/options/OptionUIBase.h"
#include "screens/progress/AchievementDialogUIBase.h"
#include "screens/progress/AchievementUIBase.h"
#include "screens/progress/LevelUpUIBase.h"
#include "screens/progress/SignUIBase.h"
#include "screens/progress/TaskDialogUIBase.h"
#include "screens/results/GameResultRankUIBase.h"
#include "screens/results/GameResultUIBase.h"
#include "screens/shop/MainSaleButtonUIBase.h"
#include "screens/shop/SaleUIBase.h"
#include "screens/shop/StoreUIBase.h"
#include "screens/social/ChatUIBase.h"
#include "screens/social/FriendUIBase.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/PopUI.h"

namespace karvo {

namespace {

using E = ExhibitionUIBase;
using Order = ScreenRow::Order;
using Room = ScreenRow::Room;
using News = ScreenRow::News;

// The factory for full screens, instantiated once for each view class in the rows. Going through
// createInstance() matters: for a view built on OnlyOne it also puts the new view into the slot
// that instance() reads and starts its loading, which a bare make_shared would leave out.
template <class View>
std::shared_ptr<LobbyScreen> one(const ScreenArguments& arguments) {
  // Decided at compile time by the constructor: a view that can be built from ScreenArguments
  // receives them, and for another the arguments are dropped. The branch not taken is not
  // instantiated, so a view needs just one of the two constructors. Taking the arguments away from
  // a constructor therefore still compiles, but the screen no longer hears what it was opened
  // with.
  if constexpr (std::is_constructible_v<View, const ScreenArguments&>) {
    return View::createInstance(arguments);
  } else {
    return View::createInstance();
  }
}

// In any order.
const ScreenRow rows[] = {
    {.screen = Screen::Main,
     .name = E::MAIN_UI_STR,
     .layout = XMLResourcesBase::MAIN,
     .create = one<MainUIBase>,
     .room = Room::Hidden},
    {.screen = Screen::Bottom,
     .name = E::BOTTOM_UI_STR,
     .layout = XMLResourcesBase::BOTTOM,
     .create = one<BottomUIBase>,
     .room = Room::Shown,
     .hasOwnTank = true},
    {.screen = Screen::Garage,
     .name = E::GARAGE_UI_STR,
     .create = one<GarageUIBase>,
     .order = Order::ResetThenAttach,
     .room = Room::Shown,
     .isAlwaysNew = true,
     .hasInformation = true},
    {.screen = Screen::Upgrade,
     .name = E::UPGRADE_UI_STR,
     .create = one<UpgradeUIBase>,
     .order = Order::ResetThenAttach,
     .room = Room::ShownFirst,
     .news = News::Removed,
     .hasOwnTank = true,
     .hasInformation = true},
    {.screen = Screen::Pattern,
     .name = E::PATTERN_UI_STR,
     .create = one<PatternUIBase>,
     .order = Order::ResetThenAttach,
     .room = Room::Shown,
     .hasInformation = true},
    {.screen = Screen::Decal,
     .name = E::DECAL_UI_STR,
     .create = one<DecalUIBase>,
     .order = Order::ResetThenAttach,
     .room = Room::Shown,
     .hasInformation = true},
    {.screen = Screen::Information,
     .name = E::INFORMATION_UI_STR,
     .layout = XMLResourcesBase::INFORMATION,
     .create = one<InformationUIBase>},
    {.screen = Screen::Technology,
     .name = E::TECHNOLOGY_UI_STR,
     .layout = XMLResourcesBase::TECHNOLOGY,
     .create = one<TechnologyUIBase>,
     .order = Order::ResetThenAttach,
     .room = Room::Hidden,
     .hasOwnTank = true},
    {.screen = Screen::Store,
     .name = E::STORE_UI_STR,
     .layout = XMLResourcesBase::STORE,
     .create = one<StoreUIBase>,
     .order = Order::AttachThenReset,
     .room = Room::Hidden,
     .isAlwaysNew = true},
    {.screen = Screen::Battle,
     .name = E::BATTLE_UI_STR,
     .layout = XMLResourcesBase::BATTLE,
     .create = one<BattleUIBase>,
     .order = Order::AttachThenReset,
     .room = Room::Hidden,
     .isAlwaysNew = true},
    {.screen = Screen::Legion,
     .name = E::LEGION_UI_STR,
     .layout = XMLResourcesBase::LEGION,
     .create = one<LegionUIBase>,
     .order = Order::ResetThenReplace,
     .room = Room::Hidden,
     .isAlwaysNew = true},
    {.screen = Screen::About,
     .name = E::ABOUT_UI_STR,
     .layout = XMLResourcesBase::ABOUT,
     .create = one<AboutUIBase>,
     .room = Room::Hidden},
    {.screen = Screen::Option,
     .name = E::OPTION_UI_STR,
     .layout = XMLResourcesBase::OPTION,
     .create = one<OptionUIBase>,
     .order = Order::AttachThenReset,
     .room = Room::Hidden},
    {.screen = Screen::Credit,
     .name = E::CREDIT_UI_STR,
     .layout = XMLResourcesBase::CREDIT,
     .create = one<CreditUIBase>,
     .room = Room::Hidden,
     .news = News::Unchanged},
    {.screen = Screen::MyShowRoom,
     .name = E::MYSHOWROOM_UI_STR,
     .layout = XMLResourcesBase::MY_SHOW_ROOM,
     .create = one<MyShowRoomUIBase>,
     .room = Room::Hidden},
    {.screen = Screen::GameResult,
     .name = E::GAMERESULTFRAME_UI_STR,
     .layout = XMLResourcesBase::RESULTFRAME,
     .create = one<GameResultUIBase>,
     .preload = GameResultRankUIBase::preloadResource,
     .order = Order::ResetThenAttach,
     .room = Room::Photo},
    {.screen = Screen::Achievement,
     .name = E::ACHIEVEMENT_UI_STR,
     .layout = XMLResourcesBase::ACHIEVEMENT,
     .create = one<AchievementUIBase>,
     .isAlwaysNew = true},
    {.screen = Screen::Friend, .layout = XMLResourcesBase::FRIEND, .create = one<FriendUIBase>},
    {.screen = Screen::Chat, .layout = XMLResourcesBase::CHAT, .create = one<ChatUIBase>},
    {.screen = Screen::AchievementDialog,
     .layout = XMLResourcesBase::ACHIEVEMENT_DIALOG,
     .createPopUp = [](const ScreenArguments& a) { return make<AchievementDialogUIBase>(a.achievement); }},
    {.screen = Screen::LevelUp,
     .layout = XMLResourcesBase::LEVEL_UP,
     .createPopUp = [](const ScreenArguments& a) { return make<LevelUpUIBase>(a.levelUp); }},
    {.screen = Screen::Sign,
     .layout = XMLResourcesBase::SIGN,
     .createPopUp = [](const ScreenArguments&) { return make<SignUIBase>(); }},
    {.screen = Screen::TaskDialog,
     .layout = XMLResourcesBase::TASK_DIALOG,
     .createPopUp = [](const ScreenArguments&) { return TaskDialogUIBase::createInstance(); }},
    {.screen = Screen::TechEquip,
     .layout = XMLResourcesBase::TECH_EQUIP,
     .createPopUp =
         [](const ScreenArguments& arguments) {
           const auto popUp = TechEquipUIBase::createInstance();
           // A technology is chosen only when the caller named one: mode 2 with subMode 5 ends in
           // setSelectTech(2, 5). With subMode at NOT_SET, mode is ignored too and the pop-up
           // stays as createInstance() left it.
           if (arguments.subMode != NOT_SET) popUp->setSelectTech(arguments.mode, arguments.subMode);
           return popUp;
         }},
    {.screen = Screen::PatternDecalCountdown,
     .layout = XMLResourcesBase::PATTERN_DECAL_COUNTDOWN,
     .createPopUp =
         [](const ScreenArguments& arguments) {
           // Mode 1 means patterns; any other value, 0 included, gives the decals.
           return make<PatternDecalCountdownUIBase>(arguments.mode == 1 ? Paint::Pattern : Paint::Decal);
         }},
    {.screen = Screen::TextureDownloading,
     .layout = XMLResourcesBase::TEXTURE_DOWNLOADING,
     .createPopUp = [](const ScreenArguments&) { return make<TextureDownloadingUIBase>(); }},
    {.screen = Screen::PlanShowItem,
     .layout = XMLResourcesBase::PLAN_SHOW_ITEM,
     .createPopUp = [](const ScreenArguments& arguments) { return make<PlanShowItemUIBase>(arguments.mode); }},
    {.screen = Screen::Sale,
     .layout = XMLResourcesBase::SALE,
     .createPopUp = [](const ScreenArguments& arguments) { return make<SaleUIBase>(arguments); },
     .preload = SaleUIBase::preloadResource},
    {.screen = Screen::RankIntroduce,
     .layout = XMLResourcesBase::RANK_INTRODUCE,
     .createPopUp = [](const ScreenArguments& arguments) { return make<RankIntroduceUIBase>(arguments); }},
    {.screen = Screen::PersonalIntroduce,
     .layout = XMLResourcesBase::PERSONAL_INTRODUCE,
     .createPopUp = [](const ScreenArguments&) { return make<PersonalIntroduceUIBase>(); }},
    {.screen = Screen::LegionVsLegionIntroduce,
     .layout = XMLResourcesBase::LEGION_VS_LEGION_INTRODUCE,
     .createPopUp = [](const ScreenArguments&) { return make<LegionVsLegionIntroduceUIBase>(); }},
};
// A new Screen value does not compile until a row is added. The check compares numbers, so list
// each screen once: of two rows for the same screen the later would win, and the slot of the one
// left out would have no factory. Within a row, the designated fields must follow their order in
// ScreenRow.
static_assert(std::size(rows) == static_cast<size_t>(Screen::COUNT));

}  // namespace

// Builds the whole table at once. It opens no screen and loads nothing, so it can run before any
// view exists.
ScreenTable::ScreenTable() {
  // Gives each slot its own number first, because the default, COUNT, lies one past the last index
  // and would be no valid argument for row().
  for (size_t i = 0; i < rows_.size(); ++i) rows_[i].screen = static_cast<Screen>(i);
  // The slot comes from row.screen and not from the position in the list, which is why the rows
  // may stand in any order. The loop variable hides the method of the same name, hence this->.
  for (const auto& row : rows) this->row(row.screen) = row;
  // The header writes the array's size as a plain 3, since it knows MainUIBase by name only. This
  // ties it to the enum: a fourth panel before Panels makes it 4 and stops the build until the
  // array grows and gets its factory below.
  static_assert(std::tuple_size_v<decltype(createPanel)> == MainUIBase::Panels);
  // Each factory is handed the main screen that asks for the panel. The concrete classes are named
  // here, so the header gets by with a declaration of MainPanel.
  createPanel[MainUIBase::SeasonPanel] = [](MainUIBase& main) { return make<MainSeasonBase>(main); };
  createPanel[MainUIBase::BillboardPanel] = [](MainUIBase& main) { return make<BillboardUIBase>(main); };
  createPanel[MainUIBase::SalePanel] = [](MainUIBase& main) { return make<MainSaleButtonUIBase>(main); };
}

// Goes through the slots in the order of the enum and returns the first whose name is equal,
// letter case included. The pointer leads into the table itself: writing through it changes the
// row for all.
ScreenRow* ScreenTable::find(std::string_view name) {
  for (auto& row : rows_) {
    // Friend, Chat and the pop-ups have no name. Without the test for an empty one, a search for
    // "" would return the first of them instead of null.
    if (!name.empty() && row.name == name) return &row;
  }
  return nullptr;
}

// Static, so that a view can ask for its layout without holding the table; instance() makes the
// table if there is none yet. Garage, Upgrade, Pattern and Decal name no layout in their rows, so
// for them an empty name is passed on.
std::shared_ptr<XmlNode> ScreenTable::layout(Screen screen) {
  return XMLResourcesBase::getXMLByName(instance().row(screen).layout);
}

void ScreenTable::preload() const {
  for (const auto& row : rows_) {
    // Few rows have something to preload, and calling an empty std::function throws. The calls
    // come in the order of the enum, not in that of the list above, so no preload should count on
    // another having run.
    if (row.preload) row.preload();
  }
}

}  // namespace karvo
