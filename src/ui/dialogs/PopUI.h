#pragma once

#include "ui/UISprite.h"
#include "ui/dialogs/OutsideTouch.h"

namespace karvo {

class UIKeyBoardEvent;

// The base of pop-up windows: the back key closes it, and so does a touch outside.
class PopUI : public UISprite {
 public:
  PopUI();

  virtual void onKeyboardClicked(UIKeyBoardEvent& event);
  virtual void onKeyboardBack();
  virtual void onHitOut();
  // Off the stack of dialogs; override it for a pop-up that has more to do.
  virtual void closeUI();

  void update(double seconds) override;
  void dispose() override;

 private:
  void recordClosing(std::string_view callback);

  OutsideTouch outside_;
};

}  // namespace karvo
