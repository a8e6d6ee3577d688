/*
 * Builds a number as a row of digit bitmaps with an optional icon before or behind it. setNum
 * turns the type, size and characters into picture names, and makeBitmap looks each name up, first
 * among the loaded plan icons and then among the embedded images. The plan icons come from a
 * separate view: startLoading requests them, onloadResourcesCompleted stores them in a map owned
 * by the application, and getPicture reads that map. Until they have arrived, a plan number simply
 * appears without its icon.
 */
#include "ui/display/UIImageNumber2D.h"

#include <fmt/format.h>

#include <map>
#include <string>
#include <vector>

#include "engine/resource/ResourcePaths.h"
#include "media/display/DisplayBitmap.h"
#include "ui/EmbedImageResources.h"
#include "ui/UIHooks.h"

namespace karvo {

namespace {

constexpr double overlap = 2;    // of neighbours
// The position already has the overlap of 2 taken off, so 5 leaves a gap of 3 on either side of
// the number.
constexpr double iconSpace = 5;  // makes up for the overlap and leaves a gap

// Kept by the application, apart from the view that loads them. std::less<> lets a string_view be
// looked up without making a string.
struct PlanIcons {
  std::map<std::string, PicturePtr, std::less<>> pictures;
};

// "exp" gives "Xp_" and "plan7" gives "PLAN7_". An unknown type gives an empty prefix.
std::string prefixOf(std::string_view type) {
  using Number = UIImageNumber2DBase;
  static constexpr std::pair<std::string_view, std::string_view> prefixes[] = {
      {Number::TYPE_DIAMOND, "Diamond_"}, {Number::TYPE_FUND, "Fund_"},
      {Number::TYPE_EXP, "Xp_"},          {Number::TYPE_SCORE, "Ranking_"},
      {Number::TYPE_ENERGY, "Energy_"},   {Number::TYPE_LEGION_VS_LEGION, "Legion_Vs_Legion_"},
      {Number::TYPE_NUMBER, "Number_"},
  };
  for (auto& [name, prefix] : prefixes) {
    if (name == type) return std::string(prefix);
  }
  return type.starts_with("plan") ? fmt::format("PLAN{}_", type.substr(4)) : "";
}

// "normal", an empty mode and unknown ones add nothing to the name.
std::string_view sizePart(std::string_view mode) { return mode == "small" ? "Small_" : mode == "big" ? "Big_" : ""; }

// A sign has a picture name of its own only in front. In "-1,250" the first names are Minus, 1 and
// Comma.
std::string glyphName(char character, bool isFirst) {
  if (isFirst && character == '+') return "Add";
  if (isFirst && character == '-') return "Minus";
  if (character == ',') return "Comma";
  if (character == '/') return "Slash";
  return std::string(1, character);
}

std::shared_ptr<DisplayBitmap> makeBitmap(const std::string& name) {
  // Null when neither place knows the name, so that callers can leave the part out.
  auto picture = UIImageNumber2DResources::getPicture(name);
  if (!picture) picture = EmbedImageResources::getPicture(name);
  return picture ? std::make_shared<DisplayBitmap>(std::move(picture)) : nullptr;
}

}  // namespace

UIImageNumber2DBase::UIImageNumber2DBase() { setTouchable(false); }

UIImageNumber2DBase& UIImageNumber2DBase::setNum(std::string_view number, std::string_view type, std::string_view mode,
                                                 std::string_view icon) {
  // Each call builds the row anew, so the same object can be given another number.
  removeAll();
  const auto size = sizePart(mode);
  auto iconBitmap = icon == "none" ? nullptr : makeBitmap(fmt::format("{}{}Icon", prefixOf(type), size));
  std::vector<std::shared_ptr<DisplayBitmap>> glyphs;
  if (icon == "only") number = {};
  for (size_t i = 0; i < number.size(); ++i) {
    // A character without a picture is dropped and leaves no gap, since positions are given out
    // only afterwards.
    if (auto glyph = makeBitmap(fmt::format("Number_{}{}", size, glyphName(number[i], i == 0)))) {
      glyphs.push_back(std::move(glyph));
    }
  }

  const bool isLast = icon.empty() || icon == "last";
  // An icon 30 wide in front puts the first digit at 30 - 2 + 5 = 33. With digits 20 wide, the
  // next one follows at 51.
  double x = iconBitmap && !isLast ? iconBitmap->width() - overlap + iconSpace : 0;
  // All stand in the middle of the first one, the icon where there is one.
  const double height = iconBitmap ? iconBitmap->height() : glyphs.empty() ? 0 : glyphs.front()->height();
  if (iconBitmap) add(iconBitmap);
  for (auto& glyph : glyphs) {
    // Beside an icon 40 high, a digit 30 high is moved down by 5; a digit higher than the icon
    // gets a negative offset.
    glyph->setPosition(x, (height - glyph->height()) / 2);
    x += glyph->width() - overlap;
    add(glyph);
  }
  // Only now is the end of the row known.
  if (iconBitmap && isLast) iconBitmap->setX(x + iconSpace);
  return *this;
}

void UIImageNumber2DBase::preloadResource() {
  for (auto name : {"Fund_Big_Icon", "Diamond_Big_Icon", "Ranking_Big_Icon", "Energy_Big_Icon"}) {
    // The result is not needed; asking for a picture is what brings it into the store.
    EmbedImageResources::getPicture(name);
  }
}

void UIImageNumber2DBase::disposeAllImages() { EmbedImageResources::disposeAllImages(); }

// ---- Technology plans

namespace {

// Ties the loading view to the application's state: when this entry is destroyed, the view is
// disposed of.
struct PlanLoader {
  std::shared_ptr<UIImageNumber2DResources> view;
  ~PlanLoader() {
    if (view) view->dispose();
  }
};

// What stands in the name of a picture, and in that of its file.
constexpr std::pair<std::string_view, std::string_view> planSizes[] = {
    {"", ""}, {"Big_", "_BIG"}, {"Small_", "_SMALL"}};

// Without a hook no plan is on sale, and no icons are requested.
std::vector<int> plansOnSale() {
  auto& hook = UIHooks::instance().plansOnSale;
  return hook ? hook() : std::vector<int>();
}

}  // namespace

UIImageNumber2DResources* UIImageNumber2DResources::instance() {
  auto* loader = Application::find<PlanLoader>();
  return loader ? loader->view.get() : nullptr;
}

void UIImageNumber2DResources::createInstance() {
  Application::current()->create<PlanLoader>().view = make<UIImageNumber2DResources>();
}

void UIImageNumber2DResources::startLoading() {
  std::vector<UIViewResource> files;
  for (int plan : plansOnSale()) {
    for (auto& [size, suffix] : planSizes) {
      // Three files for each plan. For plan 7 in the big size, the name PLAN7_Big_Icon belongs to
      // the file PLAN7_ICON_BIG.png.
      files.push_back(
          {fmt::format("PLAN{}_{}Icon", plan, size),
           fmt::format("{}baseui/icon/technology/PLAN{}_ICON{}.png", ResourcePaths::RES_PATH, plan, suffix)});
    }
  }
  loadResources(files);
}

void UIImageNumber2DResources::onloadResourcesCompleted() {
  auto& pictures = Application::current()->ensure<PlanIcons>().pictures;
  for (int plan : plansOnSale()) {
    for (auto& [size, suffix] : planSizes) {
      const auto name = fmt::format("PLAN{}_{}Icon", plan, size);
      // The plans are asked for a second time here and may differ from those requested, so names
      // without a loader are passed over.
      if (loader(name)) pictures[name] = getBitmapDataResource(name);
    }
  }
}

PicturePtr UIImageNumber2DResources::getPicture(std::string_view name) {
  auto* icons = Application::find<PlanIcons>();
  // Looking up does not create the map; before the first icons have arrived the answer is null.
  if (!icons) return nullptr;
  auto found = icons->pictures.find(name);
  return found == icons->pictures.end() ? nullptr : found->second;
}

}  // namespace karvo
