/*
 * Once in its place, the page asks createStatistics() for its view, which is null here.
 */
#include "screens/clan/Legion2DStatisticsUIBase.h"

namespace karvo {

std::shared_ptr<UIView> createStatistics(Legion2DUIBase& /*page*/) { return nullptr; }

void Legion2DStatisticsUIBase::load() { createStatistics(*this); }

}  // namespace karvo
