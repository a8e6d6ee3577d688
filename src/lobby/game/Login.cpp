/*
 * Carries one login over a connection from the first attempt to the server's answer. request() is
 * the centre: offline it waits for the connection and is run again by retry(), online it
 * subscribes to messages and sends the account. onMessage() then ends in success, refusal or a
 * redirect, and the redirect goes back to waiting with a new address. The hooks hold the whole
 * progress, so dropping them stops the attempt. The address of the last redirect is shared by all
 * logins of the running application.
 */
#include "lobby/game/Login.h"

#include <algorithm>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Value.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/LocalData.h"
#include "lobby/requests/NetOp.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/PlatformIOS.h"
#include "net/Connection.h"
#include "net/Feature.h"
#include "net/packet/Player.h"
#include "net/packet/Record.h"
#include "net/web/Page.h"
#include "system/Clock.h"

namespace karvo::op {

namespace {

// Where the last redirect of this run led: the next one takes the next server of its list.
struct LastConnect {
  std::string ip;
  uint32_t port = 0;
};

// The order matters: the web platform's id wins over any device check. An Android device takes the
// same last line as an iOS one, and only a device that is neither reports UNKNOWN.
std::string applicationID() {
  const auto& config = configuration();
  if (config.isZOZevoduva) return ZOZevoduva::instance().APP_ID;
  if (!config.isIOSDevice && !config.isAndroidDevice) return "UNKNOWN";
  return GameCenterIOS::isSupport() ? GameCenterIOS::bundleID() : std::string();
}

}  // namespace

Login::Login(Connection* connection, std::string serverAddress, int serverPort, LoginAccount account,
             Callback callbackWhenSucceed, Callback callbackWhenFailed, bool ignoreNetworkError)
    : serverAddress_(std::move(serverAddress)),
      serverPort_(serverPort),
      account_(std::move(account)),
      succeed_(std::move(callbackWhenSucceed)),
      failed_(std::move(callbackWhenFailed)),
      ignoreNetworkError_(ignoreNetworkError) {
  // Only a weak reference is kept, so a login does not keep its connection alive. With a null or
  // expired connection request() returns at once and neither callback is called.
  if (connection) connection_ = connection->reference();
  request();
}

Login::~Login() = default;

// Stops listening but leaves the connection itself open. Neither callback runs after this until
// retry() subscribes again.
void Login::cancelAll() {
  for (auto& hook : hooks_) hook.reset();
}

void Login::retry() {
  cancelAll();
  request();
}

void Login::awaitConnection() {
  const auto session = connection_.lock();
  // One waiting hook is enough; a second would send the login twice. retry() drops this hook along
  // with the others, so it serves one connect.
  if (!session || hooks_[0]) return;
  hooks_[0] = session->signalConnected.add([this](Connection&) { retry(); });
}

void Login::request() {
  const auto session = connection_.lock();
  if (!session) return;
  // Errors and time-outs are heard before the online check, so that a failing connect() below is
  // reported as well.
  hooks_[3] = session->signalSocketError.add(
      [this](Connection&, const std::string& error) { onNetworkFailure("Network connection error: " + error); });
  hooks_[4] = session->signalTimeout.add([this](Connection&) { onNetworkFailure(ERROR_TIMEOUT); });
  if (!session->isOnline()) {
    awaitConnection();
    // Connects only when nobody else has begun to. A connection that is already being set up is
    // just waited for.
    if (!session->isAvailable() && session->state() != Connection::STATE_CONNECTING) {
      session->connect(serverAddress_, serverPort_);
    }
    return;
  }
  hooks_[1] = session->signalDisconnected.add([this](Connection&) { onNetworkFailure(ERROR_DISCONNECTED); });
  hooks_[2] = session->signalMessageArrival.add([this](Connection&, const MessagePtr& message) { onMessage(message); });
  send(*session);
}

void Login::send(Connection& session) {
  const auto& config = configuration();
  XMO_Login login;
  login.mac_address = Feature::getMacAddress();
  login.account_name = account_.name;
  login.account_pass = account_.password;
  login.device_id = Feature::getAccountNumber();
  // The page's openid and openkey take the place of the account's name and password filled in
  // above.
  if (config.isZOZevoduva) {
    const auto& page = ZOZevoduva::instance();
    login.account_name = page.openid;
    login.account_pass = page.openkey;
  }
  login.client_version = config.clientVersion;
  login.app_id = applicationID();
  if (const auto* clock = Clock::instance()) login.time_zone_minutes = clock->zoneOffsetMinutes();
  login.device_language = LTOption::getCurrentLanguageCode();
  // Account type and info are sent only when the platform has an open id; a missing session id
  // goes out as an empty string.
  if (const auto channelID = PlatformIOS::open_id().value_or(""); !channelID.empty()) {
    login.account_type = config.PACKAGE_PLATFORM;
    login.account_info =
        writeJson(Value::Object{{"open_id", channelID}, {"session_id", PlatformIOS::session_id().value_or("")}});
  }
  session.sendMessage(login);
}

void Login::onMessage(const MessagePtr& message) {
  if (as<XMO_Login_Succeed>(message.get())) {
    onSucceeded(message);
  } else if (const auto refusal = as<XMO_Login_Failed>(message)) {
    cancelAll();
    // The callback is copied before the call, because it may destroy this Login and its members
    // with it.
    const auto callback = failed_;
    if (callback) callback({.message = message, .text = refusal->failed_description});
  } else if (const auto info = as<XMO_Login_Info>(message)) {
    redirect(*info);
  }
}

void Login::onSucceeded(const MessagePtr& message) {
  cancelAll();
  if (account_.rememberMe && !account_.nickname.empty()) {
    LocalData::saveString(LocalData::ROLE_NICKNAME, account_.nickname);
  }
  // The weak reference is copied for the same reason as the callback: after the success callback
  // no member is touched, and the connection is looked up anew since the callback may have ended
  // it.
  const auto weak = connection_;
  if (const auto session = weak.lock()) {
    XMO_Set_Language language;
    language.lang = LocalData::loadString(LocalData::LANGUAGE_CODE);
    // A language that the player has stored wins over the current one.
    if (language.lang.empty()) language.lang = LTOption::getCurrentLanguageCode();
    session->sendMessage(language);
  }
  const auto callback = succeed_;
  if (callback) callback({.message = message});
  const auto session = weak.lock();
  if (session && configuration().PACKAGE_PLATFORM != 0) PlatformIOS::onLogin(session.get());
}

void Login::redirect(const XMO_Login_Info& info) {
  auto& last = Application::current()->ensure<LastConnect>();
  LastConnect next{info.login_ip, info.login_port};
  const auto& servers = info.server_list;
  const auto same = std::find_if(servers.begin(), servers.end(), [&](const auto& server) {
    return server.login_ip_b == last.ip && server.login_port_b == last.port;
  });
  // Walks round the list from the last address used. With servers A, B and C, a last redirect to B
  // now leads to C, and one to C leads back to A. If the last address is not in the list, login_ip
  // and login_port are taken.
  if (same != servers.end()) {
    const auto& server = same + 1 == servers.end() ? servers.front() : *(same + 1);
    next = {server.login_ip_b, server.login_port_b};
  }
  last = next;
  serverAddress_ = next.ip;
  serverPort_ = static_cast<int>(std::min(next.port, 65536u));  // one too many fails like a closed port
  configuration().replaceServerAddress = serverAddress_;
  const auto session = connection_.lock();
  session->closeConnection();
  // The hook is placed before connect(), so the new connection cannot come up unheard. It then
  // leads through retry() to the same account being sent to the new server.
  awaitConnection();
  session->connect(serverAddress_, serverPort_);
}

void Login::onNetworkFailure(const std::string& text) {
  cancelAll();
  const auto callback = failed_;
  // With ignoreNetworkError, the default, a network failure ends the attempt silently; a refusal
  // by the server is still reported.
  if (!ignoreNetworkError_ && callback) callback({.text = "[LOGIN] " + text});
}

}  // namespace karvo::op
