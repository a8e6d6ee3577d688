/*
 * Holds the pixels of a texture on the CPU until something draws it, then sends them to the GPU.
 * The setContent methods only store a picture, its size and update_; the upload happens in
 * getTexture, so a context is needed only there. A texture without size, or one that the GPU
 * refused, draws as one grey pixel shared through Application. After a lost context, a texture
 * with a texURL_ waits at size zero until content is set again.
 */
#include "engine/graphics/TextureResource.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "base/Reports.h"
#include "engine/model/TextureFile.h"
#include "engine/resource/ResourceLibrary.h"
#include "media/display/DisplayNode.h"
#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {

// What textures without content draw as.
struct GreyTexture {
  std::shared_ptr<GpuTexture> texture;

  // Made on first use and again after a loss. The result is null only when the context cannot
  // create even this one pixel.
  static const GpuTexture* get(Context3DResource& context) {
    auto& grey = Application::current()->ensure<GreyTexture>().texture;
    if (!grey || grey->isLost()) {
      grey = context.createTexture(1, 1);
      const uint8_t pixel[] = {76, 76, 76, 255};
      if (grey) grey->upload(pixel);
    }
    return grey.get();
  }
};

// Averages the pixels that each new one covers.
Image shrink(const Image& from, int width, int height) {
  Image to(width, height);
  for (int y = 0; y < height; ++y) {
    // Each new row covers the old rows from top up to, but without, bottom. Shrinking 5 rows to 2
    // takes 0 to 1 and 2 to 4, so none is left out or counted twice. The max keeps at least one
    // row, as count divides below.
    int top = y * from.height / height, bottom = std::max(top + 1, (y + 1) * from.height / height);
    for (int x = 0; x < width; ++x) {
      int left = x * from.width / width, right = std::max(left + 1, (x + 1) * from.width / width);
      uint32_t sum[4] = {};
      for (int sy = top; sy < bottom; ++sy) {
        for (int sx = left; sx < right; ++sx) {
          for (int c = 0; c < 4; ++c) sum[c] += from.at(sx, sy)[c];
        }
      }
      auto count = static_cast<uint32_t>((bottom - top) * (right - left));
      // Adding half of count rounds to the nearest value: a sum of 7 over 4 pixels gives (7 + 2) /
      // 4 = 2, not 1.
      for (int c = 0; c < 4; ++c) to.at(x, y)[c] = static_cast<uint8_t>((sum[c] + count / 2) / count);
    }
  }
  return to;
}

}  // namespace

TextureResource::TextureResource(uint32_t width, uint32_t height) : handle_(0xFFFFFFFF) {
  if (width != 0 && height != 0) setSize(width, height);
  if (auto* library = ResourceLibrary::instance()) handle_ = library->RegisterTexture(this);
}

TextureResource::~TextureResource() { dispose(); }

void TextureResource::dispose() {
  if (auto* library = Application::find<ResourceLibrary>()) library->UnRegisterTexture(handle_, this);
  handle_ = 0xFFFFFFFF;
  width_ = height_ = 0;
  texture_ = nullptr;
  bitmap_ = {};
}

void TextureResource::setSize(uint32_t width, uint32_t height) {
  if (!std::has_single_bit(width) || !std::has_single_bit(height)) {
    throw std::invalid_argument("The size must be a power of 2.");
  }
  width_ = width;
  height_ = height;
  update_ = true;
}

void TextureResource::setContentFromBitmapData(Image bitmap, bool mipmap, bool downSample) {
  if (bitmap.width <= 0 || bitmap.height <= 0) throw std::invalid_argument("The picture has no pixels.");
  auto w = static_cast<uint32_t>(bitmap.width), h = static_cast<uint32_t>(bitmap.height);
  uint32_t width = downSample ? std::bit_floor(w) : std::bit_ceil(w);
  uint32_t height = downSample ? std::bit_floor(h) : std::bit_ceil(h);
  uint32_t cap = engineSettings().textureMaxSize;
  auto limit = [&](uint32_t& side, uint32_t& other) {
    if (side <= cap) return;
    // The other side shrinks by the same ratio: with a cap of 2048, a 3000 x 1000 picture is first
    // rounded to 4096 x 1024, then limited to 2048 x 512. The cap must itself be a power of two
    // for the side to stay one.
    other = std::max(1u, std::bit_ceil(static_cast<uint32_t>(uint64_t{other} * cap / side)));
    side = cap;
  };
  limit(width, height);
  limit(height, width);
  // The GPU takes pictures of any size, and coordinates run from 0 to 1: only what is too large shrinks.
  if (w > width || h > height) {
    bitmap = shrink(bitmap, static_cast<int>(std::min(w, width)), static_cast<int>(std::min(h, height)));
  }
  bitmap_ = std::move(bitmap);
  width_ = width;
  height_ = height;
  mipmap_ = mipmap;
  update_ = true;
}

void TextureResource::setContentFromDisplayObject(DisplayNode& node, const Matrix2D& matrix, bool mipmap,
                                                  bool downSample) {
  // Rounded up so that a partly covered edge pixel is kept; at least 1, since a picture without
  // pixels would be refused.
  auto side = [](double length) { return std::max(1, static_cast<int>(std::ceil(length))); };
  setContentFromBitmapData(drawToImage(node, side(node.width()), side(node.height()), matrix), mipmap, downSample);
}

void TextureResource::setContentFromATF(std::span<const uint8_t> bytes) {
  setContentFromFile(readTextureFile(bytes, engineSettings().textureMaxSize));
}

void TextureResource::setContentFromFile(TextureFile file) {
  bitmap_ = std::move(file.picture);
  width_ = file.width;
  height_ = file.height;
  mipmap_ = file.isMipMapped;
  if (file.code == TextureFile::OPAQUE) samplerFormat_ = 1;
  if (file.code == TextureFile::ALPHA) samplerFormat_ = 2;
  update_ = true;
}

const GpuTexture* TextureResource::getTexture(Context3DResource& context) {
  if (width_ == 0 || height_ == 0) return GreyTexture::get(context);
  if (texture_ && texture_->isLost()) {
    texture_ = nullptr;
    update_ = true;
  }
  if (update_) upload(context);
  return texture_ ? texture_.get() : GreyTexture::get(context);
}

void TextureResource::disposeDefaultTexture() {
  if (auto* grey = Application::find<GreyTexture>()) grey->texture = nullptr;
}

void TextureResource::upload(Context3DResource& context) {
  bool hasPicture = bitmap_.width > 0;
  int width = hasPicture ? bitmap_.width : static_cast<int>(width_);
  int height = hasPicture ? bitmap_.height : static_cast<int>(height_);
  // The GPU texture is reused where size and mipmaps agree. A 1 x 1 texture has no smaller levels,
  // so mipmap_ does not count for it; otherwise it would be made anew at each upload.
  bool isFitting = texture_ && texture_->width == width && texture_->height == height &&
                   (texture_->levels > 1) == (mipmap_ && std::max(width, height) > 1);
  if (!isFitting) texture_ = context.createTexture(width, height, PixelFormat::Rgba, mipmap_);
  // Cleared before the check, so a refused size is not tried again at each draw.
  update_ = false;
  if (!texture_) {
    PushServerLog::log("[getTexture] error:The GPU refuses a texture of this size.");
    bitmap_ = {};
    return;
  }
  if (!hasPicture) return;
  texture_->upload(bitmap_.pixels);
  if (texture_->levels > 1) texture_->makeMipMaps();
  // What can be read again from its file is not kept twice.
  if (!texURL_.empty() || engineSettings().isIOSDevice) bitmap_ = {};
}

void TextureResource::onLostContext() {
  texture_ = nullptr;
  // The same condition as in upload, which has then dropped the pixels. Size zero makes getTexture
  // return grey until content is set again.
  if (!texURL_.empty() || engineSettings().isIOSDevice) {
    width_ = height_ = 0;
    bitmap_ = {};
  }
  update_ = true;
}

}  // namespace karvo
