#include "lobby/garage/OwnedTanks.h"

#include <algorithm>
#include <type_traits>

#include "lobby/GameManager.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/TechManager.h"
#include "screens/frame/ExhibitionUIBase.h"

namespace karvo::OwnedTanks {

namespace {

constexpr uint32_t components = 5;

uint32_t buildingSeconds(const DataTable& upgrades, uint32_t type) {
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
  if constexpr (requires { entry.type_id; }) entry.type_id = row.whole("decal_type");
  return entry;
}

}  // namespace

void addNewTank(uint32_t modelId, uint32_t haulSeconds, uint32_t haulOff, bool needEquip) {
  auto* game = GameManager::instance();
  auto* player = GameManager::player();
  const auto model = GameTables::TANK_MODEL().find("model_id", modelId);
  if (!player || !model) return;
  if (haulOff == 0) needEquip = false;
  if (needEquip) {
    for (auto& tank : player->tanks) tank.is_default = 0;
  }

  OwnedTank tank;
  tank.is_default = needEquip;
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
    const auto milliseconds = static_cast<int64_t>(seconds * model["upgrade_time_quotiety"].number() * 1000);
    countdowns->upgrade_remnants.emplace_back(type, 1, milliseconds, milliseconds);
  }
  player->tanks.push_back(std::move(tank));
  game->remnant_seconds.push_back(std::move(countdowns));
  if (needEquip) loadlocalDataModeling();
}

void addNewPaint(Paint kind, uint32_t modelId, int32_t minutes) {
  auto* game = GameManager::instance();
  const auto row = PlayerGoods::paintTable(kind).find("model_id", modelId);
  if (!game || !row) return;
  if (minutes == NO_COUNTDOWN) minutes = static_cast<int32_t>(row["useful_life"].integer());
  const int64_t milliseconds = int64_t{minutes} * 60'000;
  const int32_t seconds = minutes * 60;

  if (auto* countdowns = game->tankRmnants(PlayerGoods::defaultTankId())) {
    if (auto* remnant = countdowns->paint(kind, modelId)) {
      remnant->remnant_millisecond(milliseconds);
    } else {
      countdowns->paints(kind).emplace_back(modelId, milliseconds);
    }
  }
  for (const auto& info : game->paints(kind)) {
    if (info->modelID() == modelId) info->remnant_second = seconds;
  }
  if (auto* lobby = ExhibitionUIBase::instance()) {
    kind == Paint::Pattern ? lobby->setpattern(modelId) : lobby->setdecal(modelId);
  }
  if (auto* tank = usedTank(game->xAttributeInfo())) {
    withPaintEntries(*tank, kind, [&](auto& entries) {
      bool isListed = false;
      for (auto& entry : entries) {
        entry.is_using = entry.model_id == modelId;
        isListed |= entry.model_id == modelId;
      }
      if (!isListed) entries.push_back(newEntry<std::remove_reference_t<decltype(entries)>>(row, seconds));
    });
  }
  loadLocalPaints(kind);
}

void loadLocalPaints(Paint kind) {
  auto* game = GameManager::instance();
  auto* tank = game ? usedTank(game->xAttributeInfo()) : nullptr;
  if (!tank) return;
  withPaintEntries(*tank, kind, [&](const auto& entries) {
    for (const auto& info : game->paints(kind)) {
      auto entry = std::find_if(entries.begin(), entries.end(),
                                [&](const auto& other) { return other.model_id == info->modelID(); });
      info->is_usable = entry != entries.end();
      info->is_using = entry != entries.end() ? entry->is_using : 0;
    }
  });
}

void loadlocalDataModeling() {
  auto* game = GameManager::instance();
  auto* player = GameManager::player();
  if (!player) return;
  for (const auto& entry : game->tanks) {
    const auto* owned = ownedTank(player, entry->model_id);
    entry->is_usable = owned != nullptr;
    entry->is_default = owned ? owned->is_default : 0;
  }
  loadLocalPaints(Paint::Pattern);
  loadLocalPaints(Paint::Decal);

  const auto* used = usedTank(player);
  if (!used) return;
  if (game->upgrades.empty()) {
    const auto& table = PlayerGoods::getUpgradeMap();
    for (uint32_t type = 1; type <= components; ++type) {
      auto upgrade = std::make_shared<XMO_Upgrade_Price_list_info>();
      upgrade->tank_id = PlayerGoods::defaultTankId();
      upgrade->type_id = type;
      upgrade->current_component_level = 1;
      upgrade->full_time = upgrade->finish_time = buildingSeconds(table, type);
      game->upgrades.push_back(std::move(upgrade));
    }
  }
  for (const auto& upgrade : game->upgrades) {
    for (const auto& component : used->upgrades) {
      if (component.upgrade_type_id != upgrade->type_id) continue;
      upgrade->current_component_level = component.upgrade_level;
      upgrade->full_time = component.full_time;
      upgrade->finish_time = component.finish_time;
      upgrade->is_started = component.is_started;
      break;
    }
  }
  if (auto* techs = TechManager::instance()) techs->loadEquippedDataByTank(used->model_id);
}

}  // namespace karvo::OwnedTanks
