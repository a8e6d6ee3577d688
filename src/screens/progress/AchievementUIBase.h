#pragma once

#include <cstdint>

#include "base/Handle.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class UILongList2D;
struct ScreenArguments;

// All achievements, one row a kind, and the points that they brought.
class AchievementUIBase : public OnlyOne<AchievementUIBase, LobbyScreen> {
 public:
  // The mode is the row to show first.
  explicit AchievementUIBase(const ScreenArguments& arguments) : targetScrollIndex_(arguments.mode) {}
  void startLoading() override;
  void onloadResourcesCompleted() override;

  UILongList2D& scrollbar() const;

 private:
  void write();
  void showPoints();
  void initList();

  uint32_t targetScrollIndex_;
  Handle changed_;
};

}  // namespace karvo
