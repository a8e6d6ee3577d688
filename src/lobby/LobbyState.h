#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "base/ConstTypes.h"
#include "lobby/garage/Remnants.h"
#include "net/packet/Forward.h"

namespace karvo {

struct BattleServerInfo;
class AchievementInfo;
class BattleActivityInfo;
class PaintInfo;
class SaleInfo;
template <class Info>
class Promotion;
using ActiveInfo = Promotion<XMO_Active_Promotion_List_active_map_active_info>;

template <class T>
using Shared = std::shared_ptr<T>;
template <class T>
using SharedList = std::vector<std::shared_ptr<T>>;

// Null where no entry passes the test.
template <class T, class Test>
std::shared_ptr<T> firstOf(const SharedList<T>& list, Test test) {
  const auto found = std::find_if(list.begin(), list.end(), test);
  return found == list.end() ? nullptr : *found;
}

// A time that never comes, in milliseconds.
inline constexpr int64_t NEVER = std::numeric_limits<int64_t>::max();

// What the lobby remembers from one start to the next return to the root state. Everybody reads and
// writes it; what has effects when it changes is a function of GameManager. Messages are kept as they
// came: null until then. Times are milliseconds on the frame's clock.
struct LobbyState {
  // The player.
  Shared<XMO_Energy_Price> energyPrice;
  int64_t energyResumeTime = 0;  // until the next point; NO_COUNTDOWN while none regenerates
  uint32_t achievementPoint = 0;
  uint32_t achievementTotalPoint = 0;  // of all achievements together

  // Tanks and paints; the lists are made anew at each synchronisation, so keep entries, not positions.
  SharedList<XMO_Tank_List_tanks_tank_info> tanks;   // one a model
  SharedList<XMO_Upgrade_Price_list_info> upgrades;  // of the tank in use
  SharedList<PaintInfo> patterns;                    // one a model
  SharedList<PaintInfo> decals;
  SharedList<TankRmnants> remnant_seconds;  // one an owned tank
  bool canShowFundsEnough = false;          // a component can be paid for
  uint32_t fundsEnoughUpgradeID = 0;        // its position in UPGRADE_TYPE
  bool hasTankGoldDurability = false;
  bool hasTankSilverDurability = false;
  bool showing_cup_required_item = false;
  std::vector<uint32_t> new_battles;  // maps that a level or rank opened

  // Sales and promotions.
  SharedList<SaleInfo> salesMessageOfPromotions;
  SharedList<SaleInfo> lastSalesMessageOfPromotions;  // wait behind a better one for the same thing
  SharedList<ActiveInfo> activeMessageOfPromotions;
  SharedList<ActiveInfo> showTankActiveMessageOfPromotions;
  bool needShowMainUISale = true;
  bool isShowSale = false;
  bool showSalesPromotion = false;

  // Clans, teams, arenas.
  Shared<XMO_Army_Create_Succeed> army;
  Shared<XMO_Army_List> army_list;
  Shared<XMO_Army_List> search_army_list;
  std::string search_key;
  Shared<XMO_Player_List> search_player_list;
  bool search_first_army = false;
  uint32_t army_detail_id = 0;
  Shared<XMO_Army_Info> army_details;  // of the clan viewed last
  bool is_season = false;
  Shared<XMO_Legion_Vs_Legion_List> legionVsLegionList;
  SharedList<XMO_Team_Base_Info> legionTeamList;
  int64_t legion_arena_start_time = 0;
  Shared<XMO_Legion_Arena_Cup_Info> legionArenaCupInfo;
  Shared<XMO_Legion_Arena_Fight_Info> legionArenaFightInfo;
  bool needShowFightInfo = false;
  uint32_t joinArmyTime = 0;  // seconds since 1970

  // Profiles, rankings, seasons.
  uint32_t state_id = 0;  // whose statistics are shown
  Shared<XMO_State_Data> stateData;
  Shared<XMO_Toplist_List> toplist;
  Shared<XMO_Thumbnail_List> mainSeasonList;
  std::string season_end_time;
  bool needSaveSeasonEndTime = true;
  bool needSendMainSeasonList = false;
  bool needShowSeasonAvatar = false;
  Shared<XMO_Group_Notice> groupNotice;

  // Sign-in, missions, news.
  Shared<XMO_MonthSignIn_Checkout> signIn;  // its month_signs are the days and their rewards
  bool isSignUp = false;
  uint32_t dayCount = NOT_SET;
  uint32_t expiredDayCount = NOT_SET;
  int64_t signInEnd = NEVER;       // when the sign-in month ends
  int64_t signInDayEnd = NEVER;    // when the next day's sign-in begins
  int64_t expiredTime = NEVER;     // until then; the slow tick works both out
  int64_t expiredDayTime = NEVER;  // until the next day's sign-in
  Shared<XMO_DayChallenge_200> day_mission;
  int64_t missionTommorrowTimeTimeStamp = NEVER;
  struct SeenMission {
    uint32_t mission;
    uint32_t progress;
  };
  std::vector<SeenMission> readTask;  // as the player last saw them
  bool needShowTask = false;
  bool needShowTaskInBattle = false;
  uint32_t noReadTask = 0;
  std::vector<uint32_t> haveReadTask;
  std::function<void()> getDayChallengeCallBack;      // takes the next list in place of the usual handling
  SharedList<AchievementInfo> achievementViewInfos;   // one a kind, as the screen lists them
  SharedList<AchievementInfo> achievementShowVector;  // finished, to be announced
  Shared<XMO_Update_Info> updateInfos;
  bool haveOfflineMessages = false;  // they were fetched
  // Milliseconds since 1970; not a number until the login read them.
  double lastViewGlobeMessages = std::numeric_limits<double>::quiet_NaN();
  double lastViewLegionMessages = std::numeric_limits<double>::quiet_NaN();
  double lastViewLegionEventMessages = std::numeric_limits<double>::quiet_NaN();
  bool needShowOptionUserInfoPrompt = false;
  bool needShowOptionNewsPrompt = false;

  // Battles.
  Shared<BattleServerInfo> battleServerInfo;  // of a team's battle, until the loader takes it
  Shared<XMO_Battlefield_MapList> battlefields;
  uint32_t battleID = 0;  // the result of another one is not ours
  uint32_t battleTeam = 0;
  uint32_t team1Score = 0, team2Score = 0;
  uint32_t team1KillCount = 0, team2KillCount = 0;
  Shared<XMO_GameResult_200> gameResultInfo;
  uint32_t battle_count = 0;
  bool gameResultShowed = true;
  bool needHandleGameResult = false;       // the lobby did not wait: apply the result when it comes
  bool needHandleGameResultChest = false;  // the results screen still has rewards to apply
  bool ResultFirstWin = true;
  bool ResultFirstGetBox = true;
  uint32_t last_select_battle_play_mode = 0;
  bool show_3g_download = false;
  bool isMapDownloaded = false;
  bool isTankDownloaded = false;
  Shared<XMO_Battle_Activity_Data> battleActivityData;
  bool needShowBattleActivityFightInfo = false;
  Shared<XMO_PingResult> pingResult;  // leaves once a role is logged in

  // The application.
  bool isGameDeactived = false;
  bool isGameJustBackFromDeActive = false;
  int64_t closeCountdown = NO_COUNTDOWN;  // of the reward highlight on screen
  bool showRateStarLater = false;
  bool needSubmitExtendData = false;

  // Since the player last did it; nothing is blocked before the first time.
  int64_t global_block_now = NOT_SET;
  int64_t legion_block_now = NOT_SET;
  int64_t legion_search_block_now = NOT_SET;
  int64_t person_search_block_now = NOT_SET;
};

}  // namespace karvo
