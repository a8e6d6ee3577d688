#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/Handle.h"
#include "lobby/services/social/SocialIOS.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class Clip;
class MainUIBase;
class UIScrollBar;
class UIScrollBarButton;
class UITouch;

// What slides in at the side of the main screen: it loads its files, hangs itself into the screen and slides in.
class MainPanel : public UISprite {
 public:
  virtual void playHideAnimation(std::function<void()> hidden) = 0;
};
// ScreenTable makes them.

// The lobby's first screen: a painted background, and the way to everything else.
class MainUIBase : public OnlyOne<MainUIBase, LobbyScreen> {
 public:
  MainUIBase();
  ~MainUIBase() override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  UIScrollBar* scrollbar() const;                   // null before the screen is built
  std::vector<UIScrollBarButton*> buttons() const;  // from the left; the last leads to the hangar
  void lockExceptByNextButton();                    // a tutorial leaves only that one usable
  void initHL();                                    // puts the gleam on it again
  void updateGoogleButtonAndText();
  // The advisor says something short; see AvatarSmallUIBase.h.
  void showAvatarSmall(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view,
                       bool showsSeasonEnd = false) {
    advisor_.show(mode, valueKey, value, view, showsSeasonEnd);
  }

  enum Panel { SeasonPanel, BillboardPanel, SalePanel, Panels };
  // Made anew, where there is something to show.
  void createPanel(Panel panel);
  // The same, once the old one has slid away.
  void refreshPanel(Panel panel);
  void createMainSeason() { createPanel(SeasonPanel); }
  void createBillboard() { createPanel(BillboardPanel); }
  void createMainSaleButton() { createPanel(SalePanel); }
  const std::shared_ptr<MainPanel>& mainSeason() const { return panels_[SeasonPanel]; }
  const std::shared_ptr<MainPanel>& billboard() const { return panels_[BillboardPanel]; }
  const std::shared_ptr<MainPanel>& mainSaleButton() const { return panels_[SalePanel]; }

  void onLegionButtonClicked();
  void onAchievementButtonClicked();
  void onTankShowRoomButtonClicked();
  void onOptionButtonClicked();
  void onNextButtonClicked();
  void onSignInButtonClicked();
  void onTrophyButtonClicked();  // to the achievements
  void onStatsButtonClicked();
  void onFackbookLoginButtonClicked();
  void onFackbookLikeButtonClicked();
  void onFackbookInviteButtonClicked();
  void onGooglePlayLoginButtonClicked();
  void onGooglePlayIconLoginButtonClicked();
  void onGooglePlayLeaderDoardButtonClicked();
  void onGooglePlayAchievementButtonClicked();

 private:
  void buildLayout();
  void setUpServices();
  void showSocialOffer();
  void reportRating();
  void askPublisherReward();
  void updateMarks();
  void tellSeasonEnd();

  std::shared_ptr<Clip> highlight_;
  AdvisorBubble advisor_;
  std::array<std::shared_ptr<MainPanel>, Panels> panels_;
  Handle signedIn_;
  std::optional<SocialOffer> socialOffer_;  // as the buttons show it
};

}  // namespace karvo
