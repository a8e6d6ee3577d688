/*
 * Measures what the visible particle effects of a group cost to draw. countParticles walks the
 * effects and their meshes and turns each living quad into four world corners, by one of two ways:
 * quads of baked emitters are computed from their start values and their time, while the others
 * already lie finished in the vertex stream. The corners then go through the camera into clip
 * space, where areaOnScreen cuts them to the view and measures the rest.
 */
#include "engine/particles/ParticleCensus.h"

#include <array>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec4.hpp>

#include "engine/graphics/Material.h"
#include "engine/graphics/VertexStream.h"
#include "engine/particles/ParticleMath.h"
#include "engine/particles/cpu/ParticleEmitterCpuInstance.h"
#include "engine/particles/cpu/ParticleGeometry.h"
#include "engine/particles/gpu/ParticleEmitterInstance.h"
#include "engine/particles/gpu/ParticleVertexComponent.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"

namespace karvo {

namespace {

// What is left of a flat shape, given in clip coordinates, within the screen: a share of it.
double areaOnScreen(std::vector<glm::vec4> shape) {
  // A point lies inside an edge where the dot product is above zero: w, then left, right, bottom
  // and top, then the near side at z = 0. Cutting must come before the division by w, since
  // corners behind the camera would flip to the other side of the picture.
  const glm::vec4 edges[] = {{0, 0, 0, 1}, {1, 0, 0, 1}, {-1, 0, 0, 1}, {0, 1, 0, 1}, {0, -1, 0, 1}, {0, 0, 1, 0}};
  for (const auto& edge : edges) {
    std::vector<glm::vec4> inside;
    for (size_t i = 0; i < shape.size(); ++i) {
      const auto &from = shape[i], &to = shape[(i + 1) % shape.size()];
      const float a = glm::dot(edge, from), b = glm::dot(edge, to);
      if (a > 0) inside.push_back(from);
      // The side crosses the edge, so a and b differ in sign and a - b is not zero. With a = 1 and
      // b = -3 the new corner lies a quarter of the way along.
      if ((a > 0) != (b > 0)) inside.push_back(from + (to - from) * (a / (a - b)));
    }
    shape = std::move(inside);
  }
  // Sums the cross products around the outline, which gives twice its area, with a sign for the
  // direction of the walk. The full screen sums to 8, and 8 / 2 / 4 is 1. A shape that was cut
  // away entirely gives 0.
  double twice = 0;
  for (size_t i = 0; i < shape.size(); ++i) {
    const auto a = shape[i] / shape[i].w, b = shape[(i + 1) % shape.size()] / shape[(i + 1) % shape.size()].w;
    twice += a.x * b.y - a.y * b.x;
  }
  return std::abs(twice) / 2 / 4;  // the screen is two wide and two high
}

using Corners = std::array<glm::vec3, 4>;  // around the quad, in the world

// As the shader places them.
Corners cornersOf(const particle::ParticleVertex& quad, float time, const Mesh& mesh, const Camera& camera) {
  const auto& place = mesh.getLocalToWorldTransform();
  const auto word = static_cast<uint32_t>(quad.properties);
  const float share = time / quad.lifeTime, k = 100.0f / 3;
  // The distance flown, in seconds at the starting speed, when speed shrinks by the damping every
  // 0.03 seconds. Damping 0.5 after 0.06 seconds gives (1 - 0.25) / 0.5 / k = 0.045. At a damping
  // of 1 this would be 0 / 0, so plain time is taken near it.
  const float coasted =
      std::abs(1 - quad.damping) < 0.0001f ? time : (1 - std::pow(quad.damping, k * time)) / (1 - quad.damping) / k;
  const glm::vec3 velocity{quad.velocity[0], quad.velocity[1], quad.velocity[2]};
  const glm::vec3 at = glm::vec3(quad.startPosition[0], quad.startPosition[1], quad.startPosition[2]) +
                       velocity * coasted +
                       glm::vec3(quad.accelerator[0], quad.accelerator[1], quad.accelerator[2]) * (time * time / 2);
  const glm::vec2 size =
      glm::mix(glm::vec2(quad.startSize[0], quad.startSize[1]), glm::vec2(quad.endSize[0], quad.endSize[1]), share) /
      2.0f;
  // The vertex keeps x, y, z, w, but the constructor of glm wants w first.
  const glm::quat turn(quad.startRotation[3], quad.startRotation[0], quad.startRotation[1], quad.startRotation[2]);
  const auto center = glm::vec3(place * glm::vec4(at, 1));
  const float scale = static_cast<float>(mesh.material()->getProperty(Property::globalScale)->number());

  glm::vec3 right, up;
  // The first two orientations pass through the mesh's matrix and get its scale from there. The
  // last one builds its axes in the world, so it must multiply by globalScale itself.
  if (word & ParticleProperties::ORIENTATION_FREE) {
    right = glm::mat3(place) * (turn * glm::vec3(size.x, 0, 0));
    up = glm::mat3(place) * (turn * glm::vec3(0, 0, size.y));
  } else if (word & ParticleProperties::ORIENTATION_DIRECTION_FREE) {
    const auto along = normalized(velocity);
    right = glm::mat3(place) * normalized(glm::cross({0, 1, 0}, along)) * size.x;
    up = glm::mat3(place) * along * size.y;
  } else {
    const auto view = normalized(center - camera.position());
    const bool isDirected = word & ParticleProperties::ORIENTATION_DIRECTION;
    up = isDirected ? normalized(glm::mat3(place) * velocity) : camera.up();
    right = normalized(glm::cross(view, up)) * size.x * scale;
    up *= size.y * scale;
  }
  // Where pivots move it changes little.
  return {center - right + up, center + right + up, center + right - up, center - right - up};
}

Corners cornersOf(const float* quad, const glm::mat4& place) {
  Corners corners;
  for (size_t i = 0; i < 4; ++i) {
    // Nine floats make a vertex, with the position in front. The last two vertices are swapped so
    // that the corners run around the quad: corner 2 reads vertex 3, at float 27. In stored order
    // the outline would cross itself and its area would partly cancel.
    const float* at = quad + 9 * std::array<size_t, 4>{0, 1, 3, 2}[i];
    corners[i] = glm::vec3(place * glm::vec4(at[0], at[1], at[2], 1));
  }
  return corners;
}

const std::vector<float>& verticesOf(const Mesh& mesh) {
  return static_cast<VertexStream&>(*mesh.geometry()->getVertexStream()).data();
}

}  // namespace

ParticleCensus countParticles(const Group& group, const Camera& camera) {
  ParticleCensus census;
  const auto countEmitter = [&](const std::vector<Corners>& quads) {
    // Adds one for an emitter with at least one quad. Quads outside the view still count as
    // particles, though they add no area, and overlapping ones add theirs in full, so screens can
    // exceed 1.
    census.emitters += !quads.empty();
    census.particles += quads.size();
    for (const auto& quad : quads) {
      std::vector<glm::vec4> shape;
      for (const auto& corner : quad) shape.push_back(camera.worldToScreen() * glm::vec4(corner, 1));
      census.screens += areaOnScreen(std::move(shape));
    }
  };
  for (const auto& effect : group.getDescendantsByType<ParticleEffect>()) {
    // Null for an effect of the other system, which decides below how the vertices are read.
    const auto* baked = dynamic_cast<const particle::ParticleEmitterInstance*>(effect.get());
    for (const auto& node : effect->children()) {
      const auto& mesh = static_cast<const Mesh&>(*node);
      // An emitter that found no texture has a material without an effect, and is passed over
      // here.
      if (!mesh.computedVisibility() || !mesh.material()->effect()) continue;
      std::vector<Corners> quads;
      const auto& vertices = verticesOf(mesh);
      if (baked) {
        constexpr size_t kFloats = sizeof(particle::ParticleVertex) / sizeof(float);
        for (size_t i = 0; i < vertices.size(); i += 4 * kFloats) {
          // The first of the four vertices stands for the whole quad. One for which timeOf has no
          // answer is left out.
          const auto& quad = *reinterpret_cast<const particle::ParticleVertex*>(&vertices[i]);
          if (auto time = baked->timeOf(quad)) quads.push_back(cornersOf(quad, *time, mesh, camera));
        }
      } else {
        // The number of quads comes from the geometry and not from the length of the vertex array.
        const auto count = static_cast<const cpuparticle::ParticleGeometry&>(*mesh.geometry()).currentNumber();
        for (size_t i = 0; i < count; ++i) {
          quads.push_back(
              cornersOf(&vertices[i * cpuparticle::ParticleGeometry::QUAD_FLOATS], mesh.getLocalToWorldTransform()));
        }
      }
      countEmitter(quads);
    }
  }
  return census;
}

}  // namespace karvo
