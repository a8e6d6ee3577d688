/*
 * Tests the guided first battle from two sides. The Lesson tests send mission and progress
 * messages by hand and compare what the tutorial shows; LessonHud takes the place of the screen,
 * logs the texts and counts them down, and the end of a tip calls the tutorial back for what
 * follows. The last test lets a simple driver play against the server's own battle. In both, the
 * tutorial is updated after the world's tick and its step is entered once the battle has begun,
 * and the mission table has to be filled before messages refer to it.
 */
#include "world/battle/BattleTutorial.h"

#include <glm/geometric.hpp>
#include <limits>

#include "lobby/GameTables.h"
#include "lobby/battles/BattleRecords.h"
#include "server/battle/Missions.h"
#include "tests/world/Told.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Fills a static table shared by the tests here. start_step is where the tutorial goes when that
// mission is the first it hears of.
void fillMissions() {
  GameTables::TUTORIAL_BATTLE_MISSION().fill(*parseJson(R"({"name":"missions","field":["id","start_step","text"],
    "data":[[1,"WELCOME","drive"],[2,"MISSION_2_1","shoot"],[3,"MISSION_3","win"]]})"));
}

// What a newcomer reads. A text goes after a while, as on the screen; that of a mission stays.
struct LessonHud : BattleHud {
  explicit LessonHud(Heard& by) : heard(by) {}
  void showTip(const char* key, std::function<void()> next) override {
    show(key, 3.5);
    then = std::move(next);
  }
  // Infinity stays infinity whatever is taken away, so this text goes through removeTip and not by
  // time. A null key stands for the mission's own text, hence "mission drive" in the log.
  void showMissionTip(std::shared_ptr<MissionInfo> mission, const char* key) override {
    show(key ? key : "mission " + mission->text(), std::numeric_limits<double>::infinity());
  }
  // A text shown over another fails the test: the old one has to be removed first.
  void show(std::string text, double seconds) {
    EXPECT_FALSE(isShown);
    heard.log.push_back(std::move(text));
    isShown = true;
    secondsLeft = seconds;
  }
  void removeTip() override {
    // Both fields are cleared before the callback runs, since it may show the next tip and set
    // them anew; clearing them afterwards would wipe that one out.
    if (!std::exchange(isShown, false)) return;
    if (const auto next = std::exchange(then, nullptr)) next();
  }
  void updateCoolingText(double seconds) override {
    // At 15 ticks a second, 3.5 s run out on the 53rd tick, so pass(60) ends one tip but not
    // another that follows it.
    if (isShown && (secondsLeft -= seconds) <= 0) removeTip();
  }
  void setMissionProgress(uint32_t value) override { heard.log.push_back(std::to_string(value)); }
  void showMissions(const std::vector<std::shared_ptr<MissionInfo>>& missions) override {
    states.clear();
    // One digit for each mission, in order: "321" means the first is done, the second is running
    // and the third is still to come.
    for (const auto& mission : missions) states += std::to_string(mission->state);
  }
  void showDistance(bool isOn) override { heard.log.push_back(isOn ? "arrow" : "no arrow"); }
  void setDistance(uint32_t) override { ++distances; }

  Heard& heard;
  std::string states;
  std::function<void()> then;
  bool isShown = false;
  double secondsLeft = 0;
  int distances = 0;
};

// The first battle as a server tells it.
struct Lesson : Told {
  Lesson()
      : Told(
            BATTLE_TYPE::FREE_MULTI_PLAY_TYPE,
            [this](BattleParts& parts) {
              // The hud writes into the fixture's own log, so texts and battle events stand there
              // in the order they happened.
              parts.hud = [this](GameplayWorld&) {
                NotifyCenter::createInstance();
                return std::make_shared<LessonHud>(heard);
              };
            },
            GAMESTEP::WELCOME) {
    fillMissions();
  }
  // Gives as many points as the target asks for, numbered from 1: target 3 with x = 0 makes (1,
  // 30), (2, 30) and (3, 30).
  void mission(uint32_t id, uint32_t target, double x = 0) {
    tell<XMO_BC_Freshman_Mission_Info>([&](auto& m) {
      m.mission_id = id, m.target_val = target;
      for (uint32_t i = 1; i <= target; ++i) m.points.push_back({i, static_cast<float>(x + i), 30});
    });
  }
  void progress(uint32_t id, uint32_t value) {
    tell<XMO_BC_Freshman_Mission_Progress>([&](auto& m) { m.mission_id = id, m.cur_val = value; });
  }
  // Drops what the start itself logs, then enters the step reached so far; its text appears with
  // that call and not before.
  void begin() {
    start();
    heard.take();
    tutorial().enterStep();
  }
  void pass(int ticks) {
    for (; ticks > 0; --ticks) {
      tick();
      tutorial().update(dt);
    }
  }
  BattleTutorial& tutorial() { return *world.tutorial(); }
  // The cast holds because the factory in the constructor makes no other kind of hud.
  LessonHud& hud() { return static_cast<LessonHud&>(world.hud()); }
};

TEST_F(Lesson, TheFirstMissionSaysWhereItBegins) {
  mission(7, 3);  // no such mission
  // Comes before the mission's info, so it must not set a step either.
  progress(2, 1);
  EXPECT_EQ(tutorial().step(), "none");
  // With mission 2 as the first one heard of, mission 1 counts as done and the step jumps past the
  // welcome.
  mission(2, 3);
  EXPECT_EQ(hud().states, "321");
  EXPECT_EQ(tutorial().step(), "MISSION_2_1");
  EXPECT_THAT(heard.take(), IsEmpty());
  begin();
  EXPECT_THAT(heard.take(), ElementsAre("TUTORIAL_BATTLE_MISSION_2_TEXT_KEYS", "arrow"));
  tutorial().enterStep("MISSION_1");
  EXPECT_EQ(tutorial().step(), "MISSION_2_1") << "nobody goes back";
  tutorial().enterStep("nowhere");
  EXPECT_EQ(tutorial().step(), "MISSION_2_1");
}

TEST_F(Lesson, GoesFromTipToTip) {
  mission(1, 2);
  begin();
  EXPECT_THAT(heard.take(), ElementsAre("TUTORIAL_BATTLE_WELCOME_TEXT_KEYS"));
  pass(60);
  EXPECT_THAT(heard.take(), ElementsAre("mission drive", "arrow"));
  progress(1, 1);
  // Arrives while the first mission is running and has to wait: its text comes after the first is
  // complete and that tip has run out.
  mission(2, 2);
  progress(1, 2);
  EXPECT_EQ(hud().states, "321");
  EXPECT_THAT(heard.take(), ElementsAre("1", "2", "no arrow", "TUTORIAL_BATTLE_MISSION_1_COMPLETE"));
  pass(60);
  EXPECT_THAT(heard.take(), ElementsAre("TUTORIAL_BATTLE_MISSION_2_TEXT_KEYS", "arrow"));
  // The second text comes once the gun is loaded again.
  line.key(Key::Space, true);
  pass(3);
  line.key(Key::Space, false);
  EXPECT_EQ(tutorial().step(), "MISSION_2_1");
  // These three seconds are enough to load the gun again. Other events may be logged meanwhile, so
  // the text is merely looked for.
  pass(45);
  EXPECT_THAT(heard.take(), testing::Contains("TUTORIAL_BATTLE_MISSION_2_STEP2"));
  mission(3, 1);
  // Mission 3 is known by now, so its text follows at once; the arrow stays on and logs nothing.
  progress(2, 2);
  EXPECT_THAT(heard.take(), ElementsAre("2", "mission win"));
  progress(3, 1);
  EXPECT_THAT(heard.take(), ElementsAre("1", "no arrow", "TUTORIAL_BATTLE_MISSION_3_COMPLETE"));
  EXPECT_FALSE(world.isFinishGame);
  // The battle ends after the closing tip has run out, not with the last progress.
  pass(60);
  EXPECT_TRUE(world.gameOver());
  EXPECT_EQ(GameStepManager::instance().currentRookieStepName(), GAMESTEP::FIRSTBATTLE);
}

// Whoever is faster than the texts never waits for what is done.
TEST_F(Lesson, SkipsWhatIsDone) {
  mission(1, 1);
  begin();
  mission(2, 1);
  progress(1, 1);  // while the welcome is there
  mission(3, 1);
  progress(2, 1);
  heard.take();
  // Ten seconds cover the welcome and the completion tip, 3.5 s each. The texts of missions 1 and
  // 2 are left out, as both are done by then, and that of mission 3 stays.
  pass(150);
  EXPECT_THAT(heard.take(), ElementsAre("TUTORIAL_BATTLE_MISSION_1_COMPLETE", "mission win", "arrow"));
}

TEST_F(Lesson, TheArrowPointsFromThePlayer) {
  std::shared_ptr<Transform3D> arrow;
  const auto look = [&] {
    world.updateDisplay(0.03, 1);
    // The camera looks along the z axis, and the arrow's point is its upper end.
    const auto way = glm::vec3(arrow->matrix4x4() * glm::vec4(0, 1, 0, 0));
    // The zero in the vector leaves the translation out, and dividing z by the sine of 60 degrees
    // takes out the tilt, which leaves a direction on the ground.
    return glm::normalize(glm::vec2(way.x, way.z / std::sin(std::numbers::pi_v<float> / 3)));
  };
  // Has to be in place before begin turns the arrow on. The shared pointer lets look read the
  // matrix as it changes.
  const_cast<BattleParts&>(world.parts()).lend = [&](const std::string& name, double, auto place) {
    if (name == "arrow") arrow = place;
    return Handle();
  };
  mission(1, 3);
  begin();
  tutorial().enterStep("MISSION_1");
  const auto aimed = [&](glm::vec2 target) {
    const auto own = glm::vec2(anna().position());
    EXPECT_LT(glm::distance(look(), glm::normalize(target - own)), 0.001);
  };
  aimed({1, 30});
  const int written = hud().distances;
  look();
  EXPECT_EQ(hud().distances, written) << "it stands where it stood";
  progress(1, 1);
  aimed({2, 30});
  // Points are matched by number, not by place in the list. Point 2 has no usable x and keeps its
  // old (2, 30), while point 3 moves to (-40, -8), which shows once progress reaches 2.
  tell<XMO_BC_Freshman_Mission_Info>([](auto& m) {
    m.mission_id = 1, m.target_val = 3, m.cur_val = 1;
    m.points = {{2, std::numeric_limits<float>::quiet_NaN(), 5}, {3, -40, -8}};
  });
  progress(1, 1);
  aimed({2, 30});
  progress(1, 2);
  aimed({-40, -8});
}

// -- the whole battle, against the server's own ---------------------------------------------------------------

// Somebody who follows the arrow and shoots along it, and knows nothing else.
struct Newcomer {
  // 9000 frames are 600 s, beyond the 400 s the test plays at most.
  explicit Newcomer(uint32_t seed) : line({60}, {.totalFrames = 9000, .seed = seed}, 0, parts()) {
    line.net.config.controllerType = Configuration::Controller::Keyboard;
    NotifyCenter::createInstance();
    GameStepManager::createInstance().setCurrentStepName(GAMESTEP::WELCOME);
    fillMissions();
    line.battle.teach(line.own, std::vector<Fighter>(3));
    line.onTick = [this](int tick) { steer(tick); };
    line.onTicked = [this] {
      if (auto* tutorial = line.world->tutorial()) tutorial->update(NetworkFrameSync::SECONDS_PER_FRAME);
    };
  }
  BattleParts parts() {
    return {.hud = [this](GameplayWorld&) { return std::make_shared<LessonHud>(heard); },
            .lend =
                [this](const std::string& name, double, std::shared_ptr<Transform3D> place) {
                  if (name != "arrow") return Handle();
                  arrow = std::move(place);
                  // Giving the handle back clears the pointer, and without an arrow steer lets go
                  // of the keys.
                  return Handle([this] { arrow = nullptr; });
                }};
  }
  void hold(int key, bool isDown) { line.key(key, isDown); }

  void steer(int tick) {
    bool forward = false, back = false, fire = false;
    double side = 0;
    if (arrow) {
      const auto point = glm::vec3(arrow->matrix4x4() * glm::vec4(0, 1, 0, 0));
      const auto gun = line.player().getLerpTurretForwardDir();
      const double wanted = std::atan2(point.z / std::sin(std::numbers::pi / 3), point.x);
      // remainder takes the shorter way round: from a gun at 3 rad to a wanted -3 it gives about
      // 0.28, which holds A, instead of -6.
      side = std::remainder(wanted - std::atan2(gun.y, gun.x), 2 * std::numbers::pi);
      fire = std::abs(side) < 0.05 && tick % 2 == 0;
      // Where a wall is in the way, it backs off and tries beside it.
      const bool isAvoiding = tick < avoidsUntil;
      const bool isTurning = std::abs(side) >= 0.5;
      stuckTicks =
          isAvoiding || isTurning || glm::length(line.player().tank().physical.velocity()) > 1 ? 0 : stuckTicks + 1;
      // isAvoiding was read before this, so avoiding starts a tick later. Set at tick T, it backs
      // off from T + 1 to T + 24 and drives forward until T + 59, on the other side than last
      // time.
      if (stuckTicks > 20) avoidsUntil = tick + 60, way = -way;
      back = isAvoiding && tick < avoidsUntil - 35;
      forward = !back && (isAvoiding || !isTurning);
      // fire is already settled by the true angle. A full 1 or -1 then keeps A or D down while
      // avoiding.
      if (isAvoiding) side = way;
    }
    hold('W', forward);
    hold('S', back);
    // Beyond 0.3 the key is held; from there down to 0.03 it is tapped on one tick in three, to
    // come to rest within the 0.05 needed to fire.
    hold('A', side > 0.03 && (side > 0.3 || tick % 3 == 0));
    hold('D', side < -0.03 && (side < -0.3 || tick % 3 == 0));
    hold(Key::Space, fire);
  }

  Heard heard;
  std::shared_ptr<Transform3D> arrow;
  int stuckTicks = 0, avoidsUntil = 0;
  double way = 1;  // on which side it passes a wall
  // Declared last and so destroyed first: a handle released with it writes to arrow, which must
  // still exist then.
  BattleLine line;
};

TEST(FirstBattle, IsWonByFollowingTheArrow) {
  for (uint32_t seed = 1; seed <= 3; ++seed) {
    Newcomer player(seed);
    player.line.open();
    player.line.world->tutorial()->enterStep();
    int seconds = 0;
    for (; seconds < 400 && !player.line.world->gameOver(); ++seconds) player.line.play(1);
    EXPECT_TRUE(player.line.world->gameOver()) << testing::PrintToString(player.heard.log);
    EXPECT_EQ(GameStepManager::instance().currentRookieStepName(), GAMESTEP::FIRSTBATTLE);
    EXPECT_LE(player.line.battle.results().front().deaths, 1) << "after " << seconds << " s";
    EXPECT_FALSE(player.line.battle.isOver()) << "the server's end would cut the last tip short";
    // The player's world ends first; the server gets three more seconds to end its own battle.
    player.line.play(3);
    EXPECT_TRUE(player.line.battle.isOver());
  }
}

}  // namespace
}  // namespace karvo
