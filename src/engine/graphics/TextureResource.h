#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "system/Image.h"

namespace karvo {

class Context3DResource;
class DisplayNode;
class GpuTexture;
struct Matrix2D;
struct TextureFile;

// One texture and what is needed to make it again. It goes to the GPU when it is first drawn, and draws
// grey until it has content. Sizes are powers of two, as texture coordinates and layouts count on them.
class TextureResource : public std::enable_shared_from_this<TextureResource> {
 public:
  explicit TextureResource(uint32_t width = 0, uint32_t height = 0);
  ~TextureResource();
  TextureResource(const TextureResource&) = delete;
  TextureResource& operator=(const TextureResource&) = delete;

  // The file that it is read from, and read from again after the GPU lost it; "" for none.
  const std::string& texURL() const { return texURL_; }
  void setTexURL(std::string url) { texURL_ = std::move(url); }

  uint32_t width() const { return width_; }
  uint32_t height() const { return height_; }
  // 0 plain, 1 compressed, 2 compressed with alpha.
  uint32_t samplerFormat() const { return samplerFormat_; }

  // For drawing into it. Throws std::invalid_argument unless both are powers of two.
  void setSize(uint32_t width, uint32_t height);
  // Sides are rounded up to powers of two, or down with downSample, within EngineSettings' limit.
  void setContentFromBitmapData(Image bitmap, bool mipmap, bool downSample = false);
  void setContentFromDisplayObject(DisplayNode& node, const Matrix2D& matrix, bool mipmap, bool downSample = false);
  // A texture file (see TextureFile.h). Throws std::runtime_error for a broken one.
  void setContentFromATF(std::span<const uint8_t> bytes);
  void setContentFromFile(TextureFile file);

  // Never null while the context lives: grey until there is content.
  const GpuTexture* getTexture(Context3DResource& context);
  // Frees the grey one, which all share. The next that needs it makes it again.
  static void disposeDefaultTexture();

  void onLostContext();
  void dispose();

 private:
  void upload(Context3DResource& context);

  std::string texURL_;
  uint32_t width_ = 0, height_ = 0;
  uint32_t samplerFormat_ = 0;
  bool mipmap_ = false;
  bool update_ = false;
  Image bitmap_;
  std::shared_ptr<GpuTexture> texture_;
  uint32_t handle_;
};

}  // namespace karvo
