/*
 * Fills a pop-up with the log of a clan's battles. The constructor gives the layout and the
 * pictures to the base class and keeps a share of the history, which must not be null. fill reads
 * it later to write the title and to have LegionHistoryListUIBase build the rows.
 */
#include "screens/clan/LegionHistoryUIBase.h"

#include "engine/resource/LT.h"
#include "screens/clan/LegionHistoryListUIBase.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

// The names are keys: an opened row asks for "Win", "Draw" or "Lose" by name, so they must match
// what LegionHistoryListUIBase uses.
constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"History_BackGround", "assets/baseui/legion/History_BackGround.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
    {"Big_Legion_History_List_Bg", "assets/baseui/legion/Big_Legion_History_List_Bg.png"},
    {"History_Swords", "assets/baseui/legion/History_Swords.png"},
    {"History_Winner", "assets/baseui/legion/History_Winner.png"},
    {"Win", "assets/baseui/legion/Win.png"},
    {"Draw", "assets/baseui/legion/Draw.png"},
    {"Lose", "assets/baseui/legion/Lose.png"},
};

constexpr double listWidth = 525, listHeight = 350;

}  // namespace

LegionHistoryUIBase::LegionHistoryUIBase(std::shared_ptr<const XMO_Legion_Arena_Result_Messages> history)
    : LobbyPopUp(XMLResourcesBase::LEGION_HISTORY, pictures), history_(std::move(history)) {
  setName("legion_history");
}

const Handlers& LegionHistoryUIBase::handlers() const {
  static const Handlers table{{"onCloseButtonClicked", &LegionHistoryUIBase::onCloseButtonClicked}};
  return table;
}

void LegionHistoryUIBase::fill() {
  at<UIText>("group/title").setText(LT(LTString("SKIRMISH_LOG_TITLE"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
  // Without battles this hint is the only content, as addAll then adds no row.
  if (history_->result_messages.empty()) {
    at<UIText>("group/none_message_tips")
        .setText(LT(LTString("SKIRMISH_LOG_NO_BATTLE"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
  }
  auto& list = at<UIScrollBar2D>("group/content_group");
  // The list's window must be open before addAll puts rows into it.
  list.init(listWidth, listHeight);
  LegionHistoryListUIBase::addAll(list, *history_, LegionHistoryListUIBase::DIALOG);
}

}  // namespace karvo
