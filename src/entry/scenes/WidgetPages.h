#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "ui/UISprite.h"

namespace karvo {

class WidgetScreen;

struct WidgetPage {
  std::string_view name;
  // The views of the page.
  std::string (*layout)();
  // What a layout cannot say; called once the page is built.
  void (*prepare)(WidgetScreen& screen, UIView& page);
};
std::span<const WidgetPage> widgetPages();

// The screen of the scene `widgets`: one page at a time, and a tab for each.
class WidgetScreen : public UISprite {
 public:
  void open(std::string_view page);
  void tick(double seconds);

  const Handlers& handlers() const override;
  void onTap(UIView* widget);
  void onTab(UIView* tab);

  // What a page does in every frame, with the seconds since it was opened.
  std::function<void(double seconds)> onTick;

 private:
  double seconds_ = 0;
};

}  // namespace karvo
