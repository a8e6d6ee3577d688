#pragma once

#include "engine/model/ModelWriter.h"

namespace karvo {

// The same mesh with about so many triangles, for looking at it from afar. It wears the same textures.
void coarsen(ModelData::Mesh& mesh, size_t triangles);

}  // namespace karvo
