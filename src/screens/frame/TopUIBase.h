#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "base/Handle.h"
#include "lobby/Presenter.h"
#include "screens/frame/OnlyOne.h"
#include "ui/UISprite.h"

namespace karvo {

class Clip;
class DisplayNode;
class Tween;
class UIButton;
class UIKeyBoardEvent;
class UIText;

// The strip along the top of the lobby: who plays, and what there is to spend. It listens to the player's account, and
// only draws.
class TopUIBase : public OnlyOne<TopUIBase, UISprite> {
 public:
  void startLoading() override;
  void dispose() override;
  // Everything as it is now; called before the bar appears.
  void setDefault();

  void setNickName(const std::string& name);
  void setNationality(const std::string& country);
  void setDiamond(uint32_t number);
  void setFund(uint32_t number);
  void setEnergy(uint32_t number);
  void setRank(uint32_t exploit, uint32_t rankLevel);
  void setExp(uint32_t killed, uint32_t level);
  void setRankLevelNow();   // draws the record's rank again
  void playExpHighlight();  // a level was won
  void showVipMode();
  void hideVipMode();
  void updateTopText();  // puts the VIP time where the numbers leave room

  // A floating number, whose end prepares the waiting view.
  void playEnergy(int32_t change);
  void playEnergyHL();
  void stopEnergyHL();
  // Out of the screen and back.
  void playTopUIHideAnimation();
  void playTopUIShowAnimation(std::function<void()> shown = {});
  // The tank alone fills the screen; the lobby's buttons do nothing.
  bool isCamera = false;

  UIButton& backButton() const;
  UIView& userBox() const;
  void showStoreHighlight(bool isShown);

  void onBackButtonClicked();
  void onStoreButtonClicked();
  void onDiamondButtonClicked() { enterStore(SCREEN_MODE::STORE_DIAMOND); }
  void onFundTextClicked() { enterStore(SCREEN_MODE::STORE_FUND); }
  void onvVipTextClicked() { enterStore(SCREEN_MODE::STORE_VIP); }
  void onEnergyButtonClicked();
  void onUserButtonClicked();
  void enterStore(uint32_t mode);
  static uint32_t getStroeEntertMode(uint32_t mode = 0) { return mode; }  // the tab to open for the one asked for
  // The player's own statistics, or own clan.
  void enterStatistics(bool isLegion = false);
  // A tutorial leaves only the back button usable, or a prompt the user button, until it is tapped.
  void lockExceptByBackButton();
  void lockExceptByUserButton();
  void unlockExceptByUserButton();
  void onBack(UIKeyBoardEvent& event);

  const Handlers& handlers() const override;
  void update(double seconds) override;

 private:
  // A stretch of the experience bar. One that reaches the end wins the next level.
  struct Segment {
    double from, to;
    uint32_t level;
    bool isWon;
  };

  UIText& text(std::string_view name) const;
  void showNumber(std::string_view name, uint32_t number, const char* style, double room);
  void showLevel(uint32_t level);
  void showExp(double share);
  void playNextSegment();
  void onFilled(const Segment& segment);
  void updateVip();
  void placeLights();  // at their buttons, which move with the page's edge
  void updateLights();
  void addColorField();
  void listen();

  std::deque<Segment> segments_;
  std::shared_ptr<Tween> filling_;
  // What the bar last showed, or is on its way to. The player's record may be ahead of it.
  uint32_t shownKilled_ = 0, shownLevel_ = 0;
  std::shared_ptr<Clip> storeLight_, energyLoop_;
  std::shared_ptr<DisplayNode> energyLight_;
  std::shared_ptr<Tween> sliding_;
  double energyNumberY_ = 0;
  bool isLockedExceptUser_ = false;
  Handle colorsTyped_;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
