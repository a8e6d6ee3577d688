/*
 * Loads the battle screen's resources ahead of time, then picks the HUD by battle type and lays
 * over it the keyboard or joystick controls that the configuration asks for.
 */
#include "screens/hud/Battle.h"

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "screens/hud/HUDVariants.h"
#include "screens/hud/JoystickUIBase.h"
#include "screens/hud/KeyboardUIBase.h"
#include "screens/hud/ScoreUIBase.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

void preloadHUD() {
  HUDBase::preloadResource();
  ScoreUIBase::preloadResource();
  ControlUIBase::preloadResource();
}

std::shared_ptr<BattleHud> createHUD(GameplayWorld& world) {
  switch (world.battleType()) {
    case BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE:
    case BATTLE_TYPE::FREE_FAK_FUND_TYPE:
      return make<HUDBaseFAK>(world);
    case BATTLE_TYPE::DEATH_MATCH_TYPE:
      return make<HUDBaseDM>(world);
    default:
      return make<HUDBase>(world);
  }
}

std::shared_ptr<ControlOverlay> createControls(Joystick& joystick, BattleHud& battleHud) {
  // The controls need an HUDBase, and this reference cast throws std::bad_cast when the HUD passed
  // in is not one.
  auto& hud = dynamic_cast<HUDBase&>(battleHud);
  if (configuration().controllerType == Configuration::Controller::Keyboard) return make<KeyboardUIBase>(joystick, hud);
  return make<JoystickUIBase>(joystick, hud);
}

}  // namespace karvo
