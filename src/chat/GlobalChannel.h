#pragma once

#include <memory>
#include <vector>

#include "framework/utils/Application.h"
#include "net/packet/Forward.h"

namespace karvo {

// The chat that all players share, as the lobby reads it. Null while there is none.
class GlobalChannel {
 public:
  static GlobalChannel* instance() { return Application::find<GlobalChannel>(); }
  virtual ~GlobalChannel() = default;

  virtual const std::vector<std::shared_ptr<XMO_Chat_Message>>& messages() const = 0;  // the oldest first
  virtual void addAllFlags() = 0;  // loads the countries' flags of its rows again
};

}  // namespace karvo
