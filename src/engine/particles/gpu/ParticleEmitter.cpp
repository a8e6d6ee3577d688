/*
 * Works out all particles of an emitter in advance, so that they need no update later. Baker walks
 * through the bursts, draws each particle's random values once and cuts its life into spans at the
 * key frames of the curves. Every span becomes one ParticleVertex with its start and end values
 * and a constant acceleration and damping, and the particle is then moved on to where the next
 * span starts. generateGeometry() turns these records into quads of four vertices.
 */
#include "engine/particles/gpu/ParticleEmitter.h"

#include <glm/gtc/quaternion.hpp>
#include <numbers>

#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "engine/particles/ParticleMath.h"
#include "engine/particles/ParticleRandomGenerater.h"
#include "engine/scene/Geometry.h"

namespace karvo::particle {

using namespace ParticleRandomGenerater;
using namespace ParticleTime;

namespace {

float factor(float p) { return static_cast<float>(randomPercentLimit(p)); }

void store(float* to, const glm::vec3& from) { std::copy(&from.x, &from.x + 3, to); }
// Written by name, since the order in which glm stores a quaternion depends on its configuration.
void store(float* to, const glm::quat& from) {
  for (const float value : {from.x, from.y, from.z, from.w}) *to++ = value;
}

// One particle's draws, and where it is while its spans are written.
struct Particle {
  float speed, specifiedSpeed;  // what the emitter's are multiplied by
  glm::vec3 direction;
  glm::vec3 baseRotation, rotation;
  glm::vec2 size;

  glm::vec3 position{0}, velocity{0};
};

// Good for one run(), which moves the result out and leaves frame_ advanced. It keeps references,
// so the record must outlive it.
class Baker {
 public:
  Baker(const EmitterRecord& emitter, size_t mostQuads)
      : emitter_(emitter), look_(emitter.particles), most_(std::min(mostQuads, MAX_PARTICLES)) {
    findKeyFrames();
  }

  BakedEmitter run() {
    const int life = look_.liftTime, interval = std::max(0, emitter_.emissionInterval);
    // How long bursts are baked, in frames. A loop takes the life rounded up to whole intervals,
    // so that the repeat keeps their rhythm: life 25 and interval 10 give 30, with bursts at 0, 10
    // and 20. Without an interval one burst is enough.
    const int window = !emitter_.loop  ? emitter_.emitLiftTime
                       : interval == 0 ? std::min(life, 1)
                                       : (life + interval - 1) / interval * interval;
    double end = 0;
    for (uint32_t index = 0; frame_ < window && !isFull(index);) {
      result_.lastBurst = frame_;
      // Truncated, but a burst has at least one particle.
      const int count = std::max(1, static_cast<int>(emitter_.emission.at(frame_)));
      for (int i = 0; i < count && !isFull(index); ++i) {
        const double drawn = std::min<double>(randomPercent(life, look_.liftTimeRandom), MAX_FRAMES);
        // Once alpha stays at zero there is nothing to show, so the age of fading replaces the
        // drawn life.
        const double lifeTime = fadedAt_ >= 0 ? fadedAt_ : drawn;
        end = std::max(end, frame_ + emitter_.emitDelayTime + lifeTime);
        addParticle(index++, static_cast<int>(lifeTime));
      }
      // frame_ would stand still, and the same burst would repeat until the limit.
      if (interval == 0) break;
      frame_ += interval;
    }
    // A loop lasts one period; otherwise the end is the latest death among all particles.
    result_.duration = (emitter_.loop ? (interval == 0 ? life : window) : end) * FRAME2SEC;
    return std::move(result_);
  }

 private:
  // Births count as well, because a particle with a life below one frame adds no quad.
  bool isFull(uint32_t births) const { return result_.quads.size() >= most_ || births >= MAX_PARTICLES; }

  // Where values of a particle may bend, and when it has faded out for good.
  void findKeyFrames() {
    std::vector<const ParticleCurve*> curves = {&look_.red,       &look_.green,     &look_.blue,
                                                &look_.alpha,     &look_.sizeX,     &look_.sizeY,
                                                &look_.rotationX, &look_.rotationY, &look_.rotationZ};
    for (const auto& affector : look_.affectors) {
      curves.insert(curves.end(),
                    {&affector.strength, &affector.directionX, &affector.directionY, &affector.directionZ});
    }
    for (const auto* curve : curves) keys_.insert(keys_.end(), curve->frames().begin(), curve->frames().end());
    std::sort(keys_.begin(), keys_.end());
    keys_.erase(std::unique(keys_.begin(), keys_.end()), keys_.end());
    // Goes back from the last key while alpha is zero and ends at the earliest of that run. With
    // keys 0, 20, 30 and 40 and alpha gone from 20 on, that is 20. If it is zero at every key, the
    // first key is taken.
    for (auto key = keys_.rbegin(); key != keys_.rend() && look_.alpha.at(*key) <= 0; ++key) fadedAt_ = *key;
  }

  void addParticle(uint32_t index, int life) {
    if (life < 1) return;
    Particle particle;
    particle.speed = factor(emitter_.velocityRandom);
    particle.specifiedSpeed = factor(emitter_.specifiedVelocityRandom);
    particle.direction = unitVector();
    particle.baseRotation = look_.baseRotation() * randomPercentVector(look_.baseRotationRandom());
    particle.rotation = randomPercentVector(look_.rotationRandom());
    const float base = factor(look_.baseSizeRandom), size = factor(look_.sizeRandom);
    particle.size = glm::vec2(base * size);
    // Without a fixed ratio the height gets draws of its own; otherwise both sides share one
    // factor.
    if (!look_.keepSizeRatio) particle.size.y = factor(look_.sizeRandom) * factor(look_.baseSizeRandom);
    particle.size *= glm::vec2(look_.baseSizeX.at(frame_), look_.baseSizeY.at(frame_));
    place(particle, index);

    int from = 0;
    for (size_t key = 0; from < life && result_.quads.size() < most_; ++key) {
      // With keys 0, 10 and 30 and a life of 20 the spans are 0 to 10 and 10 to 20: key 0 is
      // skipped as empty, and 30 is cut to the life. After the last key one span covers the rest.
      const int to = key < keys_.size() ? std::min(keys_[key], life) : life;
      if (to <= from) continue;
      addSpan(particle, from, to, life);
      from = to;
      // Tested after the span is stored, whose start was still finite; only those that would
      // follow are dropped.
      if (!std::isfinite(glm::dot(particle.position, particle.velocity))) return;  // gone for good
    }
  }

  // Where a new particle is and how it leaves.
  void place(Particle& particle, uint32_t index) {
    auto& direction = particle.direction;
    const glm::vec3 size{emitter_.maxSizeX.at(frame_), emitter_.maxSizeY.at(frame_), emitter_.maxSizeZ.at(frame_)};
    const float inner = emitter_.minSize.at(frame_);
    // For a disc the y size is the number of directions. It stays out of the position because
    // direction.y is 0 there. With 4 directions, index 6 gives half a turn.
    const int directions = static_cast<int>(size.y);
    if (emitter_.emissionType == ParticleEmitterType::DISC) {
      direction.y = 0;
      if (directions >= 2) {
        const auto turn =
            static_cast<float>(index % static_cast<uint32_t>(directions)) / static_cast<float>(directions);
        const float angle = 2 * std::numbers::pi_v<float> * turn;
        direction = {std::cos(angle), 0, std::sin(angle)};
      }
      direction = normalized(direction);
    }
    if (emitter_.emissionType == ParticleEmitterType::DISC || emitter_.emissionType == ParticleEmitterType::ELLIPSOID) {
      particle.position = direction * size * randomPercentVector(glm::vec3(inner));
    }

    auto specified = emitter_.specifiedDirection(frame_);
    const float angle = emitter_.specifiedAngle.at(frame_);
    if (angle != 0) specified = turned(specified, glm::cross(specified, direction), glm::radians(angle));
    particle.velocity = direction * emitter_.velocity.at(frame_) * particle.speed +
                        specified * emitter_.specifiedVelocity.at(frame_) * particle.specifiedSpeed;
  }

  // Stores the particle as it is at the start of the span, then moves it to the end. The order
  // matters, for the record needs the old position and velocity.
  void addSpan(Particle& particle, int from, int to, int life) {
    const auto seconds = static_cast<float>((to - from) * FRAME2SEC);
    const auto [accelerator, damping] = forces(from);
    ParticleVertex vertex;
    vertex.startTime = static_cast<float>((frame_ + emitter_.emitDelayTime + from) * FRAME2SEC);
    vertex.lifeTime = seconds;
    vertex.spawnTime = static_cast<float>(life * FRAME2SEC);
    vertex.properties = static_cast<float>(emitter_.particleProperties());
    store(vertex.startPosition, particle.position);
    store(vertex.velocity, particle.velocity);
    store(vertex.accelerator, accelerator);
    vertex.damping = damping;
    // The arrays become pointers inside the pairs, so these writes reach the vertex itself.
    for (const auto& [frame, size] : {std::pair(from, vertex.startSize), std::pair(to, vertex.endSize)}) {
      size[0] = particle.size.x * look_.sizeX.at(frame);
      size[1] = particle.size.y * look_.sizeY.at(frame);
    }
    vertex.startColorRGB = colorRGB(from);
    vertex.endColorRGB = colorRGB(to);
    vertex.startColorAlpha = look_.alpha.at(from) / 255;
    vertex.endColorAlpha = look_.alpha.at(to) / 255;
    store(vertex.startRotation, rotation(particle, from));
    store(vertex.endRotation, rotation(particle, to));
    result_.quads.push_back(vertex);

    const auto frames = static_cast<float>(to - from);
    // The speed is multiplied by damping once per frame, so the way is a geometric sum: damping
    // 0.5 over two frames gives (1 - 0.25) / 0.5 = 1.5 frame lengths. Near 1 the divisor vanishes,
    // and the plain time takes its place.
    const float left = std::pow(damping, frames);
    const float way =
        std::abs(1 - damping) < 0.0001f ? seconds : (1 - left) / (1 - damping) * static_cast<float>(FRAME2SEC);
    particle.position += accelerator * (seconds * seconds / 2) + particle.velocity * way;
    particle.velocity = (particle.velocity + accelerator * seconds) * left;
  }

  // What acts on particles of that age: units per second squared, and the share of the speed that a frame leaves.
  std::pair<glm::vec3, float> forces(int frame) const {
    // Read at the start of a span and held until its end. Gravity and accelerators are all that
    // counts here; other types of affector change nothing.
    glm::vec3 accelerator(0);
    float damping = 0.9999999f;
    for (const auto& affector : look_.affectors) {
      const float strength = affector.strength.at(frame);
      if (affector.type == ParticleAffectorType::GRAVITY) {
        // The strength is a gain of speed per frame, hence the factor to get it per second.
        accelerator += affector.direction(frame) * strength * static_cast<float>(SEC2FRAME);
      } else if (affector.type == ParticleAffectorType::ACCELERATOR) {
        damping *= std::max(0.0f, strength);
      }
    }
    return {accelerator, damping};
  }

  glm::quat rotation(const Particle& particle, int frame) const {
    auto angles = particle.baseRotation + look_.rotation(frame) * particle.rotation;
    // Only free quads turn about x and y; those with ORIENTATION_DIRECTION lose z as well and get
    // no rotation at all.
    if (look_.orientation != ParticleProperties::ORIENTATION_FREE) angles.x = angles.y = 0;
    if (look_.orientation == ParticleProperties::ORIENTATION_DIRECTION) angles.z = 0;
    // The rightmost factor acts first: x, then y, then z.
    return glm::angleAxis(-angles.z, glm::vec3(0, 0, 1)) * glm::angleAxis(-angles.y, glm::vec3(0, 1, 0)) *
           glm::angleAxis(-angles.x, glm::vec3(1, 0, 0));
  }

  // Three bytes in one float, which holds whole numbers of 24 bits exactly: 255, 128, 0 becomes
  // 16744448. Values above 255 wrap round, so 256 counts as 0.
  float colorRGB(int frame) const {
    const auto channel = [&](const ParticleCurve& curve) { return static_cast<int>(curve.at(frame)) & 255; };
    return static_cast<float>(channel(look_.red) << 16 | channel(look_.green) << 8 | channel(look_.blue));
  }

  const EmitterRecord& emitter_;
  const ParticleTemplate& look_;
  size_t most_;
  std::vector<int> keys_;
  int fadedAt_ = -1;  // the age; -1 for never
  int frame_ = 0;     // of the emitter's time
  BakedEmitter result_;
};

}  // namespace

BakedEmitter bakeEmitter(const EmitterRecord& emitter, size_t mostQuads) { return Baker(emitter, mostQuads).run(); }

std::shared_ptr<Geometry> generateGeometry(const std::vector<ParticleVertex>& quads) {
  // Requires that the record consists of floats alone, since it is copied as an array of them.
  constexpr size_t kFloats = sizeof(ParticleVertex) / sizeof(float);
  std::vector<float> vertices;
  std::vector<uint16_t> indices;
  vertices.reserve(quads.size() * 4 * kFloats);
  indices.reserve(quads.size() * 6);
  for (auto quad : quads) {
    const auto first = static_cast<uint32_t>(vertices.size() / kFloats);
    // Each corner adds one to properties, so the four copies differ by 0 to 3 there and in nothing
    // else. The loop works on a copy of the record.
    for (int corner = 0; corner < 4; ++corner, ++quad.properties) {
      const auto* values = reinterpret_cast<const float*>(&quad);
      vertices.insert(vertices.end(), values, values + kFloats);
    }
    // Corners run round the quad, and both triangles share 0 and 2. Indices have 16 bits, which is
    // enough for 16384 quads.
    for (const uint32_t corner : {0, 2, 1, 0, 3, 2}) indices.push_back(static_cast<uint16_t>(first + corner));
  }
  const BoundingBox anywhere{glm::dvec3(-1000), glm::dvec3(1000)};
  auto stream = std::make_shared<VertexStream>(StreamUsage::READ, ParticleVertexComponent::PARTICLE_VERTEX_FORMAT(),
                                               std::move(vertices));
  return std::make_shared<Geometry>(
      Geometry::Streams{stream}, std::make_shared<IndexStream>(StreamUsage::READ, std::move(indices)), 0, -1, anywhere);
}

}  // namespace karvo::particle
