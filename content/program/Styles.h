#pragma once

#include <filesystem>

#include "content/program/Output.h"

namespace karvo {

// Makes the style sheets of `style/`: `base.json` holds fonts, colours and the like, `sizes.txt` the size
// of each text style in each group of scripts, `fonts.txt` the font that a group writes in.
void addStyles(const std::filesystem::path& folder, Output& output);

}  // namespace karvo
