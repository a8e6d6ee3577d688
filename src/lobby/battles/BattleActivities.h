#pragma once

#include <cstdint>
#include <optional>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class BattleActivityInfo;

// Battles that take place at certain times.
class BattleActivities {
 public:
  static BattleActivities& instance() { return Application::current()->ensure<BattleActivities>(); }
  BattleActivities();

  Shared<XMO_Battle_Activity_Data> battleActivityData;
  bool needShowBattleActivityFightInfo = false;

  const SharedList<BattleActivityInfo>& battleActivitys() const { return battleActivitys_; }
  void battleActivitys(SharedList<BattleActivityInfo> list);
  // The three nearest occurrences, with the tickets that are left for them.
  SharedList<BattleActivityInfo> getBattleActivity();
  Shared<BattleActivityInfo> getBattleActivityInfo(uint32_t id) const;
  // Of a battle; those of an activity have their own.
  static uint32_t energyCost(uint32_t battleType, uint32_t activityId);
  void setBattleActivityData(const Shared<XMO_Battle_Activity_Data>& data);
  void setBattleActivityTicket(const Shared<XMO_Battle_Activity_Ticket>& ticket);
  void updateBattleActivitys();
  void renewBattleActivitys();  // works the list out anew

  Signal<> signalActivities{"BattleActivities.list"};

 private:
  // As the server last said; nothing for an occurrence that it did not name.
  std::optional<uint32_t> toldTickets(uint32_t activityId, int64_t end) const;

  SharedList<BattleActivityInfo> battleActivitys_;
  Shared<XMO_Battle_Activity_Ticket> battleActivityTicket_;
  Handle membership_;
  int lastDay_ = -1;  // the weekday of the last activity list
};

}  // namespace karvo
