/*
 * Passes requests from the lobby's state on to the screens that carry them out. The lobby and the
 * top bar are looked up anew on each call, as either may be absent; a request then does nothing or
 * answers false. Construction also installs the hooks through which other code creates highlights,
 * loading screens, avatars and touch animations.
 */
#include "screens/frame/LobbyPresenter.h"

#include "engine/resource/LT.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/advisor/ShowTouchAnimation.h"
#include "screens/advisor/StepLock.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/progress/HighLightBase.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"

namespace karvo {

LobbyPresenter::LobbyPresenter() {
  HighLights::instance().create = HighLightBase::createHighLight;
  auto& hooks = UIHooks::instance();
  hooks.createBattleLoading = [] { return make<GamePlayLoadingUIBase>(); };
  hooks.createAvatar = [](const AvatarArguments& arguments) { return make<AvatarUIBase>(arguments); };
  hooks.showTouchAnimation = [](double x, double y) { make<ShowTouchAnimation>(Point2D(x, y)); };
  // The current application is dereferenced here, so it must exist before the presenter is
  // constructed.
  Application::current()->own<StepOverlay>(std::make_unique<StepLock>());
}

bool LobbyPresenter::open(Screen screen, const ScreenArguments& arguments) {
  auto* lobby = ExhibitionUIBase::instance();
  return lobby && lobby->open(screen, arguments);
}

bool LobbyPresenter::isOpen(Screen screen) const {
  const auto* lobby = ExhibitionUIBase::instance();
  return lobby && lobby->isOpen(screen);
}

void LobbyPresenter::comeFromMain(Screen screen) {
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->comeFromMain(screen);
}

void LobbyPresenter::openOwnStatistics() {
  if (auto* top = TopUIBase::instance()) top->onUserButtonClicked();
}

void LobbyPresenter::playEnergy(int32_t change) {
  auto* top = TopUIBase::instance();
  // Without a top bar there is nothing to play the change, so setWaitingPrepared is called here
  // directly.
  top ? top->playEnergy(change) : setWaitingPrepared();
}

void LobbyPresenter::preloadBattleLoading() { GamePlayLoadingUIBase::preloadResource(); }

void LobbyPresenter::askForName(const std::string& titleKey) {
  auto* views = UIViewManager::instance();
  const auto title = LT(LTString(titleKey), LTOption::AVATAR, LTOption::COLOR_LIGHTKHAKI);
  views->createThisDialog(views->createAvatar(
      {.valueKey = titleKey, .value = std::make_shared<StyledText>(title), .mode = AvatarUIBase::NAMED_MODE}));
}

void LobbyPresenter::closeAvatar() {
  auto* views = UIViewManager::instance();
  // The loop runs over a copy of the list, so that destroying a dialog cannot invalidate the
  // iteration.
  for (const auto& dialog : std::vector(views->dialogViews())) {
    if (std::dynamic_pointer_cast<AvatarUIBase>(dialog)) views->destoryThisDialog(dialog.get());
  }
}

}  // namespace karvo
