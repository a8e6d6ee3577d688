#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "ui/UIViewContainer.h"
#include "ui/widgets/ScrollTouch.h"
#include "ui/widgets/Scroller.h"

namespace karvo {

class ScrollRow;
class UIImage;
class UISlider;

// What stands in a row, beside being a view.
class ScrollItem {
 public:
  virtual ~ScrollItem() = default;
  // The pages that bring it to the centre; -1 is none.
  int atCenterHorizontalPageIndex = -1;
  int atCenterVerticalPageIndex = -1;

  void setToCenter();
  // The row's reaction when the item has come to the centre; for buttons also that to a tap.
  virtual void callback() = 0;

 protected:
  friend class ScrollRow;
  virtual UIView& view() = 0;
};

// Items in a row that a finger moves, by pages or freely; see UIScrollBar and UIScrollBarView.
class ScrollRow : public UIViewContainer {
 public:
  ~ScrollRow() override;

  // Both count from the next layout on.
  bool noPages() const { return noPages_; }
  void setNoPages(bool noPages) { noPages_ = noPages, scroller_.snapToPages = !noPages; }
  double offset() const { return offset_; }  // the gap between items without pages
  void setOffset(double offset) { offset_ = offset; }
  Scroller& scroller() { return scroller_; }
  const Scroller& scroller() const { return scroller_; }
  bool scrollable = true;

  int horizontalPageIndex() const { return scroller_.horizontalPageIndex(); }
  bool isPressed() const { return touch_.isPressed(); }
  bool isStopped() const { return scroller_.isStopped(); }
  // The finger moved far enough that this is no tap.
  bool dragHappened() const;
  // Resting on a page, to a pixel.
  bool isAtDestPage() const;
  void setToPage(int horizontalIndex = -1, int verticalIndex = -1);
  void throwToPage(int horizontalIndex = -1, int verticalIndex = -1, double seconds = 0.5);
  void next();
  void prev();
  // The item so many places after it, or before; null past the ends.
  ScrollItem* beside(const ScrollItem& item, int places) const;

  bool havePage() const { return havePage_; }
  void setHavePage(bool have);
  // One of each for every page.
  const std::vector<std::shared_ptr<UIImage>>& currentPagePoint() const { return currentPagePoint_; }
  const std::vector<std::shared_ptr<UIImage>>& alternatePagePoint() const { return alternatePagePoint_; }
  // Length of a row without pages, with its gaps.
  double rowLength() const { return rowLength_; }
  // The slider shows the position, as long as there is more than fits.
  virtual void boundWith(UISlider& slider);

  void setFromXml(const XmlNode& layout) override;
  void process() override;
  void update(double seconds) override;
  void screenAdapt(double ws, double hs) override;
  void resized(double width, double height) override;
  void dispose() override;

 protected:
  ScrollRow();

  struct Entry {
    std::shared_ptr<UIView> view;  // kept, so that code may remove children at any time
    ScrollItem* item;
  };
  using Direction = Scroller::Direction;

  // Nothing for a view that scrolls in neither direction.
  virtual std::optional<Direction> direction() const { return Scroller::HORIZONTAL; }
  virtual ScrollItem* asItem(UIView& view) const = 0;
  void collect();
  void layOut();
  void makePagePoints();
  // The item whose page is shown, or null.
  const Entry* center() const;
  void move(Direction direction, double step);
  // A touch that the row followed.
  virtual void touched(UITouchPhase) {}

  std::vector<Entry> entries_;
  std::weak_ptr<UIView> selected_;  // last found at the centre
  double showItemCnt_ = 1;
  int haveItemCnt_ = 1;
  int firstLastOffsetItemCnt_ = 0;
  bool isSelecting_ = false;  // coming to rest on another item calls its handler
  bool noPages_ = false;
  double offset_ = 0;
  int pageCnt_ = 0;  // replaces the computed number
  int pages_ = 0;

 private:
  void onTouch(UITouchEvent& event);
  void onWheel(UIMouseWheelEvent& event);
  void onScrollComplete();
  void onHorizontalScroll(UIEvent& event);
  void onVerticalScroll(UIEvent& event);
  void layOutPages(Direction direction);
  void layOutRow(Direction direction);
  void showPagePoint();
  void updateSlider();
  void step(int places);

  Scroller scroller_;
  ScrollTouch touch_{*this, scroller_};
  bool havePage_ = true;
  double rowLength_ = 0;
  double pagePointInterval_ = 0;
  std::shared_ptr<UIImage> currentTemplate_, alternateTemplate_;
  std::vector<std::shared_ptr<UIImage>> currentPagePoint_, alternatePagePoint_;
  std::weak_ptr<UIView> slider_;
};

}  // namespace karvo
