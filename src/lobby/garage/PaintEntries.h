#pragma once

#include "lobby/garage/Remnants.h"
#include "net/packet/Player.h"

namespace karvo {

using OwnedTank = XMO_Attribute_Info_200_tanks_tank_info;

// The player's tank of that model, or null; the record may be null too.
inline OwnedTank* ownedTank(XMO_Attribute_Info_200* player, uint32_t modelId) {
  if (!player) return nullptr;
  for (auto& tank : player->tanks) {
    if (tank.model_id == modelId) return &tank;
  }
  return nullptr;
}

// The one in use, or null.
inline OwnedTank* usedTank(XMO_Attribute_Info_200* player) {
  if (!player) return nullptr;
  for (auto& tank : player->tanks) {
    if (tank.is_default != 0) return &tank;
  }
  return nullptr;
}

// Calls the function with the tank's list of patterns or of decals, whose entries have different types.
template <class Tank, class Function>
auto withPaintEntries(Tank& tank, Paint kind, Function function) {
  return kind == Paint::Pattern ? function(tank.patterns) : function(tank.decals);
}

}  // namespace karvo
