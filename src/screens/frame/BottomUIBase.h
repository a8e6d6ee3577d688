#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/ConstTypes.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class Clip;
class Tween;
class UIScrollBar;
class UIScrollBarButton;

// The hangar's menu, over the showroom with the player's tank. Its buttons carry marks where something waits.
class BottomUIBase : public OnlyOne<BottomUIBase, LobbyScreen> {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  UIScrollBar* scrollbar() const;                   // null before the menu is built
  std::vector<UIScrollBarButton*> buttons() const;  // from the left; the last leads to the battles
  // A tutorial leaves only one of them usable.
  void lockExceptByGarageButton();
  void lockExceptByUpgradeButton();
  void lockExceptByTechButton();
  void lockExceptByBattleButton();

  void onGarageButtonClicked();
  void onUpgradeButtonClicked();
  void onTechnologyButtonClicked();
  void onCustomizeButtonClicked();
  void onBattleButtonClicked();
  void onTaskButtonClicked();
  void onTechButtonClicked();
  void onDownloadingButtonClicked();
  void onPatternCountdownButtonClicked();
  void onDecalCountdownButtonClicked();
  void onFullButtonClicked();
  void onBackButtonClicked() { leaveCamera(); }
  void onCameraButtonClicked();

  // The tank alone, without the menus, until the back button or the back key.
  void leaveCamera(std::function<void()> left = {});
  // The way into it; nothing before the menu is built.
  void showFullButton();
  void hideFullButton();
  // The bar of buttons, out of the screen and back.
  void playBottomUIHideAnimation();
  void playBottomUIShowAnimation();

  void show3GDialog();  // asks before mobile data is used
  void playDownloadingAnimation();
  void removeDownloadingAnimation();  // the downloads are over

  // The advisor says something short; see AvatarSmallUIBase.h.
  void showAvatarSmall(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view,
                       bool showsSeasonEnd = false) {
    advisor_.show(mode, valueKey, value, view, showsSeasonEnd);
  }

  // What the mark of a menu button says.
  enum Mark : uint8_t { UPGRADE_NONE, UPGRADE_SALE, UPGRADE_FUND_ENOUGH, UPGRADE_COMPLETE, UPGRADE_DEVELOPING };
  static Mark upgradeMark();
  static std::optional<Mark> techMark();  // none while technologies are locked: the mark stays as it is
  // Each writes its button's mark when it changes.
  void updateUpgrade();
  void updateTech();
  void updateTask();
  void updateBattle();
  static void setButtonSales(uint32_t sales, const UIView& button);

 private:
  bool isCamera() const;
  void slideMenu(double to, std::function<void()> done);
  void showCameraButtons(bool isCamera);
  void updateMarks();
  void showMark(const UIView& button, Mark mark);
  void updateStateButtons();
  void updateDownloading();
  void updateCountdown(const char* button, bool isShown, int64_t left);
  void stackStateButtons();
  void openDownloads();

  std::shared_ptr<Clip> highlight_;
  AdvisorBubble advisor_;
  std::shared_ptr<Tween> sliding_, downloading_;
  int photoWait_ = 0;  // frames until the picture is taken
  Mark shownUpgrade_ = UPGRADE_NONE, shownTech_ = UPGRADE_NONE;
};

// How much is left to download, as the question about mobile data tells it: "5.00M", "500K".
std::string downloadSizeText(int bytes);

}  // namespace karvo
