#pragma once

#include <cstdint>

#include "base/ConstTypes.h"
#include "lobby/garage/Remnants.h"

// Keeps the player's record true after a purchase, a reward or a choice, without asking the server for
// the whole record again. No screen is needed for it.
namespace karvo::OwnedTanks {

// A tank that the player got; it goes into use unless it is still on its way.
void addNewTank(uint32_t modelId, uint32_t haulSeconds, uint32_t haulOff, bool needEquip = true);

// A pattern or decal that the tank in use got and wears from now on, for its full life where no minutes
// are given.
void addNewPaint(Paint kind, uint32_t modelId, int32_t minutes = NO_COUNTDOWN);
inline void addNewPattern(uint32_t modelId, int32_t minutes = NO_COUNTDOWN) {
  addNewPaint(Paint::Pattern, modelId, minutes);
}
inline void addNewDecal(uint32_t modelId, int32_t minutes = NO_COUNTDOWN) {
  addNewPaint(Paint::Decal, modelId, minutes);
}

// Derives what the screens list (tanks, patterns, decals, upgrades, technologies) from the player's record.
void loadlocalDataModeling();
void loadLocalPaints(Paint kind);  // of these, the patterns or the decals

}  // namespace karvo::OwnedTanks
