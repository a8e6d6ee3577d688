#pragma once

#include <cstdint>
#include <vector>

#include "net/packet/Clan.h"

namespace karvo {

class Lobby;
struct StoredArmy;
struct StoredPlayer;
struct Team;

// What clans hear of their teams and of challenges, besides their stored news. Teams do not outlive the host, nor does
// this.
struct ClanNews {
  struct AboutTeam {
    XMO_Legion_Arena_Message entry;
    // Whoever answered an invitation reads the answer in its place, and not the entry that tells the others.
    struct Answer {
      uint32_t role_id = 0;
      ArenaNews kind = MSG_TYPE_ELAMT_Join;
    };
    std::vector<Answer> answers;
    uint32_t hiddenFrom = 0;
    std::vector<uint32_t> fighting;  // the players whose battle is not over
  };
  struct Challenge {
    XMO_Army_Gage_Message entry;
    size_t step = 0;
  };
  std::vector<AboutTeam> teams;
  std::vector<Challenge> challenges;
};

// A new invitation to the team takes the place of the one before.
void postInvitation(Lobby& lobby, Team& team);
void postAnswer(Lobby& lobby, const Team& team, const StoredPlayer& from, ArenaNews answer);
// The player may think again.
void forgetAnswer(Lobby& lobby, const Team& team, uint32_t roleID);
// The invitation now tells that of the team; nothing happens where it does already.
void changeTeamNews(Lobby& lobby, const Team& team, ArenaNews kind);
// The team's opponents, and for whose battles its news waits.
void postBattle(Lobby& lobby, const Team& team, const std::vector<const StoredPlayer*>& opponents);
void endTeamNews(Lobby& lobby, int32_t newsID, ArenaNews outcome);
void endBattleNews(Lobby& lobby, uint32_t roleID);

// Another clan challenges this one, and all steps up to an outcome follow, one a second. False where no other can.
bool challenge(Lobby& lobby, const StoredArmy& army);
void tickChallenges(Lobby& lobby);

// As that player is to read them.
void listClanNews(const Lobby& lobby, const StoredArmy& army, const StoredPlayer& reader, XMO_Army_Message_List& list);

}  // namespace karvo
