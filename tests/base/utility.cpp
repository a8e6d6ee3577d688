/*
 * Pins down what the number, angle and geometry helpers return at their edges, and what
 * Configuration makes of a bundle name, a device description and a screen ratio. The helpers are
 * called on literal values. The configuration tests put an Application on the stack first, because
 * the settings live in it, then call initialize and read the fields it filled. Engine-wide results
 * such as the texture limit are read through engineSettings().
 */
#include <gtest/gtest.h>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "base/ZQUtility.h"

namespace karvo {

using namespace ZQUtility;

// With a lower bound of 2 above an upper bound of 1 the result is still one of the two: -1 becomes
// 2 and 5 becomes 1.
TEST(Utility, Numbers) {
  EXPECT_EQ(clamp(-1, 2, 1), 2);
  EXPECT_EQ(clamp(5, 2, 1), 1);
  // The factor weighs the first number, so 0 gives 20. It is held at 1: a factor of 2 taken as it
  // is would give 2 * 10 - 20 = 0 instead of 10.
  EXPECT_EQ(lerpNumber(10, 20, 0), 20);
  EXPECT_EQ(lerpNumber(10, 20, 2), 10);
  EXPECT_EQ(getCeilingDivideValue(7, 2), 4);
  EXPECT_EQ(getCeilingDivideValue(6, 2), 3);
  // Rounds towards zero: -7 / 2 is -3.5 and becomes -3, not -4.
  EXPECT_EQ(getFloorDivideValue(-7, 2), -3);
  // Halves go upwards on both sides of zero, unlike std::round, which turns -2.5 into -3.
  EXPECT_EQ(roundToPrecision(2.5), 3);
  EXPECT_EQ(roundToPrecision(-2.5), -2);
  EXPECT_EQ(roundToNearest(7.5, 5), 10);
  EXPECT_EQ(roundToNearest(0.3, 0.1), 0.3);
  // In doubles 0.3 / 0.1 is slightly below 3, so a bare floor would answer 0.2. The product 3 *
  // 0.1 is in turn slightly above 0.3, hence the expected value is written as the product.
  EXPECT_EQ(roundDownToNearest(0.3, 0.1), 3 * 0.1);
  EXPECT_EQ(roundUpToNearest(0.3, 0.1), 3 * 0.1);
  // A step of 0 returns the number as it is instead of dividing by it.
  EXPECT_EQ(roundUpToNearest(7, 0), 7);
}

TEST(Utility, Angles) {
  constexpr double pi = std::numbers::pi;
  // Both ends of the half circle map to +pi, so one direction has one value.
  EXPECT_EQ(wrapRadianToPNPI(pi), pi);
  EXPECT_EQ(wrapRadianToPNPI(-pi), pi);
  EXPECT_DOUBLE_EQ(wrapRadianTo2PI(-0.5), 2 * pi - 0.5);
  // Goes the short way across zero: 6.2 is the same direction as -0.0832, and the middle between
  // that and 0.1 is 0.0084.
  EXPECT_NEAR(lerpRadian(0.1, 6.2, 0.5), 0.0084, 1e-4);
  // The signed turn from the second angle to the first, 0.1 - 6.2 + 2 * pi = 0.1832.
  // radianDifference gives its size without the sign.
  EXPECT_NEAR(radianSubtract(0.1, 6.2), 0.1832, 1e-4);
  EXPECT_NEAR(radianSubtract(6.2, 0.1), -0.1832, 1e-4);
  EXPECT_NEAR(radianDifference(6.2, 0.1), 0.1832, 1e-4);
}

TEST(Utility, Geometry) {
  glm::dvec2 nearest(9);
  EXPECT_EQ(pointToLineDistance({0, 0}, {10, 0}, {5, 3}, &nearest), 3);
  EXPECT_EQ(nearest, glm::dvec2(5, 0));
  // The foot of (13, 4) lies beyond the end at (10, 0), so the distance is taken to that end: 3
  // across and 4 up make 5. With the last argument set such a point counts as a miss, answered
  // with the largest double and a zeroed nearest point.
  EXPECT_EQ(pointToLineDistance({0, 0}, {10, 0}, {13, 4}), 5);
  EXPECT_EQ(pointToLineDistance({0, 0}, {10, 0}, {13, 4}, &nearest, true), std::numeric_limits<double>::max());
  EXPECT_EQ(nearest, glm::dvec2(0));
  EXPECT_EQ(pointToLineDistance({1, 1}, {1, 1}, {3, 2}), 1);  // runs on to (2, 2)
  // The turn is about the centre (2, 1). The sides swap to 2 wide and 4 high, which puts the left
  // edge at 2 - 1 = 1.
  Rectangle turned = rotateRectangle({0, 0, 4, 2}, std::numbers::pi / 2);
  EXPECT_NEAR(turned.x, 1, 1e-9);
  EXPECT_NEAR(turned.height, 4, 1e-9);
  EXPECT_THROW(ReleaseAssert(false, "x"), std::invalid_argument);
}

TEST(Configuration, EditionsByBundle) {
  struct Case {
    const char* bundle;
    uint32_t analytics, platform, social;
  };
  // The first two names end alike and yet get different platforms, so the ending alone does not
  // decide. The last row shows that capitals matter.
  const Case cases[] = {
      {"com.brevano.mi", 9, PLATFORM_SDK_TYPE::PF_DEFALUT, 1}, {"com.baidu.mi", 4, PLATFORM_SDK_TYPE::PF_XIAOMI, 2},
      {"com.tencent", 4, PLATFORM_SDK_TYPE::PF_VANTOR, 2},     {"x.am", 4, PLATFORM_SDK_TYPE::PF_JINLI, 2},
      {"x.m4399", 4, PLATFORM_SDK_TYPE::PF_MA4399, 2},         {"", 9, PLATFORM_SDK_TYPE::PF_DEFALUT, 1},
      {"com.MI", 9, PLATFORM_SDK_TYPE::PF_DEFALUT, 1}};
  for (const Case& c : cases) {
    Application app;
    auto& config = configuration();
    config.initialize({.manufacturer = "Android Linux", .processorArchitecture = "arm", .bundleID = c.bundle});
    EXPECT_EQ(config.ANALYTICS_TYPE, c.analytics) << c.bundle;
    EXPECT_EQ(config.PACKAGE_PLATFORM, c.platform) << c.bundle;
    EXPECT_EQ(config.SOCIAL_TYPE, c.social) << c.bundle;
  }
}

TEST(Configuration, Devices) {
  Application app;
  // Starts over for one device: the old EngineSettings go, so that no flag of the previous device
  // remains, and _updateIp is set before initialize because the addresses are built there. Use a
  // returned reference only until the next call.
  auto initialize = [](DeviceFacts facts) -> Configuration& {
    Application::current()->drop<EngineSettings>();
    auto& config = Application::current()->create<Configuration>();
    config._updateIp = "host";
    config.initialize(facts);
    return config;
  };
  auto& desktop = initialize({.manufacturer = "Linux", .processorArchitecture = "x86", .appVersion = "9"});
  EXPECT_EQ(desktop.CLIENT_FRAME_RATE, 30);
  // The address carries 1.1.3 although appVersion is 9.
  EXPECT_EQ(desktop.URI_RESOURCE_FULL_LIST, "http://host/tank.php?os=Unknown&bundle=&ver=1.1.3&inf=list.inf");
  EXPECT_FALSE(engineSettings().isMobileDevice());

  auto& intel = initialize({.manufacturer = "Android Linux", .processorArchitecture = "x86", .appVersion = "9"});
  EXPECT_EQ(intel.CLIENT_FRAME_RATE, 30);
  EXPECT_EQ(intel.ANALYTICS_TYPE, 1u);
  EXPECT_TRUE(intel.URI_RESOURCE_FULL_LIST.starts_with("http://host/Android/tank.php?os=Android&bundle=&ver=1.1.3&"));

  auto& small = initialize({.manufacturer = "Android Linux",
                            .processorArchitecture = "ARM",
                            .screenWidth = 480,
                            .screenHeight = 320,
                            .appVersion = "9",
                            .processorCount = 8});
  EXPECT_EQ(small.CLIENT_FRAME_RATE, 24);
  EXPECT_EQ(small.clientVersion, "9");
  EXPECT_TRUE(small.USE_SCALE_SCREEN_RENDER);
  EXPECT_EQ(engineSettings().textureMaxSize, 1024u);
  EXPECT_EQ(engineSettings().defaultAlphaSamplerFormat, TextureFormat::COMPRESSED_ALPHA);
  EXPECT_FALSE(small.isLowPerformanceDevice());

  auto& phone = initialize(
      {.manufacturer = "Adobe iOS", .operatingSystem = "iPhone OS 7 iPhone3,1", .processorArchitecture = "ARM"});
  EXPECT_EQ(phone.CLIENT_FRAME_RATE, 24);
  EXPECT_EQ(phone.ANALYTICS_TYPE, 11u);
  std::string stored;
  // The stored text is captured by reference and asked for at each call, so changing it to "false"
  // overrules the answer for this model without another initialize.
  phone.loadLocalString = [&](const std::string&) { return stored; };
  EXPECT_TRUE(phone.isLowPerformanceDevice());
  stored = "false";
  EXPECT_FALSE(phone.isLowPerformanceDevice());

  auto& browser = initialize({.manufacturer = "Linux", .isWebBrowser = true});
  EXPECT_TRUE(browser.URI_RESOURCE_FULL_LIST.starts_with("http://host/tank.php?os=WEB&"));

  // A wider screen gets a narrower angle: 1.5 gives 35 degrees, 1136 / 720, about 1.58, gives 30.
  configuration().setFOVByWidthHeightRatio(1.5);
  EXPECT_NEAR(configuration().BATTLE_FOV, 35 * DEGREES_TO_RADIANS, 1e-9);
  configuration().setFOVByWidthHeightRatio(1136.0 / 720);
  EXPECT_NEAR(configuration().BATTLE_FOV, 30 * DEGREES_TO_RADIANS, 1e-9);
  EXPECT_NEAR(Configuration::SCOPE_FOV, 35.0 / 3 * DEGREES_TO_RADIANS, 1e-9);
}

}  // namespace karvo
