#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

// A list of any length ("longlist2d"), of which only the rows in sight and a few beside them exist. An entry's place
// follows from its index, and the content has its full height from the start. Rows that leave the window come back at
// its other end, with another entry.
//
//   list.init(934, 500);
//   list.setRows({.count = 200, .pitch = 95, .create = [] { return make<Row>(); }, .show = [](UIView& row, size_t
//   entry) {…}});
class UILongList2D : public UIScrollBar2D {
 public:
  static constexpr size_t BUFFER_COUNT = 3;  // rows beyond each end of the window

  struct Rows {
    size_t count = 0;  // entries
    double pitch = 0;  // from one row to the next, in design units
    double top = 0;    // above the first one
    std::function<std::shared_ptr<UIView>()> create = {};
    std::function<void(UIView& row, size_t entry)> show = {};
  };
  // After `init`. In the place of earlier rows; the list stands at its head then.
  void setRows(Rows rows);
  // Entries came or went at the end.
  void setCount(size_t count);
  // Another height of the window, in design units; the list stands where it stood, as far as it goes.
  void resize(double height);
  // Brings the entry to the top, as far as the list goes.
  void moveToEntry(size_t entry);
  // The entry changed, or all of them; those without a row are shown as they come into sight.
  void renew(size_t entry);
  void renewAll();

  // Null where the entry has no row at present.
  UIView* row(size_t entry) const;
  size_t rowCount() const { return rows_.size(); }

  void dispose() override;

 protected:
  void scrolled(double step) override;
  void fit(double height) override { resize(height); }

 private:
  struct Row {
    std::shared_ptr<UIView> view;
    size_t entry = 0;
  };
  void measure();
  void follow();
  void show(Row& row, size_t entry);

  Rows source_;
  std::vector<Row> rows_;  // entry i is shown by the row i % rows_.size()
};

}  // namespace karvo
