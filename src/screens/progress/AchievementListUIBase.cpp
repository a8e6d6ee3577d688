/*
 * Keeps one row of the achievement list up to date while the row is handed from one achievement to
 * the next. startLoading has to run first: it builds the row, lays a masking shape over three of
 * its pictures and writes the texts that never change. initListView then stores an achievement,
 * resizes those shapes to its numbers, switches the parts that depend on its state and rewrites
 * the other texts. A click on the button only sends the request for the reward and leaves the row
 * as it is.
 */
#include "screens/progress/AchievementListUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "media/display/DisplayShape.h"
#include "screens/progress/AchievementUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

// mostStars is a double so that dividing a whole level by it keeps the fraction: 3 / 5 has to give
// 0.6, not 0.
constexpr double mostStars = 5, nameRoom = 236, rewardRoom = 90;

}  // namespace

const Handlers& AchievementListUIBase::handlers() const {
  static const Handlers table{{"onObtainButtonClicked", &AchievementListUIBase::onObtainButtonClicked}};
  return table;
}

void AchievementListUIBase::startLoading() {
  buildRow(*this, achievementView_, XMLResourcesBase::ACHIEVEMENT_LIST);
  totalStars_ = cover("total_star");
  currentStars_ = cover("current_star");
  progress_ = cover("progress/progress_frame");
  at<UIText>("finish_text")
      .setText(LT(LTString("ACHIEVEMENT_FINISH"), LTOption::T26, {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  at<UIText>("obtain_button/text")
      .setText(LT(LTString("DAYSIGN_COLLECT"), LTOption::T24, {LTOption::COLOR_BLACK, LTOption::ALIGN_CENTER}));
}

// Puts a rectangle as large as the picture into its sprite and makes it the mask, so that the
// picture is visible only where the rectangle lies. The full width is kept beside the shape,
// because show changes the shape's own width.
AchievementListUIBase::Cover AchievementListUIBase::cover(const char* view) {
  auto& image = at<UIImage2D>(view);
  Cover cover{std::make_shared<DisplayShape>(), image.getAntiAdaptX(image.width())};
  cover.shape->setFill(0xFFFFFF);
  cover.shape->rectangle(0, 0, cover.width, image.getAntiAdaptY(image.height()));
  image.sprite().add(cover.shape);
  image.sprite().setMask(cover.shape);
  return cover;
}

// A width of 0 would leave the shape without a size to grow from.
void AchievementListUIBase::show(const Cover& cover, double share) {
  // Measured from the full width and not from the present one, so repeated calls do not add up. A
  // share above 1 stops at the whole picture.
  cover.shape->setWidth(std::clamp(share, 0.001, 1.0) * cover.width);
}

void AchievementListUIBase::initListView(std::shared_ptr<AchievementInfo> shown) {
  achievementInfo_ = std::move(shown);
  const auto& achievement = *achievementInfo_;
  const bool isDone = achievement.state == ACHIEVEMENT_STATE::GETED,
             isWaiting = achievement.state == ACHIEVEMENT_STATE::CAN_GET;
  show(totalStars_, achievement.maxlevel / mostStars);
  // A level counts as reached only when its reward has been fetched: level 3 of 5 covers 0.4 of
  // the stars before that and 0.6 after it.
  show(currentStars_, (isDone ? achievement.level : achievement.level - 1) / mostStars);
  show(progress_, achievement.progress());
  // Of finish_text, obtain_button and progress exactly one is visible; the reward stays beside the
  // last two.
  at("finish_text").setVisible(isDone);
  at("reward").setVisible(!isDone);
  at("obtain_button").setVisible(isWaiting);
  at("progress").setVisible(!isDone && !isWaiting);
  write();
}

void AchievementListUIBase::write() {
  const auto& achievement = *achievementInfo_;
  writeShrunk(at<UIText>("achievement_name"), nameRoom,
              LT(achievement.typeName, LTOption::T24, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  at<UIText>("tips").setText(LT(achievement.typeContent, LTOption::T18, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  at<UIText>("progress/progress_value")
      .setText(LT(fmt::format("{} / {}", achievement.value, achievement.targetValue), LTOption::T24,
                  {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  const auto style = Rewards::getImageNumberTypeForRewardType(achievement.rewardType);
  // Without a number style the text is emptied, or a row used again would keep the amount of its
  // former achievement.
  at<UIText>("reward/reward_money")
      .setText(style.empty()
                   ? StyledText()
                   : LT(achievement.rewardValue, style, {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_CENTER}));
  writeShrunk(at<UIText>("reward/reward_point"), rewardRoom,
              LT(LTString("ACHIEVEMENT_POINT") + ": " + std::to_string(achievement.achievementPoint), LTOption::T18,
                 {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
}

void AchievementListUIBase::onObtainButtonClicked() {
  // A drag of the list that ends on the button is no click.
  if (achievementView_.scrollbar().dragHappened()) return;
  // Given as both callbacks of the request, so that the waiting state ends whichever of them runs.
  const auto release = [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); };
  Presenter::instance().createWaiting();
  GameDataManager::requestData(GameDataManager::GET_ACHIEVEMENT_REWARD_TYPE, true, release, release,
                               {achievementInfo_->id});
}

}  // namespace karvo
