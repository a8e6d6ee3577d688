#pragma once

#include <array>
#include <string>

#include "base/Application.h"

namespace karvo {

// What the device's services call this game, and what it calls them. An edition's build sets its own.
struct ServiceNames {
  std::string gameCenter = "com.example.GameCenter";
  std::string pushNotification = "com.example.PushNotification";
  std::string notificationManager = "com.example.NotificationManager";
  std::string burstly = "com.example.Burstly";  // so has Android
  std::string fiksu = "com.example.Fiksu";      // on Android the publisher has one of its own

  // The adverts' account, and the places for them.
  std::string burstlyPublisher = "Tx4pRk9WmQ-zHc2NvYs8Ld";
  std::string burstlyAndroidPublisher = "Hb7qXe3NcU5ykF8Wgtr_Lp";
  std::string bannerZone = "0157291836402957381";
  std::string interstitialZone = "0257291836402957381";
  std::string offerWallZone = "0357291836402957381";

  // What the store channels know this game by.
  std::string channelID = "e27b5d9f0a4c8316bd52";
  std::string channelKey = "3f9a1c7e5b0d2468ace1";
  std::string appsFlyerKey = "Lk8Pm2Rt6Vx4Bn9Cz3Wq7H";

  // The leaderboards have one name each behind the edition's prefix, but Google Play gives them ids of its own.
  std::string boardPrefix = "com.karvo.";
  std::string koreaBoardPrefix = "com.karvo.kr.";
  std::string googlePlayEdition = "com.brevano.tanks";  // beside the one of Configuration::vuzBundleID
  std::array<std::string, 7> googlePlayBoards{"CgkIq6vT8o0cEAIQAQ", "CgkIq6vT8o0cEAIQAg", "CgkIq6vT8o0cEAIQAw",
                                              "CgkIq6vT8o0cEAIQBA", "CgkIq6vT8o0cEAIQBQ", "CgkIq6vT8o0cEAIQBg",
                                              "CgkIq6vT8o0cEAIQBw"};
};

inline ServiceNames& serviceNames() { return Application::current()->ensure<ServiceNames>(); }

}  // namespace karvo
