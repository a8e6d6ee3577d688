/*
 * Holds the two groups of a world and hangs them in the scene or takes them out, with isOnScene_
 * guarding against doing either twice. The map lives in the display group and shares the world's
 * scene and physics.
 */
#include "world/World.h"

#include "engine/scene/Scene.h"
#include "system/Physics.h"
#include "world/Map.h"

namespace karvo {

World::World(std::shared_ptr<Scene> scene)
    : scene_(std::move(scene)), common_(std::make_shared<Group>()), display_(std::make_shared<Group>()) {
  common_->setName("commonGroup");
  display_->setName("worldGroup");
}

World::~World() = default;

void World::setMap(uint32_t id) {
  const auto* info = MapInfoManager::instance()->getMapInfo(id);
  if (!info || (map_ && map_->mapInfo().id == id)) return;
  // The old map goes first, so that its walls and models are out before the new one starts to
  // load.
  map_ = nullptr;
  map_ = std::make_unique<Map>(scene_, *display_, *info, physics_.get());
}

void World::setScene(std::shared_ptr<Scene> scene) {
  if (!scene || scene == scene_) return;
  const bool isShown = isOnScene_;
  // This needs the old scene_, so it comes before the change. The qualified calls move the groups
  // alone and pass by what subclasses add to showing and hiding.
  World::removeFromScene();
  scene_ = std::move(scene);
  if (map_) map_->setScene(scene_);
  if (isShown) World::addToScene();
}

void World::addToScene() {
  if (isOnScene_) return;
  isOnScene_ = true;
  scene_->addChild(common_);
  scene_->addChild(display_);
}

void World::removeFromScene() {
  if (!isOnScene_) return;
  isOnScene_ = false;
  scene_->removeChild(display_);
  scene_->removeChild(common_);
}

void World::dispose() {
  World::removeFromScene();
  // Before physics_, from which the map's destructor removes its walls.
  map_ = nullptr;
  if (network_) network_->dispose();
  network_ = nullptr;
  physics_ = nullptr;
}

}  // namespace karvo
