#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "media/gpu/GpuTypes.h"

namespace karvo {

// A group of floats that each vertex carries. Equal fields and format are the same component.
struct VertexComponent {
  std::string_view fields;    // "x, y, z"; must outlive the component
  uint32_t nativeFormat = 0;  // 0 to 3: one to four floats; 4: four bytes

  constexpr uint32_t numProperties() const { return nativeFormat < 4 ? nativeFormat + 1 : 4; }
  constexpr uint32_t numBytes() const { return 4 * numProperties(); }
  std::string_view nativeFormatString() const;
  AttributeFormat attributeFormat() const { return static_cast<AttributeFormat>(nativeFormat); }
  std::string_view getProperty(uint32_t position) const;  // "" beyond the end
  int getPropertyOffset(std::string_view field) const;    // -1 without such a field
  int getPropertyBytesOffset(std::string_view field) const { return 4 * getPropertyOffset(field); }
  bool hasProperty(std::string_view field) const { return getPropertyOffset(field) >= 0; }
  std::string toString() const { return std::string(fields); }
  constexpr bool operator==(const VertexComponent&) const = default;

  static const VertexComponent XYZ, XY, UV, RGB, RGBA, NORMAL, ST, ID, BATCHING_ID, TANGENT;
  // One or two bones, each with its weight.
  static const VertexComponent BONE_0_1, BONE_2_3, BONE_4_5, BONE_6_7, BONE_8_9, BONE_10_11, BONE_S;
  static const std::array<VertexComponent, 6> BONES;  // those with two bones
};

inline constexpr VertexComponent VertexComponent::XYZ{"x, y, z", 2};
inline constexpr VertexComponent VertexComponent::XY{"x, y", 1};
inline constexpr VertexComponent VertexComponent::UV{"u, v", 1};
inline constexpr VertexComponent VertexComponent::RGB{"r, g, b", 2};
inline constexpr VertexComponent VertexComponent::RGBA{"r, g, b, a", 3};
inline constexpr VertexComponent VertexComponent::NORMAL{"nx, ny, nz", 2};
inline constexpr VertexComponent VertexComponent::ST{"s, t", 1};
inline constexpr VertexComponent VertexComponent::ID{"id", 0};
inline constexpr VertexComponent VertexComponent::BATCHING_ID{"batchingId", 0};
inline constexpr VertexComponent VertexComponent::TANGENT{"tx, ty, tz", 2};
inline constexpr VertexComponent VertexComponent::BONE_0_1{"boneId0, boneWeight0, boneId1, boneWeight1", 3};
inline constexpr VertexComponent VertexComponent::BONE_2_3{"boneId2, boneWeight2, boneId3, boneWeight3", 3};
inline constexpr VertexComponent VertexComponent::BONE_4_5{"boneId4, boneWeight4, boneId5, boneWeight5", 3};
inline constexpr VertexComponent VertexComponent::BONE_6_7{"boneId6, boneWeight6, boneId7, boneWeight7", 3};
inline constexpr VertexComponent VertexComponent::BONE_8_9{"boneId8, boneWeight8, boneId9, boneWeight9", 3};
inline constexpr VertexComponent VertexComponent::BONE_10_11{"boneId10, boneWeight10, boneId11, boneWeight11", 3};
inline constexpr VertexComponent VertexComponent::BONE_S{"boneIdS, boneWeightS", 1};
inline constexpr std::array<VertexComponent, 6> VertexComponent::BONES{BONE_0_1, BONE_2_3, BONE_4_5,
                                                                       BONE_6_7, BONE_8_9, BONE_10_11};

// The components of a vertex, in their order.
class VertexFormat {
 public:
  VertexFormat() = default;
  VertexFormat(std::initializer_list<VertexComponent> components);
  static const VertexFormat& standard();  // XYZ, UV

  // Throws std::invalid_argument for one that is there already, unless `force`, which leaves it out.
  void addComponent(const VertexComponent& component, bool force = false);
  void add(const VertexFormat& other, bool force = false);

  size_t numComponents() const { return components_.size(); }
  const VertexComponent& getComponent(size_t index) const { return components_.at(index); }
  bool hasComponent(const VertexComponent& component) const { return getOffset(component) >= 0; }
  int getOffset(const VertexComponent& component) const;  // in floats; -1 when it is missing
  uint32_t numFloats() const { return numFloats_; }       // of a vertex
  bool operator==(const VertexFormat&) const = default;

 private:
  std::vector<VertexComponent> components_;
  uint32_t numFloats_ = 0;
};

}  // namespace karvo
