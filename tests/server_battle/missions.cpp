/*
 * Plays the beginner's missions through a Battle and reads them back from the messages that one
 * player is sent. FirstBattle turns those messages into short strings and keeps the points of the
 * newest mission info; its driveTo() puts the tank on such a point and returns what the following
 * ticks sent. The first test follows one battle from connecting to its end, so each step depends
 * on the ones before it. The second repeats the opening on three maps with twenty seeds and checks
 * the lines of sight.
 */
#include "server/battle/Missions.h"

#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "net/packet/Battle.h"
#include "rules/PropTypes.h"
#include "server/battle/Battleground.h"

namespace karvo {
namespace {

using testing::ElementsAre;

// A newcomer whose tank the test moves by hand, and what the client hears of the missions.
struct FirstBattle {
  explicit FirstBattle(const std::string& map = KARVO_ROOT "/tests/fixtures/maps/town.svg", uint32_t seed = 3)
      : battle({.totalFrames = 9000, .seed = seed}, Battleground::load(map), nullptr) {
    Fighter newcomer;
    newcomer.role_id = 5;
    id = battle.addPlayer(newcomer);
    battle.teach(id, std::vector<Fighter>(3));
    // The callback holds this, so a FirstBattle has to stay where it was made. What connecting
    // itself sends is already in the log before the first tick.
    battle.connect(id, [this](const XMO_Interface& message) { hear(message); });
  }
  void hear(const XMO_Interface& message) {
    if (const auto* info = as<XMO_BC_Freshman_Mission_Info>(&message)) {
      log.push_back(fmt::format("mission {}: {} of {}", info->mission_id, info->cur_val, info->target_val));
      // Each info replaces the whole list, while progress leaves it alone, so point() refers to
      // the newest info.
      points = info->points;
    } else if (const auto* progress = as<XMO_BC_Freshman_Mission_Progress>(&message)) {
      log.push_back(fmt::format("mission {}: {}", progress->mission_id, progress->cur_val));
    } else if (as<XMO_BC_StaticGameInfo_1_8_0>(&message) || as<XMO_BC_StaticGameInfoOver>(&message) ||
               as<XMO_BC_GameOver>(&message)) {
      log.push_back(message.kind().name);
    }
  }
  std::vector<std::string> ticks(int count) {
    // Cleared first, so that the result holds only what these ticks sent.
    log.clear();
    for (; count > 0; --count) battle.tick();
    return log;
  }
  void start() {
    battle.receive(id, XMO_BC_PlayerStartGame());
    ticks(3);
  }
  // Counts from 1, as the missions do. For 0 the index wraps round to the largest size_t, and at()
  // throws.
  glm::dvec2 point(size_t index) const { return {points.at(index - 1).x, points.at(index - 1).y}; }
  std::vector<std::string> driveTo(glm::dvec2 place) {
    MoveState state;
    state.setState(place, 0, 0);
    // The tank is set down at the place at once; nothing is driven in between.
    battle.tank(id)->restoreMoveState(state);
    return ticks(2);
  }

  Battle battle;
  uint32_t id = 0;
  std::vector<std::string> log;
  std::vector<XMO_BC_Freshman_Mission_Info_points_point> points;
};

TEST(Missions, AreToldInAnOrderThatTheClientCanShow) {
  FirstBattle run;
  EXPECT_THAT(run.log, ElementsAre("XMO_BC_StaticGameInfo_1_8_0", "mission 1: 0 of 4", "XMO_BC_StaticGameInfoOver"));
  EXPECT_FALSE(run.battle.missions()->finish()) << "nobody plays yet";
  run.start();
  EXPECT_EQ(run.battle.tanks().size(), 1u) << "enemies come with their missions";
  EXPECT_THAT(run.driveTo(run.point(1)), ElementsAre("mission 1: 1"));
  // Not the one that the arrow shows: then the others get new numbers first.
  const auto skipped = run.point(2);
  // Reaching point 4 early sends the info again with a new order before the count rises. The place
  // that was second is third now, which the copy in skipped shows.
  EXPECT_THAT(run.driveTo(run.point(4)), ElementsAre("mission 1: 1 of 4", "mission 1: 2"));
  EXPECT_EQ(run.point(3), skipped);
  run.driveTo(run.point(3));
  // The next mission is announced before the last count of the old one.
  EXPECT_THAT(run.driveTo(run.point(4)), ElementsAre("mission 2: 0 of 3", "mission 1: 4"));

  // The player and three enemies. Mission 3 adds three more, and as wrecks stay in the list, that
  // makes the seven below.
  ASSERT_EQ(run.battle.tanks().size(), 4u);
  EXPECT_THAT(run.ticks(200), ElementsAre()) << "they stand and wait";
  run.battle.missions()->finish();
  EXPECT_THAT(run.ticks(2), ElementsAre("mission 2: 1", "mission 2: 2", "mission 3: 0 of 3", "mission 2: 3"));
  run.ticks(200);
  EXPECT_FALSE(run.battle.tanks()[1]->isAlive) << "wrecks stay";
  EXPECT_EQ(run.battle.tanks().size(), 7u);

  // The arrow turns to the nearest enemy, second by second.
  EXPECT_THAT(run.ticks(15), ElementsAre("mission 3: 0 of 3", "mission 3: 0"));
  const auto own = run.battle.tank(run.id)->physical.position();
  for (size_t i = 4; i < 7; ++i) {
    // The point may lie up to 12 units farther away than the nearest of the three new enemies.
    EXPECT_LT(glm::distance(own, run.point(1)), glm::distance(own, run.battle.tanks()[i]->physical.position()) + 12);
  }
  run.battle.missions()->finish();
  EXPECT_THAT(run.ticks(70), ElementsAre("mission 3: 0 of 3", "mission 3: 1", "mission 3: 2", "mission 3: 3"));
  EXPECT_THAT(run.ticks(10), ElementsAre("XMO_BC_GameOver")) << "after the client's last tip";
}

// On the real maps: who follows the arrow always sees the next place, and never turns far.
TEST(Missions, LeadFromOnePlaceToTheNextInSight) {
  for (const std::string map : {"sandstone", "frostport", "ironworks"}) {
    for (uint32_t seed = 1; seed <= 20; ++seed) {
      FirstBattle run(fmt::format(KARVO_ROOT "/assets/model/scene/{0}/{0}.svg", map), seed);
      run.start();
      const auto& field = run.battle.field();
      const auto& tank = run.battle.tank(run.id)->physical;
      auto from = tank.position();
      // A cosine above 0.95 allows a turn of about 18 degrees.
      EXPECT_GT(glm::dot(glm::normalize(run.point(1) - from), tank.getForwardDir()), 0.95) << map;
      for (size_t i = 1; i <= 4; ++i) {
        EXPECT_TRUE(field.isOpen(from, run.point(i))) << map << ' ' << seed;
        from = run.point(i);
      }
      // The tanks come where the player is, who may have left the last place for the end or not.
      const auto end = seed % 2 ? from : tank.position();
      run.driveTo(end);
      run.battle.missions()->finish();
      run.ticks(1);
      for (size_t i = 1; i <= 3; ++i) EXPECT_TRUE(field.isOpen(end, run.point(i))) << map << ' ' << seed;
    }
  }
}

}  // namespace
}  // namespace karvo
