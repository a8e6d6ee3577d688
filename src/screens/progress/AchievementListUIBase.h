#pragma once

#include <memory>

#include "ui/UIViewContainer.h"

namespace karvo {

class AchievementInfo;
class AchievementUIBase;
class DisplayShape;

// A kind of achievement: its levels as stars, and the way to the next one, its reward or the end.
class AchievementListUIBase : public UIViewContainer2D {
 public:
  explicit AchievementListUIBase(AchievementUIBase& screen) : achievementView_(screen) {}
  void startLoading() override;
  const Handlers& handlers() const override;

  // Rows are used again for other achievements.
  void initListView(std::shared_ptr<AchievementInfo> achievement);
  void onObtainButtonClicked();

 private:
  // Leaves the left part of a picture.
  struct Cover {
    std::shared_ptr<DisplayShape> shape;
    double width = 0;
  };
  Cover cover(const char* view);
  static void show(const Cover& cover, double share);
  void write();

  AchievementUIBase& achievementView_;
  std::shared_ptr<AchievementInfo> achievementInfo_;
  Cover totalStars_, currentStars_, progress_;
};

}  // namespace karvo
