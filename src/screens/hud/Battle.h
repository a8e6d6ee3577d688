#pragma once

#include <memory>

namespace karvo {

class BattleHud;
class ControlOverlay;
class GameplayWorld;
class Joystick;

// What the loader of a battle takes from here. The rest is made at once and wants these files to be there.
void preloadHUD();
// The HUD that fits the battle's type.
std::shared_ptr<BattleHud> createHUD(GameplayWorld& world);
// The controls over it, for thumbs or beside a keyboard.
std::shared_ptr<ControlOverlay> createControls(Joystick& joystick, BattleHud& hud);

}  // namespace karvo
