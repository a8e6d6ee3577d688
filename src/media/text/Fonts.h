#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace karvo {

struct FontChain;
struct FontData;

// Fonts by family name. A family is a chain of faces: the display font for Latin and Cyrillic, then the
// CJK font in the forms of a region.
//
// Known from the start: "AlternateGothic2 BT CFF", "ALTERNAN CFF" (display font), "Qnix CFF", "Apple SD
// Gothic Neo" (Korean), "Hiragino Kaku Gothic ProN", "MotoyaLMaru" (Japanese), "Heiti SC", "Noto Sans SC
// Regular" (Chinese, simplified or traditional by the language). Any other name is the display font.
class Fonts {
 public:
  // Made on first use.
  static Fonts& instance();
  Fonts();
  ~Fonts();

  // The game's language code, such as "zh-tw": decides the region where a family leaves it open.
  void setLanguage(std::string_view code);
  // Puts a font file in front of the chain of a family. False where it cannot be read.
  bool add(const std::string& family, const std::string& file, int face = 0);
  // False where the fonts of the system are missing; texts then stay invisible.
  bool isComplete() const;

  const FontChain& chain(const std::string& family);

 private:
  std::unique_ptr<FontData> data_;
};

}  // namespace karvo
