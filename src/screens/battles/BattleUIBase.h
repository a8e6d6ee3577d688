#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/Handle.h"
#include "screens/battles/BattleMessages.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class BattleLegionTeamUIBase;
class BattleListEquipItem;
class BattleListItem;
class UIButton;
class UIScrollBarView;

// From here every battle begins: tabs for the kinds of battle, and below them a row of posters, one a battle. The
// posters know the way into their battles; the screen lends them its one team panel, and counts down to a team's start.
class BattleUIBase : public OnlyOne<BattleUIBase, LobbyScreen> {
 public:
  // Until the team is on its way.
  struct Start {
    uint32_t map = 0, type = 0, activity = 0;
    bool isAlone = false;
  };

  BattleUIBase();
  ~BattleUIBase() override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override;
  void update(double seconds) override;
  void resized(double width, double height) override;
  void dispose() override;
  bool stepBack() override { return start_.has_value(); }  // nobody leaves a battle that is about to begin
  uint32_t mode() const override { return mode_; }
  const Handlers& handlers() const override;

  void enterListViewByMode(uint32_t mode);  // of BATTLE_PLAY_MODE
  void setListView();
  UIScrollBarView* scrollbar() const;  // null before the screen is built
  std::vector<BattleListItem*> rows() const;
  void refreshEquipTechView();
  BattleListEquipItem* equippedTechs() const { return techs_.get(); }

  // ---- For the rows
  BattleLegionTeamUIBase& team() const { return *team_; }
  bool hasTeam(const BattleListItem& row) const;
  // The row that held the panel gets its own look back. Null takes it from all.
  void addLegionTeamView(BattleListItem* row);
  // 3, 2, 1, GO, and off. Meanwhile nothing can be tapped.
  void playCountDown(const Start& start);
  void addMessage(const std::string& text) { messages_.add(*this, text); }  // a key, or a ready text

  void onTabButtonClicked(UIButton* tab);
  void onTaskButtonClicked();
  void onJoinLegionButtonClicked();

 private:
  std::vector<UIButton*> tabs() const;
  void glideTab(uint32_t mode, bool isOut);
  void setTabButtonState();
  void showHelp();
  void fillList();
  void placeList(UIScrollBarView& list);  // in the middle of the screen
  void showOwnTeam();
  void bringIntoView(const BattleListItem& row);
  BattleListItem* rowOf(uint32_t map, uint32_t activity) const;
  void updateEventTime();
  void updateTask();
  void updateDownload();
  void updateCountDown(double seconds);
  void endCountDown();

  uint32_t mode_ = 0;
  std::shared_ptr<BattleLegionTeamUIBase> team_;
  std::shared_ptr<BattleListEquipItem> techs_;  // null while the player has no tank
  BattleMessages messages_;
  std::optional<Start> start_;
  double secondsToStart_ = 0;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
