#pragma once

#include <memory>
#include <string>

#include "world/battle/EntityMarks.h"

namespace karvo {

class AbstractEntity;

// An icon at the edge of the screen that points at something out of view, larger the nearer it is.
class IconDisplayObject : public EdgeIcon {
 public:
  static constexpr double MAX_DISTANCE = 100;

  IconDisplayObject(const AbstractEntity& entity, std::string imageFile);
  ~IconDisplayObject() override;
  void updateIcon(bool isInView, double itemHeight, glm::dvec2 playerPosition) override;

 private:
  class Picture;

  const AbstractEntity& entity_;
  std::shared_ptr<Picture> picture_;  // null without a HUD
};

}  // namespace karvo
