/*
 * Holds the vertex streams and the index stream of a mesh, measures them, and derives normals,
 * tangents, merged geometry and ray hits from them. Bounds are cached: seenBounds_ keeps the sum
 * of the streams' bounds versions, and a different sum makes the next boundingBox measure again.
 * Methods that swap streams ask for boundingBox first and store the new sum afterwards, which
 * keeps the box they found. Swaps raise version_, while edits inside a stream reach listeners
 * through that stream's own signal.
 */
#include "engine/scene/Geometry.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <limits>
#include <stdexcept>

#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "engine/scene/Camera.h"

namespace karvo {

namespace {
constexpr double kMost = std::numeric_limits<double>::max();

// One component of every vertex, by vertex number.
template <class Vector>
class View {
 public:
  // Keeps a reference to the data, which must outlive the view. Access is not range checked, so
  // indices go through requireIndices beforehand.
  View(std::vector<float>& data, const VertexFormat& format, const VertexComponent& component)
      : data_(data),
        stride_(format.numFloats()),
        offset_(static_cast<size_t>(std::max(0, format.getOffset(component)))) {}

  size_t size() const { return data_.size() / stride_; }
  Vector get(size_t vertex) const {
    Vector value;
    for (int i = 0; i < Vector::length(); ++i) value[i] = data_[at(vertex, i)];
    return value;
  }
  void set(size_t vertex, const Vector& value) {
    for (int i = 0; i < Vector::length(); ++i) data_[at(vertex, i)] = value[i];
  }
  void add(size_t vertex, const Vector& value) { set(vertex, get(vertex) + value); }
  // Zero vectors stay as they are, since dividing by their length would give NaN. In a new stream
  // these are the vertices that no triangle touches.
  void normalize() {
    for (size_t i = 0; i < size(); ++i) {
      Vector value = get(i);
      float length = glm::length(value);
      if (length > 0) set(i, value / length);
    }
  }

 private:
  // With a stride of 8 and an offset of 3, the second float of vertex 2 is at 2 * 8 + 3 + 1 = 20.
  size_t at(size_t vertex, int i) const { return vertex * stride_ + offset_ + static_cast<size_t>(i); }

  std::vector<float>& data_;
  size_t stride_, offset_;
};

using View3 = View<glm::vec3>;
using View2 = View<glm::vec2>;

// A copy of the stream's data to read from while another component of it is written.
template <class Vector>
View<Vector> read(std::vector<float>& copy, IVertexStream& entry, const VertexComponent& component) {
  // The caller's copy backs the returned view and has to live as long. It is needed because the
  // positions and the normals being written may share one stream. The entry must have the
  // component.
  auto* stream = entry.getStreamByComponent(component);
  copy = stream->lock();
  stream->unlock(false);
  return {copy, stream->format(), component};
}
}  // namespace

Geometry::Geometry(Streams vertexStreams, std::shared_ptr<IndexStream> indexStream, uint32_t firstIndex,
                   int32_t numTriangles, std::optional<BoundingBox> box)
    : indexStream_(std::move(indexStream)), firstIndex_(firstIndex), numTriangles_(numTriangles) {
  // format() answers for all streams with the first one's format, so they have to agree.
  for (auto& stream : vertexStreams) {
    if (!(stream->format() == vertexStreams[0]->format())) {
      throw std::invalid_argument("All vertex streams must have the same vertex format.");
    }
  }
  streams_ = std::move(vertexStreams);
  if (!indexStream_ && !streams_.empty()) {
    indexStream_ =
        std::make_shared<IndexStream>(StreamUsage::DYNAMIC, IndexStream::dummyData(streams_[0]->numVertices()));
  }
  if (box) {
    box_ = *box;
    // Counts the given box as measured, so it holds until a stream's bounds change. The sphere
    // reaches the corners: a box from (0, 0, 0) to (2, 2, 2) gets the center (1, 1, 1) and a
    // radius of about 1.73.
    seenBounds_ = boundsVersion();
    glm::dvec3 center = (box_.minimum + box_.maximum) * 0.5;
    sphere_ = {center, std::max(glm::length(box_.maximum - center), glm::length(box_.minimum - center))};
  } else {
    updateBoundingVolumes();
  }
}

Geometry::~Geometry() = default;

// DrawCall compares the version to learn that streams were exchanged. Subscriptions are renewed
// before the signal goes out, so whoever reacts to it finds the new streams already connected.
void Geometry::raiseChanged() {
  ++version_;
  if (isListening_) listen();
  changed_.execute(*this);
}

// Starts over with the streams of this moment, so that replaced ones are no longer followed. After
// merge and dispose hearsIndices_ is false, and changes of the index stream are not passed on
// until setIndexStream is called.
void Geometry::listen() {
  isListening_ = true;
  onStreams_.clear();
  for (auto& stream : streams_) {
    onStreams_.push_back(stream->changed().add([this](IVertexStream&) { changed_.execute(*this); }));
  }
  if (!indexStream_ || !hearsIndices_) return;
  onStreams_.push_back(indexStream_->changed().add([this](IndexStream&) { changed_.execute(*this); }));
}

Signal<Geometry&>& Geometry::changed() {
  if (!isListening_) listen();
  return changed_.get("Geometry.changed");
}

std::shared_ptr<IVertexStream> Geometry::getVertexStream(size_t index) const {
  return index < streams_.size() ? streams_[index] : nullptr;
}

const VertexFormat* Geometry::format() const { return streams_.empty() ? nullptr : &streams_[0]->format(); }

// An index equal to the count appends, a larger one throws. The stream must not be null, since
// boundsVersion asks each of them.
void Geometry::setVertexStream(std::shared_ptr<IVertexStream> stream, size_t index) {
  if (index > streams_.size()) throw std::out_of_range("Index out of bounds.");
  boundingBox();  // what was measured so far stays
  if (index == streams_.size()) streams_.emplace_back();
  streams_[index] = std::move(stream);
  seenBounds_ = boundsVersion();
  raiseChanged();
}

void Geometry::setIndexStream(std::shared_ptr<IndexStream> stream) {
  indexStream_ = std::move(stream);
  hearsIndices_ = true;
  raiseChanged();
}

// A new version of one stream changes the sum. No streams give 0, which dispose relies on.
uint32_t Geometry::boundsVersion() const {
  uint32_t sum = 0;
  for (auto& stream : streams_) sum += stream->boundsVersion();
  return sum;
}

const BoundingBox& Geometry::boundingBox() const {
  if (seenBounds_ != boundsVersion()) const_cast<Geometry*>(this)->updateBoundingVolumes();
  return box_;
}

const BoundingSphere& Geometry::boundingSphere() const {
  boundingBox();
  return sphere_;
}

void Geometry::updateBoundingVolumes() {
  // Stored before the measuring: a stream without positions ends it early and keeps the old box,
  // and the next call must not try again in vain.
  seenBounds_ = boundsVersion();
  glm::dvec3 minimum(kMost), maximum(-kMost);
  // One box spans all streams, since a mesh may show any of them as its frame.
  for (auto& entry : streams_) {
    auto* stream = entry->getStreamByComponent(VertexComponent::XYZ);
    if (!stream) return;
    auto offset = static_cast<uint32_t>(stream->format().getOffset(VertexComponent::XYZ));
    for (uint32_t i = 0; i < 3; ++i) {
      auto axis = static_cast<int>(i);
      minimum[axis] = std::min(minimum[axis], stream->getMinimum(offset + i));
      maximum[axis] = std::max(maximum[axis], stream->getMaximum(offset + i));
    }
  }
  box_ = {minimum, maximum};
  // Halving before adding keeps huge coordinates from overflowing. With no streams the box stays
  // inverted, minimum above maximum, and the radius is infinite.
  glm::dvec3 center = minimum * 0.5 + maximum * 0.5;
  double radius = minimum.x > maximum.x ? std::numeric_limits<double>::infinity()
                                        : std::max(glm::length(maximum - center), glm::length(minimum - center));
  sphere_ = {center, radius};
}

Geometry& Geometry::applyTransform(const glm::mat4& transform, bool updatePositions, bool updateNormals,
                                   bool updateTangents) {
  auto directions = transform;
  // Normals and tangents are directions, so the translation is taken out: moving a geometry by (5,
  // 0, 0) leaves them as they are.
  directions[3] = {0, 0, 0, 1};
  boundingBox();  // what was measured so far stays, unless positions move
  bool hasMoved = false;
  for (auto& entry : streams_) {
    auto apply = [&](const VertexComponent& component, const glm::mat4& matrix, bool normalize) {
      auto* stream = entry->getStreamByComponent(component);
      if (stream) stream->applyTransform(component, matrix, normalize);
      return stream != nullptr;
    };
    // The operator |= does not stop early, so the later streams are transformed even after the
    // first has moved.
    if (updatePositions) hasMoved |= apply(VertexComponent::XYZ, transform, false);
    if (updateNormals) apply(VertexComponent::NORMAL, directions, true);
    if (updateTangents) apply(VertexComponent::TANGENT, directions, true);
  }
  // Writing normals may change the bounds version too, and taking over the sum avoids a needless
  // measuring. When positions moved the old sum stays, which lets the next boundingBox notice.
  if (!hasMoved) seenBounds_ = boundsVersion();
  return *this;
}

// A slot with a plain stream is first turned into a list that has this stream as its first member.
void Geometry::addStream(size_t index, std::shared_ptr<VertexStream> stream) {
  boundingBox();  // what was measured so far stays
  auto list = std::dynamic_pointer_cast<VertexStreamList>(streams_[index]);
  if (!list) {
    list = std::make_shared<VertexStreamList>();
    list->pushVertexStream(std::dynamic_pointer_cast<VertexStream>(streams_[index]));
    streams_[index] = list;
  }
  list->pushVertexStream(std::move(stream));
  seenBounds_ = boundsVersion();
  raiseChanged();
}

namespace {
// A negative usage takes over that of the positions. WRITE is added in either case, because the
// stream is locked and filled right after.
std::shared_ptr<VertexStream> emptyStream(const IVertexStream& entry, VertexFormat format, int32_t wantedUsage) {
  auto usage =
      wantedUsage < 0 ? entry.getStreamByComponent(VertexComponent::XYZ)->usage() : static_cast<uint32_t>(wantedUsage);
  std::vector<float> zeros(size_t{entry.numVertices()} * format.numFloats());
  return std::make_shared<VertexStream>(usage | StreamUsage::WRITE, std::move(format), std::move(zeros));
}

void fillNormals(IVertexStream& entry, VertexStream& into, const std::vector<uint16_t>& indices) {
  std::vector<float> copy;
  auto position = read<glm::vec3>(copy, entry, VertexComponent::XYZ);
  View3 normal(into.lock(), into.format(), VertexComponent::NORMAL);
  // Only vertices named by the chosen triangles are cleared; the others keep their direction. This
  // has to be done before the first face is added, or a shared vertex would lose what an earlier
  // triangle gave it.
  for (auto index : indices) normal.set(index, glm::vec3(0));
  for (size_t i = 0; i + 3 <= indices.size(); i += 3) {
    // Corners (0, 0, 0), (0, 1, 0) and (1, 0, 0) give the face (0, 0, 1), whose length is twice
    // the area of 0.5.
    auto p0 = position.get(indices[i]), p1 = position.get(indices[i + 1]), p2 = position.get(indices[i + 2]);
    // As long as the triangle is large, so that large ones count for more.
    auto face = glm::cross(p0 - p2, p0 - p1);
    for (size_t k = 0; k < 3; ++k) normal.add(indices[i + k], face);
  }
  normal.normalize();
  into.unlock();
}

void fillTangents(IVertexStream& entry, VertexStream& into, const std::vector<uint16_t>& indices) {
  std::vector<float> copy, copyUV;
  auto position = read<glm::vec3>(copy, entry, VertexComponent::XYZ);
  auto uv = read<glm::vec2>(copyUV, entry, VertexComponent::UV);
  View3 tangent(into.lock(), into.format(), VertexComponent::TANGENT);
  for (auto index : indices) tangent.set(index, glm::vec3(0));
  for (size_t i = 0; i + 3 <= indices.size(); i += 3) {
    auto p0 = position.get(indices[i]), p1 = position.get(indices[i + 1]), p2 = position.get(indices[i + 2]);
    auto t0 = uv.get(indices[i]), t1 = uv.get(indices[i + 1]), t2 = uv.get(indices[i + 2]);
    // Solves the triangle's edges for the direction in which u grows. With uv (1, 0), (0, 1) and
    // (0, 0), a is 0, b and d are 1, and the direction is p0 - p2. A triangle without area in uv
    // has d = 0 and is left undivided.
    float a = t0.y - t2.y, b = t1.y - t2.y;
    float d = (t0.x - t2.x) * b - (t1.x - t2.x) * a;
    auto direction = (b * (p0 - p2) - a * (p1 - p2)) * (d == 0 ? 1.0f : 1.0f / d);
    for (size_t k = 0; k < 3; ++k) tangent.add(indices[i + k], direction);
  }
  tangent.normalize();
  into.unlock();
}

// The corners of the triangles in the list, or of all.
std::vector<uint16_t> choose(IndexStream& stream, const std::vector<uint32_t>* triangles) {
  auto indices = stream.lock();
  stream.unlock(false);
  if (!triangles) return indices;
  std::vector<uint16_t> chosen;
  // Triangle 2 owns the indices 6 to 8. A triangle past the end makes at() throw
  // std::out_of_range.
  for (size_t triangle : *triangles) {
    for (size_t corner = 0; corner < 3; ++corner) chosen.push_back(indices.at(triangle * 3 + corner));
  }
  return chosen;
}

// Has to run before a view is indexed with these numbers, which could otherwise reach past the
// vertex data.
void requireIndices(const std::vector<uint16_t>& indices, uint32_t numVertices) {
  for (auto index : indices) {
    if (index >= numVertices) throw std::out_of_range("A triangle names a vertex that does not exist.");
  }
}
}  // namespace

// Without indices or vertices nothing happens. Each stream gets normals from its own positions:
// existing ones are overwritten in place, missing ones come in a new stream that joins the entry.
// With a list of triangles only their corners are recomputed.
Geometry& Geometry::computeNormals(int32_t streamUsage, const std::vector<uint32_t>* triangles) {
  if (!indexStream_ || streams_.empty()) return *this;
  if (!format()->hasComponent(VertexComponent::XYZ)) {
    throw std::logic_error("Unable to compute normals without VertexComponent.XYZ");
  }
  auto indices = choose(*indexStream_, triangles);
  for (size_t i = 0; i < streams_.size(); ++i) {
    auto entry = streams_[i];
    requireIndices(indices, entry->numVertices());
    if (auto* normals = entry->getStreamByComponent(VertexComponent::NORMAL)) {
      fillNormals(*entry, *normals, indices);
      continue;
    }
    auto added = emptyStream(*entry, {VertexComponent::NORMAL}, streamUsage);
    fillNormals(*entry, *added, indices);
    addStream(i, std::move(added));
  }
  return *this;
}

// Missing components share one added stream. With computeNormals, normals that exist are computed
// anew as well; without it they are not touched.
Geometry& Geometry::computeTangentSpace(bool computeNormals, int32_t streamUsage,
                                        const std::vector<uint32_t>* triangles) {
  if (!indexStream_ || streams_.empty()) return *this;
  if (!format()->hasComponent(VertexComponent::XYZ)) {
    throw std::logic_error("Unable to compute normals without VertexComponent.XYZ");
  }
  if (!format()->hasComponent(VertexComponent::UV)) {
    throw std::logic_error("Unable to compute tangents without VertexComponent.UV");
  }
  auto indices = choose(*indexStream_, triangles);
  for (size_t i = 0; i < streams_.size(); ++i) {
    auto entry = streams_[i];
    requireIndices(indices, entry->numVertices());
    auto* normals = entry->getStreamByComponent(VertexComponent::NORMAL);
    auto* tangents = entry->getStreamByComponent(VertexComponent::TANGENT);
    VertexFormat missing;
    if (!normals && computeNormals) missing.addComponent(VertexComponent::NORMAL);
    if (!tangents) missing.addComponent(VertexComponent::TANGENT);
    std::shared_ptr<VertexStream> added;
    if (missing.numComponents() > 0) added = emptyStream(*entry, missing, streamUsage);
    fillTangents(*entry, tangents ? *tangents : *added, indices);
    if (computeNormals) fillNormals(*entry, normals ? *normals : *added, indices);
    // Joined only after it was filled, since addStream raises the signal and listeners should find
    // finished values.
    if (added) addStream(i, std::move(added));
  }
  return *this;
}

namespace {
// Indices have 16 bits and reach the vertices 0 to 65535, so exactly 65536 still fit.
void requireRoom(uint32_t own, uint32_t added) {
  if (own + added > 65536) throw std::length_error("A geometry cannot have more than 65536 vertices.");
}
}  // namespace

Geometry& Geometry::merge(const Geometry& other, uint32_t vertexStreamUsage, uint32_t indexStreamUsage) {
  if (!streams_.empty() && !other.streams_.empty() && streams_.size() != other.streams_.size()) {
    throw std::invalid_argument("Both geometry must have the same number of vertex streams.");
  }
  std::vector<const IVertexStream*> parts;
  for (auto* one : {static_cast<const Geometry*>(this), &other}) {
    if (!one->streams_.empty()) parts.push_back(one->streams_[0].get());
  }
  // The other's vertices come after the own ones, so its indices move up by their number: behind
  // 24 own vertices its vertex 0 is number 24. With vertices on one side only, nothing has to
  // move.
  uint32_t offset = parts.size() == 2 ? parts[0]->numVertices() : 0;
  if (!parts.empty()) requireRoom(offset, parts.back()->numVertices());
  // Works on a clone, so that a geometry sharing the old index stream keeps its indices.
  auto indices = indexStream_ ? indexStream_->clone(indexStreamUsage)
                              : std::make_shared<IndexStream>(indexStreamUsage, std::vector<uint16_t>{});
  if (other.indexStream_) indices->concat(*other.indexStream_, 0, 0, offset);
  if (!parts.empty()) {
    boundingBox();
    streams_ = {VertexStream::concat(parts, vertexStreamUsage)};
    seenBounds_ = boundsVersion();
  }
  indexStream_ = std::move(indices);
  hearsIndices_ = false;
  raiseChanged();
  return *this;
}

// Appends in place, where merge builds new streams. The room is checked before anything changes,
// so a batch that is full stays as it was. The own vertices are counted before the append, because
// the new indices are shifted by that number.
void Geometry::mergeForBatching(const Geometry& other, int32_t batchingId) {
  auto source = other.getVertexStream();
  if (!source) return;
  uint32_t own = streams_.empty() ? 0 : streams_[0]->numVertices(), added = source->numVertices();
  requireRoom(own, added);
  boundingBox();  // what was measured so far stays
  auto target = std::dynamic_pointer_cast<VertexStreamList>(getVertexStream());
  if (!target) {
    target = std::make_shared<VertexStreamList>();
    if (!streams_.empty()) target->pushVertexStream(std::dynamic_pointer_cast<VertexStream>(streams_[0]));
    streams_.resize(std::max<size_t>(1, streams_.size()));
    streams_[0] = target;
  }
  if (!indexStream_) indexStream_ = std::make_shared<IndexStream>(StreamUsage::DYNAMIC, std::vector<uint16_t>{});
  if (other.indexStream_) indexStream_->concat(*other.indexStream_, 0, 0, own);
  target->merge(*source);
  if (batchingId >= 0) {
    // One id for each added vertex: id 5 for 4 vertices appends 5, 5, 5, 5. A negative id adds
    // none.
    std::vector<float> ids(added, static_cast<float>(batchingId));
    if (auto* known = target->getStreamByComponent(VertexComponent::BATCHING_ID)) {
      known->pushFloats(ids);
    } else {
      target->pushVertexStream(std::make_shared<VertexStream>(
          StreamUsage::DYNAMIC, VertexFormat{VertexComponent::BATCHING_ID}, std::move(ids)));
    }
  }
  seenBounds_ = boundsVersion();
  raiseChanged();
}

Geometry& Geometry::flipNormals(bool flipTangents) {
  glm::mat4 negative(-1);
  // Only x, y and z change sign; w stays 1.
  negative[3][3] = 1;
  return applyTransform(negative, false, true, flipTangents);
}

Geometry& Geometry::invertWinding() {
  if (!indexStream_) return *this;
  auto& indices = indexStream_->lock();
  // Swapping the outer corners reverses the order, (0, 1, 2) to (2, 1, 0). Normals keep their
  // direction; flipNormals turns those.
  for (size_t i = 0; i + 3 <= indices.size(); i += 3) std::swap(indices[i], indices[i + 2]);
  indexStream_->unlock();
  return *this;
}

// Tests the ray against the triangles one by one and returns the number of the one with the
// smallest t, or -1. The transform must lead from the ray's space into that of the geometry.
int Geometry::cast(const Ray& ray, const glm::mat4* transform, glm::vec3* hitXYZ, glm::vec2* hitUV) const {
  if (!indexStream_ || streams_.empty()) return -1;
  auto* stream = streams_[0]->getStreamByComponent(VertexComponent::XYZ);
  if (!stream) return -1;
  glm::vec3 origin = ray.origin, direction = ray.direction;
  if (transform) {
    origin = glm::vec3(*transform * glm::vec4(origin, 1));
    direction = glm::normalize(glm::vec3(*transform * glm::vec4(direction, 0)));
  }
  auto& indices = indexStream_->lock();
  indexStream_->unlock(false);
  requireIndices(indices, stream->numVertices());
  auto& data = const_cast<std::vector<float>&>(stream->data());  // only read
  View3 position(data, stream->format(), VertexComponent::XYZ);

  constexpr float kParallel = 0.00001f;
  float best = std::numeric_limits<float>::infinity(), bestU = 0, bestV = 0;
  int hit = -1;
  for (size_t i = 0; i + 3 <= indices.size(); i += 3) {
    auto a = position.get(indices[i]);
    auto e1 = position.get(indices[i + 1]) - a, e2 = position.get(indices[i + 2]) - a;
    auto p = glm::cross(direction, e2);
    float det = glm::dot(e1, p);
    // Near zero the ray runs along the triangle's plane. The sign of det is not tested, so a
    // triangle is hit from either side.
    if (std::abs(det) < kParallel) continue;
    auto s = origin - a;
    float u = glm::dot(s, p) / det;
    if (u < 0 || u > 1) continue;
    auto q = glm::cross(s, e1);
    float v = glm::dot(direction, q) / det;
    if (v < 0 || u + v > 1) continue;
    float t = glm::dot(e2, q) / det;
    if (t >= best) continue;
    best = t;
    bestU = u;
    bestV = v;
    hit = static_cast<int>(i / 3);
  }
  if (hit < 0) return hit;
  if (hitXYZ) *hitXYZ = ray.origin + best * ray.direction;
  if (hitUV) {
    auto* textured = streams_[0]->getStreamByComponent(VertexComponent::UV);
    if (!textured) throw std::logic_error("Missing vertex component: u, v");
    View2 uv(const_cast<std::vector<float>&>(textured->data()), textured->format(), VertexComponent::UV);
    // u and v are the weights of the second and third corner, and the first has the rest: u = 0.25
    // and v = 0.25 leave it 0.5. Triangle 4 starts at index 12.
    auto first = static_cast<size_t>(hit) * 3;
    *hitUV = (1 - bestU - bestV) * uv.get(indices[first]) + bestU * uv.get(indices[first + 1]) +
             bestV * uv.get(indices[first + 2]);
  }
  return hit;
}

Geometry& Geometry::disposeLocalData(bool waitForUpload) {
  for (auto& stream : streams_) stream->disposeLocalData(waitForUpload);
  if (indexStream_) indexStream_->disposeLocalData(waitForUpload);
  return *this;
}

void Geometry::lostContextHandler() {
  for (auto& stream : streams_) stream->lostContextHandler();
  if (indexStream_) indexStream_->lostContextHandler();
}

void Geometry::dispose() {
  // Measured while the streams still exist. Afterwards seenBounds_ is 0, like the sum over no
  // streams, so the box remains available.
  boundingBox();
  for (auto& stream : streams_) stream->dispose();
  onStreams_.clear();
  streams_.clear();
  seenBounds_ = 0;
  if (indexStream_) indexStream_->dispose();
  indexStream_ = nullptr;
  hearsIndices_ = false;
  // Raised without the signal; a draw call notices the new version at its next update.
  ++version_;
}

}  // namespace karvo
