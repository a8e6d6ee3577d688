#pragma once

#include <cstdint>
#include <memory>

namespace karvo {

class Camera;
class Group;
class Map;
class PhysicsWorld;
class Scene;

// What a world tells the servers and hears from them.
class WorldNetworkObject {
 public:
  virtual ~WorldNetworkObject() = default;
  virtual void update(double /*seconds*/) {}
  virtual void dispose() = 0;
};

// A 3D world that hangs in the game's scene while it is shown. Subclasses make the camera, and what they need of
// the physics and the network: the showroom has neither.
class World {
 public:
  explicit World(std::shared_ptr<Scene> scene);
  virtual ~World();
  World(const World&) = delete;
  World& operator=(const World&) = delete;

  // In place of the map before, with walls where the world has physics. Nothing happens for the same map, or for one
  // that no table knows.
  void setMap(uint32_t id);

  virtual void addToScene();
  virtual void removeFromScene();
  virtual void update(double /*seconds*/) {}
  virtual void dispose();

  bool isOnScene() const { return isOnScene_; }
  const std::shared_ptr<Scene>& scene() const { return scene_; }
  void setScene(std::shared_ptr<Scene> scene);  // a world that is shown moves there
  const std::shared_ptr<Camera>& camera() const { return camera_; }
  Map* map() const { return map_.get(); }
  PhysicsWorld* physicalObject() const { return physics_.get(); }
  WorldNetworkObject* networkObject() const { return network_.get(); }
  const std::shared_ptr<Group>& commonObject() const { return common_; }    // what is not part of the world itself
  const std::shared_ptr<Group>& displayObject() const { return display_; }  // the map and all that stands on it

 protected:
  std::shared_ptr<Camera> camera_;
  std::unique_ptr<PhysicsWorld> physics_;
  std::unique_ptr<WorldNetworkObject> network_;

 private:
  std::shared_ptr<Scene> scene_;
  std::shared_ptr<Group> common_, display_;
  std::unique_ptr<Map> map_;
  bool isOnScene_ = false;
};

}  // namespace karvo
