/*
 * Draws one row of a list on the clan screen, be it a clan or a player. The entryOf() overloads
 * first turn the server's records into a ClanEntry, so the row has to know just that one type.
 * kind(), chosen by mode, settles the template, the style of the figure and the columns.
 * startLoading() builds the views, then show() fills them and can do so again with another entry.
 * Taps use the id of the current entry and open the next page through page_.
 */
#include "screens/clan/Legion2DListUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/Corps.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

constexpr double clanNameRoom = 236, playerNameRoom = 236, tipRoom = 206, dutyRoom = 186, besidePencil = 130;
constexpr double avatarSide = 44, avatarTop = 8, flagTop = 14;
constexpr uint32_t online = 1, inBattle = 2;

// Searches the player's own clan only, so null means that the role is not one of its members. The
// pointer leads into the records of Corps, so look it up anew for each use and do not keep it.
const XMO_Army_Info_members_info* memberOf(uint32_t role) {
  const auto& members = Corps::instance().members;
  const auto found = std::ranges::find(members, role, [](const auto& member) { return member->role_id; });
  return found == members.end() ? nullptr : found->get();
}

// Level and score come as arguments because the records name those fields differently.
template <class Player>
ClanEntry player(const Player& record, uint32_t level, uint32_t score) {
  return {.id = record.role_id,
          .name = record.role_nickname,
          .value = score,
          .nationality = record.role_nationality,
          .rankLevel = level,
          .onlineState = record.online_state};
}

template <class Clan>
ClanEntry ranked(const Clan& clan, uint32_t value) {
  return {.id = clan.army_id,
          .name = clan.army_name,
          .rank = clan.serial_number,
          .value = value,
          .icon = clan.army_icon,
          .members = clan.army_member,
          .limit = clan.limit_member};
}

}  // namespace

// ---- Entries

ClanEntry entryOf(const XMO_Army_List_armies_info& clan) {
  return {.id = clan.army_id,
          .name = clan.army_name,
          .value = clan.total_exploit,
          .icon = clan.army_icon,
          .members = clan.total_member,
          .limit = clan.limit_member};
}

ClanEntry entryOf(const XMO_Toplist_List_army_army_list& clan) { return ranked(clan, clan.exploit); }
ClanEntry entryOf(const XMO_Legion_Vs_Legion_List_army_army_list& clan) { return ranked(clan, clan.lvl_cup); }
ClanEntry entryOf(const XMO_Toplist_List_rank_rank_list& one) { return player(one, one.level, one.exploit); }
ClanEntry entryOf(const XMO_Player_List_rank_rank_list& one) { return player(one, one.level, one.exploit); }

ClanEntry entryOf(const XMO_Army_Info_members_info& member, bool showsCups) {
  auto entry = player(member, member.role_rank_level, showsCups ? member.lvl_cup : member.exploit_score);
  // Of the overloads, only this one fills the duty, which the lists with hasDuties write out.
  entry.duty = Legion2DUIBase::getDutyString(member);
  return entry;
}

// ---- Rows

struct Legion2DListUIBase::Kind {
  const char* layout;  // a template of the rows' layout
  const char* value;   // the style of the figure at the right
  bool isClan;
  bool hasDuties = false;
};

const Legion2DListUIBase::Kind& Legion2DListUIBase::kind() const {
  // By mode; there is none with the number 0.
  static const Kind kinds[] = {
      {"", "", true},
      {"search_legionlist", LTOption::NUMBER_SCORE, true},
      {"memberslist", LTOption::NUMBER_SCORE, false, true},
      {"legion_rank_list", LTOption::NUMBER_SCORE, true},
      {"memberslist", LTOption::NUMBER_SCORE, false},
      {"", "", true},
      {"legion_rank_list", LTOption::NUMBER_LEGION_VS_LEGION, true},
      {"memberslist", LTOption::NUMBER_LEGION_VS_LEGION, false, true},
  };
  // The mode is the index, so the entries must stay in the order of the modes, and a new mode
  // needs its entry at the matching place. Mode 7, for example, gives memberslist with cups and
  // duties.
  return kinds[mode_];
}

const Handlers& Legion2DListUIBase::handlers() const {
  using L = Legion2DListUIBase;
  static const Handlers table{
      {"onLegionClicked", &L::onLegionClicked}, {"onMemberClicked", &L::onMemberClicked}, {"showEdit", &L::showEdit}};
  return table;
}

void Legion2DListUIBase::startLoading() {
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::LEGION2D_LIST);
  addTemplates(getTemplates(layout, kind().layout), layout);
  // The page lends it the pictures.
  setParent(&page_);
  UIViewFactory::instace().loadFromXml(*this, layout);
  setParent(nullptr);
  if (kind().isClan) {
    writeShrunk(at<UIText>("list_tips_text"), tipRoom,
                LT(LTString("ARMY_TAP_TO_VIEW"), LTOption::T22, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  } else if (kind().hasDuties) {
    // The room of the duty's column is free in the other lists, and the flag makes way for the pencil.
    at("list_duty_text").setVisible(true);
    // The shift is relative, so startLoading() must run once per row: a flag at 100 goes to 230,
    // and a second run would take it to 360.
    at("list_flag").setX(at("list_flag").x() + besidePencil);
  }
}

void Legion2DListUIBase::show(ClanEntry entry) {
  const auto& look = Legion2DUIBase::look();
  data_ = std::move(entry);
  // This column is optional, so child() may find nothing; the views fetched with at() below are
  // expected in every template used here.
  if (auto* rank = child<UIText>("list_rank_text")) {
    rank->setText(LT(std::to_string(data_.rank), look.text, LTOption::COLOR_LIGHTKHAKI));
  }
  at<UIText>("list_ranking_text").setText(LT(data_.value, kind().value, {LTOption::ALIGN_RIGHT, look.number}));
  const std::string name = LTPlain(kind().isClan ? data_.name : LTName(data_.name));
  writeShrunk(at<UIText>("list_name_text"), kind().isClan ? clanNameRoom : playerNameRoom,
              LT(name, mode_ == SEARCH_LEGION_MODE ? LTOption::T26 : look.text,
                 {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
  kind().isClan ? showClan() : showPlayer();
}

void Legion2DListUIBase::showClan() {
  at("legion_button").param1 = data_.id;
  at<UIImage2D>("list_flag").loadLegionIcon(data_.icon, Legion2DUIBase::look().flag);
  // A ranking shows at once who takes nobody any more.
  const bool isFull = mode_ != SEARCH_LEGION_MODE && data_.members == data_.limit;
  // At 50/50 a ranking writes the figure in red; the search leaves it white, and 49/50 is white in
  // both.
  at<UIText>("list_member_text")
      .setText(LT(fmt::format("{}/{}", data_.members, data_.limit), LTOption::T26,
                  {isFull ? LTOption::COLOR_RED : LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

void Legion2DListUIBase::showPlayer() {
  at("member_button").param1 = data_.id;
  // Both marks are set each time, as the row may have shown another player before. A state other
  // than these two hides both.
  at("online").setVisible(data_.onlineState == online);
  at("onbattle").setVisible(data_.onlineState == inBattle);
  if (kind().hasDuties) {
    writeShrunk(
        at<UIText>("list_duty_text"), dutyRoom,
        LT(LTString(data_.duty), Legion2DUIBase::look().text, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}));
  }
  const auto level = std::to_string(data_.rankLevel);
  at<UIImage2D>("list_ranking_flag")
      .loadImage("Rank_" + level, std::string(ResourcePaths::RES_PATH) + "ui/rank/Rank_" + level + ".png", {}, true);
  // A friend's own picture is a square, and the row may have shown one before.
  auto& flag = at<UIImage2D>("list_flag");
  flag.setY(flag.getAdaptY(flagTop));
  flag.facebookIconWidth = flag.facebookIconheight = avatarSide;
  // Read from the flag's present x, so the picture follows the shift that startLoading() makes for
  // the pencil. The value is turned back into design units, like the constants beside it.
  flag.facebookIconX = flag.getAntiAdaptX(flag.x());
  flag.facebookIconY = avatarTop;
  const auto head = PlayerAccount::instance().headImageData(data_.nationality, data_.id);
  flag.loadImage(head.key, head.url, head.rurl, true);
  setEditButtonShowHide();
}

void Legion2DListUIBase::setEditButtonShowHide() {
  if (!kind().hasDuties) return;
  const auto* player = PlayerAccount::player();
  const auto* member = memberOf(data_.id);
  const auto* own = player ? memberOf(player->role_id) : nullptr;
  const bool mayAct = own && own->access != Corps::ACCESS_MEMBER && own->access != Corps::ACCESS_ADDONLY;
  // One's own row has the pencil whatever the access. Another's needs a strictly lower one: if 4
  // may act, a member with 3 shows it and another with 4 does not. Comparing the pointers works
  // because both come from the same list.
  const bool isShown = member && own && (member == own || (mayAct && own->access > member->access));
  at("edit_button").setVisible(isShown);
  // A hidden button carries 0, so no id of a former entry stays on it.
  at("edit_button").param1 = isShown ? data_.id : 0;
}

// ---- Taps

bool Legion2DListUIBase::acceptsTap(UIButton2D* button) const {
  const auto* list = page_.scrollbar();
  // A drag that ends on a button is scrolling, not a tap. The sound comes after the tests, so
  // refused taps are silent.
  if (!button || disposed() || (list && list->dragHappened())) return false;
  UIViewManager::instance()->playSound(button->soundname.empty() ? "clicked" : button->soundname);
  return true;
}

void Legion2DListUIBase::onLegionClicked(UIButton2D* button) {
  if (!acceptsTap(button)) return;
  auto& screen = page_.parentView();
  const bool isLeague = mode_ == LEGION_VS_LEGION_MODE;
  // The player's own clan has a page that needs no id; others are opened by theirs. Only the
  // league's ranking leads to the league's pages.
  if (data_.id == Corps::instance().id) {
    isLeague ? screen.enterLegionzVsLegionMylegionMode() : screen.enterCreatMode();
  } else {
    isLeague ? screen.enterLegionzVsLegionDetailsMode(data_.id) : screen.enterDetailsMode(data_.id);
  }
}

void Legion2DListUIBase::onMemberClicked(UIButton2D* button) {
  if (acceptsTap(button)) page_.parentView().enterStatisticsMode(data_.id);
}

void Legion2DListUIBase::showEdit(UIButton2D* button) {
  ZQUtility::Assert(!disposed(), "[Legion2DListUI][showEdit] is already disposed.");
  const auto* list = page_.scrollbar();
  // The same tests as in acceptsTap(), but without the sound, and a player with no clan, whose id
  // is 0, is turned away.
  if (!button || disposed() || (list && list->dragHappened()) || Corps::instance().id == 0) return;
  const auto* player = PlayerAccount::player();
  const auto* own = player ? memberOf(player->role_id) : nullptr;
  const auto* member = memberOf(data_.id);
  // Both were looked up again for this tap, as either may have left the clan since the row was
  // drawn.
  if (own && member) page_.showEdit(*button, *own, *member);
}

}  // namespace karvo
