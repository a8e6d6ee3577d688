#pragma once

#include "engine/particles/ParticleShaders.h"

namespace karvo::particle {

// Moves baked particles by themselves: it is only told the emitter's time.
class ParticleShader : public ParticleShaderBase {
 public:
  ParticleShader() { setName("particle.ParticleShader"); }
  const ShaderText& text() const override;

 protected:
  uint32_t switches(const PropertyBindings& mesh, const PropertyBindings& scene) const override;
};

}  // namespace karvo::particle
