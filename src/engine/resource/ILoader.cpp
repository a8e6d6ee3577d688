/*
 * Ends a load and tells its listeners.
 */
#include "engine/resource/ILoader.h"

namespace karvo {

void ILoader::finish() {
  isComplete_ = true;
  // A listener may drop the last other owner, so this keeps the loader until the signal returns.
  auto alive = shared_from_this();
  complete.execute(*this);
}

void ILoader::fail(uint32_t task, const std::string& text) {
  isComplete_ = true;
  auto alive = shared_from_this();
  error.execute(*this, task, text);
}

void ILoader::dispose() {
  isComplete_ = false;
  progress.removeAll();
  error.removeAll();
  complete.removeAll();
}

}  // namespace karvo
