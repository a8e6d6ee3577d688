/*
 * Describes how the floats of a vertex are laid out: a component names its fields, and a format
 * lines components up without gaps, so a place is found by adding up the sizes before it.
 */
#include "engine/graphics/VertexFormat.h"

#include <stdexcept>

namespace karvo {

std::string_view VertexComponent::nativeFormatString() const {
  constexpr std::string_view kNames[] = {"float1", "float2", "float3", "float4", "bytes4"};
  return kNames[nativeFormat];
}

std::string_view VertexComponent::getProperty(uint32_t position) const {
  auto rest = fields;
  // Each round cuts one name off the front: position 2 of "x, y, z" drops "x, " and "y, " and
  // returns "z". The separator must be a comma and one space.
  for (;; --position) {
    auto end = rest.find(", ");
    if (position == 0) return rest.substr(0, end);
    if (end == rest.npos) return {};
    rest.remove_prefix(end + 2);
  }
}

int VertexComponent::getPropertyOffset(std::string_view field) const {
  for (uint32_t i = 0; i < numProperties(); ++i) {
    if (getProperty(i) == field) return static_cast<int>(i);
  }
  return -1;
}

VertexFormat::VertexFormat(std::initializer_list<VertexComponent> components) {
  for (auto& component : components) addComponent(component);
}

const VertexFormat& VertexFormat::standard() {
  static const VertexFormat format{VertexComponent::XYZ, VertexComponent::UV};
  return format;
}

void VertexFormat::addComponent(const VertexComponent& component, bool force) {
  if (hasComponent(component)) {
    // numFloats_ must not grow for a component that is left out.
    if (force) return;
    throw std::invalid_argument("Component already present in this vertex format: " + component.toString());
  }
  components_.push_back(component);
  numFloats_ += component.numProperties();
}

void VertexFormat::add(const VertexFormat& other, bool force) {
  for (auto& component : other.components_) addComponent(component, force);
}

// In a format of XYZ, UV the offset of UV is 3, the floats of XYZ before it.
int VertexFormat::getOffset(const VertexComponent& component) const {
  int offset = 0;
  for (auto& known : components_) {
    if (known == component) return offset;
    offset += static_cast<int>(known.numProperties());
  }
  return -1;
}

}  // namespace karvo
