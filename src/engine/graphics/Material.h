#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Properties.h"

namespace karvo {

class Shader;

// The shader passes that draw a mesh. Many meshes share one.
class Effect {
 public:
  explicit Effect(std::shared_ptr<Shader> pass);

  size_t numPasses() const { return passes_.size(); }
  const std::shared_ptr<Shader>& getPass(size_t index = 0) const { return passes_.at(index); }
  // Has every mesh that uses the effect choose its programs again, from its properties of now.
  void changePasses() { ++version_; }
  uint64_t version() const { return version_; }

 private:
  std::vector<std::shared_ptr<Shader>> passes_;
  uint64_t version_ = 1;
};

// The properties of a mesh's surface, and the effect that draws it.
class Material : public Properties {
 public:
  explicit Material(std::shared_ptr<Effect> effect = nullptr, std::string name = {})
      : effect_(std::move(effect)), name_(std::move(name)) {}

  const std::string& name() const { return name_; }
  const std::shared_ptr<Effect>& effect() const { return effect_; }
  void setEffect(std::shared_ptr<Effect> effect);
  // Shares the effect and the textures.
  std::shared_ptr<Material> clone() const;

 private:
  std::shared_ptr<Effect> effect_;
  std::string name_;
};

}  // namespace karvo
