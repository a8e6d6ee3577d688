/*
 * Gives the shader that transforms finished corners and passes their colour and texture position
 * on.
 */
#include "engine/particles/cpu/ParticleShader.h"

#include "engine/particles/cpu/ParticleCpuXmlParser.h"

namespace karvo::cpuparticle {

const ShaderText& ParticleShader::text() const {
  // Built once. The attributes stand in the order in which the emitter writes a corner: position,
  // colour, texture.
  static const ShaderText text = {{{VertexComponent::XYZ, "vec3 position", {}},
                                   {VertexComponent::RGBA, "vec4 color", {}},
                                   {VertexComponent::UV, "vec2 uv", {}}},
                                  {{Property::diffuseMap, ShaderProperty::Texture, &SAMPLING}},
                                  {"PREMULTIPLIED"},
                                  R"(
out vec2 at;
out vec4 tint;
void main() {
  at = uv;
  tint = color;
  gl_Position = worldToScreen * (localToWorld * vec4(position, 1.0));
}
)",
                                  FRAGMENT};
  return text;
}

uint32_t ParticleShader::switches(const PropertyBindings&, const PropertyBindings&) const {
  // True becomes 1, the first bit, for the only switch that text() names.
  return ParticleCpuXmlParser::settings().premultipliedAlpha;
}

}  // namespace karvo::cpuparticle
