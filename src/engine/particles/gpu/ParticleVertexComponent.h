#pragma once

#include "engine/graphics/VertexFormat.h"

namespace karvo::particle {

// A baked quad: one particle while its values change evenly. Its four vertices differ in their corner only.
struct ParticleVertex {
  float startTime, lifeTime;  // when it shows, and how long: seconds of the emitter's time
  float spawnTime;            // the whole particle's life; a loop begins anew after it
  float properties;           // see ParticleProperties; with the corner
  float startPosition[3];
  float velocity[3];  // units a second
  float accelerator[3], damping;
  float startSize[2], endSize[2];
  float startColorRGB, endColorRGB;  // 0xRRGGBB
  float startColorAlpha, endColorAlpha;
  float startRotation[4], endRotation[4];  // quaternions
};

namespace ParticleVertexComponent {
inline constexpr VertexComponent PARTICLE_INFO{
    "particleStartTime, particleLifeTime, particleSpawnTime, particleProperties", 3};
inline constexpr VertexComponent PARTICLE_START_POSITION{
    "particleStartPositionX, particleStartPositionY, particleStartPositionZ", 2};
inline constexpr VertexComponent PARTICLE_VELOCITY{"particleVelocityX, particleVelocityY, particleVelocityZ", 2};
inline constexpr VertexComponent PARTICLE_ACCELERATOR{
    "particleAcceleratorX, particleAcceleratorY, particleAcceleratorZ, particleDamping", 3};
inline constexpr VertexComponent PARTICLE_SIZE{
    "particleStartSizeX, particleStartSizeY, particleEndSizeX, particleEndSizeY", 3};
inline constexpr VertexComponent PARTICLE_COLOR{
    "particleStartColorRGB, particleEndColorRGB, particleStartColorAlpha, particleEndColorAlpha", 3};
inline constexpr VertexComponent PARTICLE_START_ROTATION{
    "particleStartRotationX, particleStartRotationY, particleStartRotationZ, particleStartRotationW", 3};
inline constexpr VertexComponent PARTICLE_END_ROTATION{
    "particleEndRotationX, particleEndRotationY, particleEndRotationZ, particleEndRotationW", 3};

inline const VertexFormat& PARTICLE_VERTEX_FORMAT() {
  static const VertexFormat format{PARTICLE_INFO,           PARTICLE_START_POSITION, PARTICLE_VELOCITY,
                                   PARTICLE_ACCELERATOR,    PARTICLE_SIZE,           PARTICLE_COLOR,
                                   PARTICLE_START_ROTATION, PARTICLE_END_ROTATION};
  return format;
}
}  // namespace ParticleVertexComponent

}  // namespace karvo::particle
