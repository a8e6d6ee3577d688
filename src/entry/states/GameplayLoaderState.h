#pragma once

#include <cstdint>
#include <memory>

#include "base/Handle.h"
#include "entry/states/SceneState.h"

namespace karvo {

class GameplayWorld;
struct BattleParts;
struct BattleServerInfo;

// All that is seen of a battle.
BattleParts battleParts();

// Prepares a battle behind the loading bar, while the server waits: its line, its world, all that is seen in it.
class GameplayLoaderState : public SceneState {
 public:
  bool isLoader() const override { return true; }
  // A shared BattleServerInfo, or nothing: then the lobby's is taken, or asked for.
  void init(const std::any& arguments) override;
  void enterStateHandler(StateId from, StateId to) override;
  void leaveStateHandler() override;
  void update(double seconds) override;

 private:
  enum class Step { Init, Preload, World, Pools, Login, StaticInfo, DynamicInfo, Started };

  Step next(double seconds);
  void takeServerInfo();
  void initSession();
  void preloadResource();
  void startGame();
  void playLoadingBar(uint32_t percent);

  Step step_ = Step::Init;
  std::shared_ptr<BattleServerInfo> server_;
  std::shared_ptr<GameplayWorld> world_;
  Handle onConnected_;
  bool isVerified_ = false;
  bool isAsked_ = false;  // the lobby, for the battle's server
  uint32_t loadingPercent_ = 0;
  int waitFrames_ = 0;
  int64_t enterTick_ = 0;
};

}  // namespace karvo
