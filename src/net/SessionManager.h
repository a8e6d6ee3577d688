#pragma once

#include <string>
#include <vector>

#include "net/Connection.h"

namespace karvo {

// The two sessions of the game. Made afresh at every start-up.
class SessionManager {
 public:
  static SessionManager* instance();
  // An earlier instance ends first, without any signal.
  static SessionManager& createInstance();
  static Connection* lobby();  // null before there is an instance
  static bool isLobbyOnline();

  SessionManager();
  ~SessionManager();

  Connection* gamehallSession() { return &gamehall_; }  // the lobby
  Connection* gameplaySession() { return &gameplay_; }  // the battle

  // Writes out what the online sessions have queued; once a frame.
  void flush();

  // A session failed; the text is a key of the string table.
  Signal<const std::string&> gamehallNetError{"SessionManager.gamehallNetError"};
  Signal<const std::string&> gameplayNetError{"SessionManager.gameplayNetError"};

 private:
  void hook(Connection& session);
  void fail(Connection& session, const std::string& key);

  Connection gamehall_;
  Connection gameplay_;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
