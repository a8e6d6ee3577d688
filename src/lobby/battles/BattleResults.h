#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Application.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// How a battle ended for the player.
namespace GAME_RESULT {
inline constexpr uint32_t LOST = 0;
inline constexpr uint32_t WIN = 1;
inline constexpr uint32_t DRAW = 2;
}  // namespace GAME_RESULT

// A part of what the battle paid.
struct BattleReward {
  const char* title;   // the key of its text
  std::string detail;  // what stands behind the title, ready to show
  uint32_t amount;
  bool isDiamonds = false;
};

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
  // Battles go on after a broken line or a new start of the game, and pay later: one at a time, in the lobby.
  void updateOtherResults();

  // Of the player's team, and of the player: GAME_RESULT.
  static uint32_t getLegionVsLegionWinner(const XMO_GameResult_200& result);
  static uint32_t outcome(const XMO_GameResult_200& result);
  // Hits of a hundred shots. One shot may hit twice.
  static uint32_t hitPercentage(const XMO_GameResult_200& result);
  // In the order in which they are shown; their sum is the battle's income.
  static std::vector<BattleReward> rewards(const XMO_GameResult_200& result);

 private:
  void settle(const XMO_GameResult_200& result, bool playSound);  // all of it, without the results screen

  SharedList<XMO_GameResult_200> otherResults_;
};

}  // namespace karvo
