#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/Value.h"
#include "rules/SvgParser.h"

namespace karvo {

class PhysicsBody;
class PhysicsWorld;

// One battlefield of the table of maps, and where its files lie.
struct MapInfo {
  static constexpr uint32_t PHYSIC_INFO = 1;
  static constexpr uint32_t SKY_MODEL = 2;
  static constexpr uint32_t MODEL = 4;
  static constexpr uint32_t CONFIG_INFO = 8;
  static constexpr uint32_t ALL = 15;
  static constexpr uint32_t MAIN_MENU = 12;
  static constexpr uint32_t GAME_RESULT = 8;

  uint32_t id = 0;
  std::string name;
  uint32_t flags = ALL;     // which files it has
  bool inPackages = false;  // they are downloaded apart

  std::string configInfoPath() const { return file(".xml"); }
  std::string physicInfoPath() const { return file(".svg"); }
  std::string mapModel() const { return file(".ZQM"); }
  std::string mapSkyModel() const { return file("_sky.ZQM"); }
  std::string mapTexturePath() const { return root() + "image/scene/" + name + "/"; }

 private:
  std::string root() const { return inPackages ? "packages/" + name + "/" : "assets/"; }
  std::string file(const char* ending) const { return root() + "model/scene/" + name + "/" + name + ending; }
};

class MapInfoManager {
 public:
  static MapInfoManager* instance();

  // Packages exist on mobile devices only.
  void init(const Value::List& rows, bool isMobile);
  const MapInfo* getMapInfo(uint32_t id) const;
  size_t mapsCnt() const { return maps_.size(); }

 private:
  std::map<uint32_t, MapInfo> maps_;
};

// What a body of the battle's physics world is; `PhysicsBody::tag`.
namespace BodyTag {
inline constexpr int HIGH_WALL = 1;
inline constexpr int NORMAL_WALL = 2;
inline constexpr int LOW_WALL = 3;
inline constexpr int PLAYER = 4;  // its owner is the Tank
}  // namespace BodyTag

// Makes the walls of a battlefield; refused outlines are logged and left out.
std::vector<PhysicsBody*> createWalls(PhysicsWorld& world, const std::vector<SvgPhysicalObject>& walls);

}  // namespace karvo
