#include "engine/particles/cpu/ParticleGeometry.h"

#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"

namespace karvo::cpuparticle {

namespace {
// Where particles may fly; nobody measures them.
constexpr BoundingBox kAnywhere{glm::dvec3(-1000), glm::dvec3(1000)};

std::vector<uint16_t> indicesOf(uint32_t quads) {
  std::vector<uint16_t> indices;
  indices.reserve(size_t{quads} * 6);
  for (uint32_t first = 0; first < 4 * quads; first += 4) {
    for (uint32_t corner : {0, 2, 1, 1, 2, 3}) indices.push_back(static_cast<uint16_t>(first + corner));
  }
  return indices;
}
}  // namespace

const VertexFormat& ParticleGeometry::PARTICLE_FORMAT() {
  static const VertexFormat format{VertexComponent::XYZ, VertexComponent::RGBA, VertexComponent::UV};
  return format;
}

ParticleGeometry::ParticleGeometry()
    : Geometry({std::make_shared<VertexStream>(StreamUsage::DYNAMIC, PARTICLE_FORMAT(),
                                               std::vector<float>(PARTICLE_PRELOAD_VERTEX_NUMBER * QUAD_FLOATS))},
               std::make_shared<IndexStream>(StreamUsage::DYNAMIC, indicesOf(PARTICLE_PRELOAD_VERTEX_NUMBER)), 0, 0,
               kAnywhere) {}

uint32_t ParticleGeometry::currentMaxVertexNumber() const {
  const auto room = std::min<size_t>(indexStream()->length() / 6, getVertexStream()->numVertices() / 4);
  return static_cast<uint32_t>(room);
}

float* ParticleGeometry::lockVertexs(uint32_t quads) {
  const uint32_t room = currentMaxVertexNumber();
  auto& vertices = static_cast<VertexStream&>(*getVertexStream()).lock();
  if (quads > room) {
    const uint32_t more = std::max(quads, 2 * room);
    indexStream()->lock() = indicesOf(more);
    indexStream()->unlock();
    vertices.resize(more * QUAD_FLOATS);
  }
  return vertices.data();
}

// The whole stream goes to the GPU, however little of it was written: a buffer that is replaced as a whole
// need not wait until the frame before is drawn.
void ParticleGeometry::uploadVertexs(uint32_t quads) {
  static_cast<VertexStream&>(*getVertexStream()).unlock(true, false);
  currentNumber_ = quads;
  setNumTriangles(static_cast<int32_t>(2 * quads));
}

}  // namespace karvo::cpuparticle
