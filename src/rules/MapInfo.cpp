/*
 * Keeps the table of maps by id, and turns the wall outlines of a battlefield into bodies of the
 * physics world, tagged by the height of the wall.
 */
#include "rules/MapInfo.h"

#include "base/Application.h"
#include "base/Log.h"
#include "rules/TankInfo.h"
#include "system/Physics.h"

namespace karvo {

MapInfoManager* MapInfoManager::instance() {
  auto* app = Application::current();
  return app ? &app->ensure<MapInfoManager>() : nullptr;
}

// Replaces the whole table, so pointers from getMapInfo do not outlive this call. Flags of 0 count
// as ALL, and of two rows with one id the later wins.
void MapInfoManager::init(const Value::List& rows, bool isMobile) {
  maps_.clear();
  for (const auto& row : rows) {
    const uint32_t id = toUint32(row["map_id"].number());
    const uint32_t flags = toUint32(row["flags"].number());
    maps_[id] = {id, plainResourceName(row["name"].text()), flags ? flags : MapInfo::ALL,
                 isMobile && row["is_package"].truth()};
  }
}

const MapInfo* MapInfoManager::getMapInfo(uint32_t id) const {
  const auto found = maps_.find(id);
  return found == maps_.end() ? nullptr : &found->second;
}

// A refused outline leaves no gap, so an index into the result need not match one into `walls`.
std::vector<PhysicsBody*> createWalls(PhysicsWorld& world, const std::vector<SvgPhysicalObject>& walls) {
  std::vector<PhysicsBody*> bodies;
  for (const auto& wall : walls) {
    auto* body = world.addWall(wall.outline, {.friction = 0.2, .restitution = 0.2});
    if (!body) {
      logWarning("[Map] a wall without an area was left out");
      continue;
    }
    body->tag = wall.kind == WallKind::High     ? BodyTag::HIGH_WALL
                : wall.kind == WallKind::Normal ? BodyTag::NORMAL_WALL
                                                : BodyTag::LOW_WALL;
    bodies.push_back(body);
  }
  return bodies;
}

}  // namespace karvo
