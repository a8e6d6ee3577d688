#pragma once

#include <cstdio>
#include <deque>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Handle.h"
#include "base/Value.h"

namespace karvo {

struct Loopback;

// Stands where a telephone's services or a web platform's page would be, so that their editions run anywhere: it
// answers each call by a table, raises the events that follow on a later frame, and writes both down. It draws nothing.
class Loopbacks {
 public:
  static Loopbacks* instance();
  // Without a bundle identifier the device has no services. An empty trace is none.
  explicit Loopbacks(std::string bundleID, const std::filesystem::path& trace = {});
  ~Loopbacks();

  // For scripts and the console. Nothing when the command is none of these, else why it failed or "":
  //   status SERVICE CODE [LEVEL]       raises an event
  //   answer SERVICE FUNCTION [VALUE]   what a call brings from now on, an answer or an event; without a value nothing
  //   deactivate | activate             the game goes to the background, and comes back
  static std::optional<std::string> run(std::string_view command, std::string_view rest);

 private:
  friend struct Loopback;
  struct Event {
    std::weak_ptr<Loopback> service;
    std::string code, level;
  };

  void add(const std::vector<std::string>& names);
  Value call(Loopback& service, const std::string& function, const std::vector<Value>& arguments);
  void raiseLater(Loopback& service, std::string code, std::string level);
  void raise(Loopback& service, const std::string& code, const std::string& level);
  void write(const std::string& line) const;
  std::string account(int further = 0);

  std::string bundleID_;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> trace_{nullptr, std::fclose};
  std::map<std::string, std::shared_ptr<Loopback>, std::less<>> services_;
  std::deque<Event> events_;
  Handle delivery_;
  bool isSignedIn_ = false;
  double diamonds_ = 0;  // earned at the offer wall
};

}  // namespace karvo
