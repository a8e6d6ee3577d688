/*
 * Holds the table that describes the clan screen's pages, and looks up a page by its mode. A row
 * names the layout, the parts and the list a page uses, and carries the function that makes it.
 * Several modes share one page class and differ in their rows alone, so a new variant often needs
 * just another entry here.
 */
#include "screens/clan/ClanPages.h"

#include <algorithm>
#include <iterator>

#include "screens/clan/Legion2DCreatUIBase.h"
#include "screens/clan/Legion2DDetailsUIBase.h"
#include "screens/clan/Legion2DEditUIBase.h"
#include "screens/clan/Legion2DMyLegionUIBase.h"
#include "screens/clan/Legion2DRankUIBase.h"
#include "screens/clan/Legion2DSearchUIBase.h"
#include "screens/social/Statistics2DUIBase.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

namespace {

using Page = Legion2DUIBase;
using Row = Legion2DListUIBase;
using Own = ClanPage::Own;
using Key = ClanPage::Key;
using Layout = XMLResourcesBase;

// Gives the different page classes one signature, so that a plain function can stand in the table.
// T has to derive from Legion2DUIBase and take the screen and the mode; the mode is handed on
// because one class serves several of them, as Legion2DSearchUIBase does for clans and for
// players.
template <class T>
std::shared_ptr<Legion2DUIBase> page(LegionUIBase& screen, Page::Mode mode) {
  return std::make_shared<T>(screen, mode);
}

// Each mode has one row; of two with the same mode, findClanPage would return the first. Fields
// left out keep the defaults of ClanPage, and those written must follow the order in which it
// declares them. The global and the season ranking of clans show how rows vary: same class, layout
// and template, but a list 390 high with firstRow 6 against one 260 high with the default first
// row. A page with another list kind changes its rows entry, as the LEGION_VS_LEGION pages do.
const ClanPage pages[] = {
    // Founding, finding, and whoever is looked at
    {.mode = Page::CREAT_MODE, .layout = Layout::LEGION2D_CREAT, .create = page<Legion2DCreatUIBase>},
    {.mode = Page::SEARCH_LEGION_MODE,
     .layout = Layout::LEGION2D_SEARCH,
     .templates = {"search"},
     .listHeight = 362,
     .rows = Row::SEARCH_LEGION_MODE,
     .key = Key::Search,
     .create = page<Legion2DSearchUIBase>},
    {.mode = Page::SEARCH_PERSON_MODE,
     .layout = Layout::LEGION2D_SEARCH,
     .templates = {"search"},
     .listHeight = 362,
     .rows = Row::MEMBERS_RANK_MODE,
     .key = Key::Search,
     .create = page<Legion2DSearchUIBase>},
    {.mode = Page::STATISTICS_MODE,
     .layout = Layout::StatisticsUI2D,
     .key = Key::Player,
     .create = page<Statistics2DUIBase>},

    // One clan
    {.mode = Page::DETAILS_MODE,
     .layout = Layout::LEGION2D,
     .templates = {"details_button"},
     .listHeight = 325,
     .rows = Row::MEMBERS_MODE,
     .key = Key::Clan,
     .create = page<Legion2DDetailsUIBase>},
    {.mode = Page::LEGIONZ_VS_LEGION_DETAILS_MODE,
     .layout = Layout::LEGION2D,
     .templates = {"details_button"},
     .listHeight = 325,
     .rows = Row::LEGION_VS_LEGION_MODE_MEMBERS_MODE,
     .key = Key::Clan,
     .create = page<Legion2DDetailsUIBase>},
    {.mode = Page::MYLEGION_MODE,
     .layout = Layout::LEGION2D,
     .templates = {"mylegion_button", "mylist", "edit"},
     .listHeight = 260,
     .rows = Row::MEMBERS_MODE,
     .own = Own::Player,
     .create = page<Legion2DMyLegionUIBase>},
    {.mode = Page::LEGION_VS_LEGION_MYLEGION_MODE,
     .layout = Layout::LEGION2D,
     .templates = {"mylegion_button", "mylist", "edit"},
     .listHeight = 260,
     .rows = Row::LEGION_VS_LEGION_MODE_MEMBERS_MODE,
     .own = Own::Player,
     .create = page<Legion2DMyLegionUIBase>},
    {.mode = Page::EDIT_LEGION_MODE, .layout = Layout::LEGION2D_CREAT, .create = page<Legion2DEditUIBase>},

    // Rankings of clans
    {.mode = Page::GLOBAL_LEGION_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylegionlist"},
     .listHeight = 390,
     .firstRow = 6,
     .rows = Row::LEGION_RANK_MODE,
     .own = Own::Clan,
     .create = page<Legion2DRankLegionUIBase>},
    {.mode = Page::SEASON_LEGION_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylegionlist"},
     .listHeight = 260,
     .rows = Row::LEGION_RANK_MODE,
     .own = Own::Clan,
     .create = page<Legion2DRankLegionUIBase>},
    {.mode = Page::SEASON_LEGION_VS_LEGION_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylegionlist"},
     .listHeight = 260,
     .rows = Row::LEGION_VS_LEGION_MODE,
     .own = Own::Clan,
     .create = page<Legion2DRankLegionUIBase>},

    // Rankings of players
    {.mode = Page::GLOBAL_PERSON_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylist"},
     .listHeight = 390,
     .firstRow = 6,
     .rows = Row::MEMBERS_RANK_MODE,
     .own = Own::Player,
     .create = page<Legion2DRankPersonUIBase>},
    {.mode = Page::SEASON_PERSON_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylist"},
     .listHeight = 260,
     .rows = Row::MEMBERS_RANK_MODE,
     .own = Own::Player,
     .create = page<Legion2DRankPersonUIBase>},
    {.mode = Page::SEASON_MY_PERSON_MODE,
     .layout = Layout::LEGION2D_RANK,
     .templates = {"mylist"},
     .listHeight = 260,
     .rows = Row::MEMBERS_RANK_MODE,
     .own = Own::Player,
     .create = page<Legion2DRankPersonUIBase>},
};

}  // namespace

// The pointer leads into the constant table, so it stays valid while the program runs and must not
// be deleted. A mode without a row gives null, which the caller has to check before using create.
const ClanPage* findClanPage(uint32_t mode) {
  const auto found = std::ranges::find(pages, mode, [](const ClanPage& one) { return uint32_t{one.mode}; });
  return found == std::end(pages) ? nullptr : found;
}

}  // namespace karvo
