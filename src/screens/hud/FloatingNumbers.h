#pragma once

#include <deque>

#include "lobby/battles/BattleRecords.h"

namespace karvo {

class UITextFade;
class UIView;

// What the player has just earned, in large figures beside the tank, one after the other.
class FloatingNumbers {
 public:
  explicit FloatingNumbers(const UIView& hud);
  void setScoreImageNumber(ScoreImageInfo info) { queue_.push_back(std::move(info)); }
  void updateScoreImageNumber(double seconds);
  // Hidden ones show no new number either.
  void show(bool isShown);
  void hide();

 private:
  void showScoreImageNumber(const ScoreImageInfo& info);

  UITextFade &icon_, &number_, &text_;
  std::deque<ScoreImageInfo> queue_;
  double step_;
};

}  // namespace karvo
