#pragma once

#include "engine/graphics/VertexFormat.h"
#include "engine/scene/Geometry.h"

namespace karvo::cpuparticle {

// Quads that are written anew in every frame. Their buffers only grow, and only the written ones are drawn.
class ParticleGeometry : public Geometry {
 public:
  static constexpr uint32_t PARTICLE_PRELOAD_VERTEX_NUMBER = 20;  // quads that it has room for at first
  static constexpr size_t QUAD_FLOATS = 36;
  static const VertexFormat& PARTICLE_FORMAT();  // position, colour, texture

  ParticleGeometry();

  // Room for so many quads, to be filled before uploadVertexs(). A quad has its corners in the order top left,
  // top right, bottom left, bottom right.
  float* lockVertexs(uint32_t quads);
  void uploadVertexs(uint32_t quads);

  uint32_t currentNumber() const { return currentNumber_; }  // quads drawn
  uint32_t currentMaxVertexNumber() const;                   // quads that there is room for

 private:
  uint32_t currentNumber_ = 0;
};

}  // namespace karvo::cpuparticle
