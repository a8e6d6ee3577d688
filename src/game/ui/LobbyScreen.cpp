/*
 * Tells whether a named screen is built, and shows the player a dialog if not.
 */
#include "game/ui/LobbyScreen.h"

#include "game/Presenter.h"

namespace karvo {

bool canOpen(const std::string& name) {
  if (isBuilt(name)) return true;
  Presenter::instance().createDialog({.content = "NOT_BUILT_YET", .style = 1});
  return false;
}

}  // namespace karvo
