/*
 * Applies clan replies to the lobby's models. Each function reads the typed record out of the
 * reply and writes it to the shared ClanRecords, Corps or PlayerAccount, or corrects the record
 * itself; none of them uses the request's parameters.
 */
#include <algorithm>

#include "base/Value.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "net/ServerLog.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

void reply::onArmyCreated(const op::Reply& reply, const Value::List&) {
  ClanRecords::instance().army = reply.as<XMO_Army_Create_Succeed>();
  if (!PlayerAccount::instance().roleFlag(op::RoleFlags::ARMY_AVATAR_SHOWED))
    PlayerAccount::instance().setFirstArmyFlagsTrue();
  // The bonus mark is only ever raised here: a reply without it leaves the player's own mark as it
  // was.
  if (ClanRecords::instance().army->has_join_army_bonus && PlayerAccount::player()) {
    PlayerAccount::player()->has_join_army_bonus = ClanRecords::instance().army->has_join_army_bonus;
  }
}

// The clan model has this clan already; only the exploits are of the asked period.
void reply::onMyArmy(const op::Reply& reply, const Value::List&) {
  const auto army = reply.as<XMO_Army_Info>();
  auto& corps = Corps::instance();
  if (corps.info) corps.info->total_exploit = army->total_exploit;
  for (const auto& member : corps.members) {
    // Members are matched by role_id. One that the reply lacks keeps its former score, and one
    // that only the reply has is not added: with 1 and 2 in the model and 2 and 3 in the reply,
    // only 2 changes.
    const auto told = std::find_if(army->members.begin(), army->members.end(),
                                   [&](const auto& other) { return other.role_id == member->role_id; });
    if (told != army->members.end()) member->exploit_score = told->exploit_score;
  }
}

// Screens keep the message that the callbacks got, and draw icon 1 where the server sent none.
void reply::afterHistory(const op::Reply& reply, const Value::List&) {
  const auto history = reply.as<XMO_Legion_Arena_Result_Messages>();
  // The record is changed in place, so whoever holds the same message sees the new icon.
  if (history->army_icon == 0) {
    history->army_icon = 1;
    ServerLog::pushLog(ServerLog::TYPE_ERROR, "XMO_Legion_Arena_Result_Messages", "army_icon is 0!");
  }
  for (auto& result : history->result_messages) {
    // Each result is mended and logged by itself: icons 0, 4, 0 become 1, 4, 1 and leave two log
    // entries.
    if (result.match_army_icon != 0) continue;
    result.match_army_icon = 1;
    ServerLog::pushLog(ServerLog::TYPE_ERROR, "XMO_Legion_Arena_Result_Messages_result_messages_result_message",
                       "match_army_icon is 0!");
  }
}

}  // namespace karvo
