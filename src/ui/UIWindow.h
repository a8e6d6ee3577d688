#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Application.h"
#include "ui/UISprite.h"
#include "ui/animation/Juggler.h"

namespace karvo {

// A class of screens that share one design size.
struct UIResolutionAtlas {
  std::string_view size;
  Point2D maxResolution;
  Point2D minResolution;
  double normalWidth;  // a design beyond these is wide, or high
  double normalHeight;
  Point2D fixedZoomFactor;  // from design units to pixels
};

// The root of the view tree: the screen. It chooses the design size once, keeps the tree at the right zoom, and
// advances all tweens.
class UIWindow : public UISprite {
 public:
  enum ScreenSize { SMALL_SCREEN, MIDDLE_SCREEN, BIG_SCREEN };

  // Start-up makes it, after UIViewManager; null before that.
  static UIWindow* instance() { return Application::find<UIWindow>(); }
  static UIWindow* createInstance() { return &Application::current()->create<UIWindow>(); }

  UIWindow();
  ~UIWindow() override;

  // Chooses the design size by the given size or by the viewport's, and follows the viewport from then on. On a
  // desktop the design then stays, and only the zoom follows.
  void setResolution(std::optional<Point2D> size = {});
  // What following the viewport does.
  void onResized(double width, double height);

  Point2D defaultScreenResolution() const { return design_; }  // in design units
  std::optional<Point2D> fixedZoomFactor() const { return zoom_; }
  bool isWideScreen() const { return isWide_; }
  bool isHighScreen() const { return isHigh_; }
  // Room for five items a page instead of fewer.
  bool isWideScreenLayout() const { return design_.x >= 1136; }
  // Off, the layouts' "imagetext" and "simpleimagetext" go to the display list as plain texts do.
  bool use3DFont = true;
  ScreenSize getScreenSize() const;  // of the glass, in inches

  std::string_view resourceSize() const { return "M"; }
  std::string getResourcePath(const std::string& path) const;
  static Point2D getFixedZoomFactor(std::string_view sizeClass);

  void clearPublicAtlasTextureResource() { atlasTextureResourceVector.clear(); }
  std::shared_ptr<AtlasTextureResource> getPublicAtlasTextureResource(const std::string& frameName) const;

  Juggler& juggler() { return juggler_; }
  // Lets just those 2D pop-ups take touches whose layer is in force.
  void updateState();

  void dispose() override;
  bool isEffectiveLayer() const override { return true; }
  void appendRect(const Rectangle&) override {}
  void screenAdapt(double ws, double hs) override;
  // Tweens first, then the tree.
  void update(double seconds) override;

 private:
  bool findClass(Point2D size);

  Juggler juggler_;
  Point2D design_{1136, 720};
  std::optional<Point2D> zoom_;
  bool isWide_ = false;
  bool isHigh_ = false;
  Handle following_;
};

}  // namespace karvo
