#pragma once

#include <string>

#include "base/Handle.h"

namespace karvo {

// The option --battle: joins a battle once, as soon as the lobby stands, by the requests that a player's taps make.
class BattleWish {
 public:
  explicit BattleWish(std::string wish);

 private:
  void lookForLobby();
  void join() const;

  std::string map_;
  int type_;
  Handle hook_;
};

}  // namespace karvo
