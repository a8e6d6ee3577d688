#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/Remnants.h"
#include "screens/frame/OnlyOne.h"
#include "screens/garage/GarageScreen.h"
#include "screens/garage/PurchasePanel.h"

namespace karvo {

class PaintInfo;

// Paint for the tank in use: a strip of patterns, or of decals, of which the tank in the showroom wears the one in the
// middle. Tabs lead from one kind to the other.
class CustomizeUIBase : public GarageScreen {
 public:
  explicit CustomizeUIBase(Paint kind);
  ~CustomizeUIBase() override;
  void setdefault() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  // Of the kind, or null.
  static CustomizeUIBase* open(Paint kind);
  // Buys it for the tank in use, or renews it there; also without a screen.
  static void buy(Paint kind, uint32_t modelId);

  const std::shared_ptr<PaintInfo>& lastSelectedInfo() const { return lastSelectedInfo_; }
  void infoCompare(std::shared_ptr<PaintInfo> selected);
  // Marks what is on sale, and what the player cannot have yet.
  void updateSaleAndLock();

  void onButton_Clicked(UIView* button);
  void onBuyButton_Clicked();
  void onUseButton_Clicked();
  void onPatternButtonClicked() { openTab(Paint::Pattern); }
  void onDecalButtonClicked() { openTab(Paint::Decal); }

 private:
  void addParts(const Xml& layout) override;
  void built() override;
  void setButton(UIView& button, const PaintInfo& paint) const;
  void renewEntries();
  size_t firstPlace() const;  // that it opens on; past the end for none
  void showTabs();
  void openTab(Paint kind);
  void compareAttributes() const;
  void showTimeLeft();
  void showRenewal(int64_t left);
  void remember();

  const Paint kind_;
  std::vector<std::shared_ptr<PaintInfo>> infos_;  // on the buttons, from the left
  std::shared_ptr<PaintInfo> lastSelectedInfo_;
  GarageManager::Item item_;
  std::unique_ptr<PurchasePanel> panel_;
  std::string lastTime_;
  uint32_t lastPrice_ = NOT_SET;
  bool needSave_ = true;  // what was selected, for the next visit
  std::vector<Handle> hooks_;
};

class PatternUIBase : public OnlyOne<PatternUIBase, CustomizeUIBase> {
 public:
  PatternUIBase() : OnlyOne(Paint::Pattern) {}
};

class DecalUIBase : public OnlyOne<DecalUIBase, CustomizeUIBase> {
 public:
  DecalUIBase() : OnlyOne(Paint::Decal) {}
};

}  // namespace karvo
