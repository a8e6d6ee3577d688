#pragma once

#include "lobby/Lists.h"
#include "lobby/shop/Promotions.h"
#include "screens/frame/TurningPanel.h"

namespace karvo {

class UIButton2D;
class UIScrollBarSprite;

// The running events, a page each; a tap opens the pop-up at the one in view.
class BillboardUIBase : public TurningPanel {
 public:
  explicit BillboardUIBase(MainUIBase& parentView);
  const Handlers& handlers() const override;

  void onScroll(UIScrollBarSprite* page);
  void onGoButtonClicked(UIButton2D* button);

 protected:
  void addPages(const Xml& layout) override;
  void fill() override;

 private:
  void setText();

  const SharedList<ActiveInfo> events_;
};

}  // namespace karvo
