/*
 * Sets up a map with tanks, a camera and the shared pools of effects, and keeps effects playing on
 * it. The constructor loads the records and places the tanks; update() then has to be called every
 * frame, and walks from loading models through loading effects to running. play() only queues an
 * entry, which update() starts when its delay is over and starts anew when it ends. placeOf()
 * finds where an effect belongs on a tank, and playHeavySecond() uses both to fill the street. The
 * destructor empties pools and caches that are shared by the whole program, so two of these must
 * not overlap.
 */
#include "entry/scenes/Battlefield.h"

#include <algorithm>
#include <glm/ext/matrix_transform.hpp>
#include <limits>
#include <numbers>
#include <stdexcept>

#include "base/Configuration.h"
#include "engine/particles/EffectAtlases.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "engine/scene/Transform3D.h"
#include "rules/TankInfo.h"
#include "world/Map.h"
#include "world/Records.h"
#include "world/effects/EntityDisplayManager.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

// Where one looks down a long street.
struct Spot {
  const char* map;
  // The key under which MapInfoManager knows the map.
  uint32_t id;
  glm::vec3 place;
  // In radians about the vertical axis. At 0 one looks along +z, at a quarter turn along +x.
  float angle;
};
constexpr float kQuarter = std::numbers::pi_v<float> / 2;
constexpr Spot kSpots[] = {
    {"sandstone", 1, {-70, 0, 1}, kQuarter}, {"frostport", 2, {0, 0, -20}, 0}, {"ironworks", 3, {-60, 0, 4}, kQuarter}};

// The step is measured in the axes of the place, not of the world: on a place turned by a quarter,
// {0, 0, 5} leads 5 along +x.
glm::mat4 moved(const glm::mat4& place, const glm::vec3& by) { return glm::translate(place, by); }

}  // namespace

// Needs at least one tank, as followTank() reads the first place.
Battlefield::Battlefield(std::shared_ptr<Scene> scene, const std::string& map, size_t numTanks)
    : scene_(std::move(scene)), world_(std::make_shared<Group>()), camera_(std::make_shared<Camera>(0.5236, 1, 2000)) {
  for (const char* table : {"tank_model", "pattern_model", "decal_model", "map_info"}) {
    StaticDataMapping::instance()->syncLoadMapping(table);
  }
  readWorldRecords();
  const auto* spot = std::find_if(std::begin(kSpots), std::end(kSpots), [&](auto& one) { return one.map == map; });
  const auto* info = spot == std::end(kSpots) ? nullptr : MapInfoManager::instance()->getMapInfo(spot->id);
  // Thrown before anything joins the scene, so an unknown map leaves the scene as it was.
  if (!info) throw std::invalid_argument("no such map: " + map);
  scene_->addChild(world_);
  scene_->addChild(camera_);
  map_ = std::make_unique<Map>(scene_, *world_, *info);

  const auto first = glm::rotate(glm::translate(glm::mat4(1), spot->place), spot->angle, glm::vec3(0, 1, 0));
  for (size_t i = 0; i < numTanks; ++i) {
    // The others stand on both sides of the street, 20 to 120 units before the camera.
    const float away = i == 0 ? 0 : 7 * static_cast<float>(i) - 8;
    // Odd tanks stand on one side and even ones on the other: 4.7 for the first, -6.4 for the
    // second, 3 for the fifth. Nobody stands closer than 3 to the middle, which keeps the view
    // free.
    const float aside = i == 0 ? 0 : (i % 2 ? 1.0f : -1.0f) * (3 + 1.7f * static_cast<float>(i % 5));
    places_.push_back(glm::rotate(moved(first, {aside, 0, away}), static_cast<float>(i) * 2.4f, glm::vec3(0, 1, 0)));
    auto tank = std::make_shared<TankDisplayObject>(0, 0, TankDisplayObject::Extra::Shadow);
    // Runs through models 1 to 8, beginning with 3 for the player's own tank; the sixth of the
    // others gets model 1.
    tank->setTankModel(static_cast<uint32_t>(1 + (i + 2) % 8));
    tank->setPattern(static_cast<uint32_t>(1 + i % 4), 1);
    world_->addChild(tank);
    tanks_.push_back(std::move(tank));
  }
  followTank();
  loadEffectAtlases();
}

// Effects go first, then their atlases, the tanks and the map, while the scene and the group they
// were built on still exist. The cache is emptied last, when nothing here needs its files any
// more.
Battlefield::~Battlefield() {
  EntityDisplayManager::instance()->releaseAll();
  disposeEffectAtlases();
  tanks_.clear();
  map_ = nullptr;
  scene_->removeChild(world_);
  scene_->removeChild(camera_);
  ResourceController::instance()->removeAllCache();
}

bool Battlefield::update(double seconds) {
  auto& pools = *EntityDisplayManager::instance();
  // Waits for the library twice: once for the models, and again for what preloadAll() asks for.
  // Only then does loadAll() run, and the same frame goes on to play.
  if (loading_ != Loading::Done) {
    if (!ResourceLibrary::instance()->isCompleted()) return false;
    for (size_t i = 0; i < tanks_.size(); ++i) SceneNodeUtils::setLocalToWorld(tanks_[i].get(), places_[i]);
    if (loading_ == Loading::Models) {
      pools.preloadAll(world_, frustum_);
      loading_ = Loading::Effects;
      return false;
    }
    pools.loadAll(world_, frustum_);
    loading_ = Loading::Done;
  }
  for (auto& one : playing_) {
    one.left -= seconds;
    // An effect whose time has come but which is not loaded stays due and is tried again in the
    // next frame.
    const auto* shown = one.left > 0 ? nullptr : effect(one.effect);
    if (!shown) continue;
    // A looping effect is started once and never again. For others the overshoot is kept, so the
    // rhythm does not drift: 0.02 seconds late with a duration of 2 leaves 1.98.
    one.left = shown->loop() ? std::numeric_limits<double>::infinity() : one.left + shown->duration();
    auto transform = std::make_shared<Transform3D>();
    transform->copyFormMatrix3D(one.place);
    one.handle = pools.apply(one.effect, 10, std::move(transform));
  }
  // The frustum takes over the camera's present position before the pools are updated.
  frustum_.setTransform(camera_->worldToView());
  frustum_.setProjection(camera_->projectionMatrix());
  pools.update(seconds);
  return true;
}

const ParticleEffect* Battlefield::effect(const std::string& name) {
  // Also null if what was loaded is some other kind of effect.
  return dynamic_cast<const ParticleEffect*>(ResourceController::instance()->getParticleEffect(name).get());
}

void Battlefield::play(const std::string& effect, const glm::mat4& place, double delay) {
  playing_.push_back({effect, place, delay});
}

void Battlefield::stopAll() {
  // Each entry knows only the handle of its latest start.
  for (const auto& one : playing_) EntityDisplayManager::instance()->release(one.handle);
  playing_.clear();
}

glm::mat4 Battlefield::placeOf(const std::string& effect, size_t tank) const {
  const auto& place = places_.at(tank);
  const auto* model = tanks_[tank]->modelInfo();
  // Until the model's record is known, a muzzle 2 up and 4 ahead stands in.
  const glm::vec3 muzzle = model ? glm::vec3(model->gunMuzzlePoisiton) : glm::vec3(0, 2, 4);
  // Belongs to the camera and not to the tank, whose number makes no difference here.
  if (effect == "accelerate") return moved(camera_->getLocalToWorldTransform(), {0, -3, 20});
  if (effect == "firing") return moved(place, muzzle);
  if (effect == "hitting") return moved(place, {0.8f, 1.5f, muzzle.z / 2});
  if (effect == "dust") return moved(place, {0, -2, -2.5f});
  if (effect == "itemFx") return moved(place, {5, 3, 0});
  if (effect == "iconFx") return moved(place, {0, muzzle.y + 3, 0});
  if (effect == "target_arrow") return moved(place, {0, muzzle.y - 1, 0});
  // Has to be asked before the general "radar" below, which would put it on the ground.
  if (effect == "radar_jamming_receiver") return moved(place, {0, muzzle.y, muzzle.z});
  if (effect.starts_with("skill") || effect.starts_with("radar")) return moved(place, {0, 0.1f, 0});
  return place;
}

// Needs at least two tanks, since the player's own is left out and the rest is a divisor.
void Battlefield::playHeavySecond() {
  struct Some {
    const char* effect;
    size_t count;
  };
  constexpr Some kAll[] = {{"skill_boom", 1}, {"exploding", 3},  {"firing", 6},        {"hitting", 4}, {"burning", 3},
                           {"dust", 4},       {"accelerate", 1}, {"radar_jamming", 1}, {"itemFx", 6}};
  size_t tank = 3;
  for (const auto& [name, count] : kAll) {
    const auto* shown = effect(name);
    const double duration = shown ? shown->duration() : 0;
    for (size_t i = 0; i < count; ++i) {
      // Steps of 4 spread the effects. With 16 tanks they fall on 8, 12, 1, 5 and so on, and reach
      // all 15 others before one comes again.
      tank += 4;
      const double share = static_cast<double>(i) / static_cast<double>(count);
      // Copies of an effect are spread evenly over its duration: six of them start a sixth apart.
      // If it is not loaded the duration is 0 and they start together.
      play(name, placeOf(name, 1 + tank % (places_.size() - 1)), duration * share);
    }
  }
}

void Battlefield::look(const glm::vec3& eye, const glm::vec3& target) {
  SceneNodeUtils::setLocalToWorld(camera_.get(), lookAtMatrix(eye, target));
}

void Battlefield::followTank(bool isCentered) {
  const auto& tank = places_.at(0);
  // The fourth column of the matrix is the position, the third is the way the tank faces.
  const auto at = glm::vec3(tank[3]), along = glm::vec3(tank[2]);
  // On sandstone the tank is at (-70, 0, 1) and faces +x, so the eye is at (-93, 8.1, 1) and looks
  // at (-50, 3.5, 1).
  const glm::vec3 eye = at - along * 23.0f + glm::vec3(0, 8.1f, 0);
  look(eye, isCentered ? at + glm::vec3(0, 3, 0) : at + along * 20.0f + glm::vec3(0, 3.5f, 0));
}

}  // namespace karvo
