/*
 * Translates a mesh's properties into the render state of a pass and sends that state to the GPU
 * context. read() takes settings from the properties and falls back to a default where one is
 * absent; apply() later passes the finished values on in one chain. read() lowers the priority
 * from its present value, so running it twice on the same blended settings lowers it twice.
 */
#include "engine/graphics/ShaderSettings.h"

#include <fmt/format.h>

#include <stdexcept>

#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {
// Compares the code with the known modes, so an unknown number throws here instead of reaching the
// context; code() below falls back silently.
CompareMode compareMode(const PropertyBindings& mesh, Property name, CompareMode otherwise, const char* what) {
  auto* value = mesh.getProperty(name);
  if (!value) return otherwise;
  for (auto mode : {CompareMode::Never, CompareMode::Equal, CompareMode::Greater, CompareMode::GreaterEqual,
                    CompareMode::Less, CompareMode::LessEqual, CompareMode::NotEqual, CompareMode::Always}) {
    if (value->code() == static_cast<uint32_t>(mode)) return mode;
  }
  throw std::invalid_argument(fmt::format("Invalid {} value: {}", what, value->number()));
}

template <class Enum>
Enum code(const PropertyBindings& mesh, Property name, Enum otherwise, uint32_t count) {
  auto* value = mesh.getProperty(name);
  // A missing property counts as count, which fails the range test just like a code that is too
  // large: with count 4, codes 0 to 3 pass.
  uint32_t found = value ? value->code() : count;
  return found < count ? static_cast<Enum>(found) : otherwise;
}

uint32_t number(const PropertyBindings& mesh, Property name, uint32_t otherwise) {
  auto* value = mesh.getProperty(name);
  return value ? value->code(otherwise) : otherwise;
}
}  // namespace

void ShaderSettings::read(const PropertyBindings& mesh) {
  depthWriteEnabled = mesh.number(Property::depthWriteEnabled, 1) != 0;
  depthTest = compareMode(mesh, Property::depthTest, CompareMode::Less, "depth test");
  triangleCulling = code(mesh, Property::triangleCulling, Culling::Front, 4);
  stencilTriangleFace = code(mesh, Property::stencilTriangleFace, Culling::FrontAndBack, 4);
  stencilCompareMode = compareMode(mesh, Property::stencilCompareMode, CompareMode::Always, "stencil compare mode");
  stencilActionOnBothPass = code(mesh, Property::stencilActionOnBothPass, StencilAction::Keep, 8);
  stencilActionOnDepthFail = code(mesh, Property::stencilActionOnDepthFail, StencilAction::Keep, 8);
  stencilActionOnDepthPassStencilFail =
      code(mesh, Property::stencilActionOnDepthPassStencilFail, StencilAction::Keep, 8);
  stencilReferenceValue = number(mesh, Property::stencilReferenceValue, 0);
  stencilReadMask = number(mesh, Property::stencilReadMask, 255);
  stencilWriteMask = number(mesh, Property::stencilWriteMask, 255);
  blending = number(mesh, Property::blending, Blending::NORMAL);
  layer = number(mesh, Property::layer, 10);
  // From layer 10 and priority 0 a blended pass gets layer 11 and priority -0.5, so order() gives
  // 11.5: after opaque passes at 10 and 11, before those at 12.
  if (blending != Blending::NORMAL) {
    priority -= 0.5;
    ++layer;
  }
}

void ShaderSettings::apply(Context3DResource& context) const {
  // Two factor indices share blending, the first in the low 16 bits and the second above them:
  // 0x00070006 gives 6 and 7.
  auto factor = [](uint32_t index) { return index < 10 ? static_cast<BlendFactor>(index) : BlendFactor::One; };
  context.setScissorRectangle(scissorRectangle)
      .setDepthTest(depthWriteEnabled, depthTest)
      .setBlendFactors(factor(blending & 0xFFFF), factor(blending >> 16))
      .setCulling(triangleCulling)
      .setStencilReferenceValue(stencilReferenceValue, stencilReadMask, stencilWriteMask)
      .setStencilActions(stencilTriangleFace, stencilCompareMode, stencilActionOnBothPass, stencilActionOnDepthFail,
                         stencilActionOnDepthPassStencilFail);
}

}  // namespace karvo
