#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// The daily challenges.
class Missions {
 public:
  static Missions& instance() { return Application::current()->ensure<Missions>(); }

  Shared<XMO_DayChallenge_200> day_mission;
  int64_t missionTommorrowTimeTimeStamp = NEVER;
  int64_t missionTommorrowTime() const;  // until the next daily missions; NEVER before the first
  void setDayChalleng(const Shared<XMO_DayChallenge_200>& list);
  // The host has no new list yet, and tells when it will.
  void setDayChallengTime(const XMO_Day_Challenge_Get_Failed& reply);
  void updateDayChallenge();

  struct SeenMission {
    uint32_t mission;
    uint32_t progress;
  };
  std::vector<SeenMission> readTask;  // as the player last saw them
  std::vector<uint32_t> haveReadTask;
  uint32_t noReadTask = 0;
  bool needShowTask = false;
  bool needShowTaskInBattle = false;
  std::function<void()> getDayChallengeCallBack;  // takes the next answer in place of the usual handling

  Signal<> signalMissions{"Missions.list"};

 private:
  void takeTime(uint32_t milliseconds);  // until the next list; 0 is not known
};

}  // namespace karvo
