/*
 * Keeps one tank, a camera and the camera's controller together for the lobby, and switches them
 * between circling the tank and drawing it into a texture. A mode sets the controller's limits,
 * which startCamera then reads, so the mode has to come first. Every frame update drives the
 * controller, and at intervals it sets the last paint again with fresh durabilities from
 * OwnedTanks. Hiding the world resets the mode, so the next choice of one does its full setup.
 */
#include "world/showroom/ExhibitionWorld.h"

#include <algorithm>
#include <numbers>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/ShaderSettings.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/Viewport.h"
#include "engine/scene/Camera.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/GameStepManager.h"
#include "rules/TankInfo.h"
#include "system/Clock.h"
#include "world/showroom/ExhibitionCameraController.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

constexpr double kPi = std::numbers::pi;
constexpr glm::dvec3 kTankCentre{0, ExhibitionWorld::BASE_HEIGHT + ExhibitionWorld::TANK_HEIGHT, 0};

// The hangar has time for smooth edges even where software draws them; battles do not.
void smoothEdges(bool evenInSoftware) {
  const auto* graphics = GraphicsController::instance();
  auto* viewport = graphics ? graphics->viewport() : nullptr;
  if (viewport) viewport->setAntiAliasing(viewport->antiAliasing(), evenInSoftware);
}

// The gun counts only where it reaches past the hull: a muzzle at 5 on a body 6 long gives 5 + 3 =
// 8, a muzzle at 2 gives 3 + 3 = 6.
double lengthOf(const TankModelInfo& tank) {
  return std::max<double>(tank.gunMuzzlePoisiton.z, tank.bodyLength / 2) + tank.bodyLength / 2;
}

}  // namespace

ExhibitionWorld::ExhibitionWorld(const std::shared_ptr<Scene>& scene)
    : World(scene),
      tank_(std::make_shared<TankDisplayObject>(OwnedTanks::instance().tankGoldDurability(),
                                                OwnedTanks::instance().tankSilverDurability(),
                                                TankDisplayObject::Extra::Shadow)),
      controller_(std::make_shared<ExhibitionCameraController>()),
      refreshedAt_(frameTime()) {
  setMap(static_cast<uint32_t>(configuration().exhibitionMapID));
  displayObject()->addChild(tank_);
  camera_ = std::make_shared<Camera>(Configuration::GARAGE_FOV, 1, 2000);
  camera_->addController(controller_);
}

ExhibitionWorld::~ExhibitionWorld() = default;

// The choice is also written to OwnedTanks, not just kept here.
void ExhibitionWorld::setTankModel(uint32_t id) {
  lastTank_ = OwnedTanks::instance().lastTank = id;
  tank_->setTankModel(id);
}

// The durability is looked up anew at each call, so repeating the same id is how update shows
// wear.
void ExhibitionWorld::setPattern(uint32_t id) {
  lastPattern_ = id;
  tank_->setPattern(id, OwnedTanks::instance().getPatternDurability(id));
}

void ExhibitionWorld::setDecal(uint32_t id) {
  lastDecal_ = id;
  tank_->setDecal(id, OwnedTanks::instance().getDecalDurability(id));
}

void ExhibitionWorld::setTankGoldSilverDurability() {
  tank_->setTankGoldSilverDurability(OwnedTanks::instance().tankGoldDurability(),
                                     OwnedTanks::instance().tankSilverDurability());
}

void ExhibitionWorld::clearTankPattenDecalID() { tank_->clearTankPattenDecalID(); }

void ExhibitionWorld::addToScene() {
  // Guards against adding the camera twice when the world is shown already.
  if (!isOnScene()) {
    commonObject()->addChild(camera_);
    smoothEdges(true);
  }
  World::addToScene();
}

void ExhibitionWorld::removeFromScene() {
  if (!isOnScene()) return;
  commonObject()->removeChild(camera_);
  smoothEdges(false);
  // Without this the next call for the same mode would return early and set nothing up.
  mode_ = Mode::Invisible;
  World::removeFromScene();
}

void ExhibitionWorld::setToExhibtionMode() {
  if (mode_ == Mode::Exhibition) return;
  mode_ = Mode::Exhibition;
  auto& camera = *controller_;
  camera.fixed = false;
  camera.yawStep = camera.pitchStep = 0.005;
  camera.setMaxDistance(20);
  camera.setMinDistance(11);
  camera.maxPitch = kPi / 2;
  camera.minPitch = 0.16;
  forgetPhoto();
}

void ExhibitionWorld::setToPhotoMode() {
  if (mode_ == Mode::Photo) return;
  mode_ = Mode::Photo;
  auto& camera = *controller_;
  camera.enableAutoRotate = false;
  camera.fixed = true;
  camera.setLookAt(kTankCentre);
  const auto* model = tank_->modelInfo();
  // A tank 8 long is seen from 8 * 0.5 + 18 = 22. The model is read once, so it has to be chosen
  // before the mode; without one the distance is 18.
  const double distance = (model ? lengthOf(*model) : 0) * SCALE_FACTOR + BASE_DISTANCE;
  camera.setMinDistance(distance);
  camera.setMaxDistance(distance);
  camera.maxPitch = kPi / 2;
  camera.minPitch = 0.16;
  // From the front, a little to the side.
  camera.setYaw(1.9468359645735958);
  camera.setPitch(1.3449999999999964);

  // Hiding the world keeps the photo, so an old target may still be here and is released before
  // its successor is made.
  forgetPhoto();
  photo_ = std::make_shared<RenderTarget>();
  photo_->texture = std::make_shared<TextureResource>();
  photo_->texture->setSize(PHOTO_SIZE, PHOTO_SIZE);
  const auto* viewport = GraphicsController::instance()->viewport();
  if (viewport) photo_->antiAliasing = viewport->backBuffer().antiAliasing;
  tank_->setRenderTarget(photo_);
}

void ExhibitionWorld::forgetPhoto() {
  // The tank leaves the target before its texture is disposed of, so that it does not go on
  // drawing into it.
  tank_->setRenderTarget(nullptr);
  if (photo_) photo_->texture->dispose();
  photo_ = nullptr;
}

void ExhibitionWorld::setCameraController(std::shared_ptr<ExhibitionCameraController> controller) {
  // The old controller is removed while controller_ still holds it. Limits and steps set by a mode
  // are not carried over to the new one.
  camera_->removeController(controller_.get());
  controller_ = std::move(controller);
  camera_->addController(controller_);
}

void ExhibitionWorld::startCamera() {
  auto& camera = *controller_;
  camera.enableAutoRotate = true;
  if (hasStarted_) {
    // Later starts glide: the angles stay, and only the distance and the point looked at return.
    camera.setTargetPosition(CameraPlace{camera.yaw(), camera.pitch(), camera.maxDistance(), kTankCentre});
    return;
  }
  hasStarted_ = true;
  camera.resetAutoroatationLeftSec();
  camera.yawVel = 3;
  camera.setDistance(camera.maxDistance());
  camera.setYaw(-kPi / 4);
  // With limits of 0.16 and pi / 2 this is about 1.29, near the lower end of the camera's path.
  camera.setPitch(0.8 * camera.maxPitch + 0.2 * camera.minPitch);
  camera.setLookAt(kTankCentre);
}

std::shared_ptr<Sprite2D> ExhibitionWorld::getTankPhoto(double width, double height) const {
  if (!photo_) return nullptr;
  Properties properties;
  properties.setProperty(Property::diffuseFormat, TextureFormat::PLAIN);
  properties.setProperty(Property::layer, RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  // The sprite shares the target's texture, which forgetPhoto disposes of, so it is of use only
  // until then.
  return std::make_shared<Sprite2D>(0, 0, width, height, photo_->texture, false, &properties);
}

void ExhibitionWorld::update(double seconds) {
  controller_->update(seconds);
  if (frameTime() - refreshedAt_ <= 1000 || !GameStepManager::isAvatarTutorialBuyTankComplete()) return;
  refreshedAt_ = frameTime();
  // Repeating these is cheap, since the tank ignores paint whose id and visible wear are
  // unchanged.
  setPattern(lastPattern_);
  setDecal(lastDecal_);
  setTankGoldSilverDurability();
}

void ExhibitionWorld::dispose() {
  forgetPhoto();
  displayObject()->removeChild(tank_);
  camera_->removeController(controller_.get());
  removeFromScene();
  World::dispose();
}

}  // namespace karvo
