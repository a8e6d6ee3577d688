#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

struct LoginAccount {
  std::string name{};
  std::string password{};
  std::string nickname{};  // stored after a success, unless empty
  bool rememberMe = true;
};

// Brings the connection online where needed, logs in, and follows the server's redirects. It starts in
// its constructor.
class Login {
 public:
  Login(Connection* connection, std::string serverAddress = {}, int serverPort = 0, LoginAccount account = {},
        Callback callbackWhenSucceed = {}, Callback callbackWhenFailed = {}, bool ignoreNetworkError = true);
  ~Login();
  Login(const Login&) = delete;
  Login& operator=(const Login&) = delete;

  void retry();
  void cancelAll();

 private:
  void request();
  void send(Connection& session);
  void onMessage(const MessagePtr& message);
  void onSucceeded(const MessagePtr& message);
  void redirect(const XMO_Login_Info& info);
  void onNetworkFailure(const std::string& text);
  void awaitConnection();

  std::weak_ptr<Connection> connection_;
  std::string serverAddress_;
  int serverPort_;
  LoginAccount account_;
  Callback succeed_;
  Callback failed_;
  bool ignoreNetworkError_;
  Handle hooks_[5];  // connected, disconnected, message, socket error, time-out
};

}  // namespace karvo::op
