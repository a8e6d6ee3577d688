#pragma once

#include "net/packet/Shared.h"

// Clans, their news, and their teams.
namespace karvo {
#define ELEMENT PACKET_ELEMENT
#define MESSAGE PACKET_MESSAGE
#include "net/packet/Clan.def"

// What an entry of the clan's news tells: `msg_type` of XMO_Army_Message. The sender acts or asks.
enum ArmyNews : uint32_t {
  MSG_TYPE_CHITCHAT = 1,
  MSG_TYPE_REQUEST_RESEARCH_BUF = 2,
  MSG_TYPE_REQUEST_BONUS_BUF = 3,
  MSG_TYPE_REQUEST_JOIN = 4,
  MSG_TYPE_JOIN = 5,
  MSG_TYPE_PART = 6,
  MSG_TYPE_RESPONSED_JOIN = 7,  // the request with the same `msg_id` was accepted
  MSG_TYPE_REFUSE_JOIN = 8,
  MSG_TYPE_MODE_CHANGED = 9,  // `msg_matter` is "MODE,ICON"
  MSG_TYPE_KICK_OUT = 10,
  MSG_TYPE_ACCESS_CHANGED = 11,  // `msg_matter` is the new level
  MSG_TYPE_LEGION_NAME_CHANGED = 12,
  MSG_TYPE_LEGION_ANC_CHANGED = 13,
  MSG_TYPE_PLAYER_JOINED_ARMY = 101,  // withdraws the entry with the same `msg_id`
};

// What befell somebody in a clan while away: `msg_sub_type` of a kept message whose `msg_type` is LEGION_TYPE.
inline constexpr int32_t LEGION_TYPE = 1;
enum OfflineNews : int32_t { REFUSE_JOIN_TYPE = 1, KICK_OUT_TYPE = 2, ACCESS_CHANGED_TYPE = 3 };

// Of XMO_Army_Gage_Message: one clan challenges another. The first two begin an entry, the others change it.
enum GageNews : uint32_t {
  MSG_TYPE_GAGE_TEAM_REQUEST = 1,
  MSG_TYPE_GAGE_TEAM_BEREQUEST = 2,
  MSG_TYPE_GAGE_TEAM_CALLING = 3,
  MSG_TYPE_GAGE_TEAM_REFUSE = 4,
  MSG_TYPE_GAGE_TEAM_BEREFUSE = 5,
  MSG_TYPE_GAGE_TEAM_CLOSE = 6,
  MSG_TYPE_GAGE_TEAM_YOU_JOIN = 7,
  MSG_TYPE_GAGE_TEAM_YOU_REFUSE = 8,
  MSG_TYPE_GAGE_TEAM_FULL = 9,
  MSG_TYPE_GAGE_TEAM_READY = 10,
  MSG_TYPE_GAGE_TEAM_WIN = 11,
  MSG_TYPE_GAGE_TEAM_FAILED = 12,
  MSG_TYPE_GAGE_TEAM_DRAW = 13,
  MSG_TYPE_GAGE_TEAM_CLOSED = 14,
};

// Of XMO_Legion_Arena_Message and of the arena's results.
enum ArenaNews : uint32_t {
  MSG_TYPE_ELAMT_Establish = 1,
  MSG_TYPE_ELAMT_Invite = 2,
  MSG_TYPE_ELAMT_Join = 3,
  MSG_TYPE_ELAMT_Full = 4,
  MSG_TYPE_ELAMT_Refuse = 5,
  MSG_TYPE_ELAMT_Prepare = 6,
  MSG_TYPE_ELAMT_Battle = 7,
  MSG_TYPE_ELAMT_Win = 8,
  MSG_TYPE_ELAMT_Lose = 9,
  MSG_TYPE_ELAMT_Equal = 10,
  MSG_TYPE_ELAMT_Close = 11,
  MSG_TYPE_ELAMT_COMPLETE = 12,
};
}  // namespace karvo
