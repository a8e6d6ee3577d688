#pragma once

#include <span>

#include "system/Image.h"

namespace karvo {

bool hasAlpha(const Image& image);

// Files in the game's texture format. The first takes straight alpha; the second a PNG or JPEG file, which stays as it
// is: the alpha of a tank says where its paint lies, and colours count where there is none.
Bytes packTexture(const Image& image, bool mipMaps = true);
Bytes packTexture(std::span<const uint8_t> file);

}  // namespace karvo
