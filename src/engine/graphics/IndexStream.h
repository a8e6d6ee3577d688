#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/scene/LazySignal.h"

namespace karvo {

class IndexBuffer3DResource;

// The triangles of a geometry: three 16-bit vertex numbers each.
class IndexStream {
 public:
  // Throws std::invalid_argument unless they make whole triangles.
  IndexStream(uint32_t usage, std::vector<uint16_t> indices);
  ~IndexStream();
  IndexStream(const IndexStream&) = delete;
  IndexStream& operator=(const IndexStream&) = delete;

  // Cuts each to 16 bits. Whole triangles are only asked for when it changes.
  static std::shared_ptr<IndexStream> fromVector(uint32_t usage, std::span<const uint32_t> indices);
  // offset, offset + 1, …
  static std::vector<uint16_t> dummyData(uint32_t count, uint32_t offset = 0);

  uint32_t usage() const { return usage_; }
  void setUsage(uint32_t usage) { usage_ = usage; }
  uint32_t length() const { return static_cast<uint32_t>(data_.size()); }
  void setLength(uint32_t length);  // cuts, or fills with zeros
  IndexBuffer3DResource& resource() const { return *resource_; }
  bool isDisposed() const { return !resource_; }
  const std::vector<uint16_t>& data() const { return data_; }

  uint16_t get(uint32_t index) const;
  void set(uint32_t index, uint32_t value);
  std::shared_ptr<IndexStream> clone(uint32_t usage = 0) const;
  // Appends, each number raised by the offset and cut to 16 bits. A count of 0 takes all.
  IndexStream& concat(const IndexStream& other, uint32_t firstIndex = 0, uint32_t count = 0, uint32_t indexOffset = 0);
  IndexStream& pushVector(std::span<const uint16_t> indices, uint32_t firstIndex = 0, uint32_t count = 0,
                          uint32_t offset = 0);

  std::vector<uint16_t>& lock();
  void unlock(bool hasChanged = true);

  void disposeLocalData(bool waitForUpload = true);
  bool isLocalDisposePending() const { return localDispose_; }
  void lostContextHandler();
  void dispose();

  uint32_t version() const { return version_; }
  Signal<IndexStream&>& changed() { return changed_.get("IndexStream.changed"); }

 private:
  void invalidate();

  uint32_t usage_;
  std::vector<uint16_t> data_;
  bool localDispose_ = false;
  bool locked_ = false;
  uint32_t version_ = 1;
  std::unique_ptr<IndexBuffer3DResource> resource_;
  LazySignal<IndexStream&> changed_;
};

}  // namespace karvo
