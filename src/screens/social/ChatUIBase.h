#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "media/display/Picture.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class UITextArea2D;

// The chat in the panel at the side: one channel at a time, with tabs for the others. The newest line stands on top.
class ChatUIBase : public OnlyOne<ChatUIBase, LobbyScreen> {
 public:
  enum Mode : uint32_t {
    GLOBLE_MODE = 2,
    LEGION_MODE = 3,
    LEGION_EVENT_MODE = 4,  // how the clan's battles ended
    // The Korean edition has only the clan's news.
    KOREA_LEGION_MODE = 5,
    KOREA_LEGION_EVENT_MODE = 6,
  };
  struct ModeRow;

  explicit ChatUIBase(const ScreenArguments& arguments);
  uint32_t mode() const override;

  // On display, and complete.
  static bool isReady();
  // Whether a tap on something in the text counts: not one that ends a drag, nor one while the game waits for the
  // server. Leaves the breadcrumb.
  static bool takesTap(const std::string& button);
  // One of those that the rows are made with.
  static PicturePtr picture(const char* name);
  // Of the newest that the mode shows, in milliseconds since 1970; 0 without anything.
  static int64_t getLastViewMessageTime(uint32_t mode);

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void entered() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onGlobleButtonClicked();
  void onLegionButtonClicked();
  void onLegionGageButtonClicked();
  void onSearchButtonClicked();
  void onSendClicked();
  void onReportClicked();
  void onReportDialogYesClicked();
  void startRefreshMessages();
  void stopRefreshMessages();

 private:
  void writeTabs();
  void showInput();
  double roomBelow(UIView& view) const;
  void showText();
  void showInvitation();
  void showResults();
  void updateSendBlock();
  void updateMarks();
  void saveView() const;
  // Lays the text out again when its channel has changed.
  void updateToController();
  std::vector<int32_t> idsInSight() const;

  const ModeRow& row_;
  UITextArea2D* scrollText_ = nullptr;  // null where the mode shows results
  Handle submitted_, country_;
};

}  // namespace karvo
