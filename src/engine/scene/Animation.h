#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneNode.h"

namespace karvo {

// Drives one named value of a node: "visible" of any, and of a sprite "alpha", "x", "y", "rotate",
// "horizontalPercent" or "verticalPercent". Any other name throws std::invalid_argument.
class Timeline {
 public:
  virtual ~Timeline() = default;
  virtual double duration() const = 0;  // milliseconds
  virtual void updateAt(double time, AbstractSceneNode& target) const = 0;
  virtual std::shared_ptr<Timeline> clone() const = 0;
  const std::string& propertyPath() const { return path_; }

 protected:
  explicit Timeline(std::string propertyPath);
  void set(AbstractSceneNode& target, double value) const { setter_(target, value); }

 private:
  std::string path_;
  void (*setter_)(AbstractSceneNode&, double);
};

// Linear between its keys, whose times ascend.
class ScalarTimeline : public Timeline {
 public:
  ScalarTimeline(std::string propertyPath, std::vector<double> keyTimes, std::vector<double> keyValues);
  double duration() const override { return times.empty() ? 0 : times.back(); }
  void updateAt(double time, AbstractSceneNode& target) const override { set(target, valueAt(time)); }
  std::shared_ptr<Timeline> clone() const override { return std::make_shared<ScalarTimeline>(*this); }
  double valueAt(double time) const;

  std::vector<double> times;  // both may be changed between two plays
  std::vector<double> values;
};

// Each value lasts one step; a negative time counts from the end.
class BoolenTimeline : public Timeline {
 public:
  BoolenTimeline(std::string propertyPath, uint32_t stepTime, std::vector<bool> steps)
      : Timeline(std::move(propertyPath)), step(stepTime), values(std::move(steps)) {}
  double duration() const override {
    return values.empty() ? 0 : static_cast<double>(step) * static_cast<double>(values.size() - 1);
  }
  void updateAt(double time, AbstractSceneNode& target) const override { set(target, valueAt(time)); }
  std::shared_ptr<Timeline> clone() const override { return std::make_shared<BoolenTimeline>(*this); }
  bool valueAt(double time) const;

  uint32_t step;  // milliseconds
  std::vector<bool> values;
};

// Plays timelines on the node that it is attached to, while that is in a scene.
class AnimationController : public SceneController {
 public:
  explicit AnimationController(std::vector<std::shared_ptr<Timeline>> timelines, bool isLooping = false,
                               bool isPlaying = false);
  ~AnimationController() override;

  const std::vector<std::shared_ptr<Timeline>>& timelines() const { return timelines_; }
  double totalTime() const { return totalTime_; }
  void setTotalTime(double milliseconds);  // after the timelines were changed
  double currentTime() const { return time_; }
  bool isPlaying() const { return playing_; }
  bool isLooping() const { return looping_; }

  // Where playing starts over, and where it ends.
  AnimationController& setPlaybackWindow(double begin, double end);
  // Shows the moment at once.
  AnimationController& seek(double time);
  AnimationController& play();
  AnimationController& stop();

  Signal<AnimationController&> started{"AnimationController.started"};
  Signal<AnimationController&> looped{"AnimationController.looped"};
  // At the window's end, or by stop().
  Signal<AnimationController&> stopped{"AnimationController.stopped"};

  void targetAdded(AbstractSceneNode& node) override;
  void targetRemoved(AbstractSceneNode& node) override;
  void sceneChanged(AbstractSceneNode& node, Scene* before, Scene* now) override;
  std::shared_ptr<SceneController> cloneController() const override;

 private:
  void advance();
  void show();
  void listen();

  std::vector<std::shared_ptr<Timeline>> timelines_;
  bool looping_;
  bool playing_;
  double totalTime_ = 0, begin_ = 0, end_ = 0, time_ = 0;
  int64_t last_ = 0;
  std::vector<AbstractSceneNode*> targets_;
  Scene* scene_ = nullptr;
  Handle onFrame_;
};

}  // namespace karvo
