/*
 * Simulates one particle on the processor. init draws its random values and looks up what depends
 * on the emitter's time; update then ages and moves it, and looks up by its own age. axes turns
 * the current state into two vectors, across and down, that span the quad for the given view.
 */
#include "engine/particles/cpu/Particle.h"

#include "engine/particles/ParticleMath.h"
#include "engine/particles/ParticleRandomGenerater.h"
#include "engine/scene/Transform3D.h"

namespace karvo::cpuparticle {

namespace {
constexpr glm::vec3 kUp{0, 1, 0};

// A share of 0 to 100 percent away from the value.
float less(float value, float percent) {
  // Percents here run to 100, not to 1: a value of 2 with 50 percent ends above 1 and at most at
  // 2.
  return value * (1 - static_cast<float>(ParticleRandomGenerater::uniform()) * percent / 100);
}
}  // namespace

void Particle::init(const ParticleTemplate& look, double emitterTime, uint32_t newId) {
  const int frame = ParticleCurve::frameOf(emitterTime);
  isDead = false;
  isFirstRun = true;
  id = newId;
  liveTime = 0;
  position = speed = glm::vec3(0);
  color = glm::trunc(glm::vec3(look.red.at(frame), look.green.at(frame), look.blue.at(frame))) / 255.0f;
  lifeTime = less(static_cast<float>(look.liftTime * ParticleTime::FRAME2SEC), look.liftTimeRandom);
  baseAngle = look.baseRotation();
  rotateRandom = glm::vec3(1);
  const auto baseRandom = look.baseRotationRandom(), random = look.rotationRandom();
  // Each axis has its own draw. Where there is no randomness, rotateRandom stays 1 and the
  // rotation curve counts in full.
  for (int axis = 0; axis < 3; ++axis) {
    if (baseAngle[axis] != 0) baseAngle[axis] = less(baseAngle[axis], baseRandom[axis]);
    if (random[axis] != 0) rotateRandom[axis] = less(1, random[axis]);
  }
  // One draw scales both sides, so the base size keeps its proportions.
  baseSize = glm::vec2(look.baseSizeX.at(frame), look.baseSizeY.at(frame)) * less(1, look.baseSizeRandom);
}

bool Particle::update(const ParticleTemplate& look, float seconds) {
  liveTime += seconds;
  // Summed frame times may end just short of the lifetime. The small allowance lets the particle
  // die then, instead of a whole frame later.
  isDead = liveTime >= lifeTime - static_cast<float>(ParticleTime::FRAME_DEVIATION);
  if (isDead) return false;
  position += speed * seconds;
  const int frame = ParticleCurve::frameOf(liveTime);
  alpha = look.alpha.at(frame) / 255;
  if (!look.red.isConstant()) {
    color = glm::vec3(look.red.at(frame), look.green.at(frame), look.blue.at(frame)) / 255.0f;
  }
  return true;
}

Particle::Axes Particle::axes(const ParticleTemplate& look, const ParticleView& view) const {
  const int frame = ParticleCurve::frameOf(liveTime);
  // Halved because the vectors reach from the middle to the edge: a base of 2 times a size of 3
  // gives 3 to each side.
  const float width = baseSize.x * look.sizeX.at(frame) / 2, height = baseSize.y * look.sizeY.at(frame) / 2;
  const float angle = FILE_RADIAN * (baseAngle.z + look.rotationZ.at(frame) * rotateRandom.z);
  switch (look.orientation) {
    case ParticleProperties::ORIENTATION_FREE: {
      const auto turning = composeMatrix({}, baseAngle + look.rotation(frame) * rotateRandom, glm::vec3(1));
      // Columns 0 and 2 are the turned x and z axes, in which this quad lies.
      return {glm::vec3(turning[0]) * width, glm::vec3(turning[2]) * height};
    }
    case ParticleProperties::ORIENTATION_DIRECTION: {
      const auto along = normalized(speed);
      const auto across = normalized(glm::cross(along, view.CameraView)) * width;
      if (angle == 0) return {across, along * -height};
      return {turned(across, view.CameraView, angle), turned(along * -height, view.CameraView, angle)};
    }
    case ParticleProperties::ORIENTATION_DIRECTION_FREE: {
      const auto along = normalized(speed);
      // The angle rolls the quad about its flight by turning the reference for up, so its long
      // side stays on the path.
      auto across = glm::cross(along, angle == 0 ? kUp : turned(kUp, along, angle));
      if (glm::length(across) < 1e-6f) across = along;
      return {normalized(across) * width, along * -height};
    }
    default: {
      const auto across = view.CameraRight * width, down = view.CameraUp * -height;
      if (angle == 0) return {across, down};
      return {turned(across, view.CameraView, -angle), turned(down, view.CameraView, -angle)};
    }
  }
}

}  // namespace karvo::cpuparticle
