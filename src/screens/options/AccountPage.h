#pragma once

#include "lobby/account/RoleInfo.h"
#include "screens/options/OptionViewItem.h"

namespace karvo {

struct RoleInfo;

// The commander, the game account that keeps him safe, and other commanders that this device can go on with.
class OptionViewItemUserInfo : public OptionViewItem {
 public:
  explicit OptionViewItemUserInfo(OptionUIBase& optionView);
  const Handlers& handlers() const override;

  void onLinkGameCenterClicked();
  void onReadGCAccountClicked();
  void onReadOriginalAccountClicked();
  void onLoadOriginalRoleClicked();
  void onAuthorizationClicked();
  void onGoogleLogoutClicked();
  void onBottomLeftButtonClicked();
  void onBottomRightButtonClicked();
  void onChinaPlatformButtonClicked();

 private:
  void setDefault() override;
  void showGameServices();
  void showRole(const std::string& panel, const RoleInfo& role);
  void showLinked();
  void showNotLinked();
  void showOthers();
};

}  // namespace karvo
