#include "screens/frame/Screens.h"

#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/TextureDownloadingUIBase.h"
#include "ui/dialogs/PopUI.h"

namespace karvo {

void registerLobbyScreens() {
  addScreen<MainUIBase>("game.ui.MainUI");
  addScreen<BottomUIBase>("game.ui.BottomUI");

  UIClasses::add<std::shared_ptr<PopUI>()>("game.ui.TextureDownloadingUIBase",
                                           [] { return make<TextureDownloadingUIBase>(); });

  for (const char* name : {"game.ui.GamePlayLoadingUIBase", "game.ui.GamePlayLoadingUIWeb"}) {
    UIClasses::add<std::shared_ptr<UIView>()>(name, [] { return make<GamePlayLoadingUIBase>(); });
  }
}

}  // namespace karvo
