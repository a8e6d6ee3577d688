#pragma once

#include <memory>

#include "ui/UIViewContainer.h"
#include "ui/widgets/ScrollTouch.h"
#include "ui/widgets/Scroller.h"

namespace karvo {

class DisplayShape;

// A window on something long on the display list, which a finger moves up and down: a list or a text.
class ScrollWindow : public UIViewContainer2D {
 public:
  ~ScrollWindow() override;

  // The finger moved far enough that this is no tap on what lies inside.
  bool dragHappened() const { return scroller_.verticalDragHappened(); }
  Scroller& scroller() { return scroller_; }
  const Scroller& scroller() const { return scroller_; }
  DisplayShape& mask() { return *mask_; }
  bool scrollable = true;

  void update(double seconds) override;
  void screenAdapt(double ws, double hs) override;
  void resized(double width, double height) override;
  void dispose() override;

 protected:
  ScrollWindow();

  // In design units. What lies outside is not seen.
  void open(double width, double height);
  void resize(double width, double height);  // around content that keeps its place
  virtual void fit(double height) = 0;       // the same, for what a window holds
  // In pixels; calls it again whenever the content changed.
  void setContentSize(double width, double height) { scroller_.init({}, Rectangle{0, 0, width, height}); }
  // The position has changed by the step, in pixels; down is positive.
  virtual void scrolled(double step) = 0;
  virtual bool followsTouches() const { return true; }
  void endTouch() { touch_.end(); }

 private:
  void onTouch(UITouchEvent& event);
  void onWheel(UIMouseWheelEvent& event);
  void onVerticalScroll(UIEvent& event) { scrolled(event.data); }

  std::shared_ptr<DisplayShape> mask_;
  Scroller scroller_;
  ScrollTouch touch_{*this, scroller_};
};

}  // namespace karvo
