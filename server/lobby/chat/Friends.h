#pragma once

#include <cstdint>

namespace karvo {

class Lobby;
struct StoredPlayer;

// The player no longer has an account in a social network. What friends gave stays counted.
void forgetSocialAccount(Lobby& lobby, StoredPlayer& player);

}  // namespace karvo
