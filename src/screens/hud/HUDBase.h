#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Handle.h"
#include "ui/UISprite.h"
#include "world/battle/BattleHud.h"

namespace karvo {

class AnimationController;
class BattleTipsUIBase;
class BuffRow;
class DialogUIBase;
class FloatingNumbers;
class FrontSight;
class GameStepUIBase;
class GameplayCasement;
class GameplayWorld;
class GunGauge;
class ScoreUIBase;
class SkillBuffs;
class UIKeyBoardEvent;
class UIMouseWheelEvent;
struct ScoreImageInfo;

// All that lies over the picture of a battle: health, gun, time and prizes on top, the sight, what has just happened,
// and the boards. It runs on the battle's time and stands still with it. The controls, the icons over the tanks and the
// banners are its children, and take their pictures from it.
//
// The frame stands in HUDBase.cpp, what the battle tells in HUDEvents.cpp, the boards and the way out in HUDBoards.cpp.
class HUDBase : public UISprite, public BattleHud {
 public:
  // The atlas that fits the controls, "json" or "png".
  static std::string atlasPath(std::string_view extension);
  // Everything that a HUD needs at once; it cannot be made before that is there.
  static void preloadResource();

  explicit HUDBase(GameplayWorld& world);
  ~HUDBase() override;

  void startLoading() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  std::shared_ptr<UIView> view() override { return shared_from_this(); }
  void worldDisposed() override;
  GameplayWorld* world() const { return world_; }        // null once the battle has gone
  double frameSeconds() const { return frameSeconds_; }  // of real time, for what counts on while the battle waits

  // The own gun, its sight and the tank.
  void setTankAmmoNumber(uint32_t magazineSize) override;
  void setCurrentAmmoCount(uint32_t count) override;
  void playReload() override;
  void playCoolDown(double owedSeconds, double fullSeconds, int magazineSize) override;
  void setCooling(double top, double left, double right) override;
  void showFullCooldown() override;
  void setFrontSight(int x, int y, double errorDegree, double hitAddition, double hitSide, bool needUpdate) override;
  void resetFrontSight(double errorDegree) override;
  void disvisibleFrontSight() override;
  void setScope(bool isOn) override;
  void showHealth(double share) override;
  void showRepair(bool isShown) override;
  void setRepairTarget(double share) override;
  void setMinimapAnimation() override { minimapStep_ = 0; }

  // Effects and skills.
  void addbuff(int effect, double leftSeconds, double totalSeconds, double value) override;
  void removebuff(int effect) override;
  void setSkillBuff(uint32_t techType) override;
  void fisrtTimeUpdate() override;
  void castSkillFailed(uint32_t skillNumber) override;
  // Milliseconds for which the buttons of skills 1 to 3 cool down.
  const std::array<double, 3>& skills_cd() const { return skillsCd_; }

  // Prizes and news.
  void addExploit(int32_t delta) override { count(SCORE, delta); }
  void addFund(int32_t delta) override { count(FUND, delta); }
  void addDiamond(int32_t delta) override { count(DIAMOND, delta); }
  void setScoreImageNumber(int32_t value, const char* numberStyle) override;
  void setScoreImageNumber(ScoreImageInfo number);
  void showTipsText(const StyledText& text) override;
  void showLock(const std::string& key);  // why a control does nothing; also where tips are off

  // The board and the way out.
  void createScoreDialog(int battleType) override;
  void addToScoreUI(Player& player) override;
  void removeFromScoreUI(Player& player) override;
  void prepareDeadScoreDialog(std::function<void()> payToReborn, double rebirthSeconds, bool canPay) override;
  void displayScoreDialog(std::function<void()> callback = {});
  void dismissScoreDialog() override;
  void setGameOver() override;
  ScoreUIBase* scoreView() const { return scoreView_.get(); }
  bool isBreakGame() const { return isBreakGame_; }

  // The first steps.
  void showSpecial(bool isOn) override { showsTips_ = isOn; }
  void hideOutButtonVisible() override;
  void setGameStepView() override;
  void updateCoolingText(double seconds) override;
  void showDistance(bool isShown) override;
  void setDistance(uint32_t metres) override;
  void showTip(const char* key, std::function<void()> then) override;
  void showMissionTip(std::shared_ptr<MissionInfo> mission, const char* key) override;
  void removeTip() override;
  void setMissionProgress(uint32_t value) override;
  void showMissions(const std::vector<std::shared_ptr<MissionInfo>>& missions) override;

 protected:
  // For the HUDs of certain battles: the layout with what they add, the views that are in it, and what they hear.
  virtual Xml layout() const;
  virtual void init();
  virtual void initEventListener();
  virtual void updateTimeText();

  template <class Signal, class React>
  void hear(Signal& signal, React react) {
    hooks_.push_back(signal.add(std::move(react)));
  }
  void writeTime(const std::string& time);
  int secondsLeft() const;
  bool isCountdownPlayed() const { return isCountdownPlayed_; }

 private:
  enum Counter { SCORE, FUND, DIAMOND };
  void count(Counter counter, int32_t delta);
  void writeCounter(Counter counter);
  void initCountDown();
  void fitLens();
  void updateBattle(double seconds);
  void updateSignal();
  void updateMinimap();
  void updatePlayCountDown();
  void playCountDown();
  void showBanners();

  void handleSpecialEvent(const Player& player, uint32_t type, uint32_t streak, uint32_t ways);
  void handlePlayerKilled(const Player& victim, const Player& killer);
  void showBeAttacked(const Player& attacker);
  void setSpecialEventSound(const char* sound, const Player& player);

  void displayDeadScoreDialog();
  void displayGameOverDialog();
  void enableJoystick(bool isEnabled) const;
  void hideTexts();
  void onOutButtonClicked();
  void onQuitYesClicked();
  void onQuitNoClicked();
  void onBack(UIKeyBoardEvent& event);
  void onWheel(UIMouseWheelEvent& event);  // zooms as two fingers do

  GameplayWorld* world_;
  std::vector<Handle> hooks_;
  std::unique_ptr<FrontSight> sight_;
  std::unique_ptr<GunGauge> gun_;
  std::unique_ptr<BuffRow> buffs_;
  std::unique_ptr<SkillBuffs> skillBuffs_;
  std::unique_ptr<FloatingNumbers> numbers_;
  std::shared_ptr<GameplayCasement> casement_;

  int64_t lastFrame_;
  double frameSeconds_ = 0;
  double elapsed_ = 0;  // battle time at the last update
  std::array<int64_t, 3> counters_{};
  std::array<double, 3> skillsCd_{};
  int signalLevel_ = 0;
  size_t minimapStep_;
  bool showsTips_ = true;
  Handle streakSound_;

  std::shared_ptr<AnimationController> flash_;  // of the time's red ground
  int flashesLeft_ = 4;
  bool isCountdownPlayed_ = false;

  // What the board will show half a second after the own tank's end.
  struct Death {
    double wait;
    std::function<void()> payToReborn;
    double rebirthSeconds;
    bool canPay;
  };
  std::unique_ptr<Death> death_;
  std::shared_ptr<ScoreUIBase> scoreView_;
  std::shared_ptr<DialogUIBase> quitDialog_;
  std::shared_ptr<BattleTipsUIBase> tip_;  // of the first battle
  std::shared_ptr<GameStepUIBase> missions_;
  bool isBreakGame_ = false;
};

}  // namespace karvo
