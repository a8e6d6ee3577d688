/*
 * Builds a panel from a layout and turns its pages by time. Once the pictures are loaded, addPages
 * puts copies of templates into the layout, and only then are the views made from it, so pages
 * cannot be added that way later. If none was added, building stops and scrollbar_ stays null,
 * which keeps update from turning anything.
 */
#include "screens/frame/TurningPanel.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "screens/frame/Fitting.h"
#include "system/Clock.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

namespace {

constexpr double slideSeconds = 0.5;

}  // namespace

// ---- Building

void TurningPanel::startLoading() {
  std::vector<UIViewResource> files;
  for (const char* picture : look_.pictures) {
    files.push_back({picture, fmt::format("assets/baseui/main/{}.png", picture)});
  }
  loadResources(files);
}

void TurningPanel::onloadResourcesCompleted() {
  for (const char* picture : look_.pictures) addResource(picture, getBitmapDataResource(picture));
  const auto layout = XMLResourcesBase::getXMLByName(look_.layout);
  addPages(layout);
  if (added_ == 0) return;  // nothing to tell
  UIViewFactory::instace().loadFromXml(*this, layout);
  scrollbar_ = &at<UIScrollBarView>(look_.pages);
  scrollbar_->scrollable = added_ > 1;
  pages_ = scrollbar_->views();
  fill();
  clip(*scrollbar_);
  nextTurn_ = frameTime() + look_.firstTurn;
  parentView_.addChild(shared_from_this());
  playShowAnimation();
  MainPanel::onloadResourcesCompleted();
}

void TurningPanel::addPage(const Xml& layout, std::string_view pattern) {
  const auto page = getTemplate(layout, pattern);
  // The number counts from 0 and the name from 1, because added_ rises between the two lines: the
  // first page is 0 and button_01.
  page->set("serialno", std::to_string(added_++));
  page->set("name", fmt::format("button_{:02}", added_));
  addTemplate(page, layout, look_.pages.substr(look_.pages.rfind('/') + 1));
}

// ---- Turning

void TurningPanel::update(double seconds) {
  MainPanel::update(seconds);
  if (!isBuilt() || frameTime() < nextTurn_) return;
  // Put off even while a finger holds the pages, so that they do not turn the moment it lets go.
  postponeTurn();
  if (!scrollbar_->isPressed() && !scrollbar_->dragHappened()) turnPage();
}

void TurningPanel::postponeTurn() { nextTurn_ = frameTime() + THROW_PAGE_MILL_SEC; }

void TurningPanel::turnPage() {
  if (pages_.size() < 2) return;
  const auto shown = std::ranges::min_element(pages_, {}, [](const auto* page) { return std::abs(page->x()); });
  const uint32_t first = (*shown)->serialNO, count = static_cast<uint32_t>(pages_.size());
  // Adding count first keeps the unsigned difference from going below 0. With four pages and
  // number 2 in view, 0 1 2 3 become 2 3 0 1.
  for (auto* page : pages_) page->serialNO = (page->serialNO + count - first) % count;
  scrollbar_->finishAddButtons();
  scrollbar_->throwToPage(1);
}

// ---- Sliding in and out

void TurningPanel::playShowAnimation() {
  setX(-width());
  UIWindow::instance()->juggler().tween(this, slideSeconds, {{TweenField::x, 0}});
}

void TurningPanel::playHideAnimation(std::function<void()> hidden) {
  hidden_ = std::move(hidden);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.removeTweens(this);
  juggler.tween(this, slideSeconds, {{TweenField::x, -width()}})->onComplete = [this] {
    if (!disposed()) dispose();
  };
}

void TurningPanel::dispose() {
  // Taken out first, so that a second dispose cannot call it again, and called last, when the base
  // is done.
  const auto hidden = std::exchange(hidden_, nullptr);
  UIWindow::instance()->juggler().removeTweens(this);
  MainPanel::dispose();
  if (hidden) hidden();
}

}  // namespace karvo
