#pragma once

#include <memory>
#include <string_view>

#include "media/display/DisplayNode.h"
#include "ui/UIView.h"

namespace karvo {

class Picture;

// A number painted with digit images, beside the icon of what it counts. `LT` asks for one wherever a style is a
// number style.
class UIImageNumber2DBase : public DisplayGroup {
 public:
  // What a number counts; a technology plan is "plan" and its id.
  static constexpr char TYPE_DIAMOND[] = "diamond";
  static constexpr char TYPE_FUND[] = "fund";
  static constexpr char TYPE_EXP[] = "exp";
  static constexpr char TYPE_SCORE[] = "ranking";
  static constexpr char TYPE_ENERGY[] = "energy";
  static constexpr char TYPE_LEGION_VS_LEGION[] = "legion_vs_legion";
  static constexpr char TYPE_NUMBER[] = "number";

  UIImageNumber2DBase();

  // The number as LT writes it: at most one "+", "-" or "X", then digits, "," and "/". The mode is "small", "normal",
  // "big" or ""; the icon "none", "only", "normal" (in front), "last" or "".
  UIImageNumber2DBase& setNum(std::string_view number, std::string_view type, std::string_view mode = {},
                              std::string_view icon = {});

  // The battle needs these at once.
  static void preloadResource();
  // Forgets the pictures; they are read again when they are next wanted.
  static void disposeAllImages();
};

// Loads the icons of the technology plans that are on sale.
class UIImageNumber2DResources : public UIView {
 public:
  static UIImageNumber2DResources* instance();  // null before the lobby made it
  static void createInstance();

  void startLoading() override;
  void onloadResourcesCompleted() override;
  // "PLAN7_Icon", "PLAN7_Big_Icon", "PLAN7_Small_Icon"; null for others.
  static std::shared_ptr<Picture> getPicture(std::string_view name);
};

}  // namespace karvo
