#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "media/display/Geometry2D.h"
#include "media/display/Picture.h"

namespace karvo {

class DisplayGroup;
class DisplayNode;
struct PointerEvent;
using DisplayPtr = std::shared_ptr<DisplayNode>;

// A flat piece of what a node shows: part of a picture, or a colour where there is no picture.
struct DisplayPiece {
  Rectangle area;               // in the node's units
  PicturePtr picture;           // null: plain colour
  Rectangle source;             // in the picture's pixels
  uint32_t color = 0xFFFFFFFF;  // 0xRRGGBBAA, multiplies the picture
  bool isExact = false;         // drawn by dots for this size, so it must land on whole pixels
  bool isSmooth = true;         // enlarged, its dots run into each other; else they stay squares
};

// How many pixels one of a node's units takes.
struct DisplayScale {
  double x = 1;
  double y = 1;
  // While a size changes from frame to frame, what was drawn for another size will do; see ScaledPicture.
  bool mayWait = false;
};

// A thing in the 2D display list. The list is drawn above the GPU picture, later children on top.
// Lengths are in the parent's units, angles in degrees, clockwise, about the node's own origin.
class DisplayNode : public std::enable_shared_from_this<DisplayNode> {
 public:
  DisplayNode() = default;
  virtual ~DisplayNode();
  DisplayNode(const DisplayNode&) = delete;
  DisplayNode& operator=(const DisplayNode&) = delete;

  DisplayGroup* parent() const { return parent_; }
  void removeFromParent();

  double x() const { return x_; }
  double y() const { return y_; }
  double scaleX() const { return scaleX_; }
  double scaleY() const { return scaleY_; }
  double rotation() const { return rotation_; }
  double alpha() const { return alpha_; }
  bool isVisible() const { return isVisible_; }

  void setX(double x) { setPosition(x, y_); }
  void setY(double y) { setPosition(x_, y); }
  void setPosition(double x, double y);
  // A negative scale mirrors about the origin.
  void setScaleX(double scale) { setScale(scale, scaleY_); }
  void setScaleY(double scale) { setScale(scaleX_, scale); }
  void setScale(double x, double y);
  void setRotation(double degrees);
  void setAlpha(double alpha);
  void setVisible(bool isVisible);

  // Size of the content as the parent sees it, hidden and masked parts included. Writing it rescales
  // the node and keeps a mirrored one mirrored; a node without content ignores it.
  double width() const { return bounds().width; }
  double height() const { return bounds().height; }
  void setWidth(double width);
  void setHeight(double height);

  virtual Rectangle ownBounds() const { return {}; }  // in the node's own units
  Rectangle bounds() const;                           // in the parent's units
  const Matrix2D& matrix() const;                     // from own units to the parent's
  Matrix2D stageMatrix() const;                       // … to those of the topmost node above

  // Shows only what lies under the other node, which is itself not drawn any more. It moves with its own
  // parent, or with this node while it has none.
  const DisplayPtr& mask() const { return mask_; }
  void setMask(DisplayPtr mask);
  bool isMask() const { return masked_ != nullptr; }

  // Whether taps reach the node and what is below it; taps pass through one that is not touchable.
  bool isTouchable() const { return isTouchable_; }
  void setTouchable(bool isTouchable) { isTouchable_ = isTouchable; }
  // A tap on the node, or on anything in it that has no such function itself.
  std::function<void()> onTap;
  // The topmost visible, touchable node that shows something at the point, in own units; or null.
  virtual DisplayNode* hitTest(Point2D own);
  // Presses, drags and releases that began on the node, in own units; true for a node that wants them.
  virtual bool handlePointer(const PointerEvent&, Point2D) { return false; }

  // What the node itself shows. It appends `pieceCount` pieces, whose number may only change together with
  // changedShape().
  virtual size_t pieceCount() const { return 0; }
  virtual void appendPieces(const DisplayScale&, std::vector<DisplayPiece>&) {}
  virtual const std::vector<DisplayPtr>* childNodes() const { return nullptr; }
  // What the node covers as a mask, in own units.
  virtual void appendOutlines(Outlines& outlines) const;
  virtual bool covers(Point2D own) const { return ownBounds().contains(own.x, own.y); }

 protected:
  void changedPlace();  // where it is, how large, or its alpha or colours
  void changedShape();  // number of pieces, children, visibility, masks
  // Whether its mask leaves the point out, in own units.
  bool isMaskedAt(Point2D own) const;

 private:
  friend class DisplayGroup;
  friend class DisplayRenderer;
  void dropMask();

  DisplayGroup* parent_ = nullptr;
  double x_ = 0, y_ = 0, scaleX_ = 1, scaleY_ = 1, rotation_ = 0, alpha_ = 1;
  mutable Matrix2D matrix_;
  mutable bool hasMatrix_ = true;
  bool isVisible_ = true;
  bool isTouchable_ = true;
  bool isMoved_ = true;      // this node's place changed since it was drawn
  bool hasMoved_ = false;    // … that of some node below
  bool isReshaped_ = false;  // the shape of the list changed here or below
  DisplayPtr mask_;
  DisplayNode* masked_ = nullptr;  // the node that this one is the mask of
  // The renderer's notes: where its quads are, and what clips it where it has a mask.
  uint32_t firstQuad_ = 0;
  uint32_t clip_ = 0;
};

// A node with children.
class DisplayGroup : public DisplayNode {
 public:
  ~DisplayGroup() override;

  // Takes the node from its old parent. Without an index it goes on top; an index beyond the end is the end.
  void add(DisplayPtr node);
  void insert(DisplayPtr node, size_t index);
  void remove(DisplayNode& node);
  void removeAll();

  const std::vector<DisplayPtr>& children() const { return children_; }
  size_t size() const { return children_.size(); }
  bool contains(const DisplayNode& node) const;  // at any depth; a group contains itself
  // -1 when it is not a child.
  int indexOf(const DisplayNode& node) const;

  Rectangle ownBounds() const override;
  DisplayNode* hitTest(Point2D own) override;
  const std::vector<DisplayPtr>* childNodes() const override { return &children_; }

 private:
  friend class DisplayNode;
  static void release(DisplayNode& child);

  std::vector<DisplayPtr> children_;
};

// Draws a node as it is, its own place left out, into a transparent image with premultiplied alpha.
Image drawToImage(DisplayNode& node, int width, int height, const Matrix2D& matrix = {});

}  // namespace karvo
