/*
 * Supplies the fragment shader and the render state for particle quads.
 */
#include "engine/particles/ParticleShaders.h"

#include "base/EngineSettings.h"

namespace karvo {

const char* const ParticleShaderBase::FRAGMENT = R"(
in vec2 at;
in vec4 tint;
void main() {
  pixel = texture(diffuseMap, at) * tint;
#ifdef PREMULTIPLIED
  pixel.rgb *= pixel.a;
#endif
}
)";

void ParticleShaderBase::initializeSettings(const PropertyBindings& mesh, ShaderSettings& settings) const {
  // Read first, so that the values fixed below win over the mesh's own.
  settings.read(mesh);
  settings.layer = RenderLayer::PARTICLE_LAYER;
  settings.depthWriteEnabled = false;
  settings.triangleCulling = Culling::None;
}

}  // namespace karvo
