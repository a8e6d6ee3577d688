/*
 * Turns what the server tells of a robot's thinking into things to look at: path points become
 * coloured cubes in the battle scene, and its state becomes a line of text that goes to the
 * player's display. Both handlers do nothing unless SHOW_AI_DEBUG_INFO is set. The cubes are kept
 * by point id, so a later message about the same id replaces or removes the earlier cube.
 */
#include "world/battle/PlayerAIObject.h"

#include <glm/ext/matrix_transform.hpp>

#include "base/Configuration.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/VertexStream.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/SceneNodeUtils.h"
#include "net/packet/Battle.h"
#include "world/battle/Entities.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

constexpr size_t mostPoints = 200;  // of one robot
constexpr const char* stateNames[] = {"STATE_Initialize", "STATE_Wander",    "STATE_ChaseEnemy",
                                      "STATE_ShootEnemy", "STATE_ChaseProp", "STATE_EatProp"};

// One unit wide, about its middle.
std::shared_ptr<Geometry> cube() {
  std::vector<float> corners;
  // Bits 0, 1 and 2 of i choose the side on x, y and z: corner 5 is (0.5, -0.5, 0.5).
  for (int i = 0; i < 8; ++i) {
    corners.insert(corners.end(), {(i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2 & 1) - 0.5f, 0, 0});
  }
  // Two triangles a face, each counterclockwise when seen from outside; a changed order would turn
  // a face inwards.
  const std::vector<uint16_t> sides{0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                                    2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
  return std::make_shared<Geometry>(Geometry::Streams{std::make_shared<VertexStream>(
                                        StreamUsage::READ, VertexFormat::standard(), std::move(corners))},
                                    std::make_shared<IndexStream>(StreamUsage::READ, sides));
}

}  // namespace

// The scene shares ownership of the cubes, so dropping the map alone would leave them standing.
// The world must still exist here.
PlayerAIObject::~PlayerAIObject() {
  for (const auto& [id, point] : points_) player_.world().displayObject()->removeChild(point);
}

void PlayerAIObject::handlePathPoint(const XMO_BC_PathPoint& point) {
  if (!configuration().SHOW_AI_DEBUG_INFO) return;
  // Removing first lets a known point move even when 200 are shown. A point whose state is 0 is
  // only removed.
  remove(point.id);
  if (!point.state || points_.size() >= mostPoints) return;
  // The first three robots that tell their way are blue, green and red.
  if (color_ == 0) color_ = player_.world().nextRobotColor();
  // Red sits in the highest byte and alpha in the lowest, so 0x0000FFFF gives (0, 0, 1, 1), an
  // opaque blue.
  const auto channel = [this](int shift) { return static_cast<float>(color_ >> shift & 255) / 255; };
  auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicShader>()));
  material->setProperty(Property::diffuseColor, glm::vec4(channel(24), channel(16), channel(8), channel(0)));
  auto mesh = std::make_shared<Mesh>(cube(), std::move(material));
  // The scale applies before the translation, so the position is not doubled. A cube two units
  // high about y = 1 stands on y = 0.
  const auto place = glm::translate(glm::mat4(1), {point.pos_x, 1, point.pos_y});
  SceneNodeUtils::setLocalToWorld(mesh.get(), glm::scale(place, glm::vec3(2)));
  player_.world().displayObject()->addChild(mesh);
  points_[point.id] = std::move(mesh);
}

void PlayerAIObject::remove(uint32_t point) {
  const auto found = points_.find(point);
  if (found == points_.end()) return;
  player_.world().displayObject()->removeChild(found->second);
  points_.erase(found);
}

// A target is looked up among the players first and only then as a prop. State 2 without either
// reads "[STATE_ChaseEnemy:None]"; a state beyond the table leaves its name empty.
void PlayerAIObject::handleAIState(const XMO_BC_AIState& state) {
  if (!configuration().SHOW_AI_DEBUG_INFO) return;
  const auto* target = player_.world().getPlayer(state.targetID);
  const bool isProp = dynamic_cast<Prop*>(player_.world().getEntity(state.targetID));
  player_.displayObject().updateAIStateInfo(
      fmt::format("[{}:{}]", state.state < std::size(stateNames) ? stateNames[state.state] : "",
                  target   ? target->nickname
                  : isProp ? "Prop"
                           : "None"));
}

}  // namespace karvo
