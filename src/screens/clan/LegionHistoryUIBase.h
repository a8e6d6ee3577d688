#pragma once

#include <memory>

#include "net/packet/Lists.h"
#include "screens/frame/LobbyPopUp.h"

namespace karvo {

// How the battles of a clan against others ended.
class LegionHistoryUIBase : public LobbyPopUp {
 public:
  explicit LegionHistoryUIBase(std::shared_ptr<const XMO_Legion_Arena_Result_Messages> history);
  const Handlers& handlers() const override;

  void onCloseButtonClicked() { closeUI(); }

 private:
  void fill() override;

  std::shared_ptr<const XMO_Legion_Arena_Result_Messages> history_;
};

}  // namespace karvo
