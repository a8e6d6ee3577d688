/*
 * Fills the settings of the two effect parsers with their texture atlases and empties them again.
 * The settings are shared by the whole program, so loading replaces whatever atlases were set
 * before.
 */
#include "engine/particles/EffectAtlases.h"

#include "base/EngineSettings.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/resource/ResourceLibrary.h"

namespace karvo {

namespace {

struct Files {
  const char *description, *picture;
};
constexpr Files kGeneral{"assets/eff/effect.json", "assets/image/effect/effect.atf"};
constexpr Files kSkills{"assets/eff/effect_skill.json", "assets/image/effect/effect_skill.atf"};

std::shared_ptr<AtlasTextureResource> load(const Files& files) {
  return std::make_shared<AtlasTextureResource>(files.description, files.picture,
                                                engineSettings().defaultAlphaSamplerFormat, true);
}

}  // namespace

void loadEffectAtlases() {
  auto& baked = particle::ParticleXmlParser::settings();
  auto& moved = cpuparticle::ParticleCpuXmlParser::settings();
  baked.premultipliedAlpha = moved.premultipliedAlpha = true;
  baked.atlasTextureResourceVector = {load(kGeneral)};
  // Both parsers share one object for the general atlas, so its two files are loaded once; only
  // the second parser gets the skill atlas too.
  moved.atlasTextureResourceVector = {baked.atlasTextureResourceVector[0], load(kSkills)};
}

void disposeEffectAtlases() {
  particle::ParticleXmlParser::settings().atlasTextureResourceVector.clear();
  cpuparticle::ParticleCpuXmlParser::settings().atlasTextureResourceVector.clear();
  // The settings let go of the atlases first; then the description and picture of each, four files
  // in all, leave the library.
  for (const auto& files : {kGeneral, kSkills}) {
    for (const char* file : {files.description, files.picture}) ResourceLibrary::instance()->removeItem(file);
  }
}

}  // namespace karvo
