#pragma once

#include <cstdint>
#include <vector>

#include "base/Application.h"
#include "base/Signal.h"
#include "base/Value.h"
#include "lobby/Lists.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Forward.h"

namespace karvo {

class RequestTable;

struct BattleServerInfo;

// The way into a battle and out of it.
class Battles {
 public:
  static Battles& instance() { return Application::current()->ensure<Battles>(); }
  static void addRequests(RequestTable& table);  // the rows of this theme, in BattleRequests.cpp

  Shared<XMO_Battlefield_MapList> battlefields;
  std::vector<uint32_t> new_battles;  // maps that a level or rank opened
  uint32_t last_select_battle_play_mode = 0;
  bool show_3g_download = false;
  bool isMapDownloaded = false;
  bool isTankDownloaded = false;
  void downloadMaps();  // goes on with it, or begins it once

  void joinBattle();  // the tutorial's
  void takeServer(const op::Reply& reply, const Value::List& paras);
  // Charges the battle's energy and enters it, once its loading screen is ready. Without information the battle's
  // loader asks for it.
  void enterBattle(uint32_t mapId, uint32_t battleType, uint32_t activityId, Shared<BattleServerInfo> info);
  uint32_t battleID = 0;  // the result of another one is not ours
  uint32_t battleTeam = 0;
  uint32_t team1Score = 0, team2Score = 0;
  uint32_t team1KillCount = 0, team2KillCount = 0;
  uint32_t battle_count = 0;

  void finishGame();
  void onGameOver();
  void onGameQuit();
  void onBattleAlreadyOver();
  static void closeBattleSession();

  // Find and keep, and the arena of the clans.
  uint32_t canPlayFAKMap() const;
  static uint32_t get_fak_diamond_cost(uint32_t mapFactor = 1);
  static uint32_t get_fak_fund_cost(uint32_t mapFactor = 1);
  int64_t legion_arena_start_time = 0;
  bool canJoinLeginArena();
  void updateLegionAneara();

  // For the running battle: to end at its next end-of-game check, or at once.
  Signal<> signalFinish{"Battles.finish"};
  Signal<bool, bool> signalEnd{"Battles.end"};  // isUnlinked, isNetworkError
};

}  // namespace karvo
