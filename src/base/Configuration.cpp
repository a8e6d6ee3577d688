/*
 * Derives the settings that depend on the device and the edition, and hands out the Configuration
 * of the current Application. The steps of initialize feed each other: first the device flags,
 * then the limits for mobile devices, the system's name, the update addresses that contain it, and
 * last the edition's numbers. The methods that judge the device look at the stored facts when they
 * are called, so before initialize they would judge by the defaults.
 */
#include "base/Configuration.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "base/ZQUtility.h"

namespace karvo {

namespace {

struct Edition {
  std::string_view part;  // of the bundle id
  uint32_t analytics;
  uint32_t platform;
  uint32_t social;
};

// The first row that occurs anywhere in the bundle id decides, so the order matters.
constexpr Edition editions[] = {
    {"brevano", 9, PLATFORM_SDK_TYPE::PF_DEFALUT, 1}, {"qihoo", 4, PLATFORM_SDK_TYPE::PF_360, 2},
    {"mi", 4, PLATFORM_SDK_TYPE::PF_XIAOMI, 2},       {"wdj", 4, PLATFORM_SDK_TYPE::PF_WANDOUJIA, 2},
    {"baidu", 4, PLATFORM_SDK_TYPE::PF_BAIDU, 2},     {"anzhi", 4, PLATFORM_SDK_TYPE::PF_ANZHI, 2},
    {"uc", 4, PLATFORM_SDK_TYPE::PF_ALIBABA, 2},      {"nearme", 4, PLATFORM_SDK_TYPE::PF_OPPO, 2},
    {"vantor", 4, PLATFORM_SDK_TYPE::PF_VANTOR, 2},   {"tencent", 4, PLATFORM_SDK_TYPE::PF_VANTOR, 2},
    {"dang", 4, PLATFORM_SDK_TYPE::PF_DANG, 2},       {"huawei", 4, PLATFORM_SDK_TYPE::PF_HUAWEI, 2},
    {".am", 4, PLATFORM_SDK_TYPE::PF_JINLI, 2},       {"sogou", 4, PLATFORM_SDK_TYPE::PF_SOGOU, 2},
    {"vivo", 4, PLATFORM_SDK_TYPE::PF_VIVO, 2},       {"lenovo", 4, PLATFORM_SDK_TYPE::PF_LENOVO, 2},
    {"coolpad", 4, PLATFORM_SDK_TYPE::PF_COOLPAD, 2}, {"m4399", 4, PLATFORM_SDK_TYPE::PF_MA4399, 2},
};
constexpr Edition androidEdition{"", 9, PLATFORM_SDK_TYPE::PF_DEFALUT, 1};
constexpr Edition iosEdition{"", 11, PLATFORM_SDK_TYPE::PF_DEFALUT, 1};
constexpr Edition desktopEdition{"", 1, PLATFORM_SDK_TYPE::PF_DEFALUT, 1};

bool contains(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

// The processor is asked first, so the bundle id counts only on an Android device with an ARM
// processor. An id with both "tencent" and "mi" in it gets PF_XIAOMI, whose row comes earlier,
// while com.karvo.tanks.kr matches no row and gets androidEdition.
const Edition& editionOf(const Configuration& config) {
  if (!config.isMobileDevice) return desktopEdition;
  if (!config.isAndroidDevice) return iosEdition;
  for (const Edition& edition : editions) {
    if (contains(config.device.bundleID, edition.part)) return edition;
  }
  return androidEdition;
}

}  // namespace

// Each Application has its own, so one made for a test starts again from the defaults. The
// reference must not outlive the Application that was current.
Configuration& configuration() {
  auto* app = Application::current();
  if (!app) throw std::logic_error("configuration() needs an Application");
  return app->ensure<Configuration>();
}

// A 16:9 screen, about 1.78, narrows the view from 35 to 30 degrees; 4:3, or exactly 1.5, leaves
// it alone.
void Configuration::setFOVByWidthHeightRatio(double ratio) {
  if (ratio > 1.5) BATTLE_FOV = std::numbers::pi / 6;
}

void Configuration::initialize(const DeviceFacts& facts) {
  device = facts;
  isAndroidDevice = contains(facts.manufacturer, "Android");
  isIOSDevice = contains(facts.manufacturer, "iOS");
  isMobileDevice = contains(ZQUtility::lowerCase(facts.processorArchitecture), "arm");

  EngineSettings& engine = engineSettings();
  engine.isAndroidDevice = isAndroidDevice;
  engine.isIOSDevice = isIOSDevice;

  if (isMobileDevice) {
    bool isSmallAndroid = isAndroidDevice && facts.screenWidth == 480 && facts.screenHeight == 320;
    if (isSmallAndroid) engine.textureMaxSize = 1024;
    USE_SCALE_SCREEN_RENDER =
        isSmallAndroid || (isAndroidDevice && facts.processorCount < 4 && facts.screenWidth > 2048);
    engine.defaultSamplerFormat = TextureFormat::COMPRESSED;
    engine.defaultAlphaSamplerFormat = TextureFormat::COMPRESSED_ALPHA;
    clientVersion = facts.appVersion;
    MAX_URL_TASK = 2;
    // The limit only lowers the rate: a preset 20 stays 20. isLowPerformanceDevice reads device
    // and the system flags, which is why they are set above.
    CLIENT_FRAME_RATE = std::min(CLIENT_FRAME_RATE, isAndroidDevice || isLowPerformanceDevice() ? 24.0 : 30.0);
  }

  if (isIOSDevice) osName = "iOS";
  if (isAndroidDevice) osName = "Android";
  isWebBrowser = facts.isWebBrowser;
  isZOZevoduva = facts.isWebBrowser && facts.isZOZevoduva;
  if (isWebBrowser) osName = "WEB";

  // Must follow osName and clientVersion, which go into the address. In a browser os is WEB, yet
  // the folder still goes by the device flags.
  URI_RESOURCE_PRIMARY_VERSION = updateAddress("version.inf");
  URI_RESOURCE_FULL_LIST = updateAddress("list.inf");

  const Edition& edition = editionOf(*this);
  ANALYTICS_TYPE = edition.analytics;
  PACKAGE_PLATFORM = edition.platform;
  SOCIAL_TYPE = edition.social;
  replaceServerAddress = serverAddress;
}

std::string Configuration::updateAddress(std::string_view document) const {
  const char* folder = isAndroidDevice ? "/Android" : isIOSDevice ? "/IOS" : "";
  return fmt::format("http://{}{}/tank.php?os={}&bundle={}&ver={}&inf={}", _updateIp, folder, osName, device.bundleID,
                     clientVersion, document);
}

// A stored answer outranks the device: "true" means slow, and any other text that is not empty
// means not slow, whatever the hardware.
bool Configuration::isLowPerformanceDevice() const {
  if (loadLocalString) {
    std::string stored = loadLocalString("LOW_PERFORMANCE_DEVICE");
    if (!stored.empty()) return stored == "true";
  }
  if (isIOSDevice) {
    constexpr std::string_view slow[] = {"iPad1", "iPhone1", "iPhone2", "iPhone3", "iPod1", "iPod2", "iPod3", "iPod4"};
    return std::ranges::any_of(slow, [&](auto model) { return contains(device.operatingSystem, model); });
  }
  return isAndroidDevice && device.processorCount < 4;
}

// Only the device's id is put in lower case, so the ids in koreaBundleIDs have to be written that
// way to match.
bool Configuration::isApplicationKoreaLaunch() const {
  std::string id = ZQUtility::lowerCase(device.bundleID);
  return device.hasGameServices && std::ranges::find(koreaBundleIDs, id) != std::end(koreaBundleIDs);
}

bool Configuration::isApplicationVUZLaunch() const {
  return device.hasGameServices && ZQUtility::lowerCase(device.bundleID) == vuzBundleID;
}

}  // namespace karvo
