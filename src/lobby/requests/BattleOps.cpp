/*
 * Sends what players do with team battles: LegionTeam for teams within a legion, GageTeam for
 * challenges between clans. A method fills in one message and gives it with the callbacks to
 * NetOp's request, which matches the answer against the class's table of replies. The invitation
 * is the exception: it goes out on the lobby session and expects no answer. The unprepare flag
 * belongs to the application and not to a request object, so it outlives the LegionTeam that was
 * used.
 */
#include "lobby/requests/BattleOps.h"

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Record.h"

namespace karvo::op {

const NetOp::Rules& LegionTeam::rules() const {
  // These replies are single result messages that serve both outcomes, hence Result with the
  // err_info field, where GageTeam has a separate message for success and for failure. A new
  // request needs its reply added here.
  static constexpr ReplyRule replies[] = {
      {&XMO_Team_Base_Join_Result::record, ReplyRule::Result, "err_info"},
      {&XMO_Team_Base_Prepare_Result::record, ReplyRule::Result, "err_info"},
      {&XMO_Team_Base_Leave_Result::record, ReplyRule::Result, "err_info"},
      {&XMO_Team_Base_Create_Result::record, ReplyRule::Result, "err_info"},
      {&XMO_Team_LegionVsLegion_Unprepare_Result::record, ReplyRule::Result, "err_info"},
      {&XMO_Team_Base_Refuse_Join_Result::record, ReplyRule::Result, "err_info"},
  };
  static constexpr Rules rules{"LegionTeam", Send::HasError, false, replies};
  return rules;
}

namespace {

std::vector<XMO_Map_Id> mapList(const std::vector<uint32_t>& ids) {
  std::vector<XMO_Map_Id> maps;
  // emplace_back returns the new element, so its id is set in place. Order and duplicates are
  // kept, and no ids give an empty list.
  for (const uint32_t id : ids) maps.emplace_back().map_id = id;
  return maps;
}

// Its type is local to this file, so other code can reach the flag through isUnPrepare and
// setUnPrepare alone.
struct UnPrepare {
  bool isOutstanding = false;
};

}  // namespace

LegionTeam::LegionTeam(Connection* connection, bool ignoreNetworkError)
    : NetOp(connection, {}, {}, ignoreNetworkError) {}

bool LegionTeam::isUnPrepare() { return Application::current()->ensure<UnPrepare>().isOutstanding; }
// One value for the whole application, whichever LegionTeam is in use. The login handler sets it
// back to false, so that an unprepare left unanswered by an earlier session does not hold back the
// next one.
void LegionTeam::setUnPrepare(bool value) { Application::current()->ensure<UnPrepare>().isOutstanding = value; }

// Static, and sent past request: there is no callback, no reply rule and no use of an object's own
// connection. Without a SessionManager nothing is sent.
void LegionTeam::inviteLegionTeam() {
  auto* sessions = SessionManager::instance();
  if (sessions) sessions->gamehallSession()->sendMessage(XMO_Team_Base_Invite());
}

void LegionTeam::createLegionTeam(uint32_t mapID, uint32_t activityID, uint32_t battleType,
                                  const std::vector<uint32_t>& mapIDs, Callback succeed, Callback failed) {
  XMO_Team_Base_Create message;
  message.activity_id = activityID;
  message.battle_type = battleType;
  message.cur_map_id = mapID;
  message.map_ids = mapList(mapIDs);
  request(message, std::move(succeed), std::move(failed));
}

void LegionTeam::joinLegionTeam(uint32_t teamID, const std::vector<uint32_t>& mapIDs, Callback succeed,
                                Callback failed) {
  XMO_Team_Base_Join message;
  // Ids are unsigned in the lobby but signed in the message. The cast keeps the bits, so
  // 4294967295 would go out as -1; the casts further down work in the same way.
  message.team_id = static_cast<int32_t>(teamID);
  message.map_ids = mapList(mapIDs);
  request(message, std::move(succeed), std::move(failed));
}

void LegionTeam::prepareLegionTeam(Callback succeed, Callback failed) {
  request(XMO_Team_Base_Prepare(), std::move(succeed), std::move(failed));
}

void LegionTeam::leaveLegionTeam(Callback succeed, Callback failed) {
  request(XMO_Team_Base_Leave(), std::move(succeed), std::move(failed));
}

void LegionTeam::unPrepareLegionTeam(Callback succeed, Callback failed) {
  // Sends the request and no more: the flag behind isUnPrepare is not touched here, so a caller
  // that needs it has to set it as well.
  request(XMO_Team_LegionVsLegion_Unprepare(), std::move(succeed), std::move(failed));
}

void LegionTeam::refuseJoinTeam(uint32_t teamID, Callback succeed, Callback failed) {
  XMO_Team_Base_Refuse_Join message;
  message.team_id = static_cast<int32_t>(teamID);
  request(message, std::move(succeed), std::move(failed));
}

const NetOp::Rules& GageTeam::rules() const {
  // Eight exchanges, each with one message for success and one for failure. The failure entries
  // name failed_description as the field with the text.
  static constexpr ReplyRule replies[] = {
      {&XMO_Team_Gage_Request_Succeed::record},
      {&XMO_Team_Gage_Request_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Accept_Succeed::record},
      {&XMO_Team_Gage_Accept_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Refuse_Succeed::record},
      {&XMO_Team_Gage_Refuse_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Start_Succeed::record},
      {&XMO_Team_Gage_Start_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Disband_Succeed::record},
      {&XMO_Team_Gage_Disband_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Quit_Succeed::record},
      {&XMO_Team_Gage_Quit_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Join_Succeed::record},
      {&XMO_Team_Gage_Join_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Team_Gage_Refuse_Join_Succeed::record},
      {&XMO_Team_Gage_Refuse_Join_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"GageTeam", Send::HasError, false, replies};
  return rules;
}

GageTeam::GageTeam(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

// Serves the messages that need nothing but a team_id. Request cannot be deduced from the
// arguments, so callers name it. The body stands in this source file, above its uses, and so can
// be instantiated from here only; a message used with it must be default-constructible and have a
// team_id.
template <class Request>
void GageTeam::requestTeam(uint32_t teamID, Callback succeed, Callback failed) {
  Request message;
  message.team_id = static_cast<int32_t>(teamID);
  request(message, std::move(succeed), std::move(failed));
}

// Names the clan to be challenged and not a team, so requestTeam does not fit.
void GageTeam::requestGageTeam(uint32_t armyID, Callback succeed, Callback failed) {
  XMO_Team_Gage_Request message;
  message.army_id = static_cast<int32_t>(armyID);
  request(message, std::move(succeed), std::move(failed));
}

void GageTeam::acceptGageTeam(uint32_t teamID, Callback succeed, Callback failed) {
  requestTeam<XMO_Team_Gage_Accept>(teamID, std::move(succeed), std::move(failed));
}
void GageTeam::refuseGageTeam(uint32_t teamID, Callback succeed, Callback failed) {
  requestTeam<XMO_Team_Gage_Refuse>(teamID, std::move(succeed), std::move(failed));
}
void GageTeam::startGageTeam(uint32_t teamID, Callback succeed, Callback failed) {
  requestTeam<XMO_Team_Gage_Start>(teamID, std::move(succeed), std::move(failed));
}
void GageTeam::disbandGageTeam(uint32_t teamID, Callback succeed, Callback failed) {
  requestTeam<XMO_Team_Gage_Disband>(teamID, std::move(succeed), std::move(failed));
}
void GageTeam::quitTeam(uint32_t teamID, Callback succeed, Callback failed) {
  requestTeam<XMO_Team_Gage_Quit>(teamID, std::move(succeed), std::move(failed));
}

// Its answers in the table are XMO_Team_Gage_Join_Succeed and XMO_Team_Gage_Join_Failed, whose
// names lack the Request of the message sent here.
void GageTeam::requestJoinGageTeam(uint32_t msgID, uint32_t teamID, Callback succeed, Callback failed) {
  XMO_Team_Gage_Request_Join message;
  message.msg_id = static_cast<int32_t>(msgID);
  message.team_id = static_cast<int32_t>(teamID);
  request(message, std::move(succeed), std::move(failed));
}

// Needs the message id besides the team's, like requestJoinGageTeam, and is therefore filled in by
// hand.
void GageTeam::refuseJoinGageTeam(uint32_t msgID, uint32_t teamID, Callback succeed, Callback failed) {
  XMO_Team_Gage_Refuse_Join message;
  message.msg_id = static_cast<int32_t>(msgID);
  message.team_id = static_cast<int32_t>(teamID);
  request(message, std::move(succeed), std::move(failed));
}

}  // namespace karvo::op
