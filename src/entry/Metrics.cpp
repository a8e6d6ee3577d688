/*
 * Measures what frames cost and prints the figures. When wanted, the constructor subscribes
 * takeFrame to the stage's frame signal; each call stores one row of costs and passes its frame
 * time on to noteLongest, which keeps the worst one outside loading. The thread and process clocks
 * are running totals, so the frame and processor values are differences from the previous call.
 * print says nothing when the constructor did not subscribe.
 */
#include "entry/Metrics.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <utility>

#include "engine/scene/Scene.h"
#include "entry/states/StateController.h"
#include "media/Stage.h"
#include "system/Device.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

namespace {
constexpr double stumble = 100;  // milliseconds that players notice

double spent(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}
}

Metrics::Metrics(bool isWanted) {
  if (!isWanted) return;
  hook_ = Stage::instance()->signalFrame.add(this, &Metrics::takeFrame);
  Stage::instance()->timePictures();
}

void Metrics::takeFrame() {
  const double time = spent(CLOCK_THREAD_CPUTIME_ID), ofAll = spent(CLOCK_PROCESS_CPUTIME_ID);
  const auto& cost = StateController::instance()->cost();
  std::array<double, Steps> row{time - lastTime_,
                                cost.update,
                                cost.ui,
                                cost.draw,
                                Stage::instance()->cost().picture,
                                ofAll - lastTimeOfAll_};
  lastTime_ = time;
  lastTimeOfAll_ = ofAll;
  // Until 100 rows are there, the next index equals frames_. After that the remainder walks round
  // the vector: with frames_ at 100 it is 0, which overwrites the oldest row.
  if (costs_.size() < kept) {
    costs_.push_back(row);
  } else {
    costs_[frames_ % kept] = row;
  }
  ++frames_;
  noteLongest(row[Frame]);
}

void Metrics::noteLongest(double time) {
  // The exchange stands left of the &&, so wasLoading_ is brought up to date in each call. It
  // starts as true, which leaves out the first frame, whose time is counted from zero.
  const bool isLoading =
      StateController::instance()->currentId() == StateId::SplashState || UIViewManager::instance()->haveLoadingView();
  // The time is that since the last frame's update, so half of it is that frame's.
  const bool counts = !std::exchange(wasLoading_, isLoading) && !isLoading;
  if (!counts) return;
  longest_ = std::max(longest_, time);
  if (time <= stumble) return;
  const auto& ui = UIHooks::instance();
  const auto& cost = StateController::instance()->cost();
  fmt::print("long frame {}: {:.0f} ms, update {:.0f}, ui {:.0f}, draw {:.0f}, in {} {}\n", frames_, time, cost.update,
             cost.ui, cost.draw, ui.stateName(), ui.currentUIName());
  std::fflush(stdout);
}

void Metrics::print() const {
  if (!hook_) return;
  fmt::print("frames: {}\n", frames_);
  constexpr const char* names[] = {"frame", "update", "ui", "draw", "picture", "processor"};
  // Each step is sorted by itself, so the medians may come from different frames and need not add
  // up. With 100 rows the median is index 50 and the 99th is index 99, the largest.
  for (size_t step = 0; step < Steps && !costs_.empty(); ++step) {
    std::vector<double> times;
    for (const auto& row : costs_) times.push_back(row[step]);
    std::ranges::sort(times);
    fmt::print("{} ms median: {:.2f}\n", names[step], times[times.size() / 2]);
    fmt::print("{} ms 99th: {:.2f}\n", names[step], times[times.size() * 99 / 100]);
  }
  fmt::print("longest frame ms: {:.0f}\n", longest_);
  const Scene& scene = *StateController::instance()->scene();
  fmt::print("draw calls: {}\n", scene.numDrawCalls());
  fmt::print("triangles: {}\n", scene.numTriangles());
  if (const auto* battle = Application::find<GameplayWorld::Figures>()) {
    fmt::print("battle lag frames: {}\n", battle->lag);
    fmt::print("battle corrections: {}\n", battle->corrections);
    fmt::print("battle snaps: {}\n", battle->snaps);
    fmt::print("battle shots: {}\n", battle->shots);
  }
  fmt::print("peak memory MB: {}\n", memoryPeak() / 1'000'000);
}

}  // namespace karvo
