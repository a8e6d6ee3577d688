#pragma once

#include <string>

#include "net/packet/Forward.h"

namespace karvo {

class Joystick;

// The guide through a newcomer's first battle. This one says nothing. The battle world owns it; in other battles there
// is none.
class BattleTutorial {
 public:
  virtual ~BattleTutorial() = default;

  virtual void setController(Joystick& /*joystick*/) {}        // the local player has just been made
  virtual void enterStep(const std::string& /*step*/ = {}) {}  // the battle begins, or goes on with that step
  virtual void setTutorialMission(const XMO_BC_Freshman_Mission_Info& /*mission*/) {}
  virtual void setTutorialMissionProgress(const XMO_BC_Freshman_Mission_Progress& /*progress*/) {}
  virtual void update(double /*seconds*/) {}         // after each tick
  virtual void updateDisplay(double /*seconds*/) {}  // once a frame

  // In the first two battles of an account nobody ranks it.
  static bool needShowGameOverDialog();
  // Any battle has ended: the account's first steps go on.
  static void gameOverHandler(bool isUnlinked);
};

}  // namespace karvo
