#include "lobby/services/Service.h"

#include <exception>

#include "system/Extensions.h"

namespace karvo {

Service::Service(const std::string& name) {
  try {
    context_ = Extensions::create(name);
  } catch (const std::exception&) {
    // As good as absent.
  }
}

std::optional<Value> Service::call(const std::string& function, const std::vector<Value>& arguments) const {
  // An event inside the call may end whoever holds this service.
  const auto context = context_;
  if (!context) return std::nullopt;
  try {
    return context->call(function, arguments);
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

Handle Service::listen(Listener listener) const {
  return context_ ? context_->signalStatus.add(std::move(listener)) : Handle();
}

}  // namespace karvo
