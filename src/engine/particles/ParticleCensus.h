#pragma once

#include <cstddef>

namespace karvo {

class Camera;
class Group;

// What effects cost at one moment.
struct ParticleCensus {
  size_t emitters = 0;   // that show something: as many draw calls
  size_t particles = 0;  // that show
  double screens = 0;    // the area of all quads, where one screen is 1
};

// Of all effects in the group, as the camera sees them.
ParticleCensus countParticles(const Group& group, const Camera& camera);

}  // namespace karvo
