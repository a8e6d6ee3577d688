#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "base/Handle.h"
#include "net/packet/Forward.h"
#include "world/battle/EffectHandle.h"

namespace karvo {

class BattleHud;
class ControlOverlay;
class GameplayWorld;
class Joystick;
struct MissionInfo;

// The guide through a newcomer's first battle. The server owns the missions; this one explains them, points the way and
// brings in the controls one by one. The battle world owns it; in other battles there is none.
class BattleTutorial {
 public:
  BattleTutorial(GameplayWorld& world, BattleHud& hud);
  ~BattleTutorial();

  void setController(const Joystick& joystick) const;  // the local player has just been made
  // The battle begins, or goes on with that step. Nobody goes back.
  void enterStep(std::string_view step = {});
  std::string_view step() const;
  void setTutorialMission(const XMO_BC_Freshman_Mission_Info& message);
  void setTutorialMissionProgress(const XMO_BC_Freshman_Mission_Progress& message);
  void update(double seconds);         // after each tick
  void updateDisplay(double seconds);  // once a frame

  // In the first two battles of an account nobody ranks it.
  static bool needShowGameOverDialog();
  // Any battle has ended: the account's first steps go on.
  static void gameOverHandler(bool isUnlinked);

 private:
  struct Step;
  static const Step steps[];
  static const Step* find(std::string_view name);

  void welcome();
  void showMission();
  void showText(const char* key, std::function<void()> then);
  void finishMission();
  std::shared_ptr<MissionInfo> mission() const;
  ControlOverlay* overlay() const;
  void aimAt(const MissionInfo& mission);
  void showArrow(bool isShown);
  void writeDistance(glm::dvec2 way);

  GameplayWorld& world_;
  BattleHud& hud_;
  std::vector<Handle> hooks_;
  const Step* step_;
  std::vector<std::shared_ptr<MissionInfo>> missions_;  // by their order in the table
  std::shared_ptr<MissionInfo> shownMission_;           // that of the tip; null while another text is there
  bool hasFired_ = false;

  EffectHandle arrow_;
  std::optional<glm::dvec2> target_;
  uint32_t distance_ = 0;  // as written
};

}  // namespace karvo
