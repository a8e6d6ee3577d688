/*
 * Fills and decorates the button bar that both lobby menus show. The functions keep no state: each
 * finds "scrollbar" anew in the screen it is given. buttons() gives an empty list while there is
 * no bar, but the others need it built.
 */
#include "screens/frame/MenuBar.h"

#include "engine/resource/LT.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

std::vector<UIScrollBarButton*> MenuBar::buttons(const UIView& screen) {
  auto* bar = screen.child<UIScrollBar>("scrollbar");
  return bar ? bar->buttons() : std::vector<UIScrollBarButton*>();
}

void MenuBar::setUp(UIView& screen, const std::vector<const char*>& labels) {
  screen.at<UIScrollBar>("scrollbar").setToPage(2);
  const auto all = buttons(screen);
  for (size_t i = 0; i < labels.size(); ++i) {
    // at() throws when there are more labels than buttons; buttons beyond the labels keep their
    // text.
    all.at(i)->at<UIText>("button_text").setText(LT(LTString(labels[i]), LTOption::T24, LTOption::COLOR_BLACK));
  }
}

std::shared_ptr<Clip> MenuBar::addHighlight(UIView& screen) {
  auto clip = std::make_shared<Clip>(ClipKind::NextHighLight);
  clip->setTouchable(false);
  placeHighlight(screen, *clip);
  screen.group2D().add(clip);
  return clip;
}

void MenuBar::placeHighlight(const UIView& screen, Clip& clip) {
  // back() needs at least one button, so the bar must be filled before this.
  const auto& last = *buttons(screen).back();
  clip.setPosition(screen.getAntiAdaptX(last.absCenterX()), screen.getAntiAdaptY(last.absCenterY()));
}

void MenuBar::show(UIView* mark, bool isShown) {
  if (mark && mark->visible() != isShown) mark->setVisible(isShown);
}

}  // namespace karvo
