/*
 * Shows a clan from the record that ClanRecords holds when the page loads: its head, the join
 * button, and the members sorted by score or cups. Without a record the head and the list stay
 * unfilled. Events from Corps choose between the join button and the challenge button by the
 * player's own access. Joining is a request, and a waiting reply opens a dialog that leads back to
 * the previous page.
 */
#include "screens/clan/Legion2DDetailsUIBase.h"

#include <algorithm>

#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Clan.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

const Handlers& Legion2DDetailsUIBase::handlers() const {
  using D = Legion2DDetailsUIBase;
  static const Handlers table{{"onLegionHistoryClicked", &D::onLegionHistoryClicked},
                              {"onJoinClicked", &D::onJoinClicked},
                              {"onGageClicked", &D::onGageClicked},
                              {"onEditAnnouncementClicked", &D::onEditAnnouncementClicked}};
  return table;
}

void Legion2DDetailsUIBase::build() {
  Legion2DClanUIBase::build();
  at<UIText>("legion_list/join_button/text").setText(LT(LTString("ARMY_JOIN"), LTOption::T26, LTOption::COLOR_BLACK));
}

void Legion2DDetailsUIBase::load() {
  // Comes before the test for a record, so the page hears the events even without one.
  follow(enterParentCreatLater, [this](Corps::Event event) { onGetEventMemberChanged(event); });
  const auto clan = ClanRecords::instance().army_details;
  if (!clan) return;
  writeHead(*clan, false);
  constexpr uint32_t closed = 1;  // takes nobody
  at<UIButton2D>("legion_list/join_button").setEnabled(clan->army_mode != closed);
  const auto isBetter = [this](const auto& a, const auto& b) {
    return showsCups() ? a.lvl_cup > b.lvl_cup : a.exploit_score > b.exploit_score;
  };
  // Sorts the shared record itself and must precede showRows(), whose rows read it by index.
  // Scores of 50, 80 and 50 become 80, 50 and 50, with the equal two in their former order.
  std::ranges::stable_sort(clan->members, isBetter);
  showRows(clan->members.size(), [clan, cups = showsCups()](size_t i) { return entryOf(clan->members[i], cups); });
}

// Whoever may challenge other clans does so here, in place of joining.
void Legion2DDetailsUIBase::onGetEventMemberChanged(Corps::Event event) {
  if (event != Corps::EVENT_TYPE_ACCESS_CHANGED) return;
  const auto& members = Corps::instance().members;
  const auto own =
      std::ranges::find(members, RoleManager::currentRoleID(), [](auto& member) { return member->role_id; });
  // A player who is not among the members in Corps leaves both buttons as they are.
  if (own == members.end()) return;
  const auto& levels = GameSettings::list("gage_initiator");
  // The levels are matched one by one, not as a minimum: with 3 and 5 listed, access 4 is not
  // enough. Pages that count cups offer no challenge.
  const bool haveGage = !showsCups() && std::ranges::any_of(levels, [&](const Value& level) {
    return toUint32(level.number()) == (*own)->access;
  });
  at("legion_list/gage_button").setVisible(haveGage);
  at("legion_list/join_button").setVisible(!haveGage);
}

void Legion2DDetailsUIBase::onJoinClicked() {
  // The news of the new member's clan leads on to its page.
  ask(GameDataManager::JOIN_ARMY_TYPE, {}, [this](const op::Reply& reply) {
    // Other replies open no dialog here.
    if (!reply.as<XMO_Army_Join_WaittingResponse>()) return;
    Presenter::instance().createDialog({.content = "ARMY_JOIN_WAITTINGRESPONSE", .yes = [weak = weak_from_this()] {
                                          const auto self = std::static_pointer_cast<Legion2DUIBase>(weak.lock());
                                          if (self && !self->disposed()) self->returnLastLegion2D();
                                        }});
  });
}

}  // namespace karvo
