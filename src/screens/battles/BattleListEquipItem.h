#pragma once

#include <cstdint>

#include "ui/UISprite.h"

namespace karvo {

class UIButton;

// What technologies the tank in use takes into battle: a slot for each that it has room for, and in it what is
// equipped. Hidden where they do not count. It explains itself once.
class BattleListEquipItem : public UISprite {
 public:
  explicit BattleListEquipItem(UIView& screen);
  void startLoading() override;
  const Handlers& handlers() const override;

  void setTechList();                            // what is equipped now
  void checkShowTechEquip(uint32_t battleMode);  // of BATTLE_PLAY_MODE
  void onBattleTankEquipClicked(UIButton* slot);

 private:
  // The values are what slots keep in `param1`; the pop-up that they open knows them too.
  enum Kind : uint32_t { ACTIVE = 1, UNACTIVE = 2 };
  void fill(Kind kind);
  uint32_t slots(Kind kind) const;
  void explain();

  UIView& screen_;
  uint32_t tank_;
  bool isLocked_ = false;  // all but this, until a slot is tapped
};

}  // namespace karvo
