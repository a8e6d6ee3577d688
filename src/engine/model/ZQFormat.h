#pragma once

#include <cstdint>
#include <string_view>

#include "engine/graphics/Properties.h"

namespace karvo {

// The model files: "ZQM", a 16-bit version, and a tree of chunks. A chunk begins with a 16-bit id and a
// 32-bit length that counts from that id. Everything is little-endian and unpadded.
namespace ZQChunk {
inline constexpr std::string_view SIGNATURE = "ZQM";
inline constexpr uint16_t VERSION = 100;
inline constexpr uint32_t HEADER_SIZE = 6;

enum Id : uint16_t {
  OPTIONS = 0x000A,
  PRIMARY = 0x515A,
  NODE = 0xA000,
  NODE_TRANSFORM = 0xA001,
  MESH = 0xB000,
  MESH_VERTEX_FORMAT = 0xB001,
  MESH_VERTICES = 0xB002,
  MESH_INDICES = 0xB003,
  MESH_BOUNDING_BOX = 0xB004,
  MESH_TRIANGLE_CULLING = 0xB005,
  MESH_TRANSFORM = 0xB006,
  MARTERIAL = 0xC000,
  TEXTURE = 0xD000,
  LIGHT = 0xE000,
  LIGHT_TRANSFORM = 0xE001,
  HIERARCHY = 0xF000,
};

// What a hierarchy record says of its child. The values from EMISSIVE on name texture slots of a material.
enum Hierarchy : uint16_t {
  HIERARCHY_NODE = 0,
  HIERARCHY_GEOMETRY = 1,
  HIERARCHY_EXTERNAL_GEOMETRY = 2,
  HIERARCHY_MARTERIAL = 3,
  HIERARCHY_EMISSIVE = 4,
  HIERARCHY_AMBIENT = 5,
  HIERARCHY_DIFFUSE = 6,
  HIERARCHY_SPECULAR = 7,
  HIERARCHY_SPECULAR_FACTOR = 8,
  HIERARCHY_SHININESS = 9,
  HIERARCHY_BUMP = 10,
  HIERARCHY_NORMALMAP = 11,
  HIERARCHY_TRANSPARENT_COLOR = 12,
  HIERARCHY_REFLECTION = 13,
  HIERARCHY_DISPLACEMENT_COLOR = 14,
  HIERARCHY_VECTOR_DISPLACEMENT_COLOR = 15,
  HIERARCHY_UNKNOW = 16,
};

// The material properties of the slots, from HIERARCHY_EMISSIVE on.
inline constexpr Property SLOTS[] = {
    Property::emissiveMap,    Property::ambientMap,           Property::diffuseMap,
    Property::specularMap,    Property::specularFactorMap,    Property::shininessMap,
    Property::lightHeightMap, Property::lightNormalMap,       Property::transparentColorMap,
    Property::reflectionMap,  Property::displacementColorMap, Property::vectorDisplacementColorMap,
};

enum Culling : uint16_t { TRIANGLE_CULLING_BACK = 0, TRIANGLE_CULLING_FONT = 1, TRIANGLE_CULLING_NONE = 2 };

// What an exporter notes in the chunk OPTIONS; reading does not depend on it.
enum Option : uint32_t {
  OPTION_NONE = 0,
  OPTION_UNITE_VERTEX_COORDINATE = 1,
  OPTION_MERGE_MESH = 2,
  OPTION_CONVERT_COORDINATE_SYSTEM = 4,
  OPTION_VERTEX_FORMAT_COLOR = 8,
  OPTION_VERTEX_FORMAT_NORMAL = 16,
  OPTION_VERTEX_FORMAT_TANGENT = 32,
  OPTION_VERTEX_FORMAT_BINORMAL = 64,
};

// For materials and lights, whose chunks are not read further than their names.
enum Blend : uint16_t {
  BLEND_TRANSLUCENT = 0,
  BLEND_ADDITIVE = 1,
  BLEND_MODULATE = 2,
  BLEND_MODULATE2 = 3,
  BLEND_OVER = 4,
};
enum Light : uint16_t { LIGHT_POINT = 0, LIGHT_DIRECTIONAL = 1, LIGHT_SPOT = 2 };
}  // namespace ZQChunk

// What a vertex holds, in this order.
namespace ZQVertexComponentType {
enum Bit : uint16_t { POSITION = 1, COLOR = 2, NORMAL = 4, TANGENT = 8, BINORMAL = 16, UV = 32, ST = 64 };
}

}  // namespace karvo
