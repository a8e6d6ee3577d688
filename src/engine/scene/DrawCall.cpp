/*
 * Draws one mesh with one pass in steps: configure sizes the stores for the pass, update takes
 * over geometry and properties that changed, prepare sends the GPU what it lacks, and apply binds
 * everything and draws. The seen values decide which work is skipped. apply uses the buffers and
 * textures that prepare gathered, so it may only follow a prepare that returned true.
 */
#include "engine/scene/DrawCall.h"

#include <algorithm>
#include <cstring>
#include <glm/gtc/type_ptr.hpp>
#include <stdexcept>

#include "base/Log.h"
#include "engine/graphics/GpuResources.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "media/gpu/Context3DResource.h"

namespace karvo {

namespace {
Sampling samplingOf(const PropertyBindings& mesh) {
  Sampling sampling;
  sampling.filter = mesh.number(Property::diffuseFiltering, 1) != 0 ? Sampling::Linear : Sampling::Nearest;
  // Clamped before the cast, so that a number out of range does not become an unnamed mode: 5
  // turns into 2, -1 into 0.
  sampling.mipMap = static_cast<Sampling::MipMap>(std::clamp(mesh.number(Property::diffuseMipMapping, 2), 0.0, 2.0));
  sampling.wrap = mesh.number(Property::diffuseWrapping, 1) != 0 ? Sampling::Repeat : Sampling::Clamp;
  return sampling;
}
}  // namespace

void DrawCall::configure(std::shared_ptr<const ShaderPass> pass, const PropertyBindings& scene) {
  pass_ = std::move(pass);
  constants_.assign(static_cast<size_t>(pass_->shader->numRegisters()) * 4, 0);
  textures_.assign(pass_->textures.size(), {});
  // The old constant buffer was sized for the old program. Forgetting the seen geometry and
  // version makes update check the streams against the new inputs and fill the zeroed constants.
  buffer_ = nullptr;
  seenGeometry_ = nullptr;
  seenProperties_ = 0;
  update(scene);
}

void DrawCall::update(const PropertyBindings& scene) {
  if (auto* geometry = mesh_.geometry().get();
      geometry != seenGeometry_ || (geometry && geometry->version() != seenStreams_)) {
    takeGeometry();
    // Read after takeGeometry, because normals or tangents computed there can add a stream and
    // raise the version; an earlier reading would take the same geometry again on the next call.
    seenStreams_ = geometry ? geometry->version() : 0;
  }
  if (auto version = mesh_.bindings().version(); version != seenProperties_) {
    seenProperties_ = version;
    writeProperties(scene);
  }
}

// Completes the geometry for the pass or marks the mesh as not drawable. A failure is logged once
// and tried again only when the pass, the geometry or its version changes.
void DrawCall::takeGeometry() {
  isIncomplete_ = false;
  auto geometry = mesh_.geometry();
  seenGeometry_ = geometry.get();
  if (!geometry || !geometry->format()) return;
  auto reads = [&](const VertexComponent& component) {
    return std::any_of(pass_->inputs.begin(), pass_->inputs.end(),
                       [&](auto* input) { return input->component == component; });
  };
  try {
    if (reads(VertexComponent::TANGENT) && !geometry->format()->hasComponent(VertexComponent::TANGENT)) {
      geometry->computeTangentSpace();
    } else if (reads(VertexComponent::NORMAL) && !geometry->format()->hasComponent(VertexComponent::NORMAL)) {
      geometry->computeNormals();
    }
    for (auto* input : pass_->inputs) {
      if (!geometry->format()->hasComponent(input->component)) {
        throw std::runtime_error("Missing vertex component: '" + input->component.toString() + "'.");
      }
    }
  } catch (const std::exception& error) {
    logError("The mesh '{}' is not drawn. {}", mesh_.name(), error.what());
    isIncomplete_ = true;
  }
}

// Constants come from the mesh's bindings alone, while textures fall back to the scene's. Where
// nothing is bound, what was taken over earlier stays.
void DrawCall::writeProperties(const PropertyBindings& scene) {
  const auto& bindings = mesh_.bindings();
  for (auto& property : pass_->shader->text().properties) {
    if (property.kind == ShaderProperty::Texture) continue;
    if (auto* value = bindings.getProperty(property.name)) setParameter(property.name, *value);
  }
  for (size_t i = 0; i < textures_.size(); ++i) {
    auto& wanted = *pass_->textures[i];
    auto* value = bindings.getProperty(wanted.name);
    if (!value) value = scene.getProperty(wanted.name);
    if (value && value->texture()) textures_[i].texture = value->texture();
    textures_[i].sampling = wanted.sampling ? *wanted.sampling : samplingOf(bindings);
  }
}

void DrawCall::setParameter(std::string_view name, const PropertyValue& value, int offset) {
  if (auto known = findProperty(name)) setParameter(*known, value, offset);
}

// A constant written here lasts until configure zeroes the store or writeProperties finds the same
// name bound to the mesh.
void DrawCall::setParameter(Property name, const PropertyValue& value, int offset) {
  if (!pass_) return;
  const auto& properties = pass_->shader->text().properties;
  auto found = std::find_if(properties.begin(), properties.end(), [&](auto& one) { return one.name == name; });
  if (found == properties.end()) return;
  if (found->kind == ShaderProperty::Texture) {
    for (size_t i = 0; i < textures_.size(); ++i) {
      if (pass_->textures[i] == &*found) textures_[i].texture = value.texture();
    }
    return;
  }
  float numbers[16] = {};
  size_t count = 4;
  if (found->kind == ShaderProperty::Matrix) {
    if (auto* matrix = value.matrix()) std::memcpy(numbers, glm::value_ptr(*matrix), 64);
    count = 16;
  } else {
    std::memcpy(numbers, glm::value_ptr(value.vector(found->kind)), 16);
  }
  // A register holds four floats: register 3 with offset 2 gives place 14, and a vector then fills
  // floats 14 to 17. A value that would run past the end is dropped whole.
  auto place =
      static_cast<size_t>(pass_->shader->offsets()[static_cast<size_t>(found - properties.begin())] * 4 + offset);
  if (place + count > constants_.size()) return;
  // Equal numbers leave constantsChanged_ alone, which saves prepare an upload.
  if (std::memcmp(&constants_[place], numbers, count * 4) == 0) return;
  std::memcpy(&constants_[place], numbers, count * 4);
  constantsChanged_ = true;
}

// Without a camera matrix or a geometry the depth is 0. Otherwise the middle goes from the mesh's
// space to the world, then to the screen, and is divided by w.
double DrawCall::depth(const PropertyBindings& scene) const {
  auto* value = scene.getProperty(Property::worldToScreen);
  auto* worldToScreen = value ? value->matrix() : nullptr;
  if (!worldToScreen || !mesh_.geometry()) return 0;
  glm::vec4 middle(glm::vec3(mesh_.geometry()->boundingSphere().center), 1);
  auto screen = *worldToScreen * (mesh_.getLocalToWorldTransform() * middle);
  return screen.z / screen.w;
}

bool DrawCall::prepare(Context3DResource& context) {
  // A lost buffer is made anew and filled at once, even if the mesh did not move.
  if (!place_ || place_->isLost() || seenTransform_ != mesh_.localToWorldVersion()) {
    if (!place_ || place_->isLost()) place_ = context.createVertexBuffer(1, 16, GpuUsage::Dynamic);
    seenTransform_ = mesh_.localToWorldVersion();
    place_->upload(std::span(glm::value_ptr(mesh_.getLocalToWorldTransform()), 16));
  }
  if (pass_->hasValues && (constantsChanged_ || !buffer_ || buffer_->isLost())) {
    if (!buffer_ || buffer_->isLost()) {
      buffer_ = context.createConstantBuffer(static_cast<int>(constants_.size() / 4));
    }
    buffer_->upload(constants_);
    constantsChanged_ = false;
  }

  auto geometry = mesh_.geometry();
  if (isIncomplete_ || !geometry || !geometry->indexStream() || geometry->numVertexStreams() == 0) return false;
  auto& indices = *geometry->indexStream();
  if (indices.isDisposed()) return false;
  indices_ = indices.resource().getIndexBuffer3D(context);
  if (!indices_) return false;
  // A frame past the end shows the last stream: frame 7 of 3 streams takes number 2.
  auto stream = geometry->getVertexStream(std::min<size_t>(mesh_.frame(), geometry->numVertexStreams() - 1));
  // Rebuilt in the order of the pass's inputs, because apply uses the position in this list as the
  // slot.
  vertices_.clear();
  for (auto* input : pass_->inputs) {
    auto* source = stream->getStreamByComponent(input->component);
    if (!source || source->isDisposed()) return false;
    auto* buffer = source->resource().getVertexBuffer3D(context);
    if (!buffer) return false;
    vertices_.push_back({buffer, source->format().getOffset(input->component), input->component.attributeFormat()});
  }
  for (auto& texture : textures_) texture.onGpu = texture.texture ? texture.texture->getTexture(context) : nullptr;
  return true;
}

uint32_t DrawCall::apply(Context3DResource& context) const {
  context.setColorMask(colorMask & RED, colorMask & GREEN, colorMask & BLUE, colorMask & ALPHA);
  // The matrix buffer holds a single vertex of 16 floats, and each column is bound as an attribute
  // of its own behind the ordinary slots. Column 2 starts at float 8.
  for (int column = 0; column < 4; ++column) {
    context.setVertexBufferAt(Context3DResource::kSlots + column, place_.get(), column * 4);
  }
  if (pass_->hasValues) context.setConstantBufferAt(1, buffer_.get());
  for (size_t i = 0; i < textures_.size(); ++i) {
    context.setTextureAt(static_cast<int>(i), textures_[i].onGpu, textures_[i].sampling);
  }
  // Slots that this pass does not use are cleared, or a buffer bound by the previous draw call
  // would remain there.
  int slot = 0;
  for (auto& vertices : vertices_) context.setVertexBufferAt(slot++, vertices.buffer, vertices.offset, vertices.format);
  while (slot < Context3DResource::kSlots) context.setVertexBufferAt(slot++, nullptr);

  const auto& geometry = *mesh_.geometry();
  // A negative count stands for the whole index stream: 36 indices make 12 triangles.
  int count = geometry.numTriangles() < 0 ? static_cast<int>(geometry.indexStream()->resource().numIndices() / 3)
                                          : geometry.numTriangles();
  context.drawTriangles(*indices_, static_cast<int>(geometry.firstIndex()), count);
  return static_cast<uint32_t>(count);
}

}  // namespace karvo
