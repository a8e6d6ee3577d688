#pragma once

#include <cstdint>
#include <functional>
#include <numbers>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Value.h"

namespace karvo {

// What start-up knows about the device, the edition's package and the page around it.
struct DeviceFacts {
  std::string manufacturer = {};
  std::string operatingSystem = {};
  std::string processorArchitecture = {};
  int screenWidth = 0;
  int screenHeight = 0;
  std::string appVersion = {};
  bool hasGameServices = false;  // the four below come from the game services
  std::string bundleID = {};
  int processorCount = 1;
  std::string buildModel = {};
  std::string versionName = {};
  bool isWebBrowser = false;  // the two answers of the hosting page
  bool isZOZevoduva = false;
};

// Constants, switches, the edition that runs, and the settings that the lobby server sends.
struct Configuration {
  // Time.
  static constexpr double MIN_DELTA_TIME = 1.0 / 60;
  static constexpr double MAX_DELTA_TIME = 0.25;
  static constexpr int FRAMES_PER_SECOND = 15;  // of a battle
  static constexpr double SECS_PER_FRAME = 1.0 / 15;
  static constexpr int TICKS_PER_FRAME = 66;  // milliseconds between two battle ticks
  static constexpr int MAX_FRAMESKIP = 3;
  static constexpr int LOADER_WAIT_FRAMES = 5;
  double CLIENT_FRAME_RATE = 30;

  // Cameras, in radians.
  static constexpr double GARAGE_FOV = std::numbers::pi / 6;
  static constexpr double SCOPE_FOV = 0.6108652381980153 / 3;
  double BATTLE_FOV = 0.6108652381980153;
  void setFOVByWidthHeightRatio(double ratio);

  // Battle physics, and how far a predicted move may be off.
  static constexpr int VELOCITY_ITERATIONS = 10;
  static constexpr int POSITION_ITERATIONS = 10;
  static constexpr double PositionFaultTolerant = 0.25;
  static constexpr double AngleFaultTolerant = 0.05235987755982988;

  // Services outside. Start-up options replace them before `initialize`.
  static constexpr int ROUTER_PORT = 8104;
  std::string serverAddress = "127.0.0.1";
  int serverPort = ROUTER_PORT;
  std::string replaceServerAddress = "127.0.0.1";  // the lobby that the last login was sent to
  std::string _updateIp = "127.0.0.1:8106";
  std::string reportHost = "127.0.0.1:8106";  // of client reports and chat abuse reports
  std::string URI_RESOURCE_PRIMARY_VERSION;
  std::string URI_RESOURCE_FULL_LIST;
  // The address at which the update server gives one of its documents, such as "list.inf".
  std::string updateAddress(std::string_view document) const;
  std::string koreaBundleIDs[2] = {"com.karvo.tanks.kr", "com.karvo.tanks.kr.gp"};
  std::string vuzBundleID = "com.karvo.tanks.vuz";

  // Device and edition.
  bool isAndroidDevice = false;
  bool isIOSDevice = false;
  bool isMobileDevice = false;  // by its processor
  bool isWebBrowser = false;
  bool isZOZevoduva = false;
  std::string osName = "Unknown";
  std::string clientVersion = "1.1.3";
  std::string versionsWithoutPellocReward = "1.0.0";  // which ask no store channel for its reward
  uint32_t PACKAGE_PLATFORM = 0;                      // the store channel, of PLATFORM_SDK_TYPE
  uint32_t ANALYTICS_TYPE = 1;                        // bits: 1 Flurry, 2 Fuseboxx, 4 TalkingData, 8 MobileAppTracker
  uint32_t SOCIAL_TYPE = 1;                           // 1 Facebook, 2 none
  uint32_t MAX_URL_TASK = 3;                          // downloads at once

  // Network.
  enum class NetMode { Normal, Lag, Unstable };
  NetMode NetDebugMode = NetMode::Normal;
  static constexpr int LAG_MSEC = 2000;
  static constexpr int UNSTABLE_PERIOD = 10;
  static constexpr int UNSTABLE_SEC = 5;
  bool DEFLATE_NET_TRANSMISSION = true;
  bool JSON_ALIAS_MEMBER = true;
  bool ENABLE_NET_LOGING = false;
  bool useStaticMacAddress = true;

  // Features.
  enum class Controller { Touch, Keyboard };
  Controller controllerType = Controller::Touch;
  std::optional<std::pair<int, int>> SCREEN_RESOLUTION;  // none: the window chooses
  bool CATCH_EXCEPTION = true;
  bool USE_LOCK = true;
  bool ENABLE_SOUND = true;
  bool enablePhyMap = true;
  bool enableMiniMap = false;
  int exhibitionMapID = 0;
  bool OWNER_DISPLAY_HEAD_ICON = false;
  bool USE_BIG_HITTING = false;
  bool USE_TEXT_BORDER = false;
  bool EDIT_MODE = false;
  bool SHOW_AI_DEBUG_INFO = false;
  bool OVER_LOOK_MODE = false;
  bool IS_ANDROID_TEST = false;
  bool ENABLE_ASSISTIVE_TOUCH = false;
  bool ENABLE_GAMEPLAY_CASEMENT = true;
  bool USE_SCALE_SCREEN_RENDER = false;
  uint32_t ENALBE_DOWNLOAD_LEVEL = 2;
  bool ENALBE_NANIGANS = false;
  bool SOCIAL_WEB_TEST = false;
  bool isIOSSetting = true;  // which store's rules a build on neither system follows
  bool isAndroidSetting = false;

  // Settings that the lobby server sends; always an object. Read one with its default:
  //   configuration().setting("wait_gameresultinfo").number(10)
  Value serverSetting{Value::Object{}};
  const Value& setting(std::string_view key) const { return serverSetting[key]; }

  // Derives everything that depends on the device and the edition. Once, before the window opens.
  void initialize(const DeviceFacts& facts);

  // Asked afresh each time, because the player and the server change the answers.
  bool isLowPerformanceDevice() const;
  bool FIX_XIAOMI_CRASH() const;
  bool isApplicationKoreaLaunch() const;
  bool isApplicationVUZLaunch() const;

  DeviceFacts device;
  std::function<std::string(const std::string&)> loadLocalString;  // LocalData's
};

// That of the running application; made with the values above on first use.
Configuration& configuration();

inline bool Configuration::FIX_XIAOMI_CRASH() const {
  const Value& list = setting("unlit_shader");
  if (!list) {
    return device.buildModel.find("MI") != std::string::npos && device.versionName == "16";
  }
  for (const Value& entry : list.list()) {
    if (entry["model_name"].same(device.buildModel) && entry["version"].same(device.versionName)) return true;
  }
  return false;
}

}  // namespace karvo
