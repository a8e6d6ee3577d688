#pragma once

#include <array>
#include <memory>

#include "base/Handle.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class OptionViewItem;
class UIButton;

// The options: tabs that hang from the top bar, and the page of the one that is open. Three of them are hidden; their
// pages open by program.
class OptionUIBase : public OnlyOne<OptionUIBase, LobbyScreen> {
 public:
  explicit OptionUIBase(const ScreenArguments& arguments);
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override { enterItemView(viewMode_); }
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  // One of OptionViewItem's; any other number changes nothing.
  void enterItemView(uint32_t viewMode = 0);
  void onTopButtonClicked(UIButton* tab);

  uint32_t viewMode() const { return viewMode_; }
  uint32_t mode() const override { return viewMode_; }
  OptionViewItem* itemView() const { return itemView_.get(); }

 private:
  void animateUp(UIButton& tab);
  void animateDown(UIButton& tab);
  void moveTab(UIButton& tab, double y, const char* transition);
  void showPrompts();

  uint32_t viewMode_;
  std::shared_ptr<OptionViewItem> itemView_;
  std::array<UIButton*, 5> tab_buttons_{};
  Handle accountPage_;
};

}  // namespace karvo
