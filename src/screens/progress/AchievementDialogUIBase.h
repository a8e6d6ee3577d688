#pragma once

#include <memory>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class AchievementInfo;
class Tween;

// An achievement has just reached a level. However the player closes this, the reward is fetched.
class AchievementDialogUIBase : public LobbyPopUp {
 public:
  explicit AchievementDialogUIBase(std::shared_ptr<AchievementInfo> achievement);
  void dispose() override;
  const Handlers& handlers() const override;

  void onBottomButtonClicked() { closeUI(); }
  void closeUI() override;

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void write();
  void newStarAnimation();

  std::shared_ptr<AchievementInfo> achievementInfo_;
  std::shared_ptr<Tween> blinking_;
  int blinks_ = 0;  // begun
};

}  // namespace karvo
