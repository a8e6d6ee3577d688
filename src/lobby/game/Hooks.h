#pragma once

namespace karvo {

// Lower libraries ask for the player, the tutorial and the lobby's state; start-up calls this once.
void fillLobbyHooks();

// What the lobby server sends unasked, applied to the lobby controller before any listener hears of it.
// Part of the above.
void registerLobbyPushes();

}  // namespace karvo
