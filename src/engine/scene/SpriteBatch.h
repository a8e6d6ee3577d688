#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "media/gpu/GpuTypes.h"

namespace karvo {

class Context3DResource;
class GpuConstantBuffer;
class GpuIndexBuffer;
class GpuProgram;
class GpuVertexBuffer;
class Sprite2D;
class TextureResource;

// All sprites of a scene, by layer and then in the order in which they came in. Their corners lie in one
// buffer; neighbours that look alike to the GPU are drawn by one call, and what did not move is not written.
class SpriteBatch {
 public:
  SpriteBatch();
  ~SpriteBatch();

  void add(Sprite2D& sprite);
  void remove(Sprite2D& sprite);
  size_t size() const { return items_.size() - removed_; }
  size_t numPasses() const;

  // Takes over what changed since the last frame.
  void update();
  // Sends what the GPU lacks.
  void prepare(Context3DResource& context);
  // The order of the next sprite that is not drawn yet; infinite after the last.
  double nextOrder() const { return next_ < items_.size() ? items_[next_].order : 1e300; }
  // Draws those whose order is below the limit. Expects the scene's constants in slot 0.
  void drawBelow(Context3DResource& context, double limit);
  void rewind() { next_ = 0; }

 private:
  // What a draw call is made of.
  struct Look {
    TextureResource* texture = nullptr;
    uint32_t blending = 0;
    bool isRepeating = false;
    bool operator==(const Look&) const = default;
  };
  struct Item {
    double order = 0;
    uint64_t sequence = 0;
    Sprite2D* sprite = nullptr;
    uint64_t seenMaterial = 0;
    Look look;
    bool isTinted = false;  // faded or grey: takes the dearer program
  };
  struct Corner {
    float x, y, u, v;
    uint8_t tint[4];
  };

  void sort();
  void readMaterial(Item& item);
  void write(size_t index);

  std::vector<Item> items_;
  std::vector<Corner> corners_;
  size_t removed_ = 0;
  uint64_t nextSequence_ = 0;
  bool isSorted_ = true;
  size_t dirtyBegin_ = 0, dirtyEnd_ = 0;  // sprites whose corners the GPU lacks
  size_t next_ = 0;

  std::shared_ptr<GpuVertexBuffer> vertices_;
  std::shared_ptr<GpuIndexBuffer> indices_;
  std::shared_ptr<GpuProgram> plain_, tinted_;
};

}  // namespace karvo
