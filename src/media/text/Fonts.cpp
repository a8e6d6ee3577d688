/*
 * Maps family names to chains of faces. A chain is built when its family is first asked for and
 * kept until the region changes or a font is added, so a reference from chain() must not be held
 * across those calls. FontData owns the faces and chains only point to them; faces are never
 * closed before FontData ends, even when chains are cleared.
 */
#include "media/text/Fonts.h"

#include <map>

#include "base/Application.h"
#include "base/Log.h"
#include "media/text/FontFace.h"

namespace karvo {

namespace {

constexpr const char* kDisplayFont = "/usr/share/fonts/truetype/roboto/unhinted/RobotoCondensed-Bold.ttf";
constexpr const char* kIdeographFont = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";

// The forms of a region, numbered as the faces of the CJK font file.
enum Region { Japan = 0, Korea = 1, China = 2, Taiwan = 3, Open = -1 };

struct FamilyRow {
  const char* name;
  Region region;
  bool isIdeographic;
};
constexpr FamilyRow kFamilies[] = {
    {"AlternateGothic2 BT CFF", Open, false},   {"ALTERNAN CFF", Open, false},        {"Qnix CFF", Korea, true},
    {"Apple SD Gothic Neo", Korea, true},       {"MotoyaLMaru", Japan, true},         {"Heiti SC", Open, true},
    {"Hiragino Kaku Gothic ProN", Japan, true}, {"Noto Sans SC Regular", Open, true},
};

Region regionOf(std::string_view language) {
  if (language == "ja") return Japan;
  if (language == "ko") return Korea;
  // Any language not named here, English included, gets the Chinese forms.
  return language == "zh-tw" ? Taiwan : China;
}

}  // namespace

struct FontData {
  std::unique_ptr<FontFace> display;
  std::map<int, std::unique_ptr<FontFace>> ideographs;  // by region
  std::vector<std::unique_ptr<FontFace>> added;
  std::map<std::string, std::vector<FontFace*>> own;  // by family
  std::map<std::string, FontChain> chains;
  Region region = China;

  FontFace* ideographsOf(int wanted) {
    auto [face, isNew] = ideographs.try_emplace(wanted);
    // A failed open is stored as null, so the file is not tried again for this region.
    if (isNew) face->second = FontFace::open(kIdeographFont, wanted);
    return face->second.get();
  }
};

Fonts& Fonts::instance() { return Application::current()->ensure<Fonts>(); }

Fonts::Fonts() : data_(std::make_unique<FontData>()) {
  // Faces end before the library that they are from.
  FreeType::library();
  data_->display = FontFace::open(kDisplayFont, 0);
  if (!isComplete()) logError("Fonts are missing: install fonts-roboto-unhinted and fonts-noto-cjk.");
}

Fonts::~Fonts() = default;

// Opens the CJK face of the current region if that has not been tried yet.
bool Fonts::isComplete() const { return data_->display && data_->ideographsOf(data_->region); }

void Fonts::setLanguage(std::string_view code) {
  Region region = regionOf(code);
  if (region == data_->region) return;
  data_->region = region;
  // Each chain holds the ideographs of the region it was built for, so all must be built anew.
  data_->chains.clear();
}

bool Fonts::add(const std::string& family, const std::string& file, int face) {
  auto opened = FontFace::open(file, face);
  if (!opened) return false;
  // The pointer is taken before ownership moves to the other list. Faces of one family are asked
  // in the order they were added.
  data_->own[family].push_back(opened.get());
  data_->added.push_back(std::move(opened));
  data_->chains.clear();
  return true;
}

const FontChain& Fonts::chain(const std::string& family) {
  // Map entries stay in place as others are inserted, so chains given out earlier remain valid
  // here.
  auto [known, isNew] = data_->chains.try_emplace(family);
  FontChain& chain = known->second;
  if (!isNew) return chain;
  auto row =
      std::find_if(std::begin(kFamilies), std::end(kFamilies), [&](const FamilyRow& r) { return family == r.name; });
  const bool isKnown = row != std::end(kFamilies);
  if (auto own = data_->own.find(family); own != data_->own.end()) chain.own = own->second;
  chain.display = data_->display.get();
  // "Qnix CFF" stays Korean in every language, while "Heiti SC" and unknown names follow the
  // language: "zh-tw" gives them the Taiwan forms.
  chain.ideographs = data_->ideographsOf(isKnown && row->region != Open ? row->region : data_->region);
  chain.isIdeographic = isKnown && row->isIdeographic;
  return chain;
}

}  // namespace karvo
