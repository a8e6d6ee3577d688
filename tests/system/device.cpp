/*
 * Checks the processor that a device profile reports, the head of a stack trace, and extensions,
 * which are made on request by a factory added under their name.
 */
#include "system/Device.h"

#include <gtest/gtest.h>

#include "base/Application.h"
#include "system/Extensions.h"

namespace karvo {
namespace {

TEST(Device, OnlyPhonesHaveAnArmProcessor) {
  for (const char* profile : {"linux", "browser"}) {
    EXPECT_EQ(Device(profile).profile().processorArchitecture.find("ARM"), std::string::npos) << profile;
  }
  EXPECT_EQ(Device("android-arm").profile().processorArchitecture, "ARM");
  EXPECT_THROW(Device("toaster"), std::invalid_argument);
}

TEST(Device, AStackNamesItselfFirst) { EXPECT_TRUE(getStackTrace().starts_with("StackTrace:\n\tat ")); }

// Before the application has an Extensions at all, create() already answers with null instead of
// failing.
TEST(Extensions, AnAbsentOneIsNull) {
  struct Answerer : ExtensionContext {
    Value call(const std::string& function, const std::vector<Value>& arguments) override {
      // The name and the first argument are joined as text, so "add" with 5 gives "add5".
      return function + arguments.at(0).text();
    }
  };
  Application app;
  EXPECT_FALSE(Extensions::create("com.example.games"));
  app.create<Extensions>().add("com.example.games", [](const std::string&) { return std::make_shared<Answerer>(); });
  EXPECT_EQ(Extensions::create("com.example.games")->call("add", {5}).text(), "add5");
}

}  // namespace
}  // namespace karvo
