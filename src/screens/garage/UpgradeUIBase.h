#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "net/packet/Forward.h"
#include "screens/frame/OnlyOne.h"
#include "screens/garage/FinishNow.h"
#include "screens/garage/GarageScreen.h"
#include "system/DataTable.h"

namespace karvo {

class UIButton;
class UIImage;
class UIText;

// The five components of the tank in use, and the level of one of them: the next one, which can be bought, waited for
// and collected, or one that is reached already. The showroom's camera looks at the component.
class UpgradeUIBase : public OnlyOne<UpgradeUIBase, GarageScreen> {
 public:
  enum Status : uint32_t { Undeveloped, Developing, Equipped };

  void setdefault() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  // Selects a component, of UPGRADE_TYPE, at its next level.
  void setButtonToCenter(uint32_t typeId);
  void lockExceptByUpgradeBuyButton();  // a tutorial leaves only that one usable
  UIButton* buyButton() const;          // the one that is shown; null before the screen is built

  uint32_t selectedTypeId() const { return selectedTypeId_; }
  uint32_t selectedLevel() const { return selectedLevel_; }
  Status status() const { return status_; }

  void onButton_Clicked(UIView* button);
  void onLevelButton_Clicked(UIView* button);
  void onUseButton_Clicked();
  void onBuyButton_Clicked();

 private:
  void addParts(const Xml& layout) override;
  void built() override;

  uint32_t levelCount() const;
  uint32_t currentLevel() const;
  DataRow levelRow(uint32_t typeId, uint32_t level) const;
  void infoCompare();  // draws the selected level
  void describe(const DataRow& row);
  void compareAttributes() const;
  void showButtons(const DataRow& row);
  void setSales(bool isShown, uint32_t promotion = 0);
  void write(const char* key, const char* size, const char* colour, std::optional<uint32_t> glow);

  void updateButtonsUpdateSprite();
  void updateDevelopingState();

  enum Payment : uint32_t { Price = 1, Finish = 2 };
  void buy(Payment payment);
  void requestPrice();
  void bought();
  void refused(const std::string& reason);

  // What a button of the strip shows, and what its mark was reckoned from.
  struct Component {
    uint32_t typeId;
    uint32_t level = 0;
    uint32_t price = 0;  // of the next level, in fund
    enum Mark : uint8_t { None, Affordable, Finished } mark = None;
  };
  std::vector<Component> components_;
  uint32_t selectedTypeId_ = 0, selectedLevel_ = 0;
  Status status_ = Undeveloped;
  bool onRequestPrice_ = false, onRequestBuy_ = false;
  bool isDone_ = false;  // the button says so already
  std::unique_ptr<FinishNow> countdown_;
  Handle prices_;
};

}  // namespace karvo
