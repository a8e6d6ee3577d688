/*
 * Derives its random values from uniform(), which draws from the Random of the current
 * application, so one must be running.
 */
#include "engine/particles/ParticleRandomGenerater.h"

#include "base/Application.h"
#include "engine/particles/ParticleMath.h"
#include "system/Random.h"

namespace karvo::ParticleRandomGenerater {

double uniform() { return Application::current()->ensure<Random>().uniform(); }

// A p of 0.2 gives more than 0.8 and up to 1. Zero returns early without a draw, so it leaves the
// random sequence where it was.
double randomPercentLimit(double p) { return p == 0 ? 1 : 1 - p * uniform(); }

glm::vec3 randomPercentVector(const glm::vec3& p) {
  glm::vec3 result;
  for (int axis = 0; axis < 3; ++axis) result[axis] = static_cast<float>(randomPercentLimit(p[axis]));
  return result;
}

double randomPercent(double value, double p) { return value * randomPercentLimit(p); }

double randomOne() { return 2 * uniform() - 1; }

glm::vec3 unitVector() {
  glm::vec3 result;
  for (int axis = 0; axis < 3; ++axis) result[axis] = static_cast<float>(randomOne());
  return normalized(result);
}

}  // namespace karvo::ParticleRandomGenerater
