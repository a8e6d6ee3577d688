#pragma once

#include <optional>
#include <string>

namespace karvo {

// A salted, slow hash, which tells its own method and salt. "" of an empty password; nothing of one that is too long.
std::optional<std::string> hashPassword(const std::string& password);
bool isPassword(const std::string& password, const std::string& hash);

}  // namespace karvo
