#include "content/program/Coarse.h"

#include <meshoptimizer.h>

#include <array>
#include <cmath>
#include <cstring>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>
#include <limits>

#include "content/program/RunningGear.h"

namespace karvo {

namespace {

using Triangle = std::array<glm::vec3, 3>;

glm::vec3 normalOf(const Triangle& t) {
  const glm::vec3 across = glm::cross(t[1] - t[0], t[2] - t[0]);
  const float length = glm::length(across);
  return length > 0 ? across / length : glm::vec3(0, 1, 0);
}

// Shares of the three corners in the point of their plane that lies nearest.
glm::vec3 sharesAt(const Triangle& t, const glm::vec3& point) {
  const glm::vec3 a = t[1] - t[0], b = t[2] - t[0], p = point - t[0];
  const float aa = glm::dot(a, a), ab = glm::dot(a, b), bb = glm::dot(b, b);
  const float area = aa * bb - ab * ab;
  if (!(area > 0)) return {1, 0, 0};
  const float u = (bb * glm::dot(a, p) - ab * glm::dot(b, p)) / area;
  const float v = (aa * glm::dot(b, p) - ab * glm::dot(a, p)) / area;
  return {1 - u - v, u, v};
}

// The same, drawn towards the middle until none lies more than so much beyond its corner.
glm::vec3 heldShares(const Triangle& t, const glm::vec3& point, float beyond) {
  constexpr float middle = 1.0f / 3;
  const glm::vec3 away = sharesAt(t, point) - middle;
  float part = 1;
  for (int i = 0; i < 3; ++i) {
    const float room = away[i] > 0 ? 1 + beyond - middle : middle + beyond;
    if (std::abs(away[i]) * part > room) part = room / std::abs(away[i]);
  }
  return middle + part * away;
}

class Surface {
 public:
  explicit Surface(const ModelData::Mesh& mesh) : mesh_(mesh), stride_(floatsPerVertex(mesh)) {
    for (size_t i = 0; i < mesh.indices.size(); i += 3) triangles_.push_back({at(i), at(i + 1), at(i + 2)});
  }

  // The triangle of the fine mesh that a coarse one mostly stands for.
  size_t nearest(const Triangle& coarse) const {
    constexpr float turned = 2;  // what a side that looks elsewhere costs, in units
    const glm::vec3 centre = (coarse[0] + coarse[1] + coarse[2]) / 3.0f, normal = normalOf(coarse);
    size_t best = 0;
    float least = std::numeric_limits<float>::max();
    for (size_t i = 0; i < triangles_.size(); ++i) {
      const auto& t = triangles_[i];
      const glm::vec3 shares = heldShares(t, centre, 0);
      const glm::vec3 there = shares.x * t[0] + shares.y * t[1] + shares.z * t[2];
      const float cost = glm::distance(there, centre) + turned * (1 - glm::dot(normalOf(t), normal));
      if (cost < least) least = cost, best = i;
    }
    return best;
  }

  // A corner as the fine triangle would have it if it reached so far.
  void write(size_t triangle, const glm::vec3& corner, std::vector<float>& vertices) const {
    constexpr float reach = 1;      // beyond it lie other pictures of the texture
    constexpr float finest = 1024;  // neighbours that hardly differ share their corners
    const glm::vec3 shares = heldShares(triangles_[triangle], corner, reach);
    const glm::vec3 inside = heldShares(triangles_[triangle], corner, 0);
    vertices.insert(vertices.end(), {corner.x, corner.y, corner.z});
    for (size_t i = 3; i < stride_; ++i) {
      float value = 0;
      for (int j = 0; j < 3; ++j) {
        const float part = i < 6 ? inside[j] : shares[j];
        value += part * mesh_.vertices[mesh_.indices[triangle * 3 + static_cast<size_t>(j)] * stride_ + i];
      }
      vertices.push_back(std::round(value * finest) / finest);
    }
  }

 private:
  glm::vec3 at(size_t index) const {
    const float* v = &mesh_.vertices[mesh_.indices[index] * stride_];
    return {v[0], v[1], v[2]};
  }

  const ModelData::Mesh& mesh_;
  size_t stride_;
  std::vector<Triangle> triangles_;
};

}  // namespace

void coarsen(ModelData::Mesh& mesh) {
  constexpr size_t finer = 3;         // times as many triangles has the usual form, but for wheels and tracks
  constexpr float mostError = 0.04f;  // of the mesh's size
  const size_t stride = floatsPerVertex(mesh), bytes = stride * sizeof(float);

  // Corners that differ only in their looks are one here: else no edge between two plates could go.
  std::vector<glm::vec3> points(mesh.vertices.size() / stride);
  for (size_t i = 0; i < points.size(); ++i) std::memcpy(&points[i], &mesh.vertices[i * stride], sizeof(glm::vec3));
  const std::vector<unsigned int> all(mesh.indices.begin(), mesh.indices.end());
  std::vector<unsigned int> places(points.size());
  const size_t count = meshopt_generateVertexRemap(places.data(), all.data(), all.size(), points.data(), points.size(),
                                                   sizeof(glm::vec3));
  meshopt_remapVertexBuffer(points.data(), points.data(), points.size(), sizeof(glm::vec3), places.data());
  const auto gear = findRunningGear(mesh, places);
  std::vector<unsigned int> left(gear.rest.size());
  meshopt_remapIndexBuffer(left.data(), gear.rest.data(), left.size(), places.data());
  left.resize(meshopt_simplify(left.data(), left.data(), left.size(), &points[0].x, count, sizeof(glm::vec3),
                               left.size() / 3 / finer * 3, mostError, 0, nullptr));

  const Surface surface(mesh);
  std::vector<float> corners;
  for (const auto corner : gear.corners) {
    const auto* vertex = &mesh.vertices[corner * stride];
    corners.insert(corners.end(), vertex, vertex + stride);
  }
  for (size_t i = 0; i < left.size(); i += 3) {
    const Triangle triangle{points[left[i]], points[left[i + 1]], points[left[i + 2]]};
    const size_t like = surface.nearest(triangle);
    for (const auto& corner : triangle) surface.write(like, corner, corners);
  }

  const size_t total = corners.size() / stride;
  std::vector<unsigned int> order(total), indices(total);
  const size_t kept = meshopt_generateVertexRemap(order.data(), nullptr, total, corners.data(), total, bytes);
  mesh.vertices.resize(kept * stride);
  meshopt_remapVertexBuffer(mesh.vertices.data(), corners.data(), total, bytes, order.data());
  meshopt_optimizeVertexCache(indices.data(), order.data(), order.size(), kept);
  mesh.indices.assign(indices.begin(), indices.end());
}

}  // namespace karvo
