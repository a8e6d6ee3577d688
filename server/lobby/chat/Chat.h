#pragma once

#include <cstdint>
#include <string>

namespace karvo {

class Lobby;
struct StoredPlayer;

// The longest line that a client can write: 125 characters of four bytes.
constexpr size_t longestChatLine = 500;

// In the chat that everybody shares.
void say(Lobby& lobby, const StoredPlayer& speaker, const std::string& text);

// A robot says it, the same one each time: to everybody, or with a clan only there. False where there is none.
bool letRobotSay(Lobby& lobby, uint32_t armyID, const std::string& text);

// Robots talk among themselves while a player is there.
void tickChat(Lobby& lobby);

}  // namespace karvo
