#include "lobby/services/LocalNotification.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Service.h"
#include "lobby/services/ServiceNames.h"
#include "net/SessionManager.h"
#include "net/packet/Social.h"

namespace karvo {

namespace {

struct Notices {
  Notices() {
    const auto& config = configuration();
    if (config.isIOSDevice) service = Service(serviceNames().pushNotification);
    if (config.isAndroidDevice) service = Service(serviceNames().notificationManager);
    if (!config.isIOSDevice) return;
    permission = service.listen([this](const std::string& code, const std::string& level) {
      if (code != "PERMISSION_GIVEN_WITH_TOKEN" && code != "PERMISSION_REFUSED") return;
      // It comes in brackets.
      if (code == "PERMISSION_GIVEN_WITH_TOKEN" && level.size() > 2) token = level.substr(1, level.size() - 2);
      permission.reset();
    });
  }

  Service service;
  Handle permission;
  std::string token;
  int android_id = 1;  // of the next notice
};

Notices& notices() { return Application::current()->ensure<Notices>(); }

}  // namespace

bool LocalNotification::isSupported() { return static_cast<bool>(notices().service); }

void LocalNotification::init() {
  if (!configuration().isIOSDevice) return;
  const auto& service = notices().service;
  if (service.call("isPushNotificationSupported").value_or(Value()).truth())
    service.call("registerForPushNotification");
}

void LocalNotification::pushNotice(const std::string& title, const std::string& text, int seconds,
                                   Recurrence recurrence, int badge) {
  auto& all = notices();
  if (configuration().isIOSDevice) {
    const bool isSent = all.service.call("sendLocalNotification", {text, seconds, title, int{recurrence}}).has_value();
    if (isSent && badge != -1) all.service.call("setBadgeNumberValue", {badge});
  } else if (all.service.call("pushNotification",
                              {title, text, int64_t{seconds} * 1000, all.android_id, GameCenterIOS::bundleID()})) {
    ++all.android_id;
  }
}

void LocalNotification::removeBadgeValue() {
  if (configuration().isIOSDevice) notices().service.call("setBadgeNumberValue", {0});
}

void LocalNotification::removeAllNotices() {
  auto& all = notices();
  const auto answer = configuration().isIOSDevice
                          ? all.service.call("cancelAllLocalNotifications")
                          : all.service.call("removeNotification", {all.android_id, GameCenterIOS::bundleID()});
  if (answer) all.android_id = 1;
}

void LocalNotification::sendDeviceToken() {
  const auto& token = notices().token;
  if (token.empty() || !SessionManager::isLobbyOnline()) return;
  XMO_Token_Info message;
  message.token = token;
  SessionManager::lobby()->sendMessage(message);
}

}  // namespace karvo
