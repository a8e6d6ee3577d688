#pragma once

#include <string>
#include <vector>

#include "world/battle/EffectHandle.h"
#include "world/battle/SpecialEffects.h"

namespace karvo {

// Hands the effects on tanks to the tanks, and shows those on the map itself: bombers with their warnings, and jammers.
class SpecialEffectManager : public SpecialEffects {
 public:
  static constexpr double BOMBER_DISTANCE = 150;  // that its shake reaches; the flash goes less far

  explicit SpecialEffectManager(GameplayWorld& world) : world_(world) {}

  void applyEffect(uint32_t type, int32_t playerId, glm::dvec2 point) override;
  void unapplyEffect(uint32_t type, int32_t playerId, glm::dvec2 point) override;
  void updateDisplay(double seconds) override;

 private:
  struct BomberWarning {
    EffectHandle mark;
    glm::dvec2 point;
    std::string sound() const;
  };

  void strike(glm::dvec2 point);
  void stopWarning(glm::dvec2 point);
  void flash(double strength, double seconds);
  void changePasses() const;

  GameplayWorld& world_;
  std::vector<BomberWarning> warnings_;  // the oldest first
  bool isFlashing_ = false;
  bool isWarm_ = false;
};

}  // namespace karvo
