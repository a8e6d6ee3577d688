/*
 * Keeps clans alive with robots, from a tick that covers the time since the previous one. Every
 * eight seconds open join requests are accepted where no player may admit, and by the minute of a
 * clan's age one more robot may come in. A request posted by recruit waits among the army's
 * messages until it is answered. onlineStateOf works out a robot's presence from its id and the
 * hour alone.
 */
#include "server/lobby/clan/Company.h"

#include <algorithm>

#include "server/lobby/Lobby.h"
#include "server/lobby/clan/Clans.h"

namespace karvo {

namespace {

constexpr uint32_t answerSeconds = 8;
constexpr uint32_t recruitSeconds = 60;
constexpr size_t recruitsUpTo = 10;  // members

// Whether one who may do so much at least is no robot.
bool hasPlayer(Lobby& lobby, const StoredArmy& army, uint32_t access) {
  return std::any_of(army.members.begin(), army.members.end(), [&](const auto& member) {
    return member.access >= access && !lobby.world.player(member.role_id)->is_robot;
  });
}

// Players decide for themselves who may come, where they have a say in it.
void answerRequests(Lobby& lobby, StoredArmy& army) {
  if (hasPlayer(lobby, army, clan::MayAdmit)) return;
  const auto* leader = lobby.world.player(army.members.front().role_id);
  // Ids are gathered first, as acceptRequest may change the army and with it the messages being
  // walked.
  std::vector<int32_t> open;
  for (const auto& message : army.messages) {
    if (message.msg_type == MSG_TYPE_REQUEST_JOIN) open.push_back(message.msg_id);
  }
  for (const int32_t request : open) acceptRequest(lobby, army, *leader, request);
}

}  // namespace

void tickCompany(Lobby& lobby, uint32_t previous) {
  const uint32_t now = lobby.now();
  for (auto& army : lobby.world.armies) {
    if (now / answerSeconds != previous / answerSeconds) answerRequests(lobby, army);
    // Whole minutes of the clan's age: created at 100, a tick from 159 to 160 goes from 0 to 1. If
    // created after previous, the subtraction wraps, so the test below discards it.
    const bool isTime = (now - army.created_at) / recruitSeconds != (previous - army.created_at) / recruitSeconds;
    if (lobby.isLively && previous >= army.created_at && isTime && army.members.size() < recruitsUpTo &&
        hasPlayer(lobby, army, clan::Member)) {
      recruit(lobby, army);
    }
  }
}

bool recruit(Lobby& lobby, StoredArmy& army) {
  if (army.army_mode == clan::Closed || army.members.size() >= memberLimit) return false;
  for (auto& robot : lobby.world.players) {
    const bool hasAsked = std::any_of(army.messages.begin(), army.messages.end(), [&](const auto& message) {
      return message.msg_type == MSG_TYPE_REQUEST_JOIN && message.sender_id == robot.role_id;
    });
    if (!robot.is_robot || robot.army_id || hasAsked) continue;
    if (army.army_mode == clan::Public) addMember(lobby, army, robot, clan::Member);
    postNews(lobby, army, army.army_mode == clan::Public ? MSG_TYPE_JOIN : MSG_TYPE_REQUEST_JOIN, robot);
    lobby.world.hasChanged = true;
    return true;
  }
  return false;
}

uint32_t onlineStateOf(const Lobby& lobby, const StoredPlayer& player) {
  if (!player.is_robot) return lobby.isOnline(player.role_id);
  const uint32_t hour = lobby.now() / 3600;
  // The same for a whole hour: moods 0 to 2 are there, 3 is in battle, 4 to 9 are away.
  const uint32_t mood = ((player.role_id * 31 + hour) * 2'654'435'761u >> 16) % 10;
  return mood < 3 ? 1 : mood == 3 ? 2 : 0;
}

}  // namespace karvo
