#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "base/Application.h"

namespace karvo {

// Something that wants the player's attention in the lobby. Showing it opens a dialog, a screen or a
// highlight; what it needs is bound into `show`.
struct Notification {
  enum Type : uint32_t {
    SERVER_NOTICE = 0,
    SALES_PROMOTION = 1,
    JOIN_LEAVE_ARMY = 3,
    REFRESH_ARMY = 4,
    CHAT_BLOCKED = 5,
    SHOW_HIGHTLIGHT = 6,
    FACEBOOK_SHARE_SUCCEED = 7,
    FACEBOOK_SHARE_FAILED = 8,
    SERVER_BONUS = 9,
    BIND_ACCOUNT = 11,
    GOLD_TANK = 12,
    RANK_LEVEL_UP = 13,
    ACHIEVEMENT = 14,
    SHOW_TASK = 15,
    ACHIEVEMENT_LOGIN = 16,
    SHOW_NEED_BIND_GC = 17,
    SHOW_STATISTICS = 18,
  };
  enum Priority : uint32_t { PRIORITY_LOW, PRIORITY_NORMAL, PRIORITY_HIGH, PRIORITY_VERY_HIGH, PRIORITY_TOP };

  Type type;
  Priority priority = PRIORITY_NORMAL;
  std::function<void()> show = {};

  // For whoever learns of these.
  static Notification joinedArmy();                     // opens the clan's front page
  static Notification refreshedArmy(uint32_t subMode);  // opens that tab of the chat
  static Notification chatBlocked();
  static Notification facebookShared(bool succeeded);
};

// Shows one notification at a time, the most important first, when the lobby is free for it.
class NotificationManager {
 public:
  static NotificationManager* instance() { return Application::find<NotificationManager>(); }
  static NotificationManager& createInstance() { return Application::current()->create<NotificationManager>(); }

  void pushNotification(Notification notification);     // behind those of its priority
  void unshiftNotification(Notification notification);  // before them
  bool hasNotificationByType(Notification::Type type) const;
  const std::vector<Notification>& pending() const { return pending_; }

  // The lobby calls it each frame, with the lowest priority that may be shown now.
  void update(double seconds, uint32_t priority = Notification::PRIORITY_NORMAL);

 private:
  std::vector<Notification> pending_;  // the highest priority first
};

}  // namespace karvo
