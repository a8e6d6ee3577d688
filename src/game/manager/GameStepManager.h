#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "framework/utils/Application.h"

namespace karvo {

// The steps of the two lobby tutorials. The server keeps the rookie's by these names.
namespace GAMESTEP {
inline constexpr char START[] = "none";  // a role that never began
inline constexpr char WELCOME[] = "NEW_GAMESTEP_WELCOME";
inline constexpr char FIRSTBATTLE[] = "NEW_GAMESTEP_FIRSTBATTLE";
inline constexpr char TO_BUYTANK[] = "NEW_GAMESTEP_TO_BUYTANK";
inline constexpr char BUYTANK[] = "NEW_GAMESTEP_BUYTANK";
inline constexpr char TO_BATTLE[] = "NEW_GAMESTEP_TO_BATTLE";
inline constexpr char BATTLE[] = "NEW_GAMESTEP_BATTLE";
inline constexpr char TO_TASK[] = "NEW_GAMESTEP_TO_TASK";
inline constexpr char TASK[] = "NEW_GAMESTEP_TASK";
inline constexpr char SECONDBATTLE[] = "NEW_GAMESTEP_SECONDBATTLE";
inline constexpr char UPGRADE_ENTER[] = "NEW_GAMESTEP_UPGRADE_ENTER";
inline constexpr char UPGRADE_BUY[] = "NEW_GAMESTEP_UPGRADE_BUY";
inline constexpr char UPGRADE_DELIVER[] = "NEW_GAMESTEP_UPGRADE_DELIVER";
inline constexpr char UPGRADE_COMPLETE[] = "NEW_GAMESTEP_UPGRADE_COMPLETE";
inline constexpr char NAME[] = "NEW_GAMESTEP_NAME";
inline constexpr char FINISHED[] = "NEW_GAMESTEP_FINISHED";
inline constexpr char TECH_1[] = "TUTORIAL_TECHNOLOGY_STEP_1_NEW";
inline constexpr char TECH_2[] = "TUTORIAL_TECHNOLOGY_STEP_2";
inline constexpr char TECH_3[] = "TUTORIAL_TECHNOLOGY_STEP_3";
inline constexpr char TECH_FINISHED[] = "TECH_FINISHED";
}  // namespace GAMESTEP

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
};

// Leads a new player through the lobby, and later to the technologies. Screens, battles and replies report
// what the player did; each step opens its screen, lets the advisor speak and highlights what to tap next.
class GameStepManager {
 public:
  static GameStepManager* instance() { return Application::find<GameStepManager>(); }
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
  // What the top bar offers while a tutorial runs.
  static void setTipsForGameStep();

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
  std::function<void()> completion_;
};

}  // namespace karvo
