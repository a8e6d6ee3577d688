#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/resource/LT.h"

namespace karvo {

class Player;
class UIView;
struct MissionInfo;

// What lies over the picture of a battle, as the simulation tells it what to show. This one shows nothing. It is made
// with its battle world, outlives it by a moment, and must not touch it after worldDisposed().
class BattleHud {
 public:
  virtual ~BattleHud() = default;

  // The view that the battle state puts on the window. The controls, head icons and edge icons hang in it.
  virtual std::shared_ptr<UIView> view() { return nullptr; }
  virtual void worldDisposed() {}

  // The local player's gun.
  uint32_t curTankAmmo = 0;                                     // the shells that are shown as ready
  virtual void setTankAmmoNumber(uint32_t /*magazineSize*/) {}  // once, and all of them are ready
  virtual void setCurrentAmmoCount(uint32_t /*count*/) {}
  virtual void playReload() {}
  virtual void playCoolDown(double /*owedSeconds*/, double /*fullSeconds*/, int /*magazineSize*/) {}
  // The gauge while shells are loaded: a bar on top from 0 to 1, and the masks of two arcs. All 1: the gun is full.
  virtual void setCooling(double /*top*/, double /*left*/, double /*right*/) {}
  virtual void showEmptyCooldown() {}
  virtual void showFullCooldown() {}

  // Its sight, in pixels of the window.
  virtual void setFrontSight(int /*x*/, int /*y*/, double /*errorDegree*/, double /*hitAddition*/, double /*hitSide*/,
                             bool /*needUpdate*/) {}
  virtual void resetFrontSight(double /*errorDegree*/) {}  // it points at nobody
  virtual void disvisibleFrontSight() {}                   // until a score dialog is dismissed
  virtual void setScope(bool /*isOn*/) {}

  // Its health, effects and skills. Shares go from 0 to 1.
  virtual void showHealth(double /*share*/) {}
  virtual void showRepair(bool /*isShown*/) {}
  virtual void setRepairTarget(double /*share*/) {}  // what the running repair will reach
  virtual void addbuff(int /*effect*/, double /*leftSeconds*/, double /*totalSeconds*/, double /*value*/) {}
  virtual void removebuff(int /*effect*/) {}
  virtual void setSkillBuff(uint32_t /*techType*/) {}
  virtual void fisrtTimeUpdate() {}  // the battle's first tick: sets up the skill buttons
  virtual void castSkillFailed(uint32_t /*skillNumber*/) {}
  virtual void setMinimapAnimation() {}  // the player's radar is jammed

  // What it has earned.
  int32_t roleDiamond = 0;  // the diamonds that the player owns; a paid rebirth lowers them
  virtual void addExploit(int32_t /*delta*/) {}
  virtual void addFund(int32_t /*delta*/) {}
  virtual void addDiamond(int32_t /*delta*/) {}
  virtual void updateFindAndKeepText(int32_t /*delta*/) {}  // carried, where a battle is about that
  virtual void setScoreImageNumber(int32_t /*value*/, const char* /*numberStyle*/) {}
  virtual void showTipsText(const StyledText& /*text*/) {}

  // The board. It is made hidden before the battle starts; rows come and go with the players.
  virtual void createScoreDialog(int /*battleType*/) {}
  virtual void addToScoreUI(Player& /*player*/) {}
  virtual void removeFromScoreUI(Player& /*player*/) {}
  virtual void prepareDeadScoreDialog(std::function<void()> /*payToReborn*/, double /*rebirthSeconds*/,
                                      bool /*canPay*/) {}
  virtual void dismissScoreDialog() {}
  virtual void setGameOver() {}

  // What the first steps ask for.
  virtual void showSpecial(bool /*isOn*/) {}  // tip texts
  virtual void hideOutButtonVisible() {}
  virtual void setGameStepView() {}  // without top and signal bars
  virtual void updateCoolingText(double /*seconds*/) {}
  virtual void showDistance(bool /*isShown*/) {}
  virtual void setDistance(uint32_t /*metres*/) {}
  // A banner with a text of the string table, in the place of the one before; `then` runs once it has gone.
  virtual void showTip(const char* /*key*/, std::function<void()> /*then*/) {}
  // The same with a mission's progress, until it is removed; a null key stands for the mission's own text.
  virtual void showMissionTip(std::shared_ptr<MissionInfo> /*mission*/, const char* /*key*/) {}
  virtual void removeTip() {}
  virtual void setMissionProgress(uint32_t /*value*/) {}
  virtual void showMissions(const std::vector<std::shared_ptr<MissionInfo>>& /*missions*/) {}
};

}  // namespace karvo
