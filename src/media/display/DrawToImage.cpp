/*
 * Draws a node and all below it into an image in memory, with the quads and premultiplied blending
 * that the GPU path uses too. drawToImage() sets up the clip and matrices, drawNode() walks the
 * tree and narrows the clip at masks, and drawQuad() paints each piece. Pieces that match the
 * pixels exactly take the short way through copyQuad(); others are traced back from each pixel and
 * sampled.
 */
#include "media/display/Clipping.h"
#include "media/display/DisplayNode.h"
#include "media/display/PieceQuad.h"

namespace karvo {

namespace {

struct Color4 {
  double channel[4] = {0, 0, 0, 0};
};

// The pixel about (x, y), smooth between the neighbours; beyond the edges it is the edge.
Color4 sample(const Image& image, double x, double y) {
  Color4 result;
  // Dots have their centres at halves: 3.5 is dot 3 alone, 4.0 is half dot 3 and half dot 4.
  x -= 0.5;
  y -= 0.5;
  const int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
  const double partX = x - left, partY = y - top;
  for (int dy = 0; dy < 2; ++dy) {
    for (int dx = 0; dx < 2; ++dx) {
      double weight = (dx ? partX : 1 - partX) * (dy ? partY : 1 - partY);
      if (weight == 0) continue;
      const uint8_t* p = image.at(std::clamp(left + dx, 0, image.width - 1), std::clamp(top + dy, 0, image.height - 1));
      for (int i = 0; i < 4; ++i) result.channel[i] += weight * p[i];
    }
  }
  return result;
}

// One dot of the picture for each pixel, in its own colours: what texts and most bitmaps are.
bool isCopy(const PieceQuad& quad, const Clipping& clipping) {
  auto isWhole = [](double value) { return value == std::floor(value); };
  const Point2D size = quad.corners[3] - quad.corners[0];
  return quad.picture && !clipping.coverage && quad.color == std::array<uint8_t, 4>{255, 255, 255, 255} &&
         quad.corners[1].y == quad.corners[0].y && quad.corners[2].x == quad.corners[0].x &&
         size == Point2D{quad.source.width, quad.source.height} && isWhole(quad.source.x) && isWhole(quad.source.y) &&
         isWhole(quad.corners[0].x) && isWhole(quad.corners[0].y);
}

void copyQuad(Image& image, const PieceQuad& quad, const Rectangle& bounds) {
  const auto left = static_cast<int>(bounds.x), top = static_cast<int>(bounds.y);
  // From image pixels to picture dots: a quad at 10 with source x 4 gives -6, so pixel 12 reads
  // dot 6.
  const int fromX = static_cast<int>(quad.source.x - quad.corners[0].x),
            fromY = static_cast<int>(quad.source.y - quad.corners[0].y);
  for (int y = top; y < top + static_cast<int>(bounds.height); ++y) {
    const uint8_t* from = quad.picture->image().at(left + fromX, y + fromY);
    uint8_t* to = image.at(left, y);
    for (int i = 0; i < static_cast<int>(bounds.width) * 4; i += 4) {
      const int rest = 255 - from[i + 3];
      // A dot with alpha 0 leaves the pixel alone. The 127 rounds the division, and the limit
      // holds colours brighter than their alpha.
      for (int k = i; rest < 255 && k < i + 4; ++k) {
        to[k] = static_cast<uint8_t>(std::min(255, from[k] + (to[k] * rest + 127) / 255));
      }
    }
  }
}

// Where smooth sampling must look so that an enlarged dot stays a square, whose edge is a pixel soft. `step` is how
// many dots a pixel covers.
double squareDot(double at, double step) {
  const double edge = std::round(at);
  return edge + std::clamp((at - edge) / std::min(step, 1.0), -0.5, 0.5);
}

void drawQuad(Image& image, const PieceQuad& quad, const Clipping& clipping) {
  Rectangle bounds = intersect(quad.bounds(), clipping.frame);
  if (isEmpty(bounds)) return;
  if (isCopy(quad, clipping)) {
    copyQuad(image, quad, bounds);
    return;
  }
  // From pixels to the unit square over the quad.
  Matrix2D back = quad.unitMatrix().inverse();
  // A quad pressed flat has no way back from its pixels and covers none.
  if (back == Matrix2D{0, 0, 0, 0, 0, 0}) return;
  // Dots passed for one pixel across and one down together, like fwidth() in the shader: 10 dots
  // over 40 upright pixels give 0.25.
  const double stepX = (std::abs(back.a) + std::abs(back.c)) * quad.source.width;
  const double stepY = (std::abs(back.b) + std::abs(back.d)) * quad.source.height;
  const int left = static_cast<int>(std::floor(bounds.x)), top = static_cast<int>(std::floor(bounds.y));
  const int right = static_cast<int>(std::ceil(bounds.right())), bottom = static_cast<int>(std::ceil(bounds.bottom()));
  for (int y = top; y < bottom; ++y) {
    for (int x = left; x < right; ++x) {
      // The centre of the pixel decides. The far edges are excluded, so two quads side by side do
      // not both paint a pixel on their common edge.
      Point2D unit = back * Point2D{x + 0.5, y + 0.5};
      if (unit.x < 0 || unit.y < 0 || unit.x >= 1 || unit.y >= 1) continue;
      // Without a picture the dot is white, and the quad's colour shows as it is.
      Color4 color{{255, 255, 255, 255}};
      if (quad.picture) {
        double dotX = quad.source.x + unit.x * quad.source.width, dotY = quad.source.y + unit.y * quad.source.height;
        if (quad.dots == PieceQuad::Dots::SQUARE) {
          dotX = squareDot(dotX, stepX);
          dotY = squareDot(dotY, stepY);
        }
        color = sample(quad.picture->image(), dotX, dotY);
      }
      double cover = clipping.at(x, y);
      uint8_t* to = image.at(x, y);
      // Coverage weighs both the colour and what it hides, so half coverage keeps half of what was
      // there.
      double alpha = color.channel[3] / 255 * quad.color[3] / 255 * cover;
      for (int i = 0; i < 4; ++i) {
        double from = color.channel[i] * quad.color[i] / 255 * cover;
        to[i] = static_cast<uint8_t>(std::min(255.0, std::round(from + to[i] * (1 - alpha))));
      }
    }
  }
}

// The clip is passed by value, so a mask narrows it for this node and its children but not for
// siblings. The list of pieces is shared to save memory; it is used up before the children refill
// it.
void drawNode(DisplayNode& node, const Matrix2D& world, const Matrix2D& stage, double alpha, Clipping clipping,
              Image& image, std::vector<DisplayPiece>& pieces) {
  if (node.mask()) clipping = clip(clipping, *node.mask(), maskMatrix(node, world, stage));
  if (isEmpty(clipping.frame)) return;
  pieces.clear();
  node.appendPieces({world.lengthX(), world.lengthY(), false}, pieces);
  for (auto& piece : pieces) drawQuad(image, PieceQuad(piece, world, alpha), clipping);
  if (!node.childNodes()) return;
  for (auto& child : *node.childNodes()) {
    // Tested for children only: the node that was asked for is drawn even if it is hidden or a
    // mask itself.
    if (!child->isVisible() || child->isMask()) continue;
    drawNode(*child, world * child->matrix(), stage, alpha * child->alpha(), clipping, image, pieces);
  }
}

}  // namespace

// The given matrix replaces the node's own, and its own alpha is left out. Negative sizes count as
// 0.
Image drawToImage(DisplayNode& node, int width, int height, const Matrix2D& matrix) {
  Image image(std::max(0, width), std::max(0, height));
  std::vector<DisplayPiece> pieces;
  Clipping whole{{0, 0, static_cast<double>(image.width), static_cast<double>(image.height)}, nullptr};
  // Masks are placed from the top of the tree that the node is in.
  drawNode(node, matrix, matrix * node.stageMatrix().inverse(), 1, whole, image, pieces);
  return image;
}

}  // namespace karvo
