/*
 * Runs the tutorial as a chain of named steps, with a second, shorter chain for the technologies.
 * A step is stored first and then entered: enter() opens its screen, lets the advisor speak and
 * often highlights one control, whose tap runs completion_ and may enter the next step. Other
 * steps wait for a purchase, a name or the battle list, and go on through the methods that report
 * these. The rookie step is submitted to the server, the trigger step is not. completion_ holds
 * one follow-up at a time, so a new highlight replaces the one before.
 */
#include "lobby/progress/GameStepManager.h"

#include <array>

#include "base/ConstTypes.h"
#include "base/GameSteps.h"
#include "engine/resource/SynchroRemoteData.h"
#include "engine/sound/Track.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/WaitingRequest.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

// Gives the rookie steps an order for isAt, isAfter and isAtLeast to compare. Just the order of
// the numbers matters, so the gap at 3 does no harm.
struct Rank {
  std::string_view step;
  int rank;
};
// A new rookie step needs a row here as well as a branch in enter(); without the row its rank is
// -1 and it counts as unknown.
constexpr std::array<Rank, 15> ranks{{{GAMESTEP::WELCOME, 0},
                                      {GAMESTEP::FIRSTBATTLE, 1},
                                      {GAMESTEP::TO_BUYTANK, 2},
                                      {GAMESTEP::BUYTANK, 4},
                                      {GAMESTEP::TO_BATTLE, 5},
                                      {GAMESTEP::BATTLE, 6},
                                      {GAMESTEP::TO_TASK, 7},
                                      {GAMESTEP::TASK, 8},
                                      {GAMESTEP::SECONDBATTLE, 9},
                                      {GAMESTEP::UPGRADE_ENTER, 10},
                                      {GAMESTEP::UPGRADE_BUY, 11},
                                      {GAMESTEP::UPGRADE_DELIVER, 12},
                                      {GAMESTEP::UPGRADE_COMPLETE, 13},
                                      {GAMESTEP::NAME, 14},
                                      {GAMESTEP::FINISHED, 15}}};

// Where players go on who began the tutorial of an earlier version. Statuses that are not here stay as
// they are.
struct OldStatus {
  std::string_view status;
  const char* step;
  bool skipsName;
};
// skipsName ends the tutorial right after UPGRADE_DELIVER, without UPGRADE_COMPLETE and NAME. A
// player at OLD_BUYTANK_V3 goes on at BUYTANK and is not asked for a name; one at OLD_NAME_V3 goes
// on at TO_BUYTANK and is.
constexpr OldStatus oldStatuses[] = {
    {GAMESTEP::START, GAMESTEP::WELCOME, false},
    {GAMESTEP::OLD_WELCOME_V3, GAMESTEP::WELCOME, false},
    {GAMESTEP::OLD_FIRSTBATTLE_V3, GAMESTEP::FIRSTBATTLE, false},
    {GAMESTEP::OLD_NAME_V3, GAMESTEP::TO_BUYTANK, false},
    {GAMESTEP::OLD_TO_BUYTANK_V3, GAMESTEP::TO_BUYTANK, true},
    {GAMESTEP::OLD_BUYTANK_V3, GAMESTEP::BUYTANK, true},
    {GAMESTEP::OLD_UPGRADE_ENTER_V3, GAMESTEP::UPGRADE_ENTER, true},
    {GAMESTEP::OLD_UPGRADE_BUY_V3, GAMESTEP::UPGRADE_BUY, true},
    {GAMESTEP::OLD_UPGRADE_DELIVER_V3, GAMESTEP::UPGRADE_DELIVER, true},
    {GAMESTEP::OLD_TO_BATTLE_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_BATTLE_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_TO_TASK_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_TASK_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_SECONDBATTLE_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_FINISHED_V3, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_FIRSTBATTLE_V2, GAMESTEP::FINISHED, false},
    {GAMESTEP::OLD_FINISHED_V2, GAMESTEP::FINISHED, false},
};

void openUnlessOpen(Screen screen, const ScreenArguments& arguments = {}) {
  auto& presenter = Presenter::instance();
  if (!presenter.isOpen(screen)) presenter.open(screen, arguments);
}

// The battle list goes on with a step itself once it is there; without one the step does.
bool waitsForBattleList() {
  // False too when the screen can't be opened, so the step goes on by itself and the tutorial
  // doesn't stall.
  auto& presenter = Presenter::instance();
  return !presenter.isOpen(Screen::Battle) && presenter.open(Screen::Battle);
}

void joinTutorialBattle() { Battles::instance().joinBattle(); }

void advise(const std::string& step, std::function<void()> followUp = {}) {
  Presenter::instance().createAvatar(step, std::move(followUp));
}

// Keeps the pointer and not a copy of the text, so step must outlive the callback, as a constant
// does.
std::function<void()> then(const char* step) {
  return [step] { GameStepManager::instance().enterRookieGameStep(step); };
}
std::function<void()> thenTech(const char* step) {
  return [step] { GameStepManager::instance().enterTriggerGameStep(step); };
}

}  // namespace

int GameStepManager::rankOf(std::string_view step) {
  for (const auto& row : ranks) {
    if (row.step == step) return row.rank;
  }
  // Lower than the ranks in the table, so checks for a listed step are false while the rookie's
  // step is unknown. An unlisted step must not be asked about: isAt would match it with an unknown
  // one.
  return -1;
}

int GameStepManager::rank() { return rankOf(instance().rookieStep_); }

// True as well before the technology steps have begun, since currentTriggerStepName starts out as
// TECH_FINISHED.
bool GameStepManager::isOutTechGameStep() { return instance().currentTriggerStepName == GAMESTEP::TECH_FINISHED; }

bool GameStepManager::needShowTechGameStep() const {
  return isOutOfGamestep() && PlayerAccount::instance().hasUnlockedTech() &&
         !PlayerAccount::instance().roleFlag(op::RoleFlags::IS_SHOW_TECH_GAME_STEP);
}

std::string GameStepManager::getTutorialPlayerName(const std::string& nickname) {
  const auto* player = PlayerAccount::player();
  // A nickname other than SERVER_ROOKIE counts as a name even before the NAME step is passed.
  // Without a player record the step alone decides.
  const bool hasName = isAvatarTutorialNameComplete() || (player && player->nickname != "SERVER_ROOKIE");
  return hasName ? nickname : "NEW_NICKNAME";
}

// Sets the step without entering it; enterNowRookieGameStep does that. A status found in
// oldStatuses is translated, another one is taken as it is and leaves skipsName_ alone.
void GameStepManager::setCurrentStepName(const std::string& status) {
  std::string step = status;
  for (const auto& old : oldStatuses) {
    if (old.status != status) continue;
    step = old.step;
    skipsName_ = old.skipsName;
  }
  currentRookieStepName(step);
}

void GameStepManager::currentRookieStepName(const std::string& name) {
  if (name == rookieStep_) return;
  rookieStep_ = name;
  GameDataManager::requestData(GameDataManager::GAMESTEP_SUBMIT, true, {}, {}, {name});
}

// A forced entry of the same step runs enter() again but sends nothing, as currentRookieStepName
// ignores an unchanged name.
void GameStepManager::enterRookieGameStep(const std::string& step, bool enterNowStep) {
  if (!enterNowStep && step == rookieStep_) return;
  // Stored before it is entered, because enter() may move on at once, as BUYTANK does when the
  // tank is already owned. The other way round, the older step would overwrite the newer one.
  currentRookieStepName(step);
  enter(step);
}

void GameStepManager::enterTriggerGameStep(const std::string& step, bool enterNowStep) {
  if (!enterNowStep && step == currentTriggerStepName) return;
  currentTriggerStepName = step;
  enter(step);
}

// With false this does nothing, as the step it asks for is the current one.
void GameStepManager::enterNowRookieGameStep(bool enterNowStep) {
  // A copy: what the step opens may lead to the next one.
  enterRookieGameStep(std::string(rookieStep_), enterNowStep);
}

// Two successful purchases lead through here: the first goes from UPGRADE_BUY to UPGRADE_DELIVER,
// the second leaves UPGRADE_DELIVER.
void GameStepManager::enterGameStepByBuyUpgradeSucceed() {
  if (rookieStep_ == GAMESTEP::UPGRADE_BUY) {
    enterRookieGameStep(GAMESTEP::UPGRADE_DELIVER);
  } else if (rookieStep_ == GAMESTEP::UPGRADE_DELIVER) {
    // Unlocks the controls before the next step. It is called through a copy, since the function
    // empties completion_ while it runs.
    if (const auto completed = completion_) completed();
    enterRookieGameStep(skipsName_ ? GAMESTEP::FINISHED : GAMESTEP::UPGRADE_COMPLETE);
    OwnedTanks::instance().hasUpgrade();
  }
}

// A change of the user info at another step leaves the tutorial where it is.
void GameStepManager::enterGameStepByChangeUserInfoSucceed() {
  if (rookieStep_ == GAMESTEP::NAME) enterRookieGameStep(GAMESTEP::FINISHED);
}

void GameStepManager::joinFirstBattle() {
  // Without its files the game ends in a dialog, and not in a battle.
  if (!isAvatarTutorialWelcome() || SynchroRemoteData::instance()->hasFailed()) return;
  // Set before the join, so that the loading which follows finds it.
  isRookieOnLoading = true;
  joinTutorialBattle();
}

// Takes up TO_TASK and SECONDBATTLE where enter() has left them to the battle list, that is, when
// waitsForBattleList had to open it.
void GameStepManager::onBattleListEntered() {
  if (isAvatarToTask()) highlight(StepControl::TaskButton, then(GAMESTEP::TASK));
  // Its button joins as always, so nothing waits for the tap.
  if (isAvatarTutorialSecondBattle()) {
    advise(rookieStep_, [] { StepOverlay::lockExceptBy(StepControl::SecondBattleButton); });
  }
}

void GameStepManager::highlight(StepControl control, std::function<void()> then) {
  // Stored even where no overlay exists, so show_hl_completed still hands out the follow-up.
  instance().completion_ = [then = std::move(then)] {
    auto& self = instance();
    // Emptied before `then` runs: that may highlight the next control, and clearing afterwards
    // would wipe its new completion.
    const auto keep = std::exchange(self.completion_, nullptr);  // this very function
    // Unlocked before `then`, which may lock all but another control.
    if (auto* overlay = StepOverlay::instance()) overlay->unlockExcept();
    if (then) then();
  };
  if (auto* overlay = StepOverlay::instance()) overlay->lockExcept(control);
}

// Drops the follow-up without running it, so the step stays the same. Without a highlighted
// control there is nothing to undo, and the call has no effect.
void GameStepManager::purchaseRefused() {
  if (!completion_) return;
  completion_ = nullptr;
  if (auto* overlay = StepOverlay::instance()) overlay->unlockExcept();
  // Gives the top bar its back button through canGoBack until the next step is entered, so it must
  // be set before the tips are signalled.
  hasBeenRefused_ = true;
  setTipsForGameStep();
}

// The starter money, unless the player has it already.
void GameStepManager::claim(bool isFund, std::function<void()> then) {
  // Without a player record nothing is requested and `then` does not run.
  const auto* player = PlayerAccount::player();
  if (!player) return;
  // Fund and money are claimed separately, each with its own flag in the record.
  if (isFund ? player->has_rookie_fund : player->has_rookie_money) {
    then();
    return;
  }
  requestWaiting(isFund ? GameDataManager::GET_ROOKIE_FUND : GameDataManager::GET_ROOKIE_DIAMOND, {}, std::move(then));
}

// What each step does when it is entered. Follow-ups run when the advisor is dismissed.
void GameStepManager::enter(const std::string& step) {
  // A refusal counts just for the step it happened in; entering a step, even the same one again,
  // clears it.
  hasBeenRefused_ = false;
  if (step == GAMESTEP::WELCOME) {
    advise(step, joinTutorialBattle);
  } else if (step == GAMESTEP::FIRSTBATTLE) {
    advise(step, then(GAMESTEP::TO_BUYTANK));
  } else if (step == GAMESTEP::TO_BUYTANK) {
    openUnlessOpen(Screen::Main);
    advise(step, [] {
      // Two taps in a row within one step: the follow-up of the next button highlights the garage
      // button, and that one's tap enters BUYTANK.
      highlight(StepControl::NextButton, [] { highlight(StepControl::GarageButton, then(GAMESTEP::BUYTANK)); });
    });
  } else if (step == GAMESTEP::BUYTANK) {
    // The line may have broken after the purchase.
    if (PlayerGoods::hasTank(OwnedTanks::instance().rookie_tank_model_id()))
      return enterRookieGameStep(GAMESTEP::TO_BATTLE);
    openUnlessOpen(Screen::Garage);
    // The highlight has no follow-up, so the tap unlocks the controls but does not change the
    // step.
    advise(step, [] { claim(true, [] { highlight(StepControl::BuyTankButton); }); });
  } else if (step == GAMESTEP::TO_BATTLE) {
    openUnlessOpen(Screen::Garage);
    advise(step, [] {
      // The bottom menu is opened after the tap on the back button, since the battle button to
      // highlight next belongs to it.
      highlight(StepControl::BackButton, [] {
        openUnlessOpen(Screen::Bottom);
        highlight(StepControl::BattleButton, then(GAMESTEP::BATTLE));
      });
    });
  } else if (step == GAMESTEP::BATTLE) {
    openUnlessOpen(Screen::Battle);
    advise(step, then(GAMESTEP::TO_TASK));
  } else if (step == GAMESTEP::TO_TASK) {
    // If the battle list had to be opened, onBattleListEntered highlights the button instead, once
    // the list is there.
    if (!waitsForBattleList()) highlight(StepControl::TaskButton, then(GAMESTEP::TASK));
  } else if (step == GAMESTEP::TASK) {
    openUnlessOpen(Screen::Battle);
    // Without the dialog there is no close button to tap, so the advisor leads on to SECONDBATTLE.
    if (Presenter::instance().open(Screen::TaskDialog)) {
      highlight(StepControl::TaskCloseButton, then(GAMESTEP::SECONDBATTLE));
    } else {
      advise(step, then(GAMESTEP::SECONDBATTLE));
    }
  } else if (step == GAMESTEP::SECONDBATTLE) {
    if (!waitsForBattleList()) {
      advise(step, [] { highlight(StepControl::SecondBattleButton, joinTutorialBattle); });
    }
  } else if (step == GAMESTEP::UPGRADE_ENTER) {
    openUnlessOpen(Screen::Bottom);
    advise(step, [] { highlight(StepControl::UpgradeButton, then(GAMESTEP::UPGRADE_BUY)); });
  } else if (step == GAMESTEP::UPGRADE_BUY || step == GAMESTEP::UPGRADE_DELIVER) {
    openUnlessOpen(Screen::Upgrade, {.selected = NOT_SET});
    // Both steps claim the fund, delivery the money as well. If the player has both, the same
    // button is highlighted twice in a row, and the second highlight just replaces the first.
    advise(step, [isDelivery = step == GAMESTEP::UPGRADE_DELIVER] {
      const auto buy = [] { highlight(StepControl::UpgradeBuyButton); };
      claim(true, buy);
      if (isDelivery) claim(false, buy);
    });
  } else if (step == GAMESTEP::UPGRADE_COMPLETE) {
    advise(step, then(GAMESTEP::NAME));
  } else if (step == GAMESTEP::NAME) {
    Presenter::instance().askForName(step);
  } else if (step == GAMESTEP::FINISHED) {
    Presenter::instance().comeFromMain(Screen::Bottom);
    Presenter::instance().open(Screen::Bottom);
    advise(step);
  } else if (step == GAMESTEP::TECH_1) {
    // The flags are set as the technology steps begin and not when they end.
    PlayerAccount::instance().setTechGameStepFlagsTrue();
    advise(step, [] { highlight(StepControl::TechButton, thenTech(GAMESTEP::TECH_2)); });
  } else if (step == GAMESTEP::TECH_2) {
    openUnlessOpen(Screen::Technology);
    advise(step, thenTech(GAMESTEP::TECH_3));
  } else if (step == GAMESTEP::TECH_3) {
    advise(step, [] { showFreeTechs(); });
  } else if (step == GAMESTEP::TECH_FINISHED) {
    // The way back from there is the same as if the player had tapped through to it.
    auto& presenter = Presenter::instance();
    if (presenter.isOpen(Screen::Technology)) presenter.comeFromMain(Screen::Technology);
  }
  // Comes last, so that listeners find the step, the screen and the cleared refusal in place.
  setTipsForGameStep();
}

// Highlights each free technology. Whichever is chosen first enters TECH_FINISHED; another one
// after it changes nothing, as an unforced entry of the same step returns at once.
void GameStepManager::showFreeTechs() {
  for (const auto& info : TechManager::instance().techInfos) {
    if (!info->isFree()) continue;
    HighLights::instance().createHighLight("tech", 0, info->type(), 0,
                                           [] { instance().enterTriggerGameStep(GAMESTEP::TECH_FINISHED); });
  }
}

void GameStepManager::setTipsForGameStep() { instance().signalTips.execute(); }

}  // namespace karvo
