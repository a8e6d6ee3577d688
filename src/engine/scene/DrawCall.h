#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/graphics/Properties.h"
#include "media/gpu/GpuTypes.h"

namespace karvo {

class Context3DResource;
class Geometry;
class GpuConstantBuffer;
class GpuIndexBuffer;
class GpuTexture;
class GpuVertexBuffer;
class Mesh;
struct ShaderPass;

// One mesh drawn by one pass, with the values that its program reads. Only what changed is written.
class DrawCall {
 public:
  explicit DrawCall(Mesh& mesh) : mesh_(mesh) {}

  Mesh& mesh() const { return mesh_; }
  const std::shared_ptr<const ShaderPass>& pass() const { return pass_; }

  // What the GPU has to be told anew when the next draw call differs in it.
  std::pair<const ShaderPass*, const TextureResource*> look() const {
    return {pass_.get(), textures_.empty() ? nullptr : textures_[0].texture.get()};
  }

  // A hidden mesh is not drawn either way.
  bool enabled = true;
  enum Channel : uint8_t { RED = 1, GREEN = 2, BLUE = 4, ALPHA = 8 };
  uint8_t colorMask = RED | GREEN | BLUE | ALPHA;

  // Of the geometry's middle on the screen: 0 is near, 1 is far.
  double depth(const PropertyBindings& scene) const;

  // Writes a value past the mesh's properties, for what changes every frame. The offset counts floats. A
  // name that the program does not read is ignored.
  void setParameter(Property name, const PropertyValue& value, int offset = 0);
  void setParameter(std::string_view name, const PropertyValue& value, int offset = 0);

 private:
  friend class RenderingController;

  void configure(std::shared_ptr<const ShaderPass> pass, const PropertyBindings& scene);
  void writeProperties(const PropertyBindings& scene);
  void takeGeometry();
  void update(const PropertyBindings& scene);
  // Sends what the GPU lacks; false where there is nothing to draw. All of a frame's uploads come before its
  // draws: some drivers finish what they draw before they take new data.
  bool prepare(Context3DResource& context);
  // The number of triangles drawn.
  uint32_t apply(Context3DResource& context) const;

  struct Texture {
    std::shared_ptr<TextureResource> texture;
    Sampling sampling;
    const GpuTexture* onGpu = nullptr;
  };
  struct Vertices {
    const GpuVertexBuffer* buffer;
    int offset;
    AttributeFormat format;
  };

  Mesh& mesh_;
  std::shared_ptr<const ShaderPass> pass_;
  std::vector<float> constants_;
  bool constantsChanged_ = true;
  std::shared_ptr<GpuConstantBuffer> buffer_;
  std::shared_ptr<GpuVertexBuffer> place_;  // localToWorld
  std::vector<Texture> textures_;
  std::vector<Vertices> vertices_;
  const GpuIndexBuffer* indices_ = nullptr;
  bool isIncomplete_ = false;  // the geometry lacks what the program reads

  // What was taken over last.
  uint64_t seenProperties_ = 0;
  uint32_t seenTransform_ = 0;
  const Geometry* seenGeometry_ = nullptr;
  uint32_t seenStreams_ = 0;
};

}  // namespace karvo
