#pragma once

#include <cstdint>

#include "net/packet/Forward.h"

namespace karvo {

// What the buttons in the chat's lines do. The lines change when the server tells of it.
void answerRequest(int32_t messageId, bool isWelcome);  // to join the clan
void joinTeam(const XMO_Legion_Arena_Message& invitation);
void refuseTeam(uint32_t teamId);

}  // namespace karvo
