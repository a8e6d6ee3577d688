#pragma once

#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace karvo {

// What is seen of pickups beside their models. These show nothing; whoever made one owns it.

// A parachute that sinks onto its place, with its shadow and an icon at the screen's edge.
class ParachuteMark {
 public:
  virtual ~ParachuteMark() = default;
  virtual void update(double /*seconds*/, bool /*isInView*/) {}
};

// An icon at the edge of the screen that points at something out of view.
class EdgeIcon {
 public:
  virtual ~EdgeIcon() = default;
  virtual void updateIcon(bool /*isInView*/, double /*itemHeight*/, glm::dvec2 /*playerPosition*/) {}
};

// A turning arrow over a pickup.
class ArrowMark {
 public:
  virtual ~ArrowMark() = default;
  virtual void updateHeadIcon(double /*seconds*/) {}
};

}  // namespace karvo
