#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "net/packet/Forward.h"

namespace karvo {

class RequestTable;

// Gives the player what was earned: into the balances, the garage, and before the eyes.
class Rewards {
 public:
  static Rewards& instance() { return Application::current()->ensure<Rewards>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in ProgressRequests.cpp

  void setBouns(uint32_t type, uint32_t newTotal, int32_t number, uint32_t id, uint32_t serial, bool highlight = true,
                std::function<void()> callback = {});
  void setBouns(const XMO_Resources_Change& change, uint32_t serial, bool highlight = true,
                std::function<void()> callback = {});
  void takeMission(const XMO_DayChallenge_Get_Succeed_200& mission);
  void setRankExpLevelUp(const std::vector<XMO_Level_Up_Bonus_200>& steps, uint32_t serial);
  static std::string getImageNumberTypeForRewardType(uint32_t type, uint32_t id = NOT_SET);
  // As messages show it: a number and its sign, or a name. "" for what has none.
  static std::string describe(const XMO_Resources_Change& gain);

 private:
  void onBounsAttributeSucceed();

  uint32_t bounsType_ = 0;  // of the reward whose player record is awaited
};

}  // namespace karvo
