/*
 * Turns a tree of display nodes into textured quads in one vertex buffer, and draws neighbouring
 * quads together while page, clip and dots allow it. Each frame, draw() first lets refresh()
 * overwrite the quads of moved nodes in place; if the old layout no longer fits, mustBuild_ is set
 * and build() lays everything out again. Both go through write(), then upload() sends the changed
 * range and submit() issues the draws. The quad and clip numbers kept in the nodes come from the
 * last build and hold only until the next one.
 */
#include "media/display/DisplayRenderer.h"

namespace karvo {

namespace {

// Two floats of place, two of dot, and four colour bytes that fill the room of the fifth.
constexpr int kFloats = 5;                  // a vertex
// Four corners a quad: 16384 * 4 = 65536 vertices, numbered 0 to 65535.
constexpr uint32_t kQuadsPerRange = 16384;  // as many as 16-bit indices reach
constexpr double kFilterMargin = 24;        // what glows and shadows may add around a node, in pixels

const char* const kVertex = R"(
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 dot;
layout(location = 2) in vec4 tint;
uniform vec4 vertexConstants[2];  // from pixels to the target; from pixels to the mask
out vec2 pictureDot;
out vec4 color;
#ifdef MASKED
out vec2 maskDot;
#endif
void main() {
  gl_Position = vec4(place * vertexConstants[0].xy + vertexConstants[0].zw, 0.0, 1.0);
  pictureDot = dot;
  color = tint;
#ifdef MASKED
  maskDot = place * vertexConstants[1].xy + vertexConstants[1].zw;
#endif
}
)";

// Colours are premultiplied, so the mask scales all four channels and not just alpha.
const char* const kFragment = R"(
uniform sampler2D picture;
in vec2 pictureDot;
in vec4 color;
#ifdef MASKED
uniform sampler2D mask;
in vec2 maskDot;
#endif
out vec4 result;
void main() {
  vec2 at = pictureDot;
#ifdef SQUARE
  // Each dot stays a square whose edge is a pixel soft.
  vec2 size = vec2(textureSize(picture, 0));
  at *= size;
  vec2 edge = round(at);
  at = (edge + clamp((at - edge) / min(fwidth(at), 1.0), -0.5, 0.5)) / size;
#endif
  result = texture(picture, at) * color;
#ifdef MASKED
  result *= texture(mask, maskDot).r;
#endif
}
)";

// Both stages get the same defines, or maskDot would be missing on one side. The samplers stand in
// the order of the texture slots that submit() fills: picture 0, mask 1.
ProgramSource programSource(bool isMasked, bool isSquare) {
  const std::string head = std::string(isMasked ? "#define MASKED\n" : "") + (isSquare ? "#define SQUARE\n" : "");
  ProgramSource source;
  source.name = std::string("display list") + (isMasked ? ", masked" : "") + (isSquare ? ", square dots" : "");
  source.vertex = head + kVertex;
  source.fragment = head + kFragment;
  source.samplers = {"picture"};
  if (isMasked) source.samplers.push_back("mask");
  return source;
}

// ANY agrees with everything, so agreement does not carry over from one quad to the next. That is
// why write() fixes a draw's dots at the first quad that has a preference.
bool agree(PieceQuad::Dots one, PieceQuad::Dots other) {
  return one == other || one == PieceQuad::Dots::ANY || other == PieceQuad::Dots::ANY;
}

}  // namespace

// Runs for the first frame, for another context and after a loss. Dropping the buffer makes
// upload() create a new one, and the forced build makes the mask textures anew.
void DisplayRenderer::start(Context3DResource& gpu) {
  gpu_ = &gpu;
  for (bool isMasked : {false, true}) {
    for (bool isSquare : {false, true}) {
      programs_[isMasked][isSquare] = gpu.createProgram(programSource(isMasked, isSquare));
    }
  }
  std::vector<uint16_t> indices;
  indices.reserve(kQuadsPerRange * 6);
  for (uint32_t i = 0; i < kQuadsPerRange; ++i) {
    // Corners run top left, top right, bottom left, bottom right, as writeQuad() stores them. The
    // two triangles share the edge from 1 to 2; quad 1 gives 4, 5, 6, 6, 5, 7.
    for (uint32_t corner : {0, 1, 2, 2, 1, 3}) indices.push_back(static_cast<uint16_t>(4 * i + corner));
  }
  indices_ = gpu.createIndexBuffer(static_cast<int>(indices.size()));
  if (indices_) indices_->upload(indices);
  buffer_ = nullptr;
  mustBuild_ = true;
}

void DisplayRenderer::draw(DisplayNode& root, Context3DResource& gpu) {
  if (auto& plain = programs_[0][0]; gpu_ != &gpu || !plain || plain->isLost()) start(gpu);
  if (!indices_) return;
  // The outermost clip is the size of the back buffer, so a new size needs a new list.
  if (width_ != gpu.backBufferWidth() || height_ != gpu.backBufferHeight()) {
    width_ = gpu.backBufferWidth();
    height_ = gpu.backBufferHeight();
    mustBuild_ = true;
  }
  if (!mustBuild_ && !root.isReshaped_) refresh(root, root.matrix(), root.alpha(), 0, false);
  // Tested again rather than in an else, because refresh() itself may have asked for a build.
  // Whatever it had rewritten by then is thrown away here.
  if (mustBuild_ || root.isReshaped_) {
    mustBuild_ = false;
    vertices_.clear();
    looks_.clear();
    draws_.clear();
    clips_.clear();
    // Clip 0 is the whole back buffer without a mask; submit() knows it by its number and turns
    // the scissor off.
    clips_.push_back({{{0, 0, static_cast<double>(width_), static_cast<double>(height_)}, nullptr}, nullptr});
    build(root, root.matrix(), root.alpha(), 0);
    changedFirst_ = 0;
    changedEnd_ = looks_.size();
  }
  upload();
  submit();
}

// What a mask shows is taken over when the masked node is built.
void DisplayRenderer::settle(DisplayNode& node) {
  node.isMoved_ = node.hasMoved_ = node.isReshaped_ = false;
  if (!node.childNodes()) return;
  for (auto& child : *node.childNodes()) settle(*child);
}

// Goes depth first, a node before its children, so the order of the quads is the order of
// painting. The world matrix and alpha already include the node's own. Hidden nodes and masks get
// no quads.
void DisplayRenderer::build(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip) {
  node.isMoved_ = node.hasMoved_ = node.isReshaped_ = false;
  if (!node.isVisible_ || node.masked_) return;
  if (node.mask_) {
    settle(*node.mask_);
    // Starts from the clip around the node, so nested masks can only narrow it. The namespace is
    // spelled out because the parameter hides the function. Without coverage the frame alone
    // clips, and no texture is needed.
    Clip made{karvo::clip(clips_[clip].clipping, *node.mask_, maskMatrix(node, world, {})), nullptr};
    if (auto& coverage = made.clipping.coverage; coverage && !coverage->isEmpty()) {
      made.texture = gpu_->createTexture(coverage->width, coverage->height, PixelFormat::Red);
      if (made.texture) made.texture->upload(coverage->bytes);
    }
    // The number is taken before the push, so it is that of the new entry. The node keeps it for
    // refresh().
    clip = node.clip_ = static_cast<uint32_t>(clips_.size());
    clips_.push_back(std::move(made));
  }
  node.firstQuad_ = static_cast<uint32_t>(looks_.size());
  if (node.pieceCount() > 0) write(node, world, alpha, clip, true);
  if (!node.childNodes()) return;
  for (auto& child : *node.childNodes()) build(*child, world * child->matrix(), alpha * child->alpha_, clip);
}

// A node that moved itself forces everything below it to be rewritten, since their world matrices
// change too. One that only has a moved descendant is passed through, and just the children with a
// flag are visited.
void DisplayRenderer::refresh(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip, bool isForced) {
  if (!isForced && !node.isMoved_ && !node.hasMoved_) return;
  isForced |= node.isMoved_;
  node.isMoved_ = node.hasMoved_ = false;
  if (!node.isVisible_) return;
  // Moving a mask or a masked node changes the coverage, which only build() computes.
  if (isForced && (node.masked_ || node.mask_)) mustBuild_ = true;
  if (node.masked_ || mustBuild_) return;
  // Still valid, because clips_ is emptied only by a build.
  if (node.mask_) clip = node.clip_;
  if (isForced && node.pieceCount() > 0) write(node, world, alpha, clip, false);
  if (!node.childNodes()) return;
  for (auto& child : *node.childNodes()) {
    if (isForced || child->isMoved_ || child->hasMoved_) {
      refresh(*child, world * child->matrix(), alpha * child->alpha_, clip, isForced);
    }
  }
}

// Appends the node's quads when isNew, otherwise overwrites those at firstQuad_. The number of
// quads must then be the same as at the build, or the neighbours' quads would be hit.
void DisplayRenderer::write(DisplayNode& node, const Matrix2D& world, double alpha, uint32_t clip, bool isNew) {
  const size_t count = node.pieceCount(), first = node.firstQuad_;
  Rectangle around = world.around(node.ownBounds());
  // Accents stand above a text's own box.
  const double margin = kFilterMargin + around.height / 2;
  around = {around.x - margin, around.y - margin, around.width + 2 * margin, around.height + 2 * margin};
  // What cannot be seen is not even prepared: long lists are mostly out of sight.
  const bool isSeen = alpha > 0 && !isEmpty(intersect(around, clips_[clip].clipping.frame));
  pieces_.clear();
  // An unseen node leaves pieces_ empty but keeps its quads, written as nothing. It can thus come
  // into sight later without moving the quads of others.
  if (isSeen) node.appendPieces({world.lengthX(), world.lengthY(), true}, pieces_);
  if (isNew) {
    vertices_.resize((first + count) * 4);
    looks_.resize(first + count);
  }
  for (size_t i = 0; i < count; ++i) {
    const uint32_t quad = static_cast<uint32_t>(first + i);
    const DisplayPiece* piece = i < pieces_.size() ? &pieces_[i] : nullptr;
    auto dots = PieceQuad::Dots::ANY;
    if (isNew) {
      auto page =
          writeQuad(piece, world, alpha, &vertices_[quad * 4], draws_.empty() ? nullptr : draws_.back().page, dots);
      looks_[quad] = {page.get(), dots};
      // A draw may not cross a range, as its indices would pass 65535; quad 16384 therefore opens
      // a new draw even if all else matches.
      if (draws_.empty() || draws_.back().page != page || draws_.back().clip != clip || quad % kQuadsPerRange == 0 ||
          !agree(dots, draws_.back().dots)) {
        draws_.push_back({std::move(page), dots, clip, quad, 0});
      }
      Draw& draw = draws_.back();
      if (draw.dots == PieceQuad::Dots::ANY) draw.dots = dots;
      ++draw.count;
    } else {
      const Look& look = looks_[quad];
      // The raw pointer is good here because draws_ holds the page since the build.
      const auto held = look.page ? look.page->shared_from_this() : nullptr;
      const auto page = writeQuad(piece, world, alpha, &vertices_[quad * 4], held, dots);
      // The quad may stay if its page is the same and its dots still suit the draw. One that was
      // ANY at the build and now has a preference fails, since its draw may have settled on other
      // dots.
      if (page == held && (dots == PieceQuad::Dots::ANY || dots == look.dots)) continue;
      mustBuild_ = true;
      return;
    }
  }
  if (isNew) return;
  // Equal ends mean that nothing waits, so the first change sets the range instead of widening it.
  // Later ones join it with all that lies between: quads 10 to 11 and 90 to 94 become 10 up to 95.
  if (changedFirst_ == changedEnd_) {
    changedFirst_ = first;
    changedEnd_ = first + count;
  } else {
    changedFirst_ = std::min(changedFirst_, first);
    changedEnd_ = std::max(changedEnd_, first + count);
  }
}

// Takes the page of the piece's picture, or else one with a white corner, preferring the usual
// page so that plain quads do not split a draw. Hidden quads return a page too, for the same
// reason, and leave dots untouched.
std::shared_ptr<AtlasPage> DisplayRenderer::writeQuad(const DisplayPiece* piece, const Matrix2D& world, double alpha,
                                                      Vertex* to, const std::shared_ptr<AtlasPage>& usual,
                                                      PieceQuad::Dots& dots) {
  std::shared_ptr<AtlasPage> page;
  // The white corner of a page, well inside.
  double left = 2, top = 2, right = 2, bottom = 2;
  const bool isShown = piece && !isEmpty(piece->area);
  std::optional<PieceQuad> quad;
  if (isShown) quad.emplace(*piece, world, alpha);
  if (quad && quad->picture) {
    if (const AtlasArea* area = atlas_.place(*quad->picture, *gpu_)) {
      page = area->page;
      // A picture too large for the GPU lies there at a smaller size.
      const Image& image = quad->picture->image();
      // An image 8192 wide that lies there 4096 wide gives 0.5, so a source x of 100 is 50 dots
      // into the area.
      double toX = static_cast<double>(area->width) / image.width;
      double toY = static_cast<double>(area->height) / image.height;
      left = area->x + quad->source.x * toX;
      top = area->y + quad->source.y * toY;
      right = area->x + quad->source.right() * toX;
      bottom = area->y + quad->source.bottom() * toY;
    } else {
      quad.reset();
    }
  }
  if (!page) page = usual && usual->isShared ? usual : atlas_.anyPage(*gpu_);
  if (!page || !quad) {
    // Four equal corners enclose no area, so nothing is drawn, yet the quad keeps its place.
    std::fill(to, to + 4, Vertex{});
    return page;
  }
  const auto width = static_cast<float>(page->texture->width), height = static_cast<float>(page->texture->height);
  dots = quad->dots;
  for (int i = 0; i < 4; ++i) {
    to[i] = {static_cast<float>(quad->corners[i].x), static_cast<float>(quad->corners[i].y),
             static_cast<float>(i % 2 ? right : left) / width, static_cast<float>(i / 2 ? bottom : top) / height,
             quad->color};
  }
  return page;
}

void DisplayRenderer::upload() {
  if (changedFirst_ == changedEnd_ || looks_.empty()) return;
  const int needed = static_cast<int>(vertices_.size());
  if (!buffer_ || buffer_->numVertices < needed) {
    // Room for half as many again, so that a slowly growing list does not need a new buffer each
    // time: 2000 vertices get 3000. The new buffer is empty, so everything has to be sent. If it
    // cannot be made, the range stays and the next frame tries again.
    buffer_ = gpu_->createVertexBuffer(std::max(1024, needed * 3 / 2), kFloats, GpuUsage::Dynamic);
    changedFirst_ = 0;
    changedEnd_ = looks_.size();
    if (!buffer_) return;
  }
  auto* first = reinterpret_cast<const uint8_t*>(vertices_.data() + changedFirst_ * 4);
  buffer_->upload(std::span(first, (changedEnd_ - changedFirst_) * 4 * sizeof(Vertex)),
                  static_cast<int>(changedFirst_ * 4));
  changedFirst_ = changedEnd_ = 0;
}

void DisplayRenderer::submit() {
  if (draws_.empty() || !buffer_) return;
  auto& gpu = *gpu_;
  // The context may carry the state of whatever was drawn before, so all that matters here is set.
  // The blending expects premultiplied colours.
  gpu.setRenderToBackBuffer();
  gpu.setBlendFactors(BlendFactor::One, BlendFactor::OneMinusSourceAlpha);
  gpu.setColorMask(true, true, true, true);
  gpu.setCulling(Culling::None);
  gpu.setDepthTest(false, CompareMode::Always);
  gpu.setStencilReferenceValue();
  gpu.setStencilActions();
  for (auto& draw : draws_) {
    const Clip& clip = clips_[draw.clip];
    const Rectangle& frame = clip.clipping.frame;
    if (isEmpty(frame) || !draw.page) continue;
    const bool isMasked = clip.texture != nullptr;
    gpu.setProgram(*programs_[isMasked][draw.dots == PieceQuad::Dots::SQUARE]);
    const auto width = static_cast<float>(width_), height = static_cast<float>(height_);
    // Pixels count down from the top, the target counts up: with a height of 600, y = 0 becomes 1
    // and y = 600 becomes -1.
    float constants[8] = {2 / width, -2 / height, -1, 1};
    if (isMasked) {
      // A plain mask inside this one leaves a smaller frame of the same dots.
      const Coverage& mask = *clip.clipping.coverage;
      const auto maskWidth = static_cast<float>(mask.width), maskHeight = static_cast<float>(mask.height);
      // A pixel is measured from the mask's own corner: with x = 100 and a width of 200, pixel 150
      // lies at 0.25. Mask dots match pixels one to one, so nearest sampling is exact.
      constants[4] = 1 / maskWidth;
      constants[5] = 1 / maskHeight;
      constants[6] = static_cast<float>(-mask.x) / maskWidth;
      constants[7] = static_cast<float>(-mask.y) / maskHeight;
      gpu.setTextureAt(1, clip.texture.get(), {Sampling::Nearest, Sampling::NoMipMap, Sampling::Clamp});
    }
    gpu.setProgramConstantsFromVector(Context3DResource::ProgramType::Vertex, 0,
                                      std::span<const float>(constants, isMasked ? 8 : 4));
    if (draw.clip == 0) {
      gpu.setScissorRectangle(std::nullopt);
    } else {
      gpu.setScissorRectangle(ScissorRectangle{static_cast<int>(frame.x), static_cast<int>(frame.y),
                                               static_cast<int>(frame.width), static_cast<int>(frame.height)});
    }
    gpu.setTextureAt(0, draw.page->texture.get(), {Sampling::Linear, Sampling::NoMipMap, Sampling::Clamp});
    // The vertices start at the draw's range and the indices count from there. A draw at quad
    // 20000 is in range 1: base 65536 * 5 = 327680 floats, first index 3616 * 6 = 21696.
    const int base = static_cast<int>(draw.first / kQuadsPerRange * kQuadsPerRange * 4) * kFloats;
    gpu.setVertexBufferAt(0, buffer_.get(), base, AttributeFormat::Float2);
    gpu.setVertexBufferAt(1, buffer_.get(), base + 2, AttributeFormat::Float2);
    gpu.setVertexBufferAt(2, buffer_.get(), base + 4, AttributeFormat::Bytes4);
    // Slots that earlier drawing may have left bound.
    for (int slot = 3; slot < Context3DResource::kSlots; ++slot) gpu.setVertexBufferAt(slot, nullptr);
    gpu.drawTriangles(*indices_, static_cast<int>(draw.first % kQuadsPerRange * 6), static_cast<int>(draw.count * 2));
  }
  gpu.setScissorRectangle(std::nullopt);
}

}  // namespace karvo
