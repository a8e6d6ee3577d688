/*
 * Packs pictures as texture files and finds out from the pixels whether they need alpha.
 */
#include "content/program/Textures.h"

#include <stdexcept>

#include "engine/model/TextureFile.h"

namespace karvo {

bool hasAlpha(const Image& image) {
  // Four bytes a pixel with alpha last, hence the start at 3.
  for (size_t i = 3; i < image.pixels.size(); i += 4) {
    if (image.pixels[i] < 250) return true;  // drawing with filters leaves 254 here and there
  }
  return false;
}

Bytes packTexture(const Image& image, bool mipMaps) { return writeTextureFile(image, hasAlpha(image), mipMaps); }

Bytes packTexture(std::span<const uint8_t> file) {
  // Decoded only for its size and alpha; the file's own bytes are written.
  const auto image = decodeImage(file, Alpha::Straight);
  if (!image) throw std::runtime_error("a texture is no picture");
  return writeTextureFile(file, static_cast<uint32_t>(image->width), static_cast<uint32_t>(image->height),
                          hasAlpha(*image));
}

}  // namespace karvo
