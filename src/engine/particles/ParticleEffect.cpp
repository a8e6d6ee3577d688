/*
 * Holds what effects of both particle systems share: finding textures, and building one mesh for
 * each emitter. bindTextures has to run before addEmitter, which decides by the texture whether a
 * mesh gets an effect to draw with. Each added emitter also extends the duration and may make the
 * whole effect loop, which is what isValid goes by.
 */
#include "engine/particles/ParticleEffect.h"

#include <glm/ext/matrix_transform.hpp>

#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/particles/ParticleRandomGenerater.h"
#include "engine/resource/ParserOptions.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Transform3D.h"

namespace karvo {

void bindTextures(EffectFile& file, const ParticleSettings& settings, const std::string& basePath,
                  const std::shared_ptr<ParserOptions>& options) {
  const auto& atlases = settings.atlasTextureResourceVector;
  for (auto& emitter : file.emitters) {
    auto& particles = emitter->particles;
    const auto holds = [&](auto& atlas) { return atlas->hasFrame(particles.texturePath); };
    // The first atlas that has the frame wins, so the order of the list matters when several hold
    // the same path.
    if (auto atlas = std::find_if(atlases.begin(), atlases.end(), holds); atlas != atlases.end()) {
      particles.textureResource = (*atlas)->textureResource();
      particles.uMultiplyer = (*atlas)->getUMultipy(particles.texturePath);
      particles.vMultiplyer = (*atlas)->getVMultipy(particles.texturePath);
    } else if (atlases.empty() && options && options->dependencyLoaderFunction && !particles.texturePath.empty()) {
      auto folder = basePath;
      // Pictures lie in a parallel folder: "res/effect/fire/" becomes "res/image/effect/fire/". A
      // path without that part stays as it is.
      if (const auto at = folder.find("/effect/"); at != std::string::npos) folder.replace(at, 8, "/image/effect/");
      const auto loader = options->dependencyLoaderFunction(folder + particles.texturePath, true, options);
      if (auto* texture = dynamic_cast<TextureLoader*>(loader.get())) {
        particles.textureResource = texture->textureResource();
      }
    }
    if (!particles.textureResource) {
      logWarning("No atlas holds '{}', the texture of the emitter '{}': it is not shown.", particles.texturePath,
                 emitter->name);
    }
  }
}

ParticleEffect::ParticleEffect(const char* className, double delayTimeMin, double delayTimeMax)
    : Group(className),
      delayTime_(delayTimeMin + ParticleRandomGenerater::uniform() * (delayTimeMax - delayTimeMin)),
      duration_(delayTime_) {}

void ParticleEffect::setLocalToWorld(const glm::mat4& matrix) {
  if (followsParents()) {
    setTransform(matrix);
    return;
  }
  // The meshes get their world matrices directly. Their own transforms are only read, so repeated
  // calls do not add up.
  for (const auto& mesh : children()) mesh->setLocalToWorldMatrix(matrix * mesh->transform());
}

std::shared_ptr<Mesh> ParticleEffect::addEmitter(const EmitterRecord& emitter, std::shared_ptr<Geometry> geometry,
                                                 std::shared_ptr<Effect> effect, const Place& place, double duration) {
  const auto& particles = emitter.particles;
  // A material without an effect is never drawn.
  auto material = std::make_shared<Material>(particles.textureResource ? std::move(effect) : nullptr);
  material->setProperty(Property::orientation, particles.orientation);
  material->setProperty(Property::blending, emitter.blending);
  material->setProperty(Property::diffuseFormat, engineSettings().defaultAlphaSamplerFormat);
  if (particles.textureResource) material->setProperty(Property::diffuseMap, particles.textureResource);

  auto mesh = std::make_shared<Mesh>(std::move(geometry), std::move(material), emitter.name);
  const auto scale = glm::scale(glm::mat4(1), glm::vec3(emitter.globalScale));
  // The scale stands on the left and so stretches the translation too: a scale of 2 puts an
  // emitter moved by 3 at 6.
  mesh->setTransform(emitter.hasTransform() ? scale * composeMatrix(place.translation, place.rotation, glm::vec3(1))
                                            : scale);
  addChild(mesh);
  // One looping emitter is enough to keep the whole effect valid.
  loop_ |= emitter.loop;
  // The longest emitter counts, after the shared delay: a delay of 2 with emitters of 3 and 5
  // seconds gives 7.
  duration_ = std::max(duration_, duration + delayTime_);
  return mesh;
}

}  // namespace karvo
