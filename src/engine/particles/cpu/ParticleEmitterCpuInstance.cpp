/*
 * Builds an effect node from a file and plays it, with one emitter and one mesh for each record.
 * The parser reads the records, binds their textures and hands them to the instance, whose
 * constructor joins each emitter's geometry to a mesh. From then on seek() drives the emitters,
 * which write into those meshes. Emitter and mesh are matched by index, so the order of the
 * children must not change.
 */
#include "engine/particles/cpu/ParticleEmitterCpuInstance.h"

#include <glm/matrix.hpp>

#include "base/Application.h"
#include "engine/graphics/Material.h"
#include "engine/particles/ParticleMath.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/cpu/ParticleGeometry.h"
#include "engine/particles/cpu/ParticleShader.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"

namespace karvo::cpuparticle {

namespace {
struct SharedEffect {
  std::shared_ptr<Effect> effect = std::make_shared<Effect>(std::make_shared<ParticleShader>());
};
}  // namespace

ParticleSettings& ParticleCpuXmlParser::settings() {
  struct Settings : ParticleSettings {};
  return Application::current()->ensure<Settings>();
}

NodePtr ParticleCpuXmlParser::parse(std::span<const uint8_t> bytes) {
  // The shader asks for the same setting when it draws, so it should not change once files are
  // read.
  auto file = readEffectFile(bytes, ParticleSystem::Cpu, settings().premultipliedAlpha);
  bindTextures(file, settings(), basePath, options_);
  return std::make_shared<ParticleEmitterCpuInstance>(std::make_shared<EffectFile>(std::move(file)));
}

// The base class is initialised before file_, so file is still whole when its delays are read.
ParticleEmitterCpuInstance::ParticleEmitterCpuInstance(std::shared_ptr<const EffectFile> file)
    : ParticleEffect("ParticleEmitterCpuInstance", file->delayTimeMin, file->delayTimeMax), file_(std::move(file)) {
  const auto& effect = Application::current()->ensure<SharedEffect>().effect;
  for (const auto& record : file_->emitters) {
    // The reference lasts only until the next emplace_back(); what the mesh keeps is the shared
    // geometry.
    auto& emitter = emitters_.emplace_back(record);
    const Place place{{record->translationX.initial(), record->translationY.initial(), record->translationZ.initial()},
                      {record->rotationX.initial(), record->rotationY.initial(), record->rotationZ.initial()}};
    addEmitter(*record, emitter.generateGeometry(), effect, place, emitter.duration());
  }
}

NodePtr ParticleEmitterCpuInstance::cloneNode() const { return std::make_shared<ParticleEmitterCpuInstance>(file_); }

void ParticleEmitterCpuInstance::seek(double time) {
  setVisible(isValid(time));
  if (!isValid(time)) return;
  const auto camera = scene() ? scene()->activeCamera() : nullptr;
  for (size_t i = 0; i < emitters_.size(); ++i) {
    auto& emitter = emitters_[i];
    auto& mesh = static_cast<Mesh&>(*children()[i]);
    if (!emitter.isValid(time - delayTime()) || !mesh.material()->effect()) {
      mesh.setVisible(false);
      continue;
    }
    if (camera) {
      // The 3x3 part leaves out the translation, which means nothing to directions. Scale may
      // change their length, hence normalized(). Without a camera the axes of the last call stay.
      const auto toMesh = glm::inverse(glm::mat3(mesh.getLocalToWorldTransform()));
      emitter.CameraUp = normalized(toMesh * camera->up());
      emitter.CameraView = normalized(toMesh * camera->direction());
      emitter.CameraRight = normalized(glm::cross(emitter.CameraView, emitter.CameraUp));
    }
    // Needs the axes from above, as it writes the corners with them.
    emitter.seek(time - delayTime(), mesh);
  }
}

void ParticleEmitterCpuInstance::reset() {
  // Their next seek() makes up for the time missed.
  for (auto& emitter : emitters_) emitter.reset();
  // What they showed last is still there.
  for (const auto& mesh : children()) mesh->setVisible(false);
}

}  // namespace karvo::cpuparticle
