/*
 * Gathers sprites into one vertex buffer and draws them in runs, so that many sprites can share a
 * draw call. Adding, removing and material changes only leave marks; update() turns them into a
 * sorted list and rewritten corners, prepare() uploads the dirty span, and drawBelow() walks on
 * from next_ up to a limit. A frame needs them in that order, with rewind() before each new walk
 * and rising limits within one. Sprite and item find each other through batchIndex_, which sort()
 * renews when items move.
 */
#include "engine/scene/SpriteBatch.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/graphics/Shader.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {

// Indices have 16 bits.
constexpr size_t kQuadsPerCall = 16384;
constexpr int kCornerFloats = 5;

constexpr const char* kVertex = R"(
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 coordinates;
layout(location = 2) in vec4 color;
out vec2 uv;
#ifdef TINTED
out vec4 tint;  // brightness, greyness, unused, alpha
#endif
void main() {
  uv = coordinates;
#ifdef TINTED
  tint = color;
#endif
  gl_Position = viewport2DMatrix * vec4(place, 0.0, 1.0);
}
)";

constexpr const char* kFragment = R"(
uniform sampler2D diffuseMap;
in vec2 uv;
out vec4 pixel;
#ifdef TINTED
in vec4 tint;
void main() {
  vec4 color = texture(diffuseMap, uv);
  float grey = dot(color.rgb, vec3(0.3086, 0.6094, 0.082));
  pixel = vec4(mix(color.rgb, vec3(grey), tint.g) * tint.r, color.a * tint.a);
}
#else
void main() { pixel = texture(diffuseMap, uv); }
#endif
)";

uint8_t toByte(double value) { return static_cast<uint8_t>(std::lround(std::clamp(value, 0.0, 1.0) * 255)); }

// The part of 0..1 in which scale * q + offset lies in [low, high).
void limit(double scale, double offset, double low, double high, double& begin, double& end) {
  if (scale == 0) {
    if (offset < low || offset >= high) end = begin;
    return;
  }
  // A negative scale swaps the two crossings, hence the min and max. With scale 100, offset 20 and
  // bounds 50 and 200 they are 0.3 and 1.8, which narrows 0..1 to 0.3..1.
  double a = (low - offset) / scale, b = (high - offset) / scale;
  begin = std::max(begin, std::min(a, b));
  end = std::min(end, std::max(a, b));
}

}  // namespace

SpriteBatch::SpriteBatch() = default;

SpriteBatch::~SpriteBatch() {
  for (auto& item : items_) {
    if (item.sprite) item.sprite->batch_ = nullptr;
  }
}

void SpriteBatch::add(Sprite2D& sprite) {
  sprite.batch_ = this;
  sprite.batchIndex_ = items_.size();
  sprite.isChanged_ = true;
  Item item;
  item.sequence = nextSequence_++;
  item.sprite = &sprite;
  items_.push_back(item);
  isSorted_ = false;
}

void SpriteBatch::remove(Sprite2D& sprite) {
  if (sprite.batch_ != this) return;
  sprite.batch_ = nullptr;
  // The slot is emptied, not erased: erasing would shift the items behind it and make their
  // sprites' batchIndex_ wrong. The next sort() drops it.
  items_[sprite.batchIndex_].sprite = nullptr;
  ++removed_;
  isSorted_ = false;
}

size_t SpriteBatch::numPasses() const {
  std::set<std::tuple<double, uint32_t, bool, bool>> passes;
  for (auto& item : items_) {
    if (item.sprite) {
      passes.emplace(item.order, item.look.blending, item.sprite->useVisibility_, item.sprite->hasMask_);
    }
  }
  return passes.size();
}

void SpriteBatch::readMaterial(Item& item) {
  const auto& material = *item.sprite->material();
  item.seenMaterial = material.version();
  auto* blending = material.getProperty(Property::blending);
  auto* layer = material.getProperty(Property::layer);
  item.look.blending = blending ? blending->code() : Blending::PREMULTIPLIED;
  // Other than the default ones, they count as blended among the meshes too.
  bool isBehind = blending && item.look.blending != Blending::NORMAL;
  // Without a layer code the base is 10, or 11 when blended. Blended sprites get another 0.5, so
  // they follow the plain ones of their layer: layer 10 gives 10 or 10.5, no layer gives 10 or
  // 11.5.
  double order = (layer ? layer->code() : 10 + isBehind) + (isBehind ? 0.5 : 0);
  if (order != item.order) isSorted_ = false;
  item.order = order;
}

void SpriteBatch::sort() {
  isSorted_ = true;
  std::erase_if(items_, [](auto& item) { return !item.sprite; });
  removed_ = 0;
  std::sort(items_.begin(), items_.end(),
            [](auto& a, auto& b) { return a.order != b.order ? a.order < b.order : a.sequence < b.sequence; });
  corners_.resize(items_.size() * 4);
  for (size_t i = 0; i < items_.size(); ++i) {
    auto& sprite = *items_[i].sprite;
    // Corners are stored by index, so a sprite that moved has to be written anew even if nothing
    // else about it changed.
    if (sprite.batchIndex_ == i && !sprite.isChanged_) continue;
    sprite.batchIndex_ = i;
    sprite.isChanged_ = true;
  }
}

void SpriteBatch::update() {
  for (size_t i = 0; i < items_.size(); ++i) {
    auto& item = items_[i];
    if (!item.sprite) continue;
    if (item.seenMaterial != item.sprite->material()->version()) {
      readMaterial(item);
      item.sprite->isChanged_ = true;
    }
    // Once a material breaks the order, writing waits until after the sort, when the indices are
    // final. Sprites written before that are marked again by sort() if they move.
    if (isSorted_ && item.sprite->isChanged_) write(i);
  }
  if (isSorted_) return;
  sort();
  for (size_t i = 0; i < items_.size(); ++i) {
    if (items_[i].sprite->isChanged_) write(i);
  }
}

// Wipes and masks cut the quad itself: the GPU draws only what shows.
void SpriteBatch::write(size_t index) {
  auto& item = items_[index];
  auto& sprite = *item.sprite;
  sprite.isChanged_ = false;
  item.look.texture = sprite.texture_.get();
  item.look.isRepeating = sprite.isRepeating_;
  // The dirty sprites form one span, empty when both ends are equal. Writing 3 and then 7 gives 3
  // up to but not including 8, and what lies between is sent along.
  dirtyBegin_ = dirtyBegin_ == dirtyEnd_ ? index : std::min(dirtyBegin_, index);
  dirtyEnd_ = std::max(dirtyEnd_, index + 1);

  Corner* corners = &corners_[index * 4];
  const auto& area = sprite.rectangle_;
  double left = 0, right = 1, top = 0, bottom = 1;
  auto u = sprite.u_, v = sprite.v_;
  u.x *= static_cast<float>(sprite.coveredWidth_);
  v.y *= static_cast<float>(sprite.coveredHeight_);
  // A mirrored picture begins at its far edge: the frame's last pixel, and one more to its border.
  double u0 = u.z + (sprite.isFlippedU_ ? 1 / sprite.imageWidth_ : 0);
  double v0 = v.z + (sprite.isFlippedV_ ? 1 / sprite.imageHeight_ : 0);
  if (sprite.useVisibility_) {
    constexpr double kFar = 1e30;
    // visibility_.x is an upper bound for u, visibility_.y a lower one for v. With u.x 0.5, u0
    // 0.25 and a bound of 0.5, right becomes 0.5 and only the left half of the quad stays.
    if (sprite.horizontalPercent_ < 1) limit(u.x, u0, -kFar, sprite.visibility_.x, left, right);
    if (sprite.verticalPercent_ < 1) limit(v.y, v0, sprite.visibility_.y, kFar, top, bottom);
  }
  if (sprite.mask_ && area.width > 0 && area.height > 0) {
    limit(area.width, area.x, sprite.mask_->x, sprite.mask_->right(), left, right);
    limit(area.height, area.y, sprite.mask_->y, sprite.mask_->bottom(), top, bottom);
  }
  if (!(left < right && top < bottom) || area.width == 0 || area.height == 0) {
    // Four equal corners cover no pixels, yet the sprite keeps its slot, so the indices of the
    // others still fit.
    std::fill_n(corners, 4, Corner{});
    return;
  }

  double alpha = sprite.useVisibility_ ? sprite.visibility_.w : 1;
  // Straight alpha is multiplied by the blending; colours only where they are premultiplied.
  uint8_t a = toByte(alpha), brightness = item.look.blending == Blending::ALPHA ? 255 : a;
  uint8_t grey = sprite.isGrey_ ? 255 : 0;
  item.isTinted = a != 255 || sprite.isGrey_;

  auto x0 = static_cast<float>(area.x + left * area.width), x1 = static_cast<float>(area.x + right * area.width);
  auto y0 = static_cast<float>(area.y + top * area.height), y1 = static_cast<float>(area.y + bottom * area.height);
  auto left0 = static_cast<float>(u.x * left + u0), right0 = static_cast<float>(u.x * right + u0);
  auto top0 = static_cast<float>(v.y * top + v0), bottom0 = static_cast<float>(v.y * bottom + v0);
  corners[0] = {x0, y0, left0, top0, {brightness, grey, 0, a}};
  corners[1] = {x1, y0, right0, top0, {brightness, grey, 0, a}};
  corners[2] = {x1, y1, right0, bottom0, {brightness, grey, 0, a}};
  corners[3] = {x0, y1, left0, bottom0, {brightness, grey, 0, a}};
  if (!sprite.useVisibility_ || sprite.visibility_.z == 0) return;

  // The turn comes after the cutting and goes about the middle of the full rectangle, so a wipe
  // does not shift the pivot. The mask bounds thus apply to the unturned sprite.
  float cosine = std::cos(sprite.visibility_.z), sine = std::sin(sprite.visibility_.z);
  auto middleX = static_cast<float>(area.x + area.width / 2), middleY = static_cast<float>(area.y + area.height / 2);
  for (int i = 0; i < 4; ++i) {
    float x = corners[i].x - middleX, y = corners[i].y - middleY;
    corners[i].x = middleX + x * cosine + y * sine;
    corners[i].y = middleY + y * cosine - x * sine;
  }
}

void SpriteBatch::prepare(Context3DResource& context) {
  if (items_.empty()) return;
  // The programs and buffers are renewed together, so one lost program stands for all. Clearing
  // vertices_ forces a new buffer and a full upload below.
  if (!plain_ || plain_->isLost()) {
    for (auto* program : {&plain_, &tinted_}) {
      std::string variant = program == &tinted_ ? "#define TINTED\n" : "";
      *program = context.createProgram({"Sprite2DShader",
                                        variant + std::string(sceneConstantsText()) + kVertex,
                                        variant + kFragment,
                                        {"diffuseMap"},
                                        {"SceneConstants"}});
    }
    std::vector<uint16_t> indices;
    indices.reserve(kQuadsPerCall * 6);
    for (size_t quad = 0; quad < kQuadsPerCall; ++quad) {
      // Both triangles share the diagonal from corner 0 to 2: quad 1 gives 4, 5, 6, 4, 6, 7. The
      // last quad ends at 16383 * 4 + 3 = 65535, the largest index that 16 bits can hold.
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(quad * 4 + corner));
    }
    indices_ = context.createIndexBuffer(static_cast<int>(indices.size()));
    indices_->upload(indices);
    vertices_ = nullptr;
  }
  if (!vertices_ || static_cast<size_t>(vertices_->numVertices) < corners_.size()) {
    // Half as much again leaves room to grow: 400 corners get a buffer for 600. The new buffer
    // holds none of the old corners, so every sprite counts as dirty.
    size_t room = std::max<size_t>(256, corners_.size() + corners_.size() / 2);
    vertices_ = context.createVertexBuffer(static_cast<int>(room), kCornerFloats, GpuUsage::Dynamic);
    dirtyBegin_ = 0;
    dirtyEnd_ = items_.size();
  }
  dirtyEnd_ = std::min(dirtyEnd_, items_.size());
  if (dirtyBegin_ < dirtyEnd_) {
    std::span bytes(reinterpret_cast<const uint8_t*>(&corners_[dirtyBegin_ * 4]),
                    (dirtyEnd_ - dirtyBegin_) * 4 * sizeof(Corner));
    vertices_->upload(bytes, static_cast<int>(dirtyBegin_ * 4));
  }
  dirtyBegin_ = dirtyEnd_ = 0;
}

void SpriteBatch::drawBelow(Context3DResource& context, double limitOrder) {
  // They lie before everything: no depth could hide them.
  context.setColorMask(true, true, true, true).setScissorRectangle(std::nullopt);
  context.setDepthTest(false, CompareMode::Always).setCulling(Culling::None);
  context.setStencilReferenceValue().setStencilActions();
  for (int slot = 3; slot < Context3DResource::kSlots; ++slot) context.setVertexBufferAt(slot, nullptr);

  while (next_ < items_.size() && items_[next_].order < limitOrder) {
    const Look& look = items_[next_].look;
    size_t first = next_;
    bool isTinted = false;
    // A run may cross layers as long as the look is equal. One tinted sprite moves the whole run
    // to the tinted program, where the others pass unchanged, with brightness and alpha 1 and
    // greyness 0.
    for (; next_ < items_.size() && items_[next_].order < limitOrder && items_[next_].look == look; ++next_) {
      isTinted |= items_[next_].isTinted;
    }
    if (!look.texture) continue;

    auto* texture = look.texture->getTexture(context);
    if (!texture) continue;
    context.setProgram(isTinted ? *tinted_ : *plain_);
    context.setBlendFactors(static_cast<BlendFactor>(std::min(look.blending & 0xFFFF, 9u)),
                            static_cast<BlendFactor>(std::min(look.blending >> 16, 9u)));
    context.setTextureAt(0, texture,
                         {Sampling::Linear, Sampling::NoMipMap, look.isRepeating ? Sampling::Repeat : Sampling::Clamp});
    for (size_t quad = first; quad < next_;) {
      // The indices reach one block of quads, so a run is split at block borders and the buffer
      // base moves on. Quads 16000 up to 17000 take two calls: 384 quads from index 96000, then
      // 616 from index 0 of the next block.
      size_t block = quad / kQuadsPerCall, end = std::min(next_, (block + 1) * kQuadsPerCall);
      int base = static_cast<int>(block * kQuadsPerCall * 4) * kCornerFloats;
      context.setVertexBufferAt(0, vertices_.get(), base, AttributeFormat::Float2)
          .setVertexBufferAt(1, vertices_.get(), base + 2, AttributeFormat::Float2)
          .setVertexBufferAt(2, vertices_.get(), base + 4, AttributeFormat::Bytes4);
      context.drawTriangles(*indices_, static_cast<int>((quad - block * kQuadsPerCall) * 6),
                            static_cast<int>((end - quad) * 2));
      quad = end;
    }
  }
}

}  // namespace karvo
