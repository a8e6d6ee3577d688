#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/graphics/Properties.h"
#include "media/gpu/GpuTypes.h"

namespace karvo {

class Context3DResource;

// A texture to draw into in place of the back buffer, cleared before the first thing drawn in a frame.
struct RenderTarget {
  std::shared_ptr<TextureResource> texture;
  uint32_t backgroundColor = 0;  // 0xRRGGBBAA
  bool depthAndStencil = true;
  int antiAliasing = 0;
};

// How the pixels of a pass meet those that are there.
struct ShaderSettings {
  bool enabled = true;
  uint32_t layer = 10;
  double priority = 0;
  std::shared_ptr<RenderTarget> renderTarget;  // null: the frame's own
  CompareMode depthTest = CompareMode::Less;
  bool depthWriteEnabled = true;
  uint32_t blending = Blending::NORMAL;
  Culling triangleCulling = Culling::Front;
  std::optional<ScissorRectangle> scissorRectangle;
  bool depthSortDrawCalls = false;  // the farthest first
  Culling stencilTriangleFace = Culling::FrontAndBack;
  CompareMode stencilCompareMode = CompareMode::Equal;
  StencilAction stencilActionOnBothPass = StencilAction::Keep;
  StencilAction stencilActionOnDepthFail = StencilAction::Keep;
  StencilAction stencilActionOnDepthPassStencilFail = StencilAction::Keep;
  uint32_t stencilReferenceValue = 0;
  uint32_t stencilReadMask = 255;
  uint32_t stencilWriteMask = 255;

  bool operator==(const ShaderSettings&) const = default;
  // Passes are drawn in ascending order of this.
  double order() const { return layer - priority; }
  // Takes what a mesh's properties say, or the defaults. Blended passes move behind the opaque ones of their
  // layer and the next. Throws std::invalid_argument for a comparison that does not exist.
  void read(const PropertyBindings& mesh);
  void apply(Context3DResource& context) const;
};

}  // namespace karvo
