#pragma once

#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

// What is drawn by ours and by other engines, so that the same pictures are compared.
namespace karvo {

inline constexpr int kWidth = 1280, kHeight = 720;
inline constexpr float kSize = 16;  // of a sprite
inline constexpr int kCubes = 300;
inline constexpr float kFieldOfView = 0.61f;

// 64 × 64 pixels of four bytes.
inline std::vector<uint8_t> atlas() {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < 64; ++y) {
    for (int x = 0; x < 64; ++x) {
      for (int part : {x * 4, y * 4, (x / 8 + y / 8) % 2 * 128, 255}) pixels.push_back(static_cast<uint8_t>(part));
    }
  }
  return pixels;
}

// Where sprite i is in a frame.
inline std::pair<float, float> spritePlace(size_t i, int frame) {
  double x = static_cast<double>(i) * 0.618034 + frame * 0.001, y = static_cast<double>(i) * 0.3247 + frame * 0.0007;
  return {static_cast<float>((x - std::floor(x)) * (kWidth - kSize)),
          static_cast<float>((y - std::floor(y)) * (kHeight - kSize))};
}

struct Shape {
  std::vector<float> vertices;  // x, y, z, u, v
  std::vector<uint16_t> indices;
};

// Of two units, its triangles counter-clockwise from outside for eyes that look along +Z.
inline Shape cube() {
  Shape shape;
  for (int axis = 0; axis < 3; ++axis) {
    for (float side : {-1.0f, 1.0f}) {
      auto first = static_cast<uint16_t>(shape.vertices.size() / 5);
      for (int corner = 0; corner < 4; ++corner) {
        float a = corner == 1 || corner == 2 ? 1.0f : -1.0f, b = corner >= 2 ? 1.0f : -1.0f;
        float point[3];
        point[axis] = side;
        point[(axis + 1) % 3] = a * -side;
        point[(axis + 2) % 3] = b;
        shape.vertices.insert(shape.vertices.end(), {point[0], point[1], point[2], (a + 1) / 2, (1 - b) / 2});
      }
      for (int i : {0, 1, 2, 0, 2, 3}) shape.indices.push_back(static_cast<uint16_t>(first + i));
    }
  }
  return shape;
}

struct Place {
  float x, y, z;
};
inline Place cubePlace(int i) {
  return {static_cast<float>(i % 20 - 9.5) * 3, static_cast<float>(i / 20 % 5 - 2) * 3,
          20 + static_cast<float>(i / 100) * 12};
}

}  // namespace karvo
