#pragma once

#include <string>
#include <string_view>

#include "base/Application.h"
#include "base/GameSteps.h"

namespace karvo {

// How far the player is in the tutorials, for everybody who behaves differently meanwhile. GameStepManager leads on.
class TutorialStep {
 public:
  // Each is false while the step is unknown.
  static bool isOutOfGamestep() { return isAtLeast(GAMESTEP::FINISHED); }
  static bool isAvatarTutorialWelcome() { return isAt(GAMESTEP::WELCOME); }
  static bool isAvatarTutorialWelcomeComplete() { return isAfter(GAMESTEP::WELCOME); }
  static bool isAvatarTutorialFirstBattle() { return isAt(GAMESTEP::FIRSTBATTLE); }
  static bool isAvatarTutorialFirstBattleComplete() { return isAtLeast(GAMESTEP::FIRSTBATTLE); }
  static bool isAvatarTutorialName() { return isAt(GAMESTEP::NAME); }
  static bool isAvatarTutorialNameComplete() { return isAfter(GAMESTEP::NAME); }
  static bool isAvatarTutorialBuyTankComplete() { return isAfter(GAMESTEP::BUYTANK); }
  static bool isAvatarTutorialUpgradeBuy() { return isAt(GAMESTEP::UPGRADE_BUY); }
  static bool isAvatarTutorialUpgradeDeliver() { return isAt(GAMESTEP::UPGRADE_DELIVER); }
  static bool isAvatarTutorialUpgradeDeliverComplete() { return isAfter(GAMESTEP::UPGRADE_DELIVER); }
  static bool isAvatarTutorialSecondBattle() { return isAt(GAMESTEP::SECONDBATTLE); }
  static bool isAvatarToTask() { return isAt(GAMESTEP::TO_TASK); }
  static bool isOutTechGameStep() { return names().trigger == GAMESTEP::TECH_FINISHED; }

 protected:
  struct Names {
    std::string rookie;                             // of the newcomer's tutorial
    std::string trigger = GAMESTEP::TECH_FINISHED;  // of the one that a rank begins
  };
  static Names& names() { return Application::current()->ensure<Names>(); }

 private:
  static int rankOf(std::string_view step);  // -1 for one that is unknown
  static bool isAt(std::string_view step) { return rankOf(names().rookie) == rankOf(step); }
  static bool isAfter(std::string_view step) { return rankOf(names().rookie) > rankOf(step); }
  static bool isAtLeast(std::string_view step) { return rankOf(names().rookie) >= rankOf(step); }
};

}  // namespace karvo
