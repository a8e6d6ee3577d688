#pragma once

#include <glm/vec3.hpp>

namespace karvo::ParticleRandomGenerater {

double uniform();  // in [0, 1)
// 1, less up to the share p. A negative p adds.
double randomPercentLimit(double p);
glm::vec3 randomPercentVector(const glm::vec3& p);
double randomPercent(double value, double p);
double randomOne();  // in [-1, 1)
// Any direction, though more often towards the corners of a cube.
glm::vec3 unitVector();

}  // namespace karvo::ParticleRandomGenerater
