#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/LazySignal.h"

namespace karvo {

class IVertexStream;
class IndexStream;
class VertexFormat;
class VertexStream;
struct Ray;

struct BoundingBox {
  glm::dvec3 minimum, maximum;
};
struct BoundingSphere {
  glm::dvec3 center;
  double radius;
};

// The shape of a mesh: triangles over vertices. Several streams are the frames of an animated shape. The
// outer side of a triangle is the one from which its corners run counter-clockwise.
class Geometry {
 public:
  using Streams = std::vector<std::shared_ptr<IVertexStream>>;

  // Without indices the vertices are taken three by three. With a box, the vertices are not measured.
  // A triangle count of -1 draws all.
  explicit Geometry(Streams vertexStreams = {}, std::shared_ptr<IndexStream> indexStream = nullptr,
                    uint32_t firstIndex = 0, int32_t numTriangles = -1, std::optional<BoundingBox> box = std::nullopt);
  ~Geometry();
  Geometry(const Geometry&) = delete;
  Geometry& operator=(const Geometry&) = delete;

  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }

  size_t numVertexStreams() const { return streams_.size(); }
  std::shared_ptr<IVertexStream> getVertexStream(size_t index = 0) const;  // null beyond the end
  void setVertexStream(std::shared_ptr<IVertexStream> stream, size_t index = 0);
  const std::shared_ptr<IndexStream>& indexStream() const { return indexStream_; }
  void setIndexStream(std::shared_ptr<IndexStream> stream);
  uint32_t firstIndex() const { return firstIndex_; }
  int32_t numTriangles() const { return numTriangles_; }
  void setNumTriangles(int32_t count) { numTriangles_ = count; }
  const VertexFormat* format() const;  // null without vertices

  const BoundingBox& boundingBox() const;
  const BoundingSphere& boundingSphere() const;

  // Streams need the write bit for what changes them, and the read bit.
  Geometry& applyTransform(const glm::mat4& transform, bool updatePositions = true, bool updateNormals = true,
                           bool updateTangents = true);
  // New streams get the usage of the positions, or the one given. With a list, only those triangles count.
  Geometry& computeNormals(int32_t streamUsage = -1, const std::vector<uint32_t>* triangles = nullptr);
  Geometry& computeTangentSpace(bool computeNormals = true, int32_t streamUsage = -1,
                                const std::vector<uint32_t>* triangles = nullptr);
  // Throws std::length_error where the vertices would be more than indices can name.
  Geometry& merge(const Geometry& other, uint32_t vertexStreamUsage = 3, uint32_t indexStreamUsage = 3);
  // Appends in place, for shapes that are drawn together. An id of 0 or more marks the added vertices, in
  // their component BATCHING_ID.
  void mergeForBatching(const Geometry& other, int32_t batchingId = -1);
  Geometry& flipNormals(bool flipTangents = true);
  Geometry& invertWinding();
  // The nearest triangle that the ray hits, or -1. The matrix takes the ray into the geometry's space.
  int cast(const Ray& ray, const glm::mat4* transform = nullptr, glm::vec3* hitXYZ = nullptr,
           glm::vec2* hitUV = nullptr) const;

  Geometry& disposeLocalData(bool waitForUpload = true);
  void lostContextHandler();
  void dispose();

  // Rises when streams are exchanged; their own versions tell of their data.
  uint32_t version() const { return version_; }
  // Also when the data of a stream changes, or the indices given to setIndexStream().
  Signal<Geometry&>& changed();

 private:
  void raiseChanged();
  void listen();
  void updateBoundingVolumes();
  uint32_t boundsVersion() const;
  void addStream(size_t index, std::shared_ptr<VertexStream> stream);

  std::string name_;
  Streams streams_;
  std::shared_ptr<IndexStream> indexStream_;
  uint32_t firstIndex_;
  int32_t numTriangles_;
  BoundingBox box_{};
  BoundingSphere sphere_{};
  uint32_t seenBounds_ = 0;
  uint32_t version_ = 1;
  bool isListening_ = false;  // from the first time that somebody asks for the signal
  bool hearsIndices_ = false;
  std::vector<Handle> onStreams_;
  LazySignal<Geometry&> changed_;
};

}  // namespace karvo
