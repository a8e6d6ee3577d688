#pragma once

#include <vector>

#include "screens/clan/Legion2DClanUIBase.h"
#include "screens/clan/MemberMenu.h"

namespace karvo {

// The player's own clan, as it is right now.
class Legion2DMyLegionUIBase : public Legion2DClanUIBase {
 public:
  using Legion2DClanUIBase::Legion2DClanUIBase;
  const Handlers& handlers() const override;
  void dispose() override;

  void showEdit(UIButton2D& pencil, const XMO_Army_Info_members_info& own,
                const XMO_Army_Info_members_info& member) override;
  void showMyEdit(UIButton2D* pencil);
  void onElevateButtonClicked();
  void onDownButtonClicked();
  void onOutButtonClicked();
  void onEditClicked();
  void onEditAnnouncementClicked();
  void onMyButtonClicked();

 protected:
  void build() override;
  void load() override;
  void refresh() override { menu_.update(); }

 private:
  using Member = Corps::Member;
  static Member memberOf(uint32_t role);  // null without one
  static Member own();

  void fill();
  void showPinnedRow(bool isShown);
  void writeClan();
  void listMembers();
  void writeOwnRow();
  void onGetEventInfoChanged(Corps::Event event);
  void onGetEventMemberChanged(Corps::Event event);
  // Who came stands at the end, and nobody else moves, until the page is entered anew.
  void followMembers();
  void leave();
  void quitArmyConfirm();

  // Done only while the page lives.
  std::function<void()> whileOpen(std::function<void()> action);
  void confirm(const char* question, std::function<void()> yes);
  void setAccess(const XMO_Army_Info_members_info& member, uint32_t level);
  // The same page with what is true now.
  void enterAgain();

  std::vector<Member> members_;  // as the list shows them
  MemberMenu menu_{*this};
  bool isLeaving_ = false;
};

}  // namespace karvo
