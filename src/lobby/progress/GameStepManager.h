#pragma once

#include <functional>
#include <string>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/TutorialStep.h"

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
class GameStepManager : public TutorialStep {
 public:
  static GameStepManager& instance() { return Application::current()->ensure<GameStepManager>(); }
  static GameStepManager& createInstance() { return Application::current()->create<GameStepManager>(); }
  GameStepManager();

  // From the login reply, whatever generation of the game wrote it.
  void setCurrentStepName(const std::string& status);
  const std::string& currentRookieStepName() const { return names().rookie; }
  void currentRookieStepName(const std::string& name);  // tells the server
  std::string& currentTriggerStepName = names().trigger;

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
  void enter(const std::string& step);
  // `then` runs once the control was tapped and everything is usable again.
  static void highlight(StepControl control, std::function<void()> then = {});
  static void claim(bool isFund, std::function<void()> then);
  static void showFreeTechs();

  bool skipsName_ = false;
  bool hasBeenRefused_ = false;
  std::function<void()> completion_;
  Handle hooks_[3];
};

}  // namespace karvo
