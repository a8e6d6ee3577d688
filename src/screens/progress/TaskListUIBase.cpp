/*
 * Draws one challenge with its rewards and its progress, and sends the request that collects them.
 * startLoading() builds the row and ends in one of three modes: a running bar, a button to
 * collect, or a mark that the reward has been given. Progress made since the row was last shown is
 * played as a tween, with the earlier value kept in Missions::readTask, outside the row. The tween
 * calls back into the row, so dispose() has to stop it.
 */
#include "screens/progress/TaskListUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "media/display/DisplayShape.h"
#include "screens/frame/Fitting.h"
#include "screens/progress/ListRow.h"
#include "screens/progress/TaskDialogUIBase.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr double fillSeconds = 0.8;

}  // namespace

const Handlers& TaskListUIBase::handlers() const {
  static const Handlers table{{"onBottomButtonClicked", &TaskListUIBase::onBottomButtonClicked}};
  return table;
}

TaskListUIBase::TaskListUIBase(TaskDialogUIBase& dialog, const Task& task) : dialog_(dialog), task_(task) {}

void TaskListUIBase::startLoading() {
  buildRow(*this, dialog_, XMLResourcesBase::TASK_LIST);
  if (!task_.resource_conf.empty()) {
    at<UIImage2D>("icon").loadImage("Icon", "assets/baseui/" + task_.resource_conf, {}, true);
  }
  write();
  showRewards();
  showProgress();
}

void TaskListUIBase::dispose() {
  // The callbacks of the tween hold a bare pointer to this row and would run on a dead object if
  // the juggler kept it.
  if (filling_) UIWindow::instance()->juggler().remove(filling_.get());
  UIViewContainer2D::dispose();
}

void TaskListUIBase::write() {
  at<UIText>("progress_text")
      .setText(LT(fmt::format("{} / {}", task_.progress_value, task_.trigger_limit), LTOption::T24,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  at<UIText>("task_content")
      .setText(LT(task_.description, LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  at<UIText>("bottom_btn/text")
      .setText(LT(LTString("DAYSIGN_COLLECT"), LTOption::T26, {LTOption::COLOR_BLACK, LTOption::ALIGN_CENTER}));
}

// ---- What it pays

void TaskListUIBase::showRewards() {
  const auto& rewards = task_.rewards;
  const auto style = [](const auto& reward) { return Rewards::getImageNumberTypeForRewardType(reward.reward_type); };
  const auto isShown = [&](const auto& reward) { return !style(reward).empty(); };
  // Either all rewards can be drawn as picture numbers or none is shown, since a part of them
  // would look like the whole pay. Returning on an empty list also makes the access to the first
  // element below valid.
  if (rewards.empty() || !std::ranges::all_of(rewards, isShown)) return;
  if (rewards.size() == 1) {
    at<UIText>("reward_value")
        .setText(LT(fmt::format("X{}", rewards[0].reward_number), style(rewards[0]),
                    {LTOption::NUMBER_MODE_BIG, LTOption::ALIGN_CENTER, LTOption::NUMBER_ICON_NORMAL}));
    return;
  }
  auto& first = at<UIText>("reward_plan1");
  auto& plus = at<UIText>("reward_plan2");
  auto& second = at<UIText>("reward_plan3");
  first.setText(LT(rewards[0].reward_number, style(rewards[0])));
  plus.setText(LT("+", LTOption::NUMBER_DIAMOND, {LTOption::ALIGN_CENTER, LTOption::NUMBER_ICON_NONE}));
  second.setText(LT(rewards[1].reward_number, style(rewards[1])));
  for (auto* part : {&first, &plus, &second}) part->setVisible(true);
  // Centred only now, as the three widths are known once the texts are set.
  centreTogether(width() / 2, 4, {&first, &plus, &second});
}

// ---- How far it is

void TaskListUIBase::showProgress() {
  if (task_.has_given) return setMode(OBTAINED);
  // Without an entry in readTask the seen value equals the current one, and the bar stands still.
  uint32_t seen = task_.progress_value;
  for (auto& task : Missions::instance().readTask) {
    // The exchange takes out the progress shown last time and stores the current one in its place,
    // so a gain is played once and the next row starts from where this one ends.
    if (task.mission == task_.mission_id) seen = std::exchange(task.progress, task_.progress_value);
  }
  // Tests the value seen before, not the current one: a task completed since then first plays its
  // bar to the end and gets the button afterwards. A limit of 0 always returns here, as seen is
  // unsigned, so the divisions below never have 0 as divisor.
  if (seen >= task_.trigger_limit) return setMode(FINISHED);
  setMode(NOT_FINISH);

  auto& bar = at<UIImage2D>("progress_bar");
  // The mask is drawn inside the bar's sprite, in design units, so the scaling to the screen is
  // undone for its width and height.
  barWidth_ = bar.getAntiAdaptX(bar.width());
  mask_ = std::make_shared<DisplayShape>();
  mask_->setFill(0xFFFFFF);
  mask_->rectangle(0, 0, barWidth_, bar.getAntiAdaptY(bar.height()));
  bar.sprite().add(mask_);
  bar.sprite().setMask(mask_);

  const double limit = task_.trigger_limit;
  // With 2 seen, 5 reached and a limit of 10, the bar runs from 0.2 to 0.5. Progress beyond the
  // limit is cut to 1 so that the bar does not outgrow its frame.
  const double from = seen / limit, to = std::min(1.0, task_.progress_value / limit);
  showShare(from);
  if (from == to) return;
  filling_ = UIWindow::instance()->juggler().tween(this, fillSeconds, {});
  // The tween changes no field by itself; it only supplies the time from which onUpdate works out
  // the share. The lambda takes a bare pointer to it, because a shared one stored in the tween's
  // own callback would keep it alive for good.
  filling_->onUpdate = [this, from, to, tween = filling_.get()] {
    showShare(from + (to - from) * std::min(1.0, tween->currentTime() / fillSeconds));
  };
  filling_->onComplete = [this, to] {
    filling_ = nullptr;
    showShare(to);
    if (to >= 1) setMode(FINISHED);
  };
}

// A width of 0 would leave the shape without a size to grow from.
void TaskListUIBase::showShare(double share) { mask_->setWidth(std::max(0.001, share) * barWidth_); }

// The modes exclude each other, and each call sets every view concerned, so a row can go from
// NOT_FINISH to FINISHED without clearing up first.
void TaskListUIBase::setMode(Mode mode) {
  for (const char* view : {"progress_bg", "progress_bar", "progress_text"}) at(view).setVisible(mode == NOT_FINISH);
  at("bottom_btn").setVisible(mode == FINISHED);
  at("mask").setVisible(mode == OBTAINED);
  at("finish_icon").setVisible(mode == OBTAINED);
}

// ---- Collecting

void TaskListUIBase::onBottomButtonClicked() {
  // Captures nothing of the row, so the reply may come after the row has gone. It is passed twice,
  // and both times it does no more than end the waiting state. The row is not changed here: the
  // dialog opens anew when Missions signals the change.
  const auto release = [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); };
  Presenter::instance().createWaiting();
  GameDataManager::requestData(GameDataManager::DAY_CHALLENGE_GET_REWARD_TYPE, true, release, release,
                               {task_.mission_id});
}

}  // namespace karvo
