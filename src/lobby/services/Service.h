#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "base/Value.h"

namespace karvo {

class ExtensionContext;

// One of the device's own services, as the fronts beside this file use it. Where it is absent or fails, nothing comes
// back and the game goes on.
class Service {
 public:
  Service() = default;
  explicit Service(const std::string& name);
  explicit operator bool() const { return context_ != nullptr; }

  // The answer, which may be none; nothing when the call did not succeed.
  std::optional<Value> call(const std::string& function, const std::vector<Value>& arguments = {}) const;

  using Listener = std::function<void(const std::string& code, const std::string& level)>;
  [[nodiscard]] Handle listen(Listener listener) const;

 private:
  std::shared_ptr<ExtensionContext> context_;
};

}  // namespace karvo
