#pragma once

#include <memory>

#include "net/packet/Forward.h"

namespace karvo {

class Connection;

// Times some pings to each server of a list, all at once, and hands the result to the lobby controller
// (`pingResult` of NetHooks). Tests run side by side and end by themselves.
class SpeedTester {
 public:
  static constexpr int32_t RESULT_ERROR_CODE = -1;
  static constexpr int DEFAULT_LIMIT_TASK_TIME = 40;  // seconds
  static constexpr size_t MAX_SERVERS = 64;

  static void start(Connection* lobby, const std::shared_ptr<XMO_PingList>& list);
};

}  // namespace karvo
