/*
 * Draws one day of the sign-in calendar: its number, its state, and the icon and caption of its
 * reward. The constructor looks up the reward's kind, and startLoading() builds the layout and
 * fills it in one go, since the state does not change afterwards. The calendar's dialog reuses
 * showIcon(), amount() and textStr() when the day is tapped, so a change to them shows in both
 * places.
 */
#include "screens/progress/SignListUIBase.h"

#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/RewardKinds.h"
#include "screens/progress/ListRow.h"
#include "screens/progress/RewardPicture.h"
#include "screens/progress/SignUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr double captionRoom = 146;

}  // namespace

const Handlers& SignListUIBase::handlers() const {
  static const Handlers table{{"onDayButtonClicked", &SignListUIBase::onDayButtonClicked}};
  return table;
}

SignListUIBase::SignListUIBase(SignUIBase& calendar, uint32_t index, const Reward& reward, State state)
    : calendar_(calendar), index_(index), reward_(reward), kind_(RewardKind::find(reward.reward_type)), state_(state) {}

void SignListUIBase::startLoading() {
  buildRow(*this, calendar_, XMLResourcesBase::SIGN_LIST_ITEM);
  const bool isToday = state_ == State::Today, isSigned = state_ == State::Signed;
  // The index counts from 0 and the shown day from 1, so index 0 reads as day 1.
  at<UIText>("day_button/day")
      .setText(LT(index_ + 1, LTOption::T22, {isToday ? LTOption::COLOR_BLACK : LTOption::COLOR_WHITE}));
  at("day_button/background").setVisible(!isToday);
  at("day_button/today").setVisible(isToday);
  at("day_button/mask").setVisible(isSigned);
  at("day_button/sign_icon").setVisible(isSigned);
  // RewardKind::find() gave nothing for this reward type. The day keeps its number and state but
  // gets no icon or caption; showIcon(), amount() and caption() may read kind_ without a check
  // only because of this return.
  if (!kind_) return;
  showIcon(at<UIImage2D>("day_button/icon"));
  writeShrunk(at<UIText>("day_button/text"), captionRoom, caption());
}

void SignListUIBase::showIcon(UIImage2D& view) const {
  const Point2D box = type() == REWARD_TYPE::TANK                                      ? Point2D(133, 75)
                      : type() == REWARD_TYPE::PATTERN || type() == REWARD_TYPE::DECAL ? Point2D(70, 50)
                                                                                       : Point2D(60, 60);
  showReward(view, *kind_, reward_.model_id, box);
}

std::string SignListUIBase::textStr() const {
  switch (type()) {
    case REWARD_TYPE::TANK:
      return replaceFirst(LTString(GameTables::getTankNameByModelId(reward_.model_id)), "\n", " ");
    case REWARD_TYPE::PATTERN:
    case REWARD_TYPE::DECAL:
      // The factor turns minutes into milliseconds: a useful_life of 1440 becomes 86,400,000,
      // which is one day.
      return GameTexts::getShowTimeString(reward_.useful_life * 60'000.0);
    default:
      return std::to_string(reward_.reward_number);
  }
}

StyledText SignListUIBase::amount(bool isSmall) const {
  const char* size = isSmall ? LTOption::T17 : LTOption::T28;
  // A kind with its own number style is drawn in those picture digits; the rest falls through to
  // plain letters.
  if (const auto style = kind_->numberOf(reward_.model_id); !style.empty()) {
    return LT(reward_.reward_number, style,
              {LTOption::NUMBER_ICON_NONE, isSmall ? LTOption::NUMBER_MODE_SMALL : LTOption::NUMBER_MODE_NORMAL,
               LTOption::ALIGN_CENTER});
  }
  const auto plain = [&](const std::string& text) {
    return LT(LTPlain(text), size, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER});
  };
  if (type() == REWARD_TYPE::PATTERN || type() == REWARD_TYPE::DECAL) {
    const auto paint = PlayerGoods::getPatternDecalInfoByTypeAndID(static_cast<uint32_t>(REWARD_TYPE::goodsOf(type())),
                                                                   reward_.model_id);
    // Without an entry for this paint the text is empty rather than an error.
    return plain(paint ? paint->getPatternDecalStrByInfo() : "");
  }
  return type() == REWARD_TYPE::BOX ? StyledText() : plain(textStr());
}

StyledText SignListUIBase::caption() const {
  if (type() == REWARD_TYPE::BOX || type() == REWARD_TYPE::CHEST) {
    return LT(LTString(std::string(kind_->name)), LTOption::T17, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER});
  }
  if (type() != REWARD_TYPE::PATTERN && type() != REWARD_TYPE::DECAL) return amount(true);
  // A paint's caption is what it does followed by how long it lasts. Two styled texts cannot share
  // one colour setting, so the runs of the second, in light blue, are appended to those of the
  // first.
  auto text = amount(true);
  const auto life = LT(" (" + textStr() + ")", LTOption::T17, LTOption::COLOR_LIGHTBLUE);
  text.runs.insert(text.runs.end(), life.runs.begin(), life.runs.end());
  return text;
}

void SignListUIBase::onDayButtonClicked() {
  // The press that ends a drag of the list must not count as a tap. The kind is checked here
  // because showSignDialog() dereferences it.
  if (kind_ && !calendar_.scrollbar().dragHappened()) calendar_.showSignDialog(*this);
}

}  // namespace karvo
