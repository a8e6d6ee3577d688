/*
 * Turns a clan's battle results into rows of a scroll list that open and close. addAll sorts the
 * results and hands one row for each to the list. In startLoading a row builds its blocks from the
 * layout, but writes texts into the closed one alone. A tap goes to changeMode, which lets show
 * switch the blocks and then shifts the rows below by the change in height. Rows reach one another
 * only through the list.
 */
#include "screens/clan/LegionHistoryListUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/clan/Corps.h"
#include "screens/progress/ListRow.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr uint32_t won = 8, lost = 9, drawn = 10;  // msg_type
constexpr uint32_t clanAgainstClan = 8;            // battle_type
constexpr size_t shownMembers = 4;

// What stands above the two sides.
struct Words {
  const char* own = "";
  const char* other = "";
};
Words wordsOf(uint32_t outcome) {
  switch (outcome) {
    case won:
      return {"WIN", "LOSE"};
    case lost:
      return {"LOSE", "WIN"};
    case drawn:
      return {"DRAW", "DRAW"};
    // Any other outcome leaves both words empty, so that writeSides finds no winner and colours
    // both sides grey.
    default:
      return {};
  }
}

}  // namespace

void LegionHistoryListUIBase::addAll(UIScrollBar2D& list, const XMO_Legion_Arena_Result_Messages& history,
                                     const Place& place) {
  std::vector<const Result*> results;
  for (const auto& result : history.result_messages) results.push_back(&result);
  std::ranges::stable_sort(results, [](const auto* a, const auto* b) {
    return Corps::isBefore(a->msg_id, a->send_time, b->msg_id, b->send_time);
  });
  double y = place.firstRow;
  // The order is oldest first, so it is walked backwards. In the chat, with a first row at 3 and a
  // pitch of 73, the rows stand at 3, 76, 149 and so on.
  for (auto result = results.rbegin(); result != results.rend(); ++result, y += place.pitch) {
    const auto row = make<LegionHistoryListUIBase>(list, history, **result, place);
    row->setY(y);
    list.addList(row);
  }
}

// Name, icon and result are the row's own copies, so it does not need the history later. The list
// and the place are kept by reference and must outlive the row, as the static DIALOG and CHAT do.
LegionHistoryListUIBase::LegionHistoryListUIBase(UIScrollBar2D& list, const XMO_Legion_Arena_Result_Messages& clan,
                                                 Result result, const Place& place)
    : list_(list), army_name_(clan.army_name), army_icon_(clan.army_icon), result_(std::move(result)), place_(place) {}

const Handlers& LegionHistoryListUIBase::handlers() const {
  using L = LegionHistoryListUIBase;
  static const Handlers table{{"onLegionHistoryButtonClicked", &L::onLegionHistoryButtonClicked},
                              {"onDetailedClicked", &L::onDetailedClicked}};
  return table;
}

void LegionHistoryListUIBase::startLoading() {
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::LEGION_HISTORY_LIST_ITEM);
  addTemplates(getTemplates(layout, place_.block), layout);
  setParent(&list_);  // whose pictures it finds
  UIViewFactory::instace().loadFromXml(*this, layout);
  setParent(nullptr);
  writeSides(false);
  show(NORMAL_MODE);
}

// ---- Texts

void LegionHistoryListUIBase::writeSides(bool isOpen) {
  auto& view = at(isOpen ? "detailed_mode" : "normal_mode");
  // A battle of clan against clan shows the cup levels of both sides, any other battle their
  // scores, each in its own kind of figures.
  const bool isLeague = result_.battle_type == clanAgainstClan;
  const char* figures = isLeague ? LTOption::NUMBER_LEGION_VS_LEGION : LTOption::NUMBER_SCORE;
  const Words words = wordsOf(result_.msg_type);
  // `name` is the prefix of a side's views: "my_corps" leads to my_corps_flag, my_corps_name,
  // my_corps_score and my_corps_result. `clan` refers to a string that the row owns, which
  // outlives this table.
  struct Side {
    const char* name;
    const char* color;
    const char* align;
    const char* numberIcon;
    const char* numberAlign;
    const std::string& clan;
    uint32_t flag;
    uint32_t figure;
    const char* word;
  };
  const Side sides[] = {
      {"my_corps", LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT, LTOption::NUMBER_ICON_NORMAL, LTOption::ALIGN_RIGHT,
       army_name_, army_icon_, isLeague ? result_.lvl_cup : result_.score, words.own},
      {"matching_corps", LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT, LTOption::NUMBER_ICON_LAST,
       LTOption::ALIGN_LEFT, result_.match_army_name, result_.match_army_icon,
       isLeague ? result_.match_lvl_cup : result_.match_score, words.other},
  };
  for (const auto& side : sides) {
    const std::string name = side.name;
    view.at<UIImage2D>(name + "_flag").loadLegionIcon(side.flag, "30");
    auto& clan = view.at<UIText>(name + "_name");
    writeShrunk(
        clan, clan.composeWidth(),
        LT(LTPlain(side.clan), isOpen ? LTOption::T22 : LTOption::T18, {side.color, LTOption::FONT_MIX, side.align}));
    view.at<UIText>(name + "_score")
        .setText(LT(side.figure, figures, {side.numberIcon, LTOption::NUMBER_MODE_SMALL, side.numberAlign}));
    // The string_view makes this compare the text; two pointers to "WIN" need not be equal. In a
    // draw neither side is the winner.
    const bool isWinner = side.word == std::string_view("WIN");
    const char* color = !isWinner ? LTOption::COLOR_GRAY : isOpen ? LTOption::COLOR_BLACK : LTOption::COLOR_YELLOW_1;
    view.at<UIText>(name + "_result")
        .setText(LT(side.word, isOpen ? LTOption::T30 : LTOption::T22,
                    {color, LTOption::FONT_MIX, isOpen ? LTOption::ALIGN_CENTER : side.align}));
    if (isOpen) view.at(name + "_winner").setVisible(isWinner);
  }
  view.at<UIText>("date").setText(
      LT(GameTexts::getTimeStringByString(result_.send_time), LTOption::T17, LTOption::COLOR_WHITE));
}

void LegionHistoryListUIBase::writeMembers() {
  at<UIImage2D>("detailed_mode/result_icon")
      .setFileName(result_.msg_type == lost    ? "Lose"
                   : result_.msg_type == drawn ? "Draw"
                                               : "Win");
  const auto write = [this](const char* side, const auto& members, const LTOptions& options) {
    for (size_t i = 0; i < std::min(shownMembers, members.size()); ++i) {
      auto& line = at<UIText>(fmt::format("detailed_mode/{}_member_{}", side, i + 1));
      writeShrunk(line, line.composeWidth(), LT(LTPlain(LTName(members[i].role_nickname)), LTOption::T17, options));
    }
  };
  write("my_corps", result_.members, {LTOption::FONT_MIX, LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT});
  write("matching_corps", result_.match_members,
        {LTOption::FONT_MIX, LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT});
}

// ---- Opening and closing

void LegionHistoryListUIBase::show(Mode mode) {
  mode_ = mode;
  const bool isOpen = mode == DETAILED_MODE;
  // std::exchange returns the old flag, so the details are written at the first opening and kept
  // for later ones.
  if (isOpen && !std::exchange(hasDetails_, true)) {
    writeSides(true);
    writeMembers();
  }
  at("normal_mode").setVisible(!isOpen);
  at("detailed_mode").setVisible(isOpen);
  setHeight(at(isOpen ? "detailed_mode" : "normal_mode").height());
}

void LegionHistoryListUIBase::changeMode(Mode mode) {
  // Read before show changes it. If a row grows from, say, 60 to 200, the rows after it move down
  // by 140, and closing moves them up again by as much.
  const double before = height();
  show(mode);
  bool isBelow = false;
  for (const auto& row : list_.content()->children()) {
    if (isBelow) row->setY(row->y() + height() - before);
    // Set after the shift, so that the row itself stays in place. This relies on the children
    // standing in order from top to bottom, as addAll adds them.
    isBelow = isBelow || row.get() == this;
  }
  list_.content()->reCalcRect();
  list_.initListRect();
}

void LegionHistoryListUIBase::onLegionHistoryButtonClicked() {
  if (list_.dragHappened()) return;
  // Closing comes first, and each closed row pulls up those below it. The loop also meets this
  // row, so if it opened first, it would be closed again here.
  for (const auto& row : list_.content()->children()) {
    auto* other = dynamic_cast<LegionHistoryListUIBase*>(row.get());
    if (other && other->mode_ == DETAILED_MODE) other->changeMode(NORMAL_MODE);
  }
  changeMode(DETAILED_MODE);
}

void LegionHistoryListUIBase::onDetailedClicked() {
  if (!list_.dragHappened()) changeMode(NORMAL_MODE);
}

}  // namespace karvo
