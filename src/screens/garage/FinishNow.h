#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace karvo {

class Tween;
class UIImage;
class UIText;
class UIView;

// The button on which something counts down: the bar fills, the line above tells the time, and the price for the rest
// can be paid. An icon blinks beside the time while VIP time makes it run faster.
class FinishNow {
 public:
  // Styles of the line's text, and of the time with and without VIP time.
  struct Sizes {
    const char* caption;
    const char* time;
    const char* vipTime;
  };

  // The group holds "upgrade_text", "speed_upgrade_text" and "speed_icon"; the bar is a picture of the button. All must
  // live as long as this.
  FinishNow(UIView& group, UIText& price, UIImage& bar, const Sizes& sizes);
  ~FinishNow();

  // Each frame while it counts down; writes only what has changed. A price of 0 leaves the last one there.
  void show(int64_t millisecondsLeft, double done, uint32_t diamonds);
  // Nothing counts down, or something else does: the next time and price are written in any case.
  void forget();
  void hideSpeed();
  // Each frame.
  void update();

 private:
  void writeTime(const std::string& time);
  void blink(bool isBlinking);

  UIView& group_;
  UIText& caption_;
  UIText& vipTime_;
  UIImage& icon_;
  UIText& price_;
  UIImage& bar_;
  Sizes sizes_;
  std::string shownTime_;
  uint32_t shownPrice_;
  std::shared_ptr<Tween> blinking_;
};

}  // namespace karvo
