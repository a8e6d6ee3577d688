/*
 * Carries out the calls of a GpuDriver on OpenGL ES 3, whose functions are looked up by name when
 * the driver is made. Setters pass state on at once and keep what later calls must restore or
 * combine. Helpers that bind another framebuffer for a while go back to the one noted in bound_.
 * On software drivers the back buffer can be two targets over one texture, with and without depth;
 * settle() picks between them and carries out a postponed clear, so it has to run before pixels
 * are drawn, read or shown. Smoothed targets are resolved into plain ones before their pixels are
 * used.
 */
#include <GLES3/gl3.h>
#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "media/gpu/Context3DResource.h"
#include "media/gpu/DecodeDxt.h"
#include "media/gpu/GlesValues.h"
#include "system/Image.h"

namespace karvo {

namespace {

// The list of functions is included twice: here it declares one pointer for each name, in the
// constructor it fills them. A missing function throws, so a finished Gl holds no null pointer.
struct Gl {
#define GL_FUNCTION(name) decltype(&::gl##name) name = nullptr;
#include "media/gpu/GlesFunctions.def"
#undef GL_FUNCTION

  explicit Gl(void* (*address)(const char*)) {
#define GL_FUNCTION(name)                                       \
  name = reinterpret_cast<decltype(name)>(address("gl" #name)); \
  if (!name) throw std::runtime_error("OpenGL ES 3 lacks gl" #name ".");
#include "media/gpu/GlesFunctions.def"
#undef GL_FUNCTION
  }
};

// Uploads bind here, so that the slots of the pipeline keep what they hold.
constexpr int kUploadUnit = 15;

// So many triangles are worth the first start of a picture, see drawTriangles.
constexpr int kFirstTriangles = 5000;

// Software takes 1024 corners at a time, and sees rectangles only where those are whole pairs of triangles.
constexpr int kFlatTriangles = 340;

// Several fields mirror the state of the context: the active unit, the bound buffers, the
// framebuffer, the masks. Calls to GL that go round this class would leave them stale, and
// bindBuffer or activate would then skip a call that is needed.
class GlesDriver : public GpuDriver {
 public:
  // The order matters: isSoftware_ is used by the choices below it, and hasClipControl_ must be
  // settled before the winding is set here and before compile() builds a vertex shader.
  explicit GlesDriver(void* (*address)(const char*)) : gl_(address) {
    auto text = [&](GLenum what) {
      auto* found = reinterpret_cast<const char*>(gl_.GetString(what));
      return std::string(found ? found : "");
    };
    std::string renderer = text(GL_RENDERER);
    info_ = text(GL_VERSION) + ", " + renderer;
    // The blank at the end lets hasExtension find the last name too. It searches for a name with
    // its blank, so a longer name with the same beginning does not match.
    extensions_ = text(GL_EXTENSIONS) + " ";
    if (info_.find("OpenGL ES 3") == std::string::npos) throw std::runtime_error("Not OpenGL ES 3: " + info_);
    isSoftware_ = renderer.find("llvmpipe") != std::string::npos || renderer.find("softpipe") != std::string::npos;

    // With clip control the context itself puts the origin at the upper left and depth between 0
    // and 1. Without it, compile() adds the same conversion to the vertex shaders.
    if (hasExtension("GL_EXT_clip_control")) {
      using ClipControl = void (*)(GLenum, GLenum);
      if (auto clipControl = reinterpret_cast<ClipControl>(address("glClipControlEXT"))) {
        clipControl(kUpperLeft, kZeroToOne);
        hasClipControl_ = true;
      }
    }
    // KHR is tried first. If its function cannot be found, the loop goes on to EXT; if neither is
    // there, isLost() answers false.
    for (const char* kind : {"KHR", "EXT"}) {
      if (resetStatus_ || !hasExtension(std::string("GL_") + kind + "_robustness")) continue;
      resetStatus_ = reinterpret_cast<ResetStatus>(address((std::string("glGetGraphicsResetStatus") + kind).c_str()));
    }
    hasDxt_ = hasExtension("GL_EXT_texture_compression_s3tc");
    // Software would pay for every sample.
    isAnisotropic_ = !isSoftware_ && hasExtension("GL_EXT_texture_filter_anisotropic");
    // A picture in the window's own order of bytes is copied there as it is, which only software is glad of.
    prefersBgra_ = isSoftware_ && hasExtension("GL_EXT_texture_format_BGRA8888");
    gl_.GetIntegerv(GL_MAX_TEXTURE_SIZE, &maxTextureSize_);
    gl_.GetIntegerv(GL_MAX_SAMPLES, &maxSamples_);
    GLint alignment = 16;
    gl_.GetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
    // GL gives the alignment in bytes, callers count registers of 16 bytes. 256 bytes become 16
    // registers, and 4 bytes round up to 1.
    constantAlignment_ = std::max(1, (alignment + 15) / 16);

    // This one vertex array stays bound as long as the driver lives. The binding of the index
    // buffer belongs to it, so the mirror in boundBuffers_ holds.
    gl_.GenVertexArrays(1, &vertexArray_);
    gl_.BindVertexArray(vertexArray_);
    for (int slot = Context3DResource::kSlots; slot < Context3DResource::kVertexSlots; ++slot) {
      // These slots advance by instance instead of by corner. drawTriangles draws a single
      // instance, so all corners of a call read the same first entry.
      gl_.VertexAttribDivisor(static_cast<GLuint>(slot), 1);
    }
    // Rows follow each other without padding. At GL's default of 4, a one-byte picture 3 pixels
    // wide would be read as if it had 4 bytes a row.
    gl_.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    gl_.PixelStorei(GL_PACK_ALIGNMENT, 1);
    // Fronts run clockwise on the screen. Turning y in the shader turns the winding too, clip control does not.
    gl_.FrontFace(hasClipControl_ ? GL_CW : GL_CCW);
  }

  // Frees what the driver made for itself, which needs the context to be current still. Textures,
  // buffers and programs handed out by name are left to destroy(). Names that are 0 are ignored by
  // GL.
  ~GlesDriver() override {
    for (auto& [key, sampler] : samplers_) gl_.DeleteSamplers(1, &sampler);
    for (auto& [name, target] : targets_) release(target);
    release(backBuffer_);
    release(flat_);
    release(resolved_);
    gl_.DeleteTextures(1, &picture_);
    gl_.DeleteVertexArrays(1, &vertexArray_);
  }

  std::string info() const override { return info_; }
  bool isSoftware() const override { return isSoftware_; }
  bool isLost() const override { return resetStatus_ && resetStatus_() != GL_NO_ERROR; }
  int maxTextureSize() const override { return maxTextureSize_; }
  int constantAlignment() const override { return constantAlignment_; }
  // What the driver lacks is decoded before the upload.
  bool mustDecode(PixelFormat format) const {
    return (format == PixelFormat::Dxt1 || format == PixelFormat::Dxt5) && !hasDxt_;
  }

  Name createTexture(int width, int height, PixelFormat format, int levels) override {
    return createTexture(GL_TEXTURE_2D, width, height, format, levels);
  }
  Name createCubeTexture(int size, PixelFormat format, int levels) override {
    return createTexture(GL_TEXTURE_CUBE_MAP, size, size, format, levels);
  }
  // Gives 0 if the size is out of range or GL refuses the storage. The storage is fixed from here
  // on; later uploads fill it but cannot change its size, levels or format.
  Name createTexture(GLenum kind, int width, int height, PixelFormat format, int levels) {
    if (width <= 0 || height <= 0 || width > maxTextureSize_ || height > maxTextureSize_) return 0;
    // An error left by an earlier call is fetched first, so that it is not taken for a failure of
    // this one.
    gl_.GetError();
    Name name = 0;
    gl_.GenTextures(1, &name);
    // This has to come before the binding: kindOf() looks here, and the first binding decides for
    // good what kind of texture the name is.
    if (kind == GL_TEXTURE_CUBE_MAP) cubes_.insert(name);
    bindForUpload(name);
    gl_.TexStorage2D(kind, levels, mustDecode(format) ? GL_RGBA8 : internalFormat(format), width, height);
    if (gl_.GetError() != GL_NO_ERROR) {
      gl_.DeleteTextures(1, &name);
      cubes_.erase(name);
      return 0;
    }
    // Targets, read() and surround() take the size from here, so a texture is entered only once it
    // has storage.
    sizes_[name] = {width, height};
    return name;
  }

  void uploadTexture(Name texture, PixelFormat format, int face, int level, int x, int y, int width, int height,
                     std::span<const uint8_t> pixels) override {
    bindForUpload(texture);
    const GLenum part = partOf(texture, face);
    // The same question chose the storage in createTexture. Both must agree, since compressed
    // blocks cannot go into GL_RGBA8. hasDxt_ does not change after the constructor.
    if (mustDecode(format)) {
      const Bytes decoded = decodeDxt(format, width, height, pixels);
      gl_.TexSubImage2D(part, level, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, decoded.data());
    } else if (isCompressed(format)) {
      gl_.CompressedTexSubImage2D(part, level, x, y, width, height, internalFormat(format),
                                  static_cast<GLsizei>(pixels.size()), pixels.data());
    } else {
      gl_.TexSubImage2D(part, level, x, y, width, height, format == PixelFormat::Red ? GL_RED : GL_RGBA,
                        GL_UNSIGNED_BYTE, pixels.data());
    }
    check("uploadTexture");
  }

  void makeMipMaps(Name texture) override {
    bindForUpload(texture);
    gl_.GenerateMipmap(kindOf(texture));
  }

  // Reserves the bytes without filling them; their content is undefined until uploadBuffer. Gives
  // 0 if GL refuses.
  Name createBuffer(GpuObjectKind kind, size_t bytes, GpuUsage usage) override {
    gl_.GetError();
    Name name = 0;
    gl_.GenBuffers(1, &name);
    Buffer buffer{target(kind), bytes,
                  static_cast<GLenum>(usage == GpuUsage::Static ? GL_STATIC_DRAW : GL_STREAM_DRAW)};
    bindBuffer(buffer.target, name);
    gl_.BufferData(buffer.target, static_cast<GLsizeiptr>(bytes), nullptr, buffer.usage);
    if (gl_.GetError() != GL_NO_ERROR) {
      gl_.DeleteBuffers(1, &name);
      return 0;
    }
    buffers_[name] = buffer;
    return name;
  }

  void uploadBuffer(Name name, size_t offset, std::span<const uint8_t> bytes) override {
    // A name that createBuffer did not give, or that is destroyed, throws here.
    auto& buffer = buffers_.at(name);
    bindBuffer(buffer.target, name);
    if (offset == 0 && bytes.size() == buffer.bytes) {
      // New storage: the driver need not wait for draws that still read the old one.
      gl_.BufferData(buffer.target, static_cast<GLsizeiptr>(bytes.size()), bytes.data(), buffer.usage);
    } else {
      gl_.BufferSubData(buffer.target, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(bytes.size()),
                        bytes.data());
    }
    check("uploadBuffer");
  }

  // Ties sampler i to texture unit i and constant block i to binding point i, which are the slots
  // that setTextureAt and setConstantBufferAt count. A half that does not compile or a program
  // that does not link throws, with GL's log in the message.
  Name createProgram(const ProgramSource& source) override {
    Name vertex = compile(source, GL_VERTEX_SHADER), fragment = 0;
    try {
      fragment = compile(source, GL_FRAGMENT_SHADER);
    } catch (...) {
      // The vertex half is not yet part of a program, so nothing else would free it.
      gl_.DeleteShader(vertex);
      throw;
    }
    Name program = gl_.CreateProgram();
    gl_.AttachShader(program, vertex);
    gl_.AttachShader(program, fragment);
    gl_.LinkProgram(program);
    // Attached shaders are only marked here; they go when the program does.
    gl_.DeleteShader(vertex);
    gl_.DeleteShader(fragment);
    GLint linked = 0;
    gl_.GetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) {
      char log[2000] = "";
      gl_.GetProgramInfoLog(program, sizeof(log), nullptr, log);
      gl_.DeleteProgram(program);
      throw std::runtime_error(fmt::format("The program {} does not link: {}", source.name, log));
    }
    // Uniform1i acts on the program in use, so the new one is put in place for a moment and the
    // caller's is restored below.
    gl_.UseProgram(program);
    for (size_t i = 0; i < source.samplers.size(); ++i) {
      // A sampler that the linker dropped has location -1, which GL ignores. A missing block is no
      // such quiet case and is tested for below.
      gl_.Uniform1i(gl_.GetUniformLocation(program, source.samplers[i].c_str()), static_cast<GLint>(i));
    }
    for (size_t i = 0; i < source.constantBlocks.size(); ++i) {
      auto index = gl_.GetUniformBlockIndex(program, source.constantBlocks[i].c_str());
      if (index != GL_INVALID_INDEX) gl_.UniformBlockBinding(program, index, static_cast<GLuint>(i));
    }
    gl_.UseProgram(program_);
    return program;
  }

  void destroy(GpuObjectKind kind, Name name) override {
    if (kind == GpuObjectKind::Texture) {
      // The framebuffer that draws into the texture goes first, together with its own buffers.
      if (auto found = targets_.find(name); found != targets_.end()) {
        release(found->second);
        targets_.erase(found);
      }
      // GL may hand out the same name again. A stale entry in cubes_ would make a flat texture
      // bind as a cube, and stale locations would send constants to the wrong place.
      sizes_.erase(name);
      cubes_.erase(name);
      gl_.DeleteTextures(1, &name);
    } else if (kind == GpuObjectKind::Program) {
      gl_.DeleteProgram(name);
      constantLocations_.erase(name);
    } else {
      buffers_.erase(name);
      // GL unbinds a deleted buffer by itself and the mirror follows. Otherwise a new buffer with
      // the same name would look bound already.
      for (auto& bound : boundBuffers_) {
        if (bound == name) bound = 0;
      }
      // Mesa also forgets where constants are uploaded when it deletes a buffer that shaders still read.
      boundBuffers_[2] = 0;
      gl_.DeleteBuffers(1, &name);
    }
  }

  // Drops the old targets and a clear still owed, then builds one of three sets. Software that
  // takes BGRA, without smoothing, gets backBuffer_ and flat_ over the one texture picture_. With
  // smoothing, backBuffer_ has samples and resolved_ takes the plain copy. Otherwise backBuffer_
  // stands alone.
  void configureBackBuffer(int width, int height, int antiAliasing, bool depthAndStencil) override {
    release(backBuffer_);
    release(flat_);
    release(resolved_);
    gl_.DeleteTextures(1, &picture_);
    picture_ = 0;
    owed_.mask = 0;
    int samples = std::min(antiAliasing, maxSamples_);
    if (prefersBgra_ && samples == 0) {
      gl_.GenTextures(1, &picture_);
      bindForUpload(picture_);
      gl_.TexImage2D(GL_TEXTURE_2D, 0, kBgra, width, height, 0, kBgra, GL_UNSIGNED_BYTE, nullptr);
    }
    backBuffer_ = makeTarget(width, height, samples, depthAndStencil, picture_);
    if (picture_) flat_ = makeTarget(width, height, 0, false, picture_);
    if (samples > 0) resolved_ = makeTarget(width, height, 0, false, 0);
    // release() has forgotten the binding if it was the old back buffer. A texture that is being
    // drawn into stays bound instead.
    if (current_ == 0) bindTarget(backBuffer_);
  }

  // A full clear of the whole back buffer is only noted where flat_ exists, and replaces one noted
  // before; settle() carries it out. The others are done at once. They ignore the scissor
  // rectangle, but on the back buffer they keep to the area.
  void clear(float red, float green, float blue, float alpha, float depth, uint32_t stencil, uint32_t mask) override {
    if (current_ == 0) {  // a new picture
      collected_ = 0;
      enough_ = kFirstTriangles;
    }
    const Clearing clearing{red, green, blue, alpha, depth, static_cast<GLint>(stencil), mask & kAll};
    if (flat_.frame && current_ == 0 && !area_ && clearing.mask == kAll) {
      owed_ = clearing;
      hasDepth_ = false;
    } else {
      // The target with depth is chosen, as depth or stencil may be among what is cleared. A clear
      // still owed is done first; later it would wipe out this one.
      settle(true);
      clearNow(clearing, area_ && current_ == 0);
    }
  }

  void setErrorChecking(bool on) override {
    errorChecking_ = on;
    // Takes an error from before, so that the next check does not blame its own call for it.
    gl_.GetError();
  }
  // Tests and blending that change nothing are switched off: software drivers do them all the same.
  void setBlendFactors(BlendFactor source, BlendFactor destination) override {
    enable(GL_BLEND, source != BlendFactor::One || destination != BlendFactor::Zero);
    gl_.BlendFunc(kBlend[static_cast<int>(source)], kBlend[static_cast<int>(destination)]);
  }
  // The mask is kept because clearNow() and surround() open all channels and must put it back.
  void setColorMask(bool red, bool green, bool blue, bool alpha) override {
    bool mask[] = {red, green, blue, alpha};
    std::copy(mask, mask + 4, colorMask_);
    gl_.ColorMask(red, green, blue, alpha);
  }
  void setCulling(Culling culling) override {
    if (culling == Culling::None) {
      gl_.Disable(GL_CULL_FACE);
    } else {
      gl_.Enable(GL_CULL_FACE);
      gl_.CullFace(face(culling));
    }
  }
  void setDepthTest(bool write, CompareMode mode) override {
    depthWrite_ = write;
    // GL writes depth only while the test is on, so writing with Always still needs it.
    // drawTriangles also reads this flag to tell settle() whether a depth buffer is needed.
    testsDepth_ = write || mode != CompareMode::Always;
    enable(GL_DEPTH_TEST, testsDepth_);
    gl_.DepthMask(write);
    gl_.DepthFunc(compareMode(mode));
  }
  void setProgram(Name program) override {
    program_ = program;
    gl_.UseProgram(program);
  }
  // Sets constants of the program in use, so setProgram comes first. A register is four floats: 16
  // values from register 4 on fill fragmentConstants[4] to [7].
  void setProgramConstants(bool fragment, int firstRegister, std::span<const float> values) override {
    auto& known = constantLocations_[program_];
    // Locations are looked up once for each program, stage and first register. A -1 is remembered
    // too, and such constants, which the shader does not use, are skipped without an error.
    auto [found, isNew] = known.try_emplace({fragment, firstRegister}, -1);
    if (isNew) {
      auto name = fmt::format("{}Constants[{}]", fragment ? "fragment" : "vertex", firstRegister);
      found->second = gl_.GetUniformLocation(program_, name.c_str());
    }
    if (found->second >= 0) {
      gl_.Uniform4fv(found->second, static_cast<GLsizei>(values.size() / 4), values.data());
    }
  }
  // Register 16 with 4 registers becomes offset 256 and 64 bytes. The first register must be a
  // multiple of constantAlignment(), or GL refuses the range. Without a buffer the slot keeps what
  // it has.
  void setConstantBufferAt(int slot, Name buffer, int firstRegister, int registers) override {
    if (buffer) {
      gl_.BindBufferRange(GL_UNIFORM_BUFFER, static_cast<GLuint>(slot), buffer, GLintptr{16} * firstRegister,
                          GLsizeiptr{16} * registers);
      // BindBufferRange changes the general binding for uniform buffers as well, so the mirror has
      // to follow.
      boundBuffers_[2] = buffer;
    }
  }

  // The first two steps finish the old target and rely on current_ still naming it: settle() pays
  // the clear owed to the back buffer, resolveTexture() copies a smoothed picture into its
  // texture.
  void setRenderTarget(Name texture, bool depthAndStencil, int antiAliasing, int surface) override {
    settle(false);
    resolveTexture();
    current_ = texture;
    // The scissor is counted from the area on the back buffer only, so it moves when the target
    // changes.
    if (area_) applyScissor();
    if (texture == 0) {
      // With flat_ this is just a start; the next settle() changes to it if no depth is needed.
      bindTarget(backBuffer_);
      return;
    }
    auto& target = targets_[texture];
    int samples = std::min(antiAliasing, maxSamples_);
    // A target is kept with its texture and built again when samples or surface differ, or when
    // depth is asked for and absent. Depth that is there but not asked for is no reason to
    // rebuild.
    if (!target.frame || target.samples != samples || (depthAndStencil && !target.depth) || target.surface != surface) {
      release(target);
      auto [width, height] = sizes_.at(texture);
      // With smoothing the target draws into a buffer of its own, hence texture 0, and
      // resolveTexture() fills the texture later.
      target = makeTarget(width, height, samples, depthAndStencil, samples > 0 ? 0 : texture, surface);
    }
    bindTarget(target);
  }

  void setScissorRectangle(const ScissorRectangle* rectangle) override {
    scissor_ = rectangle ? std::optional(*rectangle) : std::nullopt;
    applyScissor();
  }

  // Both the scissor and the viewport of the back buffer are counted from the area, so both are
  // set anew.
  void setArea(const ScissorRectangle* area) override {
    area_ = area ? std::optional(*area) : std::nullopt;
    applyScissor();
    if (current_ == 0) bindTarget(backBuffer_);
  }

  // The slot is the texture unit and must stay below kUploadUnit, or the next upload would replace
  // its texture. Name 0 empties the flat binding of the unit.
  void setTextureAt(int slot, Name texture) override {
    activate(slot);
    gl_.BindTexture(kindOf(texture), texture);
  }

  void setSamplingAt(int slot, const Sampling& sampling) override {
    // Numbers each combination, given a filter below 2 and a mipMap below 3: filter 1, mipMap 2,
    // wrap 1 make 1 + 4 + 6 = 11. One sampler for each number is made on first use, shared by the
    // slots and freed in the destructor.
    int key = sampling.filter + 2 * sampling.mipMap + 6 * sampling.wrap;
    auto& sampler = samplers_[key];
    if (!sampler) {
      gl_.GenSamplers(1, &sampler);
      bool isLinear = sampling.filter == Sampling::Linear;
      GLenum smaller[] = {static_cast<GLenum>(isLinear ? GL_LINEAR : GL_NEAREST),
                          static_cast<GLenum>(isLinear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST),
                          static_cast<GLenum>(isLinear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR)};
      // Blending two of them would cost a software frame a millisecond.
      const int mipMap = isSoftware_ ? std::min<int>(sampling.mipMap, Sampling::NearestMipMap) : sampling.mipMap;
      GLint wrap = sampling.wrap == Sampling::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
      gl_.SamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(smaller[mipMap]));
      gl_.SamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, isLinear ? GL_LINEAR : GL_NEAREST);
      gl_.SamplerParameteri(sampler, GL_TEXTURE_WRAP_S, wrap);
      gl_.SamplerParameteri(sampler, GL_TEXTURE_WRAP_T, wrap);
      if (isAnisotropic_ && isLinear && sampling.mipMap) {
        gl_.SamplerParameteri(sampler, kMaxAnisotropy, 4);  // ground seen at a low angle stays sharp
      }
    }
    gl_.BindSampler(static_cast<GLuint>(slot), sampler);
  }

  // Strides and offsets count floats of 4 bytes, so a stride of 8 is 32 bytes. Buffer 0 switches
  // the slot off.
  void setVertexBufferAt(int slot, Name buffer, int strideFloats, int offsetFloats, AttributeFormat format) override {
    auto index = static_cast<GLuint>(slot);
    if (!buffer) {
      gl_.DisableVertexAttribArray(index);
      return;
    }
    // VertexAttribPointer remembers the buffer bound at this moment, so the binding has to come
    // first.
    bindBuffer(GL_ARRAY_BUFFER, buffer);
    bool isBytes = format == AttributeFormat::Bytes4;
    // Bytes are scaled from 0–255 to 0–1. For the other formats the value of the enumeration plus
    // one is the number of floats, so its order matters.
    gl_.VertexAttribPointer(index, isBytes ? 4 : static_cast<int>(format) + 1, isBytes ? GL_UNSIGNED_BYTE : GL_FLOAT,
                            isBytes, strideFloats * 4, reinterpret_cast<const void*>(GLintptr{4} * offsetFloats));
    gl_.EnableVertexAttribArray(index);
  }

  // GL takes the mode, the reference and the read mask in one call, while callers set them in two.
  // Each method therefore keeps its share in fields and passes on the other's last values.
  void setStencilReferenceValue(uint32_t reference, uint32_t readMask, uint32_t writeMask) override {
    stencilReference_ = reference;
    stencilReadMask_ = readMask;
    stencilWriteMask_ = writeMask;
    gl_.StencilMask(writeMask);
    gl_.StencilFuncSeparate(face(stencilFace_), compareMode(stencilMode_), static_cast<GLint>(reference), readMask);
  }

  void setStencilActions(Culling culling, CompareMode mode, StencilAction bothPass, StencilAction depthFail,
                         StencilAction stencilFail) override {
    stencilFace_ = culling;
    stencilMode_ = mode;
    constexpr auto kKeep = StencilAction::Keep;
    // The test can stay off only if it lets everything pass and changes nothing. As with depth,
    // the flag tells settle() which back buffer a draw needs.
    testsStencil_ = mode != CompareMode::Always || bothPass != kKeep || depthFail != kKeep || stencilFail != kKeep;
    enable(GL_STENCIL_TEST, testsStencil_);
    gl_.StencilFuncSeparate(face(culling), compareMode(mode), static_cast<GLint>(stencilReference_), stencilReadMask_);
    // GL wants the stencil's failure first, then the depth's, then the pass; the parameters come
    // in another order.
    gl_.StencilOpSeparate(face(culling), kStencil[static_cast<int>(stencilFail)], kStencil[static_cast<int>(depthFail)],
                          kStencil[static_cast<int>(bothPass)]);
  }

  // Indices have two bytes, and both firstIndex and the steps count indices: the second part
  // begins 3 * most later. On flat_, 1000 triangles go out as 340, 340 and 320; elsewhere in one
  // call. With no triangles the loop does not run.
  void drawTriangles(Name indexBuffer, int firstIndex, int triangles) override {
    settle(testsDepth_ || testsStencil_);
    bindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    const int most = flat_.frame && bound_.frame == flat_.frame ? kFlatTriangles : triangles;
    for (int done = 0; done < triangles; done += most) {
      gl_.DrawElements(GL_TRIANGLES, std::min(most, triangles - done) * 3, GL_UNSIGNED_SHORT,
                       reinterpret_cast<const void*>(GLintptr{2} * (firstIndex + 3 * done)));
    }
    // Software collects triangles until it is told to fill them, which it can do while it collects the next. It should
    // begin soon, but each start costs: the next one takes twice as many.
    if (isSoftware_ && (collected_ += triangles) >= enough_) {
      // In draws of 1000 triangles the fifth reaches 5000 and flushes, the next flush comes ten
      // draws later. A clear of the back buffer starts again at kFirstTriangles.
      gl_.Flush();
      collected_ = 0;
      enough_ *= 2;
    }
    check("drawTriangles");
  }

  void read(Name texture, Image& into) override {
    // A clear that is still owed has to reach the pixels before they are read.
    settle(false);
    const Target* from = &backBuffer_;
    Target own;
    if (texture) {
      // While a smoothed texture is being drawn into, its newest pixels are still in the target's
      // own buffer.
      if (texture == current_) resolveTexture();
      auto [width, height] = sizes_.at(texture);
      // A texture can be read only through a framebuffer, so it gets one for this call, on its
      // first surface and level.
      own = makeTarget(width, height, 0, false, texture);
      from = &own;
    } else if (resolved_.frame) {
      // ReadPixels refuses a framebuffer with samples.
      resolve(backBuffer_, resolved_);
      from = &resolved_;
    }
    const ScissorRectangle part = area_ && !texture ? *area_ : ScissorRectangle{0, 0, from->width, from->height};
    into = Image(part.width, part.height);
    gl_.BindFramebuffer(GL_FRAMEBUFFER, from->frame);
    gl_.ReadPixels(part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE, into.pixels.data());
    // Deleting a bound framebuffer leaves 0 bound, so rebind() must come after it. Without a
    // texture, own is empty and nothing is deleted.
    release(own);
    rebind();
    check("read");
  }

  // Scales the picture to the largest size that fits with its proportions and centres it. 800 ×
  // 600 in a window of 1920 × 1080 has zoom 1.8, so it becomes 1440 × 1080 with 240 pixels free on
  // the left and right.
  void showBackBuffer(int windowWidth, int windowHeight, Name ground) override {
    if (!backBuffer_.frame) return;
    settle(false);
    // A framebuffer with samples cannot be scaled while it is copied, so the plain copy is shown.
    if (resolved_.frame) resolve(backBuffer_, resolved_);
    const Target& from = resolved_.frame ? resolved_ : backBuffer_;
    // The scissor would cut the copy to the window as well; applyScissor() below brings it back.
    if (scissor_) gl_.Disable(GL_SCISSOR_TEST);
    const double zoom = std::min(double(windowWidth) / from.width, double(windowHeight) / from.height);
    const int width = static_cast<int>(std::lround(from.width * zoom));
    const int height = static_cast<int>(std::lround(from.height * zoom));
    const int left = (windowWidth - width) / 2, top = (windowHeight - height) / 2;
    if (left > 0 || top > 0) surround({left, top, width, height}, windowWidth, windowHeight, ground);
    gl_.BindFramebuffer(GL_READ_FRAMEBUFFER, from.frame);
    gl_.BindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // The window's own buffer begins at the bottom.
    gl_.BlitFramebuffer(0, 0, from.width, from.height, left, top + height, left + width, top, GL_COLOR_BUFFER_BIT,
                        zoom == 1 ? GL_NEAREST : GL_LINEAR);
    applyScissor();
    rebind();
    check("showBackBuffer");
  }

 private:
  // What uploadBuffer needs to tell a full replacement from a partial one and to renew the storage
  // with the same usage.
  struct Buffer {
    GLenum target = 0;
    size_t bytes = 0;
    GLenum usage = 0;
  };
  // A framebuffer with the buffers it owns. Where it draws into a texture, color stays 0, so
  // release() leaves the texture alone. Frame 0 means that there is no target.
  struct Target {
    GLuint frame = 0, color = 0, depth = 0;
    int width = 0, height = 0;
    int samples = 0;  // for each pixel; 0 without smoothing
    int surface = 0;
  };
  struct Clearing {
    float red = 0, green = 0, blue = 0, alpha = 0, depth = 1;
    GLint stencil = 0;
    uint32_t mask = 0;
  };
  static constexpr uint32_t kColor = Context3DResource::ClearColor;
  static constexpr uint32_t kAll = kColor | Context3DResource::ClearDepth | Context3DResource::ClearStencil;

  bool hasExtension(std::string_view name) const {
    return extensions_.find(std::string(name) + " ") != std::string::npos;
  }

  // GL keeps an error until it is asked, so the call named here may come after the one that caused
  // it.
  void check(const char* call) {
    if (!errorChecking_) return;
    if (auto error = gl_.GetError(); error != GL_NO_ERROR) {
      throw std::runtime_error(fmt::format("The GPU refused {}: error {:#x}.", call, error));
    }
  }

  void enable(GLenum what, bool on) { on ? gl_.Enable(what) : gl_.Disable(what); }

  void activate(int unit) {
    if (unit != activeUnit_) gl_.ActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    activeUnit_ = unit;
  }

  GLenum kindOf(Name texture) const {
    // The first test spares the look-up while there are no cubes.
    return !cubes_.empty() && cubes_.contains(texture) ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
  }
  // What uploads go into, and what is drawn into.
  GLenum partOf(Name texture, int face) const {
    // GL numbers the six faces in a row from +X, so face 3 is -Y.
    return kindOf(texture) == GL_TEXTURE_2D ? GL_TEXTURE_2D
                                            : GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(face);
  }

  void bindForUpload(Name texture) {
    activate(kUploadUnit);
    gl_.BindTexture(kindOf(texture), texture);
  }

  static GLenum target(GpuObjectKind kind) {
    return kind == GpuObjectKind::VertexBuffer  ? GL_ARRAY_BUFFER
           : kind == GpuObjectKind::IndexBuffer ? GL_ELEMENT_ARRAY_BUFFER
                                                : GL_UNIFORM_BUFFER;
  }

  // Skips bindings that are in place already. This holds as long as those made or undone
  // elsewhere, as in setConstantBufferAt and destroy, are noted in boundBuffers_.
  void bindBuffer(GLenum target, Name name) {
    auto& bound = boundBuffers_[target == GL_ARRAY_BUFFER ? 0 : target == GL_ELEMENT_ARRAY_BUFFER ? 1 : 2];
    if (bound != name) gl_.BindBuffer(target, name);
    bound = name;
  }

  // Puts a common head before the source, which must not have a #version of its own, as that has
  // to be the first line. #line starts the count again, so that the log speaks of lines in the
  // source.
  Name compile(const ProgramSource& source, GLenum stage) {
    bool isVertex = stage == GL_VERTEX_SHADER;
    std::string text = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    text += isVertex && !hasClipControl_ ? "#define main drawnMain\n#line 1\n" : "#line 1\n";
    text += isVertex ? source.vertex : source.fragment;
    // The macro has renamed the source's main to drawnMain; it is undone so that the real main can
    // call it. Then y is turned over, and depth from 0 to w is stretched to -w to w: z = 0 gives
    // -w, z = w gives w.
    if (isVertex && !hasClipControl_) {
      text +=
          "\n#undef main\nvoid main() {\n  drawnMain();\n  gl_Position.y = -gl_Position.y;\n"
          "  gl_Position.z = 2.0 * gl_Position.z - gl_Position.w;\n}\n";
    }
    Name shader = gl_.CreateShader(stage);
    const char* begin = text.c_str();
    gl_.ShaderSource(shader, 1, &begin, nullptr);
    gl_.CompileShader(shader);
    GLint compiled = 0;
    gl_.GetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
      char log[4000] = "";
      gl_.GetShaderInfoLog(shader, sizeof(log), nullptr, log);
      gl_.DeleteShader(shader);
      throw std::runtime_error(
          fmt::format("The {} half of {} does not compile: {}", isVertex ? "vertex" : "pixel", source.name, log));
    }
    return shader;
  }

  // Without a texture it gets a buffer of its own.
  Target makeTarget(int width, int height, int samples, bool depthAndStencil, Name texture, int surface = 0) {
    // The result belongs to the caller, who has to release() it.
    Target result;
    result.width = width;
    result.height = height;
    result.samples = samples;
    result.surface = surface;
    gl_.GenFramebuffers(1, &result.frame);
    gl_.BindFramebuffer(GL_FRAMEBUFFER, result.frame);
    if (texture) {
      gl_.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, partOf(texture, surface), texture, 0);
    } else {
      result.color = renderBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0, width, height, samples);
    }
    if (depthAndStencil) {
      // Depth takes the same number of samples as the colour; a framebuffer that mixes them is
      // incomplete.
      result.depth = renderBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT, width, height, samples);
    }
    // Building a target does not change where drawing goes. For that the caller uses bindTarget().
    rebind();
    return result;
  }

  // Attaches the new buffer to the framebuffer bound at the moment, so makeTarget binds its own
  // first. With 0 samples the storage is a plain one.
  GLuint renderBuffer(GLenum format, GLenum attachment, int width, int height, int samples) {
    GLuint name = 0;
    gl_.GenRenderbuffers(1, &name);
    gl_.BindRenderbuffer(GL_RENDERBUFFER, name);
    gl_.RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    gl_.FramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, name);
    return name;
  }

  void release(Target& target) {
    // rebind() must not bind a deleted name. After this the caller has to bind another target
    // before drawing goes on.
    if (target.frame == bound_.frame) bound_ = {};
    if (target.color) gl_.DeleteRenderbuffers(1, &target.color);
    if (target.depth) gl_.DeleteRenderbuffers(1, &target.depth);
    if (target.frame) gl_.DeleteFramebuffers(1, &target.frame);
    target = {};
  }

  // Notes the target as the one that rebind() returns to and sets the viewport with it, which for
  // the back buffer is the area, if there is one.
  void bindTarget(const Target& target) {
    bound_ = target;
    gl_.BindFramebuffer(GL_FRAMEBUFFER, target.frame);
    if (area_ && (target.frame == backBuffer_.frame || target.frame == flat_.frame)) {
      gl_.Viewport(area_->x, area_->y, area_->width, area_->height);
    } else {
      gl_.Viewport(0, 0, target.width, target.height);
    }
  }

  // Software draws sprites in two thirds of the time where there is no depth buffer, even if nothing is tested. So the
  // back buffer has none until something needs it, and is cleared only when it is known which of the two begins.
  void settle(bool needsDepth) {
    // Without flat_ there is nothing to choose or to pay, and a texture being drawn into does not
    // concern the back buffer.
    if (!flat_.frame || current_ != 0) return;
    // Once depth was needed it stays until the next full clear, so the draws of a picture do not
    // go back and forth.
    hasDepth_ |= needsDepth;
    const Target& wanted = hasDepth_ ? backBuffer_ : flat_;
    if (bound_.frame != wanted.frame) bindTarget(wanted);
    // The debt is paid in parts. If sprites come first, colour is cleared on flat_ and the other
    // two bits stay owed. When a draw then needs depth, backBuffer_ is bound and just depth and
    // stencil are cleared; the sprites remain, because both targets share picture_.
    Clearing due = owed_;
    if (!hasDepth_) due.mask &= kColor;
    owed_.mask &= ~due.mask;
    if (due.mask) clearNow(due, false);
  }

  // GL's clear obeys the scissor and the write masks. They are opened here and put back from the
  // fields afterwards, so callers see no change. isPart needs an area.
  void clearNow(const Clearing& how, bool isPart) {
    enable(GL_SCISSOR_TEST, isPart);
    if (isPart) gl_.Scissor(area_->x, area_->y, area_->width, area_->height);
    gl_.ColorMask(true, true, true, true);
    gl_.DepthMask(true);
    gl_.StencilMask(0xFF);
    gl_.ClearColor(how.red, how.green, how.blue, how.alpha);
    gl_.ClearDepthf(how.depth);
    gl_.ClearStencil(how.stencil);
    gl_.Clear(((how.mask & kColor) ? GL_COLOR_BUFFER_BIT : 0) |
              ((how.mask & Context3DResource::ClearDepth) ? GL_DEPTH_BUFFER_BIT : 0) |
              ((how.mask & Context3DResource::ClearStencil) ? GL_STENCIL_BUFFER_BIT : 0));
    applyScissor();
    gl_.ColorMask(colorMask_[0], colorMask_[1], colorMask_[2], colorMask_[3]);
    gl_.DepthMask(depthWrite_);
    gl_.StencilMask(stencilWriteMask_);
    check("clear");
  }

  // What the window shows beside the picture: tiles of the ground, with a dark joint, or only black.
  void surround(const ScissorRectangle& picture, int windowWidth, int windowHeight, Name ground) {
    // Without a ground the joint is as long as the window's longer side, so the black rectangle
    // below covers the whole window.
    int joint = std::max(windowWidth, windowHeight);
    if (ground) {
      joint = 2;
      const auto [width, height] = sizes_.at(ground);
      Target tile = makeTarget(width, height, 0, false, ground);
      gl_.BindFramebuffer(GL_READ_FRAMEBUFFER, tile.frame);
      gl_.BindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
      // Tiles keep their own size, and those that lie wholly behind the picture are skipped. The
      // steps cannot be 0, since createTexture refuses such sizes.
      for (int y = 0; y < windowHeight; y += height) {
        for (int x = 0; x < windowWidth; x += width) {
          const bool isHidden = x >= picture.x && x + width <= picture.x + picture.width && y >= picture.y &&
                                y + height <= picture.y + picture.height;
          if (isHidden) continue;
          gl_.BlitFramebuffer(0, 0, width, height, x, y, x + width, y + height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        }
      }
      release(tile);
    }
    // Needed where no ground was given, as the caller's target is still bound then.
    gl_.BindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    gl_.Enable(GL_SCISSOR_TEST);
    // Clears the picture's place and the joint round it; the picture is copied over the middle
    // afterwards. A picture at x = 240 that is 1440 wide gives a rectangle from 238, 1444 wide.
    gl_.Scissor(picture.x - joint, picture.y - joint, picture.width + 2 * joint, picture.height + 2 * joint);
    gl_.ColorMask(true, true, true, true);
    gl_.ClearColor(0, 0, 0, 1);
    gl_.Clear(GL_COLOR_BUFFER_BIT);
    gl_.ColorMask(colorMask_[0], colorMask_[1], colorMask_[2], colorMask_[3]);
    gl_.Disable(GL_SCISSOR_TEST);
  }

  // Turns the caller's rectangle into one of the target: on the back buffer, x = 10 in an area
  // that begins at 100 becomes 110. A negative width or height counts as 0, since GL would refuse
  // it.
  void applyScissor() {
    enable(GL_SCISSOR_TEST, scissor_.has_value());
    if (!scissor_) return;
    const bool isPart = area_ && current_ == 0;
    gl_.Scissor(scissor_->x + (isPart ? area_->x : 0), scissor_->y + (isPart ? area_->y : 0),
                std::max(0, scissor_->width), std::max(0, scissor_->height));
  }

  // Sets the bindings for reading and drawing together, which undoes helpers that set them apart.
  void rebind() { gl_.BindFramebuffer(GL_FRAMEBUFFER, bound_.frame); }

  // Brings the samples of a pixel together in one. GL demands equal rectangles for that, so
  // nothing is scaled here. Both framebuffer bindings are left changed, and callers bind what they
  // need next.
  void resolve(const Target& from, const Target& into) {
    if (scissor_) gl_.Disable(GL_SCISSOR_TEST);
    gl_.BindFramebuffer(GL_READ_FRAMEBUFFER, from.frame);
    gl_.BindFramebuffer(GL_DRAW_FRAMEBUFFER, into.frame);
    gl_.BlitFramebuffer(0, 0, from.width, from.height, 0, 0, from.width, from.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    if (scissor_) gl_.Enable(GL_SCISSOR_TEST);
  }

  // A texture whose edges are smoothed is drawn elsewhere and gets its picture when the drawing moves on.
  void resolveTexture() {
    auto found = targets_.find(current_);
    // Without samples the drawing went straight into the texture. The back buffer, name 0, has no
    // entry here.
    if (found == targets_.end() || found->second.samples == 0) return;
    const Target& from = found->second;
    // This frame is for the copy alone and is aimed at the same surface that was drawn. It does
    // not enter targets_, so the reference above stays valid.
    Target into = makeTarget(from.width, from.height, 0, false, current_, from.surface);
    resolve(from, into);
    release(into);
    rebind();
  }

  using ResetStatus = GLenum (*)();

  Gl gl_;
  ResetStatus resetStatus_ = nullptr;  // null where the driver tells nobody
  std::string info_, extensions_;
  bool isSoftware_ = false, hasClipControl_ = false, hasDxt_ = false, isAnisotropic_ = false, prefersBgra_ = false;
  bool errorChecking_ = false;
  GLint maxTextureSize_ = 0, maxSamples_ = 0;
  int constantAlignment_ = 1;
  GLuint vertexArray_ = 0;
  int activeUnit_ = 0;
  Name boundBuffers_[3] = {0, 0, 0};  // vertices, indices, constants
  Name program_ = 0;
  Name current_ = 0;  // the texture that is drawn into
  // bound_ is a copy of the target in use and owns nothing; resolved_ is filled only when the
  // picture is read or shown.
  Target bound_, backBuffer_, resolved_;
  Target flat_;           // the back buffer without its depth, for software
  bool hasDepth_ = true;  // since it was cleared
  // Its mask tells what is still to be cleared; 0 means nothing.
  Clearing owed_;
  Name picture_ = 0;  // the back buffer's pixels, where they are a texture
  std::unordered_map<Name, std::pair<int, int>> sizes_;
  std::unordered_map<Name, Buffer> buffers_;
  // By the texture they draw into; made at its first use as a target and released with it.
  std::unordered_map<Name, Target> targets_;
  std::unordered_map<Name, std::map<std::pair<bool, int>, GLint>> constantLocations_;
  std::map<int, GLuint> samplers_;
  std::unordered_set<Name> cubes_;
  // The scissor is kept as the caller gave it, without the offset of the area, so that it can be
  // worked out again when either changes.
  std::optional<ScissorRectangle> scissor_, area_;
  int collected_ = 0, enough_ = kFirstTriangles;  // triangles since the last flush, and for the next
  // These and the colour mask begin as a new context does, because clearNow() may restore them
  // before a setter was called.
  bool depthWrite_ = true, testsDepth_ = false, testsStencil_ = false;
  bool colorMask_[4] = {true, true, true, true};
  uint32_t stencilReference_ = 0, stencilReadMask_ = 0xFF, stencilWriteMask_ = 0xFF;
  Culling stencilFace_ = Culling::FrontAndBack;
  CompareMode stencilMode_ = CompareMode::Always;
};

}  // namespace

// The context must be current when this is called, as the constructor already uses it. Throws if a
// function is missing or the context is not OpenGL ES 3.
std::shared_ptr<GpuDriver> createGlesDriver(void* (*functionAddress)(const char* name)) {
  return std::make_shared<GlesDriver>(functionAddress);
}

}  // namespace karvo
