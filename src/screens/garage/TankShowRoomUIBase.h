#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "lobby/garage/Remnants.h"
#include "screens/frame/OnlyOne.h"
#include "screens/garage/MyShowRoomUIBase.h"
#include "system/DataTable.h"

namespace karvo {

// The player's tanks, the best ones first, each with what the mechanics are doing to it. A tap takes one into use and
// leads on to it.
class TankShowRoomUIBase : public OnlyOne<TankShowRoomUIBase, ShowRoomView> {
 public:
  explicit TankShowRoomUIBase(MyShowRoomUIBase& room);
  void setdefault() override;
  void dispose() override;
  const Handlers& handlers() const override;

  // The end of the name of the tank's picture: "106_G".
  static std::string setTankPhotoPngName(const DataRow& model, bool isUsable);
  void setButtonUpgradeProgress(uint32_t modelId, const UpgradePercentInfo& upgrades);
  void onUpgradeCompleted(uint32_t modelId, uint32_t count);

  void onButtonClicked(UIView* button);

 private:
  void addParts(const Xml& layout) override;
  void built() override;
  void showUpgrades(uint32_t modelId, const UpgradePercentInfo& upgrades);
  void setButtondefault(UIView& button, const DataRow& model);

  struct Tank {
    uint32_t model;
    UIView* button = nullptr;
    UpgradePercentInfo shown{.percent = 101};  // that the first report differs from
  };
  Tank* find(uint32_t modelId);

  std::vector<Tank> tanks_;
  Handle upgrades_;
};

}  // namespace karvo
