#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/ConstTypes.h"
#include "base/Handle.h"
#include "lobby/battles/BattleRecords.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"

namespace karvo {

class AchievementInfo;
class ExhibitionCasement;
class ExhibitionWorld;
class PopUI;
class SaleInfo;
struct RankLevelUpInfo;

// The lobby's navigator: it makes each screen, waits for its files, puts it in the place of the one before, and knows
// the way back. It lives while the game is in the lobby.
class ExhibitionUIBase : public OnlyOne<ExhibitionUIBase, UISprite> {
 public:
  // The screens, as the way back and the breadcrumbs name them.
  static constexpr char MAIN_UI_STR[] = "_mainUI";
  static constexpr char BOTTOM_UI_STR[] = "_bottomUI";
  static constexpr char GARAGE_UI_STR[] = "_garageUI";
  static constexpr char UPGRADE_UI_STR[] = "_upgradeUI";
  static constexpr char PATTERN_UI_STR[] = "_patternUI";
  static constexpr char DECAL_UI_STR[] = "_decalUI";
  static constexpr char INFORMATION_UI_STR[] = "_informationUI";  // the panel beside the four above
  static constexpr char TECHNOLOGY_UI_STR[] = "_TechnologyUI";
  static constexpr char STORE_UI_STR[] = "_storeUI";
  static constexpr char BATTLE_UI_STR[] = "_battleUI";
  static constexpr char LEGION_UI_STR[] = "_legionUI";
  static constexpr char ABOUT_UI_STR[] = "_aboutUI";
  static constexpr char OPTION_UI_STR[] = "_optionUI";
  static constexpr char CREDIT_UI_STR[] = "_creditUI";
  static constexpr char MYSHOWROOM_UI_STR[] = "_myShowRoomUI";
  static constexpr char GAMERESULTFRAME_UI_STR[] = "_gameResultFrameUI";
  static constexpr char ACHIEVEMENT_UI_STR[] = "_achievementUI";
  static constexpr char TANKSHOWROOM_UI_STR[] = "_tankShowRoomUI";  // only the way to these two is known
  static constexpr char FRIEND_UI_STR[] = "_friendUI";
  static constexpr int NO_STORE_ITEM = 0x7FFFFFFF;

  explicit ExhibitionUIBase(std::shared_ptr<ExhibitionWorld> world);  // null without a showroom
  ~ExhibitionUIBase() override;
  void startLoading() override;
  void dispose() override;

  // ---- Screens and pop-ups. Each shows a moment later, when its files are there. False when nothing opens.
  bool open(Screen screen, const ScreenArguments& arguments = {});
  bool isOpen(Screen screen) const;
  // The way back as if the player had come from the main screen.
  void comeFromMain(Screen screen);

  void enterMainUI();
  void enterBottomUI();
  void enterGarageUI();
  void enterUpgradeUI();
  void enterPatternUI();
  void enterDecalUI();
  void enterTechnologyUI();
  void enterStoreUI(uint32_t mode = 0);  // 0 diamonds, 1 fund, 2 VIP time
  void enterBattleUI();
  void enterLegionUI(uint32_t type, bool enterFrontpage = false,
                     std::shared_ptr<PrevLegion2DStatus> legion2DStatus = nullptr, bool needSave = true);
  void enterStatisticsUI();
  void enterAboutUI();
  void enterOptionUI(uint32_t viewMode = 0);
  void enterCreditUI();
  void enterMyShowRoomUI(uint32_t mode);
  // Of a new result, or else of the one that the lobby controller holds.
  void enterGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo = nullptr);
  void enterAchievementUI(uint32_t targetScrollIndex = 0);
  void enterAchievementUIByGetrAchievementDate();  // fetches the achievements first
  void enterFriendUI() {}                          // they are at the side: see enterExclamationUI

  // The lobby's first screen starts loading before it is entered.
  void loadMainUI() { load(Screen::Main); }
  void loadBottomUI() { load(Screen::Bottom); }
  void loadGarageUI() { load(Screen::Garage); }
  void loadGameResultFrameUI(std::shared_ptr<XMO_GameResult_200> gameResultInfo = nullptr);

  bool isShown(std::string_view screen) const { return shown_.contains(screen); }
  // The one on which the player is; null before the first.
  LobbyScreen* currentUI() const;
  const std::string& currentUIName() const { return currentUIName_; }
  // Disposes the screens that are shown, but for those named. A change of the language draws all of them anew.
  void removeUIinDictionary(std::initializer_list<std::string_view> except = {});

  // ---- The way back
  void backUI();
  void pushBackList(const std::string& screen);  // the screen is now the current one
  // The way back as if the screen had been reached from the main one.
  void pushBackListByJumpUI(const std::string& screen);
  const std::vector<BackInfo>& backList() const { return backList_; }
  std::string prevUI;           // the screen recorded last; without one, the next leaves no step
  uint32_t lastMyRoomMode = 0;  // the page of the player's own showroom that the way back leads to
  // What the clan screen's pages looked like when they were left, the oldest first. Pages that no step of the way
  // back leads to are dropped.
  std::vector<PrevLegion2DStatus> prevModeList;
  void clearPrevModeList();
  void forgetPages();  // all of them
  size_t getclearPrevModenumber() const;

  // ---- What the next screen selects
  uint32_t prevSelected = NOT_SET;
  int prevSelectedStore = NO_STORE_ITEM;
  bool havePrevSelected() const { return prevSelected != NOT_SET; }
  void forgetPrevSelected() { prevSelected = NOT_SET; }
  // The place, among the player's upgrades, of the one that the upgrade screen opens on.
  uint32_t upgradeButtonNumber() const;

  // ---- Pop-ups. One that is open already is closed and opened anew.
  // For those that have no line of their own below. A callback shows the pop-up in its own way; with waiting, all that
  // comes once the files are there.
  void enterDialogUI(Screen screen, const std::function<std::shared_ptr<PopUI>()>& create,
                     std::function<void()> callback = {}, bool needCreateWaiting = false);
  void enterTechEquipUI();
  void enterTextureDownloadingUI();
  void enterPersonalIntroduceUI();
  void enterLegionVsLegionIntroduceUI();
  void enterLevelUpUI(const std::shared_ptr<RankLevelUpInfo>& levelUp);
  void enterPatternDecalCountdownUI(uint32_t mode);  // 1 pattern, 2 decal
  void enterAchievementDialogUI(const std::shared_ptr<AchievementInfo>& achievement);
  // 1 sales, 2 promotions; the rest selects one.
  void enterSaleUI(uint32_t mode, uint32_t type = NOT_SET, uint32_t subType = NOT_SET, uint32_t modelId = NOT_SET);
  void enterRankIntroduceUI(uint32_t rankLevel);
  void enterPlanShowItemUI(uint32_t type);
  void enterSignInUI();
  void enterTaskDialogUI();
  // Chat (1) and friends (3) at the side; the second is a tab of the chat.
  void enterExclamationUI(uint32_t mode, uint32_t subMode = NOT_SET);
  void showExclamationButton();
  void removeExclamationButton();

  // ---- Prompts
  void onSalesPromotionGot(const SaleInfo& sale);  // to the screen that offers it
  void showSale(uint32_t type = NOT_SET, uint32_t subType = NOT_SET, uint32_t modelId = NOT_SET);
  void checkGettingFreeEnergy();

  // ---- Parts of the top bar and of the main screen, where those exist
  void showBackbutton();
  void hideBackbutton();
  void showTips() { showBackbutton(); }  // a tutorial's
  void hideTips() { hideBackbutton(); }
  void showStorebutton();
  void hideStorebutton();
  void enableUserbutton();
  void unableUserbutton();
  void updateMainSale();
  void updateMainSpecial() { updateBillboard(); }  // promotions hang there
  void updateBillboard();
  void updateMainSeason();

  // ---- The showroom behind the screens
  ExhibitionWorld* world() const { return world_.get(); }
  ExhibitionCasement* exhibitionCasement() const { return casement_.get(); }
  void settank(uint32_t modelId);
  void setpattern(uint32_t modelId);
  void setdecal(uint32_t modelId);
  uint32_t lastTank() const;
  // The room as the results take their picture of the tank in it.
  void addPhotoWorldToScene(uint32_t tankId, uint32_t patternId, uint32_t decalId);

  // For the breadcrumbs that travel to the server: " UI:_mainUI".
  std::string getCurrentUIName() const;

 private:
  using Row = ScreenRow;

  void listen();
  // False when nothing opens.
  bool enter(Screen screen, const ScreenArguments& arguments = {});
  bool enter(const BackInfo& step);
  void load(Screen screen);
  std::shared_ptr<LobbyScreen> existing(std::string_view screen) const;
  void createMissing(const Row& row, const ScreenArguments& arguments, bool isNew);
  void complete(const Row& row, const ScreenArguments& arguments);
  void switchWorld(const Row& row);
  void setOwnTank();
  void addWorldToScene();
  void removeWorldFromScene();

  void openPopUp(const Row& row, const ScreenArguments& arguments = {});

  // What the lobby does beside showing a screen.
  void onEntered(Screen screen);
  void mainEntered();
  void firstPaint();
  void seasonStarted();
  void battlesEntered();
  void resultEntered();

  std::shared_ptr<ExhibitionWorld> world_;
  std::shared_ptr<ExhibitionCasement> casement_;
  std::map<std::string, std::weak_ptr<LobbyScreen>, std::less<>> made_;
  std::map<std::string, std::shared_ptr<LobbyScreen>, std::less<>> shown_;
  std::map<Screen, std::weak_ptr<PopUI>> popUps_;
  std::string currentUIName_;
  std::vector<BackInfo> backList_;
  bool isBack_ = false;  // the next screen is recorded without a step
  uint32_t lastLegionType_ = 0;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
