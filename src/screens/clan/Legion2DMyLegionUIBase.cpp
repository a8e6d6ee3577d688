/*
 * Draws the page of the player's own clan: its head, its members in order, and a pinned row with
 * the player's own standing. The reply to a request leads to fill(), which copies the members out
 * of Corps into members_, sorts them and lists them by index. Later events from Corps go to
 * followMembers(), which updates that copy without sorting it again. Commands from the menu look
 * their member up in Corps once more, then pass through setAccess() or confirm(). What succeeds
 * ends by entering a page anew instead of patching this one.
 */
#include "screens/clan/Legion2DMyLegionUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Rankings.h"
#include "net/packet/Clan.h"
#include "net/packet/Player.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/progress/ListRow.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

using D = GameDataManager;

namespace {

constexpr double nameRoom = 236, dutyRoom = 186, avatarSide = 44;

// A linear search by role_id that yields null when nobody has that role, so callers test the
// result before they use it. The entries themselves are dereferenced untested and must not be
// null.
Corps::Member findMember(const std::vector<Corps::Member>& members, uint32_t role) {
  const auto found = std::ranges::find(members, role, [](const auto& member) { return member->role_id; });
  return found == members.end() ? nullptr : *found;
}

}  // namespace

const Handlers& Legion2DMyLegionUIBase::handlers() const {
  using M = Legion2DMyLegionUIBase;
  static const Handlers table{{"onLegionHistoryClicked", &M::onLegionHistoryClicked},
                              {"onEditClicked", &M::onEditClicked},
                              {"onEditAnnouncementClicked", &M::onEditAnnouncementClicked},
                              {"onMyButtonClicked", &M::onMyButtonClicked},
                              {"showMyEdit", &M::showMyEdit},
                              {"onElevateButtonClicked", &M::onElevateButtonClicked},
                              {"onDownButtonClicked", &M::onDownButtonClicked},
                              {"onOutButtonClicked", &M::onOutButtonClicked}};
  return table;
}

// Asks the list Corps holds now, not members_. A member who left can still have a row here and yet
// give null.
Corps::Member Legion2DMyLegionUIBase::memberOf(uint32_t role) { return findMember(Corps::instance().members, role); }
Corps::Member Legion2DMyLegionUIBase::own() { return memberOf(RoleManager::currentRoleID()); }

// ---- What it shows

void Legion2DMyLegionUIBase::build() {
  Legion2DClanUIBase::build();
  menu_.writeTexts();
  showPinnedRow(false);
  at<UIText>("legion_list/edit_button/text")
      .setText(LT(LTString("ARMY_EDIT_LEGION"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
}

void Legion2DMyLegionUIBase::dispose() {
  menu_.hide();
  Legion2DClanUIBase::dispose();
}

void Legion2DMyLegionUIBase::load() {
  // Stands before the early return, so a restored page hears the news too, and before the request,
  // so nothing that happens while it is under way is missed.
  follow([this](Corps::Event event) { onGetEventInfoChanged(event); },
         [this](Corps::Event event) { onGetEventMemberChanged(event); });
  // A restored page draws from what Corps already holds and sends no request.
  if (restored) return fill();
  writeClan();  // as it was last heard of
  // The reply itself is not read: fill() takes the members from Corps.
  ask(D::MY_ARMY_TYPE, {Rankings::instance().is_season}, [this](const op::Reply&) { fill(); });
}

void Legion2DMyLegionUIBase::fill() {
  // A copy, because the rows are looked up by index. Were they read from Corps directly, each join
  // or departure there would shift them under the list.
  members_ = Corps::instance().members;
  // The mode chooses the order here and the value shown in listMembers() by the same test, so the
  // two agree. Being stable, the sort leaves members who compare equal in the order Corps has
  // them.
  std::ranges::stable_sort(members_, showsCups() ? Corps::sortMembersOfLegionVsLegionCup : Corps::sortMembers);
  writeClan();
  showPinnedRow(true);
  listMembers();
}

// Not before it has anything to show; from then on it comes and goes with the list.
void Legion2DMyLegionUIBase::showPinnedRow(bool isShown) {
  for (const char* view : {"mylist", "bottomshadow"}) at(view).setVisible(isShown);
}

void Legion2DMyLegionUIBase::writeClan() {
  const auto& clan = Corps::instance().info;
  // Before anything is known of the clan, the head stays as it is.
  if (!clan) return;
  const auto member = own();
  // own() is null until the members are there, and then the player counts as having no rights.
  // Founder and managers share the right given to the head, but the edit button below is the
  // founder's alone.
  writeHead(*clan, member && (member->is_founder || member->is_manager));
  at("legion_list/edit_button").setVisible(member && member->is_founder);
}

void Legion2DMyLegionUIBase::listMembers() {
  // The rows are about to stand for other members, so a menu opened beside one of them would point
  // at the wrong person.
  menu_.hide();
  // The callback reads members_ by index whenever a row is wanted. Whoever changes members_ has to
  // come through here afterwards, as fill() and followMembers() do.
  showRows(members_.size(), [this](size_t i) { return entryOf(*members_[i], showsCups()); });
  writeOwnRow();
}

void Legion2DMyLegionUIBase::writeOwnRow() {
  // Compares the pointers, not the role ids. That works because fill() and followMembers() both
  // take their entries from Corps, where own() looks as well.
  const auto place = std::ranges::find(members_, own());
  if (place == members_.end()) return;
  const ClanEntry entry = entryOf(**place, showsCups());
  auto& row = at("mylist");
  const auto write = [&](const char* view, const StyledText& text) { row.at<UIText>(view).setText(text); };
  // The place is counted from the sorted copy: the entry at index 0 is shown as 1.
  write("mylist_rank_text", LT(std::to_string(place - members_.begin() + 1), look().text, LTOption::COLOR_LIGHTKHAKI));
  writeShrunk(row.at<UIText>("mylist_duty_text"), dutyRoom,
              LT(LTString(entry.duty), look().text, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}));
  write("mylist_ranking_text", LT(entry.value, showsCups() ? LTOption::NUMBER_LEGION_VS_LEGION : LTOption::NUMBER_SCORE,
                                  {LTOption::ALIGN_RIGHT, look().number}));
  writeShrunk(row.at<UIText>("mylist_name_text"), nameRoom,
              LT(LTPlain(LTName(entry.name)), look().text,
                 {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
  // Level 7 gives the key Rank_7 and the file Rank_7.png.
  const auto level = std::to_string(entry.rankLevel);
  row.at<UIImage2D>("mylist_ranking_flag")
      .loadImage("Rank_" + level, "assets/ui/rank/Rank_" + level + ".png", {}, true);
  auto& flag = row.at<UIImage2D>("mylist_flag");
  flag.facebookIconWidth = flag.facebookIconheight = avatarSide;
  const auto head = PlayerAccount::instance().headImageData(entry.nationality, entry.id);
  flag.loadImage(head.key, head.url, head.rurl, true);
}

// ---- News

void Legion2DMyLegionUIBase::onGetEventInfoChanged(Corps::Event event) {
  if (event == Corps::EVENT_TYPE_MODE_CHANGED || event == Corps::EVENT_TYPE_NAME_CHANGED) writeClan();
}

void Legion2DMyLegionUIBase::onGetEventMemberChanged(Corps::Event event) {
  switch (event) {
    case Corps::EVENT_TYPE_CURRENT_LEAVE_ARMY:
      // When the player quits from this page, the reply calls leave(). Following the event as well
      // would leave twice.
      if (!isLeaving_) leave();
      break;
    case Corps::EVENT_TYPE_JOIN_ARMY:
    case Corps::EVENT_TYPE_RESPONSED_JOIN_ARMY:
    case Corps::EVENT_TYPE_KICK_OUT_ARMY:
    case Corps::EVENT_TYPE_ACCESS_CHANGED:
      // One method serves all four events, since it compares the whole list with Corps and need
      // not know who changed.
      followMembers();
      break;
    default:
      break;
  }
}

// Merges in two passes. The first keeps the order on screen, swaps each entry for the one Corps
// has now and drops whoever is gone; the second appends the newcomers. With A B C shown and C D A
// in Corps, the first pass leaves A C and the second makes it A C D.
void Legion2DMyLegionUIBase::followMembers() {
  const auto& now = Corps::instance().members;
  std::vector<Member> shown;
  for (const auto& member : members_) {
    if (auto same = memberOf(member->role_id)) shown.push_back(std::move(same));
  }
  // The test looks into shown while it grows, so a role that Corps lists twice is still added
  // once.
  std::ranges::copy_if(now, std::back_inserter(shown),
                       [&](const auto& member) { return !findMember(shown, member->role_id); });
  members_ = std::move(shown);
  // Read before the rows are laid out anew and put back after, so that news of others does not
  // move the list under the player's finger.
  const double position = scrollbar()->scroller().vertical().position;
  listMembers();
  standAt(position);
  // The change may have been to the player's own access, on which the buttons of the head depend.
  writeClan();
}

// Who has no clan any more finds no way back to it.
void Legion2DMyLegionUIBase::leave() {
  saveWhenDispose = false;
  auto& screen = parentView();
  screen.type() == LegionUIBase::PERSONAL_TYPE ? screen.enterCreatMode() : screen.enterSearchLegionMode();
}

// ---- The menu beside a member

void Legion2DMyLegionUIBase::showEdit(UIButton2D& pencil, const XMO_Army_Info_members_info& own,
                                      const XMO_Army_Info_members_info& member) {
  menu_.show(pencil, own, member);
}

void Legion2DMyLegionUIBase::showMyEdit(UIButton2D* pencil) {
  // The player is passed as both the one who acts and the one acted on. Nothing opens while Corps
  // does not list the player.
  if (const auto player = own(); player && pencil) menu_.show(*pencil, *player, *player);
}

std::function<void()> Legion2DMyLegionUIBase::whileOpen(std::function<void()> action) {
  // Holds the page weakly, as a dialog can outlast it. Both tests count: the object may be gone,
  // or still be held by someone though already disposed. The locked pointer also keeps the page
  // alive while the action runs.
  return [weak = weak_from_this(), action = std::move(action)] {
    const auto self = weak.lock();
    if (self && !self->disposed()) action();
  };
}

void Legion2DMyLegionUIBase::confirm(const char* question, std::function<void()> yes) {
  // The answer is wrapped by whileOpen(), which is why callers may capture this in what they pass.
  Presenter::instance().createDialog({.content = question,
                                      .mode = DialogModes::DIALOG_NO_MODE,
                                      .style = DialogModes::STYLE_GRIL,
                                      .yes = whileOpen(std::move(yes))});
}

void Legion2DMyLegionUIBase::setAccess(const XMO_Army_Info_members_info& member, uint32_t level) {
  ask(D::SET_MEMBER_ACCESS_TYPE, {member.role_id, member.role_account, level}, [this, level](const op::Reply&) {
    // The way back from a clan that was handed over leads to it.
    saveWhenDispose = level == Corps::ACCESS_FOUNDER;
    enterAgain();
  });
}

void Legion2DMyLegionUIBase::onElevateButtonClicked() {
  // Looked up at the moment of the click, because the member may have left or changed rank since
  // the menu opened.
  const auto member = memberOf(menu_.role());
  if (!member || member->is_founder) return;
  menu_.hide();
  // The next step above a manager is the founder's own place. That gives the clan away, so it is
  // asked about first and does not go through the table of levels below.
  if (member->is_manager) {
    return confirm("ARMY_TRANSFER_FOUNDER_CONFIRM", [this, member] { setAccess(*member, Corps::ACCESS_FOUNDER); });
  }
  const auto& levels = Corps::access_vector;
  const auto level = std::ranges::find(levels, member->access);
  // The table runs from the highest access to the lowest, so up means one entry earlier: index 2
  // becomes index 1. For the first entry, or an access the table lacks, nothing is sent.
  if (level != levels.begin() && level != levels.end()) setAccess(*member, *(level - 1));
}

void Legion2DMyLegionUIBase::onDownButtonClicked() {
  menu_.hide();
  const auto member = memberOf(menu_.role());
  if (!member || member->is_founder) return;
  const auto& levels = Corps::access_vector;
  const auto level = std::ranges::find(levels, member->access);
  // Down is one entry later, and the last entry has none. The test against end() comes first,
  // since stepping beyond it would be invalid.
  if (level != levels.end() && level + 1 != levels.end()) setAccess(*member, *(level + 1));
}

void Legion2DMyLegionUIBase::onOutButtonClicked() {
  menu_.hide();
  const auto member = memberOf(menu_.role());
  if (!member) return;
  // Both pointers come from the same list in Corps, so comparing them tells whether it is the
  // player's own row: that means leaving, any other means kicking out.
  if (member == own()) return confirm("ARMY_LEAVE_CONFIRM", [this] { quitArmyConfirm(); });
  // The member is captured by value, so the answer concerns whoever the question was about, even
  // if the menu has moved to someone else.
  confirm("ARMY_KICK_OUT_CONFIRM", [this, member] {
    ask(D::KCIK_MEMBER_TYPE, {member->role_id, member->role_account}, [this](const op::Reply&) {
      saveWhenDispose = false;
      enterAgain();
    });
  });
}

void Legion2DMyLegionUIBase::quitArmyConfirm() {
  // The news of it comes before the reply, which leads on.
  isLeaving_ = true;
  ask(
      D::QUIT_ARMY_TYPE, {}, [this](const op::Reply&) { leave(); },
      [this](const op::Reply&) {
        // After a refusal, a later event about leaving has to be followed again. One that came
        // during the request was passed over because of the flag, hence the look at the clan's id.
        isLeaving_ = false;
        if (Corps::instance().id == 0) leave();  // dismissed meanwhile
      });
}

void Legion2DMyLegionUIBase::enterAgain() { parentView().enterCreatMode(); }

// ---- Other buttons

void Legion2DMyLegionUIBase::onEditClicked() { parentView().enterEditLegionMode(); }

void Legion2DMyLegionUIBase::onEditAnnouncementClicked() {
  constexpr char question[] = "AVATAR_EDIT_LEGION_ANNOUNCEMENT";
  const auto text = LT(LTString(question), LTOption::T28, LTOption::COLOR_LIGHTKHAKI);
  auto* views = UIViewManager::instance();
  views->createThisDialog(views->createAvatar({.valueKey = question,
                                               .value = std::make_shared<StyledText>(text),
                                               .mode = AvatarUIBase::CHANGE_LEGION_ANNOUNCEMENT_MODE}));
}

void Legion2DMyLegionUIBase::onMyButtonClicked() { parentView().enterStatisticsMode(RoleManager::currentRoleID()); }

}  // namespace karvo
