#pragma once

#include <cstdint>
#include <functional>

#include "screens/frame/ChoicePopUp.h"

namespace karvo {

// All shields that a clan can have, four to a row. `chosen` hears the one that the player confirms; every other way out
// changes nothing.
class LegionFlagChooseBase : public ChoicePopUp {
 public:
  LegionFlagChooseBase(uint32_t selected, std::function<void(uint32_t flag)> chosen);

  void onButtonClicked(UIButton2D* flag);
  void onConfirmClicked();

  const Handlers& handlers() const override;

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;

  uint32_t hl_index_;  // the flag that is chosen at first
  std::function<void(uint32_t)> chosen_;
};

}  // namespace karvo
