#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "lobby/battles/BattleRecords.h"
#include "screens/clan/Legion2DUIBase.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class UIButton;

// The clan screen: tabs, and below them one page at a time. It has two sides: the player's own one (statistics, clan,
// search) and the rankings.
class LegionUIBase : public OnlyOne<LegionUIBase, LobbyScreen> {
 public:
  static constexpr uint32_t PERSONAL_TYPE = SCREEN_MODE::LEGION_PERSONAL;
  static constexpr uint32_t LEADERBOARD_TYPE = SCREEN_MODE::LEGION_RANKINGS;

  // Tabs, and what lies under those of the rankings.
  static constexpr char LEGION_BUTTON[] = "legion_button";
  static constexpr char PERSONAL_BUTTON[] = "personal_button";
  static constexpr char SEARCH_BUTTON[] = "search_button";
  static constexpr char SEASON_BUTTON[] = "season_button";
  static constexpr char GLOBLE_BUTTON[] = "globle_button";
  static constexpr char SEASON_MY_BUTTON[] = "Small_Button_1";
  static constexpr char SEASON_SMALL_BUTTON[] = "Small_Button_2";
  static constexpr char GLOBLE_SMALL_BUTTON[] = "Small_Button_3";

  explicit LegionUIBase(const ScreenArguments& arguments);
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override;
  bool stepBack() override;
  void dispose() override;
  uint32_t type() const override { return type_; }
  uint32_t mode() const override { return LegionContent_ ? uint32_t{LegionContent_->mode()} : 0; }
  const Handlers& handlers() const override;

  Legion2DUIBase* LegionContent() const { return LegionContent_.get(); }
  bool needback() const { return needback_; }

  // ---- Pages. The new one opens when all that it needs is there; until then the old one stays.
  void enterCreatMode();  // the own clan, or the founding of one
  // Without a key the last one counts, unless the recommended clans are wanted.
  void enterSearchLegionMode(const std::optional<std::string>& key = {}, bool getRecommend = false);
  void enterSearchPersonMode(const std::optional<std::string>& key = {}, bool getRecommend = false);
  void enterStatisticsMode();  // of Rankings::state_id
  void enterStatisticsMode(uint32_t role);
  void enterDetailsMode(uint32_t clan);
  void enterEditLegionMode() { enter(Legion2DUIBase::EDIT_LEGION_MODE); }
  void enterGlobalLegionMode() { enter(Legion2DUIBase::GLOBAL_LEGION_MODE); }
  void enterGlobalPersonMode() { enter(Legion2DUIBase::GLOBAL_PERSON_MODE); }
  void enterSeasonLegionMode() { enter(Legion2DUIBase::SEASON_LEGION_MODE); }
  void enterSeasonPersonMode() { enter(Legion2DUIBase::SEASON_PERSON_MODE); }
  void enterSeasonTopPersonMode() { enter(Legion2DUIBase::SEASON_MY_PERSON_MODE); }
  void enterLegionVsLegionMode() { enter(Legion2DUIBase::SEASON_LEGION_VS_LEGION_MODE); }
  void enterLegionzVsLegionMylegionMode() { enter(Legion2DUIBase::LEGION_VS_LEGION_MYLEGION_MODE); }
  void enterLegionzVsLegionDetailsMode(uint32_t clan);
  // A page as the way back kept it.
  void enterLegion2DStatusMode(PrevLegion2DStatus status);

  // ---- The tabs
  void selectButton(const std::string& tab, const std::string& subPage = {});
  const std::string& select_button() const { return select_button_; }
  const std::string& select_sub_button() const { return select_sub_button_; }
  void select_sub_button(std::string name) { select_sub_button_ = std::move(name); }

  void clearPrevModeList();  // from here there is no way back through the pages before
  void setSaveWhenDispose(bool saves);

  void onPersonalButtonClicked();
  void onLegionButtonClicked();
  void onSearchButtonClicked();
  void onRankPersonalButtonClicked() { openRankingTab(PERSONAL_BUTTON); }
  void onRankLegionButtonClicked() { openRankingTab(LEGION_BUTTON); }
  void onSeasonMyButtonClicked() { openRanking(0); }
  void onSeasonButtonClicked() { openRanking(1); }
  void onGlobleButtonClicked() { openRanking(2); }
  // For layouts of telephones that have such buttons.
  void onAchievementButtonClicked();
  void onGameCenterButtonClicked();

 private:
  void enter(uint32_t mode);
  void enter(uint32_t selected, Legion2DUIBase::Mode mode);
  void view(uint32_t clan, Legion2DUIBase::Mode mode);
  void show(Legion2DUIBase::Mode mode);
  void openSelected(uint32_t selected);
  void openFrontPage();

  UIButton& button(const std::string& name) const;
  void showTab(const std::string& name, bool isChosen);
  void showSubPage(const std::string& subButton);
  void setTypeButton(const std::string& tab);
  void openRanking(size_t subButton);
  void openRanking();
  void openRankingTab(const char* tab);
  static void openGameService(void (*open)());

  uint32_t type_;
  std::optional<PrevLegion2DStatus> legion2DStatus_;  // to be shown next
  bool needback_ = true;
  std::shared_ptr<Legion2DUIBase> LegionContent_;
  std::string select_button_, select_sub_button_;
  std::optional<size_t> last_rank_sub_;  // the ranking chosen last; both tabs share it
};

}  // namespace karvo
