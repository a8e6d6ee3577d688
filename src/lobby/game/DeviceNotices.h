#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace karvo {

// A reminder while the game is in the background.
struct DeviceNotice {
  std::string title, text;
  int64_t seconds;  // from now
};

std::vector<DeviceNotice> deviceNotices();  // what the device reminds of, except technologies
void scheduleNotices();                     // hands all of them to the device

}  // namespace karvo
