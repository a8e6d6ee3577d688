#pragma once

#include "lobby/Lists.h"
#include "screens/frame/TurningPanel.h"

namespace karvo {

class SaleInfo;
class UIButton2D;

// At the left of the main screen the offers take turns; a tap opens the pop-up at the one in view.
class MainSaleButtonUIBase : public TurningPanel {
 public:
  explicit MainSaleButtonUIBase(MainUIBase& parentView);
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onSaleButtonClicked(UIButton2D* button);

 protected:
  void addPages(const Xml& layout) override;
  void fill() override;

 private:
  void updateText();

  const SharedList<SaleInfo> sales_;  // by page
  int64_t shownSecond_ = -1;
};

}  // namespace karvo
