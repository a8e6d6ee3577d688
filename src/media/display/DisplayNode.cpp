/*
 * Keeps the tree of 2D nodes: their places, masks, hit tests and the marks that say what changed.
 * Setters end in changedPlace() or changedShape(), which mark the ancestors up to the top or to a
 * mask, where the masked node is marked instead. Parents own their children and nodes own their
 * masks through shared pointers, while the links back are raw, so each removal has to clear them.
 * Matrices are computed when asked for.
 */
#include "media/display/DisplayNode.h"

#include <numbers>
#include <stdexcept>

namespace karvo {

DisplayNode::~DisplayNode() { dropMask(); }

void DisplayNode::dropMask() {
  if (!mask_) return;
  // Cleared first, so that changedShape() climbs through the mask's own parents and no longer ends
  // at this node.
  mask_->masked_ = nullptr;
  // Where it has a place of its own in the list, it shows again.
  mask_->changedShape();
  mask_ = nullptr;
}

void DisplayNode::removeFromParent() {
  if (parent_) parent_->remove(*this);
}

// Marks the ancestors until one is already marked, since those above it were marked along with it.
// At a mask the climb ends: a move in or of a mask changes what its node shows, so that node
// counts as reshaped.
void DisplayNode::changedPlace() {
  isMoved_ = true;
  DisplayNode* top = this;
  for (auto* node = parent_; node; node = node->parent_) {
    if (top->masked_) break;
    top = node;
    if (node->hasMoved_) return;
    node->hasMoved_ = true;
  }
  if (top->masked_ && !top->masked_->isReshaped_) top->masked_->changedShape();
}

void DisplayNode::changedShape() {
  isReshaped_ = true;
  DisplayNode* top = this;
  for (auto* node = parent_; node; node = node->parent_) {
    if (top->masked_) break;
    top = node;
    if (node->isReshaped_) return;
    node->isReshaped_ = true;
  }
  // The mark is set before this step and tested here, which also ends the recursion where two
  // nodes mask each other.
  if (top->masked_ && !top->masked_->isReshaped_) top->masked_->changedShape();
}

void DisplayNode::setPosition(double x, double y) {
  if ((x == x_ && y == y_) || !std::isfinite(x) || !std::isfinite(y)) return;
  x_ = x;
  y_ = y;
  // The place is written straight into the matrix, so a mere move needs no new sine and cosine.
  matrix_.tx = x;
  matrix_.ty = y;
  changedPlace();
}

void DisplayNode::setScale(double x, double y) {
  if ((x == scaleX_ && y == scaleY_) || !std::isfinite(x) || !std::isfinite(y)) return;
  scaleX_ = x;
  scaleY_ = y;
  hasMatrix_ = false;
  changedPlace();
}

void DisplayNode::setRotation(double degrees) {
  if (degrees == rotation_ || !std::isfinite(degrees)) return;
  rotation_ = degrees;
  hasMatrix_ = false;
  changedPlace();
}

void DisplayNode::setAlpha(double alpha) {
  // NaN and both infinities become 0.
  alpha = std::isfinite(alpha) ? std::clamp(alpha, 0.0, 1.0) : 0;
  if (alpha == alpha_) return;
  alpha_ = alpha;
  changedPlace();
}

void DisplayNode::setVisible(bool isVisible) {
  if (isVisible == isVisible_) return;
  isVisible_ = isVisible;
  changedShape();
}

void DisplayNode::setWidth(double width) {
  double own = ownBounds().width;
  // Own width 50 at scale -1 set to 100 gives 100 / 50 = 2, and with the old sign -2.
  if (own > 0) setScaleX(std::copysign(width / own, scaleX_));
}

void DisplayNode::setHeight(double height) {
  double own = ownBounds().height;
  if (own > 0) setScaleY(std::copysign(height / own, scaleY_));
}

const Matrix2D& DisplayNode::matrix() const {
  if (!hasMatrix_) {
    double radians = rotation_ * std::numbers::pi / 180;
    // No rotation skips the trigonometry. The product scales first, then turns, then places.
    double cosine = rotation_ == 0 ? 1 : std::cos(radians), sine = rotation_ == 0 ? 0 : std::sin(radians);
    matrix_ = {cosine * scaleX_, sine * scaleX_, -sine * scaleY_, cosine * scaleY_, x_, y_};
    hasMatrix_ = true;
  }
  return matrix_;
}

Matrix2D DisplayNode::stageMatrix() const {
  Matrix2D result = matrix();
  for (auto* node = parent_; node; node = node->parent_) result = node->matrix() * result;
  return result;
}

Rectangle DisplayNode::bounds() const {
  Rectangle own = ownBounds();
  return isEmpty(own) ? Rectangle{x_, y_, 0, 0} : matrix().around(own);
}

void DisplayNode::setMask(DisplayPtr mask) {
  if (mask == mask_) return;
  if (mask.get() == this) throw std::invalid_argument("A node cannot be its own mask.");
  dropMask();
  // A mask serves one node at a time, so its former node loses it and must be redrawn without it.
  if (mask && mask->masked_) {
    DisplayNode& other = *mask->masked_;
    other.dropMask();
    other.changedShape();
  }
  mask_ = std::move(mask);
  if (mask_) {
    // From where it stood it goes.
    mask_->changedShape();
    // Set after changedShape(), which would otherwise stop at this node and leave the mask's old
    // parents unmarked.
    mask_->masked_ = this;
  }
  changedShape();
}

bool DisplayNode::isMaskedAt(Point2D own) const {
  if (!mask_) return false;
  // A mask with a parent is reached by way of the topmost node's units. One without a parent lies
  // directly in this node's units: placed at x 10, it sees the point 25 as 15. This matches
  // maskMatrix().
  return !mask_->covers(mask_->parent() ? mask_->stageMatrix().inverse() * (stageMatrix() * own)
                                        : mask_->matrix().inverse() * own);
}

DisplayNode* DisplayNode::hitTest(Point2D own) {
  return isVisible_ && isTouchable_ && !masked_ && ownBounds().contains(own.x, own.y) ? this : nullptr;
}

void DisplayNode::appendOutlines(Outlines& outlines) const {
  Rectangle r = ownBounds();
  // The corners go round in order, the form that isRectangle() recognises.
  if (!isEmpty(r)) outlines.push_back({{r.x, r.y}, {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}});
}

DisplayGroup::~DisplayGroup() {
  // Children may be held elsewhere and outlive the group, so their parent pointer must not stay
  // behind.
  for (auto& child : children_) release(*child);
}

void DisplayGroup::release(DisplayNode& child) {
  child.parent_ = nullptr;
  // A mask without a parent stands where its node does.
  if (child.masked_) child.changedShape();
}

void DisplayGroup::add(DisplayPtr node) { insert(std::move(node), children_.size()); }

void DisplayGroup::insert(DisplayPtr node, size_t index) {
  if (!node) return;
  // Walking up from here finds the node if it is this group or one above it, which would close a
  // loop.
  for (DisplayNode* above = this; above; above = above->parent_) {
    if (above == node.get()) throw std::invalid_argument("A node cannot be put into itself.");
  }
  // Done before the index is used, so within one group the index counts without the node: A put at
  // 1 in A, B, C gives B, A, C.
  node->removeFromParent();
  node->parent_ = this;
  DisplayNode& added = *node;
  children_.insert(children_.begin() + static_cast<ptrdiff_t>(std::min(index, children_.size())), std::move(node));
  added.changedShape();
}

void DisplayGroup::remove(DisplayNode& node) {
  int index = indexOf(node);
  if (index < 0) return;
  // The caller may hold the node only through this list.
  DisplayPtr going = children_[index];
  children_.erase(children_.begin() + index);
  release(*going);
  changedShape();
}

void DisplayGroup::removeAll() {
  if (children_.empty()) return;
  // The list is emptied before the children are released, so the marking that release() may set
  // off finds them gone. They are kept alive until the end.
  auto going = std::move(children_);
  children_.clear();
  for (auto& child : going) release(*child);
  changedShape();
}

bool DisplayGroup::contains(const DisplayNode& node) const {
  const DisplayNode* above = &node;
  while (above && above != this) above = above->parent();
  return above != nullptr;
}

int DisplayGroup::indexOf(const DisplayNode& node) const {
  if (node.parent_ != this) return -1;
  auto found =
      std::find_if(children_.begin(), children_.end(), [&](const auto& child) { return child.get() == &node; });
  // The parent check above means that the search finds the node.
  return static_cast<int>(found - children_.begin());
}

Rectangle DisplayGroup::ownBounds() const {
  Rectangle result;
  // Hidden children and masks count too.
  for (auto& child : children_) result = unite(result, child->bounds());
  return result;
}

DisplayNode* DisplayGroup::hitTest(Point2D own) {
  if (!isVisible_ || !isTouchable_ || masked_) return nullptr;
  // That of any other group was looked at by the group above.
  if (!parent() && isMaskedAt(own)) return nullptr;
  // From the last child down, because later ones are drawn on top.
  for (size_t i = children_.size(); i-- > 0;) {
    auto& child = *children_[i];
    Matrix2D back = child.matrix().inverse();
    // A node scaled to nothing shows nothing.
    if (back == Matrix2D{0, 0, 0, 0, 0, 0}) continue;
    Point2D below = back * own;
    // The mask is tested here for the child, in the child's units, so a masked-out child lets the
    // tap reach those beneath it.
    if (child.isMaskedAt(below)) continue;
    if (auto* hit = child.hitTest(below)) return hit;
  }
  return nullptr;
}

}  // namespace karvo
