/*
 * Keeps a pool of nodes for each name in four tables and hands out numbers for what is shown from
 * them. preloadAll comes first: it empties everything, builds the pools of procedural meshes at
 * once and asks for the rest. loadAll follows when that has arrived, builds the other pools and
 * draws the effects once unseen. From then on apply and release find the pool by name or handle,
 * update moves all pools on, and releaseAll gives everything up.
 */
#include "world/effects/EntityDisplayManager.h"

#include <glm/ext/matrix_transform.hpp>

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "system/Image.h"

namespace karvo {

namespace {

// A name is both the key of the pool and the name of the resource, so it has to match what callers
// ask for and what can be loaded.
constexpr EntityDisplayManager::Row kModels[] = {
    {"armor", 2},
    {"movement", 2},
    {"coolDown", 2},
    {"attack", 2},
    {"itemMine", 2},
    {"diamond", 2},
    {"fund", 2},
    {"fuel", 2},
    {"exploit", 2},
    {"mine", 2},
    {"parachute", 3},
    {"arrow", 1},
    {"hunter_mark", 1},
    {"electromagnetic_shield", 1},
    {"electromagnetic_halo", 1},
    {"tankBodyCrush", 2},
    {"tankTurretCrush", 2},
};
// Made on the spot by createMesh, so preloadAll can build their pools without waiting.
constexpr EntityDisplayManager::Row kStatic[] = {{"itemShadow", 3}, {"tankShadow", 4}, {"bullet", 2}};
constexpr EntityDisplayManager::Row kParticles[] = {
    {"exploding", 2}, {"firing", 3},  {"burning", 2},    {"itemFx", 4},
    {"iconFx", 2},    {"hitting", 3}, {"accelerate", 1}, {"dust", 4},
};
constexpr EntityDisplayManager::Row kCpuParticles[] = {
    {"skill_boom", 1},    {"skill_boom_prepare", 1},     {"repair_package", 1},
    {"radar_jamming", 1}, {"radar_jamming_receiver", 1}, {"rookie_target", 1},
    {"target_arrow", 1},
};

// Marks that one can see through.
std::shared_ptr<Shader> markShader(std::string_view name) {
  if (name == "electromagnetic_shield") return std::make_shared<ShieldShader>();
  if (name == "electromagnetic_halo" || name == "hunter_mark") return std::make_shared<AlphaShader>();
  return nullptr;
}

void loadModel(const char* name) {
  auto& resources = *ResourceController::instance();
  auto shader = markShader(name);
  if (!shader) {
    resources.loadMesh(name);
    return;
  }
  ParserMeshOptions options;
  options.effect = std::make_shared<Effect>(std::move(shader));
  options.meshComputeNormals = true;
  options.meshPropertics = std::make_shared<Properties>();
  options.meshPropertics->setProperty(Property::blending, Blending::ALPHA);
  // As such a mark leaves no depth behind, things farther away that are drawn after it still show
  // through.
  options.meshPropertics->setProperty(Property::depthWriteEnabled, false);
  options.meshPropertics->setProperty(Property::layer, RenderLayer::PARTICLE_LAYER);
  resources.loadMesh(name, nullptr, &options, nullptr, engineSettings().defaultAlphaSamplerFormat);
}

// Programs are made when they are first drawn with. Once, out of sight, so that the first shot need not wait.
void drawOnce(const std::vector<std::shared_ptr<ParticleEffect>>& effects) {
  auto* viewport = GraphicsController::instance()->viewport();
  if (!viewport || effects.empty()) return;
  const auto scene = std::make_shared<Scene>();
  scene->addChild(std::make_shared<Camera>());
  for (const auto& effect : effects) {
    scene->addChild(effect);
    effect->setLocalToWorld(glm::translate(glm::mat4(1), {0, 0, 20}));
  }
  for (const double seconds : {0.1, 0.5}) {
    // No time passes here, so seek chooses the moment that is drawn; the picture goes into an
    // image that is thrown away.
    for (const auto& effect : effects) effect->seek(seconds);
    Image unseen;
    scene->render(*viewport, &unseen);
  }
}

}  // namespace

std::span<const EntityDisplayManager::Row> EntityDisplayManager::POOL_ITEM() { return kModels; }
std::span<const EntityDisplayManager::Row> EntityDisplayManager::STATIC_ITEM() { return kStatic; }
std::span<const EntityDisplayManager::Row> EntityDisplayManager::PARTICLE_LIST() { return kParticles; }
std::span<const EntityDisplayManager::Row> EntityDisplayManager::CPU_PARTICLE_LIST() { return kCpuParticles; }

EntityDisplayManager* EntityDisplayManager::instance() {
  auto* application = Application::current();
  return application ? &application->ensure<EntityDisplayManager>() : nullptr;
}

void EntityDisplayManager::build(const Row& row, NodePtr prototype, const std::shared_ptr<Group>& parent,
                                 const Frustum2D& frustum) {
  // The pool is entered even without a prototype. Later calls of apply then find it, show nothing
  // and do not warn.
  auto& pool = pools_.try_emplace(row.name, row.name).first->second;
  if (prototype) {
    pool.initPool(parent, std::move(prototype), frustum, row.size);
  } else {
    logError("'{}' was not loaded: the battle goes on without it.", row.name);
  }
}

void EntityDisplayManager::preloadAll(const std::shared_ptr<Group>& parent, const Frustum2D& frustum) {
  pools_.clear();
  handles_.clear();
  lastHandle_ = 0;
  auto& resources = *ResourceController::instance();
  for (const auto& row : kStatic) build(row, resources.createMesh(row.name), parent, frustum);
  for (const auto& row : kModels) loadModel(row.name);
  for (const auto& row : kParticles) resources.loadParticleEffect(row.name);
  for (const auto& row : kCpuParticles) resources.loadParticleEffect(row.name, nullptr, true);
}

void EntityDisplayManager::loadAll(const std::shared_ptr<Group>& parent, const Frustum2D& frustum) {
  auto& resources = *ResourceController::instance();
  for (const auto& row : kModels) build(row, resources.getMesh(row.name), parent, frustum);
  std::vector<std::shared_ptr<ParticleEffect>> effects;
  for (const auto& list : {PARTICLE_LIST(), CPU_PARTICLE_LIST()}) {
    for (const auto& row : list) {
      auto effect = resources.getParticleEffect(row.name);
      // Has to come before build, which takes the pointer over. A null effect is not collected,
      // and build logs it.
      if (auto typed = std::dynamic_pointer_cast<ParticleEffect>(effect)) effects.push_back(std::move(typed));
      build(row, std::move(effect), parent, frustum);
    }
  }
  drawOnce(effects);
}

uint32_t EntityDisplayManager::apply(const std::string& name, double radius, std::shared_ptr<Transform3D> transform) {
  // Raised before use: the first handle after preloadAll is 1.
  const uint32_t handle = ++lastHandle_;
  const auto [pool, isUnknown] = pools_.try_emplace(name, name);  // an empty one shows nothing
  // Only the first call with an unknown name warns, because that call has added a pool for it.
  if (isUnknown) logWarning("No pool holds '{}': it is not shown.", name);
  pool->second.apply(handle, radius, std::move(transform));
  // A map does not move its entries when others are added, so this pointer holds until pools_ is
  // cleared.
  handles_[handle] = &pool->second;
  return handle;
}

void EntityDisplayManager::release(uint32_t handle) {
  const auto held = handles_.find(handle);
  if (held == handles_.end()) return;
  // An effect that has played out has already left its pool, but its handle stays here until it is
  // released; the pool then finds no item and does nothing.
  held->second->release(handle);
  handles_.erase(held);
}

void EntityDisplayManager::update(double seconds) {
  for (auto& [name, pool] : pools_) pool.update(seconds);
}

void EntityDisplayManager::releaseAll() {
  for (auto& [name, pool] : pools_) {
    // Shadows and bullets share one square, which outlives the battle.
    const bool isStatic =
        std::any_of(std::begin(kStatic), std::end(kStatic), [&](auto& row) { return row.name == name; });
    pool.releaseAll(!isStatic);
  }
  pools_.clear();
  // These point into the pools that are gone. With the table empty, a late release finds no handle
  // and does nothing.
  handles_.clear();
}

const EntityDisplayPool* EntityDisplayManager::pool(const std::string& name) const {
  const auto found = pools_.find(name);
  return found == pools_.end() ? nullptr : &found->second;
}

}  // namespace karvo
