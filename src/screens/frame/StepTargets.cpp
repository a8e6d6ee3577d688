#include "screens/frame/StepTargets.h"

#include <string_view>

#include "lobby/Presenter.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

// How the bright part differs from the control's own rectangle.
constexpr Rectangle exactly{}, menuButton{3, 1, -6, -6}, listRow{2, 2, -5, -5};
constexpr Rectangle backButton{-12, -15, 14, 20}, userButton{2, 1, -8, -4};

Rectangle around(const UIView& view, const Rectangle& margin) {
  const Rectangle rect = view.absRect();
  return {view.getAntiAdaptX(rect.x) + margin.x, view.getAntiAdaptY(rect.y) + margin.y,
          view.getAntiAdaptX(rect.width) + margin.width, view.getAntiAdaptY(rect.height) + margin.height};
}

// The first visible view of that name, at any depth: what stands between is the screen's own affair.
UIView* findVisible(const UIView& below, std::string_view name) {
  for (const auto& view : below.children()) {
    if (!view->visible()) continue;
    if (view->name() == name) return view.get();
    if (auto* found = findVisible(*view, name)) return found;
  }
  return nullptr;
}

std::optional<StepTarget> target(UIView* control, const Rectangle& margin) {
  if (!control) return {};
  return StepTarget{.control = control, .bright = around(*control, margin)};
}

template <class Menu>
std::optional<StepTarget> menu(size_t button) {
  const auto* screen = Menu::instance();
  const auto buttons = screen ? screen->buttons() : std::vector<UIScrollBarButton*>();
  return target(button < buttons.size() ? buttons[button] : nullptr, menuButton);
}

// Of the screen that is shown, where it is this one.
UIView* controlOf(Screen screen, std::string_view name) {
  const auto* lobby = ExhibitionUIBase::instance();
  const auto* shown = lobby && lobby->isOpen(screen) ? lobby->currentUI() : nullptr;
  return shown ? findVisible(*shown, name) : nullptr;
}

std::optional<StepTarget> firstBattle() {
  auto* button = controlOf(Screen::Battle, "battle_button");
  auto found = target(button, exactly);
  // The whole row is bright.
  if (found && button->parent()) found->bright = around(*button->parent(), listRow);
  return found;
}

std::optional<StepTarget> upgrade() {
  auto* use = controlOf(Screen::Upgrade, "use_button");
  auto* buy = controlOf(Screen::Upgrade, "buy_button");
  auto found = target(buy ? buy : use, exactly);
  if (!found) return {};
  found->alsoUsable = use;
  found->hasFill = false;
  return found;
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
      return menu<BottomUIBase>(2);
    case StepControl::BattleButton:
      return menu<BottomUIBase>(4);
    case StepControl::BackButton:
      found = target(top ? &top->backButton() : nullptr, backButton);
      if (found) found->isWhite = true;
      return found;
    case StepControl::UserButton:
      return target(top ? &top->userBox().at("top_user_button") : nullptr, userButton);
    case StepControl::BuyTankButton:
      found = target(controlOf(Screen::Garage, "buy_button"), exactly);
      if (found) found->hasMask = found->hasFill = false;
      return found;
    case StepControl::TaskButton:
      return target(controlOf(Screen::Battle, "task_button"), exactly);
    case StepControl::SecondBattleButton:
      return firstBattle();
    case StepControl::UpgradeBuyButton:
      return upgrade();
    case StepControl::TaskCloseButton: {
      const auto* dialog =
          Presenter::instance().isOpen(Screen::TaskDialog) ? UIViewManager::instance()->topDialog() : nullptr;
      found = target(dialog ? findVisible(*dialog, "close_button") : nullptr, exactly);
      if (found) found->locksOthers = found->hasMask = false;
      return found;
    }
  }
  return {};
}

}  // namespace karvo
