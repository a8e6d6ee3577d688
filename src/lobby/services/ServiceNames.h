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

  // Who counts how the game is played, and the keys of its accounts there, some of which an edition has for itself.
  std::string flurry = "com.example.Flurry";
  std::string androidFlurry = "com.example.AndroidFlurry";
  std::string flurryKey = "QJ7TWPLA2NZV8RBX4KEU";
  std::string koreaFlurryKey = "HM5YXC9DQT2LWPJR6VBN";
  std::string androidFlurryKey = "ZR4KBW7TJN3QHXFM8LDC";
  std::string fuseboxx = "com.example.Fuseboxx";
  std::string fuseboxxID = "5d2e8b71-0c4f-4a93-8e6d-2b7f19c4a0e6";
  std::string fuseboxxMakersIOS = "c03a7f95-6e1b-4d28-9a47-e58c2d1b6f30";
  std::string fuseboxxIOS = "2f8c4e60-b9d3-4715-8c2a-7d06e3f9b14a";
  std::string fuseboxxMakersAndroid = "9b1e5a3c-47f2-4c86-a0d9-3e7b2f58c16d";
  std::string fuseboxxGooglePlay = "e6d40b82-3a9f-4e15-b7c3-0f2a9d6e58b1";
  std::string fuseboxxAndroid = "71c5f0d9-8e2b-4a63-9f1d-c4b8e07a2d5";  // one digit short, as it was given out
  std::string makersStem = "com.karvo";                                 // of the bundles of the makers' own editions
  struct {
    std::string appID = "B83E1F6C0D27A945E61C3B08F7D2A594";
    std::string session = "com.example.TalkingData";
    std::string customEvent = "com.example.TalkingDataEvent";
    std::string account = "com.example.TalkingDataAccount";
    std::string accountType = "com.example.TalkingDataAccountType";
    std::string androidAccountType = "com.example.AndroidTalkingDataAccountType";
    std::string virtualCurrency = "com.example.TalkingDataVirtualCurrency";
    std::string item = "com.example.TalkingDataItem";
    std::string missions = "com.example.TalkingDataMissions";
  } talkingData;
  std::string tracker = "com.example.MobileAppTracker";
  std::string trackerAdvertiser = "417";
  std::string trackerKey = "7c1d0be39a5f4e2806db7a19c4f3e85b";
  std::string advertising = "com.example.AdvertisingID";  // the device's id for adverts
  std::string androidAdvertising = "com.example.AndroidAdvertisingID";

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
