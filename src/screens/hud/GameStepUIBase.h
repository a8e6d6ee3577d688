#pragma once

#include <memory>
#include <vector>

#include "lobby/battles/BattleRecords.h"
#include "ui/UISprite.h"

namespace karvo {

class HUDBase;

// The missions of the first battle, at the left of its HUD: what waits, what runs and what is done.
class GameStepUIBase : public UISprite {
 public:
  using Missions = std::vector<std::shared_ptr<MissionInfo>>;

  explicit GameStepUIBase(HUDBase& hud) : hud_(hud) {}
  void startLoading() override;
  void missionInfos(Missions missions);

 private:
  void refreshState(const Missions& missions) const;

  HUDBase& hud_;
  Missions missions_;  // shown as soon as there is something to show them on
};

}  // namespace karvo
