#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Value.h"

namespace karvo::analytics {

// What only the service that was made last hears of: it counts levels and battles by itself.
struct AnalticsEvent {
  enum Type {
    RANK_LEVEL_UP,
    PLAYER_LEVEL_UP,
    BATTLE_RESULT,
    FACEBOOK_INVITE,
    BATTLE_BEGIN,
    BATTLE_END,
    HAS_USER_EXSIT
  };
  Type type;
  Value data = {};
};

// A service that wants to know how the game is played. Where the device lacks it, nothing reaches it.
class Implementor {
 public:
  virtual ~Implementor() = default;
  bool isSupported() const { return isSupported_; }

  virtual void init() {}       // at every start-up: looks for the device's half, and begins a session
  virtual void terminate() {}  // before the next one
  virtual void start(const std::string& /*account*/, const std::string& /*nickName*/, uint32_t /*rankLevel*/) {}
  virtual void stop() {}  // another role of the player is to come
  virtual void logEventExec(const std::string& /*event*/, const Value& /*parameters*/) {}
  virtual void handleEvent(const AnalticsEvent& /*event*/) {}
  virtual void connectToFacebook() {}
  virtual void buyMedal(const std::string& /*pack*/, uint32_t /*diamonds*/) {}
  virtual void logEvent_PlayerLevelUp() {}

 protected:
  bool isSupported_ = false;
};

// Those of a set of bits, in their order: 1 Flurry, 2 Fuseboxx, 4 TalkingData, 8 MobileAppTracker.
std::vector<std::unique_ptr<Implementor>> makeImplementors(uint32_t bits);

std::unique_ptr<Implementor> makeFlurry();
std::unique_ptr<Implementor> makeFuseboxx();
std::unique_ptr<Implementor> makeTalkingData();
std::unique_ptr<Implementor> makeMobileAppTracker();

}  // namespace karvo::analytics
