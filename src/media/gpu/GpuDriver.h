#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "media/gpu/GpuTypes.h"

namespace karvo {

struct Image;

enum class GpuObjectKind : uint8_t { Texture, VertexBuffer, IndexBuffer, ConstantBuffer, Program };

// What Context3DResource sends on. Names of objects are the driver's own and never 0; tests record the
// calls with tests/support/RecordingDriver.h.
class GpuDriver {
 public:
  using Name = uint32_t;
  virtual ~GpuDriver() = default;

  virtual std::string info() const = 0;
  // Pixels cost the processor's time: no anti-aliasing unless it is asked for.
  virtual bool isSoftware() const { return false; }
  // The system has thrown the context away, as after a reset of the GPU.
  virtual bool isLost() const { return false; }
  virtual int maxTextureSize() const = 0;
  virtual int constantAlignment() const = 0;  // in registers

  virtual Name createTexture(int width, int height, PixelFormat format, int levels) = 0;
  virtual Name createCubeTexture(int size, PixelFormat format, int levels) = 0;
  // The face counts for cubes only.
  virtual void uploadTexture(Name texture, PixelFormat format, int face, int level, int x, int y, int width, int height,
                             std::span<const uint8_t> pixels) = 0;
  virtual void makeMipMaps(Name texture) = 0;
  virtual Name createBuffer(GpuObjectKind kind, size_t bytes, GpuUsage usage) = 0;
  virtual void uploadBuffer(Name buffer, size_t offset, std::span<const uint8_t> bytes) = 0;
  virtual Name createProgram(const ProgramSource& source) = 0;
  virtual void destroy(GpuObjectKind kind, Name name) = 0;

  virtual void configureBackBuffer(int width, int height, int antiAliasing, bool depthAndStencil) = 0;
  virtual void clear(float red, float green, float blue, float alpha, float depth, uint32_t stencil, uint32_t mask) = 0;
  virtual void setErrorChecking(bool on) = 0;
  virtual void setBlendFactors(BlendFactor source, BlendFactor destination) = 0;
  virtual void setColorMask(bool red, bool green, bool blue, bool alpha) = 0;
  virtual void setCulling(Culling culling) = 0;
  virtual void setDepthTest(bool write, CompareMode mode) = 0;
  virtual void setProgram(Name program) = 0;
  virtual void setProgramConstants(bool fragment, int firstRegister, std::span<const float> values) = 0;
  virtual void setConstantBufferAt(int slot, Name buffer, int firstRegister, int registers) = 0;
  // 0 is the back buffer. The surface is the face of a cube.
  virtual void setRenderTarget(Name texture, bool depthAndStencil, int antiAliasing, int surface) = 0;
  // The part of the back buffer that takes its place; null for all of it.
  virtual void setArea(const ScissorRectangle* area) = 0;
  virtual void setScissorRectangle(const ScissorRectangle* rectangle) = 0;
  virtual void setTextureAt(int slot, Name texture) = 0;
  virtual void setSamplingAt(int slot, const Sampling& sampling) = 0;
  virtual void setVertexBufferAt(int slot, Name buffer, int strideFloats, int offsetFloats, AttributeFormat format) = 0;
  virtual void setStencilReferenceValue(uint32_t reference, uint32_t readMask, uint32_t writeMask) = 0;
  virtual void setStencilActions(Culling face, CompareMode mode, StencilAction bothPass, StencilAction depthFail,
                                 StencilAction stencilFail) = 0;
  virtual void drawTriangles(Name indexBuffer, int firstIndex, int triangles) = 0;
  virtual void read(Name texture, Image& into) = 0;  // 0 is the back buffer
  // The texture covers what the picture leaves of the window; 0 leaves it black.
  virtual void showBackBuffer(int windowWidth, int windowHeight, Name ground) = 0;
};

// The real one, on the context that is current. Throws std::runtime_error where it is not OpenGL ES 3.
std::shared_ptr<GpuDriver> createGlesDriver(void* (*functionAddress)(const char* name));

}  // namespace karvo
