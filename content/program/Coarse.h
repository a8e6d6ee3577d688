#pragma once

#include "engine/model/ModelWriter.h"

namespace karvo {

// The same tank with about 40% of the triangles, for looking at it from afar. It wears the same textures.
void coarsen(ModelData::Mesh& mesh);

}  // namespace karvo
