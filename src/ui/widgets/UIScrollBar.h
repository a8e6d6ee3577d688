#pragma once

#include <string_view>
#include <vector>

#include "ui/widgets/ScrollRow.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

class UIScrollBar;

// A button in the row ("scrollbarbutton"). It takes a tap only while the row rests.
class UIScrollBarButton : public UIButton, public ScrollItem {
 public:
  UIScrollBar* scrollBar() const;
  // Its neighbours in the row, or null.
  UIScrollBarButton* prevButton() const { return beside(-1); }
  UIScrollBarButton* nextButton() const { return beside(1); }
  void callback() override;
  void setFromXml(const XmlNode& layout) override;

 protected:
  UIView& view() override { return *this; }
  Rectangle dragRect() const override { return growForDrag(*this, absRect()); }
  void act();

 private:
  UIScrollBarButton* beside(int places) const;
};

// A tap brings it to the centre, and coming there calls its handler ("scrollbarscrollbutton").
class UIScrollBarScrollButton : public UIScrollBarButton {
 public:
  void callback() override { act(); }

 protected:
  void touchEnded() override;
};

// A horizontal row of buttons that is swiped page by page ("scrollbar").
class UIScrollBar : public ScrollRow {
 public:
  std::vector<UIScrollBarButton*> buttons() const;
  UIScrollBarButton* getButton(std::string_view name) const;
  UIScrollBarButton* getCenterButton() const;
  // The finger moved at all.
  bool horizontalHappend() const { return scroller().horizontal().happened; }
  double getViewportWidth() const { return scroller().horizontal().viewport * showItemCnt_; }
  double getViewportHeight() const { return scroller().vertical().viewport * showItemCnt_; }

  double showItemCnt() const { return showItemCnt_; }
  void setShowItemCnt(double count) { showItemCnt_ = count; }
  int haveItemCnt() const { return haveItemCnt_; }  // on a page
  void setHaveItemCnt(int count) { haveItemCnt_ = count; }
  int pageCnt() const { return pageCnt_; }
  // Above 0 it replaces the number that the items give.
  void setPageCnt(int count) { pageCnt_ = count; }
  double offsetX() const { return rowLength(); }

  // The slider must be horizontal.
  void boundWith(UISlider& slider) override;
  void setFromXml(const XmlNode& layout) override;
  void resized(double width, double height) override;

 protected:
  ScrollItem* asItem(UIView& view) const override { return dynamic_cast<UIScrollBarButton*>(&view); }
  void touched(UITouchPhase phase) override;

 private:
  void countByInterval();

  double interval_ = 0;  // of the items; above 0 it decides how many are shown
};

}  // namespace karvo
