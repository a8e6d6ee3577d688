/*
 * Keeps vertex data as flat arrays of floats, either in one interleaved stream or in a list that
 * presents several streams as one. Writes go into data_, count up version_ and signal listeners;
 * lock hands out the array and holds the change signal back until unlock. The minimum and maximum
 * of each float place are tracked next to the data, with a version and signal of their own. A list
 * holds no floats: it passes calls on to its streams and repeats their signals as its own.
 */
#include "engine/graphics/VertexStream.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <glm/geometric.hpp>
#include <limits>
#include <stdexcept>

#include "base/EngineSettings.h"
#include "engine/graphics/GpuResources.h"
#include "system/ByteArray.h"

namespace karvo {

void StreamUsage::require(uint32_t usage, uint32_t wanted) {
  if (wanted & ~usage & READ) {
    throw std::logic_error("Unable to read from vertex stream: stream usage is not set to StreamUsage.READ.");
  }
  if (wanted & ~usage & WRITE) {
    throw std::logic_error("Unable to write in vertex stream: stream usage is not set to StreamUsage.WRITE.");
  }
}

uint32_t VertexReference::placeOf(std::string_view field) const {
  const auto& format = stream_.format();
  for (size_t i = 0; i < format.numComponents(); ++i) {
    auto& component = format.getComponent(i);
    if (int offset = component.getPropertyOffset(field); offset >= 0) {
      // Place in the flat data: in a stream of XYZ, UV, field "v" of vertex 2 is 2 * 5 + 3 + 1 =
      // 14. Where two components share a field name, the first in the format is taken.
      return index_ * format.numFloats() + static_cast<uint32_t>(format.getOffset(component) + offset);
    }
  }
  throw std::invalid_argument(fmt::format("A vertex of this stream has no '{}'.", field));
}

double VertexReference::get(std::string_view field) const { return stream_.get(placeOf(field)); }
void VertexReference::set(std::string_view field, double value) { stream_.set(placeOf(field), value); }

VertexStream::VertexStream(uint32_t usage, VertexFormat format, std::vector<float> data)
    : usage_(usage), format_(std::move(format)), data_(std::move(data)) {
  // Must come before checkLength, which takes the remainder by numFloats.
  if (format_.numFloats() == 0) throw std::invalid_argument("Incompatible format/length.");
  checkLength();
  resource_ = std::make_unique<VertexBuffer3DResource>(*this);
  updateMinMax();
}

VertexStream::~VertexStream() = default;

std::shared_ptr<VertexStream> VertexStream::concat(std::span<const IVertexStream* const> streams, uint32_t usage) {
  if (streams.empty()) throw std::invalid_argument("There is nothing to join.");
  const auto& format = streams[0]->format();
  std::vector<float> data;
  for (auto* stream : streams) {
    if (!(stream->format() == format)) throw std::invalid_argument("All vertex streams must have the same format.");
    auto part = extractSubStream(*stream, usage, format);
    data.insert(data.end(), part->data_.begin(), part->data_.end());
  }
  return std::make_shared<VertexStream>(usage, format, std::move(data));
}

// Fills the new stream one component at a time, so the source may be a single stream or a list
// that keeps each component elsewhere. An empty vertexFormat takes the format of the source;
// another one may drop or reorder components.
std::shared_ptr<VertexStream> VertexStream::extractSubStream(const IVertexStream& source, uint32_t usage,
                                                             const VertexFormat& vertexFormat) {
  const auto& format = vertexFormat.numComponents() > 0 ? vertexFormat : source.format();
  uint32_t count = source.numVertices(), stride = format.numFloats();
  std::vector<float> data(size_t{count} * stride);
  uint32_t target = 0;
  for (size_t c = 0; c < format.numComponents(); ++c) {
    auto& component = format.getComponent(c);
    auto* from = source.getStreamByComponent(component);
    if (!from) throw std::invalid_argument(fmt::format("Missing vertex component: '{}'.", component.fields));
    // The copy reads data_ directly, so a stream that is locked or has given up its data is
    // refused here.
    from->checkLockable();
    if (from->numVertices() < count) throw std::logic_error("The streams of a list have lost vertices.");
    uint32_t fromStride = from->format_.numFloats();
    auto offset = static_cast<uint32_t>(from->format_.getOffset(component));
    for (uint32_t v = 0; v < count; ++v) {
      // Each side steps by its own stride: from a UV stream into XYZ, UV, the u of vertex 1 goes
      // from 1 * 2 + 0 = 2 to 1 * 5 + 3 = 8.
      std::copy_n(from->data_.begin() + size_t{v} * fromStride + offset, component.numProperties(),
                  data.begin() + size_t{v} * stride + target);
    }
    target += component.numProperties();
  }
  return std::make_shared<VertexStream>(usage, format, std::move(data));
}

std::shared_ptr<VertexStream> VertexStream::fromByteArray(
    ByteReader& bytes, uint32_t count, const VertexFormat& from, const VertexFormat& to, uint32_t usage,
    const std::vector<std::pair<VertexComponent, ValueReader>>& readers, uint32_t valueSize) {
  const auto& format = to.numComponents() > 0 ? to : from;
  size_t start = bytes.position(), stride = size_t{from.numFloats()} * valueSize;
  // Dividing instead of multiplying keeps a huge count from overflowing: 100 bytes at a stride of
  // 20 hold 5 vertices, so a count of 6 throws before anything is reserved. The max avoids a
  // division by zero for an empty format.
  if (bytes.available() / std::max<size_t>(1, stride) < count) throw EndOfBytes();
  std::vector<float> data;
  data.reserve(size_t{count} * format.numFloats());
  for (uint32_t v = 0; v < count; ++v) {
    for (size_t c = 0; c < format.numComponents(); ++c) {
      auto& component = format.getComponent(c);
      int offset = from.getOffset(component);
      if (offset < 0) throw std::invalid_argument(fmt::format("Missing vertex component: '{}'.", component.fields));
      // Sought for each component, because the target format may order them differently from the
      // bytes or skip some.
      bytes.seek(start + v * stride + static_cast<size_t>(offset) * valueSize);
      auto reader = std::find_if(readers.begin(), readers.end(), [&](auto& one) { return one.first == component; });
      for (uint32_t i = 0; i < component.numProperties(); ++i) {
        // A reader is called once for each property and must itself move on in the bytes, as there
        // is no seek between properties.
        data.push_back(reader == readers.end() ? bytes.f32() : static_cast<float>(reader->second(bytes, component)));
      }
    }
  }
  // Ends behind the last vertex, even if the component read last was not the last in the bytes.
  bytes.seek(start + count * stride);
  return std::make_shared<VertexStream>(usage, format, std::move(data));
}

void VertexStream::checkLength() const {
  if (data_.size() % format_.numFloats() != 0) throw std::invalid_argument("Incompatible format/length.");
}

void VertexStream::raiseChanged() {
  // The version counts during a lock too; only the signal waits for unlock.
  ++version_;
  if (!locked_) changed_.execute(*this);
}

void VertexStream::raiseBoundsChanged() {
  ++boundsVersion_;
  boundsChanged_.execute(*this);
}

void VertexStream::updateMinMax() {
  size_t stride = format_.numFloats();
  constexpr double kMost = std::numeric_limits<double>::max();
  // Starting from reversed extremes, the first finite number replaces both. With no data, or
  // nothing but NaN, they stay reversed and no signal is sent.
  minimum_.assign(stride, kMost);
  maximum_.assign(stride, -kMost);
  bool isMeasured = false;
  for (size_t i = 0; i < data_.size(); i += stride) {
    for (size_t place = 0, end = std::min(stride, data_.size() - i); place < end; ++place) {
      double value = data_[i + place];
      if (value < minimum_[place]) minimum_[place] = value;
      if (value > maximum_[place]) maximum_[place] = value;
      isMeasured |= value == value;  // NaN has no place in bounds
    }
  }
  if (isMeasured) raiseBoundsChanged();
}

double VertexStream::get(uint32_t index) const {
  need(StreamUsage::READ);
  return data_.at(index);
}

void VertexStream::set(uint32_t index, double value) {
  need(StreamUsage::WRITE);
  data_.at(index) = static_cast<float>(value);
  size_t place = index % format_.numFloats();
  bool isWider = value < minimum_[place] || value > maximum_[place];
  minimum_[place] = std::min(minimum_[place], value);
  maximum_[place] = std::max(maximum_[place], value);
  raiseChanged();
  if (locked_) return;
  // Needed because a write can also narrow the bounds: writing 4 over the 9 in 1, 5, 9 lowers the
  // maximum to 5. This reads the whole stream, so many writes belong between lock and unlock.
  updateMinMax();
  if (isWider) raiseBoundsChanged();
}

uint32_t VertexStream::placeOf(const VertexComponent* component) const {
  // Without a component, offsets count from the start of the vertex.
  int offset = component ? format_.getOffset(*component) : 0;
  if (offset < 0) throw std::invalid_argument(fmt::format("Missing vertex component: '{}'.", component->fields));
  return static_cast<uint32_t>(offset);
}

double VertexStream::getVertexProperty(uint32_t index, const VertexComponent* component, uint32_t offset) const {
  return get(index * format_.numFloats() + placeOf(component) + offset);
}

void VertexStream::setVertexProperty(uint32_t index, double value, const VertexComponent* component, uint32_t offset) {
  set(index * format_.numFloats() + placeOf(component) + offset, value);
}

void VertexStream::checkLockable() const {
  if (locked_) throw std::logic_error("The stream is already locked.");
  // localDispose_ refuses a lock even while the data still waits for its upload.
  if (isDisposed() || localDispose_) throw std::logic_error("Cannot lock stream data which is already disposed.");
}

std::vector<float>& VertexStream::lock() {
  checkLockable();
  locked_ = true;
  return data_;
}

void VertexStream::unlock(bool hasChanged, bool updateBounds) {
  if (!locked_) throw std::logic_error("Cannot unlock a stream that is not locked.");
  // Reset first, since raiseChanged signals only when the stream is not locked.
  locked_ = false;
  checkLength();
  if (!hasChanged) return;
  // Only a change needs WRITE, so a stream without it can still be locked for reading.
  need(StreamUsage::WRITE);
  raiseChanged();
  if (updateBounds) updateMinMax();
}

VertexStream& VertexStream::deleteVertex(uint32_t index) {
  need(StreamUsage::WRITE);
  if (index >= numVertices()) throw std::out_of_range("Index out of bounds.");
  // Later vertices move down by one, so indices beyond this one must be lowered by the caller, and
  // several deletions must run from the highest index down. With 5 floats each, vertex 1 is floats
  // 5 to 9.
  auto first = data_.begin() + size_t{index} * format_.numFloats();
  data_.erase(first, first + format_.numFloats());
  raiseChanged();
  if (locked_) return *this;
  need(StreamUsage::READ);
  updateMinMax();
  return *this;
}

VertexStream& VertexStream::duplicateVertex(uint32_t index) {
  if (index >= numVertices()) throw std::out_of_range("Index out of bounds.");
  auto stride = format_.numFloats();
  // Copied out first, as a vector cannot insert a range of itself. The copy becomes the last
  // vertex; the bounds need no new scan, since its values are already among the data.
  std::vector<float> vertex(data_.begin() + size_t{index} * stride, data_.begin() + size_t{index + 1} * stride);
  data_.insert(data_.end(), vertex.begin(), vertex.end());
  raiseChanged();
  return *this;
}

VertexStream& VertexStream::pushBytes(std::span<const uint8_t> bytes, size_t offset, size_t length) {
  need(StreamUsage::WRITE);
  if (offset > bytes.size() || length > bytes.size() - offset) throw std::out_of_range("Index out of bounds.");
  // A length of 0 means all bytes from offset on.
  auto chosen = bytes.subspan(offset, length > 0 ? length : bytes.size() - offset);
  if (chosen.size() % (4 * format_.numFloats()) != 0) throw std::invalid_argument("Invalid data length.");
  // memcpy into floats suits bytes of any alignment. The copy also lets a stream be merged with
  // itself, since insert may move data_.
  std::vector<float> values(chosen.size() / 4);
  if (!values.empty()) std::memcpy(values.data(), chosen.data(), chosen.size());
  data_.insert(data_.end(), values.begin(), values.end());
  raiseChanged();
  return *this;
}

VertexStream& VertexStream::pushFloats(std::span<const float> values) {
  data_.insert(data_.end(), values.begin(), values.end());
  raiseChanged();
  if (!locked_) raiseBoundsChanged();
  return *this;
}

void VertexStream::merge(const IVertexStream& other) {
  auto* stream = dynamic_cast<const VertexStream*>(&other);
  if (!stream) throw std::invalid_argument("Invalid VertexStream type.");
  pushBytes({reinterpret_cast<const uint8_t*>(stream->data_.data()), stream->data_.size() * 4});
}

void VertexStream::applyTransform(const VertexComponent& component, const glm::mat4& transform, bool normalize) {
  if (component.numProperties() != 3) {
    throw std::invalid_argument(fmt::format("Vertex component '{}' does not have a size of 3.", component.fields));
  }
  need(StreamUsage::DYNAMIC);
  for (size_t i = placeOf(&component); i + 3 <= data_.size(); i += format_.numFloats()) {
    // The 1 makes translation count: moving by (10, 0, 0) turns (1, 2, 3) into (11, 2, 3). The
    // result is not divided by w.
    glm::vec3 value(transform * glm::vec4(data_[i], data_[i + 1], data_[i + 2], 1));
    float length = normalize ? glm::length(value) : 0;
    // A zero vector stays zero instead of turning into NaN.
    if (length > 0) value /= length;
    for (int k = 0; k < 3; ++k) data_[i + static_cast<size_t>(k)] = value[k];
  }
  raiseChanged();
  if (!locked_) raiseBoundsChanged();
  updateMinMax();
}

void VertexStream::disposeLocalData(bool waitForUpload) {
  if (!engineSettings().isIOSDevice) return;
  if (locked_) throw std::logic_error("Stream data can not be disposed since it's locked for update.");
  // Until the GPU buffer counts as many vertices as the stream, the stream is only marked and
  // keeps its data.
  if (waitForUpload && numVertices() != resource_->numVertices()) {
    localDispose_ = true;
    return;
  }
  localDispose_ = true;  // for good
  data_ = {};
  usage_ = 0;
}

void VertexStream::lostContextHandler() {
  if (data_.empty()) throw std::logic_error("VertexStream is null");
  resource_->lostContextHandler();
}

void VertexStream::dispose() {
  resource_ = nullptr;
  data_ = {};
}

VertexStreamList::VertexStreamList(std::initializer_list<std::shared_ptr<VertexStream>> streams) {
  for (auto& stream : streams) pushVertexStream(stream);
}

void VertexStreamList::pushVertexStream(std::shared_ptr<VertexStream> stream, bool force) {
  if (numVertices() > 0 && stream->numVertices() != numVertices()) {
    throw std::invalid_argument("All streams must have the same total number of vertices.");
  }
  // Comes before add, so that a stream refused for a repeated component is not held. With force
  // the stream is held whole, and getStreamByComponent then finds the repeated component in it.
  format_.add(stream->format(), force);
  add(std::move(stream));
}

void VertexStreamList::add(std::shared_ptr<VertexStream> stream) {
  streams_.push_back(std::move(stream));
  if (isListening_) listen();
}

void VertexStreamList::listen() {
  isListening_ = true;
  // Each stream has two entries in onStreams_, so half its size is the first stream not yet
  // listened to: with 4 entries and 3 streams the loop starts at i = 2. A second call adds
  // nothing.
  for (size_t i = onStreams_.size() / 2; i < streams_.size(); ++i) {
    onStreams_.push_back(streams_[i]->changed().add([this](IVertexStream&) { changed_.execute(*this); }));
    onStreams_.push_back(streams_[i]->boundsChanged().add([this](IVertexStream&) { boundsChanged_.execute(*this); }));
  }
}

Signal<IVertexStream&>& VertexStreamList::changed() {
  listen();
  return changed_.get("VertexStreamList.changed");
}

Signal<IVertexStream&>& VertexStreamList::boundsChanged() {
  listen();
  return boundsChanged_.get("VertexStream.boundsChanged");
}

std::shared_ptr<VertexStream> VertexStreamList::getVertexStream(size_t index) const {
  return index < streams_.size() ? streams_[index] : nullptr;
}

uint32_t VertexStreamList::usage() const {
  uint32_t usage = 0;
  // A bit means that at least one stream has it, not all of them.
  for (auto& stream : streams_) usage |= stream->usage();
  return usage;
}

VertexStream& VertexStreamList::provider(const VertexComponent* component) const {
  // Unlike in a single stream, a null component is refused, as a list has no common first float.
  // The cast only reaches the non-const lookup; the list is not changed.
  auto* stream = component ? const_cast<VertexStreamList*>(this)->getStreamByComponent(*component) : nullptr;
  if (stream) return *stream;
  throw std::invalid_argument(
      fmt::format("This stream does not provide the '{}' vertex component.", component ? component->fields : ""));
}

double VertexStreamList::getVertexProperty(uint32_t index, const VertexComponent* component, uint32_t offset) const {
  return provider(component).getVertexProperty(index, component, offset);
}

void VertexStreamList::setVertexProperty(uint32_t index, double value, const VertexComponent* component,
                                         uint32_t offset) {
  provider(component).setVertexProperty(index, value, component, offset);
}

VertexStreamList& VertexStreamList::deleteVertex(uint32_t index) {
  for (auto& stream : streams_) stream->deleteVertex(index);
  return *this;
}

VertexStreamList& VertexStreamList::duplicateVertex(uint32_t index) {
  for (auto& stream : streams_) stream->duplicateVertex(index);
  return *this;
}

void VertexStreamList::merge(const IVertexStream& other) {
  // Pairs streams by position, not by component: stream 1 of the other list goes to the end of
  // stream 1 here.
  auto append = [&](size_t place, const VertexStream& part) {
    if (place >= streams_.size()) {
      // Pushed by hand: it is shorter than the others until the merge is done.
      format_.add(part.format());
      add(std::make_shared<VertexStream>(StreamUsage::DYNAMIC, part.format()));
    }
    streams_[place]->merge(part);
  };
  if (auto* list = dynamic_cast<const VertexStreamList*>(&other)) {
    for (size_t i = 0; i < list->streams_.size(); ++i) append(i, *list->streams_[i]);
  } else {
    // A plain stream joins the first one here; anything else makes the cast throw std::bad_cast.
    append(0, dynamic_cast<const VertexStream&>(other));
  }
}

VertexStream* VertexStreamList::getStreamByComponent(const VertexComponent& component) {
  // Searched from the end, so the stream pushed last wins where a component was repeated with
  // force.
  for (size_t i = streams_.size(); i-- > 0;) {
    if (streams_[i]->format().hasComponent(component)) return streams_[i].get();
  }
  return nullptr;
}

void VertexStreamList::disposeLocalData(bool waitForUpload) {
  for (size_t i = streams_.size(); i-- > 0;) streams_[i]->disposeLocalData(waitForUpload);
}

void VertexStreamList::lostContextHandler() {
  for (size_t i = streams_.size(); i-- > 0;) streams_[i]->lostContextHandler();
}

void VertexStreamList::dispose() {
  for (size_t i = streams_.size(); i-- > 0;) streams_[i]->dispose();
}

uint32_t VertexStreamList::version() const {
  // Counting the streams makes an added one show even if its own version is 0: versions 3 and 4
  // give 2 + 3 + 4 = 9, and 10 with the new one.
  auto sum = static_cast<uint32_t>(streams_.size());
  for (auto& stream : streams_) sum += stream->version();
  return sum;
}

uint32_t VertexStreamList::boundsVersion() const {
  uint32_t sum = 0;
  for (auto& stream : streams_) sum += stream->boundsVersion();
  return sum;
}

}  // namespace karvo
