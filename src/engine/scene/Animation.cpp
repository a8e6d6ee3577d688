/*
 * Moves properties of scene nodes along timelines. A timeline gives a value for a time and picks
 * its setter by the property's name; the controller keeps the playback time, advances it by the
 * clock when the scene's enterFrame fires and shows it on its targets. It listens to frames while
 * it plays and has a scene, so play, stop and a change of scene all go through listen.
 */
#include "engine/scene/Animation.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/graphics/Sprite2D.h"
#include "engine/scene/Scene.h"
#include "system/Clock.h"

namespace karvo {

namespace {
using Setter = void (*)(AbstractSceneNode&, double);

template <void (Sprite2D::*Method)(double)>
void ofSprite(AbstractSceneNode& node, double value) {
  if (auto* sprite = dynamic_cast<Sprite2D*>(&node)) (sprite->*Method)(value);
}

constexpr std::pair<std::string_view, Setter> kSetters[] = {
    {"alpha", ofSprite<&Sprite2D::setAlpha>},
    {"x", ofSprite<&Sprite2D::setX>},
    {"y", ofSprite<&Sprite2D::setY>},
    {"rotate", ofSprite<&Sprite2D::setRotate>},
    {"horizontalPercent", ofSprite<&Sprite2D::setHorizontalPercent>},
    {"verticalPercent", ofSprite<&Sprite2D::setVerticalPercent>},
    {"visible", [](AbstractSceneNode& node, double value) { node.setVisible(value != 0); }},
};
}  // namespace

Timeline::Timeline(std::string propertyPath) : path_(std::move(propertyPath)) {
  // Looked up once here, so an unknown name fails at construction and a frame costs no search.
  auto found = std::find_if(std::begin(kSetters), std::end(kSetters), [&](auto& one) { return one.first == path_; });
  if (found == std::end(kSetters)) throw std::invalid_argument(fmt::format("No timeline can move '{}'.", path_));
  setter_ = found->second;
}

ScalarTimeline::ScalarTimeline(std::string propertyPath, std::vector<double> keyTimes, std::vector<double> keyValues)
    : Timeline(std::move(propertyPath)), times(std::move(keyTimes)), values(std::move(keyValues)) {
  if (times.empty() || times.size() != values.size())
    throw std::invalid_argument("Every key needs a time and a value.");
}

double ScalarTimeline::valueAt(double time) const {
  if (time < 0) time += duration();
  size_t next = static_cast<size_t>(std::upper_bound(times.begin(), times.end(), time) - times.begin());
  if (next == 0) return values.front();
  if (next >= times.size()) return values.back();
  // Key times 0, 100, 300 with values 0, 1, 5: at 200 next is 2, part is 100 / 200 = 0.5 and the
  // result is 1 + 0.5 * 4 = 3. upper_bound needs ascending times and finds one above time, so the
  // divisor is above zero.
  double part = (time - times[next - 1]) / (times[next] - times[next - 1]);
  return values[next - 1] + part * (values[next] - values[next - 1]);
}

bool BoolenTimeline::valueAt(double time) const {
  if (values.empty()) return false;
  if (time < 0) time += duration();
  double index = step > 0 ? std::floor(time / step) : 0;
  // With a step of 100 and three values, 250 reads index 2, and so does 900, as the last value
  // holds.
  return values[static_cast<size_t>(std::clamp(index, 0.0, static_cast<double>(values.size() - 1)))];
}

AnimationController::AnimationController(std::vector<std::shared_ptr<Timeline>> timelines, bool isLooping,
                                         bool isPlaying)
    : timelines_(std::move(timelines)), looping_(isLooping), playing_(isPlaying) {
  double longest = 0;
  for (auto& timeline : timelines_) longest = std::max(longest, timeline->duration());
  setTotalTime(longest);
}

AnimationController::~AnimationController() = default;

void AnimationController::setTotalTime(double milliseconds) {
  totalTime_ = milliseconds;
  setPlaybackWindow(0, milliseconds);
}

AnimationController& AnimationController::setPlaybackWindow(double begin, double end) {
  begin_ = begin;
  end_ = end;
  return *this;
}

AnimationController& AnimationController::seek(double time) {
  // min and max allow a window whose begin lies after its end, which clamp alone would not.
  time_ = std::clamp(time, std::min(begin_, end_), std::max(begin_, end_));
  show();
  return *this;
}

AnimationController& AnimationController::play() {
  playing_ = true;
  // The clock starts anew, so a pause is not played; time_ goes on from where it stood.
  last_ = clockMilliseconds();
  listen();
  started.execute(*this);
  return *this;
}

AnimationController& AnimationController::stop() {
  if (!playing_) return *this;
  playing_ = false;
  listen();
  stopped.execute(*this);
  return *this;
}

void AnimationController::show() {
  for (auto* target : std::vector(targets_)) {
    for (auto& timeline : timelines_) timeline->updateAt(time_, *target);
  }
}

void AnimationController::advance() {
  int64_t now = clockMilliseconds();
  time_ += static_cast<double>(now - std::exchange(last_, now));
  double length = end_ - begin_;
  bool isOver = time_ >= end_;
  // In a window from 0 to 1000, 990 plus 30 ms gives 1020, which loops to 20 or stops at 1000. The
  // length check keeps fmod from a zero divisor, which would give NaN.
  if (isOver) time_ = looping_ && length > 0 ? begin_ + std::fmod(time_ - begin_, length) : end_;
  show();
  if (!isOver) return;
  if (looping_) {
    looped.execute(*this);
  } else {
    stop();
  }
}

// Only a playing animation in a scene costs anything.
void AnimationController::listen() {
  if (!playing_ || !scene_) {
    onFrame_.reset();
  } else if (!onFrame_) {
    last_ = clockMilliseconds();
    onFrame_ = scene_->enterFrame.add([this](auto&&...) { advance(); });
  }
}

void AnimationController::targetAdded(AbstractSceneNode& node) { targets_.push_back(&node); }
void AnimationController::targetRemoved(AbstractSceneNode& node) { std::erase(targets_, &node); }

void AnimationController::sceneChanged(AbstractSceneNode&, Scene*, Scene* now) {
  // listen keeps a listener that is there, so the one of the old scene must go first.
  onFrame_.reset();
  scene_ = now;
  listen();
}

std::shared_ptr<SceneController> AnimationController::cloneController() const {
  std::vector<std::shared_ptr<Timeline>> timelines;
  for (auto& timeline : timelines_) timelines.push_back(timeline->clone());
  auto copy = std::make_shared<AnimationController>(std::move(timelines), looping_, playing_);
  copy->setTotalTime(totalTime_);
  // Comes after setTotalTime, which resets the window to the whole length. Targets and scene are
  // not copied.
  copy->setPlaybackWindow(begin_, end_);
  copy->time_ = time_;
  return copy;
}

}  // namespace karvo
