#pragma once

#include <memory>
#include <string>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class DisplayShape;

// How far the download of the tanks' textures is. It follows along, and closes by itself at the end.
class TextureDownloadingUIBase : public LobbyPopUp {
 public:
  TextureDownloadingUIBase();

  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onBottomButtonClicked() { closeUI(); }

 private:
  void fill() override;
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
