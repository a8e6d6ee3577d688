/*
 * Builds the requests that bind, switch, look up and clear accounts, and the claim of the starter
 * money. Each class tells NetOp through rules() which replies it takes and how it sends. Register,
 * ChangeRole and AccountIOS send from their constructors, so their callbacks have to be passed
 * there; GcOp and Rookie are made first and take callbacks with each call. Register and Rookie
 * override onServerResponsed to look at a reply before NetOp handles it.
 */
#include "lobby/requests/AccountOps.h"

#include "base/Configuration.h"
#include "engine/resource/LocalData.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/Feature.h"
#include "net/packet/Player.h"
#include "net/packet/Record.h"
#include "system/Device.h"
#include "system/Files.h"

namespace karvo::op {

const NetOp::Rules& Register::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Register_Succeed::record},
      {&XMO_Register_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  // Static because rules() returns a reference, which has to outlive the call.
  static constexpr Rules rules{"Register", Send::Loud, false, replies};
  return rules;
}

Register::Register(Connection* connection, std::string accountName, std::string accountPassword,
                   std::string nationality, std::string gcNickname, Callback succeed, Callback failed,
                   bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError),
      accountName_(std::move(accountName)),
      accountPassword_(std::move(accountPassword)) {
  XMO_Register message;
  message.account_name = accountName_;
  message.account_password = accountPassword_;
  message.nationality = std::move(nationality);
  // Tests the message's own field, since the parameter has just been moved from. Without a Device
  // the nationality stays empty.
  if (const auto* device = Device::instance(); device && message.nationality.empty()) {
    message.nationality = device->language();
  }
  message.account_nickname = std::move(gcNickname);
  // Sent from the constructor's body, where the NetOp part is complete and virtual calls already
  // reach Register's overrides.
  request(message);
}

void Register::onServerResponsed(const MessagePtr& message) {
  // The name and password kept since the constructor are stored on success alone, so a failed
  // registration leaves the earlier stored account as it was. Storing comes before NetOp handles
  // the reply.
  if (as<XMO_Register_Succeed>(message.get())) {
    LocalData::saveString(LocalData::ACCOUNT_NAME, accountName_);
    Secrets::save("ACCOUNT_PASSWORD", accountPassword_);
  }
  NetOp::onServerResponsed(message);
}

const NetOp::Rules& ChangeRole::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Login_Succeed::record},
      {&XMO_Login_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"ChangeRole", Send::HasError, false, replies};
  return rules;
}

ChangeRole::ChangeRole(Connection* connection, std::optional<std::string> accountName, Callback succeed,
                       Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {
  XMO_Switch_Role message;
  message.mac_address = Feature::getMacAddress();
  message.account_name = std::move(accountName);
  message.client_version = configuration().clientVersion;
  request(message);
}

const NetOp::Rules& AccountIOS::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_IOS_Account_Info::record}};
  static constexpr Rules rules{"AccountIOS", Send::Quiet, false, replies};
  return rules;
}

AccountIOS::AccountIOS(Connection* connection, const std::string& gameCenterID, Callback succeed, Callback failed,
                       bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {
  // A missing connection is reported even when network errors are ignored; being offline is
  // reported only when they are not, so by default neither callback runs then. Both reports are
  // made inside the constructor: a failure callback must not rely on the caller already holding
  // the new object.
  if (!connection) {
    if (failed_) failed_({.text = "Lost connection."});
  } else if (!isOnline()) {
    if (!ignoreNetworkError_ && failed_) failed_({.text = getErrorText(ERROR_OFFLINE)});
  } else {
    XMO_IOS_AccountGetInfo message;
    message.GameCenterID = gameCenterID;
    send(message);
  }
}

const NetOp::Rules& GcOp::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Gc_Check_Succeed::record}, {&XMO_Gc_Clean_Succeed::record}};
  static constexpr Rules rules{"GcOp", Send::HasError, false, replies};
  return rules;
}

GcOp::GcOp(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

void GcOp::checkGc(const std::string& account, Callback succeed, Callback failed) {
  XMO_Gc_Check message;
  message.gc_account = account;
  // Passes Send::Quiet for this one request in place of the class's HasError; cleanGc keeps the
  // class's way.
  request(message, std::move(succeed), std::move(failed), Send::Quiet);
}

void GcOp::cleanGc(const std::string& account, Callback succeed, Callback failed) {
  XMO_Gc_Clean message;
  message.gc_account = account;
  request(message, std::move(succeed), std::move(failed));
}

const NetOp::Rules& Rookie::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Get_Rookie_Money_Succeed::record},
      {&XMO_Get_Rookie_Money_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Rookie", Send::Standard, false, replies};
  return rules;
}

Rookie::Rookie(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

void Rookie::getRookieMoney(uint32_t type, Callback succeed, Callback failed) {
  XMO_Get_Rookie_Money message;
  message.type = type;
  // A request that was not accepted leaves type_ alone, so a reply still on its way is matched
  // against the type that was really sent.
  if (request(message, std::move(succeed), std::move(failed))) type_ = type;
}

void Rookie::onServerResponsed(const MessagePtr& message) {
  // Two requests may wait at once: what was granted tells whose reply this is.
  const auto reply = as<XMO_Get_Rookie_Money_Succeed>(message);
  // With type_ 1, a reply of money 50 and fund 0 belongs to the other claim: it is dropped here
  // and this object goes on waiting. Type 0 is judged by money, any other type by fund. A failed
  // reply is no XMO_Get_Rookie_Money_Succeed, so it skips the test and reaches NetOp.
  if (reply && (type_ == 0 ? reply->money : reply->fund) == 0) return;
  NetOp::onServerResponsed(message);
}

}  // namespace karvo::op
