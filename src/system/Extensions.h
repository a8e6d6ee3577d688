#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Signal.h"
#include "base/Value.h"

namespace karvo {

// A bridge to a device's own services: calls by name, answers by status events between frames.
class ExtensionContext {
 public:
  virtual ~ExtensionContext() = default;
  virtual Value call(const std::string& function, const std::vector<Value>& arguments = {}) = 0;
  Signal<const std::string&, const std::string&> signalStatus{"ExtensionContext.status"};  // code, level
};

// On a desktop it is empty; other device profiles and tests register scripted answerers.
class Extensions {
 public:
  using Factory = std::function<std::shared_ptr<ExtensionContext>(const std::string& type)>;

  static Extensions* instance();

  void add(const std::string& id, Factory factory) { factories_[id] = std::move(factory); }
  // Null where the device has no such extension.
  static std::shared_ptr<ExtensionContext> create(const std::string& id, const std::string& type = {});

 private:
  std::map<std::string, Factory> factories_;
};

}  // namespace karvo
