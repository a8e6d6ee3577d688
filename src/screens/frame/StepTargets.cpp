#include "screens/frame/StepTargets.h"

#include "lobby/Presenter.h"
#include "lobby/progress/GameStepManager.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/GarageUIBase.h"
#include "screens/garage/UpgradeUIBase.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

// How the bright part differs from the control's own rectangle.
constexpr Rectangle menuButton{3, 1, -6, -6}, backButton{-12, -15, 14, 20}, userButton{2, 1, -8, -4};

StepTarget around(UIView& control, const Rectangle& margin, bool isWhite = false) {
  const Rectangle rect = control.absRect();
  return {&control,
          {control.getAntiAdaptX(rect.x) + margin.x, control.getAntiAdaptY(rect.y) + margin.y,
           control.getAntiAdaptX(rect.width) + margin.width, control.getAntiAdaptY(rect.height) + margin.height},
          isWhite};
}

template <class Screen>
std::optional<StepTarget> menu(size_t button) {
  const auto* screen = Screen::instance();
  const auto buttons = screen ? screen->buttons() : std::vector<UIScrollBarButton*>();
  if (button >= buttons.size()) return {};
  return around(*buttons[button], menuButton);
}

std::optional<StepTarget> button(UIView* control) {
  return control ? std::optional(around(*control, {})) : std::nullopt;
}

}  // namespace

std::optional<StepTarget> findStepTarget(StepControl control) {
  auto* top = TopUIBase::instance();
  switch (control) {
    case StepControl::NextButton:
      return menu<MainUIBase>(4);
    case StepControl::GarageButton:
      return menu<BottomUIBase>(0);
    case StepControl::UpgradeButton:
      return menu<BottomUIBase>(1);
    case StepControl::TechButton:
      return button(BottomUIBase::instance() ? BottomUIBase::instance()->child("tech_button") : nullptr);
    case StepControl::BattleButton:
      return menu<BottomUIBase>(4);
    case StepControl::BackButton:
      return top ? std::optional(around(top->backButton(), backButton, true)) : std::nullopt;
    case StepControl::UserButton:
      return top ? std::optional(around(top->userBox().at("top_user_button"), userButton)) : std::nullopt;
    case StepControl::BuyTankButton:
      return button(GarageUIBase::instance() ? GarageUIBase::instance()->buy_button() : nullptr);
    case StepControl::UpgradeBuyButton:
      return button(UpgradeUIBase::instance() ? UpgradeUIBase::instance()->buyButton() : nullptr);
    default:
      return {};
  }
}

}  // namespace karvo
