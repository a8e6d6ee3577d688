#pragma once

#include <functional>

#include "lobby/battles/BattleRecords.h"
#include "ui/UISprite.h"

namespace karvo {

class HUDBase;
class UIImage;

// A banner that opens out of the middle, below the battle's top bar: who fights whom, a tip, or a mission of the first
// battle, which stays until its owner removes it.
class BattleTipsUIBase : public UISprite {
 public:
  static constexpr uint32_t FIGHT_INFO_MODE = 0;
  static constexpr uint32_t TEXT_MODE = 1;
  static constexpr uint32_t MISSION_MODE = 2;

  // The callback runs once, when the banner has gone.
  BattleTipsUIBase(HUDBase& hud, uint32_t mode, BattleTipsInfo tips, std::function<void()> callback = {});
  void startLoading() override;
  void update(double seconds) override;

  void setMissionProgress(uint32_t value);
  void setRemove();
  const BattleTipsInfo& tipsInfo() const { return tipsInfo_; }

 private:
  double setFightInfo();  // each gives the width of its text
  double setText();
  void write(StyledText text) const;
  void open(double textWidth);
  void close();
  void slide(double offset, std::function<void()> then);
  void showMessage(bool isShown);
  UIImage& half(const char* side) const;

  HUDBase& hud_;
  const uint32_t mode_;
  BattleTipsInfo tipsInfo_;
  std::function<void()> callback_;
  double showTime_ = -1;  // seconds until it closes; below 0 it does not count
  bool isRemove_ = false;
};

}  // namespace karvo
