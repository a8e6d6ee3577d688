#pragma once

#include <memory>
#include <string>

#include "ui/UISprite.h"
#include "world/battle/BattleHud.h"

namespace karvo {

class GameplayWorld;
class UIKeyBoardEvent;
class UIText;

// The battle in figures: hit points, reload, time and score, a cross where the gun points, the seconds to the next life
// and, at the end, who was how good.
class PlainHud : public UISprite, public BattleHud {
 public:
  explicit PlainHud(GameplayWorld& world);

  void startLoading() override;
  void update(double seconds) override;

  std::shared_ptr<UIView> view() override { return shared_from_this(); }
  void worldDisposed() override { world_ = nullptr; }
  void showHealth(double share) override;
  void playCoolDown(double owedSeconds, double fullSeconds, int ammo) override;
  void showFullCooldown() override { reload_ = 0; }
  void setFrontSight(int x, int y, double errorDegree, double hitAddition, double hitSide, bool needUpdate) override;
  void resetFrontSight(double errorDegree) override;
  void disvisibleFrontSight() override;
  void addExploit(int32_t delta) override { score_ += delta; }
  void showTipsText(const StyledText& text) override;
  void prepareDeadScoreDialog(std::function<void()> payToReborn, double rebirthSeconds, bool canPay) override;
  void dismissScoreDialog() override;
  void setGameOver() override;

 private:
  UIText& text(const char* name) const;
  void write(const char* name, const std::string& words);
  void onBack(UIKeyBoardEvent& event);
  std::string ranking() const;

  GameplayWorld* world_;
  double reload_ = 0;   // seconds until the gun is full
  double rebirth_ = 0;  // … and until the tank is back
  double tip_ = 0;      // … and until the tip goes
  int32_t score_ = 0;
  bool hasSight_ = true;
};

}  // namespace karvo
