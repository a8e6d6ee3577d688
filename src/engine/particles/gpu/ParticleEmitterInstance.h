#pragma once

#include <optional>

#include "engine/particles/ParticleEffect.h"

namespace karvo::particle {

struct ParticleVertex;

// One effect whose particles were all made with it. Each copy makes its own.
class ParticleEmitterInstance : public ParticleEffect {
 public:
  explicit ParticleEmitterInstance(std::shared_ptr<const EffectFile> file);

  void seek(double time) override;
  void reset() override { seek(0); }
  // How long a quad shows by now, in seconds; none while it does not.
  std::optional<float> timeOf(const ParticleVertex& quad) const;

 protected:
  NodePtr cloneNode() const override;

 private:
  std::shared_ptr<const EffectFile> file_;
  double emitterTime_ = 0;
  std::vector<double> durationList_;  // of the emitters, in seconds
};

}  // namespace karvo::particle
