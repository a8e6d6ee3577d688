#pragma once

#include <cstdint>
#include <memory>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "lobby/garage/Remnants.h"
#include "net/packet/Forward.h"

namespace karvo {

class RequestTable;
class PaintInfo;

// What the player has in the garage, and what is under way there. The player's record holds it; the lists here are
// derived from it, as the screens show them, and the countdowns run beside it. Purchases, rewards and choices are
// entered without asking the server for the whole record again.
class OwnedTanks {
 public:
  static OwnedTanks& instance() { return Application::current()->ensure<OwnedTanks>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in GarageRequests.cpp
  OwnedTanks();

  // Made anew at each synchronisation, so keep entries, not positions.
  SharedList<XMO_Tank_List_tanks_tank_info> tanks;   // one a model
  SharedList<XMO_Upgrade_Price_list_info> upgrades;  // of the tank in use
  SharedList<PaintInfo> patterns;                    // one a model
  SharedList<PaintInfo> decals;
  SharedList<PaintInfo>& paints(Paint kind) { return kind == Paint::Pattern ? patterns : decals; }
  SharedList<TankRmnants> remnant_seconds;           // one an owned tank
  TankRmnants* tankRmnants(uint32_t modelId) const;  // or null
  UpgradePercentInfo getTankUpgradeValues(TankRmnants& tank) const;

  // A tank that the player got; it goes into use unless it is still on its way. The server's countdowns name it by its
  // id.
  void addNewTank(uint32_t modelId, uint32_t haulSeconds, uint32_t haulOff, bool needEquip = true, uint32_t tankId = 0);
  // An owned one that the server has taken into use.
  void useTank(uint32_t modelId);
  // A pattern or decal that the tank in use got and wears from now on, for its full life where no minutes
  // are given.
  void addNewPaint(Paint kind, uint32_t modelId, int32_t minutes = NO_COUNTDOWN);
  void addNewPattern(uint32_t modelId, int32_t minutes = NO_COUNTDOWN) {
    addNewPaint(Paint::Pattern, modelId, minutes);
  }
  void addNewDecal(uint32_t modelId, int32_t minutes = NO_COUNTDOWN) { addNewPaint(Paint::Decal, modelId, minutes); }
  // The tank in use wears one that it has.
  void usePaint(Paint kind, uint32_t modelId);
  // Replies.
  void takeRecord(const XMO_Attribute_Info_200& player);
  void takeTanks(const XMO_Tank_List& list);
  void takeTank(const XMO_Tank_Buy_Succeed& bought);
  void takePrices(const XMO_Upgrade_Price& prices);
  void takeLookTimes(const XMO_Gold_And_Silver_Time& times);
  void takeVip(const XMO_Buy_Vip_Succeed& bought);
  // Derives the lists from the player's record.
  void loadlocalDataModeling();
  void loadLocalPaints(Paint kind);

  // Works out anew whether a component can be paid for.
  void hasUpgrade();
  bool canShowFundsEnough = false;
  uint32_t fundsEnoughUpgradeID = 0;  // its position in UPGRADE_TYPE
  bool showing_cup_required_item = false;

  uint32_t highestTierTankOwned() const;
  void rookie_tank_model_id(uint32_t id) { rookieTank_ = id; }
  uint32_t rookie_tank_model_id();

  // Golden and silver tanks last for a season.
  bool hasTankGoldDurability = false;
  bool hasTankSilverDurability = false;
  void tankGoldDurability(int64_t seconds);
  double tankGoldDurability() const;  // the share of a season that it has left
  void tankSilverDurability(int64_t seconds);
  double tankSilverDurability() const;

  uint32_t lastTank = 0;  // the one on show
  double getPatternDurability(uint32_t id) const { return paintDurability(Paint::Pattern, id); }
  double getDecalDurability(uint32_t id) const { return paintDurability(Paint::Decal, id); }
  bool canRenewCurrentPattern() const { return canRenew(Paint::Pattern); }
  bool canRenewCurrentDecal() const { return canRenew(Paint::Decal); }

  // Countdowns, which run faster in VIP time.
  void updateTankInfo(const XMO_Simply_Tank_Info& info);
  void updateVipInfo();  // asks once the VIP time is over
  void updateVipRateByVipLeftTime(uint32_t secondsLeft);
  void updateRemantSeconds();
  void updateGoldAndSilverTime();

  Signal<Paint, uint32_t> signalPaint{"OwnedTanks.paint"};  // the tank in use wears it now
  Signal<uint32_t> signalReward{"OwnedTanks.reward"};       // of REWARD_TYPE: one more tank, pattern or decal
  Signal<uint32_t, const UpgradePercentInfo&> signalUpgrade{"OwnedTanks.upgrade"};  // model: once a second

 private:
  void expirePaint(Paint kind, uint32_t tank, uint32_t paint);
  double paintDurability(Paint kind, uint32_t id) const;
  bool canRenew(Paint kind) const;

  int64_t goldEnd_ = NEVER;
  int64_t silverEnd_ = NEVER;
  uint32_t rookieTank_ = NOT_SET;
  Handle purse_;
};

}  // namespace karvo
