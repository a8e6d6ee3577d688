#pragma once

#include <any>
#include <functional>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>

#include "base/Application.h"

namespace karvo {

// Screens that have variants for devices or for the browser, by name:
//
//   UIClasses::add<std::shared_ptr<MainUIBase>()>("game.ui.MainUIMobile", [] { return make<MainUIMobile>(); });
//   auto screen = getUIClass<std::shared_ptr<MainUIBase>()>("game.ui.MainUI", true, true)();
//
// Arguments of the constructor are those of the function's type.
class UIClasses {
 public:
  template <class Function>
  static void add(std::string name, std::function<Function> create) {
    Application::current()->ensure<UIClasses>().classes_[std::move(name)] = std::move(create);
  }

  static bool has(const std::string& name) {
    return Application::current()->ensure<UIClasses>().classes_.contains(name);
  }

  template <class Function>
  static const std::function<Function>& find(const std::string& name) {
    auto& classes = Application::current()->ensure<UIClasses>().classes_;
    auto found = classes.find(name);
    if (found == classes.end()) throw std::out_of_range("No screen is registered as " + name);
    return std::any_cast<const std::function<Function>&>(found->second);
  }

 private:
  std::map<std::string, std::any> classes_;
};

// The name with "Web", "Mobile" or "Base", as the device and the two flags say.
std::string uiClassName(std::string_view name, bool haveWeb, bool haveMobile);

template <class Function>
const std::function<Function>& getUIClass(std::string_view name, bool haveWeb, bool haveMobile) {
  return UIClasses::find<Function>(uiClassName(name, haveWeb, haveMobile));
}

}  // namespace karvo
