/*
 * Keeps the garage lists and countdowns in step with the player's record. A new or chosen tank or
 * paint is written into the record first, and the display lists are then derived from it; paint
 * changes end with a signal. Countdowns stand apart in remnant_seconds, found by model, and are
 * rebased when the VIP rate changes. Some code finds the tank in use through the record and some
 * through the derived lists, so the lists have to be reloaded after the record's choice of tank
 * changes.
 */
#include "lobby/garage/OwnedTanks.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <type_traits>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "system/Clock.h"
#include "system/DataTable.h"

namespace karvo {

// Stores the moment of the end instead of the time left, so nothing has to be counted down: 90
// seconds given at frame time 10,000 end at 100,000.
void OwnedTanks::tankGoldDurability(int64_t seconds) { goldEnd_ = frameTime() + seconds * 1000; }

void OwnedTanks::tankSilverDurability(int64_t seconds) { silverEnd_ = frameTime() + seconds * 1000; }

namespace {
// The season is in minutes, stretched by the factor and turned into milliseconds. With season_time
// 100 and factor 2 it lasts 12,000,000 ms, so an end 3,000,000 ms ahead gives 0.25. An end that is
// not known, or a season of zero length, gives 0 before the division matters, and an end already
// past is held at 0. The result has no upper limit here.
double shareOfSeason(int64_t end, const char* factor) {
  const double season = GameSettings::number("season_time") * GameSettings::number(factor) * 60'000;
  return end == NEVER || season <= 0 ? 0 : std::max(0.0, (end - frameTime()) / season);
}

}  // namespace

double OwnedTanks::tankGoldDurability() const { return shareOfSeason(goldEnd_, "gold_multiple"); }

double OwnedTanks::tankSilverDurability() const { return shareOfSeason(silverEnd_, "silver_multiple"); }

uint32_t OwnedTanks::rookie_tank_model_id() {
  // Looked up once and then kept, so an id given through the setter beforehand wins over the
  // settings. Android is tested first; the web key needs its own flag and no iOS device, and
  // whatever remains takes the iOS key.
  if (rookieTank_ == NOT_SET) {
    const auto& config = configuration();
    rookieTank_ = GameSettings::whole(config.isAndroidDevice                       ? "rookie_tank_model_id_android"
                                      : config.isZOZevoduva && !config.isIOSDevice ? "rookie_tank_model_id_web"
                                                                                   : "rookie_tank_model_id_ios");
  }
  return rookieTank_;
}

uint32_t OwnedTanks::highestTierTankOwned() const {
  uint32_t highest = 0;
  for (const auto& tank : tanks) {
    // The list also carries models that the player does not own, marked by is_usable 0. Without
    // this test they would raise the tier. With no owned tank the result is 0.
    if (tank->is_usable == 0) continue;
    highest = std::max(highest, GameTables::TANK_MODEL().find("model_id", tank->model_id).whole("class_id"));
  }
  return highest;
}

// The pointer is borrowed from the shared entry. addNewTank replaces the entry of a model that it
// is told of again, so look it up anew instead of keeping it.
TankRmnants* OwnedTanks::tankRmnants(uint32_t modelId) const {
  auto found = std::find_if(remnant_seconds.begin(), remnant_seconds.end(),
                            [&](const auto& tank) { return tank->model_id == modelId; });
  return found == remnant_seconds.end() ? nullptr : found->get();
}

// Asks the server for the end times when they are unknown although a golden tank is owned, or when
// a look that is still flagged has run out. The condition holds on until a reply changes the times
// or flags, so the check of onGetGoldAndSilverTime() stands before the request.
void OwnedTanks::updateGoldAndSilverTime() {
  const auto isOver = [](int64_t end, bool hasLook) { return hasLook && end != NEVER && end <= frameTime(); };
  const auto isGolden = [](const auto& tank) { return GameTables::isGoldTank(tank.model_id); };
  const auto* player = PlayerAccount::player();
  // How long a golden tank has its look is not known before it is asked for.
  const bool isUnknown =
      goldEnd_ == NEVER && silverEnd_ == NEVER && player && std::ranges::any_of(player->tanks, isGolden);
  if (!isUnknown && !isOver(goldEnd_, hasTankGoldDurability) && !isOver(silverEnd_, hasTankSilverDurability)) return;
  if (!SessionManager::isLobbyOnline() || GameDataManager::instance().onGetGoldAndSilverTime()) return;
  GameDataManager::requestData(GameDataManager::GET_GOLD_AND_SILVER_TIME_TYPE, true);
}

// Looks for a component whose next level the player can pay for. The answer is reset first, so
// each early return leaves canShowFundsEnough false. The id is not reset on those returns, so it
// means something only while the flag is true.
void OwnedTanks::hasUpgrade() {
  canShowFundsEnough = false;
  const auto* player = PlayerAccount::player();
  if (!player || upgrades.empty() || !GameStepManager::isAvatarTutorialUpgradeDeliverComplete()) return;
  bool isAffordable = false;
  // Walking backwards lets the entry nearest the front write the id last: if the second and the
  // fourth are affordable, the second one is reported.
  for (auto entry = upgrades.rbegin(); entry != upgrades.rend(); ++entry) {
    const auto& upgrade = **entry;
    // One component under way rules out the hint altogether, even if affordable ones were met
    // before it.
    if (upgrade.is_started) return;
    if (upgrade.current_component_level >= PlayerGoods::getThisUpgradesCountForDefaultTank(upgrade.type_id)) continue;
    // The table keeps the price of an upgrade in the row of the level it leads to, so going from
    // level 3 to 4 reads row 4. getUpgradeFund then applies the factor of the tank in use and a
    // promotion.
    const auto next = PlayerGoods::getUpgradeMap().find(
        {{"upgrade_type", upgrade.type_id}, {"upgrade_level", upgrade.current_component_level + 1}});
    if (!next || player->fund <= PlayerGoods::getUpgradeFund(next.whole("price_fund"))) continue;
    isAffordable = true;
    fundsEnoughUpgradeID = GameTables::getThisUpgradesNumber(upgrade.type_id);
  }
  canShowFundsEnough = isAffordable;
  if (!isAffordable) fundsEnoughUpgradeID = NOT_SET;
}

// Goes by lastTank, which need not be the tank in use. A paint without a countdown there counts as
// full, 1. The time left is in milliseconds, while the life from the table is in minutes.
double OwnedTanks::paintDurability(Paint kind, uint32_t id) const {
  auto* countdowns = tankRmnants(lastTank);
  const auto* remnant = countdowns ? countdowns->paint(kind, id) : nullptr;
  if (!remnant) return 1;
  const auto life = PlayerGoods::paintTable(kind).find("model_id", id)["useful_life"].integer();
  return GameTexts::getDurability(remnant->remnant_millisecond(), static_cast<int32_t>(life));
}

namespace {

// Upgrade types run from 1 to this number; the loops below and getTotalAttribute in PlayerGoods
// rely on the same numbering.
constexpr uint32_t components = 5;

uint32_t buildingSeconds(const DataTable& upgrades, uint32_t type) {
  // The row of level 2 holds the time of the first upgrade, as a new component starts at level 1.
  return upgrades.find({{"upgrade_type", type}, {"upgrade_level", 2}}).whole("building_time_seconds");
}

// An entry of a tank's list of patterns or decals, in use.
template <class List>
typename List::value_type newEntry(const DataRow& row, int32_t seconds) {
  typename List::value_type entry;
  entry.is_using = 1;
  entry.model_id = row.whole("model_id");
  entry.model_name = row["model_name"].text();
  entry.resource_name = row["resource_name"].text();
  entry.resource_url = row["resource_url"].text();
  entry.remnant_second = seconds;
  // Settled at compile time, so one template serves both entry types: the line exists only for a
  // list whose entries have a type_id.
  if constexpr (requires { entry.type_id; }) entry.type_id = row.whole("decal_type");
  return entry;
}

}  // namespace

// Takes expired paints off every tank and then reports the upgrade progress of each.
void OwnedTanks::updateRemantSeconds() {
  for (size_t i = 0; i < remnant_seconds.size(); ++i) {
    // The signals below run foreign code that may change remnant_seconds. The copied shared
    // pointer keeps this tank's countdowns alive meanwhile, and the index is compared with the
    // current size at each turn.
    const auto tank = remnant_seconds[i];
    for (Paint kind : {Paint::Pattern, Paint::Decal}) {
      for (auto& remnant : tank->paints(kind)) {
        if (remnant.remnant_millisecond() > 0) continue;
        const auto row = PlayerGoods::paintTable(kind).find("model_id", remnant.model_id);
        // A paint with a useful life of -1 lasts for ever, so a countdown at or below zero does
        // not mean that it has expired.
        if (!row || row["useful_life"].number() == -1) continue;
        remnant.remnant_millisecond(NO_COUNTDOWN);  // handled once
        expirePaint(kind, tank->model_id, remnant.model_id);
      }
    }
    // The values are worked out only if someone listens, which spares the walk through the record
    // otherwise.
    if (!signalUpgrade.empty()) signalUpgrade.execute(tank->model_id, getTankUpgradeValues(*tank));
  }
}

// Removes the paint from the record of whichever tank had it. The display lists describe the tank
// in use, so for another tank the work ends there. If the tank in use was wearing the paint, it
// falls back to the first one in the list.
void OwnedTanks::expirePaint(Paint kind, uint32_t tankId, uint32_t paintId) {
  auto* tank = ownedTank(PlayerAccount::player(), tankId);
  if (!tank) return;
  withPaintEntries(*tank, kind, [&](auto& entries) {
    auto entry = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e.model_id == paintId; });
    if (entry != entries.end()) entries.erase(entry);
  });

  auto& list = paints(kind);
  if (tankId != PlayerGoods::defaultTankId()) return;
  auto found = std::find_if(list.begin(), list.end(), [&](const auto& info) { return info->modelID() == paintId; });
  if (found == list.end()) return;
  (*found)->is_usable = 0;
  if (!(*found)->isUsing()) return;
  (*found)->is_using = 0;
  // The list cannot be empty here, because the expired paint was just found in it. The record and
  // the list are both switched to this paint, so that a later loadLocalPaints arrives at the same
  // choice.
  const uint32_t bare = list.front()->modelID();
  withPaintEntries(*tank, kind, [&](auto& entries) {
    for (auto& entry : entries) entry.is_using = entry.model_id == bare;
  });
  list.front()->is_using = 1;
  signalPaint.execute(kind, 0);
}

// Sums up the components of one tank: whether all are at their highest level, how many upgrades
// have run out their time, and the progress to show. A started upgrade without a countdown adds
// nothing to the last two.
UpgradePercentInfo OwnedTanks::getTankUpgradeValues(TankRmnants& countdowns) const {
  UpgradePercentInfo values{.allMax = true};
  const auto* tank = ownedTank(PlayerAccount::player(), countdowns.model_id);
  if (!tank) return {};
  double percent = 0;
  for (const auto& upgrade : tank->upgrades) {
    values.allMax = values.allMax && upgrade.upgrade_level == GameTables::getThisUpgradesCountForTank(
                                                                  upgrade.upgrade_type_id, tank->model_id);
    auto* remnant = upgrade.is_started ? countdowns.upgrade(upgrade.upgrade_type_id) : nullptr;
    if (!remnant) continue;
    const int64_t left = remnant->remnant_millisecond();
    if (left <= 0) {
      ++values.upgradeCompletedCount;
      // Zero stands for nothing found yet. A finished upgrade fills in 100 only then, and a
      // running one overwrites it, so a running upgrade is shown whatever the order; of several
      // running ones the last counts.
      if (percent == 0) percent = 100;
      continue;
    }
    // Tenths of a percent; a running upgrade never counts as nothing.
    const double full = static_cast<double>(remnant->max_millisecond);
    // With 600,000 ms in full and 450,000 left, 1000 * 150,000 / 600,000 is 250, which gives 25
    // percent. More time left than the full time is held at 0, and a full time of zero counts as
    // done.
    percent = full > 0 ? std::floor(std::max(0.0, 1000 * (full - left) / full)) / 10 : 100;
    if (percent == 0) percent = 0.1;
  }
  values.percent = percent;
  return values;
}

namespace {

// In both, time that has passed keeps its old rate.
void changeRate(UpgradeRemnant& upgrade, double rate) {
  if (upgrade.upgradeRate == rate) return;
  // Writing the time left back restarts the countdown from now. It has to happen before the new
  // rate is set, or the time already passed would be reckoned at that rate too.
  upgrade.remnant_millisecond(upgrade.remnant_millisecond());
  upgrade.upgradeRate = rate;
}

void changeHaulRate(TankRmnants& tank, double rate) {
  if (tank.haulRate == rate) return;
  // The haul is stored in whole seconds and rounded up, so a rate change never cuts it short:
  // 1,500 ms become 2 seconds. A haul that is over stays at 0 instead of going negative.
  tank.haul_second(static_cast<uint32_t>((std::max<int64_t>(0, tank.haul_millisecond()) + 999) / 1000));
  tank.haulRate = rate;
}

}  // namespace

// Replaces local countdowns by the server's. A report for an upgrade level other than the one
// being counted is passed over, so a late one does not disturb the next level.
void OwnedTanks::updateTankInfo(const XMO_Simply_Tank_Info& info) {
  for (const auto& tank : info.tanks) {
    // The server's number is translated through the tank_id of the record. If no owned tank has
    // it, the number itself is taken as the model.
    uint32_t model = tank.tank_id;
    if (const auto* player = PlayerAccount::player()) {
      for (const auto& owned : player->tanks) {
        if (owned.tank_id == tank.tank_id) model = owned.model_id;
      }
    }
    for (const auto& countdowns : remnant_seconds) {
      if (countdowns->model_id != model) continue;
      countdowns->haul_second(tank.haul_seconds);
      // The rate can be set directly, as the haul was restarted in the line above and no passed
      // time is left to keep.
      countdowns->haulRate = PlayerGoods::getTankHaulRate();
      for (const auto& upgrade : tank.upgrades) {
        for (auto& remnant : countdowns->upgrade_remnants) {
          if (remnant.upgrade_type != upgrade.upgrade_type_id || remnant.upgrade_level != upgrade.upgrade_level) {
            continue;
          }
          // Widened to 64 bits before the multiplication, since a long time in milliseconds would
          // overflow 32 bits.
          remnant.remnant_millisecond(int64_t{upgrade.finish_time} * 1000);
          changeRate(remnant, PlayerGoods::getUpgradeRate());
        }
      }
    }
  }
}

// Builds the tank in its first state, with paint 0 of both kinds and each component at level 1,
// then swaps it in for an entry of the same model. An unknown model or a missing record changes
// nothing.
void OwnedTanks::addNewTank(uint32_t modelId, uint32_t haulSeconds, uint32_t haulOff, bool needEquip, uint32_t tankId) {
  auto* player = PlayerAccount::player();
  const auto model = GameTables::TANK_MODEL().find("model_id", modelId);
  if (!player || !model) return;
  if (haulOff == 0) needEquip = false;
  if (needEquip) {
    // At most one tank may be in use, and usedTank takes the first one flagged, so the others are
    // cleared before the new one is added.
    for (auto& tank : player->tanks) tank.is_default = 0;
  }

  const auto* old = ownedTank(player, modelId);
  OwnedTank tank;
  tank.tank_id = tankId;
  // A tank told of again stays in use if it was. The old entry has to be read here, before the
  // erase below makes the pointer invalid.
  tank.is_default = needEquip || (old && old->is_default);
  tank.model_id = modelId;
  tank.model_name = model["model_name"].text();
  tank.resource_name = model["resource_name"].text();
  tank.resource_url = model["resource_url"].text();
  tank.haul_seconds = haulSeconds;
  tank.haul_off = haulOff;
  tank.patterns.push_back(newEntry<decltype(tank.patterns)>(GameTables::PATTERN_MODEL().find("model_id", 0), 0));
  tank.decals.push_back(newEntry<decltype(tank.decals)>(GameTables::DECAL_MODEL().find("model_id", 0), 0));

  auto countdowns = std::make_shared<TankRmnants>(modelId, haulSeconds);
  countdowns->pattern_remnants.emplace_back(0, 0);
  countdowns->decal_remnants.emplace_back(0, 0);
  for (uint32_t type = 1; type <= components; ++type) {
    const uint32_t seconds = buildingSeconds(GameTables::UPGRADE_MAP(), type);
    tank.upgrades.push_back(
        {.upgrade_type_id = type, .upgrade_level = 1, .full_time = seconds, .finish_time = seconds});
    // The model stretches or shortens the time from the table: 600 seconds and a quotient of 1.5
    // give 900,000 ms.
    const auto milliseconds = static_cast<int64_t>(seconds * model["upgrade_time_quotiety"].number() * 1000);
    countdowns->upgrade_remnants.emplace_back(type, 1, 0, milliseconds);  // the work has not begun
  }
  // The server may tell twice of the same tank.
  std::erase_if(player->tanks, [&](const auto& one) { return one.model_id == modelId; });
  // Record and countdowns are purged alike, and before the new entries go in, which would
  // otherwise be erased with the old.
  std::erase_if(remnant_seconds, [&](const auto& one) { return one->model_id == modelId; });
  player->tanks.push_back(std::move(tank));
  remnant_seconds.push_back(std::move(countdowns));
  if (needEquip) loadlocalDataModeling();
}

void OwnedTanks::useTank(uint32_t modelId) {
  auto* player = PlayerAccount::player();
  // Without this test an unknown model would clear the flag on every tank and leave none in use.
  if (!ownedTank(player, modelId)) return;
  for (auto& tank : player->tanks) tank.is_default = tank.model_id == modelId;
  // The lists come first, because hasUpgrade reads the levels and the tank in use from them.
  loadlocalDataModeling();
  hasUpgrade();
}

void OwnedTanks::addNewPaint(Paint kind, uint32_t modelId, int32_t minutes) {
  const auto row = PlayerGoods::paintTable(kind).find("model_id", modelId);
  if (!row) return;
  // An everlasting paint brings -1 from the table and so gets a negative countdown, which
  // updateRemantSeconds leaves alone.
  if (minutes == NO_COUNTDOWN) minutes = static_cast<int32_t>(row["useful_life"].integer());
  const int64_t milliseconds = int64_t{minutes} * 60'000;
  const int32_t seconds = minutes * 60;

  if (auto* countdowns = tankRmnants(PlayerGoods::defaultTankId())) {
    if (auto* remnant = countdowns->paint(kind, modelId)) {
      // Starts the countdown afresh; time left over from before is not added.
      remnant->remnant_millisecond(milliseconds);
    } else {
      countdowns->paints(kind).emplace_back(modelId, milliseconds);
    }
  }
  for (const auto& info : paints(kind)) {
    if (info->modelID() == modelId) info->remnant_second = seconds;
  }
  if (auto* tank = usedTank(PlayerAccount::player())) {
    withPaintEntries(*tank, kind, [&](auto& entries) {
      bool isListed = false;
      for (auto& entry : entries) {
        // Also takes off the paint worn until now, as one of a kind is in use at a time. A paint
        // that is not listed is appended already marked as in use.
        entry.is_using = entry.model_id == modelId;
        isListed |= entry.model_id == modelId;
      }
      if (!isListed) entries.push_back(newEntry<std::remove_reference_t<decltype(entries)>>(row, seconds));
    });
  }
  // Refreshed before the signal, so that listeners find the new choice in the lists.
  loadLocalPaints(kind);
  signalPaint.execute(kind, modelId);
}

// Expects a paint that the tank has: with an unlisted id every entry would be cleared and none
// worn.
void OwnedTanks::usePaint(Paint kind, uint32_t modelId) {
  auto* tank = usedTank(PlayerAccount::player());
  if (!tank) return;
  withPaintEntries(*tank, kind, [&](auto& entries) {
    for (auto& entry : entries) entry.is_using = entry.model_id == modelId;
  });
  loadLocalPaints(kind);
  signalPaint.execute(kind, modelId);
}

// Entries are changed in place. A paint missing from the tank's record loses both flags, so what
// the previous tank had does not linger after a switch.
void OwnedTanks::loadLocalPaints(Paint kind) {
  const auto* tank = usedTank(PlayerAccount::player());
  if (!tank) return;
  withPaintEntries(*tank, kind, [&](const auto& entries) {
    for (const auto& info : paints(kind)) {
      auto entry = std::find_if(entries.begin(), entries.end(),
                                [&](const auto& other) { return other.model_id == info->modelID(); });
      info->is_usable = entry != entries.end();
      info->is_using = entry != entries.end() ? entry->is_using : 0;
    }
  });
}

// Carries the record over into the lists. The tank flags have to come first, since getUpgradeMap
// and defaultTankId below read the tank in use from them.
void OwnedTanks::loadlocalDataModeling() {
  auto* player = PlayerAccount::player();
  if (!player) return;
  for (const auto& entry : tanks) {
    const auto* owned = ownedTank(player, entry->model_id);
    entry->is_usable = owned != nullptr;
    entry->is_default = owned ? owned->is_default : 0;
  }
  loadLocalPaints(Paint::Pattern);
  loadLocalPaints(Paint::Decal);

  const auto* used = usedTank(player);
  if (!used) return;
  // Seeds one entry for each type at level 1, just the first time; later calls find the list
  // filled and update its entries.
  if (upgrades.empty()) {
    const auto& table = PlayerGoods::getUpgradeMap();
    for (uint32_t type = 1; type <= components; ++type) {
      auto upgrade = std::make_shared<XMO_Upgrade_Price_list_info>();
      upgrade->tank_id = PlayerGoods::defaultTankId();
      upgrade->type_id = type;
      upgrade->current_component_level = 1;
      upgrade->full_time = upgrade->finish_time = buildingSeconds(table, type);
      upgrades.push_back(std::move(upgrade));
    }
  }
  for (const auto& upgrade : upgrades) {
    for (const auto& component : used->upgrades) {
      if (component.upgrade_type_id != upgrade->type_id) continue;
      upgrade->current_component_level = component.upgrade_level;
      upgrade->full_time = component.full_time;
      upgrade->finish_time = component.finish_time;
      upgrade->is_started = component.is_started;
      break;
    }
  }
  TechManager::instance().loadEquippedDataByTank(used->model_id);
}

// The getters look at the VIP time in the record, not at the argument, so the record has to be up
// to date before a call with time left. With no time left each rate is 1.
void OwnedTanks::updateVipRateByVipLeftTime(uint32_t secondsLeft) {
  const double haulRate = secondsLeft ? PlayerGoods::getTankHaulRate() : 1;
  const double upgradeRate = secondsLeft ? PlayerGoods::getUpgradeRate() : 1;
  const double techRate = secondsLeft ? PlayerGoods::getTechUpgradeRate() : 1;
  for (const auto& tank : remnant_seconds) {
    changeHaulRate(*tank, haulRate);
    for (auto& upgrade : tank->upgrade_remnants) changeRate(upgrade, upgradeRate);
  }
  for (const auto& tech : TechManager::instance().techInfos) {
    if (tech->techUpgradeRate == techRate) continue;
    // Rebased before the rate changes, as in changeRate. The time is read in milliseconds and
    // written in seconds.
    tech->leftTime(tech->leftTime() / 1000);
    tech->techUpgradeRate = techRate;
  }
}

// Renewal needs a worn paint that does not last for ever, that the garage still lets the player
// buy, and whose time left is under the limit of getCanRenewals.
bool OwnedTanks::canRenew(Paint kind) const {
  const auto paint = PlayerGoods::defaultPaint(kind);
  return paint && paint->usefullLife() != -1 &&
         GarageManager::instance().canbuy(paint->garageType(), paint->modelID()) &&
         paint->getCanRenewals(paint->remnantMillisecond());
}

}  // namespace karvo
