#include "screens/frame/LobbyPresenter.h"

#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/progress/HighLightBase.h"
#include "ui/UIHooks.h"

namespace karvo {

LobbyPresenter::LobbyPresenter() {
  HighLights::instance().create = HighLightBase::createHighLight;
  UIHooks::instance().createBattleLoading = [] { return make<GamePlayLoadingUIBase>(); };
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

void LobbyPresenter::playEnergy(int32_t change) {
  auto* top = TopUIBase::instance();
  top ? top->playEnergy(change) : setWaitingPrepared();
}

void LobbyPresenter::preloadBattleLoading() { GamePlayLoadingUIBase::preloadResource(); }

}  // namespace karvo
