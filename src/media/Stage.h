#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/Signal.h"
#include "media/Input.h"
#include "system/Image.h"

namespace karvo {

class DisplayGroup;
class DisplayRenderer;
class FakeClock;
class GpuTexture;
class TextField;

struct StageOptions {
  int width = 1280;
  int height = 720;
  bool isHeadless = false;
  std::string title = "Karvo";
  Image icon;  // of the window; none without pixels
  // Covers, tile by tile, what the picture leaves of the window; without pixels it stays black.
  Image ground;
  double frameRate = 30;
  // When set, each frame moves this clock on by exactly one frame, and no frame waits.
  FakeClock* fixedClock = nullptr;
};

// The window and the loop that everything runs in. It makes the GpuLayer, which others ask for the GPU.
//
// A frame: results of tasks, network and timers; input; signalFrame; the 2D display list, drawn above
// what the frame drew; the window; the graveyard.
class Stage {
 public:
  static Stage* instance();
  explicit Stage(StageOptions options = {});
  ~Stage();
  Stage(const Stage&) = delete;
  Stage& operator=(const Stage&) = delete;

  // Runs frames until exit(), and returns its code.
  int run();
  // One frame, with its waiting time; false once exit() was called.
  bool runFrame();
  // The frame in which it is called still ends.
  void exit(int code = 0);
  bool isExiting() const { return isExiting_; }
  int exitCode() const { return exitCode_; }

  int width() const { return width_; }  // in pixels
  int height() const { return height_; }
  void resize(int width, int height);  // of the window
  // The picture keeps this shape: sizes and places count in the largest such area in the middle of the window. 0 takes
  // the whole window.
  void setAspect(double widthByHeight);
  double frameRate() const { return options_.frameRate; }
  bool isHeadless() const { return options_.isHeadless; }

  // The 2D display list, in stage pixels.
  DisplayGroup& display() { return *display_; }
  // What the window shows now.
  Image picture();

  Signal<> signalFrame{"Stage.frame"};
  Signal<int, int> signalResize{"Stage.resize"};
  Signal<const PointerEvent&> signalPointer{"Stage.pointer"};
  Signal<const WheelEvent&> signalWheel{"Stage.wheel"};
  Signal<const KeyEvent&> signalKey{"Stage.key"};
  Signal<> signalActivate{"Stage.activate"};      // back from the background
  Signal<> signalDeactivate{"Stage.deactivate"};  // minimised
  Signal<> signalFocusLost{"Stage.focusLost"};    // another window has the keyboard; held keys are forgotten
  Signal<> signalExiting{"Stage.exiting"};
  // The player closes the window. It exits with 0 unless the last listener set the flag to false.
  Signal<bool&> signalClose{"Stage.close"};
  // What an event handler threw; the frame goes on with its next step. Without listeners it is only logged.
  Signal<const std::string&> signalError{"Stage.error"};

  // For scripts: handled in the next frame as if they came from the window.
  void inject(const PointerEvent& event);
  void inject(const WheelEvent& event);
  void inject(const KeyEvent& event);
  void injectText(std::string_view text);
  void injectActive(bool isActive);

  // The field that the player types into, or null.
  TextField* focus() const { return focus_; }
  void setFocus(TextField* field);

  // Milliseconds that the last frame took, by its steps.
  struct FrameCost {
    double events = 0;   // tasks, network, timers, input
    double frame = 0;    // signalFrame
    double display = 0;  // the display list
    double show = 0;     // copying to the window
    double picture = 0;  // from the frame's start until its last pixel is drawn, by whatever threads
  };
  const FrameCost& cost() const { return cost_; }
  // Each frame waits for its picture, which it otherwise leaves to the driver, and tells how long that took.
  void timePictures() { timesPictures_ = true; }

 private:
  struct Window;
  struct Incoming;

  void deliver();
  void fit(int windowWidth, int windowHeight);
  void readWindow();
  void handleInput();
  void handlePointer(const PointerEvent& event);
  void handleKey(const KeyEvent& event);
  void draw();
  const GpuTexture* ground();
  void wait();
  void guard(const std::function<void()>& step);

  StageOptions options_;
  int width_;
  int height_;
  int windowWidth_ = 0;
  int windowHeight_ = 0;
  double aspect_ = 0;
  bool isExiting_ = false;
  int exitCode_ = 0;
  int64_t frameCount_ = 0;
  int64_t fixedStart_ = 0;
  FrameCost cost_;
  bool timesPictures_ = false;
  TextField* focus_ = nullptr;
  std::set<int> typedKeys_;  // whose press a text field took
  std::unique_ptr<Window> window_;
  std::unique_ptr<Incoming> incoming_;
  std::shared_ptr<DisplayGroup> display_;
  std::unique_ptr<DisplayRenderer> renderer_;
};

}  // namespace karvo
