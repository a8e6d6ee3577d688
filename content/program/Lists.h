#pragma once

#include <filesystem>

#include "content/program/Output.h"

namespace karvo {

// Writes what the update server hands out about the files: version.inf and list.inf beside assets/, and
// the lists of map and tank-texture packages inside it.
void writeLists(const std::filesystem::path& root, double version, const Output& output);

}  // namespace karvo
