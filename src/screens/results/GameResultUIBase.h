#pragma once

#include <memory>
#include <vector>

#include "lobby/battles/BattleResults.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class GameResultRankUIBase;

// How the battle ended, the tank, what it did and what it brought. It follows a battle, and stays on the way back for
// as long as the lobby lasts; the result is applied once.
class GameResultUIBase : public OnlyOne<GameResultUIBase, LobbyScreen> {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override;
  void update(double seconds) override;
  void screenAdapt(double ws, double hs) override;
  void dispose() override;
  bool stepBack() override;
  const Handlers& handlers() const override;

  void onContinueButtonClicked();
  void onShareButtonClicked();

 private:
  void adviseFirstSteps() const;
  void prepareRanking();
  void showOutcome();
  void showSpoils();
  void showRewards();
  void showDeeds();
  void updateTankPhoto();

  std::shared_ptr<XMO_GameResult_200> result_;
  std::vector<BattleReward> rewards_;
  std::shared_ptr<GameResultRankUIBase> ranking_;
  bool willShowRanking_ = false;  // once nothing else is in front
  bool hasContinued_ = false;
};

}  // namespace karvo
