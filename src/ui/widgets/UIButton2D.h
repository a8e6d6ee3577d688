#pragma once

#include "ui/widgets/ButtonOf.h"

namespace karvo {

// A button on the display list ("button2d"). It must have a handler.
class UIButton2D : public ButtonOf<UIViewContainer2D, UIImage2D> {
 public:
  // What a tap does: the sound, then the handler. Nothing while the button is disabled.
  void onButtonClicked();

  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;

 protected:
  void touchEnded() override;
};

}  // namespace karvo
