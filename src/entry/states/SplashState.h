#pragma once

#include <cstdint>
#include <memory>

#include "entry/states/SceneState.h"

namespace karvo {

class SplashUIBase;

// The root of all states, and the whole start-up: it brings the game's files up to date, reads the tables, makes the
// lobby's services, connects and logs in, while the player sees the splash or the loading bar.
class SplashState : public SceneState {
 public:
  static constexpr int64_t STAY_TIME = 3000;  // milliseconds that the splash stays at least

  void enterStateHandler(StateId from, StateId to) override;
  void resetStateHandler() override;
  void leaveStateHandler() override;
  void update(double seconds) override;

  // Everything from the beginning.
  void startup();

 private:
  // One a frame at most; each waits for what its name says.
  enum class Step {
    CheckDownload,
    Downloading,
    Downloaded,
    LoadingStaticData,
    ChannelLogin,
    Terms,
    TermsAllowEnterGame,
    StartLogin,
    Ready,
    Failed,
    EnterLobby,
  };

  void clearup();
  void showSplash();
  void closeSplash();
  Step next();
  Step followDownload();
  void createLobbyServices();
  Step loginToChannel();

  Step step_ = Step::CheckDownload;
  std::shared_ptr<SplashUIBase> splash_;
  int64_t overTimer_ = 0;
  uint32_t loadnum_ = 0;  // downloads that the bar has shown
};

}  // namespace karvo
