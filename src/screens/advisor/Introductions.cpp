/*
 * Fills two read-only pop-ups, a list of ranks and a page about leagues. For the ranks, layout()
 * first clones one template row for each entry of the rank table, and fill() then writes titles,
 * loads insignia and scrolls the finished list. The two steps meet in the order of the rows: row
 * i, counted from zero, stands for rank i + 1. The league page has fixed places, so it needs only
 * fill().
 */
#include "screens/advisor/Introductions.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "ui/Layout.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow rankPictures[] = {
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"BackGround", "assets/baseui/statistics/Rank_BackGround_BG.png"},
    {"Rank_BackGround", "assets/baseui/statistics/Rank_BackGround.png"},
    {"Rank_BackGround_Pressed", "assets/baseui/statistics/Rank_BackGround_Pressed.png"},
    {"Rank_BackGround_My", "assets/baseui/statistics/Rank_BackGround_My.png"},
};
constexpr LobbyPopUp::PictureRow leaguePictures[] = {
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Introduce_BackGround", "assets/baseui/legion/Introduce_BackGround.png"},
    {"Personal_Introduce_Bg", "assets/baseui/legion/Personal_Introduce_Bg.png"},
};

constexpr double listWidth = 652, listHeight = 435, rowHeight = 66, overlap = 3;

size_t rankCount() { return GameTables::ROLE_RANK_MAP().size(); }

}  // namespace

// ---- Ranks

RankIntroduceUIBase::RankIntroduceUIBase(const ScreenArguments& arguments)
    : LobbyPopUp(Screen::RankIntroduce, rankPictures), rankLevel_(arguments.mode) {}

const Handlers& RankIntroduceUIBase::handlers() const {
  using R = RankIntroduceUIBase;
  // Built at the first call and then shared by all instances; the entries are member pointers, so
  // the table holds no state of one pop-up.
  static const Handlers table{{"onCloseButtonClicked", &R::onCloseButtonClicked},
                              {"onSelectButtonClicked", &R::onSelectButtonClicked}};
  return table;
}

std::shared_ptr<XmlNode> RankIntroduceUIBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  const auto button = getTemplate(layout, "rank_button");
  // Rows are 66 high but set 63 apart, so that neighbours share a border of 3: row 2 stands at y =
  // 126. For rank level 5 it is rank_button_4 that gets the other picture. A level of 0, or one
  // beyond the table, marks no row.
  for (size_t i = 0; i < rankCount(); ++i) {
    const auto row = button->clone();
    row->set("name", fmt::format("rank_button_{}", i));
    row->set("y", fmt::format("{}", static_cast<double>(i) * (rowHeight - overlap)));
    if (i + 1 == rankLevel_) row->children.front()->set("filename", "Rank_BackGround_My");
    addTemplate(row, layout, "content");
  }
  return layout;
}

void RankIntroduceUIBase::fill() {
  at<UIText>("group/title").setText(LT(LTString("RANK_LIST_TITLE"), LTOption::T30, LTOption::COLOR_WHITE));
  auto& list = at<UIScrollBar2D>("group/content_group");
  list.init(listWidth, listHeight);
  scrollToOwnRank(list);

  double widest = 0;
  // Child i is taken for rank i + 1, so the content must hold nothing but the rows, in the order
  // in which layout() added them.
  const auto& rows = list.content()->children();
  for (size_t i = 0; i < rows.size(); ++i) {
    const std::string rank = std::to_string(i + 1);
    rows[i]->at<UIImage2D>("rank_flag").loadImage("Rank_" + rank, "assets/ui/rank/Rank_" + rank + ".png", {}, true);
    auto& text = rows[i]->at<UIText>("rank_introduction_text");
    text.setText(LT(LTString("RANK_FULL_" + rank), LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
    widest = std::max(widest, text.textWidth());
  }
  // Insignia and names are one column in the middle.
  constexpr double fromFlag = 70;
  // Needs the widest name, hence the second loop. If that is 282 wide, left is (652 - 70 - 282) /
  // 2 = 150, and the names begin at 220.
  const double left = (listWidth - fromFlag - widest) / 2;
  for (const auto& row : rows) {
    row->at("rank_flag").setX(getAdaptX(left));
    row->at("rank_introduction_text").setX(getAdaptX(left + fromFlag));
  }
}

void RankIntroduceUIBase::scrollToOwnRank(UIScrollBar2D& list) const {
  constexpr double rowsAbove = 4;
  // The furthest useful offset, at which the last row ends at the lower edge of the list. With 18
  // ranks it is 18 * 63 + 3 - 435 = 702.
  const double most = static_cast<double>(rankCount()) * (rowHeight - overlap) + overlap - listHeight;
  const double wanted = (rowHeight - overlap) * (static_cast<double>(rankLevel_) - rowsAbove);
  // Rank 10 asks for 63 * 6 = 378; its row, at 567, then appears at 189, below three others. Rank
  // 18 would ask for 882 and gets 702. Up to rank 4, or when the rows are too few to fill the
  // list, the offset is not positive and the list stays at its top.
  if (const double offset = std::min(wanted, most); offset > 0) list.moveContent(-offset);
}

// ---- Leagues

PersonalIntroduceUIBase::PersonalIntroduceUIBase() : LobbyPopUp(Screen::PersonalIntroduce, leaguePictures) {}

const Handlers& PersonalIntroduceUIBase::handlers() const {
  static const Handlers table{{"onCloseButtonClicked", &PersonalIntroduceUIBase::onCloseButtonClicked}};
  return table;
}

void PersonalIntroduceUIBase::fill() {
  at<UIText>("group/title").setText(LT(LTString("ARMY_LEAGUE"), LTOption::T24, LTOption::COLOR_WHITE));
  at<UIText>("group/tips")
      .setText(LT(LTString("PERSONAL_INTRODUCE_TIPS"), LTOption::T20, {LTOption::COLOR_GRAY, LTOption::ALIGN_LEFT}));
  // The number links view and text: group/season_3 shows ARMY_LEAGUE_3.
  for (int league = 1; league <= 5; ++league) {
    const std::string number = std::to_string(league);
    at<UIText>("group/season_" + number)
        .setText(LT(LTString("ARMY_LEAGUE_" + number), LTOption::T17, LTOption::COLOR_LIGHTKHAKI));
  }
}

}  // namespace karvo
