#pragma once

#include <cstdint>

#include "lobby/Presenter.h"
#include "ui/UISprite.h"

namespace karvo {

// One of the screens that ExhibitionUIBase shows under the top bar. To add one, write its row into Screens.cpp.
class LobbyScreen : public UISprite {
 public:
  // Shows what is true now; called as the screen appears.
  virtual void setdefault() {}
  // It is in its place, over the showroom.
  virtual void entered() {}
  // The top bar's way back: true when the screen took the step itself, as the clan's does while it has a page to go
  // back to, and the results do by their continue button.
  virtual bool stepBack() { return false; }
  // For the breadcrumbs: its side, and its tab or page.
  virtual uint32_t type() const { return 0; }
  virtual uint32_t mode() const { return 0; }
};

}  // namespace karvo
