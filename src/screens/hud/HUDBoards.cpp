// When the HUD shows the board of players, and how a player leaves the battle.
#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "base/ZQUtility.h"
#include "lobby/progress/GameStepManager.h"
#include "media/Input.h"
#include "screens/hud/FloatingNumbers.h"
#include "screens/hud/FrontSight.h"
#include "screens/hud/HUDBase.h"
#include "screens/hud/ScoreUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

constexpr double deathShowDelay = 0.5;  // seconds in which the player sees the own wreck

}  // namespace

// Does nothing once world_ is null or while there is no local player, so callers need not check
// either.
void HUDBase::enableJoystick(bool isEnabled) const {
  if (auto* player = world_ ? world_->localPlayer() : nullptr) player->joystick()->enable(isEnabled);
}

void HUDBase::hideTexts() {
  for (const char* name : {"special_text", "kill_text"}) at(name).setVisible(false);
  numbers_->hide();
}

// -- the board ----------------------------------------------------------------------------------------------------

void HUDBase::createScoreDialog(int battleType) {
  // A HUD has one board at most; a second call while scoreView_ is set trips the assert.
  // displayScoreDialog therefore makes a board only if there is none yet.
  ZQUtility::ReleaseAssert(!scoreView_, "[HUD][createScoreDialog] conflict.");
  scoreView_ = make<ScoreUIBase>(*this, battleType);
}

// Without a board the player is not remembered here, so a call before createScoreDialog has no
// effect.
void HUDBase::addToScoreUI(Player& player) {
  if (scoreView_) scoreView_->addPlayer(player);
}

void HUDBase::removeFromScoreUI(Player& player) {
  if (scoreView_) scoreView_->removePlayer(player);
}

// Opens the board over a running or finished battle and takes joystick, scope, sight and cursor
// away; dismissScoreDialog gives them back, so a change to one needs its counterpart in the other.
// If no board exists yet, world_ must not be null.
void HUDBase::displayScoreDialog(std::function<void()> callback) {
  if (!scoreView_) createScoreDialog(world_->battleType());
  scoreView_->setTo({.callback = std::move(callback)});
  enableJoystick(false);
  setScope(false);
  disvisibleFrontSight();
  sight_->showCursor(false);
  at("special_text").setVisible(false);
  numbers_->show(false);
}

void HUDBase::dismissScoreDialog() {
  ZQUtility::ReleaseAssert(scoreView_ != nullptr, "[HUD][dismissScoreDialog] conflict.");
  death_ = nullptr;  // the new life came first
  scoreView_->setVisible(false);
  for (const char* name : {"special_text", "kill_text"}) at(name).setVisible(true);
  const auto* player = world_->localPlayer();
  // With no local player the scope stays off; otherwise it returns to the mode that the player is
  // in.
  setScope(player && player->scopeMode());
  sight_->enable();
  world_->takeAim(true);
  enableJoystick(true);
  numbers_->show(true);
}

// Only notes what the board will need; displayDeadScoreDialog shows it later. The cursor goes at
// once, while the wreck is still in view. A second call replaces the first and starts the wait
// anew at its full 0.5 seconds.
void HUDBase::prepareDeadScoreDialog(std::function<void()> payToReborn, double rebirthSeconds, bool canPay) {
  death_ = std::make_unique<Death>(Death{deathShowDelay, std::move(payToReborn), rebirthSeconds, canPay});
  sight_->showCursor(false);
}

void HUDBase::displayDeadScoreDialog() {
  ZQUtility::ReleaseAssert(scoreView_ != nullptr, "[HUD][displayDeadScoreDialog] conflict.");
  // Taken out before the check, so death_ is empty afterwards even if the battle is over, and one
  // death cannot open the board twice. The code below dereferences it, so death_ must be set when
  // this is called in a running battle.
  const auto death = std::move(death_);
  if (world_->gameOver()) return;
  scoreView_->setTo(
      {.callback = death->payToReborn, .isDead = true, .seconds = death->rebirthSeconds, .canPay = death->canPay});
  sight_->showCursor(false);
  for (const char* name : {"special_text", "kill_text"}) at(name).setVisible(false);
  enableJoystick(false);
}

void HUDBase::setGameOver() {
  auto* views = UIViewManager::instance();
  // quitDialog_ may outlast the dialog's place among the views, so the manager is asked first and
  // only a dialog that it still has is destroyed.
  if (quitDialog_ && views->haveThisDialog(quitDialog_.get())) views->destoryThisDialog(quitDialog_.get());
  quitDialog_ = nullptr;
  at<UIButton>("out_button").setDisabled();
  // Virtual, so the HUD of a certain battle writes its own form of the time here.
  updateTimeText();
  disvisibleFrontSight();
  if (BattleTutorial::needShowGameOverDialog()) displayGameOverDialog();
}

void HUDBase::displayGameOverDialog() {
  auto* player = world_->localPlayer();
  if (player) {
    // displayScoreDialog below switches the joystick off, so its fire and move animations are
    // ended first. Without a local player just the board opens.
    player->joystick()->overlay().hideFireAnimation();
    player->joystick()->overlay().hideMoveAnimation();
    if (!configuration().isLowPerformanceDevice()) player->setBoostEffects(false);
  }
  displayScoreDialog();
}

// -- leaving --------------------------------------------------------------------------------------------------------

void HUDBase::onOutButtonClicked() {
  const int type = world_ ? world_->battleType() : 0;
  const bool isHunt = type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  const char* question = isHunt ? "HUD_FAK_GAMEOUT" : "HUD_GAMEOUT";
  // The question may stay when the battle has gone.
  const std::weak_ptr<UIView> self = weak_from_this();
  // Wraps a method of the HUD as an answer for the dialog. It holds a weak pointer because
  // quitDialog_ owns the dialog: with a strong one, HUD and dialog would keep each other alive.
  const auto answer = [self](void (HUDBase::*react)()) {
    return [self, react] {
      const auto hud = std::static_pointer_cast<HUDBase>(self.lock());
      // A HUD that someone still holds can be locked even after dispose, so both are checked
      // before the method runs.
      if (hud && !hud->disposed()) std::invoke(react, *hud);
    };
  };
  quitDialog_ = UIViewManager::instance()->createDialog(question, DialogUIBase::DIALOG_NO_MODE, "", question,
                                                        DialogUIBase::STYLE_GRIL, answer(&HUDBase::onQuitYesClicked),
                                                        answer(&HUDBase::onQuitNoClicked));
}

void HUDBase::onQuitYesClicked() {
  quitDialog_ = nullptr;
  // Set before the notice goes out, so that a listener who asks isBreakGame() already gets true.
  isBreakGame_ = true;
  NotifyCenter::instance()->notifyGameQuit();
  UIViewManager::instance()->createWaiting();
}

void HUDBase::onQuitNoClicked() { quitDialog_ = nullptr; }

void HUDBase::onBack(UIKeyBoardEvent& event) {
  const auto* key = event.getKeyBoard(this);
  if (!key || (key->keycode != Key::Escape && key->keycode != Key::Menu) || !world_) return;
  // On the final board the back key asks nothing, as the battle is over. A board shown in a
  // running battle, such as after a death, does not stop the question.
  const bool isFinalBoard = world_->gameOver() && scoreView_ && scoreView_->visible();
  if (!isFinalBoard && !GameStepManager::isAvatarTutorialWelcome()) onOutButtonClicked();
}

}  // namespace karvo
