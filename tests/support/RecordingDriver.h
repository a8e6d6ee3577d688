/*
 * Implements GpuDriver by writing one line of text for each noted call, so that a test can compare
 * the order of calls with a list. Calls that create something return fresh numbers, which lets the
 * code above go on as if a GPU were there. take() hands over the lines so far and starts again,
 * which separates one step of a test from the next. Many lines leave out arguments, so equal lines
 * do not prove equal calls.
 */
#pragma once

#include <fmt/format.h>

#include <string>
#include <vector>

#include "media/gpu/GpuDriver.h"
#include "system/Image.h"

namespace karvo {

// Notes what reaches the GPU, and draws nothing.
class RecordingDriver : public GpuDriver {
 public:
  std::vector<std::string> calls;
  std::string description = "OpenGL ES 3.2 recorded";
  // Makes createBuffer() return 0, which plays a GPU that has no room.
  bool refusesBuffers = false;
  bool lost = false;

  // Leaves the list empty, so the next call returns only what came in between.
  std::vector<std::string> take() { return std::exchange(calls, {}); }

  std::string info() const override { return description; }
  bool isLost() const override { return lost; }
  int maxTextureSize() const override { return 4096; }
  int constantAlignment() const override { return 1; }

  Name createTexture(int width, int height, PixelFormat, int levels) override {
    note("createTexture {}x{} {}", width, height, levels);
    // Textures, buffers and programs share one counter that starts at 1, so no two objects have
    // the same name and 0 stays free for failure.
    return ++last_;
  }
  Name createCubeTexture(int size, PixelFormat, int levels) override {
    note("createCubeTexture {} {}", size, levels);
    return ++last_;
  }
  void uploadTexture(Name, PixelFormat, int, int level, int, int, int width, int height,
                     std::span<const uint8_t>) override {
    // The level and size are noted, but not the position or the bytes.
    note("uploadTexture {} {}x{}", level, width, height);
  }
  void makeMipMaps(Name) override { note("makeMipMaps"); }
  Name createBuffer(GpuObjectKind, size_t bytes, GpuUsage) override {
    note("createBuffer {}", bytes);
    // The attempt is noted even when it is refused, and a refusal uses up no number.
    return refusesBuffers ? 0 : ++last_;
  }
  void uploadBuffer(Name, size_t offset, std::span<const uint8_t> bytes) override {
    note("uploadBuffer {} {}", offset, bytes.size());
  }
  Name createProgram(const ProgramSource& source) override {
    note("createProgram {}", source.name);
    return ++last_;
  }
  // Leaves no line, so a test cannot see from the calls what was destroyed.
  void destroy(GpuObjectKind, Name) override {}

  void configureBackBuffer(int width, int height, int antiAliasing, bool) override {
    note("configureBackBuffer {}x{} {}", width, height, antiAliasing);
  }
  void clear(float red, float green, float blue, float alpha, float, uint32_t, uint32_t) override {
    note("clear {} {} {} {}", red, green, blue, alpha);
  }
  void setErrorChecking(bool on) override { note("setErrorChecking {}", on); }
  void setBlendFactors(BlendFactor source, BlendFactor destination) override {
    note("setBlendFactors {} {}", static_cast<int>(source), static_cast<int>(destination));
  }
  void setColorMask(bool, bool, bool, bool) override { note("setColorMask"); }
  void setCulling(Culling culling) override { note("setCulling {}", static_cast<int>(culling)); }
  void setDepthTest(bool write, CompareMode mode) override {
    note("setDepthTest {} {}", write, static_cast<int>(mode));
  }
  void setProgram(Name) override { note("setProgram"); }
  void setProgramConstants(bool fragment, int first, std::span<const float> values) override {
    // Constants are counted in groups of four floats: 16 values are noted as 4.
    note("setProgramConstants {} {} {}", fragment, first, values.size() / 4);
  }
  void setConstantBufferAt(int slot, Name, int, int) override { note("setConstantBufferAt {}", slot); }
  void setRenderTarget(Name texture, bool, int, int) override {
    // The name 0 stands for the back buffer.
    note("{}", texture ? "setRenderToTexture" : "setRenderToBackBuffer");
  }
  void setArea(const ScissorRectangle* area) override {
    // A null area is noted as "whole".
    note("setArea {}", area ? fmt::format("{} {} {}x{}", area->x, area->y, area->width, area->height) : "whole");
  }
  void setScissorRectangle(const ScissorRectangle* rectangle) override {
    // Only the width is noted, or -1 for null, so two rectangles of the same width look alike.
    note("setScissorRectangle {}", rectangle ? rectangle->width : -1);
  }
  // The slot alone is noted, whichever texture is set.
  void setTextureAt(int slot, Name) override { note("setTextureAt {}", slot); }
  void setSamplingAt(int slot, const Sampling&) override { note("setSamplingAt {}", slot); }
  void setVertexBufferAt(int slot, Name, int, int, AttributeFormat) override { note("setVertexBufferAt {}", slot); }
  void setStencilReferenceValue(uint32_t, uint32_t, uint32_t) override { note("setStencilReferenceValue"); }
  void setStencilActions(Culling, CompareMode, StencilAction, StencilAction, StencilAction) override {
    note("setStencilActions");
  }
  void drawTriangles(Name, int first, int triangles) override { note("drawTriangles {} {}", first, triangles); }
  // Gives back an image of one pixel whatever was asked for, and leaves no line.
  void read(Name, Image& into) override { into = Image(1, 1); }
  void showBackBuffer(int, int, Name) override { note("showBackBuffer"); }

 private:
  template <class... Args>
  void note(fmt::format_string<Args...> format, Args&&... args) {
    // The format string is checked against the arguments at compile time.
    calls.push_back(fmt::format(format, std::forward<Args>(args)...));
  }
  Name last_ = 0;
};

}  // namespace karvo
