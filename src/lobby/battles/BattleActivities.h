#pragma once

#include <cstdint>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class BattleActivityInfo;

// Battles that take place at certain times.
class BattleActivities {
 public:
  static BattleActivities& instance() { return Application::current()->ensure<BattleActivities>(); }

  Shared<XMO_Battle_Activity_Data> battleActivityData;
  bool needShowBattleActivityFightInfo = false;

  const SharedList<BattleActivityInfo>& battleActivitys() const { return battleActivitys_; }
  void battleActivitys(SharedList<BattleActivityInfo> list);
  // The three nearest occurrences.
  SharedList<BattleActivityInfo> getBattleActivity();
  Shared<BattleActivityInfo> getBattleActivityInfo(uint32_t id) const;
  void setBattleActivityData(const Shared<XMO_Battle_Activity_Data>& data);
  void setBattleActivityTicket(const Shared<XMO_Battle_Activity_Ticket>& ticket);
  void updateBattleActivitys();
  // Works the list out anew, with the tickets that are left.
  void renewBattleActivitys();

  Signal<> signalActivities{"BattleActivities.list"};

 private:
  SharedList<BattleActivityInfo> battleActivitys_;
  Shared<XMO_Battle_Activity_Ticket> battleActivityTicket_;
  int lastDay_ = -1;  // the weekday of the last activity list
};

}  // namespace karvo
