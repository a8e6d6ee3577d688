#pragma once

struct SDL_Keysym;

namespace karvo {

// The game's code of a key of the keyboard; 0 for one that it does not know.
int keyCodeOf(const SDL_Keysym& key);

}  // namespace karvo
