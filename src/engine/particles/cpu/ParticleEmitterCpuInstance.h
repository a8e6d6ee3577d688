#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/particles/cpu/ParticleEmitter.h"

namespace karvo::cpuparticle {

// One effect whose particles are moved in every frame. Copies share the file's records, and nothing else.
class ParticleEmitterCpuInstance : public ParticleEffect {
 public:
  explicit ParticleEmitterCpuInstance(std::shared_ptr<const EffectFile> file);

  void seek(double time) override;
  void reset() override;

  const std::vector<ParticleEmitter>& emitters() const { return emitters_; }  // in the order of their meshes

 protected:
  NodePtr cloneNode() const override;

 private:
  std::shared_ptr<const EffectFile> file_;
  std::vector<ParticleEmitter> emitters_;
};

}  // namespace karvo::cpuparticle
