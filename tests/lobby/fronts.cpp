/*
 * Asks the fronts of stores, adverts and device services what they answer in a desktop program.
 * The answers hang on configuration(), so the tests write the channel number or the server's
 * settings there and ask again. Each test makes its own Application first.
 */
#include <gtest/gtest.h>

#include "lobby/services/AppflyerExtension.h"
#include "lobby/services/Fiksu.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/Offers.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/Terms.h"
#include "lobby/services/UmengExtensionContext.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Burstly.h"
#include "system/Json.h"

namespace karvo {
namespace {

// What a store channel offers hangs on its number alone, on a desktop too.
TEST(DeviceFronts, StoreChannels) {
  Application app;
  using P = PlatformIOS;
  // One question with its expected answers, where the character at place n belongs to channel n.
  struct Row {
    const char* name;
    bool (*question)();
    const char* answers;  // of the channels 0 to 17
  };
  // For example, haveQuitUI has a '1' at the places 1, 6 and 14, so only these channels have it.
  const Row rows[] = {
      {"haveQuitUI", P::haveQuitUI, "010000100000001000"},
      {"haveSwitchAccount", P::haveSwitchAccount, "010000000100000100"},
      {"haveSwitchAccountText", P::haveSwitchAccountText, "011111111111111111"},
      {"haveFixedSwitchAccount", P::haveFixedSwitchAccount, "000000000000000000"},
      {"useChannelLogoFirst", P::useChannelLogoFirst, "001000110000000000"},
      {"useWithoutRelogin", P::useWithoutRelogin, "011001110000000100"},
      {"useWithoutSwichAccount", P::useWithoutSwichAccount, "001000000000000100"},
      {"usesubmitExendData", P::usesubmitExendData, "000100100100001000"},
      {"withoutSinaWeibo", P::withoutSinaWeibo, "111111111111111111"},
  };
  for (const Row& row : rows) {
    std::string answers;
    // The last channel is included, which makes 18 answers. If PF_RESERVED grows, each row needs
    // another character.
    for (uint32_t channel = 0; channel <= PLATFORM_SDK_TYPE::PF_RESERVED; ++channel) {
      configuration().PACKAGE_PLATFORM = channel;
      answers += row.question() ? '1' : '0';
    }
    EXPECT_EQ(answers, row.answers) << row.name;
  }
}

TEST(DeviceFronts, WhatADesktopAnswers) {
  Application app;
  // Entering is refused until start() was called; on a desktop that call alone opens the way.
  EXPECT_FALSE(Terms::allowEnterGame());
  Terms::start();  // the game never waits for what cannot be shown
  EXPECT_TRUE(Terms::allowEnterGame());
  EXPECT_EQ(GameCenterIOS::getCPUNumber(), 1);
  EXPECT_FALSE(GameCenterIOS::isSupport() || GameCenterIOS::isLogin() || LocalNotification::isSupported());
  EXPECT_FALSE(PlatformIOS::LoginSuccess() || PlatformIOS::open_id() || PlatformIOS::session_id());
  EXPECT_FALSE(Burstly::isSupported() || Offers::isSupported() || Fiksu::isSupported());
  // Both return a text here too; only that there is one is checked, not its words.
  EXPECT_FALSE(appflyerExtension::getInstance().appflyerLogin("7").empty());
  EXPECT_FALSE(UmengExtensionContext::getInstance().onPause().empty());
}

TEST(DeviceFronts, AdvertsAreAllowedByTheServer) {
  Application app;
  EXPECT_FALSE(Burstly::isBannerAllow());
  EXPECT_EQ(Burstly::getExchangeRate(), 0);
  // Three cases in one: Banner has its flag, OfferWall is there without one, and Interstitial is
  // missing. The last two both count as not allowed.
  configuration().serverSetting = *parseJson(R"({"Burstly":{"Banner":{"isAllow":true},"OfferWall":{},
                                                            "ExchangeRate":12.5}})");
  EXPECT_TRUE(Burstly::isBannerAllow());
  EXPECT_FALSE(Burstly::isInterstitialAllow());
  EXPECT_FALSE(Burstly::isOfferWallAllow());
  EXPECT_EQ(Burstly::getExchangeRate(), 12.5);
}

}  // namespace
}  // namespace karvo
