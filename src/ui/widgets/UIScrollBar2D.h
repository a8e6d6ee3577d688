#pragma once

#include "ui/widgets/ScrollWindow.h"

namespace karvo {

// A long list ("scrollbar2d"), whose rows lie in its child "content".
//
//   list.init(600, 400);
//   list.addList(row);
class UIScrollBar2D : public ScrollWindow {
 public:
  // Once the layout is built; in design units.
  void init(double width, double height);
  // The list goes on where it is, also under a finger.
  void setWindowHeight(double height);
  void addList(const std::shared_ptr<UIView>& row);
  void removeList(UIView* row);
  // After the content's size was changed by hand.
  void initListRect();
  // Down by so many design units, or up; not limited.
  void moveContent(double distance);
  void moveToHead();
  void disableHorizontal(bool isDisabled);
  void disableVertical(bool isDisabled);

  UIViewContainer2D* content() const { return content_.get(); }

  void update(double seconds) override;
  void dispose() override;

 protected:
  void scrolled(double step) override;
  void fit(double height) override { setWindowHeight(height); }
  bool followsTouches() const override;

 private:
  void hideUnseenRows();

  std::shared_ptr<UIViewContainer2D> content_;
};

}  // namespace karvo
