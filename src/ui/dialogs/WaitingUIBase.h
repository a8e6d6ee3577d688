#pragma once

#include <functional>
#include <vector>

#include "ui/UIViewContainer.h"

namespace karvo {

// The spinner over the screen, and the work that waits with it. UIViewManager makes and removes it.
class WaitingUIBase : public UIViewContainer2D {
 public:
  WaitingUIBase();

  // A prepared callback waits only for files, the others also for every announced request.
  void pushCallback(bool isPrepared, std::function<void()> callback);
  void addNeedPreparedCnt() { ++needPreparedCnt_; }
  void releaseNeedPrepareCnt() {
    if (needPreparedCnt_ > 0) --needPreparedCnt_;
  }
  bool isPrepared() const { return needPreparedCnt_ == 0; }
  // Behind it lies the screen that the player will use, as they see it.
  bool isForFilesOnly() const { return isPrepared() && callbacks_.empty(); }
  // Finishes at once where nothing is missing any more.
  void updatePrepared();

  void dispose() override;
  void display() override;
  void dismiss() override;
  void update(double seconds) override;

 private:
  struct Item {
    bool isPrepared;
    std::function<void()> callback;
  };
  void runCallbacks(std::vector<Item>& items);

  int needPreparedCnt_ = 0;
  std::vector<Item> callbacks_;
};

}  // namespace karvo
