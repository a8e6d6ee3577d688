/*
 * Acts on what has run out in the garage: timed patterns and decals leave their tank, running
 * upgrades become a percentage for the show room, and energy is asked for again when its wait is
 * over. updateRemantSeconds walks the countdowns, hands expired paint to expirePaint and, with a
 * loaded show room, passes on what getTankUpgradeValues finds. Those read the time left from the
 * remnants, while updateEnergyResume subtracts the elapsed time itself.
 */
#include <algorithm>
#include <cmath>

#include "lobby/GameManager.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/requests/GameDataManager.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/DecalUIBase.h"
#include "screens/garage/PatternUIBase.h"
#include "screens/garage/TankShowRoomUIBase.h"

namespace karvo {

void GameManager::updateRemantSeconds() {
  auto* showRoom = TankShowRoomUIBase::instance();
  // A show room that is still loading counts as none: paint expires all the same, but upgrade
  // progress is left for a later call.
  if (showRoom && !showRoom->isLoadResourcesCompleted()) showRoom = nullptr;
  for (size_t i = 0; i < remnant_seconds.size(); ++i) {
    const auto tank = remnant_seconds[i];
    for (Paint kind : {Paint::Pattern, Paint::Decal}) {
      for (auto& remnant : tank->paints(kind)) {
        if (remnant.remnant_millisecond() > 0) continue;
        const auto row = paintTable(kind).find("model_id", remnant.model_id);
        // Paint with a useful_life of -1 never runs out, so a remnant at zero says nothing about
        // it.
        if (!row || row["useful_life"].number() == -1) continue;
        remnant.remnant_millisecond(NO_COUNTDOWN);  // handled once
        expirePaint(kind, tank->model_id, remnant.model_id);
      }
    }
    if (!showRoom) continue;
    const auto values = getTankUpgradeValues(*tank);
    if (values.upgradeCompletedCount > 0) showRoom->onUpgradeCompleted(tank->model_id, values.upgradeCompletedCount);
    showRoom->setButtonUpgradeProgress(tank->model_id, values.upgradeCompletedCount, values.percent, values.allMax);
  }
}

void GameManager::expirePaint(Paint kind, uint32_t tankId, uint32_t paintId) {
  auto* tank = ownedTank(xAttributeInfo(), tankId);
  if (!tank) return;
  withPaintEntries(*tank, kind, [&](auto& entries) {
    auto entry = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e.model_id == paintId; });
    if (entry != entries.end()) entries.erase(entry);
  });

  auto& list = paints(kind);
  // The list describes the tank in use, so for another tank the erased entry is all that changes.
  if (tankId != defaultTankId()) return;
  auto found = std::find_if(list.begin(), list.end(), [&](const auto& info) { return info->modelID() == paintId; });
  if (found == list.end()) return;
  (*found)->is_usable = 0;
  if (!(*found)->isUsing()) return;
  (*found)->is_using = 0;
  // The first entry of the list takes over; front() exists because found lies in the same list.
  list.front()->is_using = 1;

  auto* lobby = ExhibitionUIBase::instance();
  if (kind == Paint::Pattern) {
    if (auto* screen = PatternUIBase::instance()) {
      screen->showSelected();
    } else if (lobby) {
      lobby->setpattern(0);
    }
  } else if (auto* screen = DecalUIBase::instance()) {
    screen->showSelected();
  } else if (lobby) {
    lobby->setdecal(0);
  }
}

UpgradePercentInfo GameManager::getTankUpgradeValues(TankRmnants& countdowns) const {
  UpgradePercentInfo values{.allMax = true};
  const auto* tank = ownedTank(xAttributeInfo(), countdowns.model_id);
  if (!tank) return {};
  double percent = 0;
  for (const auto& upgrade : tank->upgrades) {
    values.allMax =
        values.allMax && upgrade.upgrade_level == getThisUpgradesCountForTank(upgrade.upgrade_type_id, tank->model_id);
    auto* remnant = upgrade.is_started ? countdowns.upgrade(upgrade.upgrade_type_id) : nullptr;
    if (!remnant) continue;
    const int64_t left = remnant->remnant_millisecond();
    if (left <= 0) {
      ++values.upgradeCompletedCount;
      if (percent == 0) percent = 100;
      continue;
    }
    // Tenths of a percent; a running upgrade never counts as nothing.
    const double full = static_cast<double>(remnant->max_millisecond);
    // With 60000 ms in full and 45000 left, 1000 * 15000 / 60000 gives 250, so 25.0. The max holds
    // a remnant longer than the full time at zero, and a full time of zero counts as done instead
    // of dividing.
    percent = full > 0 ? std::floor(std::max(0.0, 1000 * (full - left) / full)) / 10 : 100;
    if (percent == 0) percent = 0.1;
  }
  values.percent = static_cast<uint32_t>(percent);
  return values;
}

void GameManager::updateEnergyResume(int64_t elapsed) {
  if (!energyPrice || energyPrice->energy_current >= energyPrice->energy_max) return;
  // While offline the time stays at or below zero, so the first call after the connection returns
  // sends the request.
  if (energyResumeTime > 0 && energyResumeTime != NO_COUNTDOWN) energyResumeTime -= elapsed;
  auto* sessions = SessionManager::instance();
  if (energyResumeTime > 0 || !sessions || !sessions->gamehallSession()->isOnline()) return;
  // Winding the countdown up before asking keeps the next calls from asking again.
  energyResumeTime = energyResumeMin() * 60'000;
  GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
  if (auto* top = TopUIBase::instance()) top->playEnergyHL();
}

}  // namespace karvo
