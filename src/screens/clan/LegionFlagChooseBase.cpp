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

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Big_BackGround", "assets/baseui/country/Big_BackGround.png"},
    {"Confirm_BackGround", "assets/baseui/country/Confirm_BackGround.png"},
    {"Confirm_Press", "assets/baseui/country/Confirm_Press.png"},
    {"Cancel_Button_BackGround", "assets/baseui/country/Cancel_Button_BackGround.png"},
    {"Cancel_Button_Press", "assets/baseui/country/Cancel_Button_Press.png"},
    {"LegionFlagButton", "assets/baseui/legion/LegionFlagButton.png"},
    {"Legion_Frame", "assets/baseui/legion/Flag_Line.png"},
};

constexpr size_t columns = 4;
constexpr double listWidth = 622, listHeight = 430, cellWidth = 155, cellHeight = 134, line = 2;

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
    : LobbyPopUp(XMLResourcesBase::COUNTRY2D, pictures), hl_index_(std::max(1u, selected)), chosen_(std::move(chosen)) {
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
  const size_t rows = (count + columns - 1) / columns;
  for (size_t i = 1; i < rows; ++i) rule(0, static_cast<double>(i) * cellHeight, listWidth, line);
  for (size_t i = 1; i < columns; ++i) {
    rule(static_cast<double>(i) * cellWidth, 0, line, static_cast<double>(rows) * cellHeight);
  }
  return layout;
}

UIScrollBar2D& LegionFlagChooseBase::list() const { return at<UIScrollBar2D>("group/content_group"); }

void LegionFlagChooseBase::fill() {
  at<UIText>("group/cancel/text").setText(LT(LTString("COUNTRY_CANCEL"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
  at<UIText>("group/confirm/text").setText(LT(LTString("COUNTRY_CONFIRM"), LTOption::T22, LTOption::COLOR_BROWNGREEN));
  list().init(listWidth, listHeight);
  list().disableHorizontal(true);
  for (const auto& view : list().content()->children()) {
    const uint32_t flag = toUint32(parseNumber(paramAs<std::string>(view->param1)).value_or(0));
    if (auto* image = dynamic_cast<UIImage2D*>(view.get()); image && flag != 0) image->loadLegionIcon(flag, "80");
    if (auto* button = dynamic_cast<UIButton2D*>(view.get()); button && flag == hl_index_) select(*button);
  }
  if (!selectedButton_) return;
  const double below = getAntiAdaptY(selectedButton_->y() + selectedButton_->height()) - listHeight;
  if (below > 0) list().moveContent(-std::ceil(below / cellHeight) * cellHeight);
}

void LegionFlagChooseBase::select(UIButton2D& flag) {
  if (selectedButton_) selectedButton_->setDefault();
  selectedButton_ = &flag;
  flag.setDisabled();  // which shows the frame around it
}

void LegionFlagChooseBase::onButtonClicked(UIButton2D* flag) {
  if (flag && !list().dragHappened()) select(*flag);
}

void LegionFlagChooseBase::onConfirmClicked() {
  if (selectedButton_) {
    chosen_(toUint32(parseNumber(paramAs<std::string>(selectedButton_->param1)).value_or(0)));
  }
  closeUI();
}

}  // namespace karvo
