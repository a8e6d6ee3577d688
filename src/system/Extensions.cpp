/*
 * Finds the factory registered for an id and calls it with the type; without a registry or a
 * matching id the result is null.
 */
#include "system/Extensions.h"

#include "base/Application.h"

namespace karvo {

Extensions* Extensions::instance() { return Application::find<Extensions>(); }

std::shared_ptr<ExtensionContext> Extensions::create(const std::string& id, const std::string& type) {
  auto* all = instance();
  if (!all) return nullptr;
  const auto found = all->factories_.find(id);
  return found == all->factories_.end() ? nullptr : found->second(type);
}

}  // namespace karvo
