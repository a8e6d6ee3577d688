#pragma once

#include "lobby/garage/GarageManager.h"

namespace karvo {

class UIButton;
class UIImage;
class UIText;
class UIView;

// Where the selected tank, pattern or decal is bought or used. It draws what GarageManager says of it, on the group
// "use_buy_button" of the garage's layout and the two plates behind that.
class PurchasePanel {
 public:
  // The screen must live as long as this.
  explicit PurchasePanel(UIView& screen);

  // Shows the item's price, what it still takes, or whether it is in use.
  void show(const GarageManager::Item& item);
  // The plate that has room for a line above the button, or the small one.
  void setLargeBackground(bool isLarge);
  bool isLargeBackground() const;
  // On the button, with an outline in that colour.
  void write(const StyledText& text, std::optional<uint32_t> glow = {});

  UIView& group() const { return group_; }
  UIButton& buyButton() const;
  UIButton& useButton() const;
  // Their pictures, which fill as bars do.
  UIImage& buyBar() const;
  UIImage& useBar() const;
  UIText& buttonText() const;
  UIText& upgradeText() const;  // the line above

 private:
  void showIcon(const GarageManager::Panel& panel);

  UIView& screen_;
  UIView& group_;
};

}  // namespace karvo
