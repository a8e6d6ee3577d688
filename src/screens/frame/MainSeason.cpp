/*
 * Shows the season's leaders on turning pages, one for each list. addPages creates the pages and
 * fill writes them, and both walk the lists in the same order, players before clans. Each place's
 * button carries the id of its player or clan in param1, which the tap handlers read back. They
 * then leave the target and the way back in shared state before they enter the clan screen.
 */
#include "screens/frame/MainSeason.h"

#include <fmt/format.h>

#include <memory>
#include <string>

#include "engine/resource/LT.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "net/packet/Lists.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr TurningPanel::Look look{
    .layout = XMLResourcesBase::MIAN_SEASON,
    .pictures = {"Main_Rank_BackGround", "Main_Rank_Change", "Main_Rank_Change_Pressed", "Main_Rank_Pressed", "index_1",
                 "index_2", "index_3", "index_4", "index_5"},
    .pages = "bar/season_scrollbar",
    .firstTurn = TurningPanel::THROW_PAGE_MILL_SEC,
};
// The layout needs this many numbered buttons on each page, from _1 to _5, since the setters ask
// for all of them whatever the list's length.
constexpr size_t places = 5;

using Page = Legion2DUIBase;

// A page of the clan screen that the way back leads to.
PrevLegion2DStatus pageOf(Page::Mode mode, const char* tab, std::string key = {}) {
  // The sub button is the season one for either tab, so going back lands on the season's lists.
  return {.parentViewType = SCREEN_MODE::LEGION_PERSONAL,
          .legion2DUIMode = mode,
          .key = std::move(key),
          .select_button = tab,
          .select_sub_button = LegionUIBase::SEASON_BUTTON};
}

void setTitle(const UIView& page, const std::string& title) {
  constexpr double room = 190;  // design units
  writeShrunk(page.at<UIText>("text"), room,
              LT(LTString(title), LTOption::T20, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

// Nobody, for an id of 0.
void setPlace(UIView& button, uint32_t id, const std::string& name) {
  constexpr double room = 150;
  // tappedId reads this id back. An id of 0 makes both tap handlers return at once, so an empty
  // place cannot be opened.
  button.param1 = id;
  button.at("icon").setVisible(id != 0);
  writeShrunk(
      button.at<UIText>("text"), room,
      LT(id ? LTPlain(name) : "--", LTOption::T20, {LTOption::FONT_MIX, LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

uint32_t tappedId(const UIButton2D* button) { return button ? UIView::paramAs<uint32_t>(button->param1) : 0; }

}  // namespace

const Handlers& MainSeasonBase::handlers() const {
  using M = MainSeasonBase;
  static const Handlers table{{"onSeasonScroll", &M::onSeasonScroll},
                              {"changeSeasonLegionClicked", &M::changeSeasonLegionClicked},
                              {"onSeasonLegionClicked", &M::onSeasonLegionClicked},
                              {"onSeasonPersonalClicked", &M::onSeasonPersonalClicked}};
  return table;
}

// ---- Building

MainSeasonBase::MainSeasonBase(MainUIBase& parentView)
    : TurningPanel(parentView, look), lists_(Rankings::instance().mainSeasonList) {}

// lists_ must not be null here; MainUIBase creates this panel only while Rankings has a list. The
// panel keeps its own hold of that list, so a new one put into Rankings does not change the number
// of pages under it.
void MainSeasonBase::addPages(const Xml& layout) {
  for (size_t i = 0; i < lists_->individual_list.size(); ++i) addPage(layout, "person");
  for (size_t i = 0; i < lists_->legion_list.size(); ++i) addPage(layout, "legion");
}

void MainSeasonBase::fill() {
  // One iterator runs through both loops. With two player lists and one clan list, pages 0 and 1
  // are personal and page 2 is a clan page. A different order than in addPages would look for
  // buttons that the page does not have.
  auto page = pages().begin();
  for (const auto& list : lists_->individual_list) setSeasonPersonal(**page++, list);
  for (const auto& list : lists_->legion_list) setSeasonLegion(**page++, list);
  // With a single page there is nothing to turn to.
  at("change_season_legion_button").setVisible(pages().size() > 1);
}

void MainSeasonBase::setSeasonLegion(const UIView& page, const XMO_Thumbnail_List_legion_list_legion_info& list) {
  setTitle(page, list.title);
  // The loop counts places, not entries: with three entries, places 4 and 5 are written as "--"
  // without an icon, and entries after the fifth are not shown.
  for (size_t i = 0; i < places; ++i) {
    auto& button = page.at(fmt::format("season/legion_button_{}", i + 1));
    if (i >= list.rank_info.size()) {
      setPlace(button, 0, {});
      continue;
    }
    setPlace(button, list.rank_info[i].army_id, list.rank_info[i].army_name);
    button.at<UIImage2D>("icon").loadLegionIcon(list.rank_info[i].army_icon, "30");
  }
}

void MainSeasonBase::setSeasonPersonal(const UIView& page,
                                       const XMO_Thumbnail_List_individual_list_individual_info& list) {
  setTitle(page, list.title);
  for (size_t i = 0; i < places; ++i) {
    auto& button = page.at(fmt::format("season/personal_button_{}", i + 1));
    if (i >= list.rank_info.size()) {
      setPlace(button, 0, {});
      continue;
    }
    const auto& player = list.rank_info[i];
    setPlace(button, player.role_id, LTName(player.role_nickname));
    const auto head = PlayerAccount::instance().headImageData(player.role_nationality, player.role_id);
    button.at<UIImage2D>("icon").loadImage(head.key, head.url, head.rurl, true);
  }
}

// ---- Taps

void MainSeasonBase::onSeasonLegionClicked(UIButton2D* button) {
  const uint32_t clan = tappedId(button);
  auto* lobby = ExhibitionUIBase::instance();
  if (!clan || !lobby) return;
  // The player's own clan has its own screen, and the history is left untouched on the way there.
  if (clan == Corps::instance().id) return lobby->enterStatisticsUI();
  // enterLegionUI is given only the screen mode, so the way back, the clan's id and the page to
  // select are stored before the call.
  lobby->prevModeList.push_back(pageOf(Page::DETAILS_MODE, LegionUIBase::LEGION_BUTTON));
  ClanRecords::instance().army_detail_id = clan;
  lobby->prevSelected = Page::DETAILS_MODE;
  lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL);
}

void MainSeasonBase::onSeasonPersonalClicked(UIButton2D* button) {
  const uint32_t player = tappedId(button);
  auto* lobby = ExhibitionUIBase::instance();
  if (!player || !lobby) return;
  // For the player's own entry the page and id travel in the status argument; neither prevModeList
  // nor state_id is changed.
  if (player == RoleManager::currentRoleID()) {
    return lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL, false,
                                std::make_shared<PrevLegion2DStatus>(pageOf(
                                    Page::STATISTICS_MODE, LegionUIBase::PERSONAL_BUTTON, std::to_string(player))));
  }
  // The page pushed here is the season's player list, to return to, while prevSelected below names
  // the statistics page to be opened for the tapped player.
  lobby->prevModeList.push_back(pageOf(Page::SEASON_PERSON_MODE, LegionUIBase::PERSONAL_BUTTON));
  Rankings::instance().state_id = player;
  lobby->prevSelected = Page::STATISTICS_MODE;
  lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL);
}

}  // namespace karvo
