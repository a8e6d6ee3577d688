#pragma once

#include <cstdint>
#include <string>

namespace karvo {

// A player's character on the server.
struct RoleInfo {
  uint32_t roleID = 0;
  std::string nickName;
  uint32_t level = 0;
  uint32_t rankLevel = 0;
  std::string gcID;  // the game account that it is bound to
  std::string gcNickName;
  std::string nationality;
};

}  // namespace karvo
