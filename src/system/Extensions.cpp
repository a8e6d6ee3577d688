#include "system/Extensions.h"

#include <stdexcept>

#include "base/Application.h"

namespace karvo {

Extensions* Extensions::instance() { return Application::find<Extensions>(); }

std::shared_ptr<ExtensionContext> Extensions::create(const std::string& id, const std::string& type) {
  auto* all = instance();
  if (!all) return nullptr;
  const auto found = all->factories_.find(id);
  return found == all->factories_.end() ? nullptr : found->second(type);
}

std::shared_ptr<ExtensionContext> Extensions::byClass(const std::string& qualifiedName) {
  auto context = create(qualifiedName);
  if (!context) throw std::out_of_range("no such class: " + qualifiedName);
  return context;
}

}  // namespace karvo
