#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Value.h"

namespace karvo {

// How the service of one store differs from the others. The bits name what only some have.
struct StoreChannel {
  enum Trait : uint32_t {
    SWITCHES = 1 << 0,          // another account may log in
    SWITCH_WAITS = 1 << 1,      // and is asked for again when the player comes back without one
    SWITCH_EVENT = 1 << 2,      // and has an event of its own
    LOGOUT_EVENT = 1 << 3,      //
    TOP = 1 << 4,               // tells which screen is on top
    EXIT_EVENT = 1 << 5,        // its exit screen ends the game
    FLOAT = 1 << 6,             // has a toolbar that floats over the game
    NEWER = 1 << 7,             // wants the role's data, shows the toolbar after each login, and minds its own pauses
    QUIET_LOGIN = 1 << 8,       // a login that is under way leaves the state as it was
    STAYS = 1 << 9,             // leaving the game does not log out
    LIFE = 1 << 10,             // is told how the application lives
    ADDICTION = 1 << 11,        // knows how old the player is
    WAITS_FOR_LOGIN = 1 << 12,  // does not log in by itself once it is ready
  };
  bool has(uint32_t trait) const { return traits & trait; }

  std::string extension;
  std::string prefix;  // of its functions
  std::string events;  // before the names of its events
  std::string logout;
  uint32_t traits = 0;
  int reloginTick = 600;     // questions for the login between two looks at the screen on top
  std::vector<Value> start;  // what it is told at first, behind the application's id and key
};

// By its number, 1 to 16; null for all others.
const StoreChannel* storeChannel(uint32_t number);

}  // namespace karvo
