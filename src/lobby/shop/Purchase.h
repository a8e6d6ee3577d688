#pragma once

#include <cstdint>

#include "base/Value.h"
#include "lobby/requests/GameDataManager.h"

namespace karvo {

// Asks the lobby for something that a tap pays for, as GameDataManager::requestData does. Where the player paid, the
// next thing is offered at once, and the second half of a double tap would buy that, too. So whoever has just paid
// pays nothing more for half a second: `failed` then runs before this returns, with an empty reply.
void purchase(GameDataManager::Kind kind, GameDataManager::Callback succeed, GameDataManager::Callback failed,
              Value::List paras, uint32_t payType = 1);

}  // namespace karvo
