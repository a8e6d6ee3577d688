#pragma once

#include <memory>
#include <vector>

#include "engine/particles/cpu/Particle.h"

namespace karvo {
class Mesh;
}

namespace karvo::cpuparticle {

class ParticleGeometry;

// Plays one emitter of a file: moves its particles in every frame and writes their quads. Times count from the
// begin of the effect, in seconds.
class ParticleEmitter : public ParticleView {
 public:
  static constexpr size_t MAX_PARTICLES_PER_EMITTER = 1000;

  explicit ParticleEmitter(std::shared_ptr<const EmitterRecord> record);

  const EmitterRecord& record() const { return *record_; }
  const std::vector<Particle>& particles() const { return particles_; }  // those too that are dead
  // To be drawn by the mesh that the emitter is updated with.
  std::shared_ptr<ParticleGeometry> generateGeometry();

  double duration() const;  // until its last particle is dead
  bool isValid(double time) const;
  bool isFinished() const;  // it emits no more

  void update(double time, Mesh& mesh);
  // The same, but after a reset it first makes up for what was missed: particles are where they would be.
  void seek(double time, Mesh& mesh);
  // All particles die, and the next update emits at once.
  void reset();

 private:
  double burstInterval() const;  // seconds
  void emit();
  bool emitByType();
  Particle* getIdleParticle();
  void emitPoint(Particle& particle) const;
  void emitDisc(Particle& particle) const;
  void emitSphere(Particle& particle) const;
  glm::vec3 specifiedSpeed(double variation, const glm::vec3& other, float share = 1) const;

  void simulate(float seconds, Mesh& mesh);
  void affect(Particle& particle, float seconds) const;

  std::shared_ptr<const EmitterRecord> record_;
  std::shared_ptr<ParticleGeometry> geometry_;
  std::vector<Particle> particles_;
  size_t firstIdle_ = 0;  // all before it are alive
  uint32_t particlesID_ = 0;
  double startLeftTime_ = 0;  // since it began to emit
  double lastDt_ = 0;
  double lastEmitTime_ = 0;
  bool hasRun_ = false;
  struct Kick {
    double lastAffectTime;
    bool isAffect;
  };
  std::vector<Kick> kicks_;  // of each affector
};

}  // namespace karvo::cpuparticle
