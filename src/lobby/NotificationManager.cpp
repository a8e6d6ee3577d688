/*
 * Builds the lobby's notifications and decides when each may be shown. The factory functions bind
 * what to open into a callback, the two insert methods keep the waiting list sorted from the
 * highest priority to the lowest, and update takes at most one entry from the front per call. It
 * holds back while the tutorials run, a highlight is on show or something covers the lobby.
 */
#include "lobby/NotificationManager.h"

#include <algorithm>

#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/TutorialStep.h"

namespace karvo {

Notification Notification::joinedArmy() {
  return {JOIN_LEAVE_ARMY, PRIORITY_HIGH, [] {
            Presenter::instance().open(
                Screen::Legion, {.mode = SCREEN_MODE::LEGION_PERSONAL, .selected = NOT_SET, .isFrontPage = true});
          }};
}

Notification Notification::refreshedArmy(uint32_t subMode) {
  // The tab is captured by value, since the callback runs long after this function has returned.
  return {REFRESH_ARMY, PRIORITY_HIGH, [subMode] { Presenter::instance().open(Screen::Chat, {.subMode = subMode}); }};
}

Notification Notification::chatBlocked() {
  return {CHAT_BLOCKED, PRIORITY_NORMAL, [] { Presenter::instance().createDialog({.content = "CHAT_ABUSE"}); }};
}

Notification Notification::facebookShared(bool succeeded) {
  if (!succeeded) {
    return {FACEBOOK_SHARE_FAILED, PRIORITY_LOW,
            [] { Presenter::instance().createDialog({.content = "FACEBOOK_SHARE_FAILED"}); }};
  }
  return {FACEBOOK_SHARE_SUCCEED, PRIORITY_LOW, [] {
            Presenter::instance().createDialog(
                {.content = "FACEBOOK_SHARE_SUCCEED", .title = "FACEBOOK_SHARE_SUCCEED_TITLE"});
          }};
}

void NotificationManager::pushNotification(Notification notification) {
  // Stops at the first lower priority, so equals stay in order of arrival: with HIGH, NORMAL, LOW
  // waiting, a new NORMAL lands between NORMAL and LOW.
  auto behind = std::find_if(pending_.begin(), pending_.end(),
                             [&](const auto& other) { return other.priority < notification.priority; });
  pending_.insert(behind, std::move(notification));
}

void NotificationManager::unshiftNotification(Notification notification) {
  // Here an equal priority stops the search too, so in the same list a new NORMAL lands right
  // after HIGH.
  auto first = std::find_if(pending_.begin(), pending_.end(),
                            [&](const auto& other) { return other.priority <= notification.priority; });
  pending_.insert(first, std::move(notification));
}

bool NotificationManager::hasNotificationByType(Notification::Type type) const {
  return std::any_of(pending_.begin(), pending_.end(), [&](const auto& other) { return other.type == type; });
}

void NotificationManager::update(double, uint32_t priority) {
  const bool isOutOfTutorials = TutorialStep::isOutOfGamestep() && TutorialStep::isOutTechGameStep();
  if (!isOutOfTutorials) {
    if (priority != Notification::PRIORITY_HIGH) return;
    // One thing at a time: new levels and what the steps themselves give. The rest waits for the end.
    priority = Notification::PRIORITY_TOP;
  }
  const auto& highLights = HighLights::instance().waiting;
  if (!highLights.empty() && highLights.front()->isShown()) return;
  // The front has the highest priority, so if it is too low, nothing behind it can qualify.
  if (pending_.empty() || pending_.front().priority < priority) return;
  // After the tutorials, a highlight that waits but is not yet shown lets the next notification
  // through even when the lobby is covered.
  if ((highLights.empty() || !isOutOfTutorials) && Presenter::instance().isCovered()) return;

  // Taken out of the list before it is shown, because the callback may push new notifications and
  // so move the elements.
  const Notification notification = std::move(pending_.front());
  pending_.erase(pending_.begin());
  if (notification.show) notification.show();
}

}  // namespace karvo
