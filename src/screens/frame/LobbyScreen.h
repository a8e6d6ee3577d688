#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/UIClasses.h"
#include "ui/UISprite.h"

namespace karvo {

struct PrevLegion2DStatus;

// What a screen is opened with; each takes what concerns it.
struct ScreenArguments {
  uint32_t mode = 0;                                     // a tab, a page, a kind of list
  std::shared_ptr<PrevLegion2DStatus> legion = nullptr;  // the page of the clan screen to show again
  bool needSave = true;                                  // … and whether it keeps the one it leaves
};

// One of the screens that ExhibitionUIBase shows under the top bar.
class LobbyScreen : public UISprite {
 public:
  // Shows what is true now; called as the screen appears.
  virtual void setdefault() {}
  // It is in its place, over the showroom.
  virtual void entered() {}
  // The top bar's way back: true when the screen took the step itself, as the results do by their continue button.
  virtual bool stepBack() { return false; }
};

// Screens and pop-ups are made by their names, so that the lobby runs with those that there are. To add one, write
// a line into Screens.cpp:
//
//   addScreen<MainUIBase>("game.ui.MainUI");
using CreateScreen = std::shared_ptr<LobbyScreen>(const ScreenArguments&);

template <class Screen>
void addScreen(const std::string& name) {
  UIClasses::add<CreateScreen>(name + "Base", [](const ScreenArguments& arguments) -> std::shared_ptr<LobbyScreen> {
    if constexpr (std::is_constructible_v<Screen, const ScreenArguments&>) {
      return Screen::createInstance(arguments);
    } else {
      return Screen::createInstance();
    }
  });
}

inline bool isBuilt(const std::string& name) { return UIClasses::has(name + "Base"); }

// Starts loading what a screen or pop-up shows, long before it opens. It offers that with a line in Screens.cpp:
//
//   UIClasses::add<void()>("game.ui.SaleUIBase.preloadResource", SaleUIBase::preloadResource);
void preloadResource(const std::string& name);

// For a button whose screen may not be there: then it says so, and gives false.
bool canOpen(const std::string& name);

}  // namespace karvo
