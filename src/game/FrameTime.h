#pragma once

#include <cstdint>

namespace karvo {

// Milliseconds from the start of the program to the start of this frame: the "now" of every countdown
// and deadline of the lobby. Seconds from the server become deadlines on it.
int64_t frameTime();

}  // namespace karvo
