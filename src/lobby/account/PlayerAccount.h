#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class RequestTable;

// Who plays: the record that the server keeps of the player, with the balances, the name, the flags and the VIP time.
// A new record, or a change of one value, completes what follows from it, and then tells the screens.
class PlayerAccount {
 public:
  // Made on first use, and anew at every start from the root state.
  static PlayerAccount& instance() { return Application::current()->ensure<PlayerAccount>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in AccountRequests.cpp

  // The player's record, or null before the server sent it.
  XMO_Attribute_Info_200* xAttributeInfo() const { return xAttributeInfo_.get(); }
  void xAttributeInfo(Shared<XMO_Attribute_Info_200> record);
  static XMO_Attribute_Info_200* player() { return instance().xAttributeInfo(); }
  const Shared<XMO_Income_And_Expenses>& xIncomeAndExpensesInfo() const { return income_; }
  void xIncomeAndExpensesInfo(Shared<XMO_Income_And_Expenses> record);
  void syncAttributeInfo(uint32_t battlesPlayed);

  // Balances. NOT_SET stands for "no value": then the display is drawn again. An update older than the
  // last one of its kind, by the server's serial number, is dropped.
  void setDiamond(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void setFund(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void setScore(uint32_t exploit = NOT_SET, uint32_t rankLevel = NOT_SET, uint32_t serial = NOT_SET);
  void setExp(uint32_t killed = NOT_SET, uint32_t level = NOT_SET, uint32_t serial = NOT_SET);
  void setPlan(uint32_t techType, uint32_t number = NOT_SET, uint32_t serial = NOT_SET);
  uint32_t getPlan(uint32_t techType) const;
  static uint32_t getPlanNum(uint32_t /*techType*/) { return 0; }  // a total that nobody keeps: see getPlan
  void setLegionArenaCup(uint32_t cups = NOT_SET);
  // By REWARD_TYPE: diamonds, fund and plans; others do nothing.
  void setRoleNumberByRewardType(uint32_t type, uint32_t id, uint32_t value, uint32_t serial);

  // Both, as every purchase brings them.
  template <class Purchase>
  void takeBalances(const Purchase& purchase) {
    setDiamond(purchase.money_current, purchase.role_message_id);
    setFund(purchase.fund_current, purchase.role_message_id);
  }
  void takeRookieFund(const XMO_Get_Rookie_Money_Succeed& money);
  void takeRookieDiamonds(const XMO_Get_Rookie_Money_Succeed& money);

  static const std::string& currentNickName();
  void setUserInfo(const XMO_UserInfo_Change& info);
  void takeUserInfo(const XMO_UserInfo_Change& change);  // which the player asked for
  void setNickName(const std::string& name = {}, bool show = true);
  void setNationality(const std::string& country = {}, bool show = true);
  // Where a player's picture comes from: a friend's own, else the flag.
  struct HeadImage {
    std::string key, url, rurl;
  };
  HeadImage headImageData(std::string country, uint32_t roleId = 0, bool isNpc = false) const;
  void setNewAttributeInfo();  // draws the top bar again

  // VIP time.
  void vipLeftTime(int64_t seconds);
  int64_t vipLeftTime() const;  // milliseconds; 0 before it is known
  void setVipInfo(uint32_t secondsLeft);

  // Bits of op::RoleFlags. The server keeps them whole.
  bool roleFlag(uint32_t bit) const;
  void setRoleFlag(uint32_t bit, bool value = true, bool submit = true);
  void setFirstArmyFlagsTrue();
  void setFirstCustomFlagsTrue();
  void setFreeEnergyCommingFlagsTrue();
  void setFreeEnergyCommingFlagsFalse();
  void setFreeEnergyGoneFlagsTrue();
  void setShowUnlockShowAchievement();
  void setFreeChangeNickName();
  void setTechGameStepFlagsTrue();
  void setTechBattleTipsFlagsTrue();
  void setDMBattleTipsFlagsTrue();

  // What the level or the rank has opened.
  bool isScopeUnlock() const;
  bool isN2oUnlock() const;
  bool hasUnlockedAchievement() const;
  bool hasUnlockedTech() const;

  // For the screens: a value may be drawn again though it is the same.
  Signal<uint32_t> signalDiamond{"PlayerAccount.diamond"};
  Signal<uint32_t> signalFund{"PlayerAccount.fund"};
  Signal<> signalPurse{"PlayerAccount.purse"};  // the fund, before and also where no screen shows it
  Signal<> signalScore{"PlayerAccount.score"};  // exploit and rank
  Signal<> signalExp{"PlayerAccount.exp"};      // experience and level
  Signal<> signalPlans{"PlayerAccount.plans"};
  Signal<> signalName{"PlayerAccount.name"};
  Signal<> signalNationality{"PlayerAccount.nationality"};
  Signal<> signalVip{"PlayerAccount.vip"};        // began or ended
  Signal<> signalNamed{"PlayerAccount.named"};    // the player has chosen a name
  Signal<> signalRedraw{"PlayerAccount.redraw"};  // all of it is drawn again
  // Another level or rank: what they lock must be looked at again.
  Signal<> signalLevel{"PlayerAccount.level"};

 private:
  friend class Energy;
  // The last serial number applied to each balance of one player record.
  struct Serials {
    uint32_t diamond = 0;
    uint32_t fund = 0;
    uint32_t energy = 0;
    uint32_t score = 0;
    uint32_t exp = 0;
    std::map<uint32_t, uint32_t> plans;  // by technology; those not sold here are not guarded
  };
  bool isStale(uint32_t Serials::*slot, uint32_t serial);

  Shared<XMO_Attribute_Info_200> xAttributeInfo_;
  Shared<XMO_Income_And_Expenses> income_;
  Serials serials_;
  int64_t vipEnd_ = NEVER;
};

}  // namespace karvo
