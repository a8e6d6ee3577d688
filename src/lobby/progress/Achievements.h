#pragma once

#include <cstdint>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class AchievementInfo;

class Achievements {
 public:
  static Achievements& instance() { return Application::current()->ensure<Achievements>(); }
  Achievements();  // the tables must be bound

  uint32_t achievementPoint = 0;
  uint32_t achievementTotalPoint = 0;                 // of all achievements together
  SharedList<AchievementInfo> achievementViewInfos;   // one a kind, as the screen lists them
  SharedList<AchievementInfo> achievementShowVector;  // finished, to be announced

  void setAchievement(const XMO_Achievement_Data& data);
  void updateAchievementViewInfo();
  Shared<AchievementInfo> getAchievementViewInfo(uint32_t kind) const;
  void getAchievementRewardSucceed(const XMO_Achievement_Get_Reward_Succeed_200& reply);
  void setAchievementFinish(const XMO_Achievement_Finish& push);
  void setAchievementLoginFinish();
  void showAchievementFinish(const Shared<AchievementInfo>& info);
  bool showUnlockAchievement();
  // Ranks count as achievements of the device's game service.
  static void updateAchievements(uint32_t oldRank, uint32_t newRank);

  // The open list's entry at that place changed.
  Signal<const Shared<AchievementInfo>&, size_t> signalEntry{"Achievements.entry"};

 private:
  SharedList<AchievementInfo> achievementInfos_;
  Handle signedIn_;
};

}  // namespace karvo
