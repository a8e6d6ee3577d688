#pragma once

#include <cstdint>
#include <functional>
#include <glm/mat4x4.hpp>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "engine/graphics/VertexFormat.h"
#include "engine/scene/LazySignal.h"

namespace karvo {

class ByteReader;
class VertexBuffer3DResource;
class VertexStream;

// Whether the program may still touch the data that the GPU got.
namespace StreamUsage {
inline constexpr uint32_t STATIC = 0;
inline constexpr uint32_t WRITE = 1;
inline constexpr uint32_t READ = 2;
inline constexpr uint32_t DYNAMIC = 3;
// Throws std::logic_error unless the usage has the wanted bits.
void require(uint32_t usage, uint32_t wanted);
}  // namespace StreamUsage

// The vertices of a geometry: one stream, or several that hold different components of the same ones.
class IVertexStream {
 public:
  virtual ~IVertexStream() = default;

  virtual const VertexFormat& format() const = 0;
  virtual uint32_t numVertices() const = 0;
  virtual uint32_t usage() const = 0;
  virtual double getVertexProperty(uint32_t index, const VertexComponent* component, uint32_t offset = 0) const = 0;
  virtual void setVertexProperty(uint32_t index, double value, const VertexComponent* component,
                                 uint32_t offset = 0) = 0;
  virtual IVertexStream& deleteVertex(uint32_t index) = 0;
  virtual IVertexStream& duplicateVertex(uint32_t index) = 0;
  virtual void merge(const IVertexStream& other) = 0;
  // The single stream that holds the component, or null.
  virtual VertexStream* getStreamByComponent(const VertexComponent& component) = 0;
  const VertexStream* getStreamByComponent(const VertexComponent& component) const {
    return const_cast<IVertexStream*>(this)->getStreamByComponent(component);
  }
  // Gives up the copy that the GPU has too, where the device never loses it.
  virtual void disposeLocalData(bool waitForUpload = true) = 0;
  virtual void lostContextHandler() = 0;
  virtual void dispose() = 0;

  // Rises with every change of the data, or of its bounds.
  virtual uint32_t version() const = 0;
  virtual uint32_t boundsVersion() const = 0;
  // The same as signals. A list passes on what its streams raise.
  virtual Signal<IVertexStream&>& changed() = 0;
  virtual Signal<IVertexStream&>& boundsChanged() = 0;
};

// One vertex, whose values are known by the fields of its components ("x", "nx", "u", …). Any other name
// throws std::invalid_argument.
class VertexReference {
 public:
  VertexReference(VertexStream& stream, uint32_t index) : stream_(stream), index_(index) {}
  double get(std::string_view field) const;
  void set(std::string_view field, double value);

 private:
  uint32_t placeOf(std::string_view field) const;

  VertexStream& stream_;
  uint32_t index_;
};

// Interleaved floats, as the GPU reads them, with the bounds of every float of a vertex.
class VertexStream : public IVertexStream {
 public:
  // Throws std::invalid_argument unless the data is a whole number of vertices.
  explicit VertexStream(uint32_t usage, VertexFormat format = VertexFormat::standard(), std::vector<float> data = {});
  ~VertexStream() override;
  VertexStream(const VertexStream&) = delete;
  VertexStream& operator=(const VertexStream&) = delete;

  static std::shared_ptr<VertexStream> fromVector(uint32_t usage, VertexFormat format, std::vector<float> data) {
    return std::make_shared<VertexStream>(usage, std::move(format), std::move(data));
  }
  // Vertices of all streams, whose formats must be equal.
  static std::shared_ptr<VertexStream> concat(std::span<const IVertexStream* const> streams, uint32_t usage = 0);
  // Takes one value of a component from a file.
  using ValueReader = std::function<double(ByteReader&, const VertexComponent&)>;
  // Vertices of a foreign layout: `from` names what each holds, in values of `valueSize` bytes. Components
  // without a reader hold floats. An empty `to` keeps the layout.
  static std::shared_ptr<VertexStream> fromByteArray(
      ByteReader& bytes, uint32_t count, const VertexFormat& from, const VertexFormat& to = {}, uint32_t usage = 0,
      const std::vector<std::pair<VertexComponent, ValueReader>>& readers = {}, uint32_t valueSize = 4);
  // The components of a format, gathered into one stream. An empty format takes them all.
  static std::shared_ptr<VertexStream> extractSubStream(const IVertexStream& source, uint32_t usage,
                                                        const VertexFormat& vertexFormat = {});

  const VertexFormat& format() const override { return format_; }
  uint32_t numVertices() const override { return static_cast<uint32_t>(data_.size() / format_.numFloats()); }
  uint32_t length() const { return static_cast<uint32_t>(data_.size()); }
  uint32_t usage() const override { return usage_; }
  void setUsage(uint32_t usage) { usage_ = usage; }
  VertexBuffer3DResource& resource() const { return *resource_; }
  bool isDisposed() const { return !resource_; }
  const std::vector<float>& data() const { return data_; }

  double get(uint32_t index) const;
  void set(uint32_t index, double value);
  double getVertexProperty(uint32_t index, const VertexComponent* component = nullptr,
                           uint32_t offset = 0) const override;
  void setVertexProperty(uint32_t index, double value, const VertexComponent* component = nullptr,
                         uint32_t offset = 0) override;
  VertexReference getVertex(uint32_t index) { return {*this, index}; }
  // The largest double, and its negative, while the stream is empty.
  double getMinimum(uint32_t place) const { return minimum_.at(place); }
  double getMaximum(uint32_t place) const { return maximum_.at(place); }

  // The data itself, for many changes that are announced once.
  std::vector<float>& lock();
  void unlock(bool hasChanged = true, bool updateBounds = true);
  bool locked() const { return locked_; }

  VertexStream& deleteVertex(uint32_t index) override;
  VertexStream& duplicateVertex(uint32_t index) override;
  // Whole vertices, as the stream holds them. A length of 0 takes all from the offset on.
  VertexStream& pushBytes(std::span<const uint8_t> bytes, size_t offset = 0, size_t length = 0);
  // Any number of floats; a vertex may be completed later.
  VertexStream& pushFloat(float value) { return pushFloats({&value, 1}); }
  VertexStream& pushFloats(std::span<const float> values);
  void merge(const IVertexStream& other) override;
  // Points, or directions where the matrix has no translation and `normalize` is set.
  void applyTransform(const VertexComponent& component, const glm::mat4& transform, bool normalize = false);

  VertexStream* getStreamByComponent(const VertexComponent& component) override {
    return format_.hasComponent(component) ? this : nullptr;
  }
  void disposeLocalData(bool waitForUpload = true) override;
  bool isLocalDisposePending() const { return localDispose_; }
  void lostContextHandler() override;
  void dispose() override;

  uint32_t version() const override { return version_; }
  uint32_t boundsVersion() const override { return boundsVersion_; }
  Signal<IVertexStream&>& changed() override { return changed_.get("VertexStream.changed"); }
  Signal<IVertexStream&>& boundsChanged() override { return boundsChanged_.get("VertexStream.boundsChanged"); }

 private:
  void need(uint32_t usage) const { StreamUsage::require(usage_, usage); }
  void raiseChanged();
  void raiseBoundsChanged();
  void updateMinMax();
  void checkLength() const;
  void checkLockable() const;
  uint32_t placeOf(const VertexComponent* component) const;

  uint32_t usage_;
  VertexFormat format_;
  std::vector<float> data_;
  std::vector<double> minimum_, maximum_;
  bool localDispose_ = false;
  bool locked_ = false;
  uint32_t version_ = 1, boundsVersion_ = 1;
  std::unique_ptr<VertexBuffer3DResource> resource_;
  LazySignal<IVertexStream&> changed_, boundsChanged_;
};

// Several streams over the same vertices. Of two that hold a component, the later one counts.
class VertexStreamList : public IVertexStream {
 public:
  explicit VertexStreamList(std::initializer_list<std::shared_ptr<VertexStream>> streams = {});

  void pushVertexStream(std::shared_ptr<VertexStream> stream, bool force = false);
  size_t numStreams() const { return streams_.size(); }
  std::shared_ptr<VertexStream> getVertexStream(size_t index = 0) const;  // null beyond the end
  std::shared_ptr<VertexStream> getSubStreamById(size_t index) const { return getVertexStream(index); }

  const VertexFormat& format() const override { return format_; }
  uint32_t numVertices() const override { return streams_.empty() ? 0 : streams_[0]->numVertices(); }
  uint32_t usage() const override;
  double getVertexProperty(uint32_t index, const VertexComponent* component, uint32_t offset = 0) const override;
  void setVertexProperty(uint32_t index, double value, const VertexComponent* component, uint32_t offset = 0) override;
  VertexStreamList& deleteVertex(uint32_t index) override;
  VertexStreamList& duplicateVertex(uint32_t index) override;
  void merge(const IVertexStream& other) override;
  VertexStream* getStreamByComponent(const VertexComponent& component) override;
  void disposeLocalData(bool waitForUpload = true) override;
  void lostContextHandler() override;
  void dispose() override;
  uint32_t version() const override;
  uint32_t boundsVersion() const override;
  Signal<IVertexStream&>& changed() override;
  Signal<IVertexStream&>& boundsChanged() override;

 private:
  VertexStream& provider(const VertexComponent* component) const;
  void add(std::shared_ptr<VertexStream> stream);
  void listen();

  VertexFormat format_;
  std::vector<std::shared_ptr<VertexStream>> streams_;
  bool isListening_ = false;  // from the first time that somebody asks for a signal
  std::vector<Handle> onStreams_;
  LazySignal<IVertexStream&> changed_, boundsChanged_;
};

}  // namespace karvo
