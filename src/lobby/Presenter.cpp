/*
 * The plain version of what the lobby puts before the player. Its calls are passed on to
 * UIViewManager, SoundController or Stage, each looked up anew every time; while the one needed
 * does not exist, the call does nothing and the queries answer false. Callers therefore need no
 * checks of their own, but must not count on a callback being run.
 */
#include "lobby/Presenter.h"

#include "base/Application.h"
#include "engine/resource/LT.h"
#include "engine/resource/LTOption.h"
#include "engine/sound/SoundController.h"
#include "media/Stage.h"
#include "system/Image.h"
#include "system/Network.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"

namespace karvo {

Presenter& Presenter::instance() { return Application::current()->ensure<Presenter>(); }

void Presenter::createDialog(const Dialog& dialog) {
  auto* views = UIViewManager::instance();
  if (!views) return;
  DialogExtras extras{.obj = dialog.account, .yesText = dialog.yesText, .noText = dialog.noText};
  if (dialog.isTop) extras.layer = UIViewManager::TOP_DIALOG_LAYER;
  // An empty message falls back to the content key, so a dialog given only a key still has a text.
  views->createDialog(dialog.content, dialog.mode, dialog.title,
                      dialog.message.empty() ? dialog.content : dialog.message, dialog.style, dialog.yes, dialog.no,
                      extras);
}

void Presenter::createAvatar(const std::string& key, Callback dismissed, const std::string& message) {
  auto* views = UIViewManager::instance();
  if (!views) return;
  // Without the hook that draws the advisor, an ordinary dialog takes her place and its yes button
  // runs the dismissed callback. An empty message is left as it is, since createDialog replaces it
  // with the key.
  if (!UIHooks::instance().createAvatar) {
    createDialog(
        {.content = key, .title = "AVATAR_TITLE", .message = message, .style = 1, .yes = std::move(dismissed)});
    return;
  }
  // The key is translated only when no message was given; a given one goes to LT unchanged.
  const auto text = LT(message.empty() ? LTString(key) : message, LTOption::AVATAR, LTOption::COLOR_LIGHTKHAKI);
  views->createThisDialog(views->createAvatar(
      {.valueKey = key, .value = std::make_shared<StyledText>(text), .mode = 1, .callback = std::move(dismissed)}));
}

void Presenter::createWaiting(Callback callback) {
  // Without a view manager the callback is dropped, not run at once.
  if (auto* views = UIViewManager::instance()) views->createWaiting(std::move(callback));
}
void Presenter::createWaitingResource(Callback callback) {
  if (auto* views = UIViewManager::instance()) views->createWaitingResource(std::move(callback));
}
void Presenter::setWaitingPrepared() {
  if (auto* views = UIViewManager::instance()) views->setWaitingPrepared();
}
void Presenter::destoryWaiting() {
  if (auto* views = UIViewManager::instance()) views->destoryWaiting();
}
bool Presenter::haveLoadingView() const {
  auto* views = UIViewManager::instance();
  return views && views->haveLoadingView();
}
bool Presenter::isCovered() const {
  auto* views = UIViewManager::instance();
  // NotificationManager::update asks this before it shows something, so another kind of view that
  // should hold notifications back belongs in this condition.
  return views && (views->haveLoadingView() || views->haveWaitingView() || views->haveDialog());
}
bool Presenter::haveDialog() const {
  auto* views = UIViewManager::instance();
  return views && views->haveDialog();
}

void Presenter::playSound(const std::string& name) {
  if (auto* views = UIViewManager::instance()) views->playSound(name);
}
void Presenter::stopAllSounds() {
  if (auto* sounds = SoundController::instance()) sounds->stopAll();
}
void Presenter::muteSounds(bool mute) {
  if (auto* sounds = SoundController::instance()) sounds->setBackground(mute);
}
void Presenter::forgetBattleMusic() {
  auto* sounds = SoundController::instance();
  if (!sounds) return;
  sounds->playing_end_battle_music(false);
  sounds->end_battle_next_music("");
}
void Presenter::openAddress(const std::string& address) {
  if (!address.empty()) openInBrowser(address);
}
void Presenter::exitGame() {
  if (auto* stage = Stage::instance()) stage->exit(0);
}
// Always empty here; only an override can deliver a picture, so callers must handle its absence.
std::optional<Image> Presenter::screenShot() const { return {}; }

}  // namespace karvo
