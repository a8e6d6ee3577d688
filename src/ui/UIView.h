#pragma once

#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"
#include "engine/scene/LazySignal.h"
#include "media/display/Geometry2D.h"
#include "system/ByteArray.h"
#include "system/Xml.h"
#include "ui/Handlers.h"
#include "ui/UIViewResource.h"
#include "ui/animation/TweenTarget.h"
#include "ui/events/UIEventDispatcher.h"

namespace karvo {

class DisplayGroup;
class Group;
class Picture;
class UIWindow;

// A node of the interface. It owns no drawing: it keeps a rectangle, an anchor, visibility and a layer, and
// once a frame a view that changed pushes its state to what draws it.
//
// A layout counts in design units. Once a view hangs below the window its numbers are screen pixels: design
// units times the window's zoom. What lies on the display list (`group2D`) stays in design units.
//
// Views live in shared pointers: make them with `make<T>(…)`. The parent owns its children.
class UIView : public UIEventDispatcher, public TweenTarget, public std::enable_shared_from_this<UIView> {
 public:
  using Children = std::vector<std::shared_ptr<UIView>>;

  // How far, in design units, a touch may leave a pressed button before it lets go.
  static constexpr double MAX_DRAG_DIST = 50;
  static constexpr double DEFAULT_TOUCH_HELPER_PARAM = 2;
  enum Border : uint32_t {
    CENTER_BORDER = 1,
    SOUTH_BORDER = 2,
    EAST_BORDER = 4,
    WEST_BORDER = 8,
    NORTH_BORDER = 16,
  };

  UIView();
  ~UIView() override;

  // The second step of `make`: what may complete at once and call virtual functions, such as loadResources.
  virtual void startLoading() {}

  // Detaches, unhooks everything and marks the view; its memory goes when the frame ends. Only once.
  virtual void dispose();
  bool disposed() const { return disposed_; }

  uint32_t id() const { return id_; }
  const std::string& name() const { return name_; }
  // Not while the view is in a parent, which finds it by its name.
  void setName(std::string name) { name_ = std::move(name); }
  virtual std::string toString() const;

  // ---- Free fields; writing them changes nothing at once.
  uint32_t layer = 2;  // 0 to 7, see UIViewManager; orders input, not drawing
  std::string info;    // the role inside a widget, such as "pressed"
  std::string soundname;
  bool enablesound = true;
  uint32_t serialNO = 0;           // the place in a list
  bool rectContribute = true;      // the parent grows to cover this view
  bool isMolecule = false;         // what the player perceives as one screen, pop-up or dialog
  bool haveCallbackFuncs = false;  // the root of a layout: its widgets call its handlers
  // The touch rectangle is enlarged, by this factor.
  bool enableTouchHelper = false;
  double touchHelperParam = DEFAULT_TOUCH_HELPER_PARAM;
  uint32_t layoutBorder = NORTH_BORDER | WEST_BORDER;
  std::any param1, param2, param3, param4;  // for screens, which read them back in their handlers
  // A param as the type that was put in; the type's empty value where it holds something else.
  template <class T>
  static T paramAs(const std::any& param) {
    auto* value = std::any_cast<T>(&param);
    return value ? *value : T{};
  }

  // ---- Tree
  UIView* parent() const { return parent_; }
  // Sets only the link; see addToParent.
  void setParent(UIView* parent) { parent_ = parent; }
  virtual bool isContainer() const { return false; }
  // In the order in which they were added; later ones are drawn above earlier ones.
  virtual const Children& children() const;
  // A view below this one by its names, "list/row2/title", or null.
  UIView* child(std::string_view path) const;
  template <class T>
  T* child(std::string_view path) const {
    return dynamic_cast<T*>(child(path));
  }
  // The same for a view that must be there: throws with its path where it is missing or of another kind.
  template <class T = UIView>
  T& at(std::string_view path) const {
    auto* found = child<T>(path);
    if (!found) missing(path);
    return *found;
  }

  // Joins the tree. A name that the parent has already gets the first free number behind it. The view and all
  // below it take the parent's zoom.
  virtual void addToParent(UIView* parent);
  virtual void removeFromParent(bool needDispose = false);
  void removeAllChildren(bool needDispose = false, const UIView* except = nullptr);
  // True for a view anywhere below this one.
  bool hasChildren(const UIView* view) const { return view != this && contains(view); }
  // The same, and true for this view itself.
  bool contains(const UIView* view) const;
  UIView* base();
  // Null while the view does not hang below the window.
  UIWindow* window();

  // ---- Geometry, in the view's current units, relative to the parent
  const Rectangle& rect() const { return rect_; }
  double x() const { return rect_.x; }
  double y() const { return rect_.y; }
  double width() const { return rect_.width; }
  double height() const { return rect_.height; }
  Point2D position() const { return {rect_.x, rect_.y}; }
  double centerX() const { return rect_.x + rect_.width / 2; }
  double centerY() const { return rect_.y + rect_.height / 2; }
  Point2D centerPos() const { return {centerX(), centerY()}; }
  double absX() const { return parent_ ? parent_->absX() + rect_.x : rect_.x; }
  double absY() const { return parent_ ? parent_->absY() + rect_.y : rect_.y; }
  Point2D absPosition() const;
  Rectangle absRect() const;
  double absCenterX() const { return absX() + rect_.width / 2; }
  double absCenterY() const { return absY() + rect_.height / 2; }
  Point2D absCenterPos() const { return {absCenterX(), absCenterY()}; }

  virtual void setX(double x);
  virtual void setY(double y);
  void setPosition(Point2D position) { setX(position.x), setY(position.y); }
  void setAbsX(double x) { setX(parent_ ? x - parent_->absX() : x); }
  void setAbsY(double y) { setY(parent_ ? y - parent_->absY() : y); }
  void setAbsPosition(Point2D position) { setAbsX(position.x), setAbsY(position.y); }
  void setCenterX(double x) { setX(this->x() + x - centerX()); }
  void setCenterY(double y) { setY(this->y() + y - centerY()); }
  void setCenterPos(Point2D center) { setCenterX(center.x), setCenterY(center.y); }
  void setAbsCenterX(double x) { setX(this->x() + x - absCenterX()); }
  void setAbsCenterY(double y) { setY(this->y() + y - absCenterY()); }
  void setAbsCenterPos(Point2D center) { setAbsCenterX(center.x), setAbsCenterY(center.y); }
  // The anchored edge, or the centre, stays where it is.
  void setWidth(double width);
  void setHeight(double height);
  double scaleX() const { return scale_.x; }
  double scaleY() const { return scale_.y; }
  virtual void setScaleX(double scale);
  virtual void setScaleY(double scale);

  // The distance from the anchor: inwards from an edge, right and down from the centre.
  double alignPointX() const { return align_.x; }
  double alignPointY() const { return align_.y; }
  Point2D alignPointPosition() const { return align_; }
  void setAlignPointX(double x);
  void setAlignPointY(double y);
  void setAlignPointPosition(Point2D position) { setAlignPointX(position.x), setAlignPointY(position.y); }
  bool isBorder(uint32_t bits) const { return (layoutBorder & bits) != 0; }
  void appendLayoutBorder(uint32_t bits) { layoutBorder |= bits; }
  // "center", "east", "south", "west", "north", "eastnorth", "eastsouth", "westsouth" or "westnorth".
  void setLayoutBorder(std::string_view layout);

  void initRect(const Rectangle& rect, bool considerParent = false);
  void initRectFullScreen(bool horizontal = true, bool vertical = true);
  // What is left of the screen's height beside so much that stays free, in design units. When the page gets another
  // height, the view follows it.
  double followHeight(double free);
  virtual void appendRect(const Rectangle& rect);
  void reCalcRect();
  virtual void updateRect() {}

  // Design units to the view's current ones, and back.
  Point2D screenAdaptRatio() const { return ratio_; }
  void setScreenAdaptRatio(Point2D ratio);
  double getAdaptX(double value = 1) const { return value * ratio_.x; }
  double getAdaptY(double value = 1) const { return value * ratio_.y; }
  double getAntiAdaptX(double value = 1) const { return value / ratio_.x; }
  double getAntiAdaptY(double value = 1) const { return value / ratio_.y; }
  virtual void screenAdapt(double ws, double hs);
  // The page has another size, in design units; whatever fills the screen goes on doing so.
  virtual void resized(double width, double height);

  // ---- Looks and touch
  bool visible() const { return visible_; }
  void setVisible(bool visible);
  bool computedVisible() const;
  double alpha() const { return alpha_; }
  void setAlpha(double alpha);
  double computedAlpha() const;
  // GPU sprites take the alpha only where this is set.
  bool useVisibility() const { return useVisibility_; }
  void setUseVisibility(bool use) { useVisibility_ = use; }
  bool touchable() const { return touchable_; }
  virtual void setTouchable(bool touchable);
  // Whether the view takes part in its widget's present mode.
  bool effective() const { return effective_; }
  virtual void setEffective(bool effective);
  // Images keep their proportions, here and below.
  bool saveRatio() const { return saveRatio_ || (parent_ && parent_->saveRatio()); }
  void setSaveRatio(bool save);
  virtual void setDisable(bool /*isDisabled*/) {}

  // In the parent's coordinates.
  Rectangle touchRect() const { return touchRect_ ? *touchRect_ : zoomOutToGetTouchRect(rect_); }
  void setTouchRect(std::optional<Rectangle> rect) { touchRect_ = rect; }
  Rectangle zoomOutToGetTouchRect(const Rectangle& rect) const;

  // ---- Layers and the three tests, at a point in the parent's coordinates
  uint32_t effectiveLayer() const;
  virtual bool isEffectiveLayer() const;
  virtual UIView* hitTest(Point2D point);
  virtual UIView* wheelTest(Point2D point);
  virtual UIView* keyBoardTest();

  // ---- The frame
  // Runs each frame while the view hangs below the window.
  virtual void update(double seconds);
  // Pushes the state to what draws the view.
  virtual void updatePrimitive() { needUpdatePrimitive_ = false; }
  bool needUpdatePrimitive() const { return needUpdatePrimitive_; }
  virtual void setNeedUpdatePrimitive(bool need) { needUpdatePrimitive_ = need; }

  // ---- Showing
  virtual void display();
  virtual void dismiss();
  bool isDisplayed() const { return isDisplayed_; }
  // A pop-up has hung itself below the window.
  Signal<>& displayComplete() { return displayComplete_.get("UIViewContainer2D.displayComplete"); }
  // The view's place on the display list, made when it is first asked for. Containers hang theirs into the
  // parent's; a widget that draws there does so itself.
  DisplayGroup& group2D() { return *sharedGroup2D(); }
  const std::shared_ptr<DisplayGroup>& sharedGroup2D();
  bool hasGroup2D() const { return group2D_ != nullptr; }
  // The view's place in the scene, where it has one; GPU sprites go in there.
  virtual const std::shared_ptr<Group>& group3D() const;

  // ---- Layouts and handlers
  virtual void setFromXml(const XmlNode& layout);
  // Once the layout is built.
  virtual void process() { setNeedUpdatePrimitive(true); }
  virtual const Handlers& handlers() const;
  // The nearest view, this one first, whose handlers the layout's callbacks name; or null.
  UIView* getCallbackSprite();
  UIView* getMoleculeView();
  // What breadcrumbs tell of a tap in this dialog, such as ",DialogCentent:KEY".
  virtual std::string tapContext() const { return {}; }
  // Calls a handler of that view with this widget; false where there is none of the name.
  bool invokeCallback(std::string_view handler);
  // True whenever the value differs from the one given before under that name.
  bool callbackPerSecond(std::string_view name, double value);

  // ---- Files
  // Loads what the view needs, then calls the callback or, without one, onloadResourcesCompleted; inside this call
  // when everything is there already. Several loads may run at once.
  void loadResources(const std::vector<UIViewResource>& resources, std::function<void()> callback = {});
  // Screens build their layout here and call this base step last: it shows what was displayed meanwhile.
  virtual void onloadResourcesCompleted() {}
  // The callback of the latest load that still runs. Cleared, it leaves the end of the load to
  // onloadResourcesCompleted.
  std::function<void()> onloadResourcesCompletedCallback() const;
  void setOnloadResourcesCompletedCallback(std::function<void()> callback);
  bool isLoadResourcesCompleted() const;
  const Bytes& getResource(std::string_view key) const;
  Value getJSONResource(std::string_view key) const;
  Xml getXMLResource(std::string_view key) const;
  std::shared_ptr<Picture> getBitmapDataResource(std::string_view key) const;
  // Takes another loader for a key, such as an icon that arrived from the network.
  void setLoader(std::string_view key, std::shared_ptr<ByteArrayLoader> loader);
  std::shared_ptr<ByteArrayLoader> loader(std::string_view key) const;
  // Stops waiting for one file that is no longer wanted, and forgets the callback that waited for it.
  void loaderReset(std::string_view key);

  // Lends a picture to the images below, by file name.
  void addResource(std::string_view fileName, std::shared_ptr<Picture> picture);
  void removeResource(std::string_view fileName);
  bool hasResource(std::string_view fileName) const;
  // From the nearest view, this one first, that lends it; or null.
  std::shared_ptr<Picture> getResourceOwner(std::string_view fileName) const;

  // ---- Tweens
  std::optional<double> tweenField(TweenField field) const override;
  void setTweenField(TweenField field, double value) override;

 protected:
  UIView* asView() override { return this; }
  virtual Children* ownChildren() { return nullptr; }
  // Below the window, unless it hangs somewhere already.
  void attachToWindow();

 private:
  struct Files;

  [[noreturn]] void missing(std::string_view path) const;
  // Where an offset of 0 puts the view on one axis, and which way offsets count.
  struct Anchor {
    double origin, sign;
    double place(double offset) const { return origin + sign * offset; }
    double offset(double place) const { return (place - origin) * sign; }
  };
  Anchor anchor(uint32_t nearBorder, uint32_t farBorder, double size, double whole) const;
  Anchor anchorX() const;
  Anchor anchorY() const;
  void enter(Children& siblings);
  Files& files();

  UIView* parent_ = nullptr;
  Rectangle rect_;
  bool needUpdatePrimitive_ = false;
  bool visible_ = true;
  bool touchable_ = true;
  bool effective_ = true;
  bool useVisibility_ = true;
  bool saveRatio_ = false;
  bool fillsWidth_ = false;           // of the screen
  std::optional<double> freeHeight_;  // what it leaves of the screen's height
  bool disposed_ = false;
  bool isDisplayed_ = false;
  uint32_t id_;
  double alpha_ = 1;
  Point2D align_{0, 0};
  Point2D scale_{1, 1};
  Point2D ratio_{1, 1};
  std::optional<Rectangle> touchRect_;
  std::string name_;
  std::shared_ptr<DisplayGroup> group2D_;
  std::unique_ptr<Files> files_;
  std::vector<std::pair<std::string, double>> perSecond_;
  LazySignal<> displayComplete_;
};

// Makes a view in two steps: its constructor, then startLoading, which reaches the subclass.
template <class T, class... Args>
std::shared_ptr<T> make(Args&&... args) {
  auto view = std::make_shared<T>(std::forward<Args>(args)...);
  static_cast<UIView&>(*view).startLoading();
  return view;
}

}  // namespace karvo
