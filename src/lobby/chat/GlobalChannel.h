#pragma once

#include <memory>
#include <vector>

#include "base/Application.h"
#include "net/packet/Forward.h"

namespace karvo {

// The chat that all players share, as the lobby reads it. Null while there is none.
class GlobalChannel {
 public:
  static GlobalChannel* instance() { return Application::find<GlobalChannel>(); }
  virtual ~GlobalChannel() = default;

  virtual const std::vector<std::shared_ptr<XMO_Chat_Message>>& messages() const = 0;  // the oldest first
  // The countries' flags of its rows go with the cache of pictures, and are loaded again after it.
  virtual void removeAllFlags() = 0;
  virtual void addAllFlags() = 0;
};

}  // namespace karvo
