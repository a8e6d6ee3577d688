#pragma once

#include <memory>
#include <string>

#include "ui/dialogs/PopUI.h"

namespace karvo {

class DisplayShape;

// How far the download of the tanks' textures is. It follows along, and closes by itself at the end.
class TextureDownloadingUIBase : public PopUI {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onBottomButtonClicked() { closeUI(); }

 private:
  void showProgress();
  void showCounter();
  bool showTank();  // true when it is another one than before

  std::shared_ptr<DisplayShape> mask_;
  double barWidth_ = 0;
  int lastSize_ = -1;  // bytes left when it was last drawn
  std::string tank_;   // the package whose picture is shown
  bool hasStopped_ = false;
};

}  // namespace karvo
