#pragma once

#include <functional>

#include "base/Application.h"

namespace karvo {

// The running battle, as the lobby controller reaches it; the battle state fills this and empties it again.
struct BattleHooks {
  static BattleHooks& instance() { return Application::current()->ensure<BattleHooks>(); }

  std::function<void()> finishGame;                                     // at its next end-of-game check
  std::function<void(bool isUnlinked, bool isNetworkError)> endBattle;  // at once
};

}  // namespace karvo
