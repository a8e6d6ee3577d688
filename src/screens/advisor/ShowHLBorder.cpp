/*
 * Places an arrow at a given rectangle and swings it there until the view is disposed.
 * startLoading() fetches the pictures, onloadResourcesCompleted() builds the layout, picks one
 * arrow and puts the view on the window, and update() then moves that arrow inside the view.
 * place() makes the choice for both, so position and direction of swing agree.
 */
#include "screens/advisor/ShowHLBorder.h"

#include <algorithm>
#include <cmath>

#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

namespace {

constexpr double size = 101, swing = 10, swingSeconds = 0.8;
constexpr std::pair<const char*, const char*> pictures[] = {{"HL_Headler", "assets/baseui/gamestep/HL_Head1.png"},
                                                            {"HL_Head", "assets/baseui/gamestep/HL_Head2.png"},
                                                            {"HL_Head_left", "assets/baseui/gamestep/HL_Head3.png"}};

}  // namespace

// By its picture: where it stands, in the control's sizes and its own, and which way it sets out.
struct ShowHLBorder::Place {
  const char* picture;
  Point2D onControl, onArrow;
  Point2D away;
};

// The right side goes first when it was asked for. Otherwise the control's top edge decides: on a
// screen 640 high, y = 400 gets the arrow above it, and y = 320 still gets the one below.
const ShowHLBorder::Place& ShowHLBorder::place() const {
  static const Place below{"headler", {0.5, 1}, {0.5, 0}, {0, 1}}, above{"head", {0.5, 0}, {0.5, 1}, {0, -1}},
      right{"head_left", {1, 0.5}, {0, 0.5}, {1, 0}};
  const auto* window = UIWindow::instance();
  if (isFromRight_) return right;
  return control_.y > window->defaultScreenResolution().y / 2 ? above : below;
}

ShowHLBorder::ShowHLBorder(const Rectangle& control, bool isFromRight) : control_(control), isFromRight_(isFromRight) {
  layer = UIViewManager::WAITING_LAYER;
}

void ShowHLBorder::startLoading() {
  std::vector<UIViewResource> files;
  for (const auto& [key, url] : pictures) files.push_back({key, url});
  loadResources(files);
}

void ShowHLBorder::onloadResourcesCompleted() {
  // Loading may end after the view was disposed; it must not come onto the window then.
  if (disposed()) return;
  for (const auto& [key, url] : pictures) addResource(key, getBitmapDataResource(key));
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::HL_BORDER));
  const Place& at = place();
  arrow_ = &this->at(at.picture);
  arrow_->setVisible(true);
  // At the nearest point of its way it touches the control's edge.
  const Point2D screen = UIWindow::instance()->defaultScreenResolution();
  // The same sum for either axis. For a control at y = 100, 40 high, with the arrow below, it
  // gives 100 + 40 - 0 + 10 = 150; a swing of -10 then reaches the edge at 140. The clamp keeps
  // the resting arrow on the screen, even if it must cover the control.
  const auto one = [&](double start, double length, double onControl, double onArrow, double away, double most) {
    return std::clamp(start + length * onControl - size * onArrow + away * swing, 0.0, most - size);
  };
  setX(one(control_.x, control_.width, at.onControl.x, at.onArrow.x, at.away.x, screen.x));
  setY(one(control_.y, control_.height, at.onControl.y, at.onArrow.y, at.away.y, screen.y));
  UIWindow::instance()->addChild(shared_from_this());
}

void ShowHLBorder::update(double seconds) {
  // Null until the layout is built.
  if (arrow_) {
    // Out and back, at an even pace.
    time_ = std::fmod(time_ + seconds, 2 * swingSeconds);
    // The half phase added lets the swing start in the middle: offset 0 at 0 s, 10 at 0.4 s, 0
    // again at 0.8 s and -10 at 1.2 s.
    const double phase = std::fmod(time_ / swingSeconds + 0.5, 2.0);
    const double offset = swing * (phase < 1 ? 2 * phase - 1 : 3 - 2 * phase);
    const Point2D away = place().away;
    arrow_->setX(getAdaptX(away.x * offset));
    arrow_->setY(getAdaptY(away.y * offset));
  }
  UIViewContainer2D::update(seconds);
}

}  // namespace karvo
