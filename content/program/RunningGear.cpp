/*
 * Sorts the triangles of a tank into running gear and the rest, working on corner indices alone
 * and adding no vertices. partsOf splits the mesh into connected parts, and Part measures each:
 * its box, and its radius at each x. findRunningGear takes a part for a track if it surrounds
 * enough round ones, and those for its wheels. Tracks are kept whole, wheels are replaced by what
 * Part::disc leaves of them.
 */
#include "content/program/RunningGear.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/vec3.hpp>
#include <iterator>
#include <map>
#include <numeric>
#include <set>
#include <span>

namespace karvo {

namespace {

using Corners = std::vector<unsigned int>;

constexpr float kTolerance = 0.005f;  // the files have three digits

// Triangles that hang together.
class Part {
 public:
  // Needs at least one corner. The box must be complete before the second loop, since radii are
  // measured from its middle. The first corner at an x sets the radius there; another that differs
  // by the tolerance or more means that the part has no rings.
  Part(const ModelData::Mesh& mesh, Corners corners) : mesh_(mesh), corners_(std::move(corners)) {
    low_ = high_ = at(corners_[0]);
    for (const auto corner : corners_) {
      low_ = glm::min(low_, at(corner));
      high_ = glm::max(high_, at(corner));
    }
    for (const auto corner : corners_) {
      const float radius = radiusOf(corner);
      const auto ring = rings_.emplace(at(corner).x, radius).first;
      hasRings_ = hasRings_ && std::abs(ring->second - radius) < kTolerance;
    }
  }

  const Corners& corners() const { return corners_; }
  float z() const { return middle().z; }

  // Rings of corners about an axis along x, as high as long.
  bool isRound() const {
    constexpr size_t fewestRings = 4;
    const glm::vec3 size = high_ - low_;
    // Height and length may differ by less than a tenth of the height: 0.80 by 0.75 is round, 0.80
    // by 0.70 is not.
    return hasRings_ && rings_.size() >= fewestRings && std::abs(size.y - size.z) < 0.1f * size.y;
  }

  // A sheet of cloth on an aerial, which goes from afar: a pennant would hang in the air.
  bool isPennant() const { return high_.x - low_.x < 0.02f; }

  bool isAround(const Part& wheel) const {
    // Both lie on one side of x = 0 and the track does not reach across, which rules out a hull
    // around the wheels of both sides. Widths along x are not compared.
    return wheel.middle().x * middle().x > 0 && low_.x * high_.x > 0 && low_.y <= wheel.low_.y &&
           high_.y >= wheel.high_.y && low_.z <= wheel.low_.z && high_.z >= wheel.high_.z;
  }

  // This wheel from afar. One with a body keeps its tread and its back.
  Corners disc(bool hasBody, const Corners& places) const {
    const bool looksRight = middle().x > 0;
    std::vector<std::pair<float, float>> rings(rings_.begin(), rings_.end());  // x and radius, from the outside in
    if (looksRight) std::ranges::reverse(rings);
    // With radii 0.1, 0.3, 0.4 and 0.4 at x = 1.5, 1.4, 1.35 and 1.1, the rim is at 1.35, the back
    // at 1.1 and the edge, the widest ring below full radius, at 1.4. A plain cylinder has no such
    // edge and stays whole.
    const float widest = std::ranges::max(rings, {}, &std::pair<float, float>::second).second;
    const auto isWidest = [widest](const auto& ring) { return ring.second > widest - kTolerance; };
    const float back = rings.back().first, rim = std::ranges::find_if(rings, isWidest)->first;
    std::erase_if(rings, isWidest);
    if (rings.empty()) return corners_;
    const float edge = std::ranges::max(rings, {}, &std::pair<float, float>::second).first;

    Corners left, inner;
    for (size_t i = 0; i < corners_.size(); i += 3) {
      const std::span<const unsigned int> triangle(&corners_[i], 3);
      const auto count = [&](float x) {
        // Comparing exactly works because edge, rim and back are themselves taken from corners.
        return std::ranges::count_if(triangle, [&](auto corner) { return at(corner).x == x; });
      };
      const bool isRim = count(edge) > 0 && count(edge) + count(rim) == 3;
      if (isRim || (hasBody && count(rim) + count(back) == 3)) {
        left.insert(left.end(), triangle.begin(), triangle.end());
      } else {
        // Where a dropped triangle touched the edge, the disc has to close the hole.
        std::ranges::copy_if(triangle, std::back_inserter(inner), [&](auto corner) { return at(corner).x == edge; });
      }
    }
    // Sorted by angle for the fan below. The sign of z follows the side, as the wheels of the two
    // sides mirror each other and need opposite windings.
    std::ranges::sort(inner, {}, [&](auto corner) {
      const glm::vec3 from = at(corner) - middle();
      return std::atan2(looksRight ? -from.z : from.z, from.y);
    });
    const auto isSame = [&](auto a, auto b) { return places[a] == places[b]; };
    // Vertices at one place have the same angle and so are neighbours here. The fan makes two
    // triangles fewer than corners: 8 give 6.
    inner.erase(std::ranges::unique(inner, isSame).begin(), inner.end());
    for (size_t i = 2; i < inner.size(); ++i) left.insert(left.end(), {inner[0], inner[i - 1], inner[i]});
    return left;
  }

 private:
  glm::vec3 at(unsigned int corner) const {
    const float* v = &mesh_.vertices[corner * floatsPerVertex(mesh_)];
    return {v[0], v[1], v[2]};
  }
  // The middle of the box, not the mean of the corners, which would lean to where they are dense.
  glm::vec3 middle() const { return (low_ + high_) / 2.0f; }
  float radiusOf(unsigned int corner) const {
    const glm::vec3 from = at(corner) - middle();
    return std::hypot(from.y, from.z);
  }

  const ModelData::Mesh& mesh_;
  Corners corners_;
  std::map<float, float> rings_;  // the radius at each x
  bool hasRings_ = true;
  glm::vec3 low_, high_;
};

std::vector<Part> partsOf(const ModelData::Mesh& mesh, const Corners& places) {
  Corners next(places.size());
  std::iota(next.begin(), next.end(), 0u);
  // Follows the links to the place that stands for the whole part, shortening the way as it goes.
  // Places must be smaller than their own number, as they index this list.
  const auto leader = [&](unsigned int place) {
    while (next[place] != place) place = next[place] = next[next[place]];
    return place;
  };
  for (size_t i = 0; i < mesh.indices.size(); ++i) {
    // Joins each corner to the first of its triangle: index 7 goes with 6.
    next[leader(places[mesh.indices[i]])] = leader(places[mesh.indices[i - i % 3]]);
  }
  std::map<unsigned int, Corners> found;
  // Corners of a triangle share a leader, so they stay together in threes, which disc() counts on.
  for (const auto corner : mesh.indices) found[leader(places[corner])].push_back(corner);
  std::vector<Part> parts;
  for (auto& [key, corners] : found) parts.emplace_back(mesh, std::move(corners));
  return parts;
}

}  // namespace

RunningGear findRunningGear(const ModelData::Mesh& mesh, const Corners& places) {
  const auto parts = partsOf(mesh, places);
  std::set<const Part*> wheels, tracks;
  for (const auto& track : parts) {
    constexpr size_t fewestWheels = 3;
    std::vector<const Part*> within;
    for (const auto& part : parts) {
      if (&part != &track && part.isRound() && track.isAround(part)) within.push_back(&part);
    }
    // Fewer round parts inside could be chance, as with a box around a roller.
    if (within.size() < fewestWheels) continue;
    tracks.insert(&track);
    wheels.insert(within.begin(), within.end());
  }
  const auto z = [](const Part* wheel) { return wheel->z(); };

  RunningGear gear;
  for (const auto& part : parts) {
    const auto& corners = part.corners();
    if (wheels.contains(&part)) {
      // One sees past the first and the last.
      const bool isLast = part.z() < std::ranges::min(wheels, {}, z)->z() + kTolerance ||
                          part.z() > std::ranges::max(wheels, {}, z)->z() - kTolerance;
      // The ends are taken over the wheels of both sides together, with the tolerance for small
      // differences between them.
      const auto disc = part.disc(isLast, places);
      gear.corners.insert(gear.corners.end(), disc.begin(), disc.end());
    } else if (!part.isPennant()) {
      auto& into = tracks.contains(&part) ? gear.corners : gear.rest;
      into.insert(into.end(), corners.begin(), corners.end());
    }
  }
  return gear;
}

}  // namespace karvo
