#pragma once

#include "base/Handle.h"
#include "world/battle/display/HudSprite.h"

namespace karvo {

class Player;
class UIImage;
class UIImageText;

// What floats over another player's tank: flag, name, legion and health, the damage that the local player does, and
// marks for whom to avenge or hunt.
class PlayerIconDisplayObject : public HudSprite {
 public:
  explicit PlayerIconDisplayObject(Player& player);
  void dispose() override;

  // Its centre, in pixels of the window.
  void showIcon(double x, double y, double scale);
  void setLayer(uint32_t place);
  void setHealth(double share);
  void setTargetHealth(double share);  // what a repair will reach
  void showTargetHealth(bool isShown);
  uint32_t lastHealth = 0;
  void onHealthChanged(uint32_t health, double damage, bool isCritical);
  void setDissolve();
  void cancelDissolve();
  void setHunterMarkVisible(bool isVisible);
  void setRobotManaged();
  void handleRevenge(int playerId);
  void updateAIStateInfo(const std::string& text);

 protected:
  void build() override;

 private:
  void writeName();
  void showMarks();
  void showBars();
  void loadPicture();

  Player& player_;
  // Once it is built.
  UIImage* health_ = nullptr;
  UIImage* target_ = nullptr;
  UIImage* hunterMark_ = nullptr;
  UIImage* revenge_ = nullptr;
  UIImage* offline_ = nullptr;
  UIImageText* name_ = nullptr;
  UIImageText* legion_ = nullptr;

  double healthShare_ = 1, targetShare_ = 0;
  double lastX_ = 0, lastY_ = 0;
  bool hasTarget_ = false, isHunted_ = false, isRevenge_ = false, isManaged_ = false;
  std::string mind_;
  Handle onRevenge_;
};

}  // namespace karvo
