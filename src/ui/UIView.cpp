/*
 * Implements the base node of the interface tree: names, links, anchored geometry, input tests,
 * handler lookup, tweens and the common layout attributes. setFromXml fills a detached view in
 * design units; addToParent then makes its name unique, links it and converts its numbers to the
 * parent's zoom. Position is kept twice, as rect_ and as align_, the distance from the anchor, and
 * the position setters derive one from the other. Changes raise a flag, and the next update pushes
 * the state through updatePrimitive. Removed and disposed views pass through the Graveyard, so
 * code still running on them keeps its object.
 */
#include "ui/UIView.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "base/ZQUtility.h"
#include "media/display/DisplayNode.h"
#include "system/Xml.h"
#include "ui/UIViewFiles.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"

namespace karvo {

using ZQUtility::Assert;
using ZQUtility::ReleaseAssert;

// Views made while there is no manager all share the id 0.
UIView::UIView() {
  auto* manager = UIViewManager::instance();
  id_ = manager ? manager->requestID() : 0;
}

// Defined here because the header only declares Files, and a unique_ptr can delete its object only
// where the type is complete.
UIView::~UIView() = default;

void UIView::dispose() {
  ReleaseAssert(!disposed_, "[UIView][dispose] is already disposed!");
  disposed_ = true;
  // The Graveyard takes a reference before the view leaves its parent, whose pointer may be the
  // last one; without it the lines below could run on freed memory.
  if (auto self = weak_from_this().lock()) Graveyard::bury(std::move(self));
  // Called without needDispose, so it does not come back into dispose.
  if (parent_) removeFromParent();
  param1.reset();
  param2.reset();
  param3.reset();
  param4.reset();
  removeEventListeners();
  stopTweens();
  files_ = nullptr;
  perSecond_.clear();
}

std::string UIView::toString() const {
  return fmt::format("name:{}, id:{}, layer:{}, rect:(x={}, y={}, w={}, h={}), isLoadResourcesCompleted:{}", name_, id_,
                     layer, rect_.x, rect_.y, rect_.width, rect_.height, isLoadResourcesCompleted());
}

const std::shared_ptr<DisplayGroup>& UIView::sharedGroup2D() {
  if (!group2D_) group2D_ = std::make_shared<DisplayGroup>();
  return group2D_;
}

// The result is a reference, so it needs an object that outlives the call: one static empty
// pointer serves every view without a group. handlers and children do the same.
const std::shared_ptr<Group>& UIView::group3D() const {
  static const std::shared_ptr<Group> none;
  return none;
}

const Handlers& UIView::handlers() const {
  static const Handlers none;
  return none;
}

// ---- Tree

const UIView::Children& UIView::children() const {
  static const Children none;
  return none;
}

UIView* UIView::child(std::string_view path) const {
  const UIView* view = this;
  // For "list/row2" the first round takes characters 0 to 4, the second starts at 5 and ends at 9,
  // and begin = 10 stops the loop. The <= means that an empty last part, as in "list/", is still
  // looked up as a name rather than ignored.
  for (size_t begin = 0; begin <= path.size();) {
    size_t end = std::min(path.find('/', begin), path.size());
    auto name = path.substr(begin, end - begin);
    auto& list = view->children();
    auto found = std::find_if(list.begin(), list.end(), [&](auto& one) { return one->name_ == name; });
    if (found == list.end()) return nullptr;
    view = found->get();
    begin = end + 1;
  }
  return const_cast<UIView*>(view);
}

void UIView::missing(std::string_view path) const {
  std::string where = name_;
  // Each parent's name goes in front, so the message gives the whole path from the root down.
  for (auto* view = parent_; view; view = view->parent_) where = view->name_ + "/" + where;
  throw std::out_of_range(fmt::format("{} has no view {} of the kind asked for", where, path));
}

void UIView::enter(Children& siblings) {
  // Names may repeat in a layout: then the first free number goes behind. One pass, because lists are long.
  bool isTaken = false;
  // used[n] tells that a sibling is called name_ followed by n. With "row" and "row2" present, a
  // new "row" finds index 2 used and becomes "row1"; with "row" and "row1" it becomes "row2".
  std::vector<bool> used;
  for (auto& one : siblings) {
    std::string_view other = one->name_;
    if (!other.starts_with(name_)) continue;
    auto number = other.substr(name_.size());
    if (number.empty()) {
      isTaken = true;
      continue;
    }
    size_t value = 0;
    auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    // Counts only endings that to_string could produce: "row01" and "rowset" can never clash with
    // a generated name.
    if (number[0] == '0' || error != std::errc() || end != number.data() + number.size()) continue;
    // Among n siblings the first free number is at most n, so larger ones cannot matter. This also
    // keeps a name like "row4000000000" from blowing up the vector.
    if (value > siblings.size()) continue;
    if (used.size() <= value) used.resize(value + 1);
    used[value] = true;
  }
  if (isTaken) {
    size_t free = 1;
    while (free < used.size() && used[free]) ++free;
    name_ += std::to_string(free);
  }
  siblings.push_back(shared_from_this());
}

// The order matters: the view leaves its old list first, is then named and linked, lets the parent
// grow, and is scaled and placed last, when the parent's size is up to date.
void UIView::addToParent(UIView* parent) {
  ReleaseAssert(parent, "[UIView] [addToParent] parent is null");
  ReleaseAssert(!name_.empty(), "[UIView] [addToParent] name is null");
  auto* siblings = parent->ownChildren();
  ReleaseAssert(siblings, "[UIView] [addToParent] parent is no container");
  // Throws if no shared pointer owns the view yet, so this cannot be called from a constructor.
  // The copy also keeps the view alive while the old parent drops it.
  auto self = shared_from_this();
  // A view that changes its parent leaves the old one, which would go on updating it.
  if (auto* before = parent_ ? parent_->ownChildren() : nullptr) std::erase(*before, self);
  // Comes after the removal above; otherwise a view added again to the same parent would clash
  // with its own name.
  enter(*siblings);
  parent_ = parent;
  // Copied into the view's own flag, so it stays set after the view leaves this parent.
  if (parent->saveRatio()) setSaveRatio(true);
  const Point2D zoom = parent->ratio_;
  // The view still counts in its old units here, hence the division by ratio_. Width 100 at offset
  // 20 with ratio 1 under a zoom of 2 asks the parent for 240.
  if (rectContribute) {
    parent->appendRect(
        {0, 0, (rect_.width + align_.x) * zoom.x / ratio_.x, (rect_.height + align_.y) * zoom.y / ratio_.y});
  }
  // Runs after parent_ is set, because the anchor needs the parent's size; this is where an east
  // or centred view gets its real position.
  screenAdapt(zoom.x, zoom.y);
  updatePrimitive();
}

void UIView::removeFromParent(bool needDispose) {
  // The link is cleared first, so the dispose at the end finds no parent and does not remove the
  // view a second time.
  if (auto* parent = std::exchange(parent_, nullptr)) {
    if (auto* siblings = parent->ownChildren()) {
      auto found = std::find_if(siblings->begin(), siblings->end(), [&](auto& one) { return one.get() == this; });
      if (found != siblings->end()) {
        // Moving the list's pointer into the Graveyard keeps this view alive for the rest of the
        // call.
        Graveyard::bury(std::move(*found));
        siblings->erase(found);
      }
    }
  }
  if (needDispose) dispose();
}

void UIView::removeAllChildren(bool needDispose, const UIView* except) {
  // A copy: disposing one child may remove others.
  for (auto& one : Children(children())) {
    // The parent is tested again because an earlier round may already have taken this child out;
    // the copied list still holds it.
    if (one.get() != except && one->parent_ == this) one->removeFromParent(needDispose);
  }
}

bool UIView::contains(const UIView* view) const {
  for (; view; view = view->parent_) {
    if (view == this) return true;
  }
  return false;
}

UIView* UIView::base() {
  auto* view = this;
  while (view->parent_) view = view->parent_;
  return view;
}

UIWindow* UIView::window() {
  auto* window = UIWindow::instance();
  // Compares the topmost view with the one window, so a detached subtree gives null even though it
  // has a root.
  return window && base() == window ? window : nullptr;
}

// ---- Geometry

Point2D UIView::absPosition() const {
  Point2D sum{0, 0};
  for (auto* view = this; view; view = view->parent_) sum += Point2D(view->rect_.x, view->rect_.y);
  return sum;
}

Rectangle UIView::absRect() const {
  auto position = absPosition();
  return {position.x, position.y, rect_.width, rect_.height};
}

// Without a parent, offsets count from 0 whatever the border; the near edge wins if both are set.
// In a parent 400 wide, a view 100 wide at offset 10 lies at 10 from the west, at 300 - 10 = 290
// from the east and at 150 + 10 = 160 from the centre.
UIView::Anchor UIView::anchor(uint32_t nearBorder, uint32_t farBorder, double size, double whole) const {
  if (!parent_ || isBorder(nearBorder)) return {0, 1};
  return isBorder(farBorder) ? Anchor{whole - size, -1} : Anchor{(whole - size) / 2, 1};
}

UIView::Anchor UIView::anchorX() const {
  return anchor(WEST_BORDER, EAST_BORDER, rect_.width, parent_ ? parent_->rect_.width : 0);
}

UIView::Anchor UIView::anchorY() const {
  return anchor(NORTH_BORDER, SOUTH_BORDER, rect_.height, parent_ ? parent_->rect_.height : 0);
}

void UIView::setX(double x) {
  rect_.x = x;
  // Depends on the parent at the time of the call. Set before the view is attached, x itself
  // becomes the offset, and an east view will later count it inwards from the right edge.
  align_.x = anchorX().offset(x);
  setNeedUpdatePrimitive(true);
}

void UIView::setY(double y) {
  rect_.y = y;
  align_.y = anchorY().offset(y);
  setNeedUpdatePrimitive(true);
}

void UIView::setAlignPointX(double x) {
  align_.x = x;
  rect_.x = anchorX().place(x);
  setNeedUpdatePrimitive(true);
}

void UIView::setAlignPointY(double y) {
  align_.y = y;
  rect_.y = anchorY().place(y);
  setNeedUpdatePrimitive(true);
}

void UIView::setWidth(double width) {
  if (rect_.width == width) return;
  rect_.width = width;
  // The offset stays and the position follows: centred in 400 at offset 0, growing from 100 to 200
  // moves x from 150 to 100.
  rect_.x = anchorX().place(align_.x);
  setNeedUpdatePrimitive(true);
}

void UIView::setHeight(double height) {
  if (rect_.height == height) return;
  rect_.height = height;
  rect_.y = anchorY().place(align_.y);
  setNeedUpdatePrimitive(true);
}

// From a scale of 0 no factor leads back, so the size never quite goes.
static double scaleFactor(double before, double now) {
  // Width 100 at scale 1 shrinks to 1e-7 at scale 0, and going back to 1 multiplies by 1e9, which
  // gives 100 again.
  auto some = [](double scale) { return scale == 0 ? 1e-9 : scale; };
  return some(now) / some(before);
}

// Works on the present size, not on a stored original: from scale 2 to 1.5 the factor is 0.75, so
// width 200 becomes 150. The width goes first because the position is derived from it.
void UIView::setScaleX(double scale) {
  if (scale == scale_.x) return;
  const double factor = scaleFactor(scale_.x, scale);
  setWidth(rect_.width * factor);
  setAlignPointX(align_.x * factor);
  scale_.x = scale;
}

void UIView::setScaleY(double scale) {
  if (scale == scale_.y) return;
  const double factor = scaleFactor(scale_.y, scale);
  setHeight(rect_.height * factor);
  setAlignPointY(align_.y * factor);
  scale_.y = scale;
}

void UIView::setLayoutBorder(std::string_view layout) {
  if (layout.empty()) return;
  // anchor tests only the four edges, so an axis without one is centred: "east" means the right
  // edge, halfway down. An unknown name leaves the border as it was.
  static constexpr std::pair<std::string_view, uint32_t> names[] = {
      {"center", CENTER_BORDER},
      {"east", CENTER_BORDER | EAST_BORDER},
      {"south", CENTER_BORDER | SOUTH_BORDER},
      {"west", CENTER_BORDER | WEST_BORDER},
      {"north", CENTER_BORDER | NORTH_BORDER},
      {"eastnorth", EAST_BORDER | NORTH_BORDER},
      {"eastsouth", EAST_BORDER | SOUTH_BORDER},
      {"westsouth", WEST_BORDER | SOUTH_BORDER},
      {"westnorth", WEST_BORDER | NORTH_BORDER},
  };
  for (auto& [name, bits] : names) {
    if (name == layout) {
      layoutBorder = bits;
      return;
    }
  }
  Assert(false, fmt::format("[UIView] [setLayoutBorder] unknown layout type:{}", layout));
}

void UIView::initRect(const Rectangle& rect, bool considerParent) {
  // Size before position, since the offset from a far edge or the centre depends on it. The other
  // branch leaves align_ alone, so the next setWidth or screenAdapt places the view by its old
  // offset.
  if (considerParent) {
    setWidth(rect.width);
    setHeight(rect.height);
    setX(rect.x);
    setY(rect.y);
  } else {
    rect_ = rect;
  }
  setNeedUpdatePrimitive(true);
}

void UIView::initRectFullScreen(bool horizontal, bool vertical) {
  // Remembered for resized. Separate calls for the two directions add up.
  fillsWidth_ = fillsWidth_ || horizontal;
  if (vertical) freeHeight_ = 0;
  setScreenAdaptRatio({1, 1});
  auto* window = UIWindow::instance();
  const Point2D design = window ? window->defaultScreenResolution() : Point2D(0, 0);
  if (horizontal && vertical) {
    // Centred at offset 0, a view as large as its parent starts at 0, and it stays in the middle
    // if their sizes differ.
    layoutBorder = CENTER_BORDER;
    initRect({0, 0, design.x, design.y});
  } else if (horizontal) {
    setWidth(design.x);
    setX(0);
  } else if (vertical) {
    setHeight(design.y);
    setY(0);
  }
}

// Only returns the height, which the caller has to set itself; resized applies later changes. The
// window must exist.
double UIView::followHeight(double free) {
  freeHeight_ = free;
  return UIWindow::instance()->defaultScreenResolution().y - free;
}

void UIView::resized(double width, double height) {
  if (fillsWidth_) setWidth(getAdaptX(width));
  // Tests whether a value is present, not whether it is zero: 0 means the full height. With a
  // ratio of 1.5, a page 800 high and 100 free, the view becomes 1050 high.
  if (freeHeight_) setHeight(getAdaptY(height - *freeHeight_));
}

// Only ever grows the view; to shrink, go through reCalcRect, which starts from 0.
void UIView::appendRect(const Rectangle& rect) {
  setWidth(std::max(rect_.width, rect.right()));
  setHeight(std::max(rect_.height, rect.bottom()));
}

void UIView::reCalcRect() {
  // A view that is no container has no children to measure and would lose its size.
  if (!isContainer()) return;
  setWidth(0);
  setHeight(0);
  for (auto& one : children()) {
    if (one->rectContribute) appendRect(one->rect_);
  }
}

void UIView::setScreenAdaptRatio(Point2D ratio) {
  if (ratio == ratio_) return;
  // Changes the factor alone; screenAdapt also converts the numbers.
  ratio_ = ratio;
  setNeedUpdatePrimitive(true);
}

void UIView::screenAdapt(double ws, double hs) {
  // Relative to the ratio already applied, so repeating a call changes nothing: from ratio 2 to 3,
  // width 200 becomes 300. Both ratios must not be 0.
  const double fx = ws / ratio_.x, fy = hs / ratio_.y;
  setWidth(rect_.width * fx);
  setHeight(rect_.height * fy);
  setAlignPointX(align_.x * fx);
  setAlignPointY(align_.y * fy);
  // Only a touch rectangle that was set explicitly needs converting; otherwise touchRect derives
  // it from rect_.
  if (touchRect_) {
    touchRect_ = Rectangle{touchRect_->x * fx, touchRect_->y * fy, touchRect_->width * fx, touchRect_->height * fy};
  }
  ratio_ = {ws, hs};
}

// ---- Looks and touch

void UIView::setVisible(bool visible) {
  if (visible_ == visible) return;
  visible_ = visible;
  setNeedUpdatePrimitive(true);
}

bool UIView::computedVisible() const {
  for (auto* view = this; view; view = view->parent_) {
    if (!view->visible_) return false;
  }
  return true;
}

void UIView::setAlpha(double alpha) {
  if (alpha_ == alpha) return;
  alpha_ = alpha;
  setNeedUpdatePrimitive(true);
}

double UIView::computedAlpha() const {
  double product = 1;
  for (auto* view = this; view; view = view->parent_) product *= view->alpha_;
  return product;
}

void UIView::setTouchable(bool touchable) {
  if (touchable_ == touchable) return;
  touchable_ = touchable;
  setNeedUpdatePrimitive(true);
}

void UIView::setEffective(bool effective) {
  if (effective_ == effective) return;
  effective_ = effective;
  setNeedUpdatePrimitive(true);
}

void UIView::setSaveRatio(bool save) {
  if (saveRatio_ == save) return;
  saveRatio_ = save;
  setNeedUpdatePrimitive(true);
}

Rectangle UIView::zoomOutToGetTouchRect(const Rectangle& rect) const {
  if (!enableTouchHelper) return rect;
  // Grows around the centre: {10, 10, 40, 20} with factor 2 becomes {-10, 0, 80, 40}.
  const double width = rect.width * touchHelperParam, height = rect.height * touchHelperParam;
  return {rect.x - (width - rect.width) / 2, rect.y - (height - rect.height) / 2, width, height};
}

// ---- Layers and tests

uint32_t UIView::effectiveLayer() const {
  // The highest layer on the way to the root counts, so whatever lies in a dialog takes input at
  // least on the dialog's layer.
  uint32_t highest = layer;
  for (auto* view = parent_; view; view = view->parent_) highest = std::max(highest, view->layer);
  return highest;
}

bool UIView::isEffectiveLayer() const {
  auto* manager = UIViewManager::instance();
  return !manager || manager->isEffectiveLayer(effectiveLayer());
}

UIView* UIView::hitTest(Point2D point) {
  // Looks at this view's own flags only, not at those of its parents.
  return visible_ && touchable_ && touchRect().contains(point.x, point.y) ? this : nullptr;
}

// Leaves touchable_ out: a view that ignores taps can still take the wheel.
UIView* UIView::wheelTest(Point2D point) { return visible_ && touchRect().contains(point.x, point.y) ? this : nullptr; }

UIView* UIView::keyBoardTest() { return visible_ ? this : nullptr; }

// ---- The frame, showing

void UIView::update(double) {
  // The flag falls only if updatePrimitive clears it, so an override that skips the base step is
  // called again every frame.
  if (needUpdatePrimitive_) updatePrimitive();
}

void UIView::display() {
  // The message is formatted only on failure, not on each call.
  if (isDisplayed_) ReleaseAssert(false, fmt::format("[UIView][display] name:{} is already displayed.", name_));
  isDisplayed_ = true;
}

void UIView::dismiss() {
  if (!isDisplayed_) ReleaseAssert(false, fmt::format("[UIView][dismiss] name:{} is already dismissed.", name_));
  isDisplayed_ = false;
}

void UIView::attachToWindow() {
  auto* window = UIWindow::instance();
  if (!window || parent_) return;
  addToParent(window);
  // Comes after the link, so listeners already find the window. A view that had a parent before
  // sends no signal.
  displayComplete_.execute();
}

// ---- Handlers

UIView* UIView::getCallbackSprite() {
  auto* view = this;
  while (view && !view->haveCallbackFuncs) view = view->parent_;
  return view;
}

UIView* UIView::getMoleculeView() {
  auto* view = this;
  while (view && !view->isMolecule) view = view->parent_;
  return view;
}

bool UIView::invokeCallback(std::string_view handler) {
  auto* owner = getCallbackSprite();
  auto* entry = owner ? owner->handlers().find(handler) : nullptr;
  // The handler runs on the owner, with this widget as its argument.
  if (entry) entry->call(*owner, this);
  return entry != nullptr;
}

bool UIView::callbackPerSecond(std::string_view name, double value) {
  // No clock is involved: the values 5, 5, 6 under one name give true, false, true. The first
  // value of a name counts as a change.
  for (auto& [known, last] : perSecond_) {
    if (known != name) continue;
    if (last == value) return false;
    last = value;
    return true;
  }
  perSecond_.emplace_back(name, value);
  return true;
}

// ---- Tweens

std::optional<double> UIView::tweenField(TweenField field) const {
  switch (field) {
    case TweenField::alpha:
      return alpha();
    case TweenField::x:
      return x();
    case TweenField::y:
      return y();
    case TweenField::width:
      return width();
    case TweenField::scaleX:
      return scaleX();
    case TweenField::scaleY:
      return scaleY();
    case TweenField::alignPointX:
      return alignPointX();
    case TweenField::alignPointY:
      return alignPointY();
    default:
      return {};
  }
}

// Goes through the setters, so the anchor and the update flag stay right. x and alignPointX move
// the same thing; of two tweens on them the later write wins.
void UIView::setTweenField(TweenField field, double value) {
  switch (field) {
    case TweenField::alpha:
      return setAlpha(value);
    case TweenField::x:
      return setX(value);
    case TweenField::y:
      return setY(value);
    case TweenField::width:
      return setWidth(value);
    case TweenField::scaleX:
      return setScaleX(value);
    case TweenField::scaleY:
      return setScaleY(value);
    case TweenField::alignPointX:
      return setAlignPointX(value);
    case TweenField::alignPointY:
      return setAlignPointY(value);
    default:
      return;
  }
}

// ---- The attributes that every view reads

void UIView::setFromXml(const XmlNode& layout) {
  // isTrue is for switches that are off by default and isNotFalse for those that are on, so a
  // misspelt value gives the default.
  auto isTrue = [&](std::string_view name) { return layout.get(name) == "true"; };
  auto isNotFalse = [&](std::string_view name) { return layout.get(name) != "false"; };

  // Layout numbers are design units; addToParent applies the zoom later.
  setScreenAdaptRatio({1, 1});
  // A name given before the layout is read wins.
  if (name_.empty()) name_ = layout.get("name");
  info = layout.get("info");
  soundname = layout.get("soundname");
  enablesound = isNotFalse("enablesound");
  rectContribute = isNotFalse("rect");
  setVisible(isNotFalse("visible"));
  // A negative double cast straight to an unsigned type is undefined; by way of int64_t, -1
  // becomes 0xFFFFFFFF.
  if (layout.has("serialno")) serialNO = static_cast<uint32_t>(static_cast<int64_t>(layout.number("serialno")));
  setLayoutBorder(layout.get("layout"));
  if (isTrue("centerpos")) layoutBorder = CENTER_BORDER;
  setSaveRatio(isTrue("saveratio"));
  // An alpha attribute is enough to switch this on, even one of "1".
  useVisibility_ = isTrue("useVisibility") || !layout.get("alpha").empty() || configuration().ENABLE_ASSISTIVE_TOUCH;
  setAlpha(layout.number("alpha", 1));
  if (layout.get("layer") == "front") layer = UIViewManager::FRONT_LAYER;
  if (layout.get("layer") == "back") layer = UIViewManager::BACK_LAYER;
  // Comes last, so "dialog" wins over a "layer" attribute.
  if (isTrue("dialog")) layer = UIViewManager::DIALOG_LAYER;

  // A class may have placed or sized its instances itself.
  if (align_.x == 0) align_.x = layout.number("x");
  if (align_.y == 0) align_.y = layout.number("y");
  // Taken over without the anchor, which addToParent applies once the parent is known.
  rect_.x = align_.x;
  rect_.y = align_.y;
  if (rect_.width == 0) rect_.width = layout.number("width");
  if (rect_.height == 0) rect_.height = layout.number("height");
  // Follows the width and height because it replaces them.
  if (isTrue("fullscreen")) initRectFullScreen();
  if (isTrue("hfullscreen")) initRectFullScreen(true, false);
  if (isTrue("vfullscreen")) initRectFullScreen(false, true);

  // Stored directly: a 2D container's part of the display list keeps its own flag.
  if (!layout.get("touchable").empty()) touchable_ = isNotFalse("touchable");
  enableTouchHelper = isTrue("touchhelper");
  touchHelperParam = layout.number("touchhelperparam", DEFAULT_TOUCH_HELPER_PARAM);
  // rect_ and touchable_ were written past their setters, so the flag is raised here.
  setNeedUpdatePrimitive(true);
}

}  // namespace karvo
