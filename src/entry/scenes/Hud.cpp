/*
 * Shows the battle's HUD in one chosen state, on a world that gets its messages from this code.
 * HudScene looks the state up by name, waits in prepare until tables, texts and pictures are
 * there, then builds a Demonstration, whose constructor sends the opening messages and attaches
 * the HUD. In the third frame the state's show function runs once, and what must go on after it is
 * left in everyFrame. Demonstration's update moves just the local frame counter and the camera; it
 * does not call the world's own update.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/scene/Camera.h"
#include "engine/scene/SceneNodeUtils.h"
#include "entry/Scenes.h"
#include "entry/states/StateController.h"
#include "lobby/GameTables.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleResults.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "screens/hud/Battle.h"
#include "screens/hud/BattleTipsUIBase.h"
#include "screens/hud/GameStepUIBase.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIWindow.h"
#include "world/Map.h"
#include "world/Records.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

constexpr double tick = Configuration::SECS_PER_FRAME;
// Ids are the index in fighters plus one: 1 is the first, in team 1, and 9 the ninth, in team 2.
constexpr uint32_t me = 1, enemy = 9;  // players of the demonstration
constexpr uint32_t totalFrames = 180 * Configuration::FRAMES_PER_SECOND;

struct Fighter {
  const char* name;
  const char* country;
};
constexpr Fighter fighters[] = {
    {"Anna", "DE"},    {"Wolf of the North", "US"},        {"Пётр Иваныч", "RU"}, {"민준", "KR"}, {"José", "ES"},
    {"KRIEGER", "AT"}, {"Long John Silver the 3rd", "GB"}, {"さくら", "JP"},      {"Bob", "FR"},  {"~zero~", "BR"},
};

// A battle without a server and without tanks: this scene sends what one would say.
class Demonstration {
 public:
  explicit Demonstration(uint32_t type)
      : world_(std::make_shared<GameplayWorld>(StateController::instance()->scene(),
                                               BattleParts{.hud = createHUD, .overlay = createControls})) {
    tell<XMO_BC_StaticGameInfo_1_8_0>([type](auto& info) {
      info.gameTotalFrames = totalFrames, info.mapid = 1, info.battle_type = type, info.deathmatchtarget = 30;
      info.rebornPayMoney = 2;
    });
    for (uint32_t i = 0; i < std::size(fighters); ++i) {
      tell<XMO_BC_StaticPlayerInfo>([&](auto& info) {
        info.id = i + 1, info.isOwer = info.id == me, info.role_id = i + 100, info.nickname = fighters[i].name;
        info.country_code = fighters[i].country, info.rankLevel = 1 + i * 2, info.team = i < 5 ? 1 : 2;
        info.defaultHP = 1000, info.ammo = 2, info.defaultFireCoolDownFrames = 45;
      });
    }
    tell<XMO_BC_PlayerSkillInfo>([](auto& info) {
      info.id = me;
      info.skills = {{1, 3, 1}, {3, 1, 2}, {2, 5, 3}};
    });
    hud().createScoreDialog(static_cast<int>(type));
    tell<XMO_BC_DynamicGameInfo>([](auto& info) {
      info.localFrame = info.remoteFrame = 600, info.team1Score = 1240, info.team2Score = 980;
      info.team1KilledCnt = 12, info.team2KilledCnt = 17, info.FAKTotalCnt = 25;
    });
    for (uint32_t i = 0; i < std::size(fighters); ++i) {
      tell<XMO_BC_DynamicPlayerInfo>([&](auto& info) {
        info.id = i + 1, info.frame = 600, info.isAlive = 1, info.HP = 1000;
        // The subtractions stay at zero or above for ten fighters: the last has 0 kills and a
        // score of 1200 - 873 = 327.
        info.killedCnt = 9 - i, info.deadCnt = i, info.score = 1200 - 97 * i, info.pickedDiamond = i % 4;
        info.haveMineCnt = 2, info.haveN2OCnt = 3;
      });
    }
    hud().roleDiamond = 125;
    hud().fisrtTimeUpdate();
    UIWindow::instance()->addChild(hud().view());
    world_->addToScene();
  }
  // The view is fetched first because hud() goes through the world, which is disposed of before
  // the view leaves the window.
  ~Demonstration() {
    const auto view = hud().view();
    world_->dispose();
    view->removeFromParent(true);
  }

  // Delivers one message and, once the world reports its dynamic info as received, has the network
  // object work through it right away: needUpdateRemote is raised and update called with no time
  // passed. Messages sent before that point are just handed over, which is how the constructor can
  // describe game and players first.
  template <class Message, class Fill>
  void tell(Fill fill) {
    auto message = std::make_shared<Message>();
    fill(*message);
    world_->network().onDataReceived(message);
    // What waits for its frame comes at once.
    world_->frameSync.needUpdateRemote = true;
    if (world_->isDynimicInfoRecved()) world_->network().update(0);
  }

  GameplayWorld& world() { return *world_; }
  HUDBase& hud() { return static_cast<HUDBase&>(world_->hud()); }
  ControlOverlay& controls() { return world_->localPlayer()->joystick()->overlay(); }

  void event(uint32_t id, uint32_t type, uint32_t streak, uint32_t ways = 0) {
    NotifyCenter::instance()->notifySpecialEvent(world_->getPlayer(id), type, streak, ways, 100);
  }
  // Sets the clock so that this much of the 180 seconds remains: 0 gives totalFrames itself. The
  // cast cuts off any fraction of a frame.
  void secondsLeft(double seconds) {
    world_->frameSync.setLocalGameFrame(static_cast<int32_t>(totalFrames - seconds / tick));
  }
  // Frame 600 is the one the constructor's messages set, and 1000 points equal the full health
  // given there. canPay is what tells "dead" from "deadpoor", besides the battle type.
  void die(bool canPay) {
    tell<XMO_BC_PlayerGettingShot>([&](auto& shot) {
      shot.frame = 600, shot.id = me, shot.byWhoId = enemy, shot.dp = 1000, shot.shock = 1, shot.rebornTime = 12,
      shot.canRebornPay = canPay;
    });
  }
  // The winner is a team's number: me is in team 1, so 1 is a victory, 2 a defeat and 3, which is
  // no team's, the draw. The result is stored before the HUD is told of the end.
  void end(uint32_t winner, bool isOffline = false) {
    auto result = std::make_shared<XMO_GameResult_200>();
    result->winner = winner;
    result->is_offline = isOffline;
    BattleResults::instance().gameResultInfo = result;
    world_->frameSync.isGameOver = true;
    hud().setGameOver();
  }

  // The clocks go on, for time and animations; nobody drives.
  void update(double seconds) {
    look();
    owed_ += seconds;
    // Whole ticks are taken from the owed time and the rest is kept, so the clock keeps its pace
    // at any frame rate: 2.5 ticks owed move the counter by two. Once the game is over it stands
    // still.
    for (; owed_ >= tick && !world_->gameOver(); owed_ -= tick) {
      world_->frameSync.setLocalGameFrame(world_->frameSync.localGameFrame() + 1);
    }
    if (everyFrame) everyFrame();
  }
  // Set by a state's show and run at the end of each update. The callables below hold a reference
  // to this object, which owns them, so the reference cannot outlast it.
  std::function<void()> everyFrame;

 private:
  // From a spawn point; behind most there is a wall.
  void look() {
    const auto* map = world_->map();
    if (!map || map->collisionMap().playerSpawnPoints.empty()) return;
    const auto& point = map->collisionMap().playerSpawnPoints[4 % map->collisionMap().playerSpawnPoints.size()];
    const glm::vec3 tank(point.position.x, 0, point.position.y);
    const glm::vec3 ahead(-std::sin(point.angle), 0, std::cos(point.angle));
    // The map's y is the scene's z. The eye is four units behind the point and eight above it,
    // looking at the ground twenty units ahead.
    SceneNodeUtils::setLocalToWorld(world_->camera().get(),
                                    lookAtMatrix(tank - 4.f * ahead + glm::vec3(0, 8, 0), tank + 20.f * ahead));
  }

  std::shared_ptr<GameplayWorld> world_;
  double owed_ = 0;
};

using D = Demonstration;

void tip(D& d, uint32_t mode, BattleTipsInfo info) { make<BattleTipsUIBase>(d.hud(), mode, std::move(info)); }

// Builds a mission with 1 of 3 done. The row comes from GameTables, so bind must have run, as
// prepare sees to.
std::shared_ptr<MissionInfo> mission(size_t row, uint32_t state) {
  auto message = std::make_shared<XMO_BC_Freshman_Mission_Info>();
  message->target_val = 3;
  message->cur_val = 1;
  return std::make_shared<MissionInfo>(message, GameTables::TUTORIAL_BATTLE_MISSION()[row], state);
}

void aim(D& d, double addition, double side) {
  const auto* window = UIWindow::instance();
  d.hud().setFrontSight(static_cast<int>(window->width() * 0.56), static_cast<int>(window->height() * 0.47), 0.4,
                        addition, side, false);
}

struct State {
  const char* name;
  int battleType;
  // A plain function pointer, so the entries' lambdas cannot capture anything; what has to last
  // beyond the call goes into everyFrame with captures of its own.
  void (*show)(D& demonstration);
};
constexpr int all = BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, team = BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE;
const State states[] = {
    {"drive", all, [](D&) {}},
    {"fight", all,
     [](D& d) {
       d.hud().showHealth(0.42);
       d.hud().playCoolDown(2.6, 3, 2);
       d.hud().setCooling(0.4, 0.8, 0);
       d.hud().addFund(1250);
       d.hud().addDiamond(3);
       d.hud().addbuff(EFFECT_TYPE::COOLANT, 8, 10, 0.5);
       d.hud().addbuff(EFFECT_TYPE::DAMAGE, 5, 10, 0.25);
       d.hud().setSkillBuff(5);
       d.hud().setSkillBuff(8);
       d.everyFrame = [&d] { aim(d, 0.5, -1); };
     }},
    {"hit", all,
     [](D& d) {
       d.hud().showHealth(0.8);
       d.everyFrame = [&d, frame = 0]() mutable {
         // The counter lives in the callable, hence mutable. The first attack comes at the
         // eleventh call, then one every thirty.
         if (frame++ % 30 == 10) NotifyCenter::instance()->notifyBeAttacked(d.world().getPlayer(enemy));
       };
     }},
    {"repair", all,
     [](D& d) {
       d.hud().showHealth(0.3);
       d.hud().showRepair(true);
       d.hud().setRepairTarget(0.7);
     }},
    {"scope", all,
     [](D& d) {
       d.world().localPlayer()->joystick()->press(Joystick::SCOPE_KEY);
       d.hud().setScope(true);
       d.controls().scopeButton(true);
       d.hud().showHealth(0.65);
       d.hud().playCoolDown(6, 8, 2);
       d.hud().setCurrentAmmoCount(1);
       d.everyFrame = [&d] { aim(d, 2, 0); };
     }},
    {"streak", all, [](D& d) { d.event(me, 0, 4), d.event(enemy, 0, 7); }},
    {"revenge", all, [](D& d) { d.event(me, 0, 1, 2); }},
    {"assist", all, [](D& d) { d.event(me, 1, 0); }},
    {"prize", all,
     [](D& d) {
       d.everyFrame = [&d, frame = 0]() mutable {
         // Acts at calls 0, 20, 40 and so on. The counter is already one further when the lines
         // below use it: at call 0 it is 1, so the score of 120 shows; at call 20 it is 21, so the
         // 2 diamonds do.
         if (frame++ % 20 != 0) return;
         d.hud().setScoreImageNumber(frame % 40 < 20 ? 120 : 2,
                                     frame % 40 < 20 ? LTOption::NUMBER_SCORE : LTOption::NUMBER_DIAMOND);
       };
     }},
    {"skills", all,
     [](D& d) {
       for (int i = 1; i <= 3; ++i) d.controls().skill(i, i == 2);
       d.controls().N2OLastSec(9);
       d.controls().N2OCnt(2);
       d.controls().mineCnt(2);
     }},
    {"locked", all, [](D& d) { d.hud().showLock("HUD_SCOPE_EXP_LEVEL_LOCK"), d.hud().castSkillFailed(1); }},
    {"countdown", all, [](D& d) { d.secondsLeft(7.9); }},
    {"keep", BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, [](D& d) { d.hud().updateFindAndKeepText(7); }},
    {"keepfund", BATTLE_TYPE::FREE_FAK_FUND_TYPE, [](D& d) { d.hud().updateFindAndKeepText(1500); }},
    {"deathmatch", BATTLE_TYPE::DEATH_MATCH_TYPE, [](D&) {}},
    {"board", all, [](D& d) { d.hud().displayScoreDialog(); }},
    {"teamboard", team, [](D& d) { d.hud().displayScoreDialog(); }},
    {"keepboard", BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE, [](D& d) { d.hud().displayScoreDialog(); }},
    {"dead", all, [](D& d) { d.die(true); }},
    {"deadpoor", team, [](D& d) { d.die(false); }},
    {"end", all, [](D& d) { d.end(0); }},
    {"won", team, [](D& d) { d.end(1); }},
    {"lost", team, [](D& d) { d.end(2); }},
    {"draw", team, [](D& d) { d.end(3); }},
    {"offline", team, [](D& d) { d.end(0, true); }},
    {"quit", all, [](D& d) { d.hud().handlers().find("onOutButtonClicked")->call(d.hud(), nullptr); }},
    {"arena", team,
     [](D& d) {
       auto info = std::make_shared<XMO_Legion_Arena_Fight_Info>();
       info->match_army_name = "Iron Foxes";
       info->match_army_icon = 3;
       info->map_id = 3;
       tip(d, BattleTipsUIBase::FIGHT_INFO_MODE, {.fightInfoXMO = info});
     }},
    {"tip", all,
     [](D& d) {
       tip(d, BattleTipsUIBase::TEXT_MODE,
           {.text = LT(LTString("SHOW_TIPS_BATTLE_ACTIVITY_FAK"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI)});
     }},
    {"steps", all,
     [](D& d) {
       d.hud().setGameStepView();
       // One mission has ended, one is under way and one waits, so all three appear at once; the
       // tip below shows the middle one.
       make<GameStepUIBase>(d.hud())->missionInfos(
           {mission(0, MissionInfo::END), mission(1, MissionInfo::START), mission(2, MissionInfo::WAIT)});
       tip(d, BattleTipsUIBase::MISSION_MODE, {.mission = mission(1, MissionInfo::START)});
       d.controls().showMoveAnimation();
       d.controls().showFireHighLightAnimation();
       d.hud().setCooling(0.5, 0.7, 0.7);
       d.hud().showDistance(true);
       d.hud().setDistance(42);
       d.everyFrame = [&d] { d.hud().updateCoolingText(tick); };
     }},
};

// A state of the battle's HUD: `--scene hud streak`, with `--controller touch` the controls for thumbs. LANG chooses
// the language.
class HudScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    // An empty argument picks "drive"; an unknown name throws before anything is loaded and lists
    // all names.
    const auto found = std::ranges::find(states, argument.empty() ? "drive" : argument,
                                         [](const State& state) { return std::string(state.name); });
    if (found == std::end(states)) {
      std::string names;
      for (const auto& state : states) names += fmt::format(" {}", state.name);
      throw std::invalid_argument("--scene hud shows" + names);
    }
    state_ = found;
    GraphicsController::instance()->viewport()->setBackgroundColor(0x4A5046FF);
    LTOption::init();
    NotifyCenter::createInstance();
    StaticDataMapping::instance()->loadAll();
  }

  void update(double seconds) override {
    // Frames are not counted until prepare succeeds, so the third is the third one with a battle.
    // The equality below lets show run just once.
    if (!demonstration_ && !prepare()) return;
    // The battle has run for a while, which the HUD's first frame makes up for.
    if (++frame_ == 3) state_->show(*demonstration_);
    demonstration_->update(seconds);
  }

 private:
  // Whether everything is there that the battle's loader would have waited for.
  bool prepare() {
    // Polled each frame until it returns true, never blocking. The tables come first, since the
    // steps below read from them; then one round of requests goes out, and the battle is built
    // only when these have been met.
    if (!StaticDataMapping::instance()->isComplete()) return false;
    // exchange returns the old value, so the block runs in the first call that gets here and in no
    // later one.
    if (!std::exchange(isAsked_, true)) {
      GameTables::bind();
      readWorldRecords();
      LTOption::initLanguage();
      LTOption::setLanguage([this] { hasTexts_ = true; });
      PlayerAccount::instance().setNickName("Anna", false);
      configuration().serverSetting.set("special_event_start_count", 2);
      preloadHUD();
    }
    if (!hasTexts_ || !LTOption::style(LTOption::T26) || !ResourceLibrary::instance()->isCompleted()) return false;
    demonstration_ = std::make_unique<Demonstration>(static_cast<uint32_t>(state_->battleType));
    return true;
  }

  // Points into states, which lives as long as the program, so it needs no owner.
  const State* state_ = nullptr;
  bool isAsked_ = false, hasTexts_ = false;
  int frame_ = 0;
  std::unique_ptr<Demonstration> demonstration_;
};

}  // namespace

std::unique_ptr<DemoScene> hudScene() { return std::make_unique<HudScene>(); }

}  // namespace karvo
