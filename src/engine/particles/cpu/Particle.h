#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

#include "engine/particles/EffectFile.h"

namespace karvo::cpuparticle {

// The camera's axes in the emitter's own space.
struct ParticleView {
  glm::vec3 CameraView{0, 0, 1}, CameraUp{0, 1, 0}, CameraRight{1, 0, 0};
};

// One particle of an emitter's pool. Lengths are those of the emitter's space, times seconds.
struct Particle {
  bool isDead = true;
  bool isFirstRun = true;  // not moved yet
  uint32_t id = 0;
  float liveTime = 0, lifeTime = 0;
  glm::vec3 position{0}, speed{0};
  glm::vec3 color{1};
  float alpha = 1;
  glm::vec2 baseSize{1};
  glm::vec3 baseAngle{0}, rotateRandom{1};

  // A new life, begun at that time of the emitter.
  void init(const ParticleTemplate& look, double emitterTime, uint32_t newId);
  // Ages, moves and colours it. False when that ends its life.
  bool update(const ParticleTemplate& look, float seconds);

  // Half of the quad's upper edge and half of its left one, as the camera sees it now.
  struct Axes {
    glm::vec3 horizon, vertical;
  };
  Axes axes(const ParticleTemplate& look, const ParticleView& view) const;
};

}  // namespace karvo::cpuparticle
