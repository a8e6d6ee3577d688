#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/resource/ResourceLibrary.h"
#include "engine/scene/LazySignal.h"
#include "media/gpu/GpuTypes.h"

namespace karvo {

class Context3DResource;
class GpuIndexBuffer;
class GpuProgram;
class GpuVertexBuffer;
class IndexStream;
class VertexStream;

// Entered in the library from birth to death, so that a lost context reaches it.
class RegisteredResource : public GpuResource {
 public:
  RegisteredResource(const RegisteredResource&) = delete;
  RegisteredResource& operator=(const RegisteredResource&) = delete;

 protected:
  RegisteredResource();
  ~RegisteredResource() override { unregister(); }
  void unregister();

 private:
  uint32_t handle_ = 0xFFFFFFFF;
};

// The GPU's copy of a vertex stream, made when it is first drawn and again after changes.
class VertexBuffer3DResource : public RegisteredResource {
 public:
  explicit VertexBuffer3DResource(VertexStream& source) : stream_(&source) {}

  Kind kind() const override { return Kind::VertexBuffer; }
  uint32_t numVertices() const { return numVertices_; }  // of the last upload
  // Null when the stream is empty, or the GPU refuses. Throws std::logic_error after dispose().
  const GpuVertexBuffer* getVertexBuffer3D(Context3DResource& context);
  void lostContextHandler() override { buffer_ = nullptr; }
  void dispose();

  Signal<VertexBuffer3DResource&>& uploaded() { return uploaded_.get("VertexBuffer3DRessource.uploaded"); }

 private:
  VertexStream* stream_;
  std::shared_ptr<GpuVertexBuffer> buffer_;
  uint32_t numVertices_ = 0;
  uint32_t seen_ = 0;
  LazySignal<VertexBuffer3DResource&> uploaded_;
};

class IndexBuffer3DResource : public RegisteredResource {
 public:
  explicit IndexBuffer3DResource(IndexStream& source) : stream_(&source) {}

  Kind kind() const override { return Kind::IndexBuffer; }
  uint32_t numIndices() const { return numIndices_; }  // of the last upload
  // Null when the stream is empty. Throws std::logic_error after dispose().
  const GpuIndexBuffer* getIndexBuffer3D(Context3DResource& context);
  void lostContextHandler() override { buffer_ = nullptr; }
  void dispose();

 private:
  IndexStream* stream_;
  std::shared_ptr<GpuIndexBuffer> buffer_;
  uint32_t numIndices_ = 0;
  uint32_t seen_ = 0;
};

// A program and the text that it is made from.
class Program3DResource : public RegisteredResource {
 public:
  explicit Program3DResource(ProgramSource source) : source_(std::move(source)) {}

  Kind kind() const override { return Kind::Program; }
  const std::string& name() const { return source_.name; }
  const ProgramSource& source() const { return source_; }
  // Makes it when it is not there, and the context's current one.
  void prepareContext(Context3DResource& context);
  void lostContextHandler() override { program_ = nullptr; }
  void dispose();

 private:
  ProgramSource source_;
  std::shared_ptr<GpuProgram> program_;
};

}  // namespace karvo
