#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace karvo {

// Numbered as materials store them.
enum class BlendFactor : uint8_t {
  DestinationAlpha,
  DestinationColor,
  One,
  OneMinusDestinationAlpha,
  OneMinusDestinationColor,
  OneMinusSourceAlpha,
  OneMinusSourceColor,
  SourceAlpha,
  SourceColor,
  Zero,
};

enum class CompareMode : uint8_t {
  Never = 1,
  Equal = 2,
  Greater = 4,
  GreaterEqual = 6,
  Less = 8,
  LessEqual = 10,
  NotEqual = 16,
  Always = 30,
};

// A triangle's front is the side from which its corners run clockwise on the screen. The outer sides
// of models run counter-clockwise, so models are drawn with Front.
enum class Culling : uint8_t { None, Front, Back, FrontAndBack };

enum class StencilAction : uint8_t {
  DecrementSaturate,
  DecrementWrap,
  IncrementSaturate,
  IncrementWrap,
  Invert,
  Keep,
  Set,
  Zero,
};

enum class PixelFormat : uint8_t {
  Rgba,  // four bytes a pixel
  Red,   // one byte a pixel, read as (r, 0, 0, 1)
  Dxt1,  // these four are compressed; what a driver lacks is decoded
  Dxt5,
  Etc2,
  Etc2Alpha,
};

struct Sampling {
  enum Filter : uint8_t { Nearest, Linear };
  enum MipMap : uint8_t { NoMipMap, NearestMipMap, LinearMipMap };
  enum Wrap : uint8_t { Clamp, Repeat };

  Filter filter = Linear;
  MipMap mipMap = NoMipMap;
  Wrap wrap = Clamp;
  bool operator==(const Sampling&) const = default;
};

enum class AttributeFormat : uint8_t { Float1, Float2, Float3, Float4, Bytes4 /* 0..255 read as 0..1 */ };

enum class GpuUsage : uint8_t { Static, Dynamic };

struct ScissorRectangle {
  int x = 0, y = 0, width = 0, height = 0;  // pixels from the top left of the target
  bool operator==(const ScissorRectangle&) const = default;
};

// GLSL ES 3.00 without its first line and without precision statements. Inputs are bound by
// layout(location = SLOT); positions are written for a depth of 0 to 1, y up.
struct ProgramSource {
  std::string name;  // for messages
  std::string vertex;
  std::string fragment;
  std::vector<std::string> samplers;        // their names, for texture slots 0, 1, …
  std::vector<std::string> constantBlocks;  // names of std140 uniform blocks, for constant slots 0, 1, …
};

// Since the last resetStats.
struct GpuStats {
  int drawCalls = 0;
  int triangles = 0;
  int stateCalls = 0;     // state changes that reached the driver
  int constantCalls = 0;  // uniforms and constant buffers written
  int uploads = 0;        // vertex, index and texture uploads
  int64_t uploadedBytes = 0;
};

}  // namespace karvo
