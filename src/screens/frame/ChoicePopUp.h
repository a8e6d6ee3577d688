#pragma once

#include <string>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class UIButton2D;
class UIScrollBar2D;

// A pop-up with a long list, of which the player picks one and confirms it: a country, a clan's shield. Whoever derives
// from it puts the list's buttons into the layout, with what they stand for in `param1`.
class ChoicePopUp : public LobbyPopUp {
 public:
  void onCancelClicked() { closeUI(); }

 protected:
  ChoicePopUp();
  void fill() override;
  UIScrollBar2D& list() const;
  void select(UIButton2D& button);
  std::string selected() const;  // "" before anything is picked

 private:
  UIButton2D* selected_ = nullptr;
};

}  // namespace karvo
