#pragma once

#include <cstdint>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/particles/ParticleCurve.h"
#include "engine/particles/ParticleProperties.h"

namespace karvo {

class TextureResource;

// An effect file names emitters, which both particle systems play. Each has its own way to store some of the
// numbers: shares that were percents in the file lie between 0 and 1 for the GPU system, and are negative
// where they add. Curves count whole frames of the emitter's time or of a particle's age.

struct ParticleAffector {
  uint32_t type = 0;  // see ParticleAffectorType
  ParticleCurve strength;
  ParticleCurve directionX, directionY, directionZ;
  int affectType = 0;  // of a vortex: 0 turns, anything else pushes sideways
  int interval = 0;    // frames between two random kicks
  float strengthX = 0, strengthY = 0, strengthZ = 0;

  glm::vec3 direction(int frame) const { return {directionX.at(frame), directionY.at(frame), directionZ.at(frame)}; }
};

// What all particles of an emitter have in common.
struct ParticleTemplate {
  std::string texturePath;  // a frame of an atlas
  std::shared_ptr<TextureResource> textureResource;
  // Where the frame lies in its atlas: u = U.x * cx + U.z for a corner (cx, cy) of 0 to 1, v = V.y * cy + V.z.
  glm::vec4 uMultiplyer{1, 0, 0, 0}, vMultiplyer{0, 1, 0, 0};
  uint32_t orientation = ParticleProperties::ORIENTATION_BILLBOARD;
  uint32_t pivot = 0;
  int pivotX = 0, pivotY = 0;  // as the file has them
  int liftTime = 0;            // frames
  float liftTimeRandom = 0;
  ParticleCurve red, green, blue, alpha;  // 0 to 255
  ParticleCurve baseSizeX, baseSizeY;     // by the emitter's time
  float baseSizeRandom = 0;
  ParticleCurve sizeX, sizeY;
  float sizeRandom = 0;
  bool keepSizeRatio = true;
  float baseRotationX = 0, baseRotationY = 0, baseRotationZ = 0;
  float baseRotationRandomX = 0, baseRotationRandomY = 0, baseRotationRandomZ = 0;
  ParticleCurve rotationX, rotationY, rotationZ;
  float rotationRandomX = 0, rotationRandomY = 0, rotationRandomZ = 0;
  std::vector<ParticleAffector> affectors;

  glm::vec3 baseRotation() const { return {baseRotationX, baseRotationY, baseRotationZ}; }
  glm::vec3 baseRotationRandom() const { return {baseRotationRandomX, baseRotationRandomY, baseRotationRandomZ}; }
  glm::vec3 rotationRandom() const { return {rotationRandomX, rotationRandomY, rotationRandomZ}; }
  glm::vec3 rotation(int frame) const { return {rotationX.at(frame), rotationY.at(frame), rotationZ.at(frame)}; }
};

struct EmitterRecord {
  std::string name;
  float globalScale = 0;
  uint32_t emissionType = ParticleEmitterType::POINT;
  ParticleCurve maxSizeX, maxSizeY, maxSizeZ;  // half the extents; of a disc, y of 2 or more counts directions
  ParticleCurve minSize;                       // how far inside of that particles may begin
  ParticleCurve rotationX, rotationY, rotationZ;
  ParticleCurve translationX, translationY, translationZ;
  bool loop = false;
  int emitLiftTime = 0;      // frames of emission
  int emitDelayTime = 0;     // frames before it
  ParticleCurve emission;    // particles a burst
  int emissionInterval = 0;  // frames from burst to burst
  ParticleCurve velocity;
  float velocityRandom = 0;
  ParticleCurve specifiedVelocity, specifiedAngle;  // degrees
  ParticleCurve specifiedDirectionX, specifiedDirectionY, specifiedDirectionZ;
  float specifiedVelocityRandom = 0;
  uint32_t blending = 0;
  ParticleTemplate particles;

  // Its file moves or turns it.
  bool hasTransform() const;
  uint32_t particleProperties() const {
    return particles.orientation | particles.pivot | (loop ? ParticleProperties::LOOP : 0);
  }
  glm::vec3 specifiedDirection(int frame) const {
    return {specifiedDirectionX.at(frame), specifiedDirectionY.at(frame), specifiedDirectionZ.at(frame)};
  }
};

struct EffectFile {
  static constexpr size_t MAX_EMITTERS = 32;
  static constexpr size_t MAX_AFFECTORS = 8;  // of an emitter

  double delayTimeMin = 0, delayTimeMax = 0;  // seconds before the effect begins
  std::vector<std::shared_ptr<EmitterRecord>> emitters;
};

enum class ParticleSystem { Gpu, Cpu };

// Throws std::runtime_error for what is no XML, or asks for more than any effect needs.
EffectFile readEffectFile(std::span<const uint8_t> bytes, ParticleSystem system, bool premultipliedAlpha);

}  // namespace karvo
