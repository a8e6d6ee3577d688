/*
 * Fills in what the pages about one clan have in common: the fixed titles in build(), and the head
 * in writeHead(), which a derived page calls once it has a record to show. showsCups() decides in
 * both, so the title and the figure beside it agree. The history button works apart from the head:
 * it asks the server by the clan's number and opens a dialog with the answer.
 */
#include "screens/clan/Legion2DClanUIBase.h"

#include <fmt/format.h>

#include "engine/resource/LT.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "screens/clan/ClanPages.h"
#include "screens/clan/LegionHistoryUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr double nameRoom = 300, besideName = 5;

LTOptions left(const char* color) { return {color, LTOption::ALIGN_LEFT}; }

}  // namespace

std::span<const char* const> Legion2DClanUIBase::pictures() const {
  // Static, because the caller gets a span, which only points at the array and would dangle if the
  // array ended with the call.
  static constexpr const char* files[] = {"Clan_Notice",        "Clan_Notice_Pressed", "Clan_Notice_Pencil",
                                          "Clan_Challenge",     "Member_Menu_Small",   "Member_Menu_Big",
                                          "Member_Button",      "Member_Out",          "Member_Button_Pressed",
                                          "Member_Out_Pressed", "Mylist_BackGround",   "Mylist_BackGround_Pressed",
                                          "List_Shade_Top",     "List_Shade_Bottom"};
  return files;
}

void Legion2DClanUIBase::build() {
  // Cups are tested first, so is_season changes the title only on pages that count scores.
  const char* score = showsCups()                      ? "LEGION_VS_LEGION_CUP_TITLE"
                      : Rankings::instance().is_season ? "TOURNAMENT_SCORE_TITLE"
                                                       : "ARMY_EXPLOIT_TITLE";
  for (const auto& [view, key] :
       {std::pair{"exp_title_text", score}, {"members_title_text", "ARMY_MEMBERS"}, {"type_title_text", "ARMY_TYPE"}}) {
    auto& title = at<UIText>(std::string("legion_list/") + view);
    writeShrunk(title, title.composeWidth(), LT(LTString(key), LTOption::T18, left(LTOption::COLOR_GRAY)));
  }
  at<UIText>("legion_list/legion_history_button/text")
      .setText(LT(LTString("CHAT_TAB_TITLE_EVENT"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
}

// ---- The head

std::string Legion2DClanUIBase::get_LvsL_rank_str(uint32_t rank) {
  return "#" + std::to_string(rank);
}

template <class Army>
void Legion2DClanUIBase::writeHead(const Army& army, bool mayEditNotice) {
  auto& head = at("legion_list");
  head.at<UIImage2D>("legion_flag").loadLegionIcon(army.army_icon, "80");
  auto& name = head.at<UIText>("legion_name_text");
  writeShrunk(
      name, nameRoom,
      LT(LTPlain(army.army_name), LTOption::T28, {LTOption::COLOR_WHITE, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));

  auto& league = head.at<UIText>("legion_vs_legion_text");
  // Group 0 leaves the text empty. Group 2 with an lvl_serial of 3 gives the text of
  // ARMY_LEAGUE_2, two spaces and #3.
  const std::string place = army.group_type == 0 ? ""
                                                 : LTString(fmt::format("ARMY_LEAGUE_{}", army.group_type)) + "  " +
                                                       get_LvsL_rank_str(army.lvl_serial);
  league.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  league.setText(LT(place, LTOption::T20, left(LTOption::COLOR_WHITE)));
  // The league follows the name wherever that ends, so the name must be written first: a
  // textWidth() of 120 gives 125 to getAdaptX().
  league.setX(name.x() + name.getAdaptX(name.textWidth() + besideName));

  head.at<UIText>("exp_text")
      .setText(LT(showsCups() ? army.lvl_cup : army.total_exploit,
                  showsCups() ? LTOption::NUMBER_LEGION_VS_LEGION : LTOption::NUMBER_SCORE,
                  {LTOption::NUMBER_MODE_SMALL, LTOption::NUMBER_COLOR_WHITE, LTOption::ALIGN_LEFT}));
  head.at<UIText>("members_text")
      .setText(
          LT(fmt::format("{}/{}", army.total_member, army.limit_member), LTOption::T22, left(LTOption::COLOR_WHITE)));
  auto& type = head.at<UIText>("type_text");
  writeShrunk(type, type.composeWidth(),
              LT(LTString(getLegionTypeString(army.army_mode)), LTOption::T22, left(LTOption::COLOR_WHITE)));
  setSeasonIcon(army.has_legion_cup);
  setAnnouncement(army.army_notice, mayEditNotice);
}

// The body of writeHead() is visible in this file alone, so pages elsewhere link against these
// two. A third kind of record needs a line of its own.
template void Legion2DClanUIBase::writeHead(const ArmyInfo&, bool);
template void Legion2DClanUIBase::writeHead(const XMO_Army_Info&, bool);

// Zero hides the icon and its count and ends there, so no picture is loaded for it; 3 shows both,
// with X3 as the text.
void Legion2DClanUIBase::setSeasonIcon(int32_t cups) {
  auto& icon = at<UIImage2D>("legion_list/seasonicon");
  auto& count = at<UIText>("legion_list/seasonicon_text");
  icon.setVisible(cups != 0);
  count.setVisible(cups != 0);
  if (cups == 0) return;
  icon.loadImage("LegionSeasonIcon_Small", "assets/baseui/icon/LegionSeasonIcon_Small.png", {}, true);
  count.setText(
      LT(fmt::format("X{}", cups), LTOption::NUMBER_FUND, {LTOption::NUMBER_ICON_NONE, LTOption::ALIGN_LEFT}));
}

void Legion2DClanUIBase::setAnnouncement(const std::string& notice, bool mayEdit) {
  at<UIButton2D>("legion_list/announcement_button").setEnabled(mayEdit);
  at("legion_list/announcement_pencil").setVisible(mayEdit);
  auto& text = at<UIText>("legion_list/announcement");
  // A missing notice gives way to a hint in gray, which differs for those who may edit. A written
  // notice goes through LTPlain, since it is text and not a key for LTString.
  const std::string shown =
      notice.empty() ? LTString(mayEdit ? "AVATAR_EDIT_LEGION_TIPS" : "AVATAR_EDIT_NO_TIPS") : LTPlain(notice);
  text.setText(
      LT(shown, LTOption::T20,
         {notice.empty() ? LTOption::COLOR_GRAY : LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT, LTOption::FONT_MIX}));
}

// ---- The history

void Legion2DClanUIBase::onLegionHistoryClicked() {
  // A page whose own is Clan or Player asks for the player's clan, any other for the one in
  // army_details, or for 0 if there are no details.
  const bool isOwn = row().own != ClanPage::Own::None;
  const auto& viewed = ClanRecords::instance().army_details;
  const uint32_t clan = isOwn ? Corps::instance().id : viewed ? viewed->army_id : 0;
  // The callback captures nothing of the page. A reply of another type opens no dialog.
  ask(GameDataManager::LEGION_GET_HISTORY_TYPE, {clan}, [](const op::Reply& reply) {
    if (const auto history = reply.as<XMO_Legion_Arena_Result_Messages>()) {
      UIViewManager::instance()->createThisDialog(make<LegionHistoryUIBase>(history));
    }
  });
}

}  // namespace karvo
