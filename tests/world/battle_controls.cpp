/*
 * Follows keys from the input controller through the joystick to the tank, and then tells the
 * client things that no proper server would. Controls starts on a running battle with commands
 * expected up to frame 300 and an emptied log. Its tests use tick() where the result after a whole
 * tick is enough, and take its steps apart where the stick must be read before it is cleared. The
 * later tests check that excess ends the session once, and that senseless messages change nothing.
 */
#include <glm/geometric.hpp>

#include "tests/world/Told.h"
#include "world/Map.h"

namespace karvo {
namespace {

using testing::ElementsAre;

// -- controls -------------------------------------------------------------------------------------------

struct Controls : Told {
  Controls() {
    start(100, 100, 300);
    tick();
    // Throws away what the start itself has shown, so the tests compare the log from here.
    heard.take();
  }
  Joystick& stick() { return *anna().joystick(); }
  std::vector<int> xOf(int ticks) {
    std::vector<int> all;
    for (; ticks > 0; --ticks) {
      InputController::instance()->update(dt);
      world.updateInput(dt);
      // Read between updateInput and clearInput, while the stick still holds this tick's value.
      all.push_back(stick().x());
      world.update(dt);
      world.clearInput();
    }
    return all;
  }
};

TEST_F(Controls, AHeldKeyTurnsFasterAndFaster) {
  line.key('A', true);
  EXPECT_THAT(xOf(6), ElementsAre(2, 4, 6, 8, 9, 11));
  line.key('A', false);
  line.key('D', true);
  // Left is positive and right is negative. The new key starts afresh at -2 and does not have to
  // count down from 11.
  EXPECT_THAT(xOf(2), ElementsAre(-2, -4));
  line.key('D', false);
  EXPECT_THAT(xOf(1), ElementsAre(0));
  line.key('A', true);
  line.key(Key::Left, true);
  // Two keys for the same side add up at first: 4 and 8 where one key gives 2 and 4.
  EXPECT_THAT(xOf(5), ElementsAre(4, 8, 11, 13, 15));
}

TEST_F(Controls, AShortTapFiresOnce) {
  line.key(Key::Space, true);
  // Up again before the controller has looked even once, so a check of what is held down at the
  // update would miss the shot.
  line.key(Key::Space, false);
  InputController::instance()->update(dt);
  world.updateInput(dt);
  EXPECT_TRUE(stick().isPressed(Joystick::FIRE_KEY));
  world.update(dt);
  world.clearInput();
  tick();
  EXPECT_FALSE(stick().isPressed(Joystick::FIRE_KEY));
}

// A clock that is behind runs two steps in a tick.
TEST_F(Controls, APressCountsOnceWhereTheBattleCatchesUp) {
  world.localNeedQuickPlayFrames = 2;
  tick();
  const int32_t before = world.frameSync.localGameFrame();
  line.key('Q', true);
  tick();
  ASSERT_EQ(world.frameSync.localGameFrame(), before + 2);
  // The key toggles the scope. Counted in both steps of this tick, it would open and close it
  // again.
  EXPECT_TRUE(anna().scopeMode());
  EXPECT_EQ(world.localNeedQuickPlayFrames, 1) << "it waits while the player does something";
}

TEST_F(Controls, HintsAndSkills) {
  line.key('W', true);
  tick(3);
  EXPECT_THAT(heard.take(), ElementsAre("hint 1"));
  stick().press(Joystick::SKILL_1_KEY);
  stick().press(Joystick::SKILL_1_KEY);
  EXPECT_THAT(heard.take(), ElementsAre("hint 7", "skill 1 cools", "hint 7")) << "one press counts";
  EXPECT_TRUE(stick().haveInput());
  // Clears away what was sent earlier. The next line updates without clearInput, so the press can
  // be gone only because update has used it up.
  sent<XMO_BC_PlayerUserCmds>();
  world.update(dt);
  EXPECT_FALSE(stick().isPressed(Joystick::SKILL_1_KEY)) << "it reaches one command";
  tell<XMO_BC_CastSkillResponse>([](auto& m) { m.skill_number = 1; });
  // There is no skill with this number here, and the log gets nothing for it.
  tell<XMO_BC_CastSkillResponse>([](auto& m) { m.skill_number = 4; });
  EXPECT_THAT(heard.take(), ElementsAre("skill 1 ready", "skill 1 failed"));
}

TEST_F(Controls, ADragThroughTheScopeTurnsTheTurretByAsMuch) {
  auto& camera = world.cameraController();
  camera.setYaw(0.1);
  tick();
  EXPECT_EQ(camera.yaw(), 0) << "the scope is closed";
  anna().setScopeMode(true);
  const double before = anna().turretObject().angle();
  camera.setYaw(0.1);
  camera.destYaw = 0.1;
  tick(3);
  EXPECT_NEAR(anna().turretObject().angle() - before, 0.1, 0.003);
  // The turret has taken over the whole drag and the camera's own share is back at zero, so the
  // view does not turn twice.
  EXPECT_NEAR(camera.yaw(), 0, 1e-6);
}

// -- a hostile server -----------------------------------------------------------------------------------

TEST_F(Told, LimitsEndTheSessionAndNotTheGame) {
  std::vector<std::string> errors;
  const auto hook =
      SessionManager::instance()->gameplayNetError.add([&](const std::string& key) { errors.push_back(key); });
  start(100, 100, 300);
  // Dated far ahead of frame 100, so they pile up instead of being played. The error must come
  // once, not for each reward over the limit.
  for (uint32_t i = 0; i < 10'001; ++i) reward(2000, 1);
  EXPECT_THAT(errors, ElementsAre("NETWORK_ERROR_DISCONNECTED_BATTLE"));
  for (uint32_t i = 10; i < 90; ++i) addPlayer(i, "More");
  EXPECT_EQ(world.players().size(), 2u) << "it listens to nothing more";
  tick(3);
}

TEST(HostileServers, WhoNamesPlayersBeforeTheBattleIsLeft) {
  BattleLine line;
  std::vector<std::string> errors;
  const auto hook =
      SessionManager::instance()->gameplayNetError.add([&](const std::string& key) { errors.push_back(key); });
  auto own = std::make_shared<XMO_BC_StaticPlayerInfo>();
  own->isOwer = 1;
  // The line was not opened, so the client has no battle yet that a player could belong to.
  line.world->network().onDataReceived(own);
  EXPECT_THAT(errors, ElementsAre("NETWORK_ERROR_DISCONNECTED_BATTLE"));
  EXPECT_FALSE(line.world->localPlayer());
}

TEST_F(Told, WhatMakesNoSenseChangesNothing) {
  start(100, 100, 300);
  tick();
  heard.take();
  // The current frame, so that the two ticks below reach these messages and do not leave them
  // waiting.
  const auto frame = static_cast<uint32_t>(world.frameSync.remoteGameFrame());
  tell<XMO_BC_PlayerEffect>([&](auto& m) { m.id = 2, m.frame = frame, m.type = 77, m.value = 1; });
  tell<XMO_BC_PlayerItem>([&](auto& m) { m.id = 2, m.frame = frame, m.item = 9, m.gain = 1, m.cnt = 4; });
  tell<XMO_BC_PropInfo>([&](auto& m) { m.id = 5, m.frame = frame, m.type = 11; });
  tell<XMO_BC_EntityEvent>([&](auto& m) { m.id = 5, m.frame = frame, m.eventType = 2; });
  tell<XMO_BC_PlayerReborn>([&](auto& m) { m.id = 88, m.frame = frame; });
  tell<XMO_BC_StaticGameInfo_1_8_0>([](auto& m) { m.gameTotalFrames = 2700, m.mapid = 99; });
  addPlayer(1, "Anna again");
  tick(2);
  EXPECT_TRUE(world.entities().empty());
  EXPECT_EQ(world.players().size(), 2u);
  EXPECT_EQ(world.map()->mapInfo().name, "town");
  EXPECT_THAT(heard.take(), ElementsAre());
}

}  // namespace
}  // namespace karvo
