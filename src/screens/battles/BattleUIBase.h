#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Application.h"
#include "net/packet/Forward.h"

namespace karvo {

// A row of the battle list.
class BattleListItem {
 public:
  virtual ~BattleListItem() = default;
  virtual uint32_t playMode() const = 0;    // of BATTLE_PLAY_MODE
  virtual uint32_t map_id() const = 0;      // of a team battle
  virtual uint32_t activityID() const = 0;  // of an event
  // In the place of its button: the player's team, its members, and the button that leaves it. Null brings
  // the row's own button back.
  virtual void showLegionTeam(const std::shared_ptr<XMO_Team_Base_Info>& team) = 0;
};

// The battle list.
class BattleUIBase {
 public:
  static BattleUIBase* instance() { return Application::find<BattleUIBase>(); }
  virtual ~BattleUIBase() = default;

  virtual uint32_t mode() const = 0;  // of BATTLE_PLAY_MODE
  virtual bool isLoadResourcesCompleted() const = 0;
  virtual std::vector<BattleListItem*> items() const = 0;
  virtual void setListView() = 0;  // builds the rows again
  virtual void setdefault() = 0;
  virtual void enterListViewByMode(uint32_t playMode) = 0;
  virtual void canclePrepare() = 0;
};

}  // namespace karvo
