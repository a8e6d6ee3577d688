#pragma once

#include <array>
#include <vector>

#include "base/Handle.h"

namespace karvo {

// What the frames cost, for `--metrics`, which also makes them wait for their pictures.
class Metrics {
 public:
  explicit Metrics(bool isWanted);
  // One "name: value" a line. Milliseconds are processor time of the frame's thread; those of `processor` are of all
  // threads, and those of `picture` pass on the clock, from a frame's start until its last pixel is drawn.
  void print() const;

 private:
  void takeFrame();
  void noteLongest(double time);

  static constexpr size_t kept = 100;  // the last frames, after all is loaded
  enum Step { Frame, Update, Ui, Draw, Picture, Processor, Steps };
  std::vector<std::array<double, Steps>> costs_;
  size_t frames_ = 0;
  double longest_ = 0;  // of all frames but those behind a loading view
  bool wasLoading_ = true;
  double lastTime_ = 0, lastTimeOfAll_ = 0;
  Handle hook_;
};

}  // namespace karvo
