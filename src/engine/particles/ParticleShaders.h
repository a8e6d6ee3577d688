#pragma once

#include "engine/graphics/Shader.h"

namespace karvo {

// How the quads of both particle systems meet the picture: blended over all else, hidden by what stands before
// them, and seen from both sides.
class ParticleShaderBase : public Shader {
 protected:
  // Its own one instead of the meshes': two mip maps a pixel are not worth their time.
  static constexpr Sampling SAMPLING{Sampling::Linear, Sampling::NearestMipMap, Sampling::Clamp};
  // Reads the texture at `at`, coloured by `tint`. PREMULTIPLIED is the switch 1.
  static const char* const FRAGMENT;

  void initializeSettings(const PropertyBindings& mesh, ShaderSettings& settings) const override;
};

}  // namespace karvo
