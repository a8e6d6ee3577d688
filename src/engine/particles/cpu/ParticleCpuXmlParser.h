#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/resource/ParserOptions.h"

namespace karvo::cpuparticle {

// Reads effect files for the system that moves particles on the processor.
class ParticleCpuXmlParser : public IParser {
 public:
  static ParticleSettings& settings();

  explicit ParticleCpuXmlParser(std::shared_ptr<ParserOptions> options) : options_(std::move(options)) {}
  bool isParsable(std::span<const uint8_t>) override { return true; }
  NodePtr parse(std::span<const uint8_t> bytes) override;

 private:
  std::shared_ptr<ParserOptions> options_;
};

}  // namespace karvo::cpuparticle
