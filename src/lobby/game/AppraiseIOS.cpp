/*
 * Sends the client version from the constructor, then waits for the bonus reply. That reply marks
 * the rating info in local storage and passes the new diamond and energy amounts to their themes.
 */
#include "lobby/game/AppraiseIOS.h"

#include "base/Configuration.h"
#include "engine/resource/LocalData.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/Energy.h"
#include "net/packet/Player.h"

namespace karvo::op {

const NetOp::Rules& AppraiseIOS::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_IOS_Appraise::record}};
  static constexpr Rules rules{"AppraiseIOS", Send::Quiet, false, replies};
  return rules;
}

AppraiseIOS::AppraiseIOS(Connection* connection) : NetOp(connection) {
  XMO_IOS_Appraise message;
  message.client_version = configuration().clientVersion;
  request(message);
}

void AppraiseIOS::onServerResponsed(const MessagePtr& message) {
  const auto bonus = as<XMO_IOS_Appraise>(message);
  // A message of another type leaves storage and balances untouched.
  if (!bonus) return;
  LocalData::saveString(LocalData::RATE_INFO, "0");
  removeAllSignal();
  // Both amounts replace the old ones instead of being added, and carry the same role_message_id.
  PlayerAccount::instance().setDiamond(bonus->current_money, bonus->role_message_id);
  Energy::instance().setEnergy(bonus->current_energy, bonus->role_message_id);
}

}  // namespace karvo::op
