/*
 * Holds the GPU program that moves baked quads and picks the variant of it that a mesh needs. The
 * vertices stay as they were baked: the program works out place, size, turn and colour from each
 * quad's own values and emitterTime. text() names the inputs and switches of the program, and
 * switches() answers with bits for those names, from the settings and the mesh's orientation.
 */
#include "engine/particles/gpu/ParticleShader.h"

#include "engine/particles/ParticleProperties.h"
#include "engine/particles/gpu/ParticleVertexComponent.h"
#include "engine/particles/gpu/ParticleXmlParser.h"

namespace karvo::particle {

namespace {

// The bits follow the order of the names in text(): the second name, FREE, is 2. Both must change
// together.
enum Switch : uint32_t { PREMULTIPLIED = 1, FREE = 2, DIRECTION = 4, DIRECTION_FREE = 8 };

// A quad out of its time gets t = 0 and with it no size, so nothing of it is drawn. A loop wraps
// by life: begin 1, span 0.5 and life 2 give t = 0.2 and way = 0.4 at 5.2. Damping sums a
// geometric series: with 0.5, the first 0.03 seconds carry 0.03 times the velocity, the next
// 0.015. At 1 that formula would divide by zero, so t stands in. unpack splits 0xFF8000 into 255,
// 128 and 0 before it scales them. Only corners laid out towards the camera need globalScale, as
// the others pass through localToWorld.
constexpr const char* kVertex = R"(
out vec2 at;
out vec4 tint;

const vec2 kCorners[4] = vec2[4](vec2(0.0, 0.0), vec2(1.0, 0.0), vec2(1.0, 1.0), vec2(0.0, 1.0));

// Zero stays zero.
vec3 unit(vec3 v) {
  float size = length(v);
  return size > 0.0 ? v / size : vec3(0.0);
}
vec3 turned(vec3 v, vec4 q) {
  vec3 across = cross(q.xyz, v);
  return v + 2.0 * (cross(q.xyz, across) + q.w * across);
}
vec3 unpack(float color) {
  float red = floor(color / 65536.0), rest = floor(color / 256.0);
  return vec3(red, rest - 256.0 * red, color - 256.0 * rest) / 255.0;
}

void main() {
  float begin = info.x, span = info.y, life = info.z;
  int word = int(info.w);

  float t = emitterTime.x - begin;
  if (t < 0.0 || (t >= span && (word & 8) == 0)) t = 0.0;
  t = life * fract(t / life);
  if (t >= span) t = 0.0;
  float way = t / span;

  // Damping works in steps of 0.03 seconds.
  const float k = 100.0 / 3.0;
  float damping = accelerator.w;
  float coasted = abs(1.0 - damping) < 0.0001 ? t : (1.0 - pow(damping, k * t)) / (1.0 - damping) / k;
  vec3 place = startPosition + 0.5 * t * t * accelerator.xyz + coasted * velocity;

  vec2 uv = kCorners[word & 3];
  vec2 corner = vec2(uv.x - 0.5, 0.5 - uv.y);
  if ((word & 1024) != 0) corner.x += 0.5;
  if ((word & 512) != 0) corner.y += 0.5;
  if ((word & 2048) != 0) corner.x -= 0.5;
  if ((word & 256) != 0) corner.y -= 0.5;
  corner *= way > 0.0 ? mix(size.xy, size.zw, way) : vec2(0.0);
  vec4 rotation = mix(startRotation, endRotation, way);

#if defined(FREE) || defined(DIRECTION_FREE)
#ifdef FREE
  vec3 right = vec3(1.0, 0.0, 0.0), up = vec3(0.0, 0.0, 1.0);
#else
  vec3 up = unit(velocity), right = unit(cross(vec3(0.0, 1.0, 0.0), up));
#endif
  vec4 world = localToWorld * vec4(place + turned(corner.x * right + corner.y * up, rotation), 1.0);
#else
  vec4 world = localToWorld * vec4(place, 1.0);
  vec3 view = unit(world.xyz - cameraPosition.xyz);
#ifdef DIRECTION
  vec3 up = unit(mat3(localToWorld) * velocity), right = unit(cross(view, up));
#else
  vec3 right = cross(view, cameraUp.xyz), up = unit(cross(right, view));
#endif
  corner = turned(vec3(corner * globalScale.x, 0.0), rotation).xy;
  world.xyz += corner.x * right + corner.y * up;
#endif
  gl_Position = worldToScreen * world;

  at = vec2(dot(vec3(uv, 1.0), tcUMultiplier.xyz), dot(vec3(uv, 1.0), tcVMultiplier.xyz));
  tint = mix(vec4(unpack(color.x), color.z), vec4(unpack(color.y), color.w), way);
}
)";

}  // namespace

const ShaderText& ParticleShader::text() const {
  using namespace ParticleVertexComponent;
  // Made once, as callers get a reference. The inputs keep the order of PARTICLE_VERTEX_FORMAT and
  // the names that kVertex reads, so a new field needs a change in each of them and in
  // ParticleVertex.
  static const ShaderText text = {{{PARTICLE_INFO, "vec4 info", {}},
                                   {PARTICLE_START_POSITION, "vec3 startPosition", {}},
                                   {PARTICLE_VELOCITY, "vec3 velocity", {}},
                                   {PARTICLE_ACCELERATOR, "vec4 accelerator", {}},
                                   {PARTICLE_SIZE, "vec4 size", {}},
                                   {PARTICLE_COLOR, "vec4 color", {}},
                                   {PARTICLE_START_ROTATION, "vec4 startRotation", {}},
                                   {PARTICLE_END_ROTATION, "vec4 endRotation", {}}},
                                  {{Property::diffuseMap, ShaderProperty::Texture, &SAMPLING},
                                   {Property::emitterTime, ShaderProperty::Float},
                                   {Property::globalScale, ShaderProperty::Float},
                                   {Property::tcUMultiplier, ShaderProperty::Vector4},
                                   {Property::tcVMultiplier, ShaderProperty::Vector4}},
                                  {"PREMULTIPLIED", "FREE", "DIRECTION", "DIRECTION_FREE"},
                                  kVertex,
                                  FRAGMENT};
  return text;
}

uint32_t ParticleShader::switches(const PropertyBindings& mesh, const PropertyBindings&) const {
  uint32_t found = 0;
  // parse gives the same setting to readEffectFile, so it must be set before an effect is read.
  if (ParticleXmlParser::settings().premultipliedAlpha) found |= PREMULTIPLIED;
  // An orientation that matches none of the three sets no switch, and the quads then face the
  // camera and follow its up direction.
  const auto orientation = static_cast<uint32_t>(mesh.number(Property::orientation, 0));
  if (orientation == ParticleProperties::ORIENTATION_FREE) found |= FREE;
  if (orientation == ParticleProperties::ORIENTATION_DIRECTION) found |= DIRECTION;
  if (orientation == ParticleProperties::ORIENTATION_DIRECTION_FREE) found |= DIRECTION_FREE;
  return found;
}

}  // namespace karvo::particle
