#pragma once

#include <memory>
#include <string_view>

namespace karvo {

class Picture;

// The pictures that are there before anything else has loaded: digits and signs in three sizes, icons of what can be
// counted, and the logo.
struct EmbedImageResources {
  static constexpr std::string_view ZarnLogo = "ZarnLogo";

  // "Number_Big_7", "Fund_Small_Icon", …; null for a name that is none of them.
  static std::shared_ptr<Picture> getPicture(std::string_view name);
  // Forgets them; who shows one keeps it. The next call reads it again.
  static void disposeAllImages();
};

}  // namespace karvo
