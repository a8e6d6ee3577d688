#pragma once

#include <vector>

#include "engine/model/ModelWriter.h"

namespace karvo {

// A tank's wheels and tracks, where half of its triangles are, as they look from afar: of a wheel the rim with a flat
// disc in it. Simplified like the rest, they would lose their shape first.
struct RunningGear {
  std::vector<unsigned int> corners;  // of its triangles
  std::vector<unsigned int> rest;     // corners of all triangles that belong to something else
};

// `places` tells which vertices are one point in space.
RunningGear findRunningGear(const ModelData::Mesh& mesh, const std::vector<unsigned int>& places);

}  // namespace karvo
