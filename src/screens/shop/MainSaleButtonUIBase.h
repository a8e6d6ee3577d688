#pragma once

#include <functional>

#include "lobby/Lists.h"
#include "screens/frame/MainUIBase.h"

namespace karvo {

class SaleInfo;
class UIButton2D;
class UIScrollBarView;

// At the left of the main screen the offers take turns; a tap opens the pop-up at the one in view.
class MainSaleButtonUIBase : public MainPanel {
 public:
  explicit MainSaleButtonUIBase(MainUIBase& parentView) : parentView_(parentView) {}
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onSaleButtonClicked(UIButton2D* button);
  void playShowAnimation();
  void playHideAnimation(std::function<void()> hidden) override;

 private:
  void setText();
  void updateText();
  void turnPage();

  MainUIBase& parentView_;
  UIScrollBarView* scrollbar_ = nullptr;
  SharedList<SaleInfo> sales_;  // by page
  std::function<void()> hidden_;
  int64_t nextTurn_ = 0;
  int64_t shownSecond_ = -1;
};

}  // namespace karvo
