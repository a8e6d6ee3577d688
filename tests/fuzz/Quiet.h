#pragma once

#include <string_view>

#include "base/Application.h"
#include "base/Log.h"

// How targets begin that need no more than an application. What they log is of no interest.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
  new karvo::Application();  // for the whole run
  karvo::setLogSink([](karvo::LogLevel, std::string_view) {});
  return 0;
}
