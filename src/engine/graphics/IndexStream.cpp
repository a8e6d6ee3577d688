/*
 * Holds triangle indices in main memory and counts their versions, so that dependents can tell
 * when they have changed. Edits end in invalidate(), which demands whole triangles, raises the
 * version and signals the change. Between lock() and unlock() the caller edits the vector directly
 * and the signal is held back.
 */
#include "engine/graphics/IndexStream.h"

#include <algorithm>
#include <stdexcept>

#include "base/EngineSettings.h"
#include "engine/graphics/GpuResources.h"
#include "engine/graphics/VertexStream.h"

namespace karvo {

IndexStream::IndexStream(uint32_t usage, std::vector<uint16_t> indices) : usage_(usage), data_(std::move(indices)) {
  if (data_.size() % 3 != 0) throw std::invalid_argument("Invalid size");
  resource_ = std::make_unique<IndexBuffer3DResource>(*this);
}

IndexStream::~IndexStream() = default;

std::shared_ptr<IndexStream> IndexStream::fromVector(uint32_t usage, std::span<const uint32_t> indices) {
  auto stream = std::make_shared<IndexStream>(usage, std::vector<uint16_t>{});
  for (auto index : indices) stream->data_.push_back(static_cast<uint16_t>(index));
  return stream;
}

std::vector<uint16_t> IndexStream::dummyData(uint32_t count, uint32_t offset) {
  std::vector<uint16_t> indices(count);
  for (auto& index : indices) index = static_cast<uint16_t>(offset++);
  return indices;
}

// While the stream is locked the version still rises, but nobody is signalled.
void IndexStream::invalidate() {
  if (data_.size() % 3 != 0) throw std::invalid_argument("Invalid size");
  ++version_;
  if (!locked_) changed_.execute(*this);
}

void IndexStream::setLength(uint32_t length) {
  data_.resize(length);
  invalidate();
}

uint16_t IndexStream::get(uint32_t index) const {
  StreamUsage::require(usage_, StreamUsage::READ);
  return data_.at(index);
}

void IndexStream::set(uint32_t index, uint32_t value) {
  StreamUsage::require(usage_, StreamUsage::WRITE);
  data_.at(index) = static_cast<uint16_t>(value);
  invalidate();
}

std::shared_ptr<IndexStream> IndexStream::clone(uint32_t usage) const {
  return std::make_shared<IndexStream>(usage ? usage : usage_, data_);
}

IndexStream& IndexStream::concat(const IndexStream& other, uint32_t firstIndex, uint32_t count, uint32_t indexOffset) {
  StreamUsage::require(other.usage_, StreamUsage::READ);
  // Copied because other may be this very stream, and the reserve() in pushVector() could then
  // move the data from under the span.
  auto copy = other.data_;
  return pushVector(copy, firstIndex, count, indexOffset);
}

IndexStream& IndexStream::pushVector(std::span<const uint16_t> indices, uint32_t firstIndex, uint32_t count,
                                     uint32_t offset) {
  StreamUsage::require(usage_, StreamUsage::WRITE);
  if (firstIndex > indices.size()) throw std::out_of_range("Index out of bounds.");
  auto chosen = indices.subspan(firstIndex);
  // Of 10 indices, a firstIndex of 6 and a count of 9 take the last 4.
  if (count > 0) chosen = chosen.first(std::min<size_t>(count, chosen.size()));
  // Tested before anything is appended, so a failure leaves the stream as it was. With 3 indices
  // held, 6 more pass and 4 more throw.
  if ((data_.size() + chosen.size()) % 3 != 0) throw std::invalid_argument("Invalid size");
  data_.reserve(data_.size() + chosen.size());
  for (auto index : chosen) data_.push_back(static_cast<uint16_t>(index + offset));
  invalidate();
  return *this;
}

std::vector<uint16_t>& IndexStream::lock() {
  StreamUsage::require(usage_, StreamUsage::READ);
  locked_ = true;
  return data_;
}

void IndexStream::unlock(bool hasChanged) {
  // Cleared first, because invalidate() signals only when the stream is unlocked.
  locked_ = false;
  if (hasChanged) invalidate();
}

void IndexStream::disposeLocalData(bool waitForUpload) {
  if (!engineSettings().isIOSDevice) return;
  // A length that differs from the last upload means the GPU lacks these indices, so the request
  // is only noted.
  if (waitForUpload && length() != resource_->numIndices()) {
    localDispose_ = true;
    return;
  }
  data_ = {};
  usage_ = 0;
}

void IndexStream::lostContextHandler() {
  // Without local indices a lost buffer could not be filled again.
  if (data_.empty()) throw std::logic_error("IndexStream is null");
  resource_->lostContextHandler();
}

void IndexStream::dispose() {
  // The null pointer is what isDisposed() reports; resource() must not be called afterwards.
  resource_ = nullptr;
  data_ = {};
}

}  // namespace karvo
