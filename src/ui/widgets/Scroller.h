#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

#include "media/display/Geometry2D.h"
#include "ui/animation/TweenTarget.h"
#include "ui/events/UIEventDispatcher.h"

namespace karvo {

class Tween;

enum class ScrollPolicy : uint8_t {
  AUTO,  // drags where there is more than fits
  ON,
  OFF,
};

// Turns the drag of one finger into two scroll positions, with throws, elastic edges, pages and endless rings. It
// draws nothing: its host feeds it touches and frames, and moves its content when it hears of a step.
//
// Positions are pixels, like touches; they grow when the finger moves left or up. Speeds are pixels a millisecond,
// durations seconds.
class Scroller : public UIEventDispatcher, public TweenTarget {
 public:
  static constexpr size_t MAXIMUM_SAVED_VELOCITY_COUNT = 4;
  static constexpr double EXTRA_FRICTION = 0.95;       // beyond the ends
  static constexpr double THROW_SLOW_FACTOR = 0.5;     // of the release speed
  static constexpr double FRICTION = 0.998;            // left of the speed after each millisecond
  static constexpr double MINIMUM_DRAG_DISTANCE = 10;  // design units
  static constexpr double MINIMUM_PAGE_VELOCITY = 5;   // pixels a second
  static constexpr double MINIMUM_VELOCITY = 0.02;     // design units a millisecond, like the next
  static constexpr double MAXIMUM_PIXELS_PER_MS = 1;

  enum Direction { HORIZONTAL, VERTICAL };

  // One of the two directions. Hosts read it; only the scroller writes.
  struct Axis {
    double position = 0;
    double min = 0;
    double max = 0;
    double viewport = 0;  // what is seen at once; also the length of a page
    int pageIndex = 0;
    int pageCnt = 0;
    ScrollPolicy policy = ScrollPolicy::AUTO;
    bool looped = false;
    bool isDragging = false;
    bool dragHappened = false;  // the finger moved more than 10 design units
    bool happened = false;      // … more than a pixel
    double ratio = 1;           // pixels of a design unit

    double range() const { return max - min; }
    double content() const { return max - min + viewport; }
    double pagePos() const { return static_cast<int64_t>(viewport * pageIndex); }
    bool isStopped() const { return !isDragging && !autoScroll; }

   private:
    friend class Scroller;
    bool mayDrag() const { return policy == ScrollPolicy::ON || (policy == ScrollPolicy::AUTO && range() > 0); }
    double inRange(double at) const { return at < min ? min : at > max ? max : at; }
    void setContent(double length) { max = min + (length > viewport ? length - viewport : 0); }

    double offsetV = 1;  // the finger moves so many times further than the content
    double startTouch = 0, currentTouch = 0, previousTouch = 0, startPosition = 0;
    double velocity = 0;
    std::array<double, MAXIMUM_SAVED_VELOCITY_COUNT> saved{};  // older velocities, the newest first
    size_t savedCount = 0;
    std::shared_ptr<Tween> autoScroll;
    double target = 0;  // where that goes
  };

  Scroller();
  ~Scroller() override;

  const Axis& axis(Direction direction) const { return axes_[direction]; }
  const Axis& horizontal() const { return axes_[HORIZONTAL]; }
  const Axis& vertical() const { return axes_[VERTICAL]; }

  // ---- Set-up. Call it again without a viewport whenever the content changes its size.
  void init(const std::optional<Rectangle>& viewport, const std::optional<Rectangle>& content,
            int horizontalPageCnt = 0, int verticalPageCnt = 0);
  // The length of the content alone; the range follows.
  void setContentWidth(double width) { axes_[HORIZONTAL].setContent(width); }
  void setContentHeight(double height) { axes_[VERTICAL].setContent(height); }
  void setPolicy(Direction direction, ScrollPolicy policy) { axes_[direction].policy = policy; }
  void setLooped(Direction direction, bool looped) { axes_[direction].looped = looped; }
  void setScrollOffsetV(Direction direction, double divisor) { axes_[direction].offsetV = divisor; }
  bool snapToPages = false;
  bool hasElasticEdges = true;
  void screenAdapt(double horizontalRatio, double verticalRatio);
  void dispose() { stopScrolling(); }

  // ---- Input
  void onTouchBegan(Point2D point);
  void onTouchMoved(Point2D point);
  void onTouchEnd();
  void update();  // once a frame
  // A step of the mouse wheel, in design units; the content glides there.
  void onWheel(Direction direction, double distance);

  // ---- Reading
  bool isStopped() const { return horizontal().isStopped() && vertical().isStopped(); }
  double horizontalScrollPosition() const { return horizontal().position; }
  double verticalScrollPosition() const { return vertical().position; }
  int horizontalPageIndex() const { return horizontal().pageIndex; }
  int verticalPageIndex() const { return vertical().pageIndex; }
  // The finger has moved the content, or caught it in its flight.
  bool isMovedByTouch() const;
  bool horizontalDragHappened() const { return horizontal().dragHappened; }
  bool verticalDragHappened() const { return vertical().dragHappened; }
  // For who has dealt with a small movement already.
  void setHappened(Direction direction, bool happened) { axes_[direction].happened = happened; }

  // ---- Moving by program. Throws std::invalid_argument for a position that is no number.
  void setScrollPosition(Direction direction, double position);
  void setHorizontalScrollPosition(double position) { setScrollPosition(HORIZONTAL, position); }
  void setVerticalScrollPosition(double position) { setScrollPosition(VERTICAL, position); }
  // At once, whatever the range. An index of -1 leaves its direction alone.
  void setToPage(int horizontalIndex = -1, int verticalIndex = -1);
  void throwToPage(int horizontalIndex = -1, int verticalIndex = -1, double seconds = 0.5);
  void throwTo(std::optional<double> horizontal, std::optional<double> vertical, double seconds = 0.5);
  void throwHorizontally(double velocity) { throwAxis(HORIZONTAL, velocity); }
  // Ends throws where they are, without a further event.
  void stopScrolling();
  void resetPosition(double x = 0, double y = 0);
  // The same without stopping anything.
  void resetPositionAndRecordScroll(double x = 0, double y = 0);
  // Shifts the position under a running drag or throw, which carries on undisturbed.
  void changeScrollPosition(Direction direction, double delta);
  void changeVerticalScrollPosition(double delta) { changeScrollPosition(VERTICAL, delta); }
  // The part of a vertical step that stays in range.
  double getValidDelta(double delta) const;

  std::optional<double> tweenField(TweenField field) const override;
  void setTweenField(TweenField field, double value) override;

 private:
  Axis& other(Direction direction) { return axes_[direction == HORIZONTAL ? VERTICAL : HORIZONTAL]; }
  static TweenField fieldOf(Direction direction);
  void stopAutoScroll(Axis& axis);
  void follow(Direction direction);
  void snap();
  void throwAxis(Direction direction, double velocity);
  void throwFree(Direction direction, double velocity);
  void throwWithPages(Direction direction, double velocity);
  void throwOne(Direction direction, double target, double seconds);
  void finish(Direction direction);

  std::array<Axis, 2> axes_;
  bool isPressed_ = false;
  int64_t previousTouchTime_ = 0;
};

}  // namespace karvo
