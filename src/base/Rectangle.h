/*
 * An axis-aligned rectangle given by its corner and size.
 */
#pragma once

namespace karvo {

struct Rectangle {
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;

  double right() const { return x + width; }
  double bottom() const { return y + height; }
  // The right and bottom edges are outside: with x 10 and width 5, 10 is in and 15 is not. An
  // empty rectangle contains nothing.
  bool contains(double px, double py) const { return px >= x && px < right() && py >= y && py < bottom(); }
  bool operator==(const Rectangle&) const = default;
};

}  // namespace karvo
