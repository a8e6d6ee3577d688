#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "system/ByteArray.h"

namespace karvo {

struct Product {
  std::string md5;
  size_t size = 0;
};

// Everything below assets/. A file is made again only when its recipe has changed or it is gone; what
// no recipe names any more is removed.
class Output {
 public:
  // The salt changes whenever the program would make something else of the same recipe.
  Output(std::filesystem::path root, std::string salt);

  // Files made together from one recipe; `make` runs on any thread and returns one content a name.
  void add(std::vector<std::string> names, const std::string& recipe, std::function<std::vector<Bytes>()> make);
  void add(const std::string& name, Bytes content);

  // Makes what is due, on all cores. Throws the first error, after the others have ended.
  void run();

  const std::map<std::string, Product>& products() const { return products_; }
  size_t made() const { return made_; }

 private:
  struct Job {
    std::vector<std::string> names;
    std::string recipe;
    std::function<std::vector<Bytes>()> make;
  };
  void remember() const;

  std::filesystem::path root_;
  std::string salt_;
  std::vector<Job> jobs_;
  std::map<std::string, std::string> recipes_;
  std::map<std::string, Product> products_;
  size_t made_ = 0;
};

}  // namespace karvo
