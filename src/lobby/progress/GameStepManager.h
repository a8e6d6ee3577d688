#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Application.h"
#include "base/GameSteps.h"
#include "base/Signal.h"

namespace karvo {

// The one control that a step leaves usable.
enum class StepControl {
  NextButton,    // of the main screen
  GarageButton,  // of the bottom menu, with the three below
  BattleButton,
  UpgradeButton,
  TechButton,
  BuyTankButton,       // of the garage
  BackButton,          // of the top bar
  TaskButton,          // of the battle list
  SecondBattleButton,  // of its first row
  TechEquip,           // its technologies
  TaskCloseButton,     // of the daily challenges; nothing else is locked
  UpgradeBuyButton,    // of the upgrade screen
  UserButton,          // of the top bar
};

// Shows which control that is, and locks the others, as soon as its screen is there.
class StepOverlay {
 public:
  static StepOverlay* instance() { return Application::find<StepOverlay>(); }
  virtual ~StepOverlay() = default;
  virtual void lockExcept(StepControl control) = 0;
  virtual void unlockExcept() = 0;

  // Where there is one.
  static void lockExceptBy(StepControl control) {
    if (auto* overlay = instance()) overlay->lockExcept(control);
  }
};

// Leads a new player through the lobby, and later to the technologies. Screens, battles and replies report
// what the player did; each step opens its screen, lets the advisor speak and highlights what to tap next.
class GameStepManager {
 public:
  static GameStepManager& instance() { return Application::current()->ensure<GameStepManager>(); }
  static GameStepManager& createInstance() { return Application::current()->create<GameStepManager>(); }

  // From the login reply, whatever generation of the game wrote it.
  void setCurrentStepName(const std::string& status);
  const std::string& currentRookieStepName() const { return rookieStep_; }
  void currentRookieStepName(const std::string& name);  // tells the server
  std::string currentTriggerStepName = GAMESTEP::TECH_FINISHED;

  // Does nothing at the same step unless it is forced.
  void enterRookieGameStep(const std::string& step, bool enterNowStep = false);
  void enterTriggerGameStep(const std::string& step, bool enterNowStep = false);
  void enterNowRookieGameStep(bool enterNowStep = true);
  void enterGameStepByBuyUpgradeSucceed();
  void enterGameStepByChangeUserInfoSucceed();
  void joinFirstBattle();  // straight after the login
  void onBattleListEntered();

  // What the tap on a highlighted control must run; empty when none is highlighted.
  std::function<void()> show_hl_completed() const { return completion_; }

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
  static bool isOutTechGameStep();
  bool needShowTechGameStep() const;
  bool needHandleGameStepGameResult() const { return isAvatarTutorialWelcome() || isAvatarTutorialFirstBattle(); }
  // Under which the local player appears in a battle.
  static std::string getTutorialPlayerName(const std::string& nickname);
  // A purchase that a step asked for was refused. Everything can be used again, and there is a way back; the main
  // screen shows the step once more.
  void purchaseRefused();
  // Whether the top bar has its back button.
  bool canGoBack() const { return isAvatarTutorialBuyTankComplete() || hasBeenRefused_; }
  // What the top bar offers while a tutorial runs.
  static void setTipsForGameStep();
  Signal<> signalTips{"GameStepManager.tips"};
  Signal<> signalUserButton{"GameStepManager.userButton"};  // the player is to tap it

  // The loading bar goes on where the one before it stood, when a login leads straight into a battle.
  bool isRookieOnLoading = false;
  int isRookieOnLoadingFrame = 0;

 private:
  static int rank();  // of the rookie's step; -1 when it is unknown
  static int rankOf(std::string_view step);
  static bool isAt(std::string_view step) { return rank() == rankOf(step); }
  static bool isAfter(std::string_view step) { return rank() > rankOf(step); }
  static bool isAtLeast(std::string_view step) { return rank() >= rankOf(step); }

  void enter(const std::string& step);
  // `then` runs once the control was tapped and everything is usable again.
  static void highlight(StepControl control, std::function<void()> then = {});
  static void claim(bool isFund, std::function<void()> then);
  static void showFreeTechs();

  std::string rookieStep_;
  bool skipsName_ = false;
  bool hasBeenRefused_ = false;
  std::function<void()> completion_;
};

}  // namespace karvo
