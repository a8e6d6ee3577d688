#pragma once

#include <functional>

#include "lobby/requests/GameDataManager.h"

namespace karvo {

// Asks the lobby for something that the player waits for: the waiting view lies over the screen until the answer is
// there. `done` follows a success; a refusal shows its own dialog.
void requestWaiting(GameDataManager::Kind kind, Value::List paras = {}, std::function<void()> done = {});

}  // namespace karvo
