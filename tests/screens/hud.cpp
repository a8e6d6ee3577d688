// The battle's HUD: what it says when, who stands where on its board, and which keys its controls press.
#include "engine/sound/SoundController.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "screens/hud/BattleTipsUIBase.h"
#include "screens/hud/GameplayCasement.h"
#include "screens/hud/ScoreUIBase.h"
#include "tests/screens/Battle.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "world/battle/FollowCamera.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using Controller = Configuration::Controller;

// Checks the battle's HUD by playing the server: tests tell a ToldBattle what happened and read
// texts, visibility and positions back from its views. SetUp brings the gameplay session online
// against a peer that the test holds itself. open() then loads the HUD and builds the battle;
// text(), isShown(), news() and event() read battle, so they need open() first. Some views change
// as a message arrives, others with the next frame. Two checks do without a battle: titleOf() is
// given states directly, and the scope is turned with a camera of the test's own.
class Hud : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    if (IsSkipped()) return;
    configuration().controllerType = Controller::Keyboard;
    configuration().serverSetting.set("special_event_start_count", 2);
    // Its line is open, or most of the HUD would stand still.
    auto& session = *SessionManager::instance()->gameplaySession();
    // connect() alone does not bring the session online: the peer has to accept, and frames have
    // to pass for the session to take notice.
    session.connect("battle", 1);
    battlePeer.emplace(world.network.socket(), MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE);
    ASSERT_TRUE(battlePeer->accept());
    frames(2);
    ASSERT_TRUE(session.isOnline());
  }
  void TearDown() override { battle = nullptr; }
  // A second call replaces the battle, so references into the old one, such as its hud() or
  // controls(), end with it.
  void open(uint32_t type = BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, uint32_t players = 2) {
    preloadHUD();
    settle();
    battle = std::make_unique<ToldBattle>(type, players);
    frames(1);
  }

  std::string text(const std::string& path) const { return battle->view->at<UIText>(path).text(); }
  bool isShown(const std::string& path) const {
    // child() gives null for a view that is not there, which counts as not shown. Where a hint
    // must be gone and not merely hidden, tests ask child() themselves.
    const auto* view = battle->view->child(path);
    return view && view->visible();
  }
  // The lines above the sight since the last question.
  std::vector<std::string> news() {
    std::vector<std::string> lines;
    for (const auto& line : battle->view->at("special_text").children()) {
      auto* shown = dynamic_cast<UIText*>(line.get());
      if (shown && shown->visible() && !shown->text().empty()) lines.push_back(shown->text());
      // Lines are emptied as they are read, hidden ones too, so the next call finds nothing but
      // what came in between.
      if (shown) shown->clear();
    }
    return lines;
  }
  void event(uint32_t player, uint32_t type, uint32_t streak, uint32_t ways = 0) {
    battle->tell<XMO_BC_BattleSpecialEvent>(
        [&](auto& m) { m.id = player, m.type = type, m.subType = streak, m.additionType = ways; });
  }

  std::optional<GamePeer> battlePeer;
  std::unique_ptr<ToldBattle> battle;
};

TEST_F(Hud, TellsOfKillsInTheRightWords) {
  open();
  const auto got = [](const std::string& who, const char* streak) {
    return who + LTString("HUD_GOT") + LTString(streak);
  };
  const auto you = LTString("HUD_YOU");
  // ways is a set of flags: 1 is a headshot and 2 a revenge, so 3 is both, and then the revenge is
  // told. A streak of 2 outranks the revenge. Of another player, here P2, a streak is told, but an
  // assist or a revenge is not.
  const struct {
    uint32_t player, type, streak, ways;
    std::string words;
  } cases[] = {
      {1, 0, 0, 0, got(you, "HUD_First_blood")},
      {1, 0, 1, 0, ""},
      {1, 0, 2, 2, got(you, "HUD_Double_Kill")},  // which a revenge does not outshine
      {1, 0, 1, 3, LTString("HUD_REVENGE")},
      {1, 0, 1, 1, LTString("HUD_HEADSHOT")},
      {1, 1, 0, 0, LTString("HUD_ASSIST")},
      {1, 1, 0, 1, LTString("HUD_HEADSHOT")},
      {2, 1, 0, 0, ""},
      {2, 0, 1, 3, ""},
      {2, 0, 15, 0, got("P2", "HUD_OWNAGE")},
  };
  news();
  for (const auto& one : cases) {
    event(one.player, one.type, one.streak, one.ways);
    const auto lines = news();
    EXPECT_EQ(lines.empty() ? "" : lines.front(), one.words);
  }
  configuration().serverSetting.set("special_event_start_count", 3);
  event(1, 0, 2);
  battle->hud().showSpecial(false);
  event(1, 0, 5);
  EXPECT_TRUE(news().empty());
}

TEST_F(Hud, CountsTheTimeDown) {
  open();
  const auto at = [this](double seconds) {
    battle->secondsLeft(seconds);
    frames(1);
    return text("top/top_bg/time_text");
  };
  // Seconds are cut and not rounded, so 65.9 reads 1:05. The countdown's background comes below 8:
  // it is still hidden at 8 and shown at 7.9.
  EXPECT_EQ(at(65.9), "1:05");
  EXPECT_EQ(at(8), "0:08");
  EXPECT_FALSE(isShown("top/top_bg/top_backgroud_3"));
  EXPECT_EQ(at(7.9), "0:07");
  EXPECT_TRUE(isShown("top/top_bg/top_backgroud_3"));

  // Where treasure is kept, the end is a secret until the countdown.
  open(BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE);
  configuration().serverSetting.set("find_and_keep_timer_hide_number", 60);
  // The time is told at 61, hidden at 59 and still hidden at 8.5, and told again once the
  // countdown below 8 has begun.
  EXPECT_EQ(at(61), "1:01");
  EXPECT_EQ(at(59), "??");
  EXPECT_EQ(at(8.5), "??");
  at(7.5);
  EXPECT_EQ(at(7.4), "0:07");
}

TEST_F(Hud, BoardListsEverybodyWhoHasRoom) {
  open(BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, 10);
  // The local player is the last of ten.
  battle->tell<XMO_BC_DynamicPlayerInfo>([](auto& m) { m.id = 1, m.frame = 100, m.isAlive = 1, m.HP = 1000; });
  battle->hud().displayScoreDialog();
  frames(1);
  const auto rows = [this] {
    // Keyed by y, so the list runs from top to bottom whatever the order of the children. Views
    // without a rank_text are not taken for rows.
    std::map<double, std::string> found;
    for (const auto& row : battle->view->at("score/group").children()) {
      const auto* rank = row->child<UIText>("rank_text");
      if (rank && row->visible()) found[row->y()] = rank->text() + " " + row->at<UIText>("name_text").text();
    }
    std::vector<std::string> list;
    for (const auto& [y, text] : found) list.push_back(text);
    return list;
  };
  // Eight rows hold the first seven and the local player, who would otherwise fall off the board
  // at rank 10. With two players gone he is eighth and simply comes last.
  EXPECT_THAT(rows(), ElementsAre("1 P2", "2 P3", "3 P4", "4 P5", "5 P6", "6 P7", "7 P8", "10 P1"));
  battle->world->removePlayer(3);
  battle->world->removePlayer(4);
  frames(1);
  EXPECT_THAT(rows(), ElementsAre("1 P2", "2 P5", "3 P6", "4 P7", "5 P8", "6 P9", "7 P10", "8 P1"));

  open(BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE, 11);
  Battles::instance().team2Score = 7;  // the enemy leads, and is listed first
  battle->hud().displayScoreDialog();
  frames(1);
  // Each team gets four rows and its own ranks from 1. Even numbers are the enemy here: four of
  // the five from P2 to P10 fit, and four of the six on the side of P1.
  EXPECT_THAT(rows(), ElementsAre("1 P2", "2 P4", "3 P6", "4 P8", "1 P1", "2 P3", "3 P5", "4 P7"));
  EXPECT_EQ(text("score/group/team_title"), LTString("SCORE_TEAM_BEHIND"));
}

TEST_F(Hud, BoardComesWithDeathAndGoesWithLife) {
  open();
  const auto die = [this](bool canPay) {
    battle->tell<XMO_BC_PlayerGettingShot>([&](auto& m) {
      m.frame = 100, m.id = 1, m.byWhoId = 2, m.dp = 1000, m.rebornTime = 3, m.canRebornPay = canPay;
    });
  };
  die(false);
  frames(5);
  EXPECT_FALSE(isShown("score")) << "the wreck is seen first";
  frames(15);
  ASSERT_TRUE(isShown("score"));
  EXPECT_TRUE(battle->view->at<UIButton>("score/group/dead").isDisabled());
  key(Key::Escape);
  battle->controls().scoreButton(true);
  EXPECT_TRUE(isShown("score")) << "nothing but the next life closes it";
  EXPECT_EQ(text("score/group/dead_text"), "3");
  frames(200);
  EXPECT_EQ(text("score/group/dead_text"), "0");
  // Rows are found by the player's name; a player without a row gives false just like one without
  // the mark.
  const auto revenge = [this](int id) {
    for (const auto& row : battle->view->at("score/group").children()) {
      auto* name = row->child<UIText>("name_text");
      if (name && name->text() == "P" + std::to_string(id)) return row->at("revenge").visible();
    }
    return false;
  };
  EXPECT_TRUE(revenge(2) && !revenge(1));

  battle->tell<XMO_BC_PlayerReborn>([](auto& m) { m.frame = 100, m.id = 1; });
  EXPECT_FALSE(isShown("score"));
  // P2 is the one who shot the player. The revenge takes the mark from his row, which can still be
  // asked though the board is closed.
  event(1, 0, 1, KILL_WAY_TYPE::REVENGE);
  EXPECT_FALSE(revenge(2));

  // The end of the battle comes before the board.
  die(true);
  battle->world->frameSync.isGameOver = true;
  battle->hud().setGameOver();
  frames(20);
  EXPECT_TRUE(isShown("score/group/continue"));
  int left = 0;
  const auto hook = NotifyCenter::instance()->gameOver.add([&left] { ++left; });
  key(Key::Escape);
  EXPECT_EQ(left, 1) << "as its button does";
}

TEST_F(Hud, EffectsGoWithTheLifeUnlessTheNextWasPaidFor) {
  open();
  // With 300 of 300 frames left, and no frames run below, the effect cannot simply expire, so its
  // disappearance is due to isPaid.
  battle->tell<XMO_BC_PlayerEffect>([](auto& m) {
    m.frame = 100, m.id = 1, m.type = EFFECT_TYPE::DAMAGE, m.value = 0.5, m.leftFrames = m.totalFrames = 300;
  });
  EXPECT_TRUE(isShown("buff/buff_1"));
  const auto dieAndReturn = [this](bool isPaid) {
    battle->tell<XMO_BC_PlayerGettingShot>([](auto& m) { m.frame = 100, m.id = 1, m.dp = 1000; });
    battle->tell<XMO_BC_PlayerReborn>([&](auto& m) { m.frame = 100, m.id = 1, m.isPaid = isPaid; });
  };
  dieAndReturn(true);
  EXPECT_TRUE(isShown("buff/buff_1"));
  dieAndReturn(false);
  EXPECT_FALSE(isShown("buff/buff_1"));
}

TEST_F(Hud, TheMapMakesRoomForTheBoard) {
  configuration().enableMiniMap = true;
  open(BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE);
  EXPECT_TRUE(isShown("miniMap") && isShown("minimap_bg"));
  battle->hud().displayScoreDialog();
  frames(1);
  EXPECT_FALSE(isShown("miniMap") || isShown("minimap_bg"));
}

TEST_F(Hud, BoardsHaveTheTitleOfTheirBattle) {
  XMO_GameResult_200 won, lost, drawn, offline;
  won.winner = 1, lost.winner = 2, drawn.winner = 3, offline.is_offline = 1;
  // Shows which fact wins. Offline and the winner named by the result go before the score: won is
  // a victory even at 0 to 2, while a finished battle without a result at 0 to 9 is lost. Once it
  // is over, isDead no longer matters. The own side is listed first unless it trails or has lost.
  const struct {
    BoardState state;
    std::string text, icon;
    bool isOwnFirst;
  } cases[] = {
      {{.own = 1, .enemy = 2, .team = 1}, "SCORE_TEAM_BEHIND", "", false},
      {{.own = 2, .enemy = 1, .team = 1}, "SCORE_TEAM_LEADING", "", true},
      {{.team = 1}, "SCORE_TEAM_DRAW", "", true},
      {{.own = 1, .enemy = 2, .isDead = true, .team = 1}, "DIALOG_YOU_ARE_DEAD", "", false},
      {{.own = 1, .enemy = 2, .isOver = true, .team = 1, .result = &offline}, "SCORE_OFFLINE", "", false},
      {{.enemy = 2, .isOver = true, .team = 1, .result = &won}, "SCORE_TEAM_WIN", "Score_Win.png", true},
      {{.own = 9, .isOver = true, .team = 1, .result = &lost}, "SCORE_TEAM_LOST", "Score_Lose.png", false},
      {{.own = 9, .isOver = true, .team = 2, .result = &lost}, "SCORE_TEAM_WIN", "Score_Win.png", true},
      {{.own = 9, .isOver = true, .team = 1, .result = &drawn}, "SCORE_TEAM_DRAW", "Score_Draw.png", true},
      {{.enemy = 9, .isDead = true, .isOver = true, .team = 1}, "SCORE_TEAM_LOST", "Score_Lose.png", false},
  };
  for (const auto& one : cases) {
    const auto title = titleOf(one.state);
    EXPECT_EQ(title.text, one.text);
    EXPECT_EQ(title.icon ? title.icon : "", one.icon) << one.text;
    EXPECT_EQ(title.isOwnFirst, one.isOwnFirst) << one.text;
  }
}

TEST_F(Hud, ControlsTeachTheirKeysOnce) {
  open();
  auto& joystick = *battle->me().joystick();
  EXPECT_TRUE(isShown("controller/fire_text"));
  joystick.press(Joystick::FIRE_KEY);
  EXPECT_FALSE(battle->view->child("controller/fire_text"));
  joystick.press(Joystick::MINE_KEY);  // its hint has not been seen yet
  battle->controls().mineKeyEnable(true);
  EXPECT_TRUE(isShown("controller/mine_text"));
  joystick.press(Joystick::MINE_KEY);
  EXPECT_FALSE(battle->view->child("controller/mine_text"));

  configuration().controllerType = Controller::Touch;
  open();
  EXPECT_TRUE(isShown("controller/fire"));
  battle->me().joystick()->press(Joystick::FIRE_KEY);
  EXPECT_FALSE(isShown("controller/fire"));
  for (int second = 0; second < 16; ++second) battle->view->at("controller").update(1);
  EXPECT_TRUE(isShown("controller/fire")) << "who has not touched anything for 15 s is told again";
}

TEST_F(Hud, ButtonsCountAndCoolDown) {
  open();
  auto& controls = battle->controls();
  const auto badge = [this] { return isShown("controller/n2o_button/subscript"); };
  EXPECT_FALSE(isShown("controller/n2o_button") || isShown("controller/speed_text")) << "there is none yet";
  controls.N2OCnt(1);
  controls.N2OKeyEnable(true);
  EXPECT_TRUE(isShown("controller/n2o_button") && isShown("controller/speed_text"));
  EXPECT_FALSE(badge());
  controls.N2OCnt(2);
  EXPECT_TRUE(badge());
  controls.N2OLastSec(4);
  controls.N2OCnt(1);
  EXPECT_TRUE(badge()) << "while another one burns";
  controls.N2OCnt(0);
  // None is left and the key is off, but the one that burns keeps the button until its last second
  // is 0.
  controls.N2OKeyEnable(false);
  EXPECT_TRUE(isShown("controller/n2o_button"));
  controls.N2OLastSec(0);
  EXPECT_FALSE(isShown("controller/n2o_button"));

  for (const char* table : {"tech", "tech_upgrade"}) StaticDataMapping::instance()->syncLoadMapping(table);
  // The bomber starts with 20 s, and cools down for 60 afterwards. An unknown skill does no harm.
  battle->world->localPlayerSkills = {{2, 1, 2}, {99, 1, 1}, {3, 1, 9}};
  battle->hud().fisrtTimeUpdate();
  frames(1);
  EXPECT_FALSE(controls.isSkillReady(2));
  EXPECT_EQ(text("controller/skill2_button/cd_text"), "20");
  controls.skill(2, true);
  EXPECT_TRUE(controls.isSkillReady(2));
  // The last number of a skill is its button: 1 belongs to the unknown skill 99, which was passed
  // over.
  EXPECT_FALSE(controls.isSkillReady(1)) << "it has no button";
  battle->me().joystick()->press(Joystick::SKILL_2_KEY);
  frames(1);
  EXPECT_EQ(text("controller/skill2_button/cd_text"), "60");
  news();
  // A response that carries no more than the number is a refusal: the 60 s just begun are taken
  // back, and the player is told.
  battle->tell<XMO_BC_CastSkillResponse>([](auto& m) { m.skill_number = 2; });
  EXPECT_TRUE(controls.isSkillReady(2));
  EXPECT_THAT(news(), ElementsAre(LTString("SKILL_FAILED_TEXT")));
}

TEST_F(Hud, SightLeansGlidesAndJumps) {
  open();
  auto& hud = battle->hud();
  const auto& cursor = battle->view->at("firecursor_group");
  const Point2D rest = cursor.absCenterPos();
  EXPECT_NEAR(rest.y, 720 * 0.5 - 40, 1);
  hud.setFrontSight(900, 400, 1, 1, 1, false);
  frames(1);
  // Leaning covers 0.3 of the way to the target: from a rest at 640 the sight would stand at 640 +
  // 0.3 * 260 = 718.
  EXPECT_NEAR(cursor.absCenterPos().x, rest.x + 0.3 * (900 - rest.x), 1);
  hud.resetFrontSight(0);
  frames(200);
  EXPECT_NEAR(cursor.absCenterPos().x, rest.x, 1);

  hud.setScope(true);
  hud.setFrontSight(900, 400, 1, 2, 0, false);
  EXPECT_TRUE(isShown("opticalsightaimpoint"));
  hud.setScope(false);
  EXPECT_FALSE(isShown("opticalsightaimpoint"));
  hud.setFrontSight(900, 400, 1, 2, 0, false);
  EXPECT_NEAR(cursor.absCenterPos().x, 900, 1) << "at once, after the scope";
  hud.disvisibleFrontSight();
  hud.setFrontSight(300, 400, 1, 2, 0, false);
  frames(2);
  // It set out from 900. That it has not passed its place of rest two frames after being sent to
  // 300 shows that it glides this time.
  EXPECT_GT(cursor.absCenterPos().x, rest.x);
}

TEST_F(Hud, FingersTurnAndZoomTheScope) {
  struct Camera : FollowCamera {
    double fov() const override { return angle; }
    void setFov(double radians) override { angle = radians; }
    double angle = 0.2;
  } camera;
  const auto area = karvo::make<GameplayCasement>(&camera);
  window->addChild(area);
  const auto finger = [&](PointerPhase phase, int id, double x) {
    InputController::instance()->onPointer({phase, id, x, 300, true});
  };
  finger(PointerPhase::Down, 0, 400);
  frames(1);
  EXPECT_TRUE(camera.isHorizontalLocked);
  finger(PointerPhase::Move, 0, 500);
  frames(1);
  EXPECT_NEAR(camera.yaw(), -0.15, 1e-9);
  // The second one comes down on the first.
  finger(PointerPhase::Down, 1, 500);
  frames(1);
  finger(PointerPhase::Move, 1, 600);
  frames(1);
  // The second finger came down at a distance of 0 from the first, from which no ratio can be
  // taken, so the 100 they are apart now is just where the zoom starts.
  EXPECT_EQ(camera.angle, 0.2);
  // The distance goes from 100 to 200, so the angle halves from 0.2 to 0.1. The middle of the two
  // fingers stays at 550, and the camera does not turn.
  finger(PointerPhase::Move, 0, 450);
  finger(PointerPhase::Move, 1, 650);
  frames(1);
  EXPECT_NEAR(camera.angle, 0.1, 1e-9) << "once, though both have moved";
  EXPECT_NEAR(camera.yaw(), -0.15, 1e-9);
  finger(PointerPhase::Up, 0, 450);
  finger(PointerPhase::Up, 1, 650);
  frames(1);
  EXPECT_FALSE(camera.isHorizontalLocked);
  EXPECT_NEAR(camera.yawVel, 0.15, 1e-9) << "back in a second";
  // The area points to the local camera and hangs in a window that outlives it, so it has to go
  // before the method ends.
  area->removeFromParent(true);
}

TEST_F(Hud, BannerCallsBackOnceWhenItHasGone) {
  open();
  int calls = 0;
  const auto banner = [&] {
    return karvo::make<BattleTipsUIBase>(battle->hud(), BattleTipsUIBase::TEXT_MODE,
                                         BattleTipsInfo{.text = LT("Hold on", LTOption::T26)}, [&calls] { ++calls; });
  };
  auto tip = banner();
  frames(12);
  EXPECT_TRUE(tip->at("tips/onlytext").visible());
  // It holds for 3 s of the battle, not of the clock.
  frames(120);
  EXPECT_EQ(calls, 0);
  battle->secondsLeft(100);
  frames(20);
  EXPECT_EQ(calls, 1);
  tip = banner();
  // Removing twice calls back once: the count goes from 1 to 2 and not to 3.
  tip->setRemove();
  tip->setRemove();
  EXPECT_EQ(calls, 2);
}

TEST_F(Hud, TipsOfTheFirstBattleFitAndEndWithIt) {
  open();
  auto& hud = battle->hud();
  std::string gone;
  const std::string wide(90, 'W');
  hud.showTip(wide.c_str(), [&gone] { gone += "first "; });
  EXPECT_LE(hud.at<UIText>("battle_tips/tips/onlytext").textWidth(), 621);
  hud.removeTip();
  hud.removeTip();
  EXPECT_EQ(gone, "first ");
  // This tip is still up when the world is disposed of, so its callback has to stay uncalled
  // through the 200 frames that follow.
  hud.showTip("next", [&gone] { gone += "next"; });
  battle->world->dispose();
  frames(200);
  EXPECT_EQ(gone, "first ") << "whoever waits for it went with the battle";
}

}  // namespace
}  // namespace karvo
