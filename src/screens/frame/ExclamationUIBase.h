#pragma once

#include <cstdint>
#include <memory>

#include "base/Handle.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"
#include "ui/UISprite.h"

namespace karvo {

class UIKeyBoardEvent;
class UITouch;

// The panel at the right edge: the chat, or the friends. It closes by the back key, by a touch outside and by its
// chat tab.
class ExclamationUIBase : public OnlyOne<ExclamationUIBase, UISprite> {
 public:
  static constexpr uint32_t CHAT_MODE = 1;
  static constexpr uint32_t FRIEND_MODE = 3;

  // The sub mode is a tab of the chat: 2 global, 3 clan, 4 clan events. NOT_SET lets the panel choose.
  ExclamationUIBase(uint32_t mode, uint32_t subMode) : mode_(mode), subMode_(subMode) {}
  uint32_t mode() const { return mode_; }
  uint32_t subMode() const { return subMode_; }
  bool isFriendMode() const { return mode_ == FRIEND_MODE; }
  void setMode(uint32_t mode, uint32_t subMode);
  void replaceMode();  // builds what it shows anew

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void addToParent(UIView* parent) override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onChatButtonClicked();
  void onFriendButtonClicked();
  void onBack(UIKeyBoardEvent& event);

 private:
  uint32_t chatTab() const;
  void showHosted();
  void onTouch(UITouch* touch);
  void close();

  uint32_t mode_, subMode_;
  std::shared_ptr<LobbyScreen> hosted_;
  Handle touches_;
};

}  // namespace karvo
