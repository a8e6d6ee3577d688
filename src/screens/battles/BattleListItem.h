#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/resource/LT.h"
#include "lobby/Lists.h"
#include "system/DataTable.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

class BattleActivityInfo;
class BattleUIBase;
class DownloadItem;
class UIButton;
struct XMO_Team_Base_Info;

// A poster in the battle list, and the way into its battle: alone, or with a team of the clan, for which the poster
// makes room on itself.
class BattleListItem : public UIScrollBarSprite {
 public:
  enum Kind : uint8_t { FFA, TEAM, EVENT, DEATH_MATCH };

  // A map's row. The one of death match only stands for it: the server picks a map.
  BattleListItem(BattleUIBase& screen, Kind kind, DataRow map);
  // An event takes place on that map.
  BattleListItem(BattleUIBase& screen, Shared<BattleActivityInfo> activity, DataRow map);
  ~BattleListItem() override;
  void startLoading() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  uint32_t mapId() const { return map_.whole("map_id"); }
  uint32_t activityId() const;
  bool isRunning() const;  // an event
  UIButton& button() const;

  // The look without the team panel.
  void initViews();
  // The team panel takes the poster's place.
  void openTeam();
  void showTeam(const XMO_Team_Base_Info& team);

  void onJoinBattleButtonClicked(UIView* tapped);
  void onCreateTeamClicked(UIView* tapped);
  void onTeamJoinBattleClicked(UIView* tapped);
  void onInviteButtonClicked(UIView* tapped);
  void onStopMatchingClicked(UIView* tapped);

 private:
  using Handler = void (BattleListItem::*)(UIView*);
  // Of BATTLE_TYPE: what the poster shows and its teams play, and what the player plays alone.
  struct Types {
    uint32_t shown, alone;
  };
  Types types() const;

  // ---- Looks
  uint32_t unlockLevel() const;
  bool isOpen() const;
  bool canFormTeam() const;
  void showLock();
  void showBattle();
  void showEvent();
  StyledText reward() const;
  void updateEvent();
  void updateDownload();
  std::string timeLeft() const;
  std::string title() const;                             // the battlefield, or how long the event goes on
  void write(const char* view, const StyledText& text);  // and shows it

  // ---- The way in
  bool hasScrolled() const;
  uint32_t cost() const;
  // For when an obstacle is gone; by then the list may have other rows.
  std::function<void()> again(Handler handler, UIView* tapped = nullptr);
  void enterBattle();
  void closeTeam();
  void playCountDown(bool isAlone);

  BattleUIBase& screen_;
  const Kind kind_;
  const DataRow map_;
  const Shared<BattleActivityInfo> activity_;  // of an event
  std::unique_ptr<DownloadItem> download_;     // while the map is on its way
  uint32_t shownState_ = 0;                    // of the event, of BATTLE_EVENT_TYPE
};

}  // namespace karvo
