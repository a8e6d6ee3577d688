#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>
#include <memory>
#include <optional>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

namespace karvo {

class TextureResource;

// Every property that shaders and render settings read.
enum class Property : uint8_t {
#define PROPERTY(name) name,
#include "engine/graphics/Properties.def"
#undef PROPERTY
};

std::string_view propertyName(Property property);
std::optional<Property> findProperty(std::string_view name);

// A number (also a flag, a code or a colour 0xRRGGBBAA), a vector, a matrix, a texture, or none.
class PropertyValue {
 public:
  PropertyValue() = default;
  template <class Number, std::enable_if_t<std::is_arithmetic_v<Number>, int> = 0>
  PropertyValue(Number value) : data_(static_cast<double>(value)) {}
  PropertyValue(const glm::vec4& value) : data_(value) {}
  PropertyValue(const glm::mat4& value) : data_(value) {}
  PropertyValue(std::shared_ptr<TextureResource> value);

  bool isNone() const { return std::holds_alternative<std::monostate>(data_); }
  double number(double otherwise = 0) const;  // of a vector, its first component
  uint32_t code(uint32_t otherwise = 0) const;
  bool flag(bool otherwise = false) const { return number(otherwise) != 0; }
  // As shaders read it: a number read as 3 or 4 components is a colour 0xRRGGBB or 0xRRGGBBAA.
  glm::vec4 vector(int components = 4) const;
  const glm::mat4* matrix() const { return std::get_if<glm::mat4>(&data_); }
  const std::shared_ptr<TextureResource>& texture() const;  // null where the value is none
  bool operator==(const PropertyValue& other) const { return data_ == other.data_; }

 private:
  std::variant<std::monostate, double, glm::vec4, glm::mat4, std::shared_ptr<TextureResource>> data_;
};

// A set of named values. Whoever depends on it compares its version.
class Properties {
 public:
  Properties() = default;
  Properties(std::initializer_list<std::pair<Property, PropertyValue>> values) : values_(values) {}
  virtual ~Properties() = default;

  void setProperty(Property name, PropertyValue value);
  // Throws std::invalid_argument for a name that nothing reads.
  void setProperty(std::string_view name, PropertyValue value);
  void removeProperty(Property name);
  bool propertyExists(Property name) const { return getProperty(name) != nullptr; }
  const PropertyValue* getProperty(Property name) const;  // null when it is not set
  const std::vector<std::pair<Property, PropertyValue>>& all() const { return values_; }
  // All of the other set's values, over those with equal names.
  void add(const Properties& other);

  uint64_t version() const { return version_; }

 protected:
  Properties(const Properties& other) : values_(other.values_) {}
  void touch() { ++version_; }

 private:
  std::vector<std::pair<Property, PropertyValue>> values_;
  uint64_t version_ = 1;
};

std::shared_ptr<Properties> cloneProperties(const Properties& properties);

// The union of several sets, as the shaders of a mesh or of a scene see it. Earlier sets win.
class PropertyBindings {
 public:
  void addProvider(std::shared_ptr<Properties> provider);
  void removeProvider(const Properties* provider);
  const PropertyValue* getProperty(Property name) const;
  bool propertyExists(Property name) const { return getProperty(name) != nullptr; }
  double number(Property name, double otherwise) const;
  const std::vector<std::shared_ptr<Properties>>& providers() const { return providers_; }
  uint64_t version() const;

 private:
  std::vector<std::shared_ptr<Properties>> providers_;
  uint64_t removed_ = 0;
};

// The names under which the game's code knows them.
namespace BasicProperties {
inline constexpr Property DIFFUSE_COLOR = Property::diffuseColor;
inline constexpr Property DIFFUSE_MAP = Property::diffuseMap;
inline constexpr Property DIFFUSE_TRANSFORM = Property::diffuseTransform;
inline constexpr Property DIFFUSE_FILTERING = Property::diffuseFiltering;
inline constexpr Property DIFFUSE_MIPMAPPING = Property::diffuseMipMapping;
inline constexpr Property DIFFUSE_WRAPPING = Property::diffuseWrapping;
inline constexpr Property DIFFUSE_FORMAT = Property::diffuseFormat;
inline constexpr Property DIFFUSE_PREMULTIPLY_ALPHA = Property::premultiplyAlpha;
inline constexpr Property ALPHA_THRESHOLD = Property::alphaThreshold;
inline constexpr Property ALPHA_MAP = Property::alphaMap;
inline constexpr Property UV_SCALE = Property::uvScale;
inline constexpr Property UV_OFFSET = Property::uvOffset;
inline constexpr Property BLENDING = Property::blending;
inline constexpr Property DEPTH_TEST = Property::depthTest;
inline constexpr Property TRIANGLE_CULLING = Property::triangleCulling;
inline constexpr Property DEPTH_WRITE_ENABLED = Property::depthWriteEnabled;
inline constexpr Property STENCIL_TRIANGLE_FACE = Property::stencilTriangleFace;
inline constexpr Property STENCIL_COMPARE_MODE = Property::stencilCompareMode;
inline constexpr Property STENCIL_ACTION_BOTH_PASS = Property::stencilActionOnBothPass;
inline constexpr Property STENCIL_ACTION_DEPTH_FAIL = Property::stencilActionOnDepthFail;
inline constexpr Property STENCIL_ACTION_DEPTH_PASS_STENCIL_FAIL = Property::stencilActionOnDepthPassStencilFail;
inline constexpr Property STENCIL_REFERENCE_VALUE = Property::stencilReferenceValue;
inline constexpr Property STENCIL_READ_MASK = Property::stencilReadMask;
inline constexpr Property STENCIL_WRITE_MASK = Property::stencilWriteMask;
inline constexpr Property LAYER = Property::layer;
inline constexpr Property TC_U_MULTIPLIER = Property::tcUMultiplier;
inline constexpr Property TC_V_MULTIPLIER = Property::tcVMultiplier;
}  // namespace BasicProperties

namespace BasicMapProperties {
inline constexpr Property DECAL_MAP = Property::decalMap;
inline constexpr Property SHADOW_MAP = Property::shadowmap;
inline constexpr Property PATTERN_MAP = Property::patternMap;
inline constexpr Property EMISSIVE_MAP = Property::emissiveMap;
inline constexpr Property AMBIENT_MAP = Property::ambientMap;
inline constexpr Property DIFFUSE_MAP = Property::diffuseMap;
inline constexpr Property SPECULAR_MAP = Property::specularMap;
inline constexpr Property SPECULAR_FACTOR_MAP = Property::specularFactorMap;
inline constexpr Property SHININESS_MAP = Property::shininessMap;
inline constexpr Property BUMP_MAP = Property::lightHeightMap;
inline constexpr Property NORMAL_MAP = Property::lightNormalMap;
inline constexpr Property TRANSPARENT_COLOR_MAP = Property::transparentColorMap;
inline constexpr Property REFLECTION_MAP = Property::reflectionMap;
inline constexpr Property DISPLACEMENT_COLOR_MAP = Property::displacementColorMap;
inline constexpr Property VECTOR_DISPLACEMENT_COLOR_MAP = Property::vectorDisplacementColorMap;
}  // namespace BasicMapProperties

namespace SceneProperties {
inline constexpr Property VIEWPORT_WIDTH = Property::viewportWidth;
inline constexpr Property VIEWPORT_HEIGHT = Property::viewportHeight;
inline constexpr Property VIEWPORT2D_MATRIX = Property::viewport2DMatrix;
}  // namespace SceneProperties

// Values of "blending": the source factor, and 65536 times the destination factor (see BlendFactor).
namespace Blending {
inline constexpr uint32_t NORMAL = 0x90002;         // opaque
inline constexpr uint32_t ALPHA = 0x50007;          // straight alpha
inline constexpr uint32_t PREMULTIPLIED = 0x50002;  // premultiplied alpha
inline constexpr uint32_t MULTIPLY = 0x50001;       // shadows
inline constexpr uint32_t SCREEN = 0x60002;         // sparks
}  // namespace Blending

}  // namespace karvo
