#pragma once

#include <string>

#include "base/Application.h"
#include "lobby/services/Service.h"

namespace karvo {

// Tells an advertiser on Android telephones that the game starts and who logs in. Elsewhere nothing is sent, and each
// call answers so.
class appflyerExtension {
 public:
  static constexpr char EXTENSION_ID[] = "com.appflyer.ane";
  static appflyerExtension& getInstance() { return Application::current()->ensure<appflyerExtension>(); }

  std::string appflyerInit(const std::string& imei, const std::string& androidId, const std::string& key) {
    return call("appflyer_function_init", {imei, androidId, key});
  }
  std::string appflyerLogin(const std::string& userId) { return call("appflyer_function_login", {userId}); }

 private:
  std::string call(const char* function, const std::vector<Value>& arguments) const {
    const auto answer = service_.call(function, arguments);
    return answer ? answer->text() : "no such service";
  }
  Service service_{EXTENSION_ID};
};

}  // namespace karvo
