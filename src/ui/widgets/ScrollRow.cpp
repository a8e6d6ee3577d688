/*
 * Lays items out in one direction, either on pages or one after another with gaps, and moves them
 * as a Scroller dictates. process() collects the children into entries_, places them and makes the
 * page points. Touches and wheel steps go through ScrollTouch to the scroller, whose scroll events
 * come back as steps that move() adds to every item. When the scroller comes to rest, a selecting
 * row calls the handler of the item newly at the centre. update() advances the scroller first, so
 * that page points and slider show the position of the same frame.
 */
#include "ui/widgets/ScrollRow.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ZQUtility.h"
#include "ui/display/UIImage.h"
#include "ui/widgets/UISlider.h"

namespace karvo {

using Direction = Scroller::Direction;
using ZQUtility::ReleaseAssert;

namespace {

// A view's place and length in one direction.
double length(const UIView& view, Direction direction) {
  return direction == Scroller::HORIZONTAL ? view.width() : view.height();
}
double start(const UIView& view, Direction direction) {
  return direction == Scroller::HORIZONTAL ? view.x() : view.y();
}
void setStart(UIView& view, Direction direction, double value) {
  direction == Scroller::HORIZONTAL ? view.setX(value) : view.setY(value);
}
void setCenter(UIView& view, Direction direction, double value) {
  direction == Scroller::HORIZONTAL ? view.setCenterX(value) : view.setCenterY(value);
}
void setLength(UIView& view, Direction direction, double value) {
  direction == Scroller::HORIZONTAL ? view.setWidth(value) : view.setHeight(value);
}

}  // namespace

// Outside a ScrollRow this does nothing. An index still at -1 leaves the row's page in that
// direction as it is.
void ScrollItem::setToCenter() {
  if (auto* row = dynamic_cast<ScrollRow*>(view().parent())) {
    row->throwToPage(atCenterHorizontalPageIndex, atCenterVerticalPageIndex);
  }
}

// Paging matches the initial noPages_ of false; setNoPages() keeps the two opposite from then on.
ScrollRow::ScrollRow() {
  scroller_.snapToPages = true;
  scroller_.setPolicy(Scroller::VERTICAL, ScrollPolicy::OFF);
  addEventListener(UIEventType::TOUCH, this, &ScrollRow::onTouch);
  addEventListener(UIEventType::MOUSE_WHEEL, this, &ScrollRow::onWheel);
  scroller_.addEventListener(UIEventType::SCROLL_COMPLETE, this, &ScrollRow::onScrollComplete);
  scroller_.addEventListener(UIEventType::HORIZONTAL_SCROLL, this, &ScrollRow::onHorizontalScroll);
  scroller_.addEventListener(UIEventType::VERTICAL_SCROLL, this, &ScrollRow::onVerticalScroll);
}

ScrollRow::~ScrollRow() = default;

// The listeners go first, so that no late scroll event reaches a row whose entries are already
// released.
void ScrollRow::dispose() {
  scroller_.removeEventListeners();
  scroller_.dispose();
  entries_.clear();
  currentPagePoint_.clear();
  alternatePagePoint_.clear();
  currentTemplate_ = alternateTemplate_ = nullptr;
  selected_.reset();
  UIViewContainer::dispose();
}

// ---- Layout

void ScrollRow::setFromXml(const XmlNode& layout) {
  UIViewContainer::setFromXml(layout);
  isSelecting_ = layout.get("buttontype") == "scrollbutton";
  scrollable = layout.get("scrollable") != "false";
  showItemCnt_ = layout.number("showcnt");
  // Some layouts are downloaded.
  auto count = [&](const char* name, double least) {
    return static_cast<int>(std::clamp(layout.number(name), least, 1000.0));
  };
  // At least 1, because layOutPages() divides by it.
  haveItemCnt_ = count("havecnt", 1);
  firstLastOffsetItemCnt_ = count("firstlastoffset", 0);
  pagePointInterval_ = layout.number("pagepointinterval");
  offset_ = layout.number("offset", offset_);
  // Without the attribute the present setting stays; with it, any value but "false" turns pages
  // off.
  if (layout.has("noPages")) {
    setNoPages(layout.get("noPages") != "false");
  }
}

void ScrollRow::process() {
  UIViewContainer::process();
  collect();
}

// May run again: the entries are rebuilt, while patterns found earlier stay in their members
// although they are no longer children.
void ScrollRow::collect() {
  entries_.clear();
  // Walks a copy of the list, since taking a pattern out changes the original.
  for (auto& child : Children(children())) {
    if (auto* item = asItem(*child)) {
      entries_.push_back({child, item});
      continue;
    }
    auto image = std::dynamic_pointer_cast<UIImage>(child);
    if (!image || (image->info != "currentpagepoint" && image->info != "alternatepagepoint")) continue;
    // Only the pattern of the points to come.
    (image->info == "currentpagepoint" ? currentTemplate_ : alternateTemplate_) = image;
    image->removeFromParent();
  }
  // The layout comes first, as makePagePoints() needs the number of pages it finds.
  layOut();
  makePagePoints();
}

// Items with equal serialNO keep their order as children, thanks to the stable sort. A view
// without a direction is sorted but not placed.
void ScrollRow::layOut() {
  std::stable_sort(entries_.begin(), entries_.end(),
                   [](auto& a, auto& b) { return a.view->serialNO < b.view->serialNO; });
  const auto way = direction();
  if (!way) return;
  scroller_.stopScrolling();  // a throw would carry the new row off
  if (noPages_) {
    layOutRow(*way);
  } else {
    layOutPages(*way);
  }
}

// The number of pages is (count - 1) / haveItemCnt_ + 1, cut to a whole number, less the items
// left over at both ends. Ten items at three a page give 9 / 3 + 1 = 4 pages; five items at one a
// page with an offset of 1 give 4 + 1 - 2 = 3.
void ScrollRow::layOutPages(Direction way) {
  const int count = static_cast<int>(entries_.size());
  // An empty row shows nothing.
  pages_ = count ? static_cast<int>((count - 1.0) / haveItemCnt_ + 1 - 2 * firstLastOffsetItemCnt_) : 0;
  // Checks the computed number, before pageCnt_ may replace it. Two single items with an offset of
  // 1 would give 1 + 1 - 2 = 0 pages and fail here.
  ReleaseAssert(count == 0 || pages_ > 0,
                fmt::format("[UIScrollBar][finishAddButtons] pageCnt not> 0! _buttons.length:{}, _firstLastOffset{}, "
                            "pageCnt:{}",
                            count, firstLastOffsetItemCnt_, pages_));
  if (pageCnt_ > 0) pages_ = pageCnt_;
  const double whole = length(*this, way);
  // A count of zero or less lets one item fill the whole length, which also avoids the division.
  const double item = showItemCnt_ > 0 ? whole / showItemCnt_ : whole;
  const int around = haveItemCnt_ + 2 * firstLastOffsetItemCnt_;
  // With three items around, the row starts one item earlier: in a length of 300 with items of 100
  // the centres lie at 50, 150 and 250.
  const double shift = around > 1 && around % 2 == 1 ? -item : 0;
  for (int i = 0; i < count; ++i) {
    auto& entry = entries_[static_cast<size_t>(i)];
    setCenter(*entry.view, way, whole / 2 + item * i + shift);
    if (!isSelecting_) continue;
    (way == Scroller::HORIZONTAL ? entry.item->atCenterHorizontalPageIndex : entry.item->atCenterVerticalPageIndex) = i;
  }
  // The scroller's viewport is one page rather than the whole view, because it derives the place
  // of a page from viewport times index. Its init() sets the position to 0 without an event, which
  // fits the places just given to the items.
  const double page = item * haveItemCnt_;
  if (way == Scroller::HORIZONTAL) {
    scroller_.init(Rectangle{0, 0, page, 0}, Rectangle{0, 0, page * pages_, 0}, pages_);
  } else {
    scroller_.init(Rectangle{0, 0, 0, page}, Rectangle{0, 0, 0, page * pages_}, 0, pages_);
  }
  // The row begins anew, at its first page.
  setToPage(0, 0);
}

// A gap stands before, between and after the items. Three items of 100 with a gap of 10 start at
// 10, 120 and 230, and the row is 340 long.
void ScrollRow::layOutRow(Direction way) {
  const double gap = way == Scroller::HORIZONTAL ? getAdaptX(offset_) : getAdaptY(offset_);
  double at = gap;
  for (auto& entry : entries_) {
    setStart(*entry.view, way, at);
    at += length(*entry.view, way) + gap;
  }
  rowLength_ = at;
  pages_ = 0;
  const Rectangle content = way == Scroller::HORIZONTAL ? Rectangle{0, 0, at, height()} : Rectangle{0, 0, width(), at};
  scroller_.init(Rectangle{0, 0, width(), height()}, content);
}

// ---- Page points

void ScrollRow::makePagePoints() {
  for (auto* points : {&currentPagePoint_, &alternatePagePoint_}) {
    for (auto& point : *points) point->removeFromParent(true);
    points->clear();
  }
  const auto way = direction();
  if (!way || !currentTemplate_ || !alternateTemplate_) return;
  const double interval = way == Scroller::HORIZONTAL ? getAdaptX(pagePointInterval_) : getAdaptY(pagePointInterval_);
  auto make = [&](const char* name, int page, UIImage& pattern, bool isVisible) {
    auto point = std::make_shared<UIImage>();
    point->setName(fmt::format("{}{}", name, page));
    point->filename = pattern.filename;
    point->setParent(this);
    point->setScreenAdaptRatio(screenAdaptRatio());
    point->rectContribute = false;
    point->setWidth(pattern.width());
    point->setHeight(pattern.height());
    point->setVisible(isVisible);
    point->createSprite2D();
    point->setPosition(pattern.position());
    // Overrides the pattern's place along the row, while the other coordinate stays. The points
    // are centred as a group: three at an interval of 20 in a length of 300 lie at 130, 150 and
    // 170.
    setCenter(*point, *way, length(*this, *way) / 2 - (pages_ - 1) * interval / 2 + page * interval);
    addChild(point);
    return point;
  };
  for (int page = 0; page < pages_; ++page) {
    alternatePagePoint_.push_back(make("alternatePagePoint", page, *alternateTemplate_, havePage_));
    // Made invisible; showPagePoint() reveals the one for the current page at the next update.
    currentPagePoint_.push_back(make("currentPagePoint", page, *currentTemplate_, false));
  }
}

void ScrollRow::setHavePage(bool have) {
  havePage_ = have;
  for (auto& point : alternatePagePoint_) point->setVisible(have);
  showPagePoint();
}

void ScrollRow::showPagePoint() {
  const auto way = direction();
  // Without a direction, -1 matches no point and so hides them all.
  const int page = way ? scroller_.axis(*way).pageIndex : -1;
  for (size_t i = 0; i < currentPagePoint_.size(); ++i) {
    currentPagePoint_[i]->setVisible(havePage_ && static_cast<int>(i) == page);
  }
}

// ---- Where the row stands

const ScrollRow::Entry* ScrollRow::center() const {
  const auto way = direction();
  if (!way) return nullptr;
  const int page = scroller_.axis(*way).pageIndex;
  for (auto& entry : entries_) {
    const int own =
        way == Scroller::HORIZONTAL ? entry.item->atCenterHorizontalPageIndex : entry.item->atCenterVerticalPageIndex;
    if (own == page) return &entry;
  }
  return nullptr;
}

bool ScrollRow::dragHappened() const {
  const auto way = direction();
  return way && scroller_.axis(*way).dragHappened;
}

bool ScrollRow::isAtDestPage() const {
  const auto way = direction();
  return way && ZQUtility::isNumberEqual(scroller_.axis(*way).position, scroller_.axis(*way).pagePos(), 1);
}

// Notes the centre item as selected at once, so that a later onScrollComplete() on the same item
// does not call its handler.
void ScrollRow::setToPage(int horizontalIndex, int verticalIndex) {
  scroller_.setToPage(horizontalIndex, verticalIndex);
  auto* middle = center();
  selected_ = middle ? middle->view : nullptr;
}

void ScrollRow::throwToPage(int horizontalIndex, int verticalIndex, double seconds) {
  scroller_.throwToPage(horizontalIndex, verticalIndex, seconds);
}

void ScrollRow::next() { step(1); }
void ScrollRow::prev() { step(-1); }

// Without a centre item, or past either end, nothing happens; the row does not wrap round.
void ScrollRow::step(int places) {
  auto* middle = center();
  if (auto* item = middle ? beside(*middle->item, places) : nullptr) item->setToCenter();
}

ScrollItem* ScrollRow::beside(const ScrollItem& item, int places) const {
  auto found = std::find_if(entries_.begin(), entries_.end(), [&](auto& entry) { return entry.item == &item; });
  if (found == entries_.end()) return nullptr;
  const auto to = found - entries_.begin() + places;
  return to >= 0 && to < std::ssize(entries_) ? entries_[static_cast<size_t>(to)].item : nullptr;
}

// Coming to rest on the item that is already selected, for instance after a short drag, calls
// nothing.
void ScrollRow::onScrollComplete() {
  auto* middle = noPages_ || !isSelecting_ ? nullptr : center();
  if (!middle || middle->view == selected_.lock()) return;
  // Stored before the handler runs, so that a completion it causes on this item is not reported
  // twice. The copy below holds the view, and with it the item, even if the entries are rebuilt
  // meanwhile.
  selected_ = middle->view;
  // The handler may lay the row out anew.
  auto arrived = *middle;
  arrived.item->callback();
}

// ---- Moving

void ScrollRow::onTouch(UITouchEvent& event) {
  if (!visible() || !scrollable) return;
  if (auto phase = touch_.handle(event)) touched(*phase);
}

void ScrollRow::onWheel(UIMouseWheelEvent& event) {
  if (visible() && scrollable) touch_.handle(event);
}

// The event carries the old position minus the new one: scrolling from 0 to 30 gives -30, which
// moves the items 30 to the left.
void ScrollRow::onHorizontalScroll(UIEvent& event) { move(Scroller::HORIZONTAL, event.data); }
void ScrollRow::onVerticalScroll(UIEvent& event) { move(Scroller::VERTICAL, event.data); }

void ScrollRow::move(Direction way, double distance) {
  if (distance == 0) return;
  for (auto& entry : entries_) setStart(*entry.view, way, start(*entry.view, way) + distance);
}

void ScrollRow::screenAdapt(double ws, double hs) {
  // Done while screenAdaptRatio() still gives the old ratio: a length of 400 at ratio 1 becomes
  // 600 at 1.5.
  rowLength_ *= direction() == Scroller::VERTICAL ? hs / screenAdaptRatio().y : ws / screenAdaptRatio().x;
  scroller_.screenAdapt(ws, hs);
  UIViewContainer::screenAdapt(ws, hs);
}

// Only a change of width leads to a new layout. A row of 300 showing 3 items shows 4 at a width of
// 400, so each stays 100 wide.
void ScrollRow::resized(double width, double height) {
  const double before = this->width();
  UIViewContainer::resized(width, height);
  if (this->width() == before) return;
  if (showItemCnt_ > 1) showItemCnt_ *= this->width() / before;  // items keep their size
  // Read before layOut(), which returns the row to its first page.
  const int page = horizontalPageIndex();
  layOut();
  if (!noPages_) setToPage(page);
}

void ScrollRow::update(double seconds) {
  scroller_.update();
  showPagePoint();
  updateSlider();
  UIViewContainer::update(seconds);
}

// ---- The slider that shows the position

void ScrollRow::boundWith(UISlider& slider) {
  const auto way = slider.isHorizontal() ? Scroller::HORIZONTAL : Scroller::VERTICAL;
  auto* track = slider.child("slider_bar");
  auto* thumb = slider.child("slider_button");
  if (!track || !thumb || rowLength_ <= 0) return;
  const double whole = length(*track, way);
  const double size = length(*this, way) / rowLength_ * whole;
  for (auto* view : {thumb, thumb->child("background"), thumb->child("pressed")}) {
    if (view) setLength(*view, way, std::min(size, whole));
  }
  slider.setVisible(size <= whole);
  slider_ = slider.weak_from_this();
  updateSlider();
}

// The slider is held weakly and may vanish before the row. A position of 150 with a maximum of 600
// gives 0.25; differences within 0.005 are left alone, and a maximum of 0 would be a division by
// zero.
void ScrollRow::updateSlider() {
  auto bound = std::static_pointer_cast<UISlider>(slider_.lock());
  const auto way = direction();
  if (!bound || bound->disposed() || !bound->visible() || !way) return;
  const auto& axis = scroller_.axis(*way);
  if (axis.max == 0) return;
  const double share = axis.position / axis.max;
  if (!ZQUtility::isNumberEqual(bound->percent(), share, 0.005)) bound->setPercent(share);
}

}  // namespace karvo
