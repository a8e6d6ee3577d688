#pragma once

#include <array>
#include <optional>

#include "media/display/DisplayNode.h"

namespace karvo {

// Vector drawing, smooth at every scale. Colours are 0xRRGGBB. What is drawn is filled with the fill that
// was set last and outlined with the line that was set last; both are off at first.
class DisplayShape : public DisplayNode {
 public:
  void clear();
  void setFill(uint32_t rgb, double alpha = 1);
  void setNoFill() { fill_.reset(); }
  // The thickness is in own units; 0 is as thin as a pixel.
  void setLine(double thickness, uint32_t rgb, double alpha = 1);
  void setNoLine() { line_.reset(); }

  void rectangle(double x, double y, double width, double height);
  // Radii from the top left, clockwise: top left, top right, bottom right, bottom left.
  void rectangle(double x, double y, double width, double height, const std::array<double, 4>& radii);
  // The corners are quarters of an ellipse of this size.
  void roundRectangle(double x, double y, double width, double height, double ellipseWidth, double ellipseHeight);
  void circle(double x, double y, double radius);
  void ellipse(double x, double y, double width, double height);  // inside this rectangle
  void polygon(std::vector<Point2D> points);
  // Lines from point to point; the figure is filled when it is finished by another figure or at the end.
  void moveTo(double x, double y);
  void lineTo(double x, double y);

  Rectangle ownBounds() const override;
  DisplayNode* hitTest(Point2D own) override;
  size_t pieceCount() const override;
  void appendPieces(const DisplayScale& scale, std::vector<DisplayPiece>& pieces) override;
  void appendOutlines(Outlines& outlines) const override;
  bool covers(Point2D own) const override;

 private:
  struct Ink {
    uint32_t color = 0;  // 0xRRGGBBAA
    double thickness = 0;
  };
  struct Figure {
    std::vector<Point2D> points;
    std::optional<Ink> fill, line;
    bool isClosed = true;
    bool isRectangle = false;  // upright and plain: needs no drawing by dots
  };
  struct Drawn;

  void add(std::vector<Point2D> points, bool isRectangle = false);
  bool isPlain() const;

  std::vector<Figure> figures_;
  std::optional<Ink> fill_, line_;
  bool isOpen_ = false;  // the last figure still takes lines
  std::shared_ptr<Drawn> drawn_;
};

}  // namespace karvo
