/*
 * Keeps the GPU side of vertex streams, index streams and shader programs, created on first use
 * and again after a loss. The two buffer classes compare the stream's version with the one last
 * uploaded and upload only when it differs. Each resource registers with the ResourceLibrary when
 * constructed, and `dispose` takes it out again. After `dispose` the buffer getters throw, because
 * the stream is gone.
 */
#include "engine/graphics/GpuResources.h"

#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "base/Reports.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {
[[noreturn]] void refuseDisposed() { throw std::logic_error("Unable to render a disposed buffer."); }
}  // namespace

// Without a library the resource works unregistered.
RegisteredResource::RegisteredResource() {
  if (auto* library = ResourceLibrary::instance()) handle_ = library->RegisterGpuResource(this);
}

void RegisteredResource::unregister() {
  auto* library = Application::find<ResourceLibrary>();
  if (library) library->UnRegisterGpuResource(handle_, this);
  handle_ = 0xFFFFFFFF;
}

// Null means that the stream is empty or the GPU has no room, so callers must check it.
const GpuVertexBuffer* VertexBuffer3DResource::getVertexBuffer3D(Context3DResource& context) {
  if (!stream_) refuseDisposed();
  if (buffer_ && !buffer_->isLost() && seen_ == stream_->version()) return buffer_.get();
  uint32_t count = stream_->numVertices();
  if (count == 0) return nullptr;
  // A buffer is replaced only when lost or too small: one made for 100 vertices also serves 60.
  // Static or dynamic is therefore settled at creation.
  if (!buffer_ || buffer_->isLost() || static_cast<uint32_t>(buffer_->numVertices) < count) {
    bool isDynamic = stream_->usage() & StreamUsage::WRITE;
    buffer_ = context.createVertexBuffer(static_cast<int>(count), static_cast<int>(stream_->format().numFloats()),
                                         isDynamic ? GpuUsage::Dynamic : GpuUsage::Static);
    if (!buffer_) {
      PushServerLog::log("[getVertexBuffer3D] error:The GPU has no room.");
      logWarning("create vertexbuffer failed!");
      return nullptr;
    }
  }
  // Noted before `uploaded_` runs; if a listener changes the version, the next call uploads again.
  seen_ = stream_->version();
  numVertices_ = count;
  // Only the vertices in use are sent: 4 vertices of 5 floats make 20 floats, even if the data is
  // longer.
  buffer_->upload(std::span(stream_->data()).first(size_t{count} * stream_->format().numFloats()));
  uploaded_.execute(*this);
  // Has to follow the upload, which reads the local data. It is dropped when the stream lacks READ
  // or its disposal is pending.
  if (!(stream_->usage() & StreamUsage::READ) || stream_->isLocalDisposePending()) stream_->disposeLocalData(false);
  return buffer_.get();
}

void VertexBuffer3DResource::dispose() {
  unregister();
  buffer_ = nullptr;
  stream_ = nullptr;
  numVertices_ = 0;
}

const GpuIndexBuffer* IndexBuffer3DResource::getIndexBuffer3D(Context3DResource& context) {
  if (!stream_) refuseDisposed();
  if (buffer_ && !buffer_->isLost() && seen_ == stream_->version()) return buffer_.get();
  uint32_t count = stream_->length();
  // Set before the test for empty, so an emptied stream also brings the count to 0.
  numIndices_ = count;
  if (count == 0) return nullptr;
  if (!buffer_ || buffer_->isLost() || static_cast<uint32_t>(buffer_->numIndices) < count) {
    buffer_ = context.createIndexBuffer(static_cast<int>(count));
    // Unlike the vertex buffer, a failure here throws instead of returning null.
    if (!buffer_) throw std::runtime_error("The GPU has no room for an index buffer.");
  }
  seen_ = stream_->version();
  buffer_->upload(stream_->data());
  if (!(stream_->usage() & StreamUsage::READ) || stream_->isLocalDisposePending()) stream_->disposeLocalData(false);
  return buffer_.get();
}

void IndexBuffer3DResource::dispose() {
  unregister();
  buffer_ = nullptr;
  stream_ = nullptr;
  numIndices_ = 0;
}

void Program3DResource::prepareContext(Context3DResource& context) {
  // `source_` outlives the program, so a lost or disposed one can be built again here.
  if (!program_ || program_->isLost()) program_ = context.createProgram(source_);
  context.setProgram(*program_);
}

void Program3DResource::dispose() {
  unregister();
  program_ = nullptr;
}

}  // namespace karvo
