#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "screens/frame/LobbyPopUp.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class TechEquipListUIBase;
class TechInfo;
class UIButton2D;

// Which technologies the tank in use carries: its slots, what the selected one does, and a list of all that the player
// has. A tap on the list loads, unloads or exchanges.
class TechEquipUIBase : public OnlyOne<TechEquipUIBase, LobbyPopUp> {
 public:
  TechEquipUIBase();
  void dispose() override;
  const Handlers& handlers() const override;

  // By its kind, 1 for what is fired, and its number in that kind, from 1; also before the slots are there.
  void setSelectTech(uint32_t kind, uint32_t number);
  // The first slot of a kind of TECH_SKILL_TYPE that holds the technology; 0 for an empty one. Null without one.
  UIButton2D* getTechButton(uint32_t kind, uint32_t type) const;

  void onTechButtonClicked(UIButton2D* slot);
  void onCloseButtonClicked() { closeUI(); }
  // A row of the list was tapped.
  void toggle(const TechInfo& tech);

 private:
  struct Slot {
    UIButton2D* button;
    uint32_t kind;
    uint32_t type = 0;  // of the technology in it
  };

  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void addRows();
  Slot* find(uint32_t kind, uint32_t type);
  Slot* slotFor(const TechInfo& tech);
  void put(Slot& slot, uint32_t type);
  void select(Slot& slot);
  void showSelected();
  void onEquipped(uint32_t from, uint32_t to);

  std::vector<Slot> slots_;
  Slot* selected_ = nullptr;
  std::string wanted_;  // selected as soon as there are slots
  std::vector<std::shared_ptr<TechEquipListUIBase>> rows_;
  Handle equipped_;
};

}  // namespace karvo
