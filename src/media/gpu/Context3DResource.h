#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "media/gpu/GpuObjects.h"

namespace karvo {

// The only way to the GPU. Setting what is set already costs nothing, so callers set the whole state
// that they need. Origin is the top left, also of textures drawn into; depth runs from 0 to 1.
//
// A frame: the scene draws into the back buffer and calls present(); the 2D display list draws above it,
// into the same buffer; showOnWindow() copies it to the window, whose buffers the caller then swaps.
class Context3DResource {
 public:
  static constexpr int kSlots = 8;
  // Slots from kSlots on hold one value for all vertices of a draw: the first of their buffer. What differs
  // from draw to draw is best kept there; software drivers take twenty times as long over constants.
  static constexpr int kVertexSlots = 12;
  enum ClearMask : uint32_t { ClearColor = 1, ClearDepth = 2, ClearStencil = 4, ClearAll = 0xFFFFFFFF };

  // The latest one; null while there is no context.
  static Context3DResource* instance();
  explicit Context3DResource(std::shared_ptr<GpuDriver> driver);
  ~Context3DResource();

  std::string driverInfo() const { return driver_->info(); }
  bool isSoftware() const { return driver_->isSoftware(); }
  bool isLost() const { return driver_->isLost(); }
  int maxTextureSize() const { return driver_->maxTextureSize(); }
  // Ranges of constant buffers begin at multiples of this many registers.
  int constantAlignment() const { return driver_->constantAlignment(); }

  bool enabledErrorChecking() const { return errorChecking_; }
  void enableErrorChecking(bool on);

  // All levels down to 1 × 1 when mipMaps is set. Null where the GPU refuses.
  std::shared_ptr<GpuTexture> createTexture(int width, int height, PixelFormat format = PixelFormat::Rgba,
                                            bool mipMaps = false);
  // It is set and drawn into like any other; setRenderToTexture takes the face as its surface.
  std::shared_ptr<GpuTexture> createCubeTexture(int size, PixelFormat format = PixelFormat::Rgba, bool mipMaps = false);
  std::shared_ptr<GpuVertexBuffer> createVertexBuffer(int numVertices, int floatsPerVertex,
                                                      GpuUsage usage = GpuUsage::Static);
  std::shared_ptr<GpuIndexBuffer> createIndexBuffer(int numIndices, GpuUsage usage = GpuUsage::Static);
  std::shared_ptr<GpuConstantBuffer> createConstantBuffer(int numRegisters, GpuUsage usage = GpuUsage::Dynamic);
  // Throws std::runtime_error with the compiler's words.
  std::shared_ptr<GpuProgram> createProgram(const ProgramSource& source);

  Context3DResource& configureBackBuffer(int width, int height, int antiAliasing, bool depthAndStencil);
  int backBufferWidth() const { return backBufferWidth_; }
  int backBufferHeight() const { return backBufferHeight_; }
  // Until it is taken back, this part of the back buffer is drawn, cleared and read as if it were all of it.
  Context3DResource& setArea(const std::optional<ScissorRectangle>& area);

  // The whole target, whatever the scissor rectangle and the masks say.
  void clear(float red = 0, float green = 0, float blue = 0, float alpha = 1, float depth = 1, uint32_t stencil = 0,
             uint32_t mask = ClearAll);

  Context3DResource& setBlendFactors(BlendFactor source, BlendFactor destination);
  Context3DResource& setColorMask(bool red, bool green, bool blue, bool alpha);
  Context3DResource& setCulling(Culling culling);
  Context3DResource& setDepthTest(bool write, CompareMode mode);
  Context3DResource& setProgram(const GpuProgram& program);

  // Four floats a register, into the current program's uniform array `vec4 vertexConstants[N]` or
  // `vec4 fragmentConstants[N]`. Always sent.
  enum class ProgramType { Vertex, Fragment };
  Context3DResource& setProgramConstantsFromVector(ProgramType type, int firstRegister, std::span<const float> values);
  // The same from little-endian bytes. A count of -1 takes all whole registers from the offset on.
  Context3DResource& setProgramConstantsFromByteArray(ProgramType type, int firstRegister,
                                                      std::span<const uint8_t> bytes, size_t byteOffset = 0,
                                                      int numRegisters = -1);
  // For what seldom changes: a block that stays on the GPU. A count of -1 is the rest of the buffer.
  Context3DResource& setConstantBufferAt(int slot, const GpuConstantBuffer* buffer, int firstRegister = 0,
                                         int numRegisters = -1);

  Context3DResource& setRenderToBackBuffer();
  Context3DResource& setRenderToTexture(const GpuTexture& texture, bool depthAndStencil = false, int antiAliasing = 0,
                                        int surface = 0);
  Context3DResource& setScissorRectangle(const std::optional<ScissorRectangle>& rectangle);
  Context3DResource& setTextureAt(int slot, const GpuTexture* texture, const Sampling& sampling = {});
  Context3DResource& setVertexBufferAt(int slot, const GpuVertexBuffer* buffer, int offsetFloats = 0,
                                       AttributeFormat format = AttributeFormat::Float4);
  Context3DResource& setStencilReferenceValue(uint32_t reference = 0, uint32_t readMask = 255,
                                              uint32_t writeMask = 255);
  Context3DResource& setStencilActions(Culling face = Culling::FrontAndBack, CompareMode mode = CompareMode::Always,
                                       StencilAction bothPass = StencilAction::Keep,
                                       StencilAction depthFail = StencilAction::Keep,
                                       StencilAction depthPassStencilFail = StencilAction::Keep);

  // A count of -1 draws all that the buffer holds.
  Context3DResource& drawTriangles(const GpuIndexBuffer& indices, int firstIndex = 0, int numTriangles = -1);

  // The scene's picture of this frame is complete.
  Context3DResource& present();
  // Whether a scene was presented since the last showOnWindow; if not, the display list clears first.
  bool isPresented() const { return presented_; }
  // Copies the back buffer into the middle of the window's own buffer, as large as it fits. What is left shows tiles of
  // the ground, or nothing.
  void showOnWindow(int windowWidth, int windowHeight, const GpuTexture* ground = nullptr);

  // What the back buffer shows now.
  Context3DResource& drawToBitmapData(Image& destination);

  const GpuStats& stats() const { return *stats_; }
  void resetStats() { *stats_ = {}; }

 private:
  struct Target {
    uint64_t texture = 0;  // 0 is the back buffer
    bool depthAndStencil = true;
    int antiAliasing = 0;
    int surface = 0;
    bool operator==(const Target&) const = default;
  };
  struct Stencil {
    Culling face = Culling::FrontAndBack;
    CompareMode mode = CompareMode::Equal;
    StencilAction actions[3] = {StencilAction::Keep, StencilAction::Keep, StencilAction::Keep};
    bool operator==(const Stencil&) const = default;
  };
  struct VertexSlot {
    uint64_t buffer = 0;
    int offset = 0;
    std::optional<AttributeFormat> format;
    bool operator==(const VertexSlot&) const = default;
  };
  struct ConstantSlot {
    uint64_t buffer = 0;
    int first = 0, count = 0;
    bool operator==(const ConstantSlot&) const = default;
  };

  // True, and counted, when the cached value changed and the driver must be told.
  template <class T>
  bool change(T& cached, const T& value);

  std::shared_ptr<GpuDriver> driver_;
  std::shared_ptr<GpuStats> stats_;
  bool errorChecking_ = false;
  bool presented_ = false;
  int backBufferWidth_ = 0, backBufferHeight_ = 0;
  Target target_;
  std::optional<ScissorRectangle> area_, scissor_;
  std::optional<std::pair<bool, CompareMode>> depthTest_;
  uint64_t program_ = 0;
  std::optional<std::pair<BlendFactor, BlendFactor>> blend_;
  std::optional<Culling> culling_;
  std::array<bool, 4> colorMask_{true, true, true, true};
  std::array<uint32_t, 3> stencilReference_{0, 255, 255};
  Stencil stencil_;
  std::array<VertexSlot, kVertexSlots> vertexSlots_;
  std::array<uint64_t, kSlots> textures_{};
  std::array<std::optional<Sampling>, kSlots> samplings_;
  std::array<ConstantSlot, kSlots> constants_;
};

}  // namespace karvo
