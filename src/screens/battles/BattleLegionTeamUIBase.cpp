/*
 * Shows a team of up to four members and what the player can do with it: invite, start, wait, or
 * stop a search. setVirtualTeamMember() shows the player alone, and setMembersView() takes over a
 * team from the server. Both seat the members in seated_, draw the places and then turn on the
 * states that apply, after hideStates() has cleared the former ones. Two clocks run beside this:
 * update() counts the time of a search, while showCountDown() is given the seconds left by its
 * caller.
 */
#include "screens/battles/BattleLegionTeamUIBase.h"

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/packet/Player.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/MenuBar.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

constexpr size_t places = 4;
constexpr uint32_t topRank = 18;

}  // namespace

// The screen is the parent only until startLoading() has built the layout, which drops the link at
// its end.
BattleLegionTeamUIBase::BattleLegionTeamUIBase(UIView& screen) { setParent(&screen); }

void BattleLegionTeamUIBase::startLoading() {
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::BATTLE_LEGION_TEAM));
  for (size_t i = 0; i < places; ++i) {
    place(i).at<UIText>("wait").setText(LT(LTString("BATTLE_TEAM_WAIT"), LTOption::T20, LTOption::COLOR_GRAY));
  }
  setParent(nullptr);
}

// Indices count from 0, the names in the layout from 1: place(0) is team_member_1.
UIView& BattleLegionTeamUIBase::place(size_t index) const { return at("team_member_" + std::to_string(index + 1)); }

void BattleLegionTeamUIBase::write(std::string_view view, const std::string& text, const char* style,
                                   const char* colour) {
  at<UIText>(view).setText(LT(text, style, {colour, LTOption::ALIGN_CENTER}));
}

void BattleLegionTeamUIBase::showTitle(const std::string& title) {
  at<UIText>("countdown_text").setText(LT(title, LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
}

// ---- Who is in it

void BattleLegionTeamUIBase::hideTeamMember(UIView& place) {
  // The waiting text and the member's parts exclude each other; setTeamMember() switches them the
  // other way round.
  MenuBar::show(place.child("wait"), true);
  for (const char* part : {"rank", "name", "tank", "leader", "leader_bottom"}) MenuBar::show(place.child(part), false);
}

void BattleLegionTeamUIBase::setTeamMember(UIView& place, const Member& member) {
  // Pictures are asked for ranks 1 to 18 only. With another level the picture is hidden, so that
  // none is left from whoever sat here before.
  const bool hasRank = member.rank_level >= 1 && member.rank_level <= topRank;
  if (hasRank) place.at<UIImage>("rank").setFrame("Rank_" + std::to_string(member.rank_level) + ".png");
  // The name is looked up only for a model that the table knows; otherwise it is empty and its
  // view is hidden below.
  const bool hasModel = static_cast<bool>(GameTables::TANK_MODEL().find("model_id", member.tank_model_id));
  const auto tank = hasModel ? LTString(GameTables::getTankNameByModelId(member.tank_model_id)) : "";
  constexpr double nameRoom = 152, tankRoom = 180;
  const auto name = LTPlain(LTName(member.role_nickname));
  const LTOptions nameLook{LTOption::FONT_MIX, LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT};
  const LTOptions tankLook{LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT};
  // Two sizes are offered for the room of 152, the larger first.
  writeFitting(place.at<UIText>("name"), nameRoom,
               {LT(name, LTOption::T20, nameLook), LT(name, LTOption::T17, nameLook)});
  writeFitting(place.at<UIText>("tank"), tankRoom,
               {LT(tank, LTOption::T17, tankLook), LT(tank, LTOption::T16, tankLook)});
  MenuBar::show(place.child("wait"), false);
  MenuBar::show(place.child("rank"), hasRank);
  MenuBar::show(place.child("name"), true);
  MenuBar::show(place.child("tank"), !tank.empty());
  for (const char* part : {"leader", "leader_bottom"}) MenuBar::show(place.child(part), member.is_team_leader != 0);
}

void BattleLegionTeamUIBase::showMembers() {
  for (size_t i = 0; i < places; ++i) {
    // Places behind the last member go back to waiting, which also clears those that somebody has
    // left.
    i < seated_.size() ? setTeamMember(place(i), seated_[i]) : hideTeamMember(place(i));
  }
}

void BattleLegionTeamUIBase::setVirtualTeamMember(uint32_t battleType) {
  hideStates();
  seated_.clear();
  teamId_ = 0;
  // Without a player nobody is seated, but the invitation and the start button are shown all the
  // same.
  if (const auto* player = PlayerAccount::player()) {
    auto& own = seated_.emplace_back();
    own.is_team_leader = 1;
    own.role_id = player->role_id;
    own.role_nickname = player->nickname;
    own.role_nationality = player->nationality;
    own.rank_level = player->rank_level;
    own.tank_model_id = PlayerGoods::defaultTankId();
  }
  // Must come before showInvitation(), which hides the waiting text that this turns on in the free
  // places.
  showMembers();
  showInvitation(1);
  // A clan does not fight with one tank.
  showStart(battleType, battleType != BATTLE_TYPE::LEGION_VS_LEGION_TYPE);
}

bool BattleLegionTeamUIBase::setMembersView(const XMO_Team_Base_Info& team) {
  // Seats are kept only within one team. Clearing them before wasFull is read lets a different
  // team that arrives full count as newly full.
  if (std::exchange(teamId_, team.team_id) != team.team_id) seated_.clear();
  const bool wasFull = seated_.size() == places;
  // Who stays moves up; who is new comes behind.
  const auto find = [](const std::vector<Member>& members, uint32_t role) {
    return std::ranges::find(members, role, &Member::role_id);
  };
  // Seats do not follow the order of the message. With A, B, C seated and D, C, A arriving, B
  // goes, A and C take the first two places, and D gets the third.
  std::erase_if(seated_, [&](const Member& one) { return find(team.members, one.role_id) == team.members.end(); });
  // Refreshes rank, tank and leadership. The result of find() can be used unchecked only because
  // the line above removed everyone who is not in the message.
  for (auto& one : seated_) one = *find(team.members, one.role_id);
  for (const auto& member : team.members) {
    // Leaves out whoever is seated already and whatever goes beyond four places.
    if (seated_.size() < places && find(seated_, member.role_id) == seated_.end()) seated_.push_back(member);
  }
  showMembers();
  hideStates();

  // The player may be missing from the list, and then counts as no leader.
  const auto own = find(team.members, RoleManager::currentRoleID());
  const bool isLeader = own != team.members.end() && own->is_team_leader != 0;
  const auto type = static_cast<uint32_t>(team.battle_type);
  // Once the status is not 0, invitation, start button and ready text stay hidden; only a battle
  // of legions has a view of its own for this.
  if (team.team_status != 0) {
    if (type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE) showMatching(team, isLeader);
  } else if (isLeader) {
    if (BATTLE_TYPE::isTeamBattleType(type)) {
      // A battle of legions needs a second member before its start button is enabled.
      showStart(type, type != BATTLE_TYPE::LEGION_VS_LEGION_TYPE || team.members.size() > 1);
    }
    // The number of members is the index of the first free place: with two members the button goes
    // to place(2), which is team_member_3.
    if (team.members.size() < places) showInvitation(team.members.size());
  } else {
    write("legion_arena_ready", LTString("LEGION_ARENA_PREPARE"), LTOption::T26_5, LTOption::COLOR_WHITE);
    at("legion_arena_ready").setVisible(true);
  }
  // True only for the update that fills the last place, not for later ones of the same full team.
  return !wasFull && seated_.size() == places;
}

// ---- What can be done

void BattleLegionTeamUIBase::hideStates() {
  for (const char* part : {"invite_button", "team_join_battle", "legion_arena_ready", "preparing", "matching"}) {
    MenuBar::show(child(part), false);
  }
  // showMatching() hides the places and showCountDown() may hide the background too, so both are
  // brought back here.
  at("background").setVisible(true);
  showPlaces(true);
}

void BattleLegionTeamUIBase::showPlaces(bool isShown) {
  MenuBar::show(child("countdown_text"), isShown);
  for (size_t i = 0; i < places; ++i) MenuBar::show(&place(i), isShown);
}

void BattleLegionTeamUIBase::showInvitation(size_t index) {
  auto& free = place(index);
  auto& button = at("invite_button");
  // The button takes the place of the waiting text. The next showMembers() brings the text back if
  // the place is still free.
  free.at("wait").setVisible(false);
  button.setCenterPos(free.centerPos());
  button.setVisible(true);
  auto& text = button.at<UIText>("text");
  text.setText(LT(LTString("FACEBOOK_INVITE"), LTOption::T22, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  centreTogether(button.width() / 2, 6, {button.child("icon"), &text});
}

void BattleLegionTeamUIBase::showStart(uint32_t battleType, bool isPossible) {
  auto& button = at<UIButton>("team_join_battle");
  // For legions the button starts a search for opponents, so it has another label. When the start
  // is not possible, the button stays visible but disabled.
  const bool searches = battleType == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  constexpr double room = 310;
  const auto text = LTString(searches ? "BATTLE_START_MATCHING" : "BATTLE_START_BATTLE");
  const LTOptions look{LTOption::COLOR_BROWNGREEN, LTOption::ALIGN_CENTER};
  writeFitting(button.at<UIText>("text"), room, {LT(text, LTOption::T26_5, look), LT(text, LTOption::T22, look)});
  button.setEnabled(isPossible);
  button.setVisible(true);
}

void BattleLegionTeamUIBase::showMatching(const XMO_Team_Base_Info& team, bool isLeader) {
  // The time comes in seconds and is shown from milliseconds: 90 becomes 90000. The factor is a
  // double, so the product cannot overflow an integer.
  const auto usual = GameTexts::getShowTimeString(team.ref_match_time * 1000.0);
  write("matching/top_text", LTString("LEGION_ARENA_SEARCH_TIME") + ":  " + usual, LTOption::T26_5,
        LTOption::COLOR_WHITE);
  write("matching/bottom_text", LTString("LEGION_ARENA_MATCHING"), LTOption::T20, LTOption::COLOR_WHITE);
  write("matching/matching_stop_button/text", LTString(isLeader ? "LEGION_ARENA_STOP" : "BATTLE_LEAVE_THE_TEAM"),
        LTOption::T22, LTOption::COLOR_BROWNGREEN);
  // The search clock starts anew with each call, hence with each team message that leads here.
  secondsSearched_ = 0;
  showPlaces(false);
  at("matching").setVisible(true);
}

void BattleLegionTeamUIBase::update(double seconds) {
  UIViewContainer::update(seconds);
  // The clock stands still while no search is shown.
  if (!at("matching").visible()) return;
  secondsSearched_ += seconds;
  const double whole = std::floor(secondsSearched_);
  // Frames come more often than seconds change; the text is written only when the whole second is
  // let through.
  if (!callbackPerSecond("matching", whole)) return;
  write("matching/matching_time", GameTexts::getShowTimeString(whole * 1000), LTOption::T45, LTOption::COLOR_WHITE);
}

void BattleLegionTeamUIBase::showCountDown(double secondsLeft, bool isAlone) {
  auto& preparing = at("preparing");
  // The set-up is done once, while the view is still hidden. hideStates() hides it again, so after
  // a team update in between the next call repeats the set-up.
  if (!preparing.visible()) {
    hideStates();
    write("preparing/bottom_text", LTString("LEGION_ARENA_MATCHING"), LTOption::T20, LTOption::COLOR_WHITE);
    // Alone it lies over the poster, else below the members.
    constexpr double belowMembers = 126;
    preparing.at("cover").setVisible(isAlone);
    preparing.setAlignPointY(isAlone ? 0 : getAdaptY(belowMembers));
    preparing.setVisible(true);
  }
  // Repeated at each call, unlike the set-up above, so the places and the background follow
  // isAlone even if it changes during the countdown.
  MenuBar::show(child("background"), !isAlone);
  showPlaces(!isAlone);

  // 3.25 seconds left give the number 3 and a part of 0.25. The part falls from nearly 1 to 0
  // within each second and drives size and alpha below.
  const double whole = std::floor(secondsLeft), part = secondsLeft - whole;
  auto& number = preparing.at<UIText>("time_vector/matching_time");
  if (callbackPerSecond("start", whole)) {
    // In the last second the whole part is 0, and GO stands there instead of a number.
    number.setText(LT(whole >= 1 ? std::to_string(static_cast<int>(whole)) : "GO", LTOption::T45,
                      {LTOption::FONT_MIX, LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  }
  // Each second it begins large, and shrinks away.
  const double scale = 1 + part * part;
  const auto& room = *number.parent();
  number.setScaleX(scale);
  number.setScaleY(scale);
  // Scaling goes from the upper left corner, so the number is moved back by half of what it grew:
  // in a room 200 wide, a scale of 1.5 gives x = -50.
  number.setX(room.width() * (1 - scale) / 2);
  number.setY(room.height() * (1 - scale) / 2);
  // Fully opaque until 0.8 of the second is left, then fading to 0.2 at its end.
  number.setAlpha(std::min(1.0, 0.2 + part));
}

}  // namespace karvo
