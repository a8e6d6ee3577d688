#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>

#include "base/Handle.h"
#include "lobby/services/Service.h"
#include "lobby/services/StoreChannels.h"
#include "net/packet/Record.h"

namespace karvo {

class Connection;

// The player's account at a store: who is logged in there, and that somebody is while the game waits for it.
class PlatformImp {
 public:
  explicit PlatformImp(uint32_t channel);

  bool isSupport() const { return isSupport_; }
  bool InitSuccess() const { return isReady_; }
  // Who asks again and again, as the start does, has the store's login brought back when it was closed.
  bool LoginSuccess();
  void setLoginSuccess(bool isLoggedIn) { isLoggedIn_ = isLoggedIn; }

  void init();
  void login();
  void logOut();
  void switchAccount();
  void quit();
  void showFloatView(bool isShown);
  void pushPauseData(int isDeactivated);
  void submitExtendData(const std::vector<Value>& role);
  void doAddictionQuery();
  void onLogin(Connection* lobby);

  std::optional<std::string> open_id, session_id;  // of the last login at the store
  bool isToBeSwitch = false;                       // the next start asks for another account

 private:
  enum Status { PS_NORMAL, PS_SWITCH, PS_LOGIN };

  bool is(uint32_t number) const { return number_ == number; }
  std::optional<Value> call(const std::string& function, const std::vector<Value>& arguments = {}) const {
    return service_.call(channel_.prefix + function, arguments);
  }
  bool find();
  void onStatus(const std::string& code, const std::string& info);
  void onReady();
  void onLoginStatus(const Value& info);
  void onAccountChanged();
  void onLoginRefused();
  void loginLater();
  void getTopActivityName();
  void onLife(const std::string& event);
  void onAge(const Value& info);
  void offerRegistration();
  void onLobbyMessage(const MessagePtr& message);

  const uint32_t number_;
  const StoreChannel& channel_;
  Service service_;
  Handle events_;
  Handle nextLogin_;
  Handle lobbyMessages_;
  std::weak_ptr<Connection> lobby_;

  bool isSupport_ = false;
  bool isReady_ = false;
  bool isLoggedIn_ = false;
  bool wantsLogin_ = false;  // as soon as it is ready
  Status nCurrentStatu_ = PS_NORMAL;
  std::deque<int> pauseDatas_;  // the last two
  bool willCheckReLogin_ = false;
  int willCheckReLoginCount_ = 600;
  std::string lastLife_;  // what the application told last

  bool bUnderage_ = false;
  bool bHasCallRegister_ = false;
};

}  // namespace karvo
