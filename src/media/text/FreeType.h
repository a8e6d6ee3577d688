#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

namespace karvo {

// The one FreeType library of the program; made on first use. For the frame's thread only.
class FreeType {
 public:
  static FT_Library library();
  FreeType();
  ~FreeType();
  FreeType(const FreeType&) = delete;
  FreeType& operator=(const FreeType&) = delete;

 private:
  FT_Library library_ = nullptr;
};

}  // namespace karvo
