#pragma once

#include <string>

namespace karvo {

// Reminders that the device shows while the game is in the background. A desktop shows none.
class LocalNotification {
 public:
  enum Recurrence { RECURRENCE_NONE, RECURRENCE_DAILY, RECURRENCE_WEEK, RECURRENCE_MONTH, RECURRENCE_YEAR };

  static bool isSupported();
  static void init();  // asks for the right to send the player messages, where the system wants it so
  // A badge of -1 leaves the one that is there. Only iOS repeats notices and has badges.
  static void pushNotice(const std::string& title = {}, const std::string& text = {}, int seconds = 1,
                         Recurrence recurrence = RECURRENCE_NONE, int badge = -1);
  static void removeBadgeValue();
  static void removeAllNotices();
  static void sendDeviceToken();  // to the lobby server, which may then send messages
};

}  // namespace karvo
