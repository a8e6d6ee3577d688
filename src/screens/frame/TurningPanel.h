#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "screens/frame/MainUIBase.h"
#include "system/Xml.h"

namespace karvo {

class UIScrollBarSprite;
class UIScrollBarView;

// A panel at the left of the main screen whose pages take turns. Each kind adds a page for every thing that it tells.
class TurningPanel : public MainPanel {
 public:
  static constexpr int64_t THROW_PAGE_MILL_SEC = 10000;

  struct Look {
    std::string_view layout;
    std::initializer_list<const char*> pictures;  // in assets/baseui/main/
    std::string_view pages;                       // the layout's view that holds them
    int64_t firstTurn;                            // milliseconds
  };

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;

  virtual void playShowAnimation();
  void playHideAnimation(std::function<void()> hidden) override;

 protected:
  // The look must outlive the panel: a constant.
  TurningPanel(MainUIBase& parentView, const Look& look) : parentView_(parentView), look_(look) {}

  virtual void addPages(const Xml& layout) = 0;
  // A copy of a template, which becomes the next page.
  void addPage(const Xml& layout, std::string_view pattern);
  // All views are there.
  virtual void fill() = 0;

  UIScrollBarView& scrollbar() const { return *scrollbar_; }
  bool isBuilt() const { return scrollbar_ != nullptr; }
  // In the order in which they were added.
  const std::vector<UIScrollBarSprite*>& pages() const { return pages_; }
  // The page in view becomes the first, and the next one slides in.
  void turnPage();
  void postponeTurn();

 private:
  MainUIBase& parentView_;
  const Look& look_;
  UIScrollBarView* scrollbar_ = nullptr;
  std::vector<UIScrollBarSprite*> pages_;
  size_t added_ = 0;
  int64_t nextTurn_ = 0;
  std::function<void()> hidden_;
};

}  // namespace karvo
