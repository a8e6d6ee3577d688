#pragma once

#include <string>
#include <vector>

#include "base/Value.h"
#include "system/Image.h"

namespace karvo {

struct AtlasFrame {
  std::string name;
  Image image;
};

struct AtlasForm {
  double scale = 1;    // pixels a design unit
  int gap = 2;         // units between frames, filled with the frames' own edges
  int largest = 2048;  // pixels of a side
};

// One picture that holds many, and the description of where they lie, in design units.
struct Atlas {
  Value description;
  Image image;
};

Atlas packAtlas(const std::vector<AtlasFrame>& frames, const AtlasForm& form);

}  // namespace karvo
