// What the buttons of the top bar do.

#include "base/Configuration.h"
#include "lobby/Presenter.h"
#include "lobby/account/Energy.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/clan/Rankings.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/social/SocialIOS.h"
#include "media/Input.h"
#include "net/packet/Player.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

const Handlers& TopUIBase::handlers() const {
  using T = TopUIBase;
  static const Handlers table{
      {"onBackButtonClicked", &T::onBackButtonClicked},       {"onStoreButtonClicked", &T::onStoreButtonClicked},
      {"onDiamondButtonClicked", &T::onDiamondButtonClicked}, {"onFundTextClicked", &T::onFundTextClicked},
      {"onvVipTextClicked", &T::onvVipTextClicked},           {"onEnergyButtonClicked", &T::onEnergyButtonClicked},
      {"onUserButtonClicked", &T::onUserButtonClicked},
  };
  return table;
}

// Offers the press to one taker after another: a tutorial step that waits for it, the screen's own
// inner pages, the question about leaving a team, and last the lobby's way back.
void TopUIBase::onBackButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby) return;
  // The callback is held in a local copy, so it may clear or replace the stored one while it runs.
  if (const auto completed = GameStepManager::instance().show_hl_completed()) return completed();
  auto* screen = lobby->currentUI();
  if (screen && screen->stepBack()) return;
  if (LegionTeams::instance().haveAnyTeam() && lobby->currentUIName() == ExhibitionUIBase::BATTLE_UI_STR) {
    // The callback comes back to this method, which reaches backUI() once there is no team left.
    // It asks for instance() again because the bar may be gone by then.
    LegionTeams::instance().showQuitTeamDialog([] {
      if (auto* top = instance()) top->onBackButtonClicked();
    });
    return;
  }
  lobby->backUI();
}

void TopUIBase::onStoreButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  // When the last step on the way back is the store, going back returns to it instead of stacking
  // a second one on top.
  const bool cameFromStore =
      lobby && !lobby->backList().empty() && lobby->backList().back().uiName == ExhibitionUIBase::STORE_UI_STR;
  cameFromStore ? onBackButtonClicked() : enterStore(getStroeEntertMode());
}

void TopUIBase::enterStore(uint32_t mode) {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby || lobby->isOpen(Screen::Store)) return;
  lobby->enterStoreUI(mode);
}

void TopUIBase::onEnergyButtonClicked() {
  if (!isCamera) Energy::instance().fillEnergy();
}

void TopUIBase::onUserButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby) return;
  // The press is what the prompt asked for, so its lock goes first, even if the question about the
  // team then holds the player here.
  unlockExceptByUserButton();
  const auto& name = lobby->currentUIName();
  const bool canHaveTeam = name == ExhibitionUIBase::BATTLE_UI_STR || name == ExhibitionUIBase::STORE_UI_STR;
  if (canHaveTeam && LegionTeams::instance().haveAnyTeam()) {
    LegionTeams::instance().showQuitTeamDialog([] {
      if (auto* top = instance()) top->enterStatistics();
    });
    return;
  }
  enterStatistics();
}

void TopUIBase::enterStatistics(bool isLegion) {
  auto* lobby = ExhibitionUIBase::instance();
  // The role id below comes from the player, so before there is one nothing opens.
  if (!lobby || !PlayerAccount::player()) return;
  constexpr uint32_t clanMode = 1, statisticsMode = 4;
  const uint32_t role = PlayerAccount::player()->role_id;
  // The same page again needs no step back to it.
  const auto* shown = lobby->isOpen(Screen::Legion) ? lobby->currentUI() : nullptr;
  // Must be read before state_id is overwritten further down, or the comparison with role would
  // hold for any page.
  const bool isThere = shown && shown->mode() == statisticsMode && Rankings::instance().state_id == role;
  const bool isInStore = lobby->currentUIName() == ExhibitionUIBase::STORE_UI_STR;
  // A store that was opened from the player's own statistics leads back to them.
  if (isInStore && !lobby->prevModeList.empty()) {
    const auto& page = lobby->prevModeList.back();
    // Both must fit: the page's mode is 4 and its key is the player's own id as text. Another
    // player's statistics do not count.
    if (page.legion2DUIMode == statisticsMode && page.key == std::to_string(RoleManager::currentRoleID())) {
      return onBackButtonClicked();
    }
  }
  Rankings::instance().state_id = role;
  PrevLegion2DStatus status;
  status.parentViewType = 1;
  status.legion2DUIMode = isLegion ? clanMode : statisticsMode;
  status.key = std::to_string(role);
  status.select_button = isLegion ? "legion_button" : "personal_button";
  status.needback = !isInStore;
  lobby->enterLegionUI(SCREEN_MODE::LEGION_PERSONAL, false, std::make_shared<PrevLegion2DStatus>(std::move(status)),
                       !isThere);
  AnalyticsIOS::logClickMainMenuStats();
}

// ---- The prompt that points at the user button

void TopUIBase::lockExceptByBackButton() { StepOverlay::lockExceptBy(StepControl::BackButton); }

// Without an overlay nothing is locked and the flag stays unset. In camera mode the lock is put
// off: the menu leaves that mode first and then calls this again.
void TopUIBase::lockExceptByUserButton() {
  auto* overlay = StepOverlay::instance();
  if (!overlay) return;
  auto* menu = BottomUIBase::instance();
  if (isCamera && menu) {
    // Once the bar is back in its place.
    menu->leaveCamera([] {
      if (auto* top = instance()) top->lockExceptByUserButton();
    });
    return;
  }
  // Marks the lock as this prompt's own, so that unlockExceptByUserButton() does not release one
  // that another step has set.
  isLockedExceptUser_ = true;
  overlay->lockExcept(StepControl::UserButton);
}

void TopUIBase::unlockExceptByUserButton() {
  // The exchange stands first so that the flag is cleared even when the overlay is already gone.
  auto* overlay = StepOverlay::instance();
  if (std::exchange(isLockedExceptUser_, false) && overlay) overlay->unlockExcept();
}

// ---- The back key

void TopUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (!key || key->keycode != Key::Escape) return;
  // On Android the social service gets the key first; if it reports true, the lobby does not react
  // as well.
  if (configuration().isAndroidDevice && SocialIOS::onBack()) return;
  auto* menu = BottomUIBase::instance();
  const auto* lobby = ExhibitionUIBase::instance();
  // Camera mode is left before anything else, so one press does not also take the player back a
  // screen.
  if (isCamera && menu) {
    menu->leaveCamera();
  } else if (backButton().visible() && touchable() && backButton().touchable()) {  // a tutorial may lock it
    // Runs the button's own callback, so the key does the same as a tap.
    backButton().callback();
  } else if (lobby && lobby->isOpen(Screen::Main)) {
    // Reached on the main screen when the back button is hidden or locked, so there the key leads
    // out of the game.
    LobbySession::instance().OutGame();
  }
}

}  // namespace karvo
