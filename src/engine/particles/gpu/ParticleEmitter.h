#pragma once

#include <memory>
#include <vector>

#include "engine/particles/EffectFile.h"
#include "engine/particles/gpu/ParticleVertexComponent.h"

namespace karvo {
class Geometry;
}

namespace karvo::particle {

// All the particles that an emitter will ever show, made at once.
struct BakedEmitter {
  std::vector<ParticleVertex> quads;  // the first vertex of each
  double duration = 0;                // seconds until the last one is dead; of a loop, the time it emits
  int lastBurst = 0;                  // the frame to which the emitter's curves have run
};

inline constexpr size_t MAX_PARTICLES = 16383;  // quads that 16-bit indices can name

BakedEmitter bakeEmitter(const EmitterRecord& emitter, size_t mostQuads = MAX_PARTICLES);
std::shared_ptr<Geometry> generateGeometry(const std::vector<ParticleVertex>& quads);

}  // namespace karvo::particle
