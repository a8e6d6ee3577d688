/*
 * Starts FreeType on the first call to library() and keeps it with the current Application,
 * without which that call throws.
 */
#include "media/text/FreeType.h"

#include <stdexcept>

#include "base/Application.h"

namespace karvo {

FT_Library FreeType::library() {
  auto* app = Application::current();
  if (!app) throw std::logic_error("Texts and shapes need an Application.");
  return app->ensure<FreeType>().library_;
}

FreeType::FreeType() {
  if (FT_Init_FreeType(&library_)) throw std::runtime_error("FreeType did not start.");
}

FreeType::~FreeType() { FT_Done_FreeType(library_); }

}  // namespace karvo
