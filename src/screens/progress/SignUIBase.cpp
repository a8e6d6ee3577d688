/*
 * Shows the month's sign-in rewards as a scrolling grid of days, lets the player collect today's,
 * and explains a day when it is tapped. onloadResourcesCompleted() fetches the reward pictures
 * before it hands on to the base class; fill() then writes the texts and builds the days from the
 * SignIn singleton. On each frame update() fades the two boards and refreshes the countdown. When
 * SignIn signals a change, the screen is opened anew instead of being redrawn, so the days can
 * keep the state they were built with.
 */
#include "screens/progress/SignUIBase.h"

#include <algorithm>
#include <cmath>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/progress/RewardKinds.h"
#include "lobby/progress/Rewards.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/Fitting.h"
#include "screens/progress/AchievementTip.h"
#include "screens/progress/SignListUIBase.h"
#include "system/Clock.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Sign_Background", "assets/baseui/sign/Sign_Background.png"},
    {"Sign_Button", "assets/baseui/sign/Sign_Button.png"},
    {"Sign_Button_Pressed", "assets/baseui/sign/Sign_Button_Pressed.png"},
    {"Sign_Button_Disabled", "assets/baseui/sign/Sign_Button_Disabled.png"},
    {"Help_Button", "assets/baseui/sign/Help_Button.png"},
    {"Help_Button_Pressed", "assets/baseui/sign/Help_Button_Pressed.png"},
    {"Dialog_Background", "assets/baseui/sign/Dialog_Background.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"Today_Background", "assets/baseui/sign/Today_Background.png"},
    {"Normal_Background", "assets/baseui/sign/Normal_Background.png"},
    {"Sign_Icon", "assets/baseui/sign/Sign_Icon.png"},
    {"Mask", "assets/baseui/sign/Mask.png"},
    {"Bottom_Tip_Bg", "assets/baseui/sign/Bottom_Tip_Bg.png"},
    {"Top_Vip", "assets/baseui/sign/Top_Vip.png"},
};

// Layout measures in design units, turned into screen units by getAdaptX() and getAdaptY(). Five
// columns of 166 take 830 of the list's width of 832, so a change to one of these numbers has to
// keep the others in step.
constexpr double listWidth = 832, listHeight = 270;
constexpr uint32_t daysInRow = 5;
constexpr double columnWidth = 166, rowHeight = 130, firstRow = 10;
constexpr double dialogSeconds = 2.5, helpSeconds = 5, fadeSeconds = 0.6;

}  // namespace

const Handlers& SignUIBase::handlers() const {
  static const Handlers table{{"onConfirmClicked", &SignUIBase::onConfirmClicked},
                              {"onHelpButtonClicked", &SignUIBase::onHelpButtonClicked},
                              {"onCloseButtonClicked", &SignUIBase::onCloseButtonClicked}};
  return table;
}

SignUIBase::SignUIBase() : LobbyPopUp(Screen::Sign, pictures) {}

UIScrollBar2D& SignUIBase::scrollbar() const { return at<UIScrollBar2D>("group/content_group"); }

// ---- The month

// All rewards are seen as soon as the calendar is.
void SignUIBase::onloadResourcesCompleted() {
  // The key and address are put together just as showReward() does it, so that the days and the
  // dialog ask for the same pictures that are loaded here. A reward of unknown kind is left out,
  // as its day shows no icon either.
  std::vector<UIViewResource> rewards;
  if (const auto& month = SignIn::instance().signIn) {
    for (const auto& reward : month->month_signs) {
      const auto* kind = RewardKind::find(reward.reward_type);
      if (!kind) continue;
      const auto picture = kind->pictureOf(reward.model_id);
      rewards.push_back({.key = picture, .url = "assets/" + picture, .bIcon = true});
    }
  }
  // The base class's completion step waits in the callback, so it runs only after the reward
  // pictures have been dealt with.
  loadResources(rewards, [this] { LobbyPopUp::onloadResourcesCompleted(); });
}

void SignUIBase::fill() {
  write();
  // The list gets its size before addDays() fills it and scrolls to today.
  scrollbar().init(listWidth, listHeight);
  at("group/confirm").setVisible(!SignIn::instance().isSignUp);
  addDays();
  showAchievement();
  showVip();
  // Another day, or another month.
  renewed_ = SignIn::instance().signalCalendar.add([] { Presenter::instance().open(Screen::Sign); });
}

void SignUIBase::write() {
  const auto& signIn = SignIn::instance();
  const auto write = [this](const char* view, const std::string& text, const char* size, const char* color) {
    at<UIText>(view).setText(LT(LTPlain(text), size, {color, LTOption::ALIGN_CENTER}));
  };
  // NOT_SET is a marker, not a count, and must not reach the text; it is shown as 0.
  const auto left = signIn.expiredDayCount == NOT_SET ? 0 : signIn.expiredDayCount;
  write("group/title", LTString("DAYSIGN_TITLE"), LTOption::T28, LTOption::COLOR_LIGHTKHAKI);
  write("group/tips", GameTexts::fill("DAYSIGN_TIPS", "#{day}", std::to_string(left)), LTOption::T20,
        LTOption::COLOR_LIGHTKHAKI);
  write("group/confirm/text", LTString("DAYSIGN_COLLECT"), LTOption::T28, LTOption::COLOR_BROWNGREEN);
  write("group/help_board/text", LTString("DAYSIGN_HELP_INFORMATION"), LTOption::T24, LTOption::COLOR_LIGHTKHAKI);
}

void SignUIBase::addDays() {
  const auto& signIn = SignIn::instance();
  if (!signIn.signIn) return;
  const uint32_t signedDays = signIn.dayCount == NOT_SET ? 0 : signIn.dayCount;
  // The index of the day to scroll to. With 4 days signed and today still open it is 4, the fifth
  // day. Once today is signed the count is 5, and one less gives 4 again. The test for more than 0
  // keeps the unsigned subtraction from wrapping round.
  const uint32_t today = signIn.isSignUp && signedDays > 0 ? signedDays - 1 : signedDays;
  auto& list = scrollbar();
  uint32_t index = 0;
  for (const auto& reward : signIn.signIn->month_signs) {
    // The order of the tests matters: a signed day stays Signed even when it is today's. After
    // signing in, no day is marked Today, and the next one is still Coming.
    const auto state = index < signedDays                   ? SignListUIBase::State::Signed
                       : index == today && !signIn.isSignUp ? SignListUIBase::State::Today
                                                            : SignListUIBase::State::Coming;
    const auto day = make<SignListUIBase>(*this, index, reward, state);
    list.addList(day);
    // The division is between whole numbers and gives the row before it is multiplied. Index 7
    // lands in column 2 of row 1, at x 332 and y 140.
    day->setPosition(
        {day->getAdaptX(index % daysInRow * columnWidth), day->getAdaptY(index / daysInRow * rowHeight + firstRow)});
    ++index;
  }
  if (index == 0) return;

  // Rounds up so that a row begun counts as a whole one: 31 days give 35 / 5 = 7 rows and a
  // content height of 920.
  const double rows = (index + daysInRow - 1) / daysInRow;
  list.content()->setHeight(list.getAdaptY(rows * rowHeight + firstRow));
  list.initListRect();
  // Brings today's row to the top of the list. firstRow is left out, which keeps the gap of 10
  // above the row: index 12 is in row 2, which begins at 270, and the list scrolls to 260. Near
  // the end of the month the scroller's maximum takes over.
  const double place = list.getAdaptY(today / daysInRow * rowHeight);
  list.scroller().setVerticalScrollPosition(std::min(place, list.scroller().vertical().max));
}

void SignUIBase::showAchievement() {
  const auto& signIn = SignIn::instance();
  if (!signIn.signIn) return;
  const auto& state = *signIn.signIn;
  const auto text = achievementTip("SIGN_ACHIEVEMENT_TIPS", LTOption::T20_R, state.achievement_id, state.day);
  // No text means there is no achievement to announce, and the tip is left as the layout has it.
  if (text.runs.empty()) return;
  auto& tip = at("group/achievement_tips");
  tip.setVisible(true);
  tip.at<UIText>("text").setText(text);
}

void SignUIBase::showVip() {
  const auto* player = PlayerAccount::player();
  if (!player || player->vip_left_sec == 0) return;
  at("group/vip_icon").setVisible(true);
  auto& text = at<UIText>("group/vip_countdown");
  text.setVisible(true);
  const auto left = GameTexts::getShowTimeString(static_cast<double>(PlayerAccount::instance().vipLeftTime()), 1);
  text.setText(LT(left, LTOption::T26, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

// ---- The frame

void SignUIBase::update(double seconds) {
  LobbyPopUp::update(seconds);
  // The boards and the countdown look up views by name, so they are left alone until loading is
  // complete.
  if (!isLoadResourcesCompleted()) return;
  fade(dialog_, seconds);
  fade(help_, seconds);
  showCountdown();
}

// Only one board stays up at a time. Setting the other's time to 0 makes its next fade() give it
// an alpha of 0 and hide it. Showing a board that is already up starts its time afresh.
void SignUIBase::show(Board& board, double seconds) {
  (&board == &dialog_ ? help_ : dialog_).secondsLeft = 0;
  board.secondsLeft = seconds;
  at(board.view).setVisible(true);
}

void SignUIBase::fade(Board& board, double seconds) {
  auto& view = at(board.view);
  if (!view.visible()) return;
  // Opaque until fadeSeconds are left, then fading in step with the time: 0.3 seconds left give an
  // alpha of 0.5. Clamping holds the value at 1 during the longer wait before that, and setting it
  // on every frame makes a board opaque again when it is shown once more.
  view.group2D().setAlpha(std::clamp(board.secondsLeft / fadeSeconds, 0.0, 1.0));
  board.secondsLeft -= seconds;
  if (board.secondsLeft <= 0) view.setVisible(false);
}

void SignUIBase::showCountdown() {
  const auto& signIn = SignIn::instance();
  // The countdown to the next day matters only after today's sign-in, and NEVER means that no end
  // of the day is known.
  if (!signIn.isSignUp || signIn.signInDayEnd == NEVER) return;
  // The end of the day may already lie behind the frame's time; the countdown then stands at 0
  // instead of turning negative.
  const auto left = static_cast<double>(std::max<int64_t>(0, signIn.signInDayEnd - frameTime()));
  // The time is in milliseconds, and the whole seconds are handed over so that the text is rebuilt
  // when they change and not on every frame: 90,999 and 90,001 both give 90.
  if (!callbackPerSecond("REFRESH_TIME", std::floor(left / 1000))) return;
  // fill() hides the button only if the sign-in was done by then; this also covers one that
  // becomes known while the calendar is open.
  at("group/confirm").setVisible(false);
  at<UIText>("group/time_text")
      .setText(LT(LTString("SIGN_REFRESH_TIME") + ": #{time}", LTOption::T20,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER},
                  {{"time", GameTexts::getShowTimeString(left), LTOption::T20, LTOption::COLOR_LIGHTBLUE}}));
}

// ---- Boards

void SignUIBase::onHelpButtonClicked() { show(help_, helpSeconds); }

// Needs a day whose kind() is not null, which SignListUIBase::onDayButtonClicked() checks before
// it calls. The board is a single view that is rewritten for each day, so every part of it has to
// be set here, or the previous day's would remain.
void SignUIBase::showSignDialog(const SignListUIBase& day) {
  show(dialog_, dialogSeconds);
  const auto& kind = *day.kind();
  auto& board = at(dialog_.view);
  const auto write = [&](const char* view, const std::string& text, const char* size, const char* color) {
    board.at<UIText>(view).setText(LT(LTPlain(text), size, {color, LTOption::ALIGN_CENTER}));
  };
  write("type_text", LTString(std::string(kind.name)), LTOption::T28, LTOption::COLOR_LIGHTKHAKI);
  board.at<UIText>("num_text").setText(day.amount(false));
  // The text is chosen by the number of the reward type, so type 3 would read SIGN_TIPS_3. What
  // fills the #{time} slot is not always a time: textStr() may also give an amount or a tank's
  // name.
  write("tips", GameTexts::fill("SIGN_TIPS_" + std::to_string(day.type()), "#{time}", day.textStr()), LTOption::T24,
        LTOption::COLOR_WHITE);
  write("bottom_text", GameTexts::fill("SIGN_CAN_RECEIVE", "#{day}", std::to_string(day.index() + 1)), LTOption::T22,
        LTOption::COLOR_LIGHTKHAKI);

  auto& icon = board.at<UIImage2D>("icon");
  day.showIcon(icon);
  // Comes last because the widths to be centred depend on the icon's size and on both texts set
  // above.
  centreTogether(board.width() / 2, 8, {&icon, &board.at("type_text"), &board.at("num_text")});
}

// ---- Signing in

void SignUIBase::onConfirmClicked() {
  Presenter::instance().createWaiting();
  // What was earned counts, whatever has become of the pop-up.
  const auto take = [popUp = weak_from_this()](const op::Reply& reply) {
    const auto signedIn = reply.as<XMO_MonthSignIn_Succeed_200>();
    auto& rewards = Rewards::instance();
    for (const auto& change : signedIn->resources_change_list) rewards.setBouns(change, signedIn->role_message_id);
    // The request holds only a weak pointer and so does not keep the pop-up alive. The lock fails
    // once the pop-up is destroyed; disposed() covers one that something still holds although it
    // has been taken down. The rewards are booked before this, and the waiting state is ended
    // after it, in either case.
    const auto self = std::static_pointer_cast<SignUIBase>(popUp.lock());
    if (self && !self->disposed()) self->closeUI();
    Presenter::instance().setWaitingPrepared();
    rewards.setRankExpLevelUp(signedIn->level_up_bonus_list, signedIn->role_message_id);
  };
  GameDataManager::requestData(GameDataManager::DAY_MONTH_SIGN_IN_TYPE, true, take);
}

}  // namespace karvo
