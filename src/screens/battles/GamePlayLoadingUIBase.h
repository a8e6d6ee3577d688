#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/UISprite.h"

namespace karvo {

class ShowVSUIBase;
class UIKeyBoardEvent;

// The picture with a tip that stands behind the loading bar while the lobby or a battle loads. UIViewManager makes it.
class GamePlayLoadingUIBase : public UISprite {
 public:
  GamePlayLoadingUIBase();

  // They outlive the lobby and the battle, so that the next loading shows at once.
  static std::vector<std::string> resourcesURL();
  static void preloadResource();
  static void unloadResource();
  // The key of one of the tips; `chance` gives numbers from 0 to 1.
  static std::string tipKey(const std::function<double()>& chance);

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void dispose() override;
  void onBack(UIKeyBoardEvent& event);

 private:
  void introduceClans();

  std::shared_ptr<ShowVSUIBase> versus_;
};

}  // namespace karvo
