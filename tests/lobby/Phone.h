/*
 * Adds a pretended telephone to the lobby fixture. The method become sets the device and creates
 * Extensions, after which serve can register a FakeService under an extension's name; the test
 * keeps the same object to prepare answers and read the calls.
 */
#pragma once

#include "system/Device.h"
#include "system/Extensions.h"
#include "tests/lobby/Lobby.h"

namespace karvo {

// Writes down each call and answers by a table; a function whose answer is "throw" fails.
struct FakeService : ExtensionContext {
  Value call(const std::string& function, const std::vector<Value>& arguments) override {
    calls.push_back(function + writeJson(arguments));
    // The call is written down before this, so a failing one is still in take. A function without
    // an entry gets a default Value as its answer.
    if (answers[function].same("throw")) throw std::runtime_error(function);
    if (const auto event = events.find(function); event != events.end()) signalStatus.execute(event->second, "");
    return answers[function];
  }
  std::vector<std::string> take() { return std::exchange(calls, {}); }

  std::map<std::string, Value> answers;
  std::map<std::string, std::string> events;  // that come within the call
  std::vector<std::string> calls;
};

class Phone : public Lobby {
 public:
  void become(const std::string& device) {
    world.app.create<Device>(device);
    configuration().isAndroidDevice = device == "android-arm";
    configuration().isIOSDevice = device == "ios";
    configuration().isMobileDevice = true;
    world.app.create<Extensions>();
  }
  std::shared_ptr<FakeService> serve(const std::string& name) {
    auto service = std::make_shared<FakeService>();
    // Whatever argument the factory is given, it returns this one object, so all users share its
    // calls and answers.
    Extensions::instance()->add(name, [service](const std::string&) { return service; });
    return service;
  }
  std::shared_ptr<FakeService> serveGames(const std::string& name = "com.zarn.AirGooglePlayGamesService") {
    auto games = serve(name);
    games->answers = {{"getAppName", "com.karvo.tanks"},
                      {"isLogin", true},
                      {"getActivePlayerName", Value::Object{{"name", "Ada"}, {"ID", "G1"}}}};
    return games;
  }
  void statistics(const std::string& members) { reply<XMO_State_Data>(R"({"role_id": 7, )" + members + "}"); }
};

}  // namespace karvo
