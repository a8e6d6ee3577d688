#include "lobby/Presenter.h"

#include "base/Application.h"
#include "base/UIClasses.h"
#include "engine/resource/LT.h"
#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "system/Network.h"
#include "ui/UIViewManager.h"

namespace karvo {

namespace {
template <class Function, class... Args>
void callIfSet(const Function& function, Args&&... args) {
  if (function) function(std::forward<Args>(args)...);
}
}  // namespace

PresenterHooks& PresenterHooks::instance() { return Application::current()->ensure<PresenterHooks>(); }

Presenter& Presenter::instance() { return Application::current()->ensure<Presenter>(); }

void Presenter::createDialog(const Dialog& dialog) {
  auto* views = UIViewManager::instance();
  if (!views) return;
  DialogExtras extras{.obj = dialog.account, .yesText = dialog.yesText, .noText = dialog.noText};
  if (dialog.isTop) extras.layer = UIViewManager::TOP_DIALOG_LAYER;
  views->createDialog(dialog.content, dialog.mode, dialog.title,
                      dialog.message.empty() ? dialog.content : dialog.message, dialog.style, dialog.yes, dialog.no,
                      extras);
}

void Presenter::createAvatar(const std::string& key, Callback dismissed, const std::string& message) {
  auto* views = UIViewManager::instance();
  if (!views) return;
  if (!UIClasses::has(uiClassName("game.ui.AvatarUI", true, false))) {
    createDialog({.content = key, .message = message, .style = 1, .yes = std::move(dismissed)});
    return;
  }
  const auto text = LT(message.empty() ? LTString(key) : message, LTOption::AVATAR, LTOption::COLOR_LIGHTKHAKI);
  views->createThisDialog(views->createAvatar(
      {.valueKey = key, .value = std::make_shared<StyledText>(text), .mode = 1, .callback = std::move(dismissed)}));
}

void Presenter::askForName(const std::string& titleKey) { callIfSet(PresenterHooks::instance().askForName, titleKey); }
void Presenter::closeAvatar() { callIfSet(PresenterHooks::instance().closeAvatar); }

void Presenter::createWaiting(Callback callback) {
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
  return views && (views->haveLoadingView() || views->haveWaitingView() || views->haveDialog());
}
bool Presenter::haveDialog() const {
  auto* views = UIViewManager::instance();
  return views && views->haveDialog();
}

void Presenter::playSound(const std::string& name) {
  if (auto* views = UIViewManager::instance()) views->playSound(name);
}
void Presenter::stopAllSounds() { callIfSet(PresenterHooks::instance().stopAllSounds); }
void Presenter::muteSounds(bool mute) { callIfSet(PresenterHooks::instance().muteSounds, mute); }
void Presenter::forgetBattleMusic() { callIfSet(PresenterHooks::instance().forgetBattleMusic); }
void Presenter::preloadBattleLoading() { callIfSet(PresenterHooks::instance().preloadBattleLoading); }
void Presenter::downloadMaps() { callIfSet(PresenterHooks::instance().downloadMaps); }
void Presenter::openAddress(const std::string& address) {
  if (!address.empty()) openInBrowser(address);
}
void Presenter::exitGame() { callIfSet(PresenterHooks::instance().exitGame); }

HighLights& HighLights::instance() { return Application::current()->ensure<HighLights>(); }

void HighLights::createHighLight(const std::string& kind, double number, uint32_t id, uint32_t serial,
                                 Callback callback) {
  auto* states = StateController::instance();
  if (!states || states->currentId() != StateId::ExhibitionState) return;
  if (!create) {
    if (callback) callback();
    return;
  }
  auto highLight = create(kind, number, id, serial, std::move(callback));
  if (!highLight) return;
  waiting.push_back(highLight);
  if (waiting.size() == 1) queue(highLight);
}

void HighLights::queue(const std::shared_ptr<HighLight>& highLight) {
  auto* notifications = NotificationManager::instance();
  if (!notifications) return;
  notifications->unshiftNotification({Notification::SHOW_HIGHTLIGHT, Notification::PRIORITY_TOP, [highLight] {
                                        auto& all = HighLights::instance();
                                        if (all.waiting.empty() || all.waiting.front() != highLight) return;
                                        // One whose pictures are still loading is tried again.
                                        if (highLight->isLoaded()) {
                                          highLight->show();
                                        } else {
                                          all.queue(highLight);
                                        }
                                      }});
}

void HighLights::showNext() {
  if (waiting.empty()) return;
  const auto shown = waiting.front();
  waiting.erase(waiting.begin());
  shown->remove();
  if (!waiting.empty()) queue(waiting.front());
}

void HighLights::clear() {
  if (auto* game = GameManager::instance()) game->closeCountdown = NO_COUNTDOWN;
  for (const auto& highLight : std::exchange(waiting, {})) highLight->remove();
}

}  // namespace karvo
