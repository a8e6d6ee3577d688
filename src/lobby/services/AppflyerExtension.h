#pragma once

#include <string>

#include "base/Application.h"

namespace karvo {

// Tells an advertiser on Android telephones that the game starts and who logs in. Elsewhere nothing is sent, and each
// call answers so.
class appflyerExtension {
 public:
  static appflyerExtension& getInstance() { return Application::current()->ensure<appflyerExtension>(); }

  std::string appflyerInit(const std::string& /*imei*/, const std::string& /*androidId*/, const std::string& /*key*/) {
    return absent;
  }
  std::string appflyerLogin(const std::string& /*userId*/) { return absent; }

 private:
  static constexpr char absent[] = "no such service";
};

}  // namespace karvo
