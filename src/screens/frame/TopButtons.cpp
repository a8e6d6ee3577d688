// What the buttons of the top bar do.

#include "base/Configuration.h"
#include "lobby/GameManager.h"
#include "lobby/account/RoleManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/SocialIOS.h"
#include "media/Input.h"
#include "net/packet/Player.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/shop/StoreUIBase.h"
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

void TopUIBase::onBackButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby) return;
  auto* steps = GameStepManager::instance();
  if (const auto completed = steps ? steps->show_hl_completed() : nullptr) return completed();
  auto* clan = LegionUIBase::instance();
  if (clan && lobby->currentUIName() == ExhibitionUIBase::LEGION_UI_STR) {
    const bool hasPageBefore = lobby->prevModeList.size() > lobby->getclearPrevModenumber();
    if (hasPageBefore && clan->needback()) return clan->returnLastLegion2D();
    clan->setSaveWhenDispose(false);
  }
  auto* screen = lobby->currentUI();
  if (screen && screen->stepBack()) return;
  auto* game = GameManager::instance();
  if (game && game->haveAnyTeam() && lobby->currentUIName() == ExhibitionUIBase::BATTLE_UI_STR) {
    game->showQuitTeamDialog([] {
      if (auto* top = instance()) top->onBackButtonClicked();
    });
    return;
  }
  lobby->backUI();
}

void TopUIBase::onStoreButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  const bool cameFromStore =
      lobby && !lobby->backList().empty() && lobby->backList().back().uiName == ExhibitionUIBase::STORE_UI_STR;
  cameFromStore ? onBackButtonClicked() : enterStore(getStroeEntertMode());
}

void TopUIBase::enterStore(uint32_t mode) {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby || StoreUIBase::instance() || !canOpen("game.ui.StoreUI")) return;
  lobby->enterStoreUI(mode);
}

void TopUIBase::onEnergyButtonClicked() {
  auto* game = GameManager::instance();
  if (!isCamera && game) game->fillEnergy();
}

void TopUIBase::onUserButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera || !lobby) return;
  unlockExceptByUserButton();
  auto* game = GameManager::instance();
  const auto& name = lobby->currentUIName();
  const bool canHaveTeam = name == ExhibitionUIBase::BATTLE_UI_STR || name == ExhibitionUIBase::STORE_UI_STR;
  if (canHaveTeam && game && game->haveAnyTeam()) {
    game->showQuitTeamDialog([] {
      if (auto* top = instance()) top->enterStatistics();
    });
    return;
  }
  enterStatistics();
}

void TopUIBase::enterStatistics(bool isLegion) {
  auto* lobby = ExhibitionUIBase::instance();
  auto* game = GameManager::instance();
  if (!lobby || !game || !game->xAttributeInfo() || !canOpen("game.ui.LegionUI")) return;
  constexpr uint32_t clanMode = 1, statisticsMode = 4;
  const uint32_t role = game->xAttributeInfo()->role_id;
  auto* clan = LegionUIBase::instance();
  if (clan && clan->mode() == statisticsMode && game->state_id == role) clan->setSaveWhenDispose(false);
  const bool isInStore = lobby->currentUIName() == ExhibitionUIBase::STORE_UI_STR;
  // A store that was opened from the player's own statistics leads back to them.
  if (isInStore && !lobby->prevModeList.empty()) {
    const auto& page = lobby->prevModeList.back();
    if (page.legion2DUIMode == statisticsMode && page.key == std::to_string(RoleManager::currentRoleID())) {
      return onBackButtonClicked();
    }
  }
  game->state_id = role;
  PrevLegion2DStatus status;
  status.parentViewType = 1;
  status.legion2DUIMode = isLegion ? clanMode : statisticsMode;
  status.key = std::to_string(role);
  status.select_button = isLegion ? "legion_button" : "personal_button";
  status.needback = !isInStore;
  lobby->enterLegionUI(1, false, std::make_shared<PrevLegion2DStatus>(std::move(status)));
  AnalyticsIOS::logClickMainMenuStats();
}

// ---- The prompt that points at the user button

void TopUIBase::lockExceptByBackButton() { StepOverlay::lockExceptBy(StepControl::BackButton); }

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
  isLockedExceptUser_ = true;
  overlay->lockExcept(StepControl::UserButton);
}

void TopUIBase::unlockExceptByUserButton() {
  auto* overlay = StepOverlay::instance();
  if (std::exchange(isLockedExceptUser_, false) && overlay) overlay->unlockExcept();
}

// ---- The back key

void TopUIBase::onBack(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (!key || key->keycode != Key::Escape) return;
  if (configuration().isAndroidDevice && SocialIOS::onBack()) return;
  auto* menu = BottomUIBase::instance();
  if (isCamera && menu) {
    menu->leaveCamera();
  } else if (backButton().visible() && touchable()) {
    backButton().callback();
  } else if (auto* game = GameManager::instance(); game && MainUIBase::instance()) {
    game->OutGame();
  }
}

}  // namespace karvo
