#pragma once

#include <memory>

#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

// The statistics of a player, Rankings::state_id, as a page of the clan screen. The view hangs itself into the page.
class Legion2DStatisticsUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;

 private:
  void load() override;
};

// Makes the view of the page; null while there is none.
std::shared_ptr<UIView> createStatistics(Legion2DUIBase& page);

}  // namespace karvo
