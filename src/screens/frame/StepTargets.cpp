/*
 * Finds the control that a tutorial step points at and works out the bright rectangle around it.
 * findStepTarget() picks the screen by the step; its helpers fetch the view from that screen's
 * instance and hand it to around(), which turns a null view into an empty result. Nothing is
 * remembered between calls, so a caller can ask again until the screen is there. The result holds
 * a plain pointer and does not keep the control alive.
 */
#include "screens/frame/StepTargets.h"

#include "screens/battles/BattleListEquipItem.h"
#include "screens/battles/BattleListItem.h"
#include "screens/battles/BattleUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/GarageUIBase.h"
#include "screens/garage/UpgradeUIBase.h"
#include "screens/progress/TaskDialogUIBase.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

// How the bright part differs from the control's own rectangle.
constexpr Rectangle exactly{}, menuButton{3, 1, -6, -6}, battleRow{2, 2, -5, -5};
// x and y move the corner, width and height change the size. The back button's part begins 12
// further left and 15 higher; being 14 wider and 20 taller, it ends 2 beyond the right edge and 5
// below the lower one.
constexpr Rectangle backButton{-12, -15, 14, 20}, userButton{2, 1, -8, -4};

// The rectangle is converted to design units before the margin is added, so the margins hold at
// any screen size. A control at 100, 50 with a size of 80 by 40 design units and the margin
// userButton gives 102, 51, 72, 36.
std::optional<StepTarget> around(UIView* control, const Rectangle& margin) {
  if (!control) return {};
  const Rectangle rect = control->absRect();
  return StepTarget{.control = control,
                    .bright = {control->getAntiAdaptX(rect.x) + margin.x, control->getAntiAdaptY(rect.y) + margin.y,
                               control->getAntiAdaptX(rect.width) + margin.width,
                               control->getAntiAdaptY(rect.height) + margin.height}};
}

template <class Menu>
std::optional<StepTarget> menu(size_t button) {
  // A missing screen, a bar without buttons and an index past the end all lead to the same empty
  // result.
  const auto* screen = Menu::instance();
  const auto buttons = screen ? screen->buttons() : std::vector<UIScrollBarButton*>();
  return around(button < buttons.size() ? buttons[button] : nullptr, menuButton);
}

// The strip must have come to rest: before that nothing can be bought.
template <class Screen>
std::optional<StepTarget> purchase(const Screen* screen, UIButton* (Screen::*button)() const) {
  // The tests run from left to right, so the scroll bar is not asked before it exists, and the
  // getter below is not called on a null screen.
  const bool isReady = screen && screen->scrollbar() && screen->scrollbar()->isStopped();
  return around(isReady ? (screen->*button)() : nullptr, exactly);
}

std::optional<StepTarget> ofBattleList(StepControl control) {
  const auto* screen = BattleUIBase::instance();
  // Without its scroll bar the screen is not built yet, and at() below would look for views too
  // early.
  if (!screen || !screen->scrollbar()) return {};
  if (control == StepControl::TaskButton) return around(&screen->at("task_button"), exactly);
  if (control == StepControl::TechEquip) {
    const auto* techs = screen->equippedTechs();
    return around(techs ? &techs->at("tech_list") : nullptr, menuButton);
  }
  // The caller sends three steps here, so this is SecondBattleButton; it gets the first row of the
  // list.
  const auto rows = screen->rows();
  return around(rows.empty() ? nullptr : &rows[0]->button(), battleRow);
}

}  // namespace

std::optional<StepTarget> findStepTarget(StepControl control) {
  auto* top = TopUIBase::instance();
  std::optional<StepTarget> found;
  switch (control) {
    case StepControl::NextButton:
      return menu<MainUIBase>(4);
    case StepControl::GarageButton:
      return menu<BottomUIBase>(0);
    case StepControl::UpgradeButton:
      return menu<BottomUIBase>(1);
    case StepControl::TechButton:
      return around(BottomUIBase::instance() ? BottomUIBase::instance()->child("tech_button") : nullptr, exactly);
    case StepControl::BattleButton:
      return menu<BottomUIBase>(4);
    case StepControl::BackButton:
      // Changes to the result need the test that follows: writing through an empty optional is
      // undefined.
      found = around(top ? &top->backButton() : nullptr, backButton);
      if (found) found->isWhite = true;
      return found;
    case StepControl::UserButton:
      return around(top ? &top->userBox().at("top_user_button") : nullptr, userButton);
    case StepControl::BuyTankButton:
      found = purchase(GarageUIBase::instance(), &GarageUIBase::buy_button);
      // The tank stays as bright as the button.
      if (found) found->hasMask = found->hasFill = false;
      return found;
    case StepControl::UpgradeBuyButton:
      found = purchase(UpgradeUIBase::instance(), &UpgradeUIBase::buyButton);
      if (found) found->hasFill = false;
      return found;
    case StepControl::TaskButton:
    case StepControl::SecondBattleButton:
    case StepControl::TechEquip:
      return ofBattleList(control);
    case StepControl::TaskCloseButton: {
      const auto* dialog = TaskDialogUIBase::instance();
      found = around(dialog ? dialog->child("group/close_button") : nullptr, exactly);
      if (found) found->locksOthers = found->hasMask = false;
      return found;
    }
  }
  // Each case returns by itself, so this is reached only by a value without a case.
  return {};
}

}  // namespace karvo
