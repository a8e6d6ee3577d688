/*
 * Sets up a complete battle for tests by feeding the world the messages a server would send. The
 * constructor goes from static game data through players and score dialog to the dynamic state,
 * then puts the HUD on the window. Tests send further messages with tell() and reach the parts
 * through the accessors.
 */
#pragma once

#include "base/ConstTypes.h"
#include "engine/scene/Scene.h"
#include "net/packet/Battle.h"
#include "screens/hud/Battle.h"
#include "screens/hud/HUDBase.h"
#include "tests/screens/Screens.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"

namespace karvo {

// A battle with its HUD on the window, of which the test tells message by message. Player 1 is the local one; odd
// players are team 1. Everybody's score is 1000 less 10 times the id, so that lower ids rank higher.
class ToldBattle {
 public:
  // At least one player is needed for me() and controls(), as player 1 is the one marked as local.
  // With two players the teams are 1 and 2 and the scores 990 and 980.
  explicit ToldBattle(uint32_t type = BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, uint32_t players = 2)
      : world(std::make_unique<GameplayWorld>(std::make_shared<Scene>(),
                                              BattleParts{.hud = createHUD, .overlay = createControls})) {
    tell<XMO_BC_StaticGameInfo_1_8_0>([&](auto& m) {
      m.gameTotalFrames = 2700, m.battle_type = type, m.deathmatchtarget = 30, m.rebornPayMoney = 2, m.mapid = 99;
    });
    for (uint32_t id = 1; id <= players; ++id) {
      tell<XMO_BC_StaticPlayerInfo>([&](auto& m) {
        m.id = id, m.isOwer = id == 1, m.role_id = id, m.nickname = "P" + std::to_string(id), m.team = 2 - id % 2;
        m.defaultHP = 1000, m.ammo = 2, m.defaultFireCoolDownFrames = 45, m.rankLevel = 1;
      });
    }
    hud().createScoreDialog(static_cast<int>(type));
    tell<XMO_BC_DynamicGameInfo>([](auto& m) { m.localFrame = m.remoteFrame = 100; });
    for (uint32_t id = 1; id <= players; ++id) {
      tell<XMO_BC_DynamicPlayerInfo>([&](auto& m) { m.id = id, m.isAlive = 1, m.HP = 1000, m.score = 1000 - 10 * id; });
    }
    view = hud().view();
    UIWindow::instance()->addChild(view);
  }
  ~ToldBattle() {
    // The world goes first and may take the view along, hence the check before removing it.
    world->dispose();
    if (!view->disposed()) view->removeFromParent(true);
  }

  // Fills a fresh message and delivers it. Once the dynamic state has arrived, an update follows
  // at once, so its effect can be checked right after the call.
  template <class Message>
  void tell(const std::function<void(Message&)>& fill = {}) {
    auto message = std::make_shared<Message>();
    if (fill) fill(*message);
    world->network().onDataReceived(message);
    if (world->isDynimicInfoRecved()) world->network().update(0);
  }
  HUDBase& hud() const { return static_cast<HUDBase&>(world->hud()); }
  Player& me() const { return *world->localPlayer(); }
  ControlOverlay& controls() const { return me().joystick()->overlay(); }
  // At 15 frames a second, 10 seconds left is frame 2700 - 150 = 2550.
  void secondsLeft(double seconds) const {
    world->frameSync.setLocalGameFrame(2700 - static_cast<int32_t>(std::lround(seconds * 15)));
  }

  std::unique_ptr<GameplayWorld> world;
  std::shared_ptr<UIView> view;
};

}  // namespace karvo
