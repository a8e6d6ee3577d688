#pragma once

#include <functional>

#include "base/Application.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// What a battle brought.
class BattleResults {
 public:
  static BattleResults& instance() { return Application::current()->ensure<BattleResults>(); }

  Shared<XMO_GameResult_200> gameResultInfo;
  bool gameResultShowed = true;
  bool needHandleGameResult = false;       // the lobby did not wait: apply the result when it comes
  bool needHandleGameResultChest = false;  // the results screen still has rewards to apply
  bool ResultFirstWin = true;
  bool ResultFirstGetBox = true;

  void gameResult(const Shared<XMO_GameResult_200>& result);
  void handleGameResult(const XMO_GameResult_200& result, bool playSound = false);
  // The callback runs after the last reward.
  void handleGameResultChest(const XMO_GameResult_200& result, bool needShow, std::function<void()> callback = {});
  void handleGameResulRankAndExp(const XMO_GameResult_200& result);

 private:
  SharedList<XMO_GameResult_200> otherResults_;
};

}  // namespace karvo
