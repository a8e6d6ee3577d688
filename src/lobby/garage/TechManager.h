#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/requests/GameDataManager.h"

namespace karvo {

// The player's technologies: what they are, what is equipped, and every change of them.
class TechManager {
 public:
  static TechManager& instance() { return Application::current()->ensure<TechManager>(); }
  static TechManager& createInstance() { return Application::current()->create<TechManager>(); }

  using EquippedTech = XMO_Tech_Info_tank_techs_tank_tech_info_techs_tech_info;
  using TankTechs = XMO_Tech_Info_tank_techs_tank_tech_info;

  std::vector<std::shared_ptr<TechInfo>> techInfos;  // one a type that this edition sells
  std::vector<std::string> planTypeVector;           // the number styles of their plans

  static std::string getPlanType(uint32_t type) { return "plan" + std::to_string(type); }
  void requestDynamicTechInfo(std::function<void()> callback = {});
  void creatTankTechInfos(std::shared_ptr<XMO_Tech_Info> info);
  // Marks what that tank has equipped.
  void loadEquippedDataByTank(uint32_t tankModelId);

  TankTechs* tankTechInfo();                                             // of the tank in use, or null
  std::shared_ptr<TechInfo> getThisTechnologyInfo(uint32_t type) const;  // or null
  // By their place in the list.
  const std::vector<std::shared_ptr<TechInfo>>& getTechnologyList();
  // Of the tank in use, by slot.
  std::vector<EquippedTech> getTechnologyEquippedList();

  void upgradeTech(uint32_t type, uint32_t level);
  void deliverTech(uint32_t type, uint32_t level);  // finishes it now
  void obtainTech(uint32_t type, uint32_t level);
  void equipTech(uint32_t type);
  void unloadTech(uint32_t type);
  void changeTech(uint32_t lastType, uint32_t type);

  uint32_t selectedType = 0;                                          // on the open technology screen; 0 for none
  Signal<uint32_t> signalTech{"TechManager.tech"};                    // its record changed
  Signal<uint32_t, uint32_t> signalEquipped{"TechManager.equipped"};  // 0 where nothing was, or is, in the place
  Signal<uint32_t> signalShow{"TechManager.show"};                    // the screen brings it to the centre

  static uint32_t canUseTechBattleFlag();
  // The player has so much of a currency; the type is of REWARD_TYPE.
  bool canBuyTech(uint32_t type, uint32_t id, uint32_t number) const;
  bool canUseTech(uint32_t battlePlayMode) const;
  bool needShowTechBattleTips() const;
  void setTechNotification();

 private:
  using Succeed = void (TechManager::*)(const op::Reply&);
  void request(GameDataManager::Kind kind, Value::List paras, Succeed succeed, bool isPurchase = false);
  void upgradeTechSucceed(const op::Reply& reply);
  void deliverTechSucceed(const op::Reply& reply);
  void obtainTechSucceed(const op::Reply& reply);
  void equipTechSucceed(const op::Reply& reply);
  void unloadTechSucceed(const op::Reply& reply);
  void changeTechSucceed(const op::Reply& reply);
  void onTechUpgradeFailed(const std::string& key);
  void replace(uint32_t type, uint32_t level, uint32_t leftSeconds, bool isOffer);
  void onEquippedChanged(uint32_t from, uint32_t to);

  std::shared_ptr<XMO_Tech_Info> dynamicTechInfo_;
  std::function<void()> callback_;
};

}  // namespace karvo
