/*
 * Loads embedded PNG pictures by name and caches them in the current Application until all are
 * dropped together.
 */
#include "framework/ui/EmbedImageResources.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <string>

#include "framework/utils/Application.h"
#include "game/resource/AssetFile.h"
#include "runtime/media/display/Picture.h"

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
  // Only ASCII letters, digits and underscores reach the path, so "a/b" or "a.b" yields null. An
  // empty name would pass all_of and is therefore tested separately.
  const bool isName = std::all_of(name.begin(), name.end(), [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
  });
  PicturePtr picture;
  if (isName && !name.empty()) {
    if (auto bytes = AssetFile::syncLoadFileFromAppFolder(fmt::format("assets/embedded/{}.png", name))) {
      picture = decodePicture(*bytes);
    }
  }
  // Failures are cached as null too, so a missing file is not looked for again until
  // disposeAllImages.
  read.emplace(name, picture);
  return picture;
}

void EmbedImageResources::disposeAllImages() { Application::current()->drop<Pictures>(); }

}  // namespace karvo
