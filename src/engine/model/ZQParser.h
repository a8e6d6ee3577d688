#pragma once

#include "engine/resource/ParserOptions.h"

namespace karvo {

// Reads the model files (see ZQFormat.h). The model comes flat: all its meshes and groups stand side by
// side, each with its own transform; a single one comes alone.
class ZQParser : public IParser {
 public:
  explicit ZQParser(std::shared_ptr<ParserOptions> options) : options_(std::move(options)) {}

  bool isParsable(std::span<const uint8_t> bytes) override;
  // Asks for the textures and external meshes that the model names; they fill in later.
  NodePtr parse(std::span<const uint8_t> bytes) override;

 private:
  std::shared_ptr<ParserOptions> options_;
};

}  // namespace karvo
