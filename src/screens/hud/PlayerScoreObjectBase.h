#pragma once

#include <optional>

#include "lobby/battles/BattleRecords.h"
#include "ui/UISprite.h"

namespace karvo {

class Player;

// A player's row on the board.
class PlayerScoreObjectBase : public UISprite {
 public:
  PlayerScoreObjectBase(Player& player, int battleType, Atlases pictures);
  void startLoading() override;

  Player& player() const { return player_; }
  void setText();  // what has changed since
  // Without a place the row hides.
  void setRank(int rank, std::optional<double> y);
  void handleRevenge(int playerId);

 private:
  void write(const char* view, int32_t& drawn, int32_t value, bool isNew = false);
  void showFound(int32_t& drawn, int32_t value, bool isCarried, const char* style);
  void showPicture();

  Player& player_;
  const int battleType_;
  const char* color_;
  int rank_ = 0;
  struct {
    int32_t killedCnt = 0, deadCnt = 0, score = 0, pickedDiamond = 0, pickedFund = 0;
  } drawn_;
};

}  // namespace karvo
