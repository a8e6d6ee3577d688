#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "screens/frame/LobbyScreen.h"

namespace karvo {

class SaleInfo;
class UIScrollBar;
class UIScrollBarButton;

// What the garage, its upgrades and its paint have in common: the layout "garage" with its pictures, and in it a strip
// of buttons that a finger moves. `class GarageUIBase : public OnlyOne<GarageUIBase, GarageScreen>`.
class GarageScreen : public LobbyScreen {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;

  UIScrollBar* scrollbar() const;                   // null before the screen is built
  std::vector<UIScrollBarButton*> buttons() const;  // from the left

 protected:
  // Puts the buttons into the strip, and the templates that the screen needs at the layout's end.
  virtual void addParts(const Xml& layout) = 0;
  // All views are there.
  virtual void built() = 0;

  struct StripButton {
    std::string name;
    uint32_t serialNO = 0;
    std::string soundname = "change";  // when it comes to rest in the middle
    std::string textBackground = "Upgrade_Text_BackGround.png";
  };
  // Returns the button in the layout, to be changed further.
  static Xml addStripButton(const Xml& layout, const StripButton& button);
  static void addTemplates(const Xml& layout, std::initializer_list<const char*> names);

  // The badge of a button whose thing is cheaper, or none; written when it appears and when the purchases left change.
  static void showSale(UIScrollBarButton& button, const SaleInfo* sale);
};

// "25% OFF", for one line.
std::string discountLine(uint32_t discount);

}  // namespace karvo
