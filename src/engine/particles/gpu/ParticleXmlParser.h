#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/resource/ParserOptions.h"

namespace karvo::particle {

// Reads effect files for the system that bakes all particles and leaves the rest to the GPU.
class ParticleXmlParser : public IParser {
 public:
  static ParticleSettings& settings();

  explicit ParticleXmlParser(std::shared_ptr<ParserOptions> options) : options_(std::move(options)) {}
  bool isParsable(std::span<const uint8_t>) override { return true; }
  NodePtr parse(std::span<const uint8_t> bytes) override;

 private:
  std::shared_ptr<ParserOptions> options_;
};

}  // namespace karvo::particle
