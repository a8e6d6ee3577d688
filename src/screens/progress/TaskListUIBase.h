#pragma once

#include <cstdint>
#include <memory>

#include "net/packet/Lists.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class DisplayShape;
class TaskDialogUIBase;
class Tween;

// A challenge: what it pays, what is to do, and how far the player is.
class TaskListUIBase : public UIViewContainer2D {
 public:
  using Task = XMO_DayChallenge_200_day_signs_day_sign_info;
  TaskListUIBase(TaskDialogUIBase& dialog, const Task& task);
  void startLoading() override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onBottomButtonClicked();

 private:
  enum Mode { NOT_FINISH, FINISHED, OBTAINED };
  void setMode(Mode mode);
  void write();
  void showRewards();
  void showProgress();
  void showShare(double share);

  TaskDialogUIBase& dialog_;
  const Task task_;
  std::shared_ptr<DisplayShape> mask_;  // leaves the share of the bar that is reached
  double barWidth_ = 0;
  std::shared_ptr<Tween> filling_;
};

}  // namespace karvo
