/*
 * Shows the day's challenges side by side while at least one reward is still to be collected, and
 * otherwise the number of days in a row. The constructor takes hold of the current mission list,
 * fill() chooses between the two views, and update() keeps the countdown to the next list going.
 * The rows do the collecting; when Missions signals a change, a new pop-up is opened, so this one
 * never switches views itself.
 */
#include "screens/progress/TaskDialogUIBase.h"

#include <algorithm>
#include <cmath>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "screens/progress/AchievementTip.h"
#include "screens/progress/TaskListUIBase.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"Task_Background", "assets/baseui/task/Task_Background.png"},
    {"Combo_Icon", "assets/baseui/task/Combo_Icon.png"},
    {"Small_Background", "assets/baseui/task/Small_Background.png"},
    {"Progress_Bar", "assets/baseui/task/Progress_Bar.png"},
    {"Progress_Bg", "assets/baseui/task/Progress_Bg.png"},
    {"Bottom_Button", "assets/baseui/task/Bottom_Button.png"},
    {"Bottom_Button_Pressed", "assets/baseui/task/Bottom_Button_Pressed.png"},
    {"Finish_Icon", "assets/baseui/task/Finish_Icon.png"},
    {"Mask", "assets/baseui/task/Mask.png"},
};

// In design units: the tasks stand at x 35, 335, 635 and so on, all at the same height.
constexpr double firstTask = 35, taskPitch = 300, taskTop = 150;

}  // namespace

const Handlers& TaskDialogUIBase::handlers() const {
  static const Handlers table{{"onCloseButtonClicked", &TaskDialogUIBase::onCloseButtonClicked}};
  return table;
}

TaskDialogUIBase::TaskDialogUIBase()
    : OnlyOne(Screen::TaskDialog, pictures), mission_(Missions::instance().day_mission) {}

void TaskDialogUIBase::fill() {
  at<UIText>("group/title")
      .setText(
          LT(LTString("DAILY_CHALLENGE_TITLE"), LTOption::T28, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  // Looks at has_given, not at progress: a task that is met but not yet collected still keeps the
  // list open. A missing or empty list has nothing to collect and leads to the chain view.
  const bool isOpen =
      mission_ && std::ranges::any_of(mission_->day_signs, [](const auto& task) { return task.has_given == 0; });
  isOpen ? showTasks() : showChain();
  // Another day, or what a claim has changed: a new pop-up takes the place of this one.
  renewed_ = Missions::instance().signalMissions.add([] { Presenter::instance().open(Screen::TaskDialog); });
}

// Reads mission_ without a check, so it may be called only when fill() has found an open task.
void TaskDialogUIBase::showTasks() {
  auto& group = at("group");
  double x = firstTask;
  for (const auto& task : mission_->day_signs) {
    const auto row = make<TaskListUIBase>(*this, task);
    static_cast<UIViewContainer2D&>(group).addChild(row);
    row->setPosition({row->getAdaptX(x), row->getAdaptY(taskTop)});
    x += taskPitch;
  }
}

// Also runs without a mission list, so each value read from mission_ falls back to 0.
void TaskDialogUIBase::showChain() {
  at("group/combo_icon").setVisible(true);
  auto& days = at<UIText>("group/combo_day_text");
  days.setText(LT(mission_ ? mission_->mission_chain_days : 0, LTOption::T120,
                  {LTOption::COLOR_YELLOW_1, LTOption::ALIGN_CENTER}));
  days.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  at<UIText>("group/reward_value")
      .setText(
          LT(LTString("DAILY_CHALLENGE_COMBO_DAY"), LTOption::T28, {LTOption::COLOR_YELLOW_1, LTOption::ALIGN_CENTER}));
  const uint32_t achievement = mission_ ? mission_->achievement_id : 0;
  auto note = achievementTip("TASK_ACHIEVEMENT_TIPS", LTOption::T26, achievement, mission_ ? mission_->day : 0);
  // Without an achievement to point to, the line says instead that the tasks are finished.
  if (note.runs.empty()) {
    note = LT(LTString("TASK_ARREADY_FINISHED"), LTOption::T26, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER});
  }
  at<UIText>("group/finish_text").setText(note);
}

void TaskDialogUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  if (isLoadResourcesCompleted()) showCountdown();
}

void TaskDialogUIBase::showCountdown() {
  const int64_t left = Missions::instance().missionTommorrowTime();
  // NEVER stands for no known time and must not be counted down.
  if (left == NEVER) return;
  // Unlike the calendar's end of day, this value is already the time left, so nothing is
  // subtracted; it is only kept from falling below 0.
  const auto shown = static_cast<double>(std::max<int64_t>(0, left));
  if (!callbackPerSecond("REFRESH_TIME", std::floor(shown / 1000))) return;
  at<UIText>("group/time_text")
      .setText(LT(LTString("REFRESH_TIME") + ": #{time}", LTOption::T20,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER},
                  {{"time", GameTexts::getShowTimeString(shown), LTOption::T20, LTOption::COLOR_LIGHTBLUE}}));
}

// The pop-up is closed first, so the tutorial's callback finds it already gone and may open
// something else. The callback is copied into a local and tested, as there may be none waiting.
// Nothing of this object is used after the base class's closeUI().
void TaskDialogUIBase::closeUI() {
  OnlyOne::closeUI();
  if (const auto completed = GameStepManager::instance().show_hl_completed()) completed();
}

}  // namespace karvo
