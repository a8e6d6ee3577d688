#pragma once

#include <memory>
#include <vector>

#include "base/Handle.h"
#include "screens/results/RankClimb.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class Clip;
class GameResultRankListUIBase;

// A part of the season's ranking slides in beside the results, the player's row climbs past those who were overtaken,
// and it slides out again. Nothing waits for it: the results can be left meanwhile.
class GameResultRankUIBase : public UIViewContainer2D {
 public:
  static constexpr size_t mostRows = 6;
  static void preloadResource();

  explicit GameResultRankUIBase(const XMO_GameResult_200& result);
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void display() override;
  void dispose() override;

 private:
  void playXAnimation();
  void countPlaces();
  void playYAnimation();
  void yComplete();
  void slideOut();

  RankClimb climb_;
  uint32_t newPlace_;
  std::vector<std::shared_ptr<GameResultRankListUIBase>> rows_;
  Handle leaving_;
  bool hasStarted_ = false;
};

// A row of it: the place, the name and the season's score.
class GameResultRankListUIBase : public UIViewContainer2D {
 public:
  // After `setParent`, whose pictures it shows.
  void fill(const XMO_GameResult_200_rank_rank_list& player, bool isOwn);
  void showPlace(uint32_t place);
  void playHighLight();
  void dispose() override;

 private:
  std::shared_ptr<Clip> light_;  // of the player's own row
};

}  // namespace karvo
