#pragma once

namespace karvo {

// The screens and pop-ups that the lobby can open; start-up calls it once. Whoever builds one adds its line.
void registerLobbyScreens();

}  // namespace karvo
