#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/LobbyState.h"
#include "lobby/RunState.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

struct RankLevelUpInfo;

// A reminder while the game is in the background.
struct DeviceNotice {
  std::string title, text;
  int64_t seconds;  // from now
};

// The lobby controller: it keeps the player's state true, second by second, and needs no screen for it.
// Made anew at every start from the root state; what outlives that is in RunState.
class GameManager : public LobbyState, public GameTables, public GameSettings, public GameTexts, public PlayerGoods {
 public:
  // Null before the first start-up.
  static GameManager* instance() { return Application::find<GameManager>(); }
  static GameManager& createInstance() { return Application::current()->create<GameManager>(); }
  // The session manager, the event centre and the notification queue must be there already.
  GameManager();
  ~GameManager();

  static constexpr int REMOVEHL_COUNT_DOWN = 2500;  // how long a reward highlight stays

  static RunState& run() { return RunState::instance(); }
  static const std::string& currentNickName() { return run().currentNickName; }
  static bool hasSocialAccount() { return !run().localFacebookID.empty(); }

  // Asks for a new start, which the next update in the foreground makes.
  static void back2Root();
  static void back2RootNew();
  static void onPlayerLogoff(const std::string& reason = {});

  // Once a frame, in every state.
  void update(double seconds);

  // The player's record, or null before the server sent it. Everybody may change its fields.
  XMO_Attribute_Info_200* xAttributeInfo() const { return xAttributeInfo_.get(); }
  void xAttributeInfo(Shared<XMO_Attribute_Info_200> record);
  static XMO_Attribute_Info_200* player();  // the same of the instance; null without one
  const Shared<XMO_Income_And_Expenses>& xIncomeAndExpensesInfo() const { return income_; }
  void xIncomeAndExpensesInfo(Shared<XMO_Income_And_Expenses> record);
  void syncAttributeInfo(uint32_t battlesPlayed);

  // Balances. NOT_SET stands for "no value": then the display is drawn again. An update older than the
  // last one of its kind, by the server's serial number, is dropped.
  void setDiamond(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void setFund(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void setEnergy(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void setScore(uint32_t exploit = NOT_SET, uint32_t rankLevel = NOT_SET, uint32_t serial = NOT_SET);
  void setExp(uint32_t killed = NOT_SET, uint32_t level = NOT_SET, uint32_t serial = NOT_SET);
  void setPlan(uint32_t techType, uint32_t number = NOT_SET, uint32_t serial = NOT_SET);
  uint32_t getPlan(uint32_t techType) const;
  static uint32_t getPlanNum(uint32_t /*techType*/) { return 0; }  // a total that nobody keeps: see getPlan
  void setLegionArenaCup(uint32_t cups = NOT_SET);
  // By REWARD_TYPE: diamonds, fund and plans; others do nothing.
  void setRoleNumberByRewardType(uint32_t type, uint32_t id, uint32_t value, uint32_t serial);
  // Works out anew whether a component can be paid for.
  void hasUpgrade();
  void setUserInfo(const XMO_UserInfo_Change& info);
  void setNickName(const std::string& name = {}, bool show = true);
  void setNationality(const std::string& country = {}, bool show = true);
  // Where a player's picture comes from: a friend's own, else the flag.
  struct HeadImage {
    std::string key, url, rurl;
  };
  HeadImage headImageData(std::string country, uint32_t roleId = 0, bool isNpc = false) const;

  // Values that are kept in another form than they are set in.
  void vipLeftTime(int64_t seconds);
  int64_t vipLeftTime() const;  // milliseconds; 0 before it is known
  void tankGoldDurability(int64_t seconds);
  double tankGoldDurability() const;  // the share of a season that it has left
  void tankSilverDurability(int64_t seconds);
  double tankSilverDurability() const;
  void rookie_tank_model_id(uint32_t id) { rookieTank_ = id; }
  uint32_t rookie_tank_model_id();
  void noRewardFund(uint32_t count) { noRewardFund_ = count; }
  uint32_t noRewardFund() const { return hasSocialAccount() ? noRewardFund_ : 0; }
  int64_t missionTommorrowTime() const;  // until the next daily missions; NEVER before the first
  std::string update_address() const;
  std::string rate_address() const;
  uint32_t highestTierTankOwned() const;
  bool canShowMainUISale() const;
  bool hasUnlockedAchievement() const;
  bool hasUnlockedTech() const;

  SharedList<PaintInfo>& paints(Paint kind) { return kind == Paint::Pattern ? patterns : decals; }
  TankRmnants* tankRmnants(uint32_t modelId) const;  // or null
  UpgradePercentInfo getTankUpgradeValues(TankRmnants& tank) const;

  // Logging in, and the six pieces of information that the first screen waits for.
  void login();
  void getPlayerInformation();
  bool isAllInfomationFinish() const { return informationCount_ >= INFORMATION_COUNT; }
  bool haveGetAllInformation() const;

  // The session and the application.
  void onGameActive();
  void onGameDeActive();
  void onGameloadNetError(const std::string& text);
  std::vector<DeviceNotice> deviceNotices() const;  // what the device reminds of, except technologies
  void OutGame();                                   // the back key at the top level
  bool canRenewCurrentPattern() const { return canRenew(Paint::Pattern); }
  bool canRenewCurrentDecal() const { return canRenew(Paint::Decal); }

  // Battles.
  void joinBattle();  // the tutorial's
  void finishGame();
  void gameResult(const Shared<XMO_GameResult_200>& result);
  void handleGameResult(const XMO_GameResult_200& result, bool playSound = false);
  // The callback runs after the last reward.
  void handleGameResultChest(const XMO_GameResult_200& result, bool needShow, std::function<void()> callback = {});
  void handleGameResulRankAndExp(const XMO_GameResult_200& result);
  void updateAchievements(uint32_t oldRank, uint32_t newRank);
  void setNewAttributeInfo();  // draws the top bar again

  // Rewards and progress.
  void setBouns(uint32_t type, uint32_t newTotal, int32_t number, uint32_t id, uint32_t serial, bool highlight = true,
                std::function<void()> callback = {});
  void setBouns(const XMO_Resources_Change& change, uint32_t serial, bool highlight = true,
                std::function<void()> callback = {});
  void setRankExpLevelUp(const std::vector<XMO_Level_Up_Bonus_200>& steps, uint32_t serial);
  static std::string getImageNumberTypeForRewardType(uint32_t type, uint32_t id = NOT_SET);
  void getServerBonus(const XMO_Server_Bonus_200& bonus);
  void setVipInfo(uint32_t secondsLeft);
  void updateVipRateByVipLeftTime(uint32_t secondsLeft);
  void updateTankInfo(const XMO_Simply_Tank_Info& info);
  void setDayChalleng(const Shared<XMO_DayChallenge_200>& list);
  void setDayChallengTime(const XMO_Day_Challenge_Get_Failed& reply);
  std::string getSeasonEndTimeFormat() const;
  std::string getLVLSeasonEndTimeFormat() const;
  uint32_t canPlayFAKMap() const;
  bool canJoinLeginArena();
  static uint32_t get_fak_diamond_cost(uint32_t mapFactor = 1);
  static uint32_t get_fak_fund_cost(uint32_t mapFactor = 1);
  uint32_t energyCost(uint32_t battleType) const;

  // Achievements.
  void setAchievement(const XMO_Achievement_Data& data);
  void updateAchievementViewInfo();
  Shared<AchievementInfo> getAchievementViewInfo(uint32_t kind) const;
  void getAchievementRewardSucceed(const XMO_Achievement_Get_Reward_Succeed_200& reply);
  void setAchievementFinish(const XMO_Achievement_Finish& push);
  void setAchievementLoginFinish();
  void showAchievementFinish(const Shared<AchievementInfo>& info);

  // Sales and promotions. NOT_SET as a model means any.
  bool pushSales(const Shared<SaleInfo>& sale);
  bool delPersonalSales(uint32_t type, uint32_t subType, uint32_t modelId, bool isLimited = false);
  // The sale whose keyword a purchase used.
  void delUsedSale(uint32_t type, const std::string& keyword);
  void delSales(uint32_t type, uint32_t modelId);
  void delActives(uint32_t linkedType, uint32_t modelId);
  void delActivesByTankLink(uint32_t modelId);
  void enterSaleUI(bool redraw);
  uint32_t getSales(uint32_t type) const;
  Shared<SaleInfo> getSalesMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  Shared<ActiveInfo> getActiveMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  Shared<ActiveInfo> getEnergyActiveMessage(uint32_t battleFlags = NOT_SET) const;
  Shared<SaleInfo> getSaleLinksMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  // Of the last sale for the thing, as purchases send it.
  std::string saleKeyword(uint32_t type, uint32_t modelId) const;
  void setShowSalesFalse(uint32_t type);
  static bool hasEquip(uint32_t type, uint32_t modelId = 0);
  void updateGameInAppStore();

  // Legion teams and battle activities.
  Shared<XMO_Team_Base_Info> myLegionTeam() const;
  bool haveAnyTeam() const { return myLegionTeam() != nullptr; }
  // Asks first; the callback runs once the team is left.
  void showQuitTeamDialog(std::function<void()> callback);
  void joinTeam() {}  // joining is a request: LEGION_TEAM_JOIN_TYPE
  void quitTeam();
  void handlerXMOLegionTeamInfos(const XMO_Team_Base_Infos& teams);
  void handlerXMOLegionTeamInfo(const Shared<XMO_Team_Base_Info>& team);
  void handlerXMOLegionTeamRemove(const XMO_Team_Base_Remove& push);
  size_t delTeamByTeamID(int32_t teamId);
  const SharedList<BattleActivityInfo>& battleActivitys() const { return battleActivitys_; }
  void battleActivitys(SharedList<BattleActivityInfo> list);  // draws an open event list again
  // The three nearest occurrences.
  SharedList<BattleActivityInfo> getBattleActivity();
  Shared<BattleActivityInfo> getBattleActivityInfo(uint32_t id) const;
  void setBattleActivityData(const Shared<XMO_Battle_Activity_Data>& data);
  void setBattleActivityTicket(const Shared<XMO_Battle_Activity_Ticket>& ticket);

  // Energy, hints and prompts.
  void fillEnergy(std::function<void()> callback = {});  // asks first
  void buyEnergy(std::function<void()> callback = {});
  double energyRefillPrice() const;  // in diamonds
  // Bits of op::RoleFlags. The server keeps them whole.
  bool roleFlag(uint32_t bit) const;
  void setRoleFlag(uint32_t bit, bool value = true, bool submit = true);
  void setFirstArmyFlagsTrue();
  void setFirstCustomFlagsTrue();
  void setFreeEnergyCommingFlagsTrue();
  void setFreeEnergyCommingFlagsFalse();
  void setFreeEnergyGoneFlagsTrue();
  void setShowUnlockShowAchievement();
  void setFreeChangeNickName();
  void setTechGameStepFlagsTrue();
  void setTechBattleTipsFlagsTrue();
  void setDMBattleTipsFlagsTrue();
  bool isScopeUnlock() const;
  bool isN2oUnlock() const;
  bool showServerNotification();
  void showStarRateDialog();
  bool showUnlockAchievement();
  void showGarageNoMerchandiseDialog(const std::string& currency, uint32_t price);
  double getPatternDurability(uint32_t id) const { return paintDurability(Paint::Pattern, id); }
  double getDecalDurability(uint32_t id) const { return paintDurability(Paint::Decal, id); }
  static double getAdaptX(double length);
  static double getAdaptY(double length);
  static void savelastViewMessages(uint32_t chatMode, double time);

  // Social accounts.
  void loginFaceBook();  // offers it
  void loginFacebook();
  void onFacebookGetUserInfo(const std::string& id, const std::string& name);
  void onFacebookLogined(const std::string& id, const std::string& name);
  void onFacebookInvited();
  void onFacebookLiked();
  void onFacebookCommitFriends(const XMO_Facebook_CommitFriends& list);
  void onFacebookQueryFriendsByPage(uint32_t from, uint32_t to);
  void onFacebookObtainFriendMoney(uint32_t roleId, op::Callback failed = {});
  void onFacebookLogout();
  // Keeps a request that no screen may take with it as it closes: reports, and those above.
  void startSocial(std::unique_ptr<op::NetOp> operation);

 private:
  static constexpr uint32_t INFORMATION_COUNT = 6;
  struct Serials;

  void addEventListener();
  void onLogin();
  void onGamehallNetError(const std::string& key);
  void onGameplayNetError(const std::string& key);
  void onDateException(const std::string& text);
  void onGameQuit();
  void onGameOver();
  void onBattleAlreadyOver();
  void confirmBattleError();
  bool isJustBack() const;

  // The parts of an update.
  void updateRemoveHL(int64_t delta);
  void updateBattleActivitys();
  void slowTick(int64_t elapsed);
  void updateSearchBlcok(int64_t elapsed);
  void updateChatUIBlock(int64_t elapsed);
  void updateCloseSales();
  void updateRemantSeconds();
  void updateEnergyResume(int64_t elapsed);
  void updateServerNotice();
  void updateServerBonus();
  void updateServerSeasonlist();
  void removeCupWhenSeasonRefresh();
  void updateSign();
  void updateLegionAneara();
  void updateGoldAndSilverTime();
  void updateVipInfo();
  void updateDayChallenge();

  bool isStale(uint32_t Serials::*slot, uint32_t serial);
  void expirePaint(Paint kind, uint32_t tank, uint32_t paint);
  double paintDurability(Paint kind, uint32_t id) const;
  bool canRenew(Paint kind) const;
  void scheduleNotices() const;
  void addPaintNotices(Paint kind, std::vector<DeviceNotice>& notices) const;
  void givePublisherReward(const Shared<XMO_Server_Notice>& notice, bool isOurs);
  void onBounsAttributeSucceed();
  void redrawActives();
  void onSocialBonus(int kind, const op::Reply& reply);

  Shared<XMO_Attribute_Info_200> xAttributeInfo_;
  Shared<XMO_Income_And_Expenses> income_;
  std::unique_ptr<Serials> serials_;
  SharedList<AchievementInfo> achievementInfos_;
  SharedList<BattleActivityInfo> battleActivitys_;
  Shared<XMO_Battle_Activity_Ticket> battleActivityTicket_;
  int lastDay_ = -1;  // the weekday of the last activity list
  SharedList<XMO_GameResult_200> otherResults_;
  int64_t vipEnd_ = NEVER;
  int64_t goldEnd_ = NEVER;
  int64_t silverEnd_ = NEVER;
  uint32_t rookieTank_ = NOT_SET;
  uint32_t noRewardFund_ = 0;
  uint32_t bounsType_ = 0;  // of the reward whose player record is awaited
  uint32_t informationCount_ = 0;
  int64_t retainDelta_ = 0;
  int64_t lastFrame_;
  bool hasRemovedCup_ = false;
  bool needsBack2Root_ = false;
  bool soundWaitsForUnlock_ = false;
  std::function<void()> fillEnergyCallback_;
  std::function<void()> quitTeamCallback_;
  std::vector<std::unique_ptr<op::NetOp>> socialOps_;
  std::vector<Handle> hooks_;
  Handle rating_;  // waits for the player to come back from the rating page
};

}  // namespace karvo
