#pragma once

#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// Notices and presents from the server, which the lobby takes one at a time from the queues of RunState.
struct ServerNotices {
  static void updateServerNotice();
  static void updateServerBonus();
  static void getServerBonus(const XMO_Server_Bonus_200& bonus);

 private:
  static void givePublisherReward(const Shared<XMO_Server_Notice>& notice, bool isOurs);
};

}  // namespace karvo
