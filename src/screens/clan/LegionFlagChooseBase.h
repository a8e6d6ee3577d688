#pragma once

#include <cstdint>
#include <functional>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class UIButton2D;
class UIScrollBar2D;

// All shields that a clan can have, four to a row. `chosen` hears the one that the player confirms; every other way out
// changes nothing.
class LegionFlagChooseBase : public LobbyPopUp {
 public:
  LegionFlagChooseBase(uint32_t selected, std::function<void(uint32_t flag)> chosen);

  void onButtonClicked(UIButton2D* flag);
  void onConfirmClicked();
  void onCancelClicked() { closeUI(); }

  const Handlers& handlers() const override;

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void select(UIButton2D& flag);
  UIScrollBar2D& list() const;

  uint32_t hl_index_;  // the flag that is chosen at first
  std::function<void(uint32_t)> chosen_;
  UIButton2D* selectedButton_ = nullptr;
};

}  // namespace karvo
