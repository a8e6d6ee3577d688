#pragma once

#include <cstdint>
#include <string>

namespace karvo {

// What the client believes to run on. Every question about the device is answered from here.
struct DeviceProfile {
  std::string name;          // "linux", "android-arm", "ios" or "browser"
  std::string manufacturer;  // holds "Android" or "iOS" on phones
  std::string operatingSystem;
  std::string processorArchitecture;  // holds "ARM" only on phones
  bool hasTouch = false;
  bool hasFiles = true;  // a browser gives the game none, only a store of named objects
};

class Device {
 public:
  static Device* instance();
  // Throws std::invalid_argument for an unknown profile.
  explicit Device(const std::string& profile = "linux");

  const DeviceProfile& profile() const { return profile_; }
  std::string language() const;  // "en", "zh-CN", …, from the system
  const std::string& networkReachability() const { return reachability; }

  int screenWidth = 1280;
  int screenHeight = 720;
  double screenDensity = 96;
  std::string reachability = "ReachableViaWiFi";  // "ReachableViaWWAN" or "NotReachable" on the road

 private:
  DeviceProfile profile_;
};

// In bytes; the process, not the machine.
uint64_t memoryUsed();
uint64_t memoryPeak();
// Gives the system back what was freed; takes some milliseconds.
void trimMemory();
// "StackTrace:", and a line for each call.
std::string getStackTrace();

}  // namespace karvo
