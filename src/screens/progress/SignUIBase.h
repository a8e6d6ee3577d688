#pragma once

#include "base/Handle.h"
#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class SignListUIBase;
class UIScrollBar2D;

// The calendar: a reward for each sign-in of the month, one a day.
class SignUIBase : public LobbyPopUp {
 public:
  SignUIBase();

  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onConfirmClicked();
  void onHelpButtonClicked();
  void onCloseButtonClicked() { closeUI(); }
  // Tells for a moment what the day brings.
  void showSignDialog(const SignListUIBase& day);
  UIScrollBar2D& scrollbar() const;

 private:
  void fill() override;
  void write();
  void addDays();
  void showAchievement();
  void showVip();
  void showCountdown();

  // A board that goes by itself.
  struct Board {
    const char* view;
    double secondsLeft = 0;
  };
  void show(Board& board, double seconds);
  void fade(Board& board, double seconds);

  Board dialog_{"group/dialog"}, help_{"group/help_board"};
  Handle renewed_;
};

}  // namespace karvo
