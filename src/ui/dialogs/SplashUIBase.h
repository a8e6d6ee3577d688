#pragma once

#include "ui/UISprite.h"

namespace karvo {

class UIKeyBoardEvent;

// The first thing that the player sees: the logo on white.
class SplashUIBase : public UIViewContainer2D {
 public:
  SplashUIBase();
  // The window's own scaling is enough for it.
  void screenAdapt(double, double) override {}
};

// The picture behind the loading bar while files are downloaded.
class SplashLoadingUIBase : public UISprite {
 public:
  SplashLoadingUIBase();

  // Both files, the description first.
  static std::vector<std::string> resourcesURL();
  static void preloadResource();
  static void unloadResource();

  void onBack(UIKeyBoardEvent& event);

  void startLoading() override;
  void onloadResourcesCompleted() override;
};

}  // namespace karvo
