#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class FaceBookFriendListUI;
class UILongList2D;

// The friends in the social network who play too, by their scores, in the panel at the side. Each has some fund for the
// player, and then again after a while.
class FriendUIBase : public OnlyOne<FriendUIBase, LobbyScreen> {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  UILongList2D& scrollbar() const;
  void collect(uint32_t roleId);  // what that friend gives

  void onFaceBookLogoutClicked();
  void onInviteClicked();

 private:
  void wait();
  void stopWaiting();
  void onQueryFriendComplete(const std::string& error);
  void onGift(uint32_t fund, const std::string& error);
  void showOwnRow();
  void pinOwnRow();
  void showHeader();
  void showInvite();
  static void showConflict();
  static void loginFromAnotherDevides();

  std::shared_ptr<FaceBookFriendListUI> ownRow_;
  std::vector<Handle> hooks_;
  double heartbeat_ = 0;
  bool isWaiting_ = false;  // for an answer, which nobody would hear once the screen is closed
};

}  // namespace karvo
