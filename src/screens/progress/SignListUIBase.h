#pragma once

#include <cstdint>
#include <string>

#include "engine/resource/LT.h"
#include "net/packet/Lists.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class SignUIBase;
class UIImage2D;
struct RewardKind;

// A day of the calendar.
class SignListUIBase : public UIViewContainer2D {
 public:
  using Reward = XMO_MonthSignIn_Checkout_month_signs_month_sign_info;
  enum class State { Coming, Today, Signed };
  SignListUIBase(SignUIBase& calendar, uint32_t index, const Reward& reward, State state);
  void startLoading() override;
  const Handlers& handlers() const override;

  void onDayButtonClicked();

  uint32_t index() const { return index_; }
  uint32_t type() const { return reward_.reward_type; }
  const RewardKind* kind() const { return kind_; }
  // How much there is, or for how long, or a tank's name.
  std::string textStr() const;
  // The number, or what the paint does; nothing for a surprise.
  StyledText amount(bool isSmall) const;
  void showIcon(UIImage2D& view) const;

 private:
  StyledText caption() const;

  SignUIBase& calendar_;
  uint32_t index_;
  const Reward reward_;
  const RewardKind* kind_;
  State state_;
};

}  // namespace karvo
