#pragma once

#include <filesystem>

namespace karvo {

// The nearest folder above the program that holds assets/, or the current one.
std::filesystem::path findApplicationFolder();

}  // namespace karvo
