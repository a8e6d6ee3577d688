#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/Signal.h"

namespace karvo {

// Reads one file, for everybody who wants it. Completion never comes inside the call that started it.
class ILoader : public std::enable_shared_from_this<ILoader> {
 public:
  virtual ~ILoader() = default;
  ILoader(const ILoader&) = delete;
  ILoader& operator=(const ILoader&) = delete;

  Signal<ILoader&, double> progress;                     // 0 to 1
  Signal<ILoader&, uint32_t, const std::string&> error;  // the file task, and the address or reason
  Signal<ILoader&> complete;

  // The load has ended, successfully or not.
  bool isComplete() const { return isComplete_; }
  // … and its content is there.
  virtual bool hasContent() const = 0;
  const std::string& name() const { return name_; }  // the address it loads
  int refCount = 0;                                  // only the icon cache counts

  // A retry count of 0 leaves it to the file service.
  virtual void startLoad(const std::string& url, int retry = 0) = 0;
  // Reads the file again into what its users hold already; false for a loader that has nothing on the GPU.
  virtual bool reloadLostContext(const std::string& /*url*/) { return false; }
  // Frees the content and forgets all listeners.
  virtual void dispose();

 protected:
  friend class ResourceLibrary;
  explicit ILoader(const std::string& className)
      : progress(className + ".progress"), error(className + ".error"), complete(className + ".complete") {}
  void finish();
  void fail(uint32_t task, const std::string& text);

  std::string name_;
  bool isComplete_ = false;
};

}  // namespace karvo
