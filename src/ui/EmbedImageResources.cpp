/*
 * Reads embedded PNG files by name, decodes them and keeps the results in a map held by the
 * application, so that each name is looked up on disk once until disposeAllImages() drops the map.
 */
#include "ui/EmbedImageResources.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <string>

#include "base/Application.h"
#include "media/display/Picture.h"
#include "system/Files.h"

namespace karvo {

namespace {

struct Pictures {
  std::map<std::string, PicturePtr, std::less<>> read;
};

}  // namespace

PicturePtr EmbedImageResources::getPicture(std::string_view name) {
  auto& read = Application::current()->ensure<Pictures>().read;
  auto found = read.find(name);
  if (found != read.end()) return found->second;
  // The name becomes part of a path: without dots and slashes it cannot lead out of the folder.
  const bool isName = std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
  });
  PicturePtr picture;
  const auto* files = Files::instance();
  if (files && isName && !name.empty()) {
    if (auto bytes = files->read(Folder::Application, fmt::format("assets/embedded/{}.png", name))) {
      picture = decodePicture(*bytes);
    }
  }
  // Null is kept as well, so a missing file is not tried again.
  read.emplace(name, picture);
  return picture;
}

void EmbedImageResources::disposeAllImages() { Application::current()->drop<Pictures>(); }

}  // namespace karvo
