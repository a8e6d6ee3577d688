#pragma once

#include <memory>

#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

// The credits, rolling up without an end. It lies on the window, over the screen that owns it.
class CreditContentUIBase : public UIViewContainer2D {
 public:
  void startLoading() override;
  void update(double seconds) override;
  void display() override;
  void play() { isplay_ = true; }
  void stop() { isplay_ = false; }

 private:
  bool isplay_ = false;
};

class CreditUIBase : public OnlyOne<CreditUIBase, LobbyScreen> {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void dispose() override;

 private:
  std::shared_ptr<CreditContentUIBase> creditcontentui_;
};

}  // namespace karvo
