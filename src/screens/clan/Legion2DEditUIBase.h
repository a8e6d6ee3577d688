#pragma once

#include "screens/clan/Legion2DCreatUIBase.h"

namespace karvo {

// The founder changes the clan's shield and who may join it, both at once, and its name by itself.
class Legion2DEditUIBase : public Legion2DCreatUIBase {
 public:
  using Legion2DCreatUIBase::Legion2DCreatUIBase;
  const Handlers& handlers() const override;

  void onLegionNameEditClicked() override;
  void onConfirmLegionClicked() override;
  void onCancelLegionClicked() { returnLastLegion2D(); }

 protected:
  void build() override;
  void load() override;

 private:
  void writeName();
  void onGetEventInfoChanged(Corps::Event event);
};

}  // namespace karvo
