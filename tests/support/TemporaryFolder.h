#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

namespace karvo {

// The path of an empty folder, which goes with its owner.
class TemporaryFolder : public std::filesystem::path {
 public:
  TemporaryFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "karvo-test-XXXXXX").string();
    if (!::mkdtemp(name.data())) throw std::runtime_error("cannot make " + name);
    assign(name);
  }
  ~TemporaryFolder() {
    std::error_code error;
    std::filesystem::remove_all(*this, error);
  }
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;
};

}  // namespace karvo
