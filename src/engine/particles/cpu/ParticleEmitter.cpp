/*
 * Moves one emitter's particles on the processor and turns them into quads for a mesh. After a
 * reset seek() first replays what was missed, then calls update(), which sets the emitter's clock,
 * lets emit() fill idle slots of the pool, and has simulate() age the living particles, write
 * their corners and apply the affectors. The clock startLeftTime_ and the pool index firstIdle_
 * are shared by these steps. generateGeometry() has to be called before the first update that
 * emits, since simulate() writes through geometry_.
 */
#include "engine/particles/cpu/ParticleEmitter.h"

#include <numbers>

#include "engine/particles/ParticleMath.h"
#include "engine/particles/ParticleRandomGenerater.h"
#include "engine/particles/cpu/ParticleGeometry.h"
#include "engine/scene/Mesh.h"

namespace karvo::cpuparticle {

using namespace ParticleTime;
using ParticleRandomGenerater::uniform;
using ParticleRandomGenerater::unitVector;

namespace {

// At clock 0 the time since kLongAgo is 99999, just what burstInterval() asks for with kNever. So
// an emitter without an interval still gets its first burst, and none for the next 99999 seconds.
constexpr double kLongAgo = -99999, kNever = 99999;
constexpr float kInvisible = 0.0001f;
constexpr float kDegree = std::numbers::pi_v<float> / 180;

// How far the edges of a quad lie from the particle, in half widths and heights.
struct Edges {
  float left = -1, right = 1, top = -1, bottom = 1;

  // The quad stays two halves wide in each case: PIVOT_LEFT makes it reach from -2 to 0, wholly to
  // one side of the particle. If both bits of an axis are set, left wins over right and top over
  // bottom.
  explicit Edges(uint32_t pivot) {
    if (pivot & ParticleProperties::PIVOT_LEFT) {
      left = -2, right = 0;
    } else if (pivot & ParticleProperties::PIVOT_RIGHT) {
      left = 0, right = 2;
    }
    if (pivot & ParticleProperties::PIVOT_TOP) {
      top = 0, bottom = 2;
    } else if (pivot & ParticleProperties::PIVOT_BOTTOM) {
      top = -2, bottom = 0;
    }
  }
};

// Nine floats in the order of PARTICLE_FORMAT(); four corners make the 36 of QUAD_FLOATS. Returns
// where the next corner goes.
float* writeCorner(float* out, const glm::vec3& at, const Particle& particle, float u, float v) {
  for (const float value :
       {at.x, at.y, at.z, particle.color.r, particle.color.g, particle.color.b, particle.alpha, u, v}) {
    *out++ = value;
  }
  return out;
}

}  // namespace

ParticleEmitter::ParticleEmitter(std::shared_ptr<const EmitterRecord> record) : record_(std::move(record)) { reset(); }

// The emitter writes only to the geometry made last, so a second call cuts off the mesh that holds
// the first.
std::shared_ptr<ParticleGeometry> ParticleEmitter::generateGeometry() {
  return geometry_ = std::make_shared<ParticleGeometry>();
}

double ParticleEmitter::duration() const {
  return (record_->emitDelayTime + record_->particles.liftTime + record_->emitLiftTime) * FRAME2SEC;
}

bool ParticleEmitter::isValid(double time) const {
  // The end is exclusive. A loop is valid even during its delay, when update() returns before it
  // touches pool or mesh.
  return record_->loop || (time >= record_->emitDelayTime * FRAME2SEC && time < duration());
}

bool ParticleEmitter::isFinished() const { return startLeftTime_ > record_->emitLiftTime * FRAME2SEC; }

void ParticleEmitter::reset() {
  startLeftTime_ = lastDt_ = 0;
  lastEmitTime_ = kLongAgo;
  particlesID_ = 0;
  // Holds since every slot dies below. The pool keeps its size, so its slots are used again.
  firstIdle_ = 0;
  hasRun_ = false;
  for (auto& particle : particles_) particle.isDead = true;
  kicks_.assign(record_->particles.affectors.size(), {kLongAgo, false});
}

void ParticleEmitter::update(double time, Mesh& mesh) {
  const double seconds = time - lastDt_;
  lastDt_ = time;
  startLeftTime_ = time - record_->emitDelayTime * FRAME2SEC;
  if (startLeftTime_ < 0) return;
  hasRun_ = true;
  if (record_->loop || startLeftTime_ < record_->emitLiftTime * FRAME2SEC) emit();
  simulate(static_cast<float>(seconds), mesh);
}

void ParticleEmitter::seek(double time, Mesh& mesh) {
  const double begin = record_->emitDelayTime * FRAME2SEC, missed = time - begin;
  if (!hasRun_ && missed > 0) {
    // Whoever was born earlier is dead by now. It starts at a burst, so that the others come in time.
    const double life = record_->particles.liftTime * FRAME2SEC, interval = std::max(burstInterval(), FRAME2SEC);
    // In frames: with life 25, interval 10 and 47 missed, ceil(22 / 10) * 10 starts at 30, as the
    // burst at 20 is dead by 47.
    double from = std::max(0.0, std::ceil((missed - life) / interval) * interval);
    // Rounding up can overshoot if the life is shorter than the interval: life 5 in the same
    // example gives 50, so it goes back to the burst at 40.
    if (from > missed) from -= interval;
    constexpr int kMostSteps = 100;
    // At least one frame long, and longer if needed to keep to about a hundred steps. The large
    // time difference of the first step does no harm to newborns, which take a step of zero.
    const double step = std::max(FRAME2SEC, (missed - from) / kMostSteps);
    for (; from < missed; from += step) update(begin + from, mesh);
  }
  update(time, mesh);
}

double ParticleEmitter::burstInterval() const {
  if (record_->emissionInterval >= 0) return record_->emissionInterval * FRAME2SEC;
  return record_->loop ? record_->particles.liftTime * FRAME2SEC : kNever;
}

void ParticleEmitter::emit() {
  // Time counts from the burst that really happened, so a late one delays those after it, and one
  // update gives one burst at most.
  if (startLeftTime_ - lastEmitTime_ < burstInterval() - FRAME_DEVIATION) return;
  lastEmitTime_ = startLeftTime_;
  for (auto left = static_cast<int>(record_->emission.atSeconds(startLeftTime_)); left > 0; --left) {
    // The pool is full, so the rest of this burst is dropped.
    if (!emitByType()) return;
  }
}

bool ParticleEmitter::emitByType() {
  auto* particle = getIdleParticle();
  if (!particle) return false;
  // Has to come before the emit functions, which overwrite or add to what it sets. Ids restart at
  // 0 after a reset, and emitDisc() picks directions by them.
  particle->init(record_->particles, startLeftTime_, particlesID_++);
  switch (record_->emissionType) {
    case ParticleEmitterType::ELLIPSOID:
      emitSphere(*particle);
      break;
    case ParticleEmitterType::DISC:
      emitDisc(*particle);
      break;
    default:
      emitPoint(*particle);
  }
  return true;
}

// Finds the first dead slot or appends one, up to the limit. Appending may move the whole pool, so
// the pointer holds only until the next call.
Particle* ParticleEmitter::getIdleParticle() {
  while (firstIdle_ < particles_.size() && !particles_[firstIdle_].isDead) ++firstIdle_;
  if (firstIdle_ == particles_.size()) {
    if (particles_.size() == MAX_PARTICLES_PER_EMITTER) return nullptr;
    particles_.emplace_back();
  }
  return &particles_[firstIdle_];
}

// Turned away from its direction by the angle, across the other one.
glm::vec3 ParticleEmitter::specifiedSpeed(double variation, const glm::vec3& other, float share) const {
  const int frame = ParticleCurve::frameOf(startLeftTime_);
  const float speed = record_->specifiedVelocity.at(frame);
  if (speed == 0) return glm::vec3(0);
  auto direction = normalized(record_->specifiedDirection(frame));
  const float angle = record_->specifiedAngle.at(frame) * share;
  if (angle != 0) direction = turned(direction, glm::cross(direction, other), angle * kDegree);
  return direction * speed * static_cast<float>(1 + variation * uniform() * record_->specifiedVelocityRandom / 100);
}

void ParticleEmitter::emitPoint(Particle& particle) const {
  const float speed = record_->velocity.atSeconds(startLeftTime_);
  const auto variation = static_cast<float>(1 + uniform() * record_->velocityRandom / 100);
  if (speed != 0) particle.speed = unitVector() * speed * variation;
  particle.speed += specifiedSpeed(1, unitVector());
}

void ParticleEmitter::emitDisc(Particle& particle) const {
  const int frame = ParticleCurve::frameOf(startLeftTime_);
  // For a disc this size is no length but the number of fixed directions; below 2 the direction is
  // random. With 4 of them, id 6 gives index 2 and thus 180 degrees.
  const int directions = static_cast<int>(record_->maxSizeY.at(0));
  auto outwards = unitVector();
  if (directions >= 2) {
    const auto index = static_cast<float>(particle.id % static_cast<uint32_t>(directions));
    const float angle = index * 360 * kDegree / static_cast<float>(directions);
    outwards = {std::cos(angle), 0, std::sin(angle)};
  }
  outwards.y = 0;
  outwards = normalized(outwards);
  // The inner edge as a share of the outer one: minSize 40 gives 0.6, and a draw of 0.5 then lands
  // at 0.8 of the radius.
  const float least = 1 - std::trunc(record_->minSize.at(frame)) / 100;
  const auto radius = [&](const ParticleCurve& outer) {
    return outer.at(frame) * (least + (1 - least) * static_cast<float>(uniform()));
  };
  particle.position = {outwards.x * radius(record_->maxSizeX), 0, outwards.z * radius(record_->maxSizeZ)};
  // Taken from the position, not from outwards, because x and z each draw a radius of their own.
  const auto away = normalized(particle.position);
  const auto variation = static_cast<float>(1 - uniform() * record_->velocityRandom / 100);
  particle.speed = away * record_->velocity.at(frame) * variation + specifiedSpeed(-1, away);
}

void ParticleEmitter::emitSphere(Particle& particle) const {
  const int frame = ParticleCurve::frameOf(startLeftTime_);
  const float inner = std::trunc(record_->minSize.at(frame));
  const auto radius = [&](const ParticleCurve& outer) {
    return outer.at(frame) * (1 - static_cast<float>(uniform()) * inner / 100);
  };
  const glm::vec3 extent{radius(record_->maxSizeX), radius(record_->maxSizeY), radius(record_->maxSizeZ)};
  particle.position = unitVector() * extent;
  const auto away = normalized(particle.position);
  const auto variation = static_cast<float>(1 - uniform() * record_->velocityRandom / 100);
  particle.speed =
      away * record_->velocity.at(frame) * variation + specifiedSpeed(-1, unitVector(), static_cast<float>(uniform()));
  // Added last, so that the speed above points away from the ellipsoid's own centre.
  particle.position +=
      glm::vec3(record_->translationX.at(frame), record_->translationY.at(frame), record_->translationZ.at(frame));
}

void ParticleEmitter::simulate(float seconds, Mesh& mesh) {
  const auto& look = record_->particles;
  for (size_t i = 0; i < kicks_.size(); ++i) {
    auto& kick = kicks_[i];
    // Decided once per update, so that all particles get their random kick in the same one.
    kick.isAffect = startLeftTime_ - kick.lastAffectTime > look.affectors[i].interval * FRAME2SEC;
    if (kick.isAffect) kick.lastAffectTime = startLeftTime_;
  }

  const Edges edges(look.pivot);
  const float left = look.uMultiplyer.z, right = left + look.uMultiplyer.x;
  const float top = look.vMultiplyer.z, bottom = top + look.vMultiplyer.y;
  // Room for the whole pool, though dead and invisible particles leave part of it unwritten.
  float* out = geometry_->lockVertexs(static_cast<uint32_t>(particles_.size()));
  uint32_t count = 0;
  for (size_t i = 0; i < particles_.size(); ++i) {
    auto& particle = particles_[i];
    if (particle.isDead) continue;
    const float step = std::exchange(particle.isFirstRun, false) ? 0 : seconds;
    if (!particle.update(look, step)) {
      // Keeps all slots before firstIdle_ alive: if it is 7 and slot 3 dies, it goes back to 3.
      firstIdle_ = std::min(firstIdle_, i);
      continue;
    }
    if (particle.alpha >= kInvisible) {
      // The emitter itself is the view, so its camera axes must be set before the update.
      const auto [horizon, vertical] = particle.axes(look, *this);
      const auto upper = particle.position + vertical * edges.top, lower = particle.position + vertical * edges.bottom;
      out = writeCorner(out, upper + horizon * edges.left, particle, left, top);
      out = writeCorner(out, upper + horizon * edges.right, particle, right, top);
      out = writeCorner(out, lower + horizon * edges.left, particle, left, bottom);
      out = writeCorner(out, lower + horizon * edges.right, particle, right, bottom);
      ++count;
    }
    // Comes after the corners, so its effect shows in the next update. Invisible particles need it
    // too, as they may appear again.
    affect(particle, step);
  }
  geometry_->uploadVertexs(count);
  mesh.setVisible(count > 0);
}

void ParticleEmitter::affect(Particle& particle, float seconds) const {
  const auto& affectors = record_->particles.affectors;
  // Directions follow the emitter's clock, strengths the age of the particle.
  const int now = ParticleCurve::frameOf(startLeftTime_), age = ParticleCurve::frameOf(particle.liveTime);
  const float frames = seconds * static_cast<float>(SEC2FRAME);
  for (size_t i = 0; i < affectors.size(); ++i) {
    const auto& affector = affectors[i];
    const float strength = affector.strength.at(age);
    switch (affector.type) {
      case ParticleAffectorType::GRAVITY:
        particle.speed += affector.direction(now) * strength * frames;
        break;
      case ParticleAffectorType::ACCELERATOR:
        // Strength 0.9 over two frames gives 1 - 0.1 * 2 = 0.8. A long step could make the factor
        // negative, hence the limit at 0.
        particle.speed *= std::max(0.0f, 1 + (strength - 1) * frames);  // never back
        break;
      case ParticleAffectorType::RANDOM:
        if (kicks_[i].isAffect) {
          particle.speed += unitVector() * glm::vec3(affector.strengthX, affector.strengthY, affector.strengthZ);
        }
        break;
      case ParticleAffectorType::VORTEX:
        if (affector.affectType != 0) {
          particle.speed += normalized(glm::cross(particle.speed, affector.direction(now))) * strength;
        } else {
          // Turns about the emitter's origin by the strength per update, whatever its length. The
          // speed turns along, so that the path bends with the position.
          particle.position = turned(particle.position, affector.direction(now), strength * FILE_RADIAN);
          particle.speed = turned(particle.speed, affector.direction(now), strength * FILE_RADIAN);
        }
        break;
      default:
        break;
    }
  }
}

}  // namespace karvo::cpuparticle
