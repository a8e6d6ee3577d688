#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/Handle.h"
#include "lobby/garage/GarageManager.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/frame/OnlyOne.h"
#include "screens/garage/FinishNow.h"
#include "screens/garage/GarageScreen.h"
#include "screens/garage/PurchasePanel.h"
#include "system/DataTable.h"

namespace karvo {

// All tanks that can be had, in a strip; the one in its middle stands in the showroom, and can be bought, taken into
// use or hurried along on its way.
//
// A golden tank has no place in the strip. It is shown in place of the one that it is made from.
class GarageUIBase : public OnlyOne<GarageUIBase, GarageScreen> {
 public:
  GarageUIBase();
  ~GarageUIBase() override;
  void setdefault() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  // Marks what is on sale, and what the player cannot have yet.
  void updateSaleAndLock();
  void lockExceptBuyTankButtton();  // a tutorial leaves only that one usable
  UIButton* buy_button() const;     // null before the screen is built, or without a tank

  uint32_t selected() const { return selected_; }            // a model, or NOT_SET
  const GarageManager::Item& item() const { return item_; }  // what is bought or used of it
  bool isSuper() const { return isSuper_; }                  // a golden tank is shown

  // The advisor says something short; see AvatarSmallUIBase.h.
  void showAvatarSmall(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view,
                       bool showsSeasonEnd = false) {
    advisor_.show(mode, valueKey, value, view, showsSeasonEnd);
  }

  void onButton_Clicked(UIView* button);
  void onBuyButton_Clicked();
  void onUseButton_Clicked();
  // After an answer of the server: draws the tank as it is now, or offers the money that was missing.
  void selectAgain();
  void refused(const std::string& reason) const;

 private:
  void addParts(const Xml& layout) override;
  void built() override;
  void initTanks();
  void setButton(UIView& button, uint32_t modelId);
  uint32_t firstTank() const;  // that it opens on, or NOT_SET
  std::optional<size_t> placeOf(uint32_t modelId) const;

  void infoCompare(uint32_t modelId);
  GarageManager::Item itemOf(const DataRow& row) const;
  void compareAttributes(const DataRow& row) const;
  void dressShowroom() const;
  void replaceViews(bool isSuper);
  void showTankMode(const DataRow& row);
  void updateDeveloping();

  void buyTank();
  static void tankBought();
  static void tankInUse();

  std::vector<uint32_t> strip_;  // the models on the buttons, from the left
  std::vector<uint32_t> tanks_;  // these, and the golden ones
  uint32_t selected_ = NOT_SET;
  GarageManager::Item item_;  // the selected tank
  bool isSuper_ = false;
  std::unique_ptr<PurchasePanel> panel_;
  std::unique_ptr<FinishNow> delivery_;
  AdvisorBubble advisor_;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
