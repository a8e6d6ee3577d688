#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/particles/EffectFile.h"
#include "engine/scene/Group.h"

namespace karvo {

class AtlasTextureResource;
class Effect;
class Geometry;
class Mesh;
class ParserOptions;

// What all effects of one particle system share.
struct ParticleSettings {
  // Shaders multiply colours by their alpha, and emitters blend accordingly. Set before a file is read.
  bool premultipliedAlpha = false;
  // Where emitters find their textures, in this order. While there is none, each texture is a file.
  std::vector<std::shared_ptr<AtlasTextureResource>> atlasTextureResourceVector;
};

// Gives every emitter its texture. One that no atlas holds is named in the log, and its emitter never shows.
void bindTextures(EffectFile& file, const ParticleSettings& settings, const std::string& basePath,
                  const std::shared_ptr<ParserOptions>& options);

// An effect of either particle system: a group with one mesh for each emitter. Times are seconds since the
// effect began.
class ParticleEffect : public Group {
 public:
  // Not over yet.
  bool isValid(double time) const { return loop_ || time < duration_; }
  // Shows the effect at that time.
  virtual void seek(double time) = 0;
  // Back to the beginning, for another use.
  virtual void reset() = 0;
  // Places all its emitters, those too that are to appear later.
  void setLocalToWorld(const glm::mat4& matrix);

  bool loop() const { return loop_; }
  double duration() const { return duration_; }

 protected:
  ParticleEffect(const char* className, double delayTimeMin, double delayTimeMax);

  double delayTime() const { return delayTime_; }
  struct Place {
    glm::vec3 translation, rotation;
  };
  // The mesh of the next emitter, whose last particle dies after `duration` seconds unless it loops.
  std::shared_ptr<Mesh> addEmitter(const EmitterRecord& emitter, std::shared_ptr<Geometry> geometry,
                                   std::shared_ptr<Effect> effect, const Place& place, double duration);

 private:
  double delayTime_;
  double duration_;
  bool loop_ = false;
};

}  // namespace karvo
