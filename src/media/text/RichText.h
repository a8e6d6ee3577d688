#pragma once

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "media/text/TextFormat.h"
#include "media/text/TextLine.h"

namespace karvo {

// Long texts: a list of items, each of paragraphs, each of runs, links and pictures. The list belongs to
// whoever writes it; a RichText shows it and lays out only what changed since it last looked.

struct ParagraphStyle {
  std::string align = "left";
  double lineHeight = 0;  // 0: as the text needs
  double paddingLeft = 0;
  double paddingRight = 0;
};

class RichParagraph {
 public:
  // A part with a tap function is a link, or a picture that can be tapped.
  struct Part {
    TextItem item;
    std::function<void()> onTap;
  };

  const std::vector<Part>& parts() const { return parts_; }
  void add(TextItem item, std::function<void()> onTap = {}) {
    insert(parts_.size(), std::move(item), std::move(onTap));
  }
  void insert(size_t index, TextItem item, std::function<void()> onTap = {});
  void removePicture(const DisplayNode& graphic);
  void clear();
  const ParagraphStyle& style() const { return style_; }
  void setStyle(ParagraphStyle style);

 private:
  friend class RichText;
  std::vector<Part> parts_;
  ParagraphStyle style_;
  uint64_t version_ = 1;
};
using RichParagraphPtr = std::shared_ptr<RichParagraph>;

class RichItem {
 public:
  std::string id;
  double paddingTop = 0;

  const std::vector<RichParagraphPtr>& paragraphs() const { return paragraphs_; }
  void add(RichParagraphPtr paragraph) { insert(paragraphs_.size(), std::move(paragraph)); }
  void insert(size_t index, RichParagraphPtr paragraph);
  void remove(const RichParagraphPtr& paragraph);

 private:
  std::vector<RichParagraphPtr> paragraphs_;
};
using RichItemPtr = std::shared_ptr<RichItem>;

class RichList {
 public:
  const std::vector<RichItemPtr>& items() const { return items_; }
  void add(RichItemPtr item) { insert(items_.size(), std::move(item)); }
  void insert(size_t index, RichItemPtr item);
  void replace(size_t index, RichItemPtr item);
  void remove(const RichItemPtr& item);
  void removeAll() { items_.clear(); }

 private:
  std::vector<RichItemPtr> items_;
};
using RichListPtr = std::shared_ptr<RichList>;

// Shows a list at a fixed width. Changes of the list appear at the next compose().
class RichText : public DisplayGroup {
 public:
  struct Line {
    RichItemPtr item;
    RichParagraphPtr paragraph;
    double y = 0;  // of its upper edge, in the whole text
    double height = 0;
  };

  explicit RichText(double width, RichListPtr list = nullptr);

  const RichListPtr& list() const { return list_; }
  // The height through which the text is seen; limits the scroll position.
  void setVisibleHeight(double height);

  void compose();
  double contentWidth() const { return contentWidth_; }
  double contentHeight() const { return contentHeight_; }
  const std::vector<Line>& lines() const { return lines_; }

  // Kept between 0 and what is beyond the visible height.
  double scroll() const { return scroll_; }
  void setScroll(double position);

 private:
  struct Composed;
  Composed& composed(const RichParagraphPtr& paragraph);

  RichListPtr list_;
  double width_;
  double visibleHeight_ = std::numeric_limits<double>::infinity();
  double contentWidth_ = 0;
  double contentHeight_ = 0;
  double scroll_ = 0;
  std::vector<Line> lines_;
  std::map<const RichParagraph*, std::shared_ptr<Composed>> composed_;
  std::shared_ptr<DisplayGroup> content_;
};

}  // namespace karvo
