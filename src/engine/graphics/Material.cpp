/*
 * Links materials to the effect that draws them, raising a material's version when its effect is
 * replaced by a different one.
 */
#include "engine/graphics/Material.h"

#include "engine/graphics/Shader.h"

namespace karvo {

Effect::Effect(std::shared_ptr<Shader> pass) { passes_.push_back(std::move(pass)); }

void Material::setEffect(std::shared_ptr<Effect> effect) {
  if (effect_ == effect) return;
  effect_ = std::move(effect);
  touch();
}

std::shared_ptr<Material> Material::clone() const {
  auto copy = std::make_shared<Material>(effect_, name_);
  copy->add(*this);
  return copy;
}

}  // namespace karvo
