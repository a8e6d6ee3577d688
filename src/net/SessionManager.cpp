/*
 * Owns the lobby and battle connections and turns their failures into keys of the string table.
 * The constructor sets up both sessions and lets the listeners join the lobby; hook ties three
 * signals of each session to fail, which informs the game's hooks and emits the matching error
 * signal. The destructor takes this apart in an order that keeps closing sessions from reporting
 * errors.
 */
#include "net/SessionManager.h"

#include <stdexcept>

#include "base/Application.h"
#include "base/Configuration.h"
#include "net/NetHooks.h"
#include "net/web/Page.h"

namespace karvo {

SessionManager* SessionManager::instance() { return Application::find<SessionManager>(); }

SessionManager& SessionManager::createInstance() { return Application::current()->create<SessionManager>(); }

Connection* SessionManager::lobby() {
  auto* sessions = instance();
  return sessions ? sessions->gamehallSession() : nullptr;
}

bool SessionManager::isLobbyOnline() {
  const auto* session = lobby();
  return session && session->isOnline();
}

SessionManager::SessionManager()
    : gamehall_(Connection::CONNECTION_TYPE_PRIMARY), gameplay_(Connection::CONNECTION_TYPE_BATTLE) {
  // Catches an instance built directly beside the application's own.
  if (instance()) throw std::logic_error("SessionManager is a singleton");
  hook(gamehall_);
  const auto& hooks = NetHooks::instance();
  if (hooks.initiateListeners) hooks.initiateListeners(gamehall_);
  const auto& config = configuration();
  if (config.isZOZevoduva) GameServerMessager::initiate(gamehall_);
  // Battle frames are binary; on Android they also go uncompressed.
  gameplay_.packageFlags(MESSAGE_FLAG_BINARY | (config.isAndroidDevice ? MESSAGE_FLAG_NOT_DEFLATE : 0));
  hook(gameplay_);
}

SessionManager::~SessionManager() {
  const auto& hooks = NetHooks::instance();
  if (hooks.terminateListeners) hooks.terminateListeners();
  GameServerMessager::terminate();
  // The handles must go before the sessions are disposed of, or closing them could still call fail
  // on an object that is ending.
  hooks_.clear();
  gamehall_.dispose();
  gameplay_.dispose();
}

void SessionManager::hook(Connection& session) {
  hooks_.push_back(session.signalDisconnected.add([this](Connection& s) { fail(s, "NETWORK_ERROR_DISCONNECTED"); }));
  hooks_.push_back(session.signalSocketError.add([this](Connection& s, const std::string&) {
    // The same signal means a lost connection once the session is online, and a failed attempt
    // before that. Timeouts are split likewise.
    fail(s, s.isOnline() ? "NETWORK_ERROR_DISCONNECTED" : "NETWORK_ERROR_CONNECT_FAILED");
  }));
  hooks_.push_back(session.signalTimeout.add([this](Connection& s) {
    fail(s, s.isOnline() ? "NETWORK_ERROR_CONNECTION_TIMEOUT" : "NETWORK_ERROR_CONNECTING_TIMEOUT");
  }));
}

// A battle session lost while online gives "NETWORK_ERROR_DISCONNECTED_BATTLE" and leaves the
// login alone. A lobby failure logs the player off first, so those who listen to gamehallNetError
// find that done.
void SessionManager::fail(Connection& session, const std::string& key) {
  const auto& hooks = NetHooks::instance();
  const bool isBattle = &session == &gameplay_;
  if (isBattle) {
    gameplayNetError.execute(key + "_BATTLE");
  } else {
    if (hooks.onPlayerLogoff) hooks.onPlayerLogoff(key);
    gamehallNetError.execute(key);
  }
  if (hooks.pushNetErrorLog) hooks.pushNetErrorLog(isBattle);
}

void SessionManager::flush() {
  for (auto* session : {&gamehall_, &gameplay_}) {
    if (session->isOnline()) session->flush();
  }
}

}  // namespace karvo
