#pragma once

#include <cstdint>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

// Shows the sign of one kind of reward, of REWARD_TYPE, and says where it comes from.
class PlanShowItemUIBase : public LobbyPopUp {
 public:
  explicit PlanShowItemUIBase(uint32_t type);
  const Handlers& handlers() const override;

  void onCompoundButtonClicked() { closeUI(); }

 private:
  void fill() override;

  uint32_t type_;
};

}  // namespace karvo
