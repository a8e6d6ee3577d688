#pragma once

#include <span>

#include "media/gpu/GpuTypes.h"
#include "system/ByteArray.h"

namespace karvo {

// Pixels of a Dxt1 or Dxt5 picture, for drivers that cannot take it as it is. The size counts whole blocks of
// 4 × 4 pixels; the caller has checked it.
Bytes decodeDxt(PixelFormat format, int width, int height, std::span<const uint8_t> blocks);

}  // namespace karvo
