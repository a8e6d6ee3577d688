#pragma once

#include <memory>

#include "base/Handle.h"
#include "engine/scene/Group.h"
#include "rules/MapInfo.h"

namespace karvo {

class Effect;
class Properties;
class Scene;

// The models of a map, which arrive when they are loaded.
struct MapDisplayObject : Group {
  std::shared_ptr<Effect> effect;  // of the map's meshes, without the sky
};

// A map: its ground and buildings, its sky and its fog, and the walls that tanks meet. It loads when it is made.
class Map {
 public:
  // Without physics it has no walls, and no spawn points.
  Map(std::shared_ptr<Scene> scene, Group& world, const MapInfo& info, PhysicsWorld* physics = nullptr);
  ~Map();  // takes it from the world
  Map(const Map&) = delete;
  Map& operator=(const Map&) = delete;

  void setScene(std::shared_ptr<Scene> scene);  // whose fog it is
  const MapInfo& mapInfo() const { return info_; }
  const std::shared_ptr<MapDisplayObject>& displayObject() const { return display_; }
  const CollisionMap& collisionMap() const { return collision_; }  // empty until its file has arrived

 private:
  void loadModels();
  void loadWalls();
  void parseWalls(std::string_view text);
  void loadConfiguration();
  void parseConfiguration(std::string_view text);

  std::shared_ptr<Scene> scene_;
  MapInfo info_;
  std::shared_ptr<MapDisplayObject> display_;
  std::shared_ptr<Properties> properties_;  // what the scene's shaders read of the fog
  PhysicsWorld* physics_;
  CollisionMap collision_;
  std::vector<PhysicsBody*> walls_;
  Handle onLoaded_, configuration_, drawing_;
};

}  // namespace karvo
