/*
 * Lays out a list of paragraphs below one another and scrolls the result. compose() walks the
 * list, takes each paragraph's group from a cache and places it at the height reached so far. A
 * paragraph is laid out again only when its version differs from the one in the cache, so every
 * change to a paragraph must raise its version. Items and lists need no version, as they are
 * walked in full each time. Nothing is shown until compose() is called.
 */
#include "media/text/RichText.h"

#include <algorithm>

#include "base/Utf8.h"

namespace karvo {

namespace {

// Takes taps for a link, and shows nothing.
class TapArea : public DisplayNode {
 public:
  TapArea(const Rectangle& area, std::function<void()> tap) : width_(area.width), height_(area.height) {
    setPosition(area.x, area.y);
    onTap = std::move(tap);
  }
  Rectangle ownBounds() const override { return {0, 0, width_, height_}; }

 private:
  double width_, height_;
};

template <class T>
void insertAt(std::vector<T>& list, size_t index, T value) {
  // An index past the end appends.
  list.insert(list.begin() + static_cast<ptrdiff_t>(std::min(index, list.size())), std::move(value));
}

}  // namespace

void RichParagraph::insert(size_t index, TextItem item, std::function<void()> onTap) {
  insertAt(parts_, index, Part{std::move(item), std::move(onTap)});
  ++version_;
}

void RichParagraph::removePicture(const DisplayNode& graphic) {
  std::erase_if(parts_, [&](const Part& part) {
    auto* picture = std::get_if<TextPicture>(&part.item);
    // Pictures are matched by the address of their node, so every part that shows this node goes.
    return picture && picture->graphic.get() == &graphic;
  });
  ++version_;
}

void RichParagraph::clear() {
  parts_.clear();
  ++version_;
}

void RichParagraph::setStyle(ParagraphStyle style) {
  style_ = std::move(style);
  ++version_;
}

void RichItem::insert(size_t index, RichParagraphPtr paragraph) { insertAt(paragraphs_, index, std::move(paragraph)); }
void RichItem::remove(const RichParagraphPtr& paragraph) { std::erase(paragraphs_, paragraph); }

void RichList::insert(size_t index, RichItemPtr item) { insertAt(items_, index, std::move(item)); }
// Throws std::out_of_range for an index past the end, whereas insert() appends.
void RichList::replace(size_t index, RichItemPtr item) { items_.at(index) = std::move(item); }
void RichList::remove(const RichItemPtr& item) { std::erase(items_, item); }

// A paragraph as it was last laid out.
struct RichText::Composed {
  // Weak, so that the cache does not keep a removed paragraph alive.
  std::weak_ptr<RichParagraph> paragraph;
  // Paragraphs start at 1, so a new entry is always laid out on first use.
  uint64_t version = 0;
  std::shared_ptr<DisplayGroup> group = std::make_shared<DisplayGroup>();
  std::vector<std::pair<double, double>> lines;  // upper edge and height
  double width = 0;
  double height = 0;
  // Set when compose() meets the paragraph, and cleared when it sweeps the cache.
  bool isUsed = false;

  void layOut(const RichParagraph& source, double fullWidth);
  void addParts(const RichParagraph& source, const std::vector<size_t>& ends, const TextLine& line, double top,
                double box);
};

void RichText::Composed::layOut(const RichParagraph& source, double fullWidth) {
  // The group itself is kept and refilled, so a group that is already shown needs no new place
  // among the children.
  group->removeAll();
  lines.clear();
  width = height = 0;
  const ParagraphStyle& style = source.style();
  std::vector<TextItem> items;
  std::vector<size_t> ends;  // of each part, in characters
  for (auto& part : source.parts()) {
    items.push_back(part.item);
    // A picture counts as one character. A text of 5, a picture and a text of 3 give the ends 5, 6
    // and 9.
    size_t length = 1;
    if (auto* picture = std::get_if<TextPicture>(&items.back())) {
      // Pictures stay nodes of their own, so that they can be tapped and changed.
      picture->graphic = nullptr;
    } else {
      length = decodeUtf8(std::get<TextPiece>(part.item).text).size();
    }
    ends.push_back((ends.empty() ? 0 : ends.back()) + length);
  }
  LineRules rules;
  // Paddings wider than the text still leave a positive width to wrap in.
  rules.maxWidth = std::max(1.0, fullWidth - style.paddingLeft - style.paddingRight);
  rules.isJustified = style.align == "justify";
  const double share = style.align == "right" ? 1 : style.align == "center" ? 0.5 : 0;

  for (auto& line : composeLines(items, rules)) {
    constexpr double kDefaultLineHeight = 1.2;
    double box = style.lineHeight > 0 ? style.lineHeight : line->lineHeight() * kDefaultLineHeight;
    // The line height of the style is a minimum: a line with a tall picture grows beyond it.
    box = std::max(box, line->lineHeight());
    const double x = style.paddingLeft + (rules.maxWidth - line->textWidth()) * share;
    // The optical centre of the text in the middle of the line.
    line->setPosition(x, height + (box + line->ascent()) / 2);
    line->setTouchable(false);
    group->add(line);
    width = std::max(width, x + line->textWidth() + style.paddingRight);
    lines.emplace_back(height, box);
    addParts(source, ends, *line, height, box);
    height += box;
  }
}

void RichText::Composed::addParts(const RichParagraph& source, const std::vector<size_t>& ends, const TextLine& line,
                                  double top, double box) {
  const auto& bounds = line.characterBounds();
  for (size_t i = 0; i < bounds.size();) {
    // Finds the first part that ends after this character: with ends 5, 6 and 9, character 5
    // belongs to part 1. Empty parts are passed over, since they end where the part before them
    // does.
    const size_t part =
        static_cast<size_t>(std::upper_bound(ends.begin(), ends.end(), line.firstCharacter() + i) - ends.begin());
    if (part >= ends.size()) break;
    size_t next = i;
    double left = bounds[i].x, right = left;
    // Stops at the end of the part or of the line, so a link that wraps gets one tap area on each
    // line.
    for (; next < bounds.size() && line.firstCharacter() + next < ends[part]; ++next) {
      // Taking the least and greatest edge works whichever way the characters run.
      left = std::min(left, bounds[next].x);
      right = std::max(right, bounds[next].right());
    }
    auto& [item, onTap] = source.parts()[part];
    if (auto* picture = std::get_if<TextPicture>(&item)) {
      // The holder carries the position and the tap function, so the picture's own are left as
      // they are.
      auto holder = std::make_shared<DisplayGroup>();
      holder->setPosition(line.x() + bounds[i].x, line.y() + bounds[i].y);
      holder->add(picture->graphic);
      holder->onTap = onTap;
      group->add(holder);
    } else if (onTap) {
      // The area has the full height of the line, not just that of the letters.
      group->add(std::make_shared<TapArea>(Rectangle{line.x() + left, top, right - left, box}, onTap));
    }
    i = next;
  }
}

RichText::RichText(double width, RichListPtr list)
    : list_(std::move(list)), width_(width), content_(std::make_shared<DisplayGroup>()) {
  add(content_);
}

RichText::Composed& RichText::composed(const RichParagraphPtr& paragraph) {
  auto known = composed_.find(paragraph.get());
  // Another paragraph may have taken the memory of one that is gone.
  if (known == composed_.end() || known->second->paragraph.lock() != paragraph) {
    auto made = std::make_shared<Composed>();
    made->paragraph = paragraph;
    known = composed_.insert_or_assign(paragraph.get(), std::move(made)).first;
  }
  Composed& result = *known->second;
  // The width is not compared, as it does not change after construction.
  if (result.version != paragraph->version_) {
    result.layOut(*paragraph, width_);
    result.version = paragraph->version_;
  }
  result.isUsed = true;
  return result;
}

void RichText::compose() {
  lines_.clear();
  contentWidth_ = contentHeight_ = 0;
  std::vector<DisplayPtr> groups;
  if (list_) {
    for (auto& item : list_->items()) {
      contentHeight_ += item->paddingTop;
      for (auto& paragraph : item->paragraphs()) {
        Composed& part = composed(paragraph);
        part.group->setPosition(0, contentHeight_);
        groups.push_back(part.group);
        // Lines are stored relative to their paragraph: one at 24 in a paragraph at 100 is listed
        // at 124.
        for (auto [y, height] : part.lines) lines_.push_back({item, paragraph, contentHeight_ + y, height});
        contentWidth_ = std::max(contentWidth_, part.width);
        contentHeight_ += part.height;
      }
    }
  }
  // Drops paragraphs not met in this pass, and resets the mark of the others for the next one.
  std::erase_if(composed_, [](auto& entry) { return !std::exchange(entry.second->isUsed, false); });
  // Children are replaced only when paragraphs came, went or changed places.
  if (groups != content_->children()) {
    content_->removeAll();
    for (auto& group : groups) content_->add(group);
  }
  // The text may have become shorter than the old position allows.
  setScroll(scroll_);
}

void RichText::setVisibleHeight(double height) {
  visibleHeight_ = height;
  setScroll(scroll_);
}

void RichText::setScroll(double position) {
  // A text of 500 seen through 300 scrolls from 0 to 200. The inner maximum keeps the upper limit
  // from falling below 0, as it would with a short text or the infinite height set at the start,
  // where the position stays 0.
  scroll_ = std::clamp(position, 0.0, std::max(0.0, contentHeight_ - visibleHeight_));
  content_->setY(-scroll_);
}

}  // namespace karvo
