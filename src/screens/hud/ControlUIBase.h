#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "ui/UISprite.h"
#include "world/battle/Joystick.h"

namespace karvo {

class HUDBase;
class UIButton;
class UIMask2D;
class UIText;

// What both sets of controls share: the buttons for nitro, mines, scope, board and skills, with their counts, and the
// hints that go once a control has been used. It hangs in the HUD as "controller", takes its pictures from it, and only
// presses keys of the joystick.
class ControlUIBase : public UISprite, public ControlOverlay {
 public:
  // Loads what is needed at once when a control is made.
  static void preloadResource();

  ControlUIBase(Joystick& joystick, HUDBase& hud) : joystick_(joystick), hud_(hud) {}

  void startLoading() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  bool isSkillReady(int number) const override;
  void prompt(int key) override;
  void mineKeyEnable(bool isEnabled) override;
  void mineCnt(int count) override;
  void N2OKeyEnable(bool isEnabled) override;
  void N2OCnt(int count) override;
  void N2OLastSec(double seconds) override;
  void scopeButton(bool isInScope) override;
  void skill(int number, bool isReady) override;
  void setScoreButtonVisible(bool isVisible) override;
  void setScopeButtonVisible(bool isVisible) override;

 protected:
  // A view that teaches a control, until its key was used.
  struct Hint {
    Joystick::Key key;
    const char* view;
    bool isOnlyShown = false;  // one that is not to be seen then may teach later
  };
  virtual std::string_view layout() const = 0;
  virtual std::span<const Hint> hints() const = 0;
  virtual void retire(UIView& hint) = 0;
  virtual void prepare() = 0;                                    // the layout is built
  virtual void use(Joystick::Key key) { joystick_.press(key); }  // a button was
  virtual double boostMask(double share) const = 0;              // of the boost that is left
  virtual const char* countStyle() const = 0;
  virtual const char* lockText(Joystick::Key key) const = 0;

  Joystick& joystick() const { return joystick_; }
  HUDBase& hud() const { return hud_; }
  void show(std::string_view view, bool isShown) const;  // where it is still there

 private:
  struct Skill {
    UIButton* button = nullptr;
    UIMask2D* mask = nullptr;
    UIText* text = nullptr;
    double cooldown = 0;  // seconds, while it runs
    int shown = 0;
  };
  void onFireButtonClicked() { use(Joystick::FIRE_KEY); }
  void onN2OButtonClicked();
  void onBonusButtonClicked() { use(Joystick::MINE_KEY); }
  void onScopeButtonClicked();
  void onScoreButtonClicked() { use(Joystick::SCORE_KEY); }
  void onSkill_1_ButtonClicked() { joystick_.press(Joystick::SKILL_1_KEY); }
  void onSkill_2_ButtonClicked() { joystick_.press(Joystick::SKILL_2_KEY); }
  void onSkill_3_ButtonClicked() { joystick_.press(Joystick::SKILL_3_KEY); }

  void finishSkill(Skill& skill);
  void updateSkills();
  void updateN2O();
  void burnN2O(double seconds);
  void showN2OProgress(bool isShown) const;
  void showN2OHints(bool isShown) const;
  void showCount(std::string_view button, int count, bool isShown) const;

  Joystick& joystick_;
  HUDBase& hud_;
  std::array<Skill, 3> skills_;
  int n2o_ = 0;
  bool isN2OEnabled_ = false;
  bool isFirstN2O_ = true;
  double n2oMaxSec_ = 0, n2oLastSec_ = 0;  // of the running boost, and what is left of it
};

}  // namespace karvo
