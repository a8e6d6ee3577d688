/*
 * Keeps the daily challenge list, works out when the next one is due and decides whether the
 * player is told of it. updateDayChallenge asks for a list once the time has run out; the answer
 * comes back through setDayChalleng, or through setDayChallengTime if there is no new list yet.
 * Both restart the countdown in takeTime, clear the pending request and hand over to a waiting
 * callback if there is one.
 */
#include "lobby/progress/Missions.h"

#include <algorithm>

#include "lobby/Lists.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/Request.h"
#include "lobby/requests/RewardOps.h"
#include "net/SessionManager.h"
#include "net/packet/Lists.h"
#include "system/Clock.h"

namespace karvo {

// tommorrowTime is a span counted from the time stamp, not a clock time: 60'000 taken at 5'000
// leaves 40'000 at 25'000. The result turns negative once the span has passed.
int64_t Missions::missionTommorrowTime() const {
  if (!day_mission || missionTommorrowTimeTimeStamp == NEVER) return NEVER;
  return int64_t{day_mission->tommorrowTime} - (frameTime() - missionTommorrowTimeTimeStamp);
}

// Whoever cannot tell yet when the next list comes is asked again soon.
void Missions::takeTime(uint32_t milliseconds) {
  // Needs day_mission to be set, which both callers ensure. A 0 before any known time leaves the
  // stamp at NEVER; a later 0 counts as one minute.
  constexpr uint32_t soon = 60'000;
  if (milliseconds == 0 && missionTommorrowTimeTimeStamp == NEVER) return;
  day_mission->tommorrowTime = milliseconds ? milliseconds : soon;
  missionTommorrowTimeTimeStamp = frameTime();
}

void Missions::updateDayChallenge() {
  if (day_mission && missionTommorrowTime() <= 0 && SessionManager::isLobbyOnline())
    op::DayChallenge::getDayChallenge();
}

void Missions::setDayChalleng(const Shared<XMO_DayChallenge_200>& list) {
  auto& missions = list->day_signs;
  // Sorts inside the shared packet, so whoever else holds the list sees the new order too.
  std::stable_sort(missions.begin(), missions.end(),
                   [](const auto& a, const auto& b) { return a.challenge_serial < b.challenge_serial; });
  day_mission = list;
  takeTime(list->tommorrowTime);

  std::vector<SeenMission> seen;
  std::vector<uint32_t> read;
  bool isComplete = false;
  for (const auto& mission : missions) {
    auto old = std::find_if(readTask.begin(), readTask.end(),
                            [&](const auto& task) { return task.mission == mission.mission_id; });
    // A mission met for the first time starts with its present progress, so it does not set
    // needShowTask. A known one keeps the old value: seen at 2 and now at 3, it raises the flag
    // and stays at 2.
    if (old == readTask.end()) {
      seen.push_back({mission.mission_id, mission.progress_value});
    } else {
      if (old->progress < mission.progress_value) needShowTask = true;
      seen.push_back(*old);
    }
    if (std::find(haveReadTask.begin(), haveReadTask.end(), mission.mission_id) != haveReadTask.end()) {
      read.push_back(mission.mission_id);
    }
    isComplete |= mission.progress_value >= mission.trigger_limit;
  }
  // Both lists are rebuilt from the new missions, which drops entries for missions that are gone.
  readTask = std::move(seen);
  haveReadTask = std::move(read);
  op::DayChallenge::clearSendGetDayChallenge();

  // The member is emptied before the call, so the callback can register a new one. This path skips
  // the signal, noReadTask and the dialog.
  if (auto callback = std::exchange(getDayChallengeCallBack, nullptr)) {
    callback();
    return;
  }
  signalMissions.execute();
  noReadTask = static_cast<uint32_t>(missions.size());
  auto* queue = NotificationManager::instance();
  // The tutorial shows them in its own time.
  if (!GameStepManager::isOutOfGamestep()) return;
  // One waiting task dialog is enough, as it is not bound to a particular list.
  if (!list->need_show || !queue || queue->hasNotificationByType(Notification::SHOW_TASK)) return;
  queue->pushNotification({Notification::SHOW_TASK,
                           isComplete ? Notification::PRIORITY_HIGH : Notification::PRIORITY_LOW,
                           [] { Presenter::instance().open(Screen::TaskDialog); }});
}

void Missions::setDayChallengTime(const XMO_Day_Challenge_Get_Failed& reply) {
  op::DayChallenge::clearSendGetDayChallenge();
  if (day_mission) takeTime(reply.tommorrowTime);
  // Whoever waits sees the list that is there.
  if (const auto callback = std::exchange(getDayChallengeCallBack, nullptr)) callback();
}

}  // namespace karvo
