#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Application.h"

namespace karvo {

class UIView;
struct AvatarArguments;

// What the interface asks of the game above it. Start-up fills it in; what is empty is left out.
struct UIHooks {
  static UIHooks& instance() { return Application::current()->ensure<UIHooks>(); }

  std::function<void(const std::string& name)> playSound;
  std::function<std::shared_ptr<UIView>()> createBattleLoading;                 // the picture behind the loading bar
  std::function<std::shared_ptr<UIView>(const AvatarArguments&)> createAvatar;  // empty before there is an advisor
  // "1h 5m", for milliseconds.
  std::function<std::string(double milliseconds)> showTime;

  // For breadcrumbs: the seconds that the account has played, once the server told them; the game state and, in
  // the lobby, its screen.
  std::function<std::optional<double>()> playTime;
  std::function<std::string()> stateName;
  std::function<std::string()> currentUIName;

  std::function<void()> loadingStarted;
  std::function<void()> loadingCompleted;
  // The tutorial's first loading goes on in the next loading view: the frame that was reached, once.
  std::function<std::optional<int>()> takeLoadingFrame;
  std::function<void(int frame)> keepLoadingFrame;
  std::function<void()> unlockTutorial;
  std::function<void()> outGame;  // the back key while files are downloaded

  struct Energy {
    double current = 0;
    double maximum = 0;
    double price = 0;       // of filling it up, in diamonds
    double resumeTime = 0;  // milliseconds until the next point
  };
  std::function<Energy()> energy;

  struct Account {
    std::string nickname;
    uint32_t level = 0;
    uint32_t roleId = 0;
    std::string gameCenterName;
  };
  std::function<Account()> account;
  std::function<std::vector<int>()> plansOnSale;  // ids of technologies
  // Flashes where a tap is only shown, in design units.
  std::function<void(double x, double y)> showTouchAnimation;
  std::function<bool()> usesSinaIcon;  // the social network in use has another icon
};

}  // namespace karvo
