/*
 * Shows an achievement with its stars, points and reward, and requests the reward as it closes.
 * layout adds one star for each possible level to the XML before the views exist; fill then writes
 * the texts, shows the stars up to the present level and lets the last of them blink. The blinking
 * is a chain of short tweens, each started by the end of the one before, with blinks_ as the
 * counter and blinking_ as the tween in progress.
 */
#include "screens/progress/AchievementDialogUIBase.h"

#include <fmt/format.h>

#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "screens/frame/Fitting.h"
#include "ui/Layout.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Achievement_Dialog_Background", "assets/baseui/level_up/Level_Up_Background.png"},
    {"Achievement_Background_Icon", "assets/baseui/achievement/Achievement_Background_Icon.png"},
    {"Top_Bg", "assets/baseui/achievement/Top_Bg.png"},
    {"Star_Group_Bg", "assets/baseui/achievement/Star_Group_Bg.png"},
    {"Achievement_Star_Bg", "assets/baseui/achievement/Achievement_Star_Bg.png"},
    {"Achievement_Star", "assets/baseui/achievement/Achievement_Star.png"},
    {"Achivement_Dialog_Line", "assets/baseui/achievement/Achivement_Dialog_Line.png"},
    {"Bottom_Button", "assets/baseui/task/Bottom_Button.png"},
    {"Bottom_Button_Pressed", "assets/baseui/task/Bottom_Button_Pressed.png"},
};

constexpr uint32_t starPitch = 60;
constexpr double blinkSeconds = 0.1, dimmest = 0.1;
// Has to be odd: counted from 0, even steps rise to 1 and odd ones sink to 0.1, and the last step
// is number 10. Together they take 1.1 seconds.
constexpr int blinks = 11;  // the last one leaves the star bright

}  // namespace

const Handlers& AchievementDialogUIBase::handlers() const {
  static const Handlers table{{"onBottomButtonClicked", &AchievementDialogUIBase::onBottomButtonClicked}};
  return table;
}

AchievementDialogUIBase::AchievementDialogUIBase(std::shared_ptr<AchievementInfo> achievement)
    : LobbyPopUp(Screen::AchievementDialog, pictures), achievementInfo_(std::move(achievement)) {}

void AchievementDialogUIBase::dispose() {
  // The tween's callback captures this, so it must not complete after the dialog is gone.
  if (blinking_) UIWindow::instance()->juggler().remove(blinking_.get());
  LobbyPopUp::dispose();
}

std::shared_ptr<XmlNode> AchievementDialogUIBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  for (uint32_t level = 1; level <= achievementInfo_->maxlevel; ++level) {
    const auto star = getTemplate(layout, "star");
    star->set("name", fmt::format("star_{}", level));
    // Levels count from 1 but places from 0: star 3 stands at 120.
    star->set("x", std::to_string((level - 1) * starPitch));
    addTemplate(star, layout, "star_group");
  }
  return layout;
}

void AchievementDialogUIBase::fill() {
  write();
  for (uint32_t level = 1; level <= achievementInfo_->level; ++level) {
    at(fmt::format("group/star_group/star_{}/star", level)).setVisible(true);
  }
  newStarAnimation();
}

void AchievementDialogUIBase::write() {
  const auto& achievement = *achievementInfo_;
  const auto write = [this](const char* view, const std::string& text, const char* size, const char* color) {
    at<UIText>(view).setText(LT(text, size, {color, LTOption::ALIGN_CENTER}));
  };
  write("group/title", achievement.typeName, LTOption::T35, LTOption::COLOR_LIGHTKHAKI);
  write("group/content", achievement.typeContent, LTOption::T20, LTOption::COLOR_LIGHTKHAKI);
  write("group/achievement_point", LTString("ACHIEVEMENT_POINT") + ": " + std::to_string(achievement.achievementPoint),
        LTOption::T24, LTOption::COLOR_LIGHTKHAKI);
  write("group/bottom_btn/text", LTString("DAYSIGN_COLLECT"), LTOption::T26, LTOption::COLOR_BLACK);
  auto& money = at<UIText>("group/achievement_money");
  const auto style = Rewards::getImageNumberTypeForRewardType(achievement.rewardType);
  // A reward type without a number style leaves the money text as the layout has it.
  if (!style.empty()) money.setText(LT(achievement.rewardValue, style));
  centreTogether(at("group").width() / 2, 40, {&at("group/achievement_point"), &money});
}

void AchievementDialogUIBase::newStarAnimation() {
  // layout makes these names for levels 1 to maxlevel, so the present level must lie in that
  // range.
  auto& star = at(fmt::format("group/star_group/star_{}/star", achievementInfo_->level));
  if (blinks_ == 0) star.setAlpha(0);
  const bool isRising = blinks_++ % 2 == 0;
  blinking_ = UIWindow::instance()->juggler().tween(&star, blinkSeconds, {{TweenField::alpha, isRising ? 1 : dimmest}});
  blinking_->onComplete = [this] {
    // Emptied before the next step, which stores its own tween here; the other way round, dispose
    // could no longer remove it.
    blinking_ = nullptr;
    if (blinks_ < blinks) newStarAnimation();
  };
}

void AchievementDialogUIBase::closeUI() {
  // Passed for both callbacks, so either one ends the waiting. It captures nothing of the dialog,
  // which may be gone when the reply comes.
  const auto release = [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); };
  // Put up before the request, so that even an immediate reply finds it.
  Presenter::instance().createWaiting();
  GameDataManager::requestData(GameDataManager::GET_ACHIEVEMENT_REWARD_TYPE, true, release, release,
                               {achievementInfo_->id});
  LobbyPopUp::closeUI();
}

}  // namespace karvo
