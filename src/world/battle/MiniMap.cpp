/*
 * Draws the walls of the field and an arrow for each visible living tank into a masked window on
 * the battle's display. The walls are painted once, as soon as the map is there, while the arrows
 * are cleared and painted anew by each update(). Painting the own tank also shifts the field under
 * the window, and the bounds of the painted walls limit that shift.
 */
#include "world/battle/MiniMap.h"

#include <algorithm>
#include <ranges>

#include "base/ConstTypes.h"
#include "media/display/DisplayShape.h"
#include "system/Xml.h"
#include "ui/display/UIImage2D.h"
#include "world/Map.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

namespace {

constexpr char layout[] =
    R"(<view name="miniMap" layout="eastnorth" width="152" height="102" rectContribute="false"/>)";
constexpr double width = 152, height = 102, margin = 5;
constexpr double scale = 0.4;  // of a unit of the field

// The map is seen from above as the camera has it: x goes to the left.
glm::dvec2 onMap(glm::dvec2 place) { return {-place.x * scale, place.y * scale}; }

// Where the window begins along one axis, in map units. A field that fits is centred: 100 long
// from -50 in a window of 152 gives -76. A longer one follows the centre but shows at most the
// margin beyond its ends: 200 long from -100 with the centre at 90 gives -47 instead of 14. The
// early return also keeps the lower bound of std::clamp below the upper one.
double windowStart(double center, double first, double length, double size) {
  if (length <= size) return first + (length - size) / 2;
  return std::clamp(center - size / 2, first - margin, first + length + margin - size);
}

}  // namespace

MiniMap::MiniMap(const GameplayWorld& world, UIView& hud)
    : world_(world),
      hud_(hud),
      view_(make<UIImage2D>()),
      field_(std::make_shared<DisplayGroup>()),
      walls_(std::make_shared<DisplayShape>()),
      players_(std::make_shared<DisplayShape>()) {
  view_->setFromXml(*parseXml(layout));
  auto window = std::make_shared<DisplayShape>();
  window->setFill(0xFFFFFF);
  window->rectangle(0, 0, width, height, {0, 0, 0, margin});
  field_->add(walls_);
  field_->add(players_);
  view_->sprite().add(window);
  view_->sprite().add(field_);
  field_->setMask(window);
  view_->addToParent(&hud);
}

MiniMap::~MiniMap() {
  if (view_->parent()) view_->removeFromParent(true);
}

void MiniMap::update() {
  // Empty bounds mean that no wall has been painted yet, so this tries again each tick until the
  // world has a map.
  if (isEmpty(walls_->ownBounds())) paintWalls();
  players_->clear();
  for (const auto& player : world_.players() | std::views::reverse) {
    if (player->isAlive() && player->isActive()) paint(*player);
  }
}

void MiniMap::paintWalls() {
  if (!world_.map()) return;
  walls_->setFill(0xC8D0B8, 0.6);
  for (const auto& wall : world_.map()->collisionMap().walls) {
    std::vector<Point2D> corners;
    for (const auto& corner : wall.outline) {
      const auto place = onMap(corner);
      corners.push_back({place.x, place.y});
    }
    walls_->polygon(std::move(corners));
  }
}

void MiniMap::paint(const Player& player) {
  const auto* own = world_.localPlayer();
  // Without a local player nobody counts as an enemy, and all are painted.
  const bool isEnemy = own && !GameplayWorld::isSameTeam(*own, player);
  if (isEnemy && player.displayObject().iconAlpha() <= 0) return;  // out of sight
  const auto place = player.position();
  if (player.isOwner) follow(onMap(place));
  players_->setFill(player.isOwner ? 0xFFFFFF : isEnemy ? 0xFF0000 : 0x00FF00);
  const auto ahead = player.getLerpTurretForwardDir();
  const glm::dvec2 aside(-ahead.y, ahead.x);
  std::vector<Point2D> corners;
  // The tip lies 11 field units ahead, the rear corners 7 behind and 6 to either side, which makes
  // 4.4, 2.8 and 2.4 on the map. Adding the place before onMap() mirrors the arrow along with the
  // field.
  for (const auto& corner : {11. * ahead, -7. * ahead + 6. * aside, -7. * ahead - 6. * aside}) {
    const auto point = onMap(place + corner);
    corners.push_back({point.x, point.y});
  }
  players_->polygon(std::move(corners));
}

void MiniMap::follow(glm::dvec2 place) {
  const auto field = walls_->ownBounds();
  // The field moves against the window: a window that starts at -47 needs the field at 47.
  field_->setPosition(-windowStart(place.x, field.x, field.width, width),
                      -windowStart(place.y, field.y, field.height, height));
}

void MiniMap::setVisible(bool isVisible) {
  auto* frame = hud_.child("minimap_bg");
  // The frame's own visibility is the remembered state. Without a frame neither the map nor the
  // gap is touched.
  if (!frame || frame->visible() == isVisible) return;
  frame->setVisible(isVisible);
  view_->setVisible(isVisible);
  if (auto* gap = hud_.child("top/top_mask")) gap->setAlignPointX(isVisible ? -hud_.getAdaptX(width) : 0);
}

}  // namespace karvo
