/*
 * Opens the clan screen for a player or a clan, choosing the page by whether the id is the
 * player's own. A battle team comes first: its dialog gets the opener and calls it again later.
 */
#include "lobby/game/Openers.h"

#include <memory>
#include <string>

#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Corps.h"

namespace karvo {

namespace {

// Pages of the clan screen.
constexpr uint32_t STATISTICS = 4, CLAN_DETAILS = 5, CLAN_LEAGUE = 16;

void openPage(uint32_t side, uint32_t page, uint32_t id, const char* tab, const char* subTab) {
  auto status = std::make_shared<PrevLegion2DStatus>();
  status->parentViewType = side;
  status->legion2DUIMode = page;
  status->key = std::to_string(id);
  status->select_button = tab;
  status->select_sub_button = subTab;
  Presenter::instance().open(Screen::Legion, {.mode = side, .legion = std::move(status)});
}

// True means that the dialog has taken over and the caller must stop. The function and id are
// captured by value, as the dialog outlasts this call.
bool asksToLeaveTeam(void (*open)(uint32_t), uint32_t id) {
  auto& teams = LegionTeams::instance();
  if (!teams.haveAnyTeam()) return false;
  teams.showQuitTeamDialog([open, id] { open(id); });
  return true;
}

}  // namespace

void openPlayer(uint32_t roleId) {
  // Id 0 is sorted out first, so it never raises the dialog.
  if (roleId == 0 || asksToLeaveTeam(openPlayer, roleId)) return;
  if (roleId == RoleManager::currentRoleID()) return Presenter::instance().openOwnStatistics();
  openPage(SCREEN_MODE::LEGION_PERSONAL, STATISTICS, roleId, "personal_button", "season_button");
}

void openClan(uint32_t clanId) {
  if (clanId == 0 || asksToLeaveTeam(openClan, clanId)) return;
  // For example, with an own clan of id 7, openClan(7) shows the league and openClan(8) the
  // details page.
  if (clanId == Corps::instance().id) {
    openPage(SCREEN_MODE::LEGION_RANKINGS, CLAN_LEAGUE, clanId, "legion_button", "Small_Button_2");
  } else {
    openPage(SCREEN_MODE::LEGION_PERSONAL, CLAN_DETAILS, clanId, "legion_button", "season_button");
  }
}

}  // namespace karvo
