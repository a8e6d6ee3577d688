#pragma once

#include <functional>
#include <vector>

#include "lobby/Presenter.h"

namespace karvo {

// A lobby without screens: dialogs wait for `answer`, and the waiting view only counts.
class HeadlessPresenter : public Presenter {
 public:
  void createDialog(const Dialog& dialog) override;
  void createAvatar(const std::string& key, Callback dismissed, const std::string& message) override;
  void askForName(const std::string&) override {}
  void closeAvatar() override {}

  void createWaiting(Callback callback) override;
  void createWaitingResource(Callback callback) override;
  void setWaitingPrepared() override;
  void destoryWaiting() override;
  bool haveLoadingView() const override { return false; }
  bool isCovered() const override { return !dialogs.empty() || pending_ > 0; }
  bool haveDialog() const override { return !dialogs.empty(); }
  void playSound(const std::string&) override {}
  void openAddress(const std::string&) override {}

  // Closes the newest dialog; the key that names it, or "" without one.
  std::string answer(bool yes = true);

  std::vector<Dialog> dialogs;
  std::function<void(const Dialog&)> onDialog;  // hears of each new one

 private:
  void finish();

  int pending_ = 0;
  std::vector<Callback> callbacks_;
};

}  // namespace karvo
