/*
 * Counts down the time left on the pattern or decal in use and offers its renewal. Everything
 * hangs on update(): it looks up the paint afresh, closes the pop-up when there is nothing to
 * count, draws the picture and name when the model has changed, and passes on to the time. The
 * price, the sale and the button are redone only together with a new second, so the two remembered
 * values, shownModel_ and recordTime_, decide how much work a frame does.
 */
#include "screens/garage/PatternDecalCountdownUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "screens/frame/Fitting.h"
#include "screens/garage/CustomizeUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"PatternDecal_Countdown_Bg", "assets/baseui/paint/Countdown_Bg.png"},
    {"Sale_Background", "assets/baseui/paint/Sale_Background.png"},
    {"Red_Line", "assets/baseui/paint/Red_Line.png"},
    {"Bottom_Button_Groove", "assets/baseui/paint/Button_Groove.png"},
    {"Bottom_Button", "assets/baseui/paint/Button.png"},
    {"Bottom_Button_Pressed", "assets/baseui/paint/Button_Pressed.png"},
    {"Bottom_Button_Disabled", "assets/baseui/paint/Button_Disabled.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
};

// Tries the sizes in the order given and stops at the first that fits, so they must run from large
// to small. If none fits, the last stays: a very long title ends in T18, still too wide.
void write(UIText& view, const std::string& text, std::initializer_list<const char*> sizes, const char* colour) {
  for (const char* size : sizes) {
    view.setText(LT(text, size, colour));
    if (view.textWidth() <= view.composeWidth()) return;
  }
}

}  // namespace

const Handlers& PatternDecalCountdownUIBase::handlers() const {
  using P = PatternDecalCountdownUIBase;
  static const Handlers table{{"onBottomButtonClicked", &P::onBottomButtonClicked},
                              {"onCloseButtonClicked", &P::onCloseButtonClicked}};
  return table;
}

PatternDecalCountdownUIBase::PatternDecalCountdownUIBase(Paint kind)
    : LobbyPopUp(Screen::PatternDecalCountdown, pictures), kind_(kind) {}

std::shared_ptr<PaintInfo> PatternDecalCountdownUIBase::paint() const { return PlayerGoods::defaultPaint(kind_); }

// Writes what depends on the kind alone; as that is constant, update() need not touch it again.
void PatternDecalCountdownUIBase::fill() {
  write(at<UIText>("group/title"),
        LTString(kind_ == Paint::Pattern ? "PATTERN_COUNTDOWN_TITLE" : "DECAL_COUNTDOWN_TITLE"),
        {LTOption::T28, LTOption::T22, LTOption::T18}, LTOption::COLOR_LIGHTKHAKI);
  auto& tips = at<UIText>("group/tips");
  tips.setBalanced(true);
  tips.setText(LT(LTString("PATTERN_DECAL_COUNTDOWN_TIPS"), LTOption::T20, LTOption::COLOR_GRAY));
}

void PatternDecalCountdownUIBase::update(double seconds) {
  PopUI::update(seconds);
  // Without the layout there are no views to write into yet.
  if (!child("group")) return;
  const auto worn = paint();
  // A life of -1 stands for a paint that lasts for ever.
  if (!worn || worn->usefullLife() == -1) return closeUI();
  // The exchange compares and remembers in one step. NOT_SET at the start makes the first paint
  // count as a change.
  if (worn->modelID() != std::exchange(shownModel_, worn->modelID())) showPaint(*worn);
  updateTime(*worn);
}

void PatternDecalCountdownUIBase::showPaint(const PaintInfo& paint) {
  // No clamped time equals -1, so updateTime() writes the time and price anew even if the new
  // paint has just as many seconds left as the old one.
  recordTime_ = -1;
  at<UIImage2D>("group/icon").loadImage("Icon" + paint.nameString(), paint.resourcePath(), {}, true);
  auto& text = at<UIText>("group/value_info");
  const auto written = [&](const char* size) {
    return joined(
        {LT(paint.getPatternDecalStrByInfo(), size, LTOption::COLOR_LIGHTKHAKI),
         LT(" (" + paint.getPatternDecalUsefulLife() + ")", size, {LTOption::COLOR_LIGHTBLUE, LTOption::FONT_EN})});
  };
  writeFitting(text, text.composeWidth(), {written(LTOption::T22), written(LTOption::T18)});
}

void PatternDecalCountdownUIBase::updateTime(const PaintInfo& paint) {
  // Whole seconds, never below zero: 61500 ms gives 61, and -1500 ms gives 0.
  const int64_t seconds = std::max<int64_t>(0, paint.remnantMillisecond() / 1000);
  // Most frames end here, since the second is still the same.
  if (seconds == std::exchange(recordTime_, seconds)) return;
  at<UIText>("group/time_text")
      .setText(joined({LT(LTString("SALE_END_TIME") + ": ", LTOption::T22, LTOption::COLOR_LIGHTKHAKI),
                       LT(GameTexts::getShowTimeString(static_cast<double>(seconds) * 1000), LTOption::T22,
                          LTOption::COLOR_LIGHTBLUE)}));
  updatePrice(paint);
}

void PatternDecalCountdownUIBase::updatePrice(const PaintInfo& paint) {
  const auto& tanks = OwnedTanks::instance();
  const bool canRenew = kind_ == Paint::Pattern ? tanks.canRenewCurrentPattern() : tanks.canRenewCurrentDecal();
  showSale(paint, canRenew);
  auto& button = at<UIButton2D>("group/bottom_btn");
  auto& text = button.at<UIText>("text");
  // Equal means that the button is in the wrong state, disabled though renewal is possible or the
  // reverse; otherwise it is left alone.
  if (button.isDisabled() == canRenew) button.setEnabled(canRenew);
  if (!canRenew) {
    text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
    return text.setText(LT(LTString("GARAGE_EQUIPPED"), LTOption::T24, LTOption::COLOR_WHITE));
  }
  // Read once, so that the price and the mask on the button speak of the same moment.
  const int64_t left = paint.remnantMillisecond();
  const auto price = paint.getRenewalsNowPriceInfo(left);
  // Takes away the outline that the other branch may have set earlier.
  text.setOutline({});
  text.setText(LT(price.number, price.type, {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK}));
  button.at<UIMask2D>("default/mask").setValue(paint.getPercent(left));
}

// The sale line appears with any sale on this model. The struck price needs a renewal on offer as
// well, since otherwise the button shows no price to set it against.
void PatternDecalCountdownUIBase::showSale(const PaintInfo& paint, bool canRenew) {
  const auto sale = Sales::instance().getSalesMessage(paint.garageType(), paint.modelID());
  at("group/sale").setVisible(sale != nullptr);
  at("group/original_price").setVisible(sale && canRenew);
  at("group/red_line").setVisible(sale && canRenew);
  if (!sale) return;
  std::string text = discountLine(sale->info.discount);
  // The time limit keeps moving because updatePrice() comes here with every new second.
  if (sale->hasTimeLimit()) text += " " + sale->timeLimit();
  write(at<UIText>("group/sale/sale_text"), text, {LTOption::T20, LTOption::T17}, LTOption::COLOR_WHITE);
  const auto full = paint.getRenewalsPriceInfo(paint.remnantMillisecond());
  at<UIText>("group/original_price").setText(LT(full.number, full.type, LTOption::ALIGN_CENTER));
}

void PatternDecalCountdownUIBase::onBottomButtonClicked() {
  // Looks up the paint again at the click, as the one in use may have changed or gone since the
  // last frame.
  if (const auto worn = paint()) CustomizeUIBase::buy(kind_, worn->modelID());
}

}  // namespace karvo
