#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/packet/Clan.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class UIText;

// The team of clan mates who go into battle together: four places, and what its leader can do. The battle list has one,
// which lies on the row of the team's battle; taps on its buttons are that row's.
class BattleLegionTeamUIBase : public UIViewContainer {
 public:
  // Builds the panel for that screen, whose pictures it uses.
  explicit BattleLegionTeamUIBase(UIView& screen);
  void startLoading() override;
  void update(double seconds) override;

  // The player alone, before the first invitation.
  void setVirtualTeamMember(uint32_t battleType);
  // True when this has filled the last free place.
  bool setMembersView(const XMO_Team_Base_Info& team);
  // The battlefield, or how long the event goes on.
  void showTitle(const std::string& title);

  // The seconds to the start. Alone, there is only the number.
  void showCountDown(double secondsLeft, bool isAlone);

 private:
  using Member = XMO_Team_Base_Member;
  void setTeamMember(UIView& place, const Member& member);
  void hideTeamMember(UIView& place);
  void showMembers();
  void showInvitation(size_t place);
  void showStart(uint32_t battleType, bool isPossible);
  void showMatching(const XMO_Team_Base_Info& team, bool isLeader);
  void hideStates();
  void showPlaces(bool isShown);
  void write(std::string_view view, const std::string& text, const char* style, const char* colour);
  UIView& place(size_t index) const;

  std::vector<Member> seated_;  // by place
  int32_t teamId_ = 0;
  double secondsSearched_ = 0;
};

}  // namespace karvo
