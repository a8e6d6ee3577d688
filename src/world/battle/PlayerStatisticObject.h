#pragma once

#include <cstdint>

namespace karvo {

class Player;
struct XMO_BC_DynamicPlayerInfo;

// What a player has reached in this battle. Changes reach the sides' totals, the HUD and the board.
class PlayerStatisticObject {
 public:
  explicit PlayerStatisticObject(Player& player) : player_(player) {}

  void init(const XMO_BC_DynamicPlayerInfo& info);
  int32_t killedCnt() const { return killedCnt_; }
  int32_t deadCnt() const { return deadCnt_; }
  int32_t score() const { return score_; }
  int32_t picked_diamond() const { return pickedDiamond_; }
  int32_t picked_fund() const { return pickedFund_; }
  int32_t pickedScore() const { return pickedScore_; }

  void addKill();
  void addDeath();
  void addScore(int32_t delta);
  void addPicked(uint32_t rewardType, int32_t delta);  // of REWARD_TYPE; others are reported and ignored

 private:
  Player& player_;
  int32_t killedCnt_ = 0;
  int32_t deadCnt_ = 0;
  int32_t score_ = 0;
  int32_t pickedDiamond_ = 0;
  int32_t pickedFund_ = 0;
  int32_t pickedScore_ = 0;
};

}  // namespace karvo
