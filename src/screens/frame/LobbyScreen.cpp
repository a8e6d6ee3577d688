/*
 * Both functions go by a screen's name: "Shop" would be preloaded through
 * "ShopBase.preloadResource" if that is registered, and canOpen explains a refusal in a dialog.
 */
#include "screens/frame/LobbyScreen.h"

#include "lobby/Presenter.h"

namespace karvo {

void preloadResource(const std::string& name) {
  const std::string offer = name + "Base.preloadResource";
  if (UIClasses::has(offer)) UIClasses::find<void()>(offer)();
}

bool canOpen(const std::string& name) {
  if (isBuilt(name)) return true;
  Presenter::instance().createDialog({.content = "NOT_BUILT_YET", .style = 1});
  return false;
}

}  // namespace karvo
