#pragma once

#include <memory>

#include "base/Handle.h"
#include "net/packet/Forward.h"
#include "screens/frame/LobbyPopUp.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

// The challenges of the day, or how many days in a row the player has met them all.
class TaskDialogUIBase : public OnlyOne<TaskDialogUIBase, LobbyPopUp> {
 public:
  TaskDialogUIBase();

  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onCloseButtonClicked() { closeUI(); }
  // A tutorial may wait for it.
  void closeUI() override;

 private:
  void fill() override;
  void showTasks();
  void showChain();
  void showCountdown();

  std::shared_ptr<XMO_DayChallenge_200> mission_;  // null before the first list
  Handle renewed_;
};

}  // namespace karvo
