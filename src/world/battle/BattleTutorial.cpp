#include "world/battle/BattleTutorial.h"

#include "lobby/progress/GameStepManager.h"

namespace karvo {

bool BattleTutorial::needShowGameOverDialog() {
  return !GameStepManager::isAvatarTutorialWelcome() && !GameStepManager::isAvatarTutorialFirstBattle();
}

void BattleTutorial::gameOverHandler(bool isUnlinked) {
  auto* steps = GameStepManager::instance();
  if (!steps) return;
  if (GameStepManager::isAvatarTutorialWelcome() && !isUnlinked) {
    steps->currentRookieStepName(GAMESTEP::FIRSTBATTLE);
  } else if (GameStepManager::isAvatarTutorialSecondBattle()) {
    steps->currentRookieStepName(GAMESTEP::UPGRADE_ENTER);
  }
}

}  // namespace karvo
