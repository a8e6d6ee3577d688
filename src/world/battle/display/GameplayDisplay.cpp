/*
 * Ties the simulated world to what is seen of it: camera, HUD, mini-map, sights and icons.
 * initHUD() builds the parts that lie on the screen, and updateDisplay() drives a frame: first the
 * players, then the aim, entities, pools and effects, and at the end the icons over the tanks. The
 * frustum taken at the start of that frame is what isInView() tests against. Parts that the world
 * was not given, such as a lender of effects or a mini-map, are passed over.
 */
#include <algorithm>
#include <cmath>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform3D.h"
#include "lobby/progress/GameStepManager.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/Entities.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/MiniMap.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"
#include "world/battle/SpecialEffects.h"

// What the world gives to be seen.
namespace karvo {

void GameplayWorld::addToScene() {
  if (isOnScene()) return;
  if (configuration().USE_SCALE_SCREEN_RENDER) {
    scene()->setPostProcessingEffect(std::make_shared<Effect>(std::make_shared<ScaleViewportPostProcessingShader>()));
  }
  commonObject()->addChild(camera_);
  World::addToScene();
}

void GameplayWorld::removeFromScene() {
  if (!isOnScene()) return;
  commonObject()->removeChild(camera_);
  World::removeFromScene();
  if (configuration().USE_SCALE_SCREEN_RENDER) scene()->setPostProcessingEffect(nullptr);
}

void GameplayWorld::initHUD(int type) {
  // Only the first call counts; a later one does not even change the battle type.
  if (std::exchange(hasHUD_, true)) return;
  battleType_ = type;
  if (parts_.hud) hud_ = parts_.hud(*this);
  const auto view = hud_->view();
  if (view && isTeamBattle() && configuration().enableMiniMap) miniMap_ = std::make_unique<MiniMap>(*this, *view);
  if (GameStepManager::isAvatarTutorialWelcome()) tutorial_ = std::make_unique<BattleTutorial>(*this, *hud_);
}

void GameplayWorld::miniMapVisibal(bool isVisible) {
  if (miniMap_) miniMap_->setVisible(isVisible);
}

Handle GameplayWorld::show(const char* name, double radius, std::shared_ptr<Transform3D> place) const {
  // Without a lender the caller gets an empty handle and nothing is seen.
  return parts_.lend ? parts_.lend(name, radius, std::move(place)) : Handle();
}

void GameplayWorld::updateDisplay(double dt, double interpolation) {
  interpolation_ = std::clamp(interpolation, 0.0, 1.0);
  // Taken before anything is updated, so that the tests of this frame use one frustum.
  frustum_.setProjection(camera_->projectionMatrix());
  for (const auto& player : players_) {
    if (player->isActive()) player->updateDisplay(dt);
  }
  takeAim();
  for (const auto& [id, entity] : entities_) entity->updateDisplay(dt);
  if (tutorial_) tutorial_->updateDisplay(dt);
  if (parts_.updatePools) parts_.updatePools(dt);
  specialEffects_->updateDisplay(dt);
  updatePlayersIcon();
}

// The icon of a nearer tank lies over that of one farther away.
void GameplayWorld::updatePlayersIcon() {
  std::vector<std::pair<double, PlayerDisplay*>> shown;
  for (const auto& player : players_) {
    if (!player->isActive() || (player->isOwner && !configuration().OWNER_DISPLAY_HEAD_ICON)) continue;
    auto& display = player->displayObject();
    const bool isVisible = display.isShown() && player->inFrustum();
    display.setIconVisible(isVisible);
    if (isVisible) shown.emplace_back(display.updatePlayIcon(), &display);
  }
  // Farthest first, by the depth that updatePlayIcon() returned; the stable sort leaves tanks of
  // equal depth in the order of the players.
  std::ranges::stable_sort(shown, std::greater(), [](const auto& one) { return one.first; });
  // All lie under the HUD: of more than there are layers, the farthest share one.
  constexpr int layers = RenderLayer::SPRITE2D_LAYER - RenderLayer::SPRITE2D_BACKGROUND_LAYER;
  // Starts below zero when there are too many: with 10 layers and 12 icons it runs from -2 to 9,
  // so the three farthest share layer 0 and the nearest gets 9, still below the HUD.
  int place = std::min(0, layers - static_cast<int>(shown.size()));
  for (const auto& [depth, display] : shown) {
    display->setIconLayer(RenderLayer::SPRITE2D_BACKGROUND_LAYER + static_cast<uint32_t>(std::max(0, place++)));
  }
}

// -- sights ---------------------------------------------------------------------------------------------

void GameplayWorld::takeAim(bool needUpdate) {
  // Without a living local player the sight stays as it was.
  if (!localPlayer_ || !localPlayer_->isActive() || !localPlayer_->isAlive()) return;
  const double error = localPlayer_->numericalObject().errorDegree();
  const auto target = BattleAim::takeAim(localPlayer_->tank(), tanks_, correctionRadian_);
  if (!target) return hud_->resetFrontSight(error);
  const auto* player = getPlayer(target->hitPlayer->id);
  // The hit position is flat, so the sight takes its height from the target's gun.
  const auto point =
      getScreenPosition({target->hitPosition.x, player->displayObject().gunHeight(), target->hitPosition.y});
  hud_->setFrontSight(static_cast<int>(std::lround(point.x)), static_cast<int>(std::lround(point.y)), error,
                      target->hitAddition, target->hitSide, needUpdate);
}

// Takes the same angle correction as the sight in takeAim(), so that the shot goes where the sight
// showed.
BattleAim::Shot GameplayWorld::detectFireCollision(const Player& shooter) const {
  return BattleAim::detectFireCollision(shooter.tank(), tanks_, *physics_, correctionRadian_);
}

// Seen from the camera and not from the tank, along the ground: x and z only.
bool GameplayWorld::detectTargetVisible(glm::dvec2 target) const {
  const auto& camera = cameraController_->position();
  return BattleAim::detectTargetVisible(*physics_, {camera.x, camera.z}, target);
}

glm::vec3 GameplayWorld::getScreenPosition(const glm::vec3& place) const { return camera_->project(place); }

bool GameplayWorld::isInView(glm::dvec2 center, double radius) const {
  return frustum_.testCircle({center.x, 0, center.y}, radius);
}

}  // namespace karvo
