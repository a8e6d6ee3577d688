#pragma once

#include "screens/clan/Legion2DClanUIBase.h"

namespace karvo {

// Any clan, which the screen has asked for: who is in it, and the way in.
class Legion2DDetailsUIBase : public Legion2DClanUIBase {
 public:
  using Legion2DClanUIBase::Legion2DClanUIBase;
  const Handlers& handlers() const override;

  void onJoinClicked();
  void onGageClicked() {}              // challenges are made elsewhere
  void onEditAnnouncementClicked() {}  // others' notices are only read

 protected:
  void build() override;
  void load() override;

 private:
  void onGetEventMemberChanged(Corps::Event event);
};

}  // namespace karvo
