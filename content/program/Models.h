#pragma once

#include <filesystem>

#include "content/program/Output.h"

namespace karvo {

// Turns the models and textures of `models/` and `maps/` into the game's own formats, and copies `sounds/`
// and `files/`.
void addModels(const std::filesystem::path& content, Output& output);

}  // namespace karvo
