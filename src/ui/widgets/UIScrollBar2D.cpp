/*
 * Scrolls a list by moving one container that holds all its rows. init has to come first, as it
 * finds the container; until then, and after dispose, the methods that need it do nothing. Each
 * change of the rows measures the container again and passes its size on, scrolled applies the
 * scroller's steps to it, and update hides the rows outside the window.
 */
#include "ui/widgets/UIScrollBar2D.h"

#include "base/Configuration.h"
#include "media/display/DisplayNode.h"

namespace karvo {

void UIScrollBar2D::init(double width, double height) {
  // Shares ownership of the child, so content_ stays valid until dispose lets go of it.
  content_ = std::static_pointer_cast<UIViewContainer2D>(at<UIViewContainer2D>("content").shared_from_this());
  open(width, height);
  initListRect();
}

void UIScrollBar2D::setWindowHeight(double height) {
  resize(getAntiAdaptX(width()), height);
  initListRect();
}

void UIScrollBar2D::dispose() {
  // Dropped before the base is disposed of, so a scrolled or initListRect called from there finds
  // null and returns.
  content_ = nullptr;
  ScrollWindow::dispose();
}

void UIScrollBar2D::initListRect() {
  if (content_) setContentSize(content_->width(), content_->height());
}

void UIScrollBar2D::addList(const std::shared_ptr<UIView>& row) {
  if (!content_ || !row) return;
  content_->addChild(row);
  // The size must be up to date before initListRect passes it on.
  content_->reCalcRect();
  initListRect();
}

void UIScrollBar2D::removeList(UIView* row) {
  if (!content_ || !row) return;
  content_->removeChild(row);
  content_->reCalcRect();
  initListRect();
}

// The scroll position grows as the content goes up, so a move down is a negative change.
void UIScrollBar2D::moveContent(double distance) { scroller().changeVerticalScrollPosition(-getAdaptY(distance)); }

void UIScrollBar2D::moveToHead() {
  if (content_) content_->setY(0);
  // The touch ends before the position is reset, so that a drag does not go on from the old place.
  endTouch();
  scroller().resetPosition();
}

void UIScrollBar2D::disableHorizontal(bool isDisabled) {
  scroller().setPolicy(Scroller::HORIZONTAL, isDisabled ? ScrollPolicy::OFF : ScrollPolicy::ON);
}

void UIScrollBar2D::disableVertical(bool isDisabled) {
  scroller().setPolicy(Scroller::VERTICAL, isDisabled ? ScrollPolicy::OFF : ScrollPolicy::ON);
}

bool UIScrollBar2D::followsTouches() const { return !configuration().isWebBrowser; }

void UIScrollBar2D::scrolled(double step) {
  if (!content_) return;
  // The rows keep their places in the content, so only its own one is passed on.
  const bool isStale = content_->needUpdatePrimitive();
  content_->setY(content_->y() + step);
  content_->setNeedUpdatePrimitive(isStale);
  // With the flag put back, the content's group has to be moved by hand; it takes design units.
  content_->group2D().setY(getAntiAdaptY(content_->y()));
}

void UIScrollBar2D::update(double seconds) {
  // The base goes first, so the rows are judged by where the content stands after this step.
  ScrollWindow::update(seconds);
  hideUnseenRows();
}

// What cannot be seen is not drawn either. The rows' own visibility stays.
void UIScrollBar2D::hideUnseenRows() {
  if (!content_) return;
  const double top = -content_->y(), bottom = top + height();
  for (auto& row : content_->children()) {
    if (!row->hasGroup2D()) continue;
    // With the content at -300 and a height of 400, rows touching the stretch from 300 to 700 are
    // seen; one that starts at 700 is not. A row without a height counts as seen, since its extent
    // tells nothing.
    const bool isSeen = row->height() <= 0 || (row->y() + row->height() > top && row->y() < bottom);
    row->group2D().setVisible(isSeen && row->visible());
  }
}

}  // namespace karvo
