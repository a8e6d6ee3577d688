#pragma once

#include "engine/particles/ParticleShaders.h"

namespace karvo::cpuparticle {

// Draws quads as they are written.
class ParticleShader : public ParticleShaderBase {
 public:
  ParticleShader() { setName("cpuparticle.ParticleShader"); }
  const ShaderText& text() const override;

 protected:
  uint32_t switches(const PropertyBindings& mesh, const PropertyBindings& scene) const override;
};

}  // namespace karvo::cpuparticle
