#pragma once

#include <cstdint>
#include <glm/vec2.hpp>

namespace karvo {

// The effects of technologies, on tanks and on the map. This one shows none.
class SpecialEffects {
 public:
  static constexpr int32_t ON_MAP = -1;  // in place of a player: at the point

  virtual ~SpecialEffects() = default;
  // The type is one of SPECIAL_EFFECT_TYPE, or anything else that the server sends.
  virtual void applyEffect(uint32_t /*type*/, int32_t /*playerId*/, glm::dvec2 /*point*/) {}
  virtual void unapplyEffect(uint32_t /*type*/, int32_t /*playerId*/, glm::dvec2 /*point*/) {}
  virtual void updateDisplay(double /*seconds*/) {}
};

}  // namespace karvo
