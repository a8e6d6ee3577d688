#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "media/gpu/GpuDriver.h"

namespace karvo {

// A thing on the GPU, made by Context3DResource and freed with this object. When the context was lost,
// the object is only a shell: uploads into it do nothing.
class GpuObject {
 public:
  virtual ~GpuObject();
  GpuObject(const GpuObject&) = delete;
  GpuObject& operator=(const GpuObject&) = delete;

  // Never given twice, so that caches may compare it.
  uint64_t id() const { return id_; }
  GpuDriver::Name name() const { return name_; }
  bool isLost() const { return driver_.expired(); }

 protected:
  GpuObject(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuObjectKind kind,
            GpuDriver::Name name);
  std::shared_ptr<GpuDriver> driver() const { return driver_.lock(); }
  void countUpload(size_t bytes) const;
  void countConstants() const { ++stats_->constantCalls; }

 private:
  std::weak_ptr<GpuDriver> driver_;
  std::shared_ptr<GpuStats> stats_;
  GpuObjectKind kind_;
  GpuDriver::Name name_;
  uint64_t id_;
};

// A flat picture, or the six faces of a cube: right, left, top, bottom, front, back.
class GpuTexture : public GpuObject {
 public:
  const int width, height;
  const PixelFormat format;
  const int levels;
  const bool isCube;

  // A whole level, rows from the top. Throws std::invalid_argument for a wrong length.
  void upload(std::span<const uint8_t> pixels, int level = 0, int face = 0);
  void uploadPart(int x, int y, int partWidth, int partHeight, std::span<const uint8_t> pixels);
  // Fills the lower levels from level 0.
  void makeMipMaps();

 private:
  friend class Context3DResource;
  GpuTexture(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuDriver::Name name, int w,
             int h, PixelFormat f, int l, bool cube)
      : GpuObject(driver, std::move(stats), GpuObjectKind::Texture, name),
        width(w),
        height(h),
        format(f),
        levels(l),
        isCube(cube) {}
};

class GpuVertexBuffer : public GpuObject {
 public:
  const int numVertices;
  const int floatsPerVertex;

  void upload(std::span<const float> values, int firstVertex = 0);
  void upload(std::span<const uint8_t> bytes, int firstVertex = 0);

 private:
  friend class Context3DResource;
  GpuVertexBuffer(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuDriver::Name name,
                  int vertices, int floats)
      : GpuObject(driver, std::move(stats), GpuObjectKind::VertexBuffer, name),
        numVertices(vertices),
        floatsPerVertex(floats) {}
};

class GpuIndexBuffer : public GpuObject {
 public:
  const int numIndices;

  void upload(std::span<const uint16_t> indices, int firstIndex = 0);

 private:
  friend class Context3DResource;
  GpuIndexBuffer(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuDriver::Name name,
                 int indices)
      : GpuObject(driver, std::move(stats), GpuObjectKind::IndexBuffer, name), numIndices(indices) {}
};

// Registers of four floats that a std140 block reads.
class GpuConstantBuffer : public GpuObject {
 public:
  const int numRegisters;

  void upload(std::span<const float> values, int firstRegister = 0);

 private:
  friend class Context3DResource;
  GpuConstantBuffer(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuDriver::Name name,
                    int registers)
      : GpuObject(driver, std::move(stats), GpuObjectKind::ConstantBuffer, name), numRegisters(registers) {}
};

class GpuProgram : public GpuObject {
 private:
  friend class Context3DResource;
  GpuProgram(const std::shared_ptr<GpuDriver>& driver, std::shared_ptr<GpuStats> stats, GpuDriver::Name name)
      : GpuObject(driver, std::move(stats), GpuObjectKind::Program, name) {}
};

}  // namespace karvo
