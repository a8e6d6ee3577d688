#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/ConstTypes.h"

namespace karvo {

// A reward that flashes in the middle of the lobby. One is shown at a time.
class HighLight {
 public:
  virtual ~HighLight() = default;
  virtual bool isLoaded() const = 0;
  virtual bool isShown() const = 0;
  virtual void show() = 0;    // and applies its reward to the top bar; starts closeCountdown
  virtual void remove() = 0;  // runs its callback
};

class HighLights {
 public:
  using Callback = std::function<void()>;
  using Create = std::function<std::shared_ptr<HighLight>(const std::string& kind, double number, uint32_t id,
                                                          uint32_t serial, Callback callback)>;
  static HighLights& instance();

  Create create;                                    // the screen's; while there is none, rewards come without a flash
  std::vector<std::shared_ptr<HighLight>> waiting;  // the first one is shown, or the next

  static constexpr int REMOVEHL_COUNT_DOWN = 2500;  // how long a reward highlight stays
  int64_t closeCountdown = NO_COUNTDOWN;            // of the one on screen

  // The kind is a number style, or "tank", "pattern", "decal", "person", "legion", "mc" or "tech". Outside
  // the lobby nothing is made, and the callback never runs.
  void createHighLight(const std::string& kind, double number, uint32_t id = 0, uint32_t serial = NOT_SET,
                       Callback callback = {});
  void updateRemoveHL(int64_t delta);
  // The one on screen has had its time.
  void showNext();
  // The lobby closes: all of them end.
  void clear();

 private:
  void queue(const std::shared_ptr<HighLight>& highLight);
};

}  // namespace karvo
