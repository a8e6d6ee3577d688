#pragma once

#include "lobby/Presenter.h"

namespace karvo {

// Opens what the lobby's state asks for, through the navigator.
class LobbyPresenter : public Presenter {
 public:
  LobbyPresenter();
  bool open(Screen screen, const ScreenArguments& arguments) override;
  bool isOpen(Screen screen) const override;
  void comeFromMain(Screen screen) override;
  void openOwnStatistics() override;
  void playEnergy(int32_t change) override;
  void preloadBattleLoading() override;
  void askForName(const std::string& titleKey) override;
  void closeAvatar() override;
};

}  // namespace karvo
