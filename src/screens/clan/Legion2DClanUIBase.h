#pragma once

#include <span>
#include <string>

#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

// A page about one clan: its head, and its members below.
class Legion2DClanUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;

  void onLegionHistoryClicked();

  // A place in the league: "#3", in every language.
  static std::string get_LvsL_rank_str(uint32_t rank);

 protected:
  std::span<const char* const> pictures() const override;
  void build() override;

  // Whether the page counts cups of clan battles in place of scores.
  bool showsCups() const { return mode() >= LEGION_VS_LEGION_MYLEGION_MODE; }
  // Of what the server tells of a clan, or of the player's own.
  template <class Army>
  void writeHead(const Army& army, bool mayEditNotice);

 private:
  void setAnnouncement(const std::string& notice, bool mayEdit);
  void setSeasonIcon(int32_t cups);
};

}  // namespace karvo
