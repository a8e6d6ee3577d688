/*
 * Checks data against the size of a GPU object, counts it in the shared statistics and hands it to
 * the driver as bytes at an offset. The objects hold the driver weakly, so the end of the driver
 * turns uploads and frees into nothing. The size check comes before the driver is looked for, so
 * wrong data throws even when the context is lost.
 */
#include "media/gpu/GpuObjects.h"

#include <atomic>
#include <stdexcept>

namespace karvo {

namespace {
// Counts up from 1 across threads and kinds of object, whereas the driver's names belong to one
// driver and may come up again with the next.
uint64_t nextId() {
  static std::atomic<uint64_t> last{0};
  return ++last;
}

template <class T>
std::span<const uint8_t> asBytes(std::span<const T> values) {
  return {reinterpret_cast<const uint8_t*>(values.data()), values.size_bytes()};
}

void require(bool fits) {
  if (!fits) throw std::invalid_argument("The data does not fit into the GPU object.");
}

// Bytes of a level, whose compressed formats count in blocks of 4 × 4 pixels.
size_t levelBytes(PixelFormat format, int width, int height) {
  // Rounds up to whole blocks: 5 × 3 pixels take 2 × 1 blocks, which is 16 bytes as Dxt1 and 32 as
  // Dxt5.
  size_t blocks = static_cast<size_t>((width + 3) / 4) * ((height + 3) / 4);
  switch (format) {
    case PixelFormat::Rgba:
      return static_cast<size_t>(width) * height * 4;
    case PixelFormat::Red:
      return static_cast<size_t>(width) * height;
    case PixelFormat::Dxt1:
    case PixelFormat::Etc2:
      return blocks * 8;
    case PixelFormat::Dxt5:
    case PixelFormat::Etc2Alpha:
      return blocks * 16;
  }
  return 0;
}
}  // namespace

GpuObject::GpuObject(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuObjectKind kind,
                     GpuDriver::Name name)
    : driver_(driver), stats_(std::move(stats)), kind_(kind), name_(name), id_(nextId()) {}

GpuObject::~GpuObject() {
  // With its driver gone there is nothing to free, and the same name may by now mean something
  // else on a newer driver.
  if (auto driver = driver_.lock()) driver->destroy(kind_, name_);
}

void GpuObject::countUpload(size_t bytes) const {
  ++stats_->uploads;
  stats_->uploadedBytes += static_cast<int64_t>(bytes);
}

void GpuTexture::upload(std::span<const uint8_t> pixels, int level, int face) {
  // A side stops at 1 pixel while the other goes on halving: level 5 of 64 × 16 is 2 × 1, so 8
  // bytes as Rgba.
  int w = std::max(1, width >> level), h = std::max(1, height >> level);
  require(level >= 0 && level < levels && face >= 0 && face < (isCube ? 6 : 1) &&
          pixels.size() == levelBytes(format, w, h));
  if (auto to = driver()) {
    countUpload(pixels.size());
    to->uploadTexture(name(), format, face, level, 0, 0, w, h, pixels);
  }
}

void GpuTexture::uploadPart(int x, int y, int partWidth, int partHeight, std::span<const uint8_t> pixels) {
  require(!isCube && x >= 0 && y >= 0 && partWidth > 0 && partHeight > 0 && x + partWidth <= width &&
          y + partHeight <= height && pixels.size() == levelBytes(format, partWidth, partHeight));
  if (auto to = driver()) {
    countUpload(pixels.size());
    to->uploadTexture(name(), format, 0, 0, x, y, partWidth, partHeight, pixels);
  }
}

void GpuTexture::makeMipMaps() {
  if (auto to = driver()) to->makeMipMaps(name());
}

void GpuVertexBuffer::upload(std::span<const float> values, int firstVertex) { upload(asBytes(values), firstVertex); }

void GpuVertexBuffer::upload(std::span<const uint8_t> bytes, int firstVertex) {
  size_t stride = static_cast<size_t>(floatsPerVertex) * 4;
  // With 10 vertices of 5 floats the stride is 20 bytes, so an upload from vertex 8 may bring at
  // most 40.
  require(firstVertex >= 0 && firstVertex * stride + bytes.size() <= numVertices * stride);
  if (auto to = driver()) {
    countUpload(bytes.size());
    to->uploadBuffer(name(), firstVertex * stride, bytes);
  }
}

void GpuIndexBuffer::upload(std::span<const uint16_t> indices, int firstIndex) {
  require(firstIndex >= 0 && firstIndex + indices.size() <= static_cast<size_t>(numIndices));
  if (auto to = driver()) {
    countUpload(indices.size_bytes());
    to->uploadBuffer(name(), static_cast<size_t>(firstIndex) * 2, asBytes(indices));
  }
}

void GpuConstantBuffer::upload(std::span<const float> values, int firstRegister) {
  require(firstRegister >= 0 && firstRegister * 4 + values.size() <= static_cast<size_t>(numRegisters) * 4);
  if (auto to = driver()) {
    // Constants count as a call of their own and add nothing to uploads or uploadedBytes.
    countConstants();
    to->uploadBuffer(name(), static_cast<size_t>(firstRegister) * 16, asBytes(values));
  }
}

}  // namespace karvo
