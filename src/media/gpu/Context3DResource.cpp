/*
 * Forwards calls to the driver and keeps a copy of the state set last, so that repeating a setting
 * costs only a comparison. Most setters go through change() and tell the driver only when it
 * returns true. Objects are compared by id, while the driver is given their name. Uniform
 * constants, clears and draws are sent without comparison. The objects created here share the
 * driver and the counters with the context.
 */
#include "media/gpu/Context3DResource.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <vector>

#include "base/Application.h"

namespace karvo {

namespace {
// Counts the halvings down to 1: a side of 5 gives 5, 2, 1 and so 3 levels. For textures that are
// not square the longer side is passed in.
int levelsOf(int side) {
  int levels = 1;
  for (; side > 1; side /= 2) ++levels;
  return levels;
}
}  // namespace

Context3DResource* Context3DResource::instance() { return Application::find<Context3DResource>(); }

Context3DResource::Context3DResource(std::shared_ptr<GpuDriver> driver)
    : driver_(std::move(driver)), stats_(std::make_shared<GpuStats>()) {}

Context3DResource::~Context3DResource() = default;

// The cache is updated before the driver hears of it, so a caller that gets true must make the
// driver call; otherwise later calls with the same value would be skipped wrongly.
template <class T>
bool Context3DResource::change(T& cached, const T& value) {
  if (cached == value) return false;
  cached = value;
  ++stats_->stateCalls;
  return true;
}

void Context3DResource::enableErrorChecking(bool on) {
  if (change(errorChecking_, on)) driver_->setErrorChecking(on);
}

std::shared_ptr<GpuTexture> Context3DResource::createTexture(int width, int height, PixelFormat format, bool mipMaps) {
  int levels = mipMaps ? levelsOf(std::max(width, height)) : 1;
  auto name = driver_->createTexture(width, height, format, levels);
  if (!name) return nullptr;
  return std::shared_ptr<GpuTexture>(new GpuTexture(driver_, stats_, name, width, height, format, levels, false));
}

std::shared_ptr<GpuTexture> Context3DResource::createCubeTexture(int size, PixelFormat format, bool mipMaps) {
  int levels = mipMaps ? levelsOf(size) : 1;
  auto name = driver_->createCubeTexture(size, format, levels);
  if (!name) return nullptr;
  return std::shared_ptr<GpuTexture>(new GpuTexture(driver_, stats_, name, size, size, format, levels, true));
}

std::shared_ptr<GpuVertexBuffer> Context3DResource::createVertexBuffer(int numVertices, int floatsPerVertex,
                                                                       GpuUsage usage) {
  // Four bytes a float. Starting with a size_t makes the whole product a size_t, so large buffers
  // do not overflow an int.
  auto name = driver_->createBuffer(GpuObjectKind::VertexBuffer, size_t{4} * numVertices * floatsPerVertex, usage);
  if (!name) return nullptr;
  return std::shared_ptr<GpuVertexBuffer>(new GpuVertexBuffer(driver_, stats_, name, numVertices, floatsPerVertex));
}

std::shared_ptr<GpuIndexBuffer> Context3DResource::createIndexBuffer(int numIndices, GpuUsage usage) {
  // Two bytes an index, so an index can reach no further than vertex 65535.
  auto name = driver_->createBuffer(GpuObjectKind::IndexBuffer, size_t{2} * numIndices, usage);
  if (!name) return nullptr;
  return std::shared_ptr<GpuIndexBuffer>(new GpuIndexBuffer(driver_, stats_, name, numIndices));
}

std::shared_ptr<GpuConstantBuffer> Context3DResource::createConstantBuffer(int numRegisters, GpuUsage usage) {
  // A register is four floats, 16 bytes.
  auto name = driver_->createBuffer(GpuObjectKind::ConstantBuffer, size_t{16} * numRegisters, usage);
  if (!name) return nullptr;
  return std::shared_ptr<GpuConstantBuffer>(new GpuConstantBuffer(driver_, stats_, name, numRegisters));
}

std::shared_ptr<GpuProgram> Context3DResource::createProgram(const ProgramSource& source) {
  return std::shared_ptr<GpuProgram>(new GpuProgram(driver_, stats_, driver_->createProgram(source)));
}

// Sent to the driver at each call, even with the same values; the sizes are kept only for the
// getters.
Context3DResource& Context3DResource::configureBackBuffer(int width, int height, int antiAliasing,
                                                          bool depthAndStencil) {
  backBufferWidth_ = width;
  backBufferHeight_ = height;
  driver_->configureBackBuffer(width, height, antiAliasing, depthAndStencil);
  return *this;
}

Context3DResource& Context3DResource::setArea(const std::optional<ScissorRectangle>& area) {
  // The driver gets a pointer into the caller's argument, or null for the whole buffer.
  if (change(area_, area)) driver_->setArea(area ? &*area : nullptr);
  return *this;
}

void Context3DResource::clear(float red, float green, float blue, float alpha, float depth, uint32_t stencil,
                              uint32_t mask) {
  driver_->clear(red, green, blue, alpha, depth, stencil, mask);
}

// The cached value starts empty and so differs from any pair, which makes the first call reach the
// driver. Culling and depth test work the same way.
Context3DResource& Context3DResource::setBlendFactors(BlendFactor source, BlendFactor destination) {
  if (change(blend_, {{source, destination}})) driver_->setBlendFactors(source, destination);
  return *this;
}

Context3DResource& Context3DResource::setColorMask(bool red, bool green, bool blue, bool alpha) {
  // The cache starts with all channels on, so a first call that asks for just that sends nothing.
  // It counts on the driver starting in that state.
  if (change(colorMask_, {red, green, blue, alpha})) driver_->setColorMask(red, green, blue, alpha);
  return *this;
}

Context3DResource& Context3DResource::setCulling(Culling culling) {
  if (change(culling_, {culling})) driver_->setCulling(culling);
  return *this;
}

Context3DResource& Context3DResource::setDepthTest(bool write, CompareMode mode) {
  if (change(depthTest_, {{write, mode}})) driver_->setDepthTest(write, mode);
  return *this;
}

Context3DResource& Context3DResource::setProgram(const GpuProgram& program) {
  if (change(program_, program.id())) driver_->setProgram(program.name());
  return *this;
}

Context3DResource& Context3DResource::setProgramConstantsFromVector(ProgramType type, int firstRegister,
                                                                    std::span<const float> values) {
  // Only whole registers are sent: 10 floats fill two registers and the last two floats are
  // dropped. These calls have a counter of their own, apart from the state changes.
  if (values.size() < 4) return *this;
  ++stats_->constantCalls;
  driver_->setProgramConstants(type == ProgramType::Fragment, firstRegister, values.first(values.size() / 4 * 4));
  return *this;
}

Context3DResource& Context3DResource::setProgramConstantsFromByteArray(ProgramType type, int firstRegister,
                                                                       std::span<const uint8_t> bytes,
                                                                       size_t byteOffset, int numRegisters) {
  // An offset beyond the end must not reach the subtraction, which would wrap around to a huge
  // size. With 40 bytes and an offset of 4, 36 bytes remain and give 2 whole registers; asking for
  // 3 throws.
  const size_t whole = byteOffset <= bytes.size() ? (bytes.size() - byteOffset) / 16 : 0;
  const size_t count = numRegisters < 0 ? whole : static_cast<size_t>(numRegisters);
  if (byteOffset > bytes.size() || count > whole) throw std::invalid_argument("The array holds fewer registers.");
  if (count == 0) return *this;
  std::vector<float> values(count * 4);
  // Copying lets the offset be any byte, while floats read in place would need an aligned address.
  std::memcpy(values.data(), bytes.data() + byteOffset, count * 16);
  return setProgramConstantsFromVector(type, firstRegister, values);
}

Context3DResource& Context3DResource::setConstantBufferAt(int slot, const GpuConstantBuffer* buffer, int firstRegister,
                                                          int numRegisters) {
  // The count is worked out before the comparison, so -1 and the same number written out are one
  // state. A buffer of 64 registers bound from 16 on gives 48.
  if (buffer && numRegisters < 0) numRegisters = buffer->numRegisters - firstRegister;
  ConstantSlot value = buffer ? ConstantSlot{buffer->id(), firstRegister, numRegisters} : ConstantSlot{};
  // at() throws std::out_of_range for a bad slot before the cache or the driver is touched.
  if (change(constants_.at(slot), value)) {
    driver_->setConstantBufferAt(slot, buffer ? buffer->name() : 0, firstRegister, numRegisters);
  }
  return *this;
}

Context3DResource& Context3DResource::setRenderToBackBuffer() {
  // Only the texture is compared, since the other fields have no meaning for the back buffer. They
  // may keep old values: the next texture's id differs from 0 and counts as a change anyway.
  if (target_.texture == 0) return *this;
  target_.texture = 0;
  ++stats_->stateCalls;
  driver_->setRenderTarget(0, true, 0, 0);
  return *this;
}

Context3DResource& Context3DResource::setRenderToTexture(const GpuTexture& texture, bool depthAndStencil,
                                                         int antiAliasing, int surface) {
  // The surface is part of the comparison, so going from one face of a cube texture to the next is
  // a change although the texture stays the same.
  if (change(target_, Target{texture.id(), depthAndStencil, antiAliasing, surface})) {
    driver_->setRenderTarget(texture.name(), depthAndStencil, antiAliasing, surface);
  }
  return *this;
}

Context3DResource& Context3DResource::setScissorRectangle(const std::optional<ScissorRectangle>& rectangle) {
  if (change(scissor_, rectangle)) driver_->setScissorRectangle(rectangle ? &*rectangle : nullptr);
  return *this;
}

Context3DResource& Context3DResource::setTextureAt(int slot, const GpuTexture* texture, const Sampling& sampling) {
  // Texture and sampling are cached apart, so a new texture with the slot's old sampling costs one
  // driver call. This line must stay first: its at() checks the slot for the unchecked access
  // below.
  if (change(textures_.at(slot), texture ? texture->id() : 0)) {
    driver_->setTextureAt(slot, texture ? texture->name() : 0);
  }
  if (texture && change(samplings_[slot], {sampling})) driver_->setSamplingAt(slot, sampling);
  return *this;
}

Context3DResource& Context3DResource::setVertexBufferAt(int slot, const GpuVertexBuffer* buffer, int offsetFloats,
                                                        AttributeFormat format) {
  // The format in the cache starts empty, so the first call for a slot reaches the driver even
  // when it only clears the slot. The floats per vertex need no comparison, as they come with the
  // buffer that the id names.
  if (change(vertexSlots_.at(slot), {buffer ? buffer->id() : 0, offsetFloats, format})) {
    driver_->setVertexBufferAt(slot, buffer ? buffer->name() : 0, buffer ? buffer->floatsPerVertex : 0, offsetFloats,
                               format);
  }
  return *this;
}

Context3DResource& Context3DResource::setStencilReferenceValue(uint32_t reference, uint32_t readMask,
                                                               uint32_t writeMask) {
  // The cache starts with the same values as the default arguments, so a first call without
  // arguments sends nothing.
  if (change(stencilReference_, {reference, readMask, writeMask})) {
    driver_->setStencilReferenceValue(reference, readMask, writeMask);
  }
  return *this;
}

Context3DResource& Context3DResource::setStencilActions(Culling face, CompareMode mode, StencilAction bothPass,
                                                        StencilAction depthFail, StencilAction depthPassStencilFail) {
  // The cached mode starts as Equal and the default argument is Always, so a first call without
  // arguments does reach the driver.
  if (change(stencil_, {face, mode, {bothPass, depthFail, depthPassStencilFail}})) {
    driver_->setStencilActions(face, mode, bothPass, depthFail, depthPassStencilFail);
  }
  return *this;
}

Context3DResource& Context3DResource::drawTriangles(const GpuIndexBuffer& indices, int firstIndex, int numTriangles) {
  // With 36 indices and a start at 6, the remaining 30 give 10 triangles; one or two left over are
  // ignored.
  if (numTriangles < 0) numTriangles = (indices.numIndices - firstIndex) / 3;
  // The sum is made in 64 bits, so a huge count is refused here instead of overflowing past the
  // check.
  if (firstIndex < 0 || firstIndex + int64_t{3} * numTriangles > indices.numIndices) {
    throw std::invalid_argument("The index buffer does not hold so many triangles.");
  }
  ++stats_->drawCalls;
  stats_->triangles += numTriangles;
  driver_->drawTriangles(indices.name(), firstIndex, numTriangles);
  return *this;
}

Context3DResource& Context3DResource::present() {
  // Nothing is sent to the driver yet. The flag stays up until showOnWindow() takes it down for
  // the next frame.
  presented_ = true;
  return *this;
}

void Context3DResource::showOnWindow(int windowWidth, int windowHeight, const GpuTexture* ground) {
  presented_ = false;
  driver_->showBackBuffer(windowWidth, windowHeight, ground ? ground->name() : 0);
}

Context3DResource& Context3DResource::drawToBitmapData(Image& destination) {
  // As with the render target, 0 stands for the back buffer.
  driver_->read(0, destination);
  return *this;
}

}  // namespace karvo
