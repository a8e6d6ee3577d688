#pragma once

#include <memory>

namespace karvo {

class Picture;

// Stands where a picture could not be found: a hatched square that nobody takes for a drawing.
const std::shared_ptr<Picture>& missingPicture();

}  // namespace karvo
