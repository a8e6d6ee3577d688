#pragma once

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

// The leagues of clan battles: who rises and who falls at the end of a season.
class LegionVsLegionIntroduceUIBase : public LobbyPopUp {
 public:
  LegionVsLegionIntroduceUIBase();
  const Handlers& handlers() const override;
  void onCloseButtonClicked() { closeUI(); }

 protected:
  void fill() override;

 private:
  void showRange(const std::string& row, uint32_t from, uint32_t to);
};

}  // namespace karvo
