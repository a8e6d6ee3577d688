#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Value.h"
#include "lobby/garage/Remnants.h"
#include "lobby/services/analytics/Implementor.h"
#include "lobby/services/analytics/Marks.h"
#include "net/packet/Forward.h"
#include "net/packet/Record.h"

namespace karvo {
class Connection;
class DataTable;
}  // namespace karvo

namespace karvo::analytics {

// A tank's components, from type 1 on.
inline const std::array<std::string, 5> componentNames{"Tracks", "Engine", "Turret", "Barrel", "Armor"};
// Of a tank, a pattern or a decal, as its table has it; "" where there is none.
std::string modelName(const DataTable& table, uint32_t model);

// Makes events of what the lobby's server says, and hands them to the services of this edition. It keeps what they need
// to know of the player. While no service is there it only keeps the player's count of battles.
class Relay {
 public:
  static Relay& instance() { return Application::current()->ensure<Relay>(); }
  Relay();  // with the services of the edition
  explicit Relay(std::vector<std::unique_ptr<Implementor>> implementors);

  void initiate(Connection& lobby);
  void terminate();
  const std::vector<std::unique_ptr<Implementor>>& implementors() const { return implementors_; }

  // Dropped while no connection is listened to.
  void log(const std::string& event, const Value& parameters = {}) const;
  void onPlayerRevive(uint32_t diamonds);

  uint32_t currentRankLevel = 0;
  uint32_t currentTankModel = 0;
  std::string currentTankName;  // as the table of models names it

 private:
  struct SalesDiscountInfo {
    uint32_t discount;  // per cent of the price that are left
    bool isPersonal;
    uint32_t price_gems;  // before it
  };
  struct ReviveInfo {
    uint32_t currentRank;
    double secGameplayTime;
    uint32_t gemsSpend;
  };
  struct PaintKind;

  void onAnalticsMessageArrival(Connection& lobby, const MessagePtr& message);
  template <class... Messages>
  void dispatch(const XMO_Interface& message);
  bool isHeard() const;                                         // by any service
  void raise(AnalticsEvent::Type type, Value data = {}) const;  // for the last service alone

  // The garage and the shop.
  void take(const XMO_Attribute_Info_200& player);
  void take(const XMO_Pattern_List& list);
  void take(const XMO_Decal_List& list);
  void take(const XMO_Tank_SetDefault_Succeed& tank);
  void take(const XMO_Upgrade_Price& prices);
  void take(const XMO_Tank_Buy_Succeed& tank);
  void take(const XMO_Upgrade_Buy_Succeed& upgrade);
  void take(const XMO_Pattern_Buy_Succeed& pattern);
  void take(const XMO_Energy_Buy_Succeed& energy);
  void take(const XMO_Decal_Buy_Succeed& decal);
  void take(const XMO_Sales_Dedicated& sale);
  void take(const XMO_Sales_Promotion& sale);
  void useTank(uint32_t model);
  void keepPaint(uint32_t tank, Paint kind, uint32_t model, double seconds);
  void buyPaint(Paint kind, uint32_t model, uint32_t diamonds);
  void finishUpgrade(const XMO_Upgrade_Buy_Succeed& upgrade, const std::string& component) const;
  void logSale(const SalesDiscountInfo& sale, const Value& parameters) const;

  // Battles and progress.
  void take(const XMO_HasOffer_Has_UserExsit_S2c& answer);
  void take(const XMO_Login_Succeed& login);
  void take(const XMO_MonthSignIn_Succeed_200& signIn);
  void take(const XMO_BC_Battlefield_JoinWar_Succeed& join);
  void take(const XMO_GameResult_200& result);
  void take(const XMO_UserInfo_Change& change);
  void take(const XMO_Army_Create_Succeed& clan);
  void take(const XMO_Army_Join_Succeed& clan);
  void take(const XMO_Update_New_Status& status);
  void take(const XMO_IOS_Appraise& reward);
  void take(const XMO_Facebook_Bonus& bonus);
  void handleLevelUp(const XMO_MonthSignIn_Succeed_200& signIn);
  void logBattle(const XMO_GameResult_200& result, const std::string& map) const;
  void logLevels(const XMO_GameResult_200& result) const;
  void logRevives();
  void logSpoils(const XMO_GameResult_200& result) const;

  std::vector<std::unique_ptr<Implementor>> implementors_;
  Handle listener_;
  std::map<std::array<uint32_t, 3>, SalesDiscountInfo> sales_;  // by type, sub-type and model
  std::map<std::array<uint32_t, 3>, Countdown> paints_;         // by tank, Paint and model
  std::map<std::array<uint32_t, 2>, Countdown> upgrades_;       // by component and level
  std::vector<ReviveInfo> revives_;                             // since the last battle's result
};

}  // namespace karvo::analytics
