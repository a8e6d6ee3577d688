#pragma once

#include <cstdint>
#include <memory>

#include "screens/frame/OnlyOne.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class Tween;

// The chat icon below the top bar. Its badge lights for clan news that the player has not seen, and for gifts.
class ExclamationButtonUIBase : public OnlyOne<ExclamationButtonUIBase, UIViewContainer2D> {
 public:
  // What came after the player last looked.
  static uint32_t getNewGlobeMessageCount();
  static uint32_t getNewLegionMessageCount();
  static uint32_t getNewLegionEventMessageCount();
  static uint32_t hasNewMessage();  // of the clan; 0 while the chat is open

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onExclamationButtonClicked();
  void playExclamationUIShowAnimation();
  void playExclamationUIShowAnimationComplete() { setTouchable(true); }
  void playExclamationUIHideAnimation();

 private:
  std::shared_ptr<Tween> sliding_;
};

}  // namespace karvo
