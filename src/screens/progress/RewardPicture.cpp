/*
 * Scales a reward's picture to fit a box without changing its shape, then loads it into a view at
 * that size.
 */
#include "screens/progress/RewardPicture.h"

#include <algorithm>

#include "lobby/progress/RewardKinds.h"
#include "ui/display/UIImage2D.h"

namespace karvo {

Point2D pictureSize(const RewardKind& kind, Point2D box) {
  // The tighter side sets the factor: a 200 by 100 picture in a 60 by 60 box is scaled by 0.3, to
  // 60 by 30.
  return Point2D(kind.width, kind.height) * std::min(box.x / kind.width, box.y / kind.height);
}

void showReward(UIImage2D& view, const RewardKind& kind, uint32_t id, Point2D box) {
  const Point2D size = box.x > 0 ? pictureSize(kind, box) : Point2D(kind.width, kind.height);
  view.setXmlWidth(size.x);
  view.setXmlHeight(size.y);
  const std::string picture = kind.pictureOf(id);
  view.loadImage(picture, "assets/" + picture, {}, true);
}

}  // namespace karvo
