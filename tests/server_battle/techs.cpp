/*
 * Checks what carried techs do in a running Battle, by the messages that a player receives and the
 * numbers of the tanks. In Duel, begin() sets up two players, press() sends one command as a
 * packet and ticks once, and hear() sorts the answers into lists that the tests compare. Signs
 * watches a battle of ten robots instead and keeps sets that grow and shrink with what is shown
 * and hidden. Most expectations depend on exact frame counts, so an added tick can move a press or
 * an effect across its limit.
 */
#include "server/battle/Techs.h"

#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "rules/MapInfo.h"
#include "rules/PropTypes.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"

namespace karvo {
namespace {

using testing::ElementsAre;
namespace Effect = SPECIAL_EFFECT_TYPE;

// An open field between four walls.
std::shared_ptr<const Battleground> meadow() {
  CollisionMap map;
  for (const glm::dvec2 low : {glm::dvec2(-100, -100), glm::dvec2(-100, 98)}) {
    // Four corners in order around a wall 200 long and 2 thick: the first runs from (-100, -100)
    // to (100, -98).
    map.walls.push_back({{low, low + glm::dvec2(200, 0), low + glm::dvec2(200, 2), low + glm::dvec2(0, 2)}, {}});
  }
  for (const glm::dvec2 low : {glm::dvec2(-100, -98), glm::dvec2(98, -98)}) {
    // These start at -98 and are 196 long, so they fill the gap between the other two walls
    // without overlapping them.
    map.walls.push_back({{low, low + glm::dvec2(2, 0), low + glm::dvec2(2, 196), low + glm::dvec2(0, 196)}, {}});
  }
  for (const double x : {-80, 80}) map.playerSpawnPoints.push_back({"", 0, {x, -80}, 0});
  return std::make_shared<Battleground>(std::move(map));
}

// Two players who stand still; the first looks at the second, 30 units away, and hears everything.
struct Duel : testing::Test {
  void begin(std::vector<CarriedTech> ownTechs, std::vector<CarriedTech> otherTechs = {}, bool isTeam = false) {
    pass(2);  // a battle begins to move in its second frame
    Fighter fighter;
    for (const auto& techs : {ownTechs, otherTechs}) {
      ++fighter.role_id;
      // Without teams both have 0 and can still harm each other; with them the first player is in
      // team 1 and the second in team 2.
      fighter.team = isTeam ? fighter.role_id : 0;
      fighter.techs = techs;
      const uint32_t id = battle.addPlayer(fighter);
      battle.connect(id, [this, id](const XMO_Interface& message) {
        // Both players are connected, but only the first one's messages count. This relies on
        // addPlayer() giving out 101 and 102 in this order.
        if (id == own) hear(message);
      });
      battle.receive(id, XMO_BC_PlayerStartGame());
      MoveState place;
      place.setState({0, id == own ? 0 : 30}, 0, 0);
      battle.tank(id)->restoreMoveState(place);
    }
  }
  void hear(const XMO_Interface& message) {
    if (const auto* effect = as<XMO_BC_SpecialEffect>(&message)) {
      effects.push_back(*effect);
      // A start is logged as "+6" and its end as "-6", so one list shows the order of effects,
      // hits and deaths.
      log.push_back((effect->is_start ? "+" : "-") + std::to_string(effect->special_effect_type));
    }
    if (const auto* shot = as<XMO_BC_PlayerGettingShot>(&message)) {
      shots.push_back(*shot);
      log.push_back(shot->isAlive ? "hit" : "death");
    }
    // Each message adds an entry, so a robot that is reported twice would appear twice.
    if (const auto* mind = as<XMO_BC_AIState>(&message); mind && mind->targetID == other) chasers.push_back(mind->id);
    if (as<XMO_BC_PlayerReborn>(&message)) log.push_back("rebirth");
    if (const auto* cast = as<XMO_BC_CastSkillResponse>(&message)) {
      EXPECT_EQ(cast->skill_number, 1u);
      answers.push_back(cast->cast_succeed);
    }
    if (const auto* tech = as<XMO_BC_TechTrigged>(&message)) triggered.emplace_back(tech->player_id, tech->tech_type);
  }
  void pass(int frames) {
    for (int i = 0; i < frames; ++i) battle.tick();
  }
  // Presses a button for one command of the first player. With late above 0 the command bears the
  // number of an earlier frame. The call ticks once itself, which the frame counts in the tests
  // have to include.
  void press(bool UserCmd::*button, int32_t late = 0) {
    UserCmd command(battle.frame() - late);
    command.*button = true;
    command.createMoveState();
    // The command carries the tank's present state, so that pressing a button does not also ask
    // for a move. createMoveState() has to come first, as it makes the object that is filled here.
    battle.tank(own)->storeMoveState(*command.moveState);
    UserCmds one;
    one.addUserCmd(command);
    battle.receive(own, *NetPackager::packPlayerUserCmds(own, one));
    battle.tick();
  }
  uint32_t hp(uint32_t id) const { return battle.tank(id)->numbers.HP(); }

  static constexpr uint32_t own = 101, other = 102;
  Battle battle{{.totalFrames = 3000, .seed = 3}, meadow(), nullptr};
  std::vector<XMO_BC_SpecialEffect> effects;
  std::vector<XMO_BC_PlayerGettingShot> shots;
  std::vector<std::pair<int32_t, uint32_t>> triggered;
  std::vector<bool> answers;
  std::vector<uint32_t> chasers;  // robots that want the second player
  std::vector<std::string> log;
};

TEST_F(Duel, RepairHealsInSteps) {
  // The value is a percentage here: 20 of the full 1000 gives the 200 points between 500 and 700.
  begin({{.type = Tech::Repair, .isActive = true, .firstFrames = 10, .coolDownFrames = 100, .value = 20}});
  pass(5);
  battle.tank(own)->numbers.setHP(500);
  press(&UserCmd::skillButton1);
  EXPECT_THAT(answers, ElementsAre(false)) << "its first use has to wait";
  pass(10);
  press(&UserCmd::skillButton1);
  EXPECT_EQ(hp(own), 500u);
  pass(20);
  EXPECT_GT(hp(own), 500u);
  EXPECT_LT(hp(own), 700u);
  press(&UserCmd::skillButton1);
  pass(40);
  EXPECT_EQ(hp(own), 700u);
  EXPECT_THAT(log, ElementsAre("+6", "-6"));
  // Counted from the successful press, this command is sent 62 frames later and dated 59, both
  // within the cooldown of 100. The next comes after 123 frames and succeeds; the last comes 61
  // frames after that one and fails.
  press(&UserCmd::skillButton1, 3);
  pass(60);
  press(&UserCmd::skillButton1);
  pass(60);
  press(&UserCmd::skillButton1);
  EXPECT_EQ(hp(own), 900u);
  EXPECT_THAT(answers, ElementsAre(false, true, false, false, true, false)) << "a late press is answered too";
}

TEST_F(Duel, ABomberStrikesWhereItsWarningStands) {
  begin({{.type = Tech::Bomber, .isActive = true, .coolDownFrames = 900, .value = 300, .range = 12}});
  press(&UserCmd::skillButton1);
  ASSERT_EQ(effects.size(), 1u);
  const glm::dvec2 place(effects[0].pos_x, effects[0].pos_y);
  EXPECT_LT(glm::distance(place, battle.tank(other)->physical.position()), 6);
  // The press took one frame, so 30 have gone by here without damage. The strike is dated 30
  // frames after the warning and shows within the next three ticks.
  pass(29);
  EXPECT_EQ(hp(other), 1000u);
  pass(3);
  ASSERT_THAT(log, ElementsAre("+3", "+4", "hit"));
  EXPECT_EQ(effects[1].frame, effects[0].frame + 30);
  EXPECT_EQ(effects[1].player_id, -1);
  EXPECT_EQ(glm::dvec2(effects[1].pos_x, effects[1].pos_y), place);
  // A strike has type 1, where the hit of a shell in a later test has type 0. Its value is taken
  // off as it is: 1000 - 300 = 700.
  EXPECT_EQ(shots.at(0).type, 1u);
  EXPECT_EQ(hp(other), 700u);
  EXPECT_EQ(hp(own), 1000u);
}

TEST_F(Duel, AShieldLetsNothingThrough) {
  begin({}, {{.type = Tech::Shield, .isActive = true, .coolDownFrames = 900, .frames = 60}});
  // press() acts for the first player only, so the second one's command is put together by hand.
  UserCmd cast(battle.frame());
  cast.skillButton1 = true;
  cast.createMoveState();
  battle.tank(other)->storeMoveState(*cast.moveState);
  UserCmds one;
  one.addUserCmd(cast);
  battle.receive(other, *NetPackager::packPlayerUserCmds(other, one));
  pass(1);
  press(&UserCmd::fireButton);
  // Together with the tick of the cast and that of the shot this makes 59 frames, the last in
  // which the shield of 60 still holds.
  pass(57);
  EXPECT_TRUE(battle.tank(other)->numbers.isInvincible());
  pass(1);
  EXPECT_FALSE(battle.tank(other)->numbers.isInvincible());
  // The shot left no "hit" in the log, although it was fired while the shield was up.
  EXPECT_THAT(log, ElementsAre("+7", "-7"));
  press(&UserCmd::fireButton);
  pass(5);
  EXPECT_LT(hp(other), 1000u);
}

TEST_F(Duel, JammingReachesEnemiesWhoAreNear) {
  begin({{.type = Tech::Jamming, .isActive = true, .coolDownFrames = 10, .frames = 60}});
  press(&UserCmd::skillButton1);
  ASSERT_THAT(log, ElementsAre("+8", "+9"));
  EXPECT_EQ(effects[0].player_id, static_cast<int32_t>(own));
  EXPECT_EQ(effects[1].player_id, static_cast<int32_t>(other));
  EXPECT_TRUE(battle.isJammed(other));
  pass(60);
  EXPECT_FALSE(battle.isJammed(other));
  MoveState far;
  // 90 units away, but still inside the wall that begins at 98.
  far.setState({0, 90}, 0, 0);
  battle.tank(other)->restoreMoveState(far);
  press(&UserCmd::skillButton1);
  // The "-9" is the end of the first jamming. The second cast shows "+8" on its owner alone, as
  // the other tank is out of reach.
  EXPECT_THAT(log, ElementsAre("+8", "+9", "-9", "+8"));
}

TEST_F(Duel, ShellsCarryWhatWorksByItself) {
  begin({{.type = Tech::Marksman, .value = 100},
         {.type = Tech::Incendiary, .value = 60},
         {.type = Tech::Hunter, .frames = 30}},
        {{.type = Tech::Plating, .value = 50}});
  press(&UserCmd::fireButton);
  // The shell covers the 30 units within the tick of the press.
  ASSERT_EQ(shots.size(), 1u);
  // Marksman adds 100 to a hit of 400, and Plating takes half of the sum: 500 / 2 = 250.
  EXPECT_EQ(shots[0].dp, (200 * 2 + 100) / 2u);
  EXPECT_EQ(shots[0].shock, 1);
  EXPECT_EQ(shots[0].type, 0u);
  pass(70);
  // The weak spot shows before the hit; then the tank burns, and everybody sees it for a while.
  EXPECT_THAT(log, ElementsAre("+1", "hit", "+2", "+5", "hit", "hit", "hit", "-5", "hit", "hit", "hit", "-2"));
  EXPECT_EQ(shots.back().shock, 0);
  EXPECT_EQ(shots.back().byWhoId, own);
  // The fire takes its 60 in the six hits after the first, and Plating does not lessen it: 1000 -
  // 250 - 60 = 690.
  EXPECT_EQ(hp(other), 1000u - 250 - 60);
  // Each tech reports once, however often the fire burns. The order among them is left open.
  EXPECT_THAT(triggered, testing::UnorderedElementsAre(std::pair(101, 5u), std::pair(102, 7u), std::pair(101, 6u),
                                                       std::pair(101, 8u)));
  // Only the shell counts as a hit taken, not the six burns.
  EXPECT_EQ(battle.results()[1].hitsTaken, 1);
}

TEST_F(Duel, AMarkLeadsTheHuntersOwnRobotsToTheEnemy) {
  // Without this no robot reports its target, and the list of chasers would stay empty.
  battle.showsMinds = true;
  begin({{.type = Tech::Hunter, .frames = 900}}, {}, true);
  const auto chasersAfter = [this](int frames) {
    // Forgets what came before, including anything heard during the press.
    chasers.clear();
    pass(frames);
    return chasers;
  };
  // Too far to see anybody, one on each side.
  for (const uint32_t team : {1, 2}) {
    Fighter fighter;
    fighter.team = team;
    MoveState corner;
    corner.setState({team == 1 ? -90 : 90, -90}, 0, 0);
    // The robots get the next ids, 103 for the hunter's team and 104 for the other.
    battle.tank(battle.addRobot(fighter, RobotSkill::Recruit))->restoreMoveState(corner);
  }
  EXPECT_THAT(chasersAfter(12), testing::IsEmpty());
  press(&UserCmd::fireButton);
  EXPECT_THAT(chasersAfter(30), ElementsAre(103u));
}

TEST_F(Duel, NothingLastsBeyondDeath) {
  begin({{.type = Tech::Incendiary, .value = 600}, {.type = Tech::Hunter, .frames = 900}});
  battle.tank(other)->numbers.setHP(650);
  press(&UserCmd::fireButton);
  pass(120);
  // The shell takes 400 of the 650. Burns of 600 / 6 = 100 leave 150, then 50, and the third one
  // kills. Both effects end with the death, before the rebirth, though the mark had 900 frames.
  EXPECT_THAT(log, ElementsAre("hit", "+2", "+5", "hit", "hit", "death", "-2", "-5", "rebirth"));
  // A death by fire counts as a kill for the player who fired the shell.
  EXPECT_EQ(battle.results()[0].kills, 1);
}

TEST(Techs, WhereTheyAreNotAllowedNobodyHasAny) {
  Battle battle({.type = BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, .allowsTechs = false}, meadow(), nullptr);
  Fighter fighter;
  fighter.techs = {{.type = Tech::Repair, .isActive = true}};
  size_t told = 0;
  battle.connect(battle.addPlayer(fighter), [&](const XMO_Interface& message) {
    if (const auto* info = as<XMO_BC_StaticPlayerInfo>(&message)) told += info->techs.size();
    if (const auto* info = as<XMO_BC_PlayerSkillInfo>(&message)) told += info->skills.size();
  });
  EXPECT_EQ(told, 0u);
}

// What one player is shown over the tanks in a battle of robots.
struct Signs {
  Battle battle;
  std::set<uint32_t> arrows;  // over tanks
  std::set<uint32_t> points;
  std::map<uint32_t, XMO_BC_AIState> minds;
  std::set<uint32_t> effects;
  int streaks = 0, diamonds = 0;

  explicit Signs(const std::vector<CarriedTech>& techs = {}, uint32_t seed = 1)
      : battle({.totalFrames = 3000, .seed = seed}, Battleground::load(KARVO_ROOT "/tests/fixtures/maps/town.svg"),
               nullptr) {
    Fighter robot;
    robot.techs = techs;
    // The skills take turns: robots 0, 3, 6 and 9 get the first, and the other two go to three
    // robots each.
    for (int i = 0; i < 10; ++i) battle.addRobot(robot, static_cast<RobotSkill>(i % 3));
    const uint32_t id = battle.addPlayer(Fighter());
    battle.connect(id, [this](const XMO_Interface& message) {
      if (const auto* arrow = as<XMO_BC_Arrow_Info>(&message)) hear(*arrow);
      if (const auto* state = as<XMO_BC_AIState>(&message)) minds[state->id] = *state;
      if (const auto* effect = as<XMO_BC_SpecialEffect>(&message)) effects.insert(effect->special_effect_type);
      if (const auto* point = as<XMO_BC_PathPoint>(&message)) {
        // A state other than 0 shows a point and 0 removes it. The .second makes a bool of what
        // insert() returns, as both branches need a common type.
        point->state ? points.insert(point->id).second : points.erase(point->id);
      }
    });
    battle.receive(id, XMO_BC_PlayerStartGame());
  }
  void hear(const XMO_BC_Arrow_Info& arrow) {
    if (arrow.type == ARROW_TYPE::PROP) {
      const auto& props = battle.props();
      const auto prop = std::find_if(props.begin(), props.end(), [&](const auto& p) { return p.id == arrow.id; });
      // Leaves the function on failure, so that the end of the list is not dereferenced below.
      ASSERT_NE(prop, props.end());
      EXPECT_EQ(prop->type, PROP_TYPE::DIAMOND);
      // The arrow may only come in a frame after the diamond has landed.
      EXPECT_GT(battle.frame(), prop->landsAt);
      ++diamonds;
    } else if (arrow.value) {
      // An arrow must not be shown twice over the same tank, nor be taken away where none was
      // shown.
      EXPECT_TRUE(arrows.insert(arrow.id).second);
      ++streaks;
    } else {
      EXPECT_EQ(arrows.erase(arrow.id), 1u);
    }
  }
};

TEST(Techs, RobotsUseWhatTheyCarry) {
  const auto active = [](Tech type) {
    return CarriedTech{.type = type, .isActive = true, .coolDownFrames = 450, .frames = 60, .value = 100, .range = 12};
  };
  Signs signs({active(Tech::Repair), active(Tech::Bomber), active(Tech::Jamming)});
  Signs shields({active(Tech::Shield)});
  for (int i = 0; i < 1500; ++i) signs.battle.tick(), shields.battle.tick();
  // The effects are in a set, so they come sorted by number and once each, however often the
  // robots used them.
  EXPECT_THAT(signs.effects, ElementsAre(Effect::BOMBER_PREPARE, Effect::BOMBER, Effect::REPAIR_PACKAGE,
                                         Effect::RADAR_JAMMING, Effect::RADAR_JAMMING_RECEIVER));
  EXPECT_THAT(shields.effects, ElementsAre(Effect::ELECTROMAGNETIC));
  int kills = 0, deaths = 0;
  for (const auto& result : signs.battle.results()) kills += result.kills, deaths += result.deaths;
  // Every death has to be credited to somebody, and none twice.
  EXPECT_EQ(kills, deaths);
  EXPECT_GT(kills, 5);
}

TEST(Arrows, ShowWhomAndWhatToHunt) {
  // Battles are played to the end, up to 30 of them, until both kinds of arrow have been seen.
  int streaks = 0, diamonds = 0;
  // Every other battle has a long streak.
  for (uint32_t seed = 1; seed <= 30 && (streaks == 0 || diamonds == 0); ++seed) {
    Signs signs({}, seed);
    while (!signs.battle.isOver()) {
      signs.battle.tick();
      // Checked after each tick, so an arrow has to go in the same tick in which its tank dies.
      for (const uint32_t id : signs.arrows) ASSERT_TRUE(signs.battle.tank(id)->isAlive);
    }
    streaks += signs.streaks;
    diamonds += signs.diamonds;
  }
  EXPECT_GT(streaks, 0);
  EXPECT_GT(diamonds, 0);
}

TEST(Minds, AreToldOnlyWhenAsked) {
  Signs signs;
  for (int i = 0; i < 100; ++i) signs.battle.tick();
  EXPECT_TRUE(signs.minds.empty() && signs.points.empty());
  signs.battle.showsMinds = true;
  for (int i = 0; i < 100; ++i) signs.battle.tick();
  // Ten robots report, and the player does not.
  EXPECT_EQ(signs.minds.size(), 10u);
  EXPECT_GT(signs.points.size(), 10u);
  for (const auto& [id, mind] : signs.minds) {
    EXPECT_LE(mind.state, 5u);
    const bool isHunting = mind.state == 2 || mind.state == 3;
    // In states 2 and 3 the target must be an existing tank, and in the others it must not be.
    EXPECT_EQ(isHunting, signs.battle.tank(mind.targetID) != nullptr);
  }
  signs.battle.showsMinds = false;
  // One tick after switching off, each point that was shown must have been taken back.
  signs.battle.tick();
  EXPECT_TRUE(signs.points.empty());
}

}  // namespace
}  // namespace karvo
