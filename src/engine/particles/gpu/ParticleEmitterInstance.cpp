/*
 * Builds a scene node from an effect file and bakes its particles in the constructor, one mesh for
 * each emitter. From then on seek only sets the emitter's time, and the shader finds the quads'
 * places from it. Emitters, children and durationList_ share one index, so their order must agree.
 * timeOf repeats the shader's clock for a single quad.
 */
#include "engine/particles/gpu/ParticleEmitterInstance.h"

#include "base/Application.h"
#include "engine/graphics/Material.h"
#include "engine/particles/gpu/ParticleEmitter.h"
#include "engine/particles/gpu/ParticleShader.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/scene/DrawCall.h"
#include "engine/scene/Mesh.h"

namespace karvo::particle {

namespace {
struct SharedEffect {
  std::shared_ptr<Effect> effect = std::make_shared<Effect>(std::make_shared<ParticleShader>());
};
constexpr size_t kMostQuads = 2 * MAX_PARTICLES;  // of all emitters together
}  // namespace

ParticleSettings& ParticleXmlParser::settings() {
  // A type of its own keeps these settings apart from those of other types in the Application.
  struct Settings : ParticleSettings {};
  return Application::current()->ensure<Settings>();
}

NodePtr ParticleXmlParser::parse(std::span<const uint8_t> bytes) {
  auto file = readEffectFile(bytes, ParticleSystem::Gpu, settings().premultipliedAlpha);
  bindTextures(file, settings(), basePath, options_);
  return std::make_shared<ParticleEmitterInstance>(std::make_shared<EffectFile>(std::move(file)));
}

ParticleEmitterInstance::ParticleEmitterInstance(std::shared_ptr<const EffectFile> file)
    : ParticleEffect("ParticleEmitterInstance", file->delayTimeMin, file->delayTimeMax), file_(std::move(file)) {
  const auto& effect = Application::current()->ensure<SharedEffect>().effect;
  size_t left = kMostQuads;
  for (const auto& emitter : file_->emitters) {
    const auto baked = bakeEmitter(*emitter, left);
    // bakeEmitter must stay within the limit it is given, or this count would wrap around. After
    // 10000 quads, 22766 are left for the next emitter.
    left -= baked.quads.size();
    durationList_.push_back(baked.duration);
    // The place is read once, where the curves stopped, as seek does not move the meshes.
    const int frame = baked.lastBurst;
    const Place place{
        {emitter->translationX.at(frame), emitter->translationY.at(frame), emitter->translationZ.at(frame)},
        {emitter->rotationX.at(frame), emitter->rotationY.at(frame), emitter->rotationZ.at(frame)}};
    const auto mesh = addEmitter(*emitter, generateGeometry(baked.quads), effect, place, baked.duration);
    auto& material = *mesh->material();
    material.setProperty(Property::emitterTime, 0);
    material.setProperty(Property::globalScale, emitter->globalScale);
    material.setProperty(Property::tcUMultiplier, emitter->particles.uMultiplyer);
    material.setProperty(Property::tcVMultiplier, emitter->particles.vMultiplyer);
  }
}

// The copy shares the file but bakes anew, and its time starts at 0 again.
NodePtr ParticleEmitterInstance::cloneNode() const { return std::make_shared<ParticleEmitterInstance>(file_); }

void ParticleEmitterInstance::seek(double time) {
  setVisible(isValid(time));
  // Out of its time the node is hidden and emitterTime_ keeps its last value.
  if (!isValid(time)) return;
  // At the very moment between two of its spans a particle has no size. Whole frames would meet it often.
  constexpr double kAside = 1e-4;
  emitterTime_ = time - delayTime() + kAside;
  for (size_t i = 0; i < durationList_.size(); ++i) {
    auto& mesh = static_cast<Mesh&>(*children()[i]);
    const bool isShown = file_->emitters[i]->loop || emitterTime_ < durationList_[i];
    mesh.setVisible(isShown);
    if (!isShown) continue;
    if (auto* drawCall = mesh.drawCall()) {
      drawCall->setParameter(Property::emitterTime, emitterTime_);
    } else {
      mesh.material()->setProperty(Property::emitterTime, emitterTime_);
    }
  }
}

std::optional<float> ParticleEmitterInstance::timeOf(const ParticleVertex& quad) const {
  double time = emitterTime_ - quad.startTime;
  // With a start at 1 and a spawnTime of 2, a loop at 5.2 has run for 4.2 and so stands at 0.2.
  // Before its start the time stays negative through fmod and gives none.
  if (static_cast<uint32_t>(quad.properties) & ParticleProperties::LOOP) time = std::fmod(time, quad.spawnTime);
  if (time <= 0 || time >= quad.lifeTime) return std::nullopt;
  return static_cast<float>(time);
}

}  // namespace karvo::particle
