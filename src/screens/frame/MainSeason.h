#pragma once

#include <memory>

#include "screens/frame/TurningPanel.h"

namespace karvo {

class UIButton2D;
class UIView;
struct XMO_Thumbnail_List;
struct XMO_Thumbnail_List_individual_list_individual_info;
struct XMO_Thumbnail_List_legion_list_legion_info;

// Who leads the season: a page for each list of players and of clans, with its first five. A tap opens the one tapped.
class MainSeasonBase : public TurningPanel {
 public:
  explicit MainSeasonBase(MainUIBase& parentView);
  const Handlers& handlers() const override;
  void playShowAnimation() override {}  // a new list takes the place of the old one at once

  void onSeasonScroll() { postponeTurn(); }
  void changeSeasonLegionClicked() { turnPage(); }
  void onSeasonLegionClicked(UIButton2D* button);
  void onSeasonPersonalClicked(UIButton2D* button);

 protected:
  void addPages(const Xml& layout) override;
  void fill() override;

 private:
  static void setSeasonLegion(const UIView& page, const XMO_Thumbnail_List_legion_list_legion_info& list);
  static void setSeasonPersonal(const UIView& page, const XMO_Thumbnail_List_individual_list_individual_info& list);

  const std::shared_ptr<XMO_Thumbnail_List> lists_;
};

}  // namespace karvo
