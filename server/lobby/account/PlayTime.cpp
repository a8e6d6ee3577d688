// Children are told when they have played for long. A store's edition says who is one.

#include "base/ConstTypes.h"
#include "net/packet/Social.h"
#include "server/lobby/Player.h"

namespace karvo {

namespace {

constexpr uint32_t adult = 2;  // of XMO_Anti_Addiction's player_status
constexpr uint32_t tired = 3 * ARY_TYPE::HOURS_TO_SECONDS, exhausted = 5 * ARY_TYPE::HOURS_TO_SECONDS;
constexpr uint32_t rest = 5 * ARY_TYPE::HOURS_TO_SECONDS;  // after which the count begins anew

}  // namespace

void tickPlayTime(Lobby& lobby) {
  for (const uint32_t role : lobby.online()) {
    auto& peer = *lobby.find(role);
    const auto& player = *lobby.world.player(role);
    if (!peer.isChild) continue;
    const uint32_t played = player.online_time - player.played_before + lobby.secondsSince(player.login_at);
    XMO_Anti_Addiction warning;
    warning.anti_status = played >= exhausted ? 2 : played >= tired ? 1 : 0;
    if (warning.anti_status <= peer.playWarning) continue;
    peer.playWarning = warning.anti_status;
    peer.send(warning);
  }
}

void addPlayTimeRules(Lobby& lobby) {
  lobby.take<XMO_Anti_Addiction>([](Call& call, const XMO_Anti_Addiction& ask) {
    auto& [host, peer, player] = call;
    peer.isChild = ask.player_status < adult;
    // Before the last long rest; the login has already been noted.
    if (player.login_at >= player.logout_at + rest) player.played_before = player.online_time;
  });
}

}  // namespace karvo
