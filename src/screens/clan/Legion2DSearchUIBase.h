#pragma once

#include <memory>

#include "base/Handle.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"
#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

// All clans, or those and the players whose names hold the search key.
class Legion2DSearchUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;
  const Handlers& handlers() const override;

  void onSearchClicked();

 protected:
  void build() override;
  void load() override;
  void refresh() override;

 private:
  void setSearchModeValue();
  void showClans(const Shared<XMO_Army_List>& found);
  void showPlayers(const Shared<XMO_Player_List>& found);
  void onSubmit();

  Handle submitted_;
};

}  // namespace karvo
