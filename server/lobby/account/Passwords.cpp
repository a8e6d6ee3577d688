/*
 * Hashes passwords with crypt and checks them by hashing again with the stored hash as the
 * setting.
 */
#include "server/lobby/account/Passwords.h"

#include <crypt.h>

#include <memory>
#include <stdexcept>

namespace karvo {

namespace {

// "" for one that cannot be hashed.
std::string hashWith(const std::string& password, const char* setting) {
  // crypt_r stops at a zero byte, so anything after it would not count.
  if (password.find('\0') != password.npos) return {};
  const auto scratch = std::make_unique<crypt_data>();
  const char* hash = crypt_r(password.c_str(), setting, scratch.get());
  // A leading '*' is how crypt reports failure.
  return hash && *hash != '*' ? hash : std::string();
}

}  // namespace

std::optional<std::string> hashPassword(const std::string& password) {
  if (password.empty()) return "";
  char salt[CRYPT_GENSALT_OUTPUT_SIZE];
  if (!crypt_gensalt_rn("$y$", 1, nullptr, 0, salt, sizeof salt)) throw std::runtime_error("no salt for a password");
  auto hash = hashWith(password, salt);
  return hash.empty() ? std::nullopt : std::optional(std::move(hash));
}

bool isPassword(const std::string& password, const std::string& hash) {
  // An empty hash belongs to an empty password and matches nothing else.
  if (hash.empty() || password.empty()) return hash.empty() && password.empty();
  return hashWith(password, hash.c_str()) == hash;
}

}  // namespace karvo
