/*
 * Stores shader properties as small lists of name and value, and layers several such lists into
 * one view. Setting or removing a value raises the version of its set only if something really
 * changed. PropertyBindings searches its sets in order and adds up their versions, so a dependent
 * needs to compare just one number.
 */
#include "engine/graphics/Properties.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <stdexcept>

namespace karvo {

namespace {
// Generated from the same list as the enum, so a Property's number is also its index here.
constexpr std::array kNames = {
#define PROPERTY(name) std::string_view(#name),
#include "engine/graphics/Properties.def"
#undef PROPERTY
};

// Negative, too large and NaN values become 0, since converting them to uint32_t would be
// undefined.
uint32_t word(double value) { return value >= 0 && value <= 4294967295.0 ? static_cast<uint32_t>(value) : 0; }
}  // namespace

std::string_view propertyName(Property property) { return kNames.at(static_cast<size_t>(property)); }

std::optional<Property> findProperty(std::string_view name) {
  auto found = std::find(kNames.begin(), kNames.end(), name);
  if (found == kNames.end()) return std::nullopt;
  return static_cast<Property>(found - kNames.begin());
}

PropertyValue::PropertyValue(std::shared_ptr<TextureResource> value) {
  // A null texture stays none, so setting it removes the property.
  if (value) data_ = std::move(value);
}

double PropertyValue::number(double otherwise) const {
  if (auto* value = std::get_if<double>(&data_)) return *value;
  if (auto* value = std::get_if<glm::vec4>(&data_)) return value->x;
  return otherwise;
}

// Only a plain number has a code; a vector gives the fallback, unlike in number().
uint32_t PropertyValue::code(uint32_t otherwise) const {
  auto* value = std::get_if<double>(&data_);
  return value ? word(*value) : otherwise;
}

glm::vec4 PropertyValue::vector(int components) const {
  if (auto* value = std::get_if<glm::vec4>(&data_)) return *value;
  auto* value = std::get_if<double>(&data_);
  if (!value) return glm::vec4(0);
  uint32_t bits = word(*value);
  auto byte = [&](int shift) { return static_cast<float>((bits >> shift) & 0xFF) / 255.0f; };
  switch (components) {
    case 1:
      // The number itself, not its bits, so fractions and negative values survive.
      return {static_cast<float>(*value), 0, 0, 0};
    case 2:
      // Two 16-bit halves, each scaled to 0 to 1: 0xFFFF0000 gives (1, 0).
      return {static_cast<float>(bits >> 16) / 65535.0f, static_cast<float>(bits & 0xFFFF) / 65535.0f, 0, 0};
    case 3:
      // 0xFF8000 gives about (1, 0.502, 0).
      return {byte(16), byte(8), byte(0), 0};
    default:
      return {byte(24), byte(16), byte(8), byte(0)};
  }
}

const std::shared_ptr<TextureResource>& PropertyValue::texture() const {
  // Static, so that the returned reference stays valid when there is no texture.
  static const std::shared_ptr<TextureResource> none;
  auto* value = std::get_if<std::shared_ptr<TextureResource>>(&data_);
  return value ? *value : none;
}

void Properties::setProperty(Property name, PropertyValue value) {
  if (value.isNone()) return removeProperty(name);
  for (auto& [known, old] : values_) {
    if (known != name) continue;
    // An equal value leaves the version alone, which spares dependents needless work.
    if (old == value) return;
    old = std::move(value);
    return touch();
  }
  values_.emplace_back(name, std::move(value));
  touch();
}

void Properties::setProperty(std::string_view name, PropertyValue value) {
  auto found = findProperty(name);
  if (!found) throw std::invalid_argument(fmt::format("No shader reads a property '{}'.", name));
  setProperty(*found, std::move(value));
}

void Properties::removeProperty(Property name) {
  if (std::erase_if(values_, [&](auto& one) { return one.first == name; })) touch();
}

const PropertyValue* Properties::getProperty(Property name) const {
  for (auto& [known, value] : values_) {
    if (known == name) return &value;
  }
  return nullptr;
}

// Each value goes through setProperty(), so the version rises once for each one that is new or
// different.
void Properties::add(const Properties& other) {
  for (auto& [name, value] : other.values_) setProperty(name, value);
}

std::shared_ptr<Properties> cloneProperties(const Properties& properties) {
  auto copy = std::make_shared<Properties>();
  copy->add(properties);
  return copy;
}

void PropertyBindings::addProvider(std::shared_ptr<Properties> provider) {
  if (!provider) return;
  // Makes the sum grow even beyond the provider's own version.
  ++removed_;
  providers_.push_back(std::move(provider));
}

void PropertyBindings::removeProvider(const Properties* provider) {
  auto found = std::find_if(providers_.begin(), providers_.end(), [&](auto& one) { return one.get() == provider; });
  if (found == providers_.end()) return;
  // Makes up for the version that leaves the sum, plus one, so the total never falls back to a
  // number seen before. With providers at 3 and 5 and removed_ at 2 the total is 10; removing the
  // second makes removed_ 8 and the total 11.
  removed_ += (*found)->version() + 1;
  providers_.erase(found);
}

const PropertyValue* PropertyBindings::getProperty(Property name) const {
  for (auto& provider : providers_) {
    if (auto* value = provider->getProperty(name)) return value;
  }
  return nullptr;
}

// The fallback also serves when the property is set but holds a texture or a matrix.
double PropertyBindings::number(Property name, double otherwise) const {
  auto* value = getProperty(name);
  return value ? value->number(otherwise) : otherwise;
}

uint64_t PropertyBindings::version() const {
  uint64_t sum = removed_;
  for (auto& provider : providers_) sum += provider->version();
  return sum;
}

}  // namespace karvo
