/*
 * Registers creators for the lobby's screens, a pop-up and the loading view under fixed names. It
 * must run before anything looks one of them up.
 */
#include "game/ui/Screens.h"

#include "framework/ui/dialogs/PopUI.h"
#include "game/ui/BottomUIBase.h"
#include "game/ui/GamePlayLoadingUIBase.h"
#include "game/ui/MainUIBase.h"
#include "game/ui/TextureDownloadingUIBase.h"

namespace karvo {

void registerLobbyScreens() {
  addScreen<MainUIBase>("game.ui.MainUI");
  addScreen<BottomUIBase>("game.ui.BottomUI");

  UIClasses::add<std::shared_ptr<PopUI>()>("game.ui.TextureDownloadingUIBase",
                                           [] { return make<TextureDownloadingUIBase>(); });

  // Both names lead to the same class, so either look-up works.
  for (const char* name : {"game.ui.GamePlayLoadingUIBase", "game.ui.GamePlayLoadingUIWeb"}) {
    UIClasses::add<std::shared_ptr<UIView>()>(name, [] { return make<GamePlayLoadingUIBase>(); });
  }
}

}  // namespace karvo
