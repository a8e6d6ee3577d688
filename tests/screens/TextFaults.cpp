/*
 * Lists what is wrong with the visible texts of a window. Building a Screen makes two passes: one
 * over the display nodes, which notes where lines and pictures lie, what the masks leave of them
 * and in which order they are painted, and one over the views, which finds the lines of a text by
 * their nodes. The second pass needs the result of the first. After that faults() looks at each
 * text by itself and at each pair of texts. The views are borrowed, so the window must outlive the
 * Screen.
 */
#include "tests/screens/TextFaults.h"

#include <fmt/format.h>

#include <optional>
#include <regex>
#include <unordered_map>

#include "media/display/DisplayNode.h"
#include "media/text/TextLine.h"
#include "ui/display/UIText.h"
#include "ui/widgets/ScrollRow.h"
#include "ui/widgets/ScrollWindow.h"

namespace karvo {
namespace {

// Comparisons of edges and widths forgive this much, and an overlap thinner than this counts as
// none.
constexpr double slack = 1.5;  // units that nobody sees

// A line of text or a picture, as far as the masks above let it be seen.
struct Drawn {
  Rectangle whole, seen;
  // Stays 0 for lines that draw() did not meet, which puts them below every numbered picture,
  // since the numbers start at 1.
  size_t order = 0;  // later ones lie on top
};

struct Text {
  const UIText* view;
  std::string path;
  std::vector<Drawn> lines;
};

bool contains(const Rectangle& outer, const Rectangle& inner) {
  return inner.x >= outer.x - slack && inner.y >= outer.y - slack && inner.right() <= outer.right() + slack &&
         inner.bottom() <= outer.bottom() + slack;
}

std::string shown(const Rectangle& r) {
  return fmt::format("{:.0f},{:.0f} {:.0f}x{:.0f}", r.x, r.y, r.width, r.height);
}

class Screen {
 public:
  explicit Screen(const UIView& window) : window_(window.absRect()) {
    draw(const_cast<UIView&>(window).group2D(), {}, window_);
    collect(window, "");
  }

  std::vector<std::string> faults() {
    for (size_t i = 0; i < texts_.size(); ++i) {
      check(texts_[i]);
      // With j < i each pair is compared once, the earlier text first.
      for (size_t j = 0; j < i; ++j) compare(texts_[j], texts_[i]);
    }
    return std::move(faults_);
  }

 private:
  // The window comes by value: a mask narrows it for this node and its children, while the
  // siblings keep the wider one.
  void draw(DisplayNode& node, const Matrix2D& above, Rectangle window) {
    // Returning here drops the whole subtree as well. A mask shapes others and is not a picture
    // itself.
    if (!node.isVisible() || node.alpha() < 0.1 || node.isMask()) return;
    const Matrix2D matrix = above * node.matrix();
    if (auto& mask = node.mask()) {
      // A mask with a parent is placed by that parent, wherever it hangs; one without is placed in
      // the coordinates of this node.
      const auto place = mask->parent() ? mask->parent()->stageMatrix() * mask->matrix() : matrix * mask->matrix();
      window = intersect(window, place.around(mask->ownBounds()));
    }
    if (node.pieceCount() > 0) {
      const auto whole = matrix.around(node.ownBounds());
      // A parent gets its number before its children, and they get theirs in list order, so the
      // greater number is painted later.
      const Drawn drawn{whole, intersect(whole, window), ++order_};
      if (dynamic_cast<TextLine*>(&node)) {
        lines_.emplace(&node, drawn);
      } else {
        pictures_.push_back(drawn);
      }
    }
    if (auto* children = node.childNodes()) {
      for (auto& child : *children) draw(*child, matrix, window);
    }
  }

  void collect(const UIView& view, const std::string& path) {
    if (!view.visible()) return;
    if (auto* text = dynamic_cast<const UIText*>(&view)) {
      Text one{text, path, {}};
      auto& group = const_cast<UIText*>(text)->container();
      const Point2D at = view.absPosition();
      for (auto& line : group.children()) {
        if (!dynamic_cast<TextLine*>(line.get())) continue;
        if (const auto found = lines_.find(line.get()); found != lines_.end()) {
          // A text whose container has no parent node was not met by draw(). It is placed by the
          // view's absolute position and clipped by the window alone.
          one.lines.push_back(found->second);
        } else if (!group.parent() && view.computedVisible()) {  // drawn by the GPU
          auto whole = line->bounds();
          whole.x += at.x, whole.y += at.y;
          one.lines.push_back({whole, intersect(whole, window_)});
        }
      }
      // A text with no line in sight is not kept, so rows that are scrolled away raise no faults.
      std::erase_if(one.lines, [](auto& line) { return isEmpty(line.seen); });
      if (!one.lines.empty()) texts_.push_back(std::move(one));
    }
    for (auto& child : view.children()) collect(*child, path + "/" + child->name());
  }

  void report(const Text& text, const std::string& what) {
    faults_.push_back(fmt::format("{} {} \"{}\"", text.path, what, text.view->readable()));
  }

  void check(const Text& text) {
    // Finds MSG_TYPE_KICK_OUT by its underscore but lets a plain OK pass, and also finds a
    // placeholder that nobody filled.
    static const std::regex key("[A-Z][A-Z0-9]*_[A-Z0-9_]+|#\\{|undefined");
    if (std::regex_search(text.view->readable(), key)) report(text, "shows a key");
    const double room = text.view->composeWidth();
    // The first fault of shape ends the loop, so a text gets at most one of these besides its key.
    for (auto& line : text.lines) {
      const double width = line.whole.width;
      // The box is measured before scaling: 100 at a scale of 0.5 allows 50 and the slack, 51.5.
      if (room > 0 && width > room * text.view->scaleX() + slack) {
        report(text, fmt::format("is {:.0f} wide in a box of {:.0f}", width, room));
        break;
      }
      const bool isNarrowed = line.seen.width < width - slack && !isIn<ScrollItem>(*text.view);
      const bool isLowered =
          intersect(line.whole, window_).height < line.whole.height * 0.8 && !isIn<ScrollWindow>(*text.view);
      if (isNarrowed || isLowered) {
        report(text, fmt::format("is cut: {} of {}", shown(line.seen), shown(line.whole)));
        break;
      }
      if (&line != &text.lines.front() && line.whole.y - (&line)[-1].whole.y < line.whole.height * 0.9) {
        report(text, fmt::format("has {} lines in a box too low", text.lines.size()));
        break;
      }
      if (const auto box = boxOf(*text.view); box && !isWithin(line.whole, *box)) {
        report(text, fmt::format("leaves its box: {} of {}", shown(line.whole), shown(*box)));
        break;
      }
    }
  }

  static bool isWithin(const Rectangle& line, const Rectangle& box) {
    return line.x >= box.x - slack && line.right() <= box.right() + slack;
  }

  // Lists may end in the middle of a row, to which one scrolls.
  template <class Part>
  static bool isIn(const UIView& text) {
    const auto* view = text.parent();
    while (view && !dynamic_cast<const Part*>(view)) view = view->parent();
    return view != nullptr;
  }

  // The picture of the button or panel on which the text stands.
  static std::optional<Rectangle> boxOf(const UIView& text) {
    if (!text.parent()) return {};
    std::optional<Rectangle> box;
    for (auto& one : text.parent()->children()) {
      const auto& name = one->name();
      const bool isBox = name == "default" || name.starts_with("background") || name == "bg";
      // If several siblings match, the last one wins.
      if (isBox && one->absRect().contains(text.absCenterX(), text.absCenterY())) box = one->absRect();
    }
    return box;
  }

  void compare(const Text& one, const Text& other) {
    // The same words in the same place read as one text.
    if (one.view->readable() == other.view->readable() && one.view->absRect() == other.view->absRect()) return;
    for (auto& a : one.lines) {
      for (auto& b : other.lines) {
        // Ink is lower than its line.
        const auto both = intersect(ink(a.seen), ink(b.seen));
        if (both.width < slack || both.height < slack) continue;
        const auto [low, high] = std::minmax(a.order, b.order);
        // One picture between the two must cover the whole common part to hide the lower text
        // there; several that cover it piece by piece do not count.
        const bool isCovered = std::ranges::any_of(pictures_, [&](auto& picture) {
          return picture.order > low && picture.order < high && contains(picture.seen, both);
        });
        if (isCovered) continue;
        report(one, fmt::format("lies over {} \"{}\" ({} and {}):", other.path, other.view->readable(), shown(a.seen),
                                shown(b.seen)));
        return;
      }
    }
  }
  // Keeps the middle 60 percent of the height: a line from 10 to 30 has its ink from 14 to 26.
  static Rectangle ink(const Rectangle& line) {
    return {line.x, line.y + line.height * 0.2, line.width, line.height * 0.6};
  }

  Rectangle window_;
  size_t order_ = 0;
  std::vector<Drawn> pictures_;
  std::unordered_map<const DisplayNode*, Drawn> lines_;
  std::vector<Text> texts_;
  std::vector<std::string> faults_;
};

}  // namespace

std::vector<std::string> textFaults(const UIView& window) { return Screen(window).faults(); }

}  // namespace karvo
