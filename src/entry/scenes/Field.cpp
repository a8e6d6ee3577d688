/*
 * Stages a battle of sixteen tanks by building messages as a server would send them and feeding
 * them to the world's own network object. start reads the argument and orders tables, texts and
 * pictures; update then takes the Pools, Map and Tanks steps, one a frame and only while nothing
 * is left to load, before play takes over. From there keys become further messages, notices or
 * effects, while the world advances in fixed steps and the display is drawn between them.
 */
#include <cmath>
#include <glm/geometric.hpp>
#include <map>
#include <numbers>
#include <sstream>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "engine/particles/EffectAtlases.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "entry/Scenes.h"
#include "entry/states/GameplayLoaderState.h"
#include "entry/states/StateController.h"
#include "rules/PropTypes.h"
#include "screens/hud/Battle.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"
#include "world/Map.h"
#include "world/Records.h"
#include "world/battle/BattleHud.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"
#include "world/battle/SpecialEffects.h"
#include "world/effects/EntityDisplayManager.h"

namespace karvo {

namespace {

constexpr uint32_t ownId = 1, tankCount = 16, fullHP = 1000;
constexpr double nearest = 20, farthest = 110, apart = 8;
// One entry for each tank: addPlayer indexes this without a wrap, so tankCount must not exceed its
// length. Countries are taken modulo theirs.
constexpr const char* names[] = {"Anna",   "Bob the Builder", "Käthe", "Дмитрий", "X",       "IronSide77", "Lin",
                                 "승민",   "Marco P",         "Ольга", "Zoe",     "Tank_99", "Wolfgang",   "Ines",
                                 "さくら", "Old Joe"};
constexpr const char* countries[] = {"DE", "US", "FR", "RU", "BR", "JP", "KR", "CN"};

// Angle 0 looks along +y and growing angles turn counterclockwise: a quarter turn gives (-1, 0).
glm::dvec2 forward(double angle) { return {-std::sin(angle), std::cos(angle)}; }

// A battle that stands still until its keys stir it; one's own tank drives and shoots as ever. Z is the scope, H hits
// the nearest tank and K wrecks it, J and L do the same to one's own, B brings the wrecks back, F has all others shoot,
// P drops a parachute, V marks for revenge, N for the hunt, C hands out diamonds. 1 to 9 start and end the
// technologies' effects: on the nearest tank or, after M, on one's own, or on the ground ahead.
class FieldScene : public DemoScene {
 public:
  ~FieldScene() override {
    if (!world_) return;
    world_->dispose();
    if (auto* pools = Application::find<EntityDisplayManager>()) pools->releaseAll();
  }

  // One number alone is that of a spawn point.
  void start(const std::string& argument) override {
    NotifyCenter::createInstance();
    for (const char* table : {"tank_model", "pattern_model", "decal_model", "map_info", "language_list"}) {
      StaticDataMapping::instance()->syncLoadMapping(table);
    }
    readWorldRecords();
    LTOption::init();
    LTOption::initLanguage();
    LTOption::setLanguage([this] { hasTexts_ = true; });
    loadEffectAtlases();
    preloadHUD();
    std::istringstream text(argument);
    std::getline(text, map_, ',');
    if (map_.empty()) map_ = "sandstone";
    char comma = 0;
    double degrees = 0;
    // The rest reads as x,y,degrees: "sandstone,12,-5,90" gives the place (12, -5) and a quarter
    // turn. With "sandstone,3" the second number is missing, so the read fails and hasPlace_ stays
    // false, but place_.x keeps the 3, which fillField uses as the spawn's number.
    hasPlace_ = static_cast<bool>(text >> place_.x >> comma >> place_.y);
    text >> comma >> degrees;
    angle_ = degrees * std::numbers::pi / 180;
  }

  void update(double seconds) override {
    if (step_ == Step::Running) return play(seconds);
    if (hasTexts_ && ResourceLibrary::instance()->isCompleted()) step_ = next();
  }

 private:
  enum class Step { Pools, Map, Tanks, Running };

  Step next() {
    auto& pools = *EntityDisplayManager::instance();
    switch (step_) {
      case Step::Pools:
        world_ = std::make_unique<GameplayWorld>(StateController::instance()->scene(), battleParts());
        pools.preloadAll(world_->displayObject(), world_->frustum());
        tell<XMO_BC_StaticGameInfo_1_8_0>([this](auto& info) {
          info.gameTotalFrames = 15 * 3600, info.mapid = mapId();
          info.battle_type = BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE;
        });
        return Step::Map;
      case Step::Map:
        pools.loadAll(world_->displayObject(), world_->frustum());
        world_->hud().createScoreDialog(world_->battleType());
        if (const auto hud = world_->hud().view()) UIWindow::instance()->addChild(hud);
        fillField();
        return Step::Tanks;
      default:
        world_->addToScene();
        return Step::Running;
    }
  }

  // Accepts a name or a number: "7" finds the map with id 7. Ids 0 to 99 are tried in order and
  // gaps skipped, so the lowest match wins.
  uint32_t mapId() const {
    const auto* maps = MapInfoManager::instance();
    for (uint32_t id = 0; id < 100; ++id) {
      const auto* info = maps->getMapInfo(id);
      if (info && (info->name == map_ || std::to_string(id) == map_)) return id;
    }
    throw std::invalid_argument("no map is called " + map_);
  }

  // Delivers one message as if it had come over the network. Types without a frame pass too, as
  // the requires test is settled at compile time. The stamp comes before fill, which may thus
  // overwrite it.
  template <class Message>
  void tell(const std::function<void(Message&)>& fill) {
    auto message = std::make_shared<Message>();
    if constexpr (requires { message->frame; }) {
      message->frame = static_cast<uint32_t>(world_->frameSync.remoteGameFrame());
    }
    fill(*message);
    world_->network().onDataReceived(message);
  }

  // -- who stands where

  void fillField() {
    const auto& spawns = world_->map()->collisionMap().playerSpawnPoints;
    if (!hasPlace_ && !spawns.empty()) {
      // The number given as x wraps around: with 12 spawn points, 14 takes the one at index 2.
      const auto& spawn = spawns[static_cast<size_t>(std::abs(place_.x)) % spawns.size()];
      place_ = spawn.position;
      angle_ = spawn.angle;
    }
    // The own place goes in first and each new one joins the list at once, so that every search
    // knows all places found before.
    std::vector<glm::dvec2> places{place_};
    for (uint32_t i = 1; i < tankCount; ++i) places.push_back(freePlace(places, i));
    for (uint32_t i = 0; i < tankCount; ++i) addPlayer(i);
    tell<XMO_BC_DynamicGameInfo>([](auto&) {});
    for (uint32_t i = 0; i < tankCount; ++i) {
      tell<XMO_BC_DynamicPlayerInfo>([&](auto& info) {
        info.id = i + ownId, info.isAlive = 1, info.HP = i == 0 ? fullHP : fullHP - 50 * i;
        info.pos_x = static_cast<float>(places[i].x), info.pos_y = static_cast<float>(places[i].y);
        info.ang = static_cast<float>(i == 0 ? angle_ : i * 2.4);
      });
    }
    world_->frameSync.expectedCmdFame = world_->frameSync.gameTotalFrames;
  }

  // In sight of the camera, and farther the later it comes.
  glm::dvec2 freePlace(const std::vector<glm::dvec2>& taken, uint32_t index) const {
    // The wanted distance grows evenly with the index: 20 for 1, 65 for 8, 110 for 15.
    const double wanted = nearest + (farthest - nearest) * (index - 1) / (tankCount - 2);
    for (int attempt = 0; attempt < 400; ++attempt) {
      // Multiples of the golden ratio, cut to their fraction, scatter the tries evenly from -0.5
      // to 0.5; the index shifts each tank's sequence.
      const double aside = std::fmod(attempt * std::numbers::phi + index * 0.37, 1.0) - 0.5;
      // Later tries come closer and swing wider: the distance shrinks towards a fifth, though
      // never below nearest, while the angle's limit grows from 0.25 to nearly 0.75 radians either
      // side.
      const double distance = std::max(nearest, wanted * (1 - attempt / 500.0));
      const auto place = place_ + distance * forward(angle_ + aside * (0.5 + attempt / 400.0));
      const bool isFree = std::ranges::all_of(taken, [&](auto one) { return glm::distance(one, place) > apart; });
      // The line of sight ends four units behind the place, so a wall right at the tank's back
      // rules it out too. As place is at least nearest away, normalize never gets a zero vector.
      const auto beyond = place + 4.0 * glm::normalize(place - place_);
      if (isFree && !BattleAim::detectWall(*world_->physicalObject(), place_, beyond, true)) return place;
    }
    // With all 400 tries spent, the tank goes behind the own one, at a distance that differs by
    // index: 9 units for 1, 23 for 15.
    return place_ - (apart + index) * forward(angle_);
  }

  // Tanks 0, 4, 8 and 12 form team 1, the other twelve team 2. Model and pattern repeat after 8
  // and 5, so no two of the sixteen share both: tank 9 has model 2 with pattern 4.
  void addPlayer(uint32_t index) {
    tell<XMO_BC_StaticPlayerInfo>([index](auto& info) {
      info.id = index + ownId, info.isOwer = index == 0, info.role_id = index + 1;
      info.nickname = names[index], info.country_code = countries[index % std::size(countries)];
      info.team = index % 4 == 0 ? 1 : 2;
      if (index % 3 == 1) info.army_id = 1, info.army_name = "Wolves";
      info.tankModelID = 1 + index % 8, info.tankPatternID = index % 5;
      info.tankPatternDurability = 1;
      info.defaultHP = fullHP, info.ammo = 1, info.defaultFireCoolDownFrames = 30;
      info.defaultLineAccFactor = 15000, info.defaultAngAccFactor = 900, info.defaultTurretAccFactor = 1500;
    });
  }

  // -- what happens

  void play(double seconds) {
    for (int key = 'A'; key <= 'Z'; ++key) {
      if (InputController::instance()->isKeyPressed(key)) press(key);
    }
    for (int key = '1'; key <= '9'; ++key) {
      if (InputController::instance()->isKeyPressed(key)) toggleEffect(static_cast<uint32_t>(key - '0'));
    }
    world_->updateInput(seconds);
    // time_ carries what is left to the next frame: 2.5 steps' worth runs two and passes 0.5 to
    // the display. Input is cleared after a step and not after a frame, so it counts in one step
    // only and survives a frame too short for any.
    for (time_ += seconds; time_ >= NetworkFrameSync::SECONDS_PER_FRAME; time_ -= NetworkFrameSync::SECONDS_PER_FRAME) {
      world_->update(NetworkFrameSync::SECONDS_PER_FRAME);
      world_->clearInput();
    }
    world_->updateDisplay(seconds, time_ / NetworkFrameSync::SECONDS_PER_FRAME);
  }

  void press(int key) {
    const uint32_t other = nearestOther();
    auto& own = *world_->localPlayer();
    if (key == 'Z') own.setScopeMode(!own.scopeMode());
    if (key == 'H') hit(other, ownId, true);
    if (key == 'K') hit(other, ownId, false);
    if (key == 'J') hit(ownId, other, true);
    if (key == 'L') hit(ownId, other, false);
    if (key == 'B') bringBack();
    if (key == 'F') shootAll();
    if (key == 'P') dropPickup();
    if (key == 'V') NotifyCenter::instance()->notifyRevengeEvent(static_cast<int>(other));
    if (key == 'N') world_->getPlayer(other)->displayObject().handle3DHeadIconChanged(1, HEAD_ICON_TYPE::ARROW);
    if (key == 'C') {
      for (const uint32_t id : {ownId, other}) {
        world_->getPlayer(id)->displayObject().handle3DHeadIconChanged(3, HEAD_ICON_TYPE::DIAMOND);
      }
    }
    if (key == 'M') target_ = (target_ + 1) % 3;
  }

  // Looks at living tanks only. With all others wrecked it still returns the id of an existing
  // tank, 2, so callers need no check. On equal distances the first in the list stays.
  uint32_t nearestOther() const {
    const auto from = world_->localPlayer()->position();
    const Player* found = nullptr;
    for (const auto& player : world_->players()) {
      if (player->isOwner || !player->isAlive()) continue;
      if (!found || glm::distance(player->position(), from) < glm::distance(found->position(), from)) {
        found = player.get();
      }
    }
    return found ? found->id : ownId + 1;
  }

  // isAlive says whether the victim survives: 137 points of damage if so, else the full health.
  // The blast is a message of its own, placed on the victim but bearing the shooter's id.
  void hit(uint32_t victim, uint32_t shooter, bool isAlive) {
    tell<XMO_BC_PlayerGettingShot>([&](auto& shot) {
      shot.id = victim, shot.byWhoId = shooter, shot.isAlive = isAlive, shot.dp = isAlive ? 137 : fullHP;
      shot.localPos_y = 2, shot.localPos_x = 1, shot.shock = 1, shot.rebornTime = 8;
    });
    const auto place = world_->getPlayer(victim)->position();
    tell<XMO_BC_Explosion>([&](auto& burst) {
      burst.id = shooter, burst.pos_x = static_cast<float>(place.x), burst.pos_y = static_cast<float>(place.y);
    });
  }

  void bringBack() {
    for (const auto& player : world_->players()) {
      if (player->isAlive()) continue;
      tell<XMO_BC_PlayerReborn>([&](auto& rebirth) {
        rebirth.id = player->id;
        rebirth.pos_x = static_cast<float>(player->position().x);
        rebirth.pos_y = static_cast<float>(player->position().y);
      });
    }
  }

  void shootAll() {
    for (const auto& player : world_->players()) {
      if (!player->isOwner && player->isAlive()) player->displayObject().fire();
    }
  }

  glm::dvec2 ahead() const {
    const auto& own = *world_->localPlayer();
    return own.position() + 30.0 * own.getLerpTurretForwardDir();
  }

  void dropPickup() {
    tell<XMO_BC_PropInfo>([this](auto& info) {
      info.id = ++lastPickup_, info.type = 1 + lastPickup_ % 4, info.flysec = 6;
      info.pos_x = static_cast<float>(ahead().x), info.pos_y = static_cast<float>(ahead().y);
    });
  }

  // On the nearest tank, the own one, or the ground ahead; the same key ends it.
  void toggleEffect(uint32_t type) {
    const int32_t who = target_ == 0   ? static_cast<int32_t>(nearestOther())
                        : target_ == 1 ? static_cast<int32_t>(ownId)
                                       : SpecialEffects::ON_MAP;
    auto& effects = world_->specialEffects();
    const auto running = running_.find(type);
    if (running == running_.end()) {
      // Target and place are kept as they were at the start: when the key comes again, another
      // tank may be nearest or M may have changed the target, yet the effect must end where it
      // began.
      running_[type] = {who, ahead()};
      return effects.applyEffect(type, who, ahead());
    }
    effects.unapplyEffect(type, running->second.first, running->second.second);
    running_.erase(running);
  }

  Step step_ = Step::Pools;
  std::string map_;
  glm::dvec2 place_{0, 0};
  double angle_ = 0, time_ = 0;
  bool hasPlace_ = false, hasTexts_ = false;
  std::unique_ptr<GameplayWorld> world_;
  int target_ = 0;  // of effects
  std::map<uint32_t, std::pair<int32_t, glm::dvec2>> running_;
  uint32_t lastPickup_ = 0;
};

}  // namespace

std::unique_ptr<DemoScene> fieldScene() { return std::make_unique<FieldScene>(); }

}  // namespace karvo
