/*
 * Shows the clan flags in a grid four cells wide and hands the confirmed one to a callback.
 * layout() makes a button and an image for each row of the icon table and draws lines between the
 * cells; fill() then finds those views again by the icon id in param1, loads the pictures and
 * selects the current flag. A click moves the selection, and the callback waits for the
 * confirmation.
 */
#include "screens/clan/LegionFlagChooseBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "ui/Layout.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr size_t columns = 4;
constexpr double cellWidth = 155, cellHeight = 134, line = 2;

void place(XmlNode& view, double x, double y) {
  view.set("x", fmt::format("{}", x));
  view.set("y", fmt::format("{}", y));
}

// In the middle of the n-th cell.
void placeInCell(XmlNode& view, size_t n) {
  place(view, static_cast<double>(n % columns) * cellWidth + (cellWidth - view.number("width")) / 2,
        static_cast<double>(n / columns) * cellHeight + (cellHeight - view.number("height")) / 2);
}

}  // namespace

LegionFlagChooseBase::LegionFlagChooseBase(uint32_t selected, std::function<void(uint32_t flag)> chosen)
    : hl_index_(std::max(1u, selected)), chosen_(std::move(chosen)) {
  setName("legionflagchoose");
}

const Handlers& LegionFlagChooseBase::handlers() const {
  using L = LegionFlagChooseBase;
  static const Handlers table{{"onButtonClicked", &L::onButtonClicked},
                              {"onConfirmClicked", &L::onConfirmClicked},
                              {"onCancelClicked", &L::onCancelClicked}};
  return table;
}

std::shared_ptr<XmlNode> LegionFlagChooseBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  const auto content = findView(layout, "content");
  const auto copy = [&](const char* source) { return content->children.emplace_back(getTemplate(layout, source)); };
  size_t count = 0;
  for (const auto& row : GameTables::ARMY_ICON()) {
    for (const char* part : {"legion_flag_button", "legion_flag_image"}) {
      const auto view = copy(part);
      view->set("name", fmt::format("{}_{}", part, count + 1));
      // Button and image carry the same icon id, which need not equal the running number in their
      // names.
      view->set("param1", row["icon_id"].text());
      placeInCell(*view, count);
    }
    ++count;
  }
  const auto rule = [&](double x, double y, double width, double height) {
    const auto view = copy("legion_flag_frame");
    view->set("name", "legion_flag_frame");
    place(*view, x, y);
    view->set("width", fmt::format("{}", width));
    view->set("height", fmt::format("{}", height));
  };
  // Rounded up, so 9 flags make 3 rows, with two lines across and three down between the cells.
  const size_t rows = (count + columns - 1) / columns;
  for (size_t i = 1; i < rows; ++i) rule(0, static_cast<double>(i) * cellHeight, cellWidth * columns, line);
  for (size_t i = 1; i < columns; ++i) {
    rule(static_cast<double>(i) * cellWidth, 0, line, static_cast<double>(rows) * cellHeight);
  }
  return layout;
}

void LegionFlagChooseBase::fill() {
  ChoicePopUp::fill();
  for (const auto& view : list().content()->children()) {
    // What is not a number becomes 0, which loads no picture and cannot match hl_index_, as that
    // is at least 1.
    const uint32_t flag = toUint32(parseNumber(paramAs<std::string>(view->param1)).value_or(0));
    if (auto* image = dynamic_cast<UIImage2D*>(view.get()); image && flag != 0) image->loadLegionIcon(flag, "80");
    auto* button = dynamic_cast<UIButton2D*>(view.get());
    if (!button || flag != hl_index_) continue;
    select(*button);
    const double below = getAntiAdaptY(button->y() + button->height() - list().height());
    // Brings a marked flag from below the edge into sight, moving by whole rows: 20 too low still
    // moves the content up by 134.
    if (below > 0) list().moveContent(-std::ceil(below / cellHeight) * cellHeight);
  }
}

void LegionFlagChooseBase::onButtonClicked(UIButton2D* flag) {
  // Letting go after dragging the list is not a choice.
  if (flag && !list().dragHappened()) select(*flag);
}

void LegionFlagChooseBase::onConfirmClicked() {
  // Without a valid selection the window closes and the callback is not called.
  if (const auto flag = parseNumber(selected())) chosen_(toUint32(*flag));
  closeUI();
}

}  // namespace karvo
