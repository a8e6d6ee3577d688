#pragma once

#include <filesystem>
#include <memory>

namespace karvo {

class Files;
struct Options;

// Where this run keeps its files. A temporary folder goes with it.
class Folders {
 public:
  explicit Folders(const Options& options);
  ~Folders();
  Folders(const Folders&) = delete;
  Folders& operator=(const Folders&) = delete;

  std::unique_ptr<Files> makeFiles() const;

 private:
  std::filesystem::path application_, cache_, storage_, temporary_;
};

}  // namespace karvo
