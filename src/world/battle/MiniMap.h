#pragma once

#include <glm/vec2.hpp>
#include <memory>

namespace karvo {

class DisplayGroup;
class DisplayShape;
class GameplayWorld;
class Player;
class UIImage2D;
class UIView;

// The small map in the upper right corner, where sides fight: walls, and everybody alive as an arrow. It follows the
// player's own tank. It hangs in the battle's display until it dies.
class MiniMap {
 public:
  MiniMap(const GameplayWorld& world, UIView& hud);
  ~MiniMap();

  void update();  // once a tick
  // With the frame that the display has for it, and the gap in its top bar.
  void setVisible(bool isVisible);

 private:
  void paintWalls();
  void paint(const Player& player);
  void follow(glm::dvec2 place);

  const GameplayWorld& world_;
  UIView& hud_;
  std::shared_ptr<UIImage2D> view_;
  std::shared_ptr<DisplayGroup> field_;
  std::shared_ptr<DisplayShape> walls_, players_;
};

}  // namespace karvo
