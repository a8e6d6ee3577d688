/*
 * Spreads the server's player attributes and upgrade prices over the garage's own lists.
 * onAttributes() rebuilds tanks, upgrades, patterns and decals by walking the game tables and
 * marking what the message says is owned, so the lists follow the tables' order. onUpgradePrices()
 * later replaces the upgrade list alone and carries its values into the used tank's countdowns and
 * the player's record. Both work on OwnedTanks, whose countdowns are in milliseconds where the
 * messages have seconds.
 */
#include <algorithm>

#include "base/Value.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/Lists.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/services/PlatformIOS.h"
#include "net/packet/Player.h"
#include "system/Clock.h"

namespace karvo {

namespace {

void setRmnants(const XMO_Attribute_Info_200& player) {
  for (const auto& tank : player.tanks) {
    // The old countdown of the same model goes first, so each model keeps one entry. Tanks that
    // the message does not name keep theirs.
    std::erase_if(OwnedTanks::instance().remnant_seconds,
                  [&](const auto& old) { return old->model_id == tank.model_id; });
    auto countdowns = std::make_shared<TankRmnants>(tank.model_id, tank.haul_seconds);
    for (Paint kind : {Paint::Pattern, Paint::Decal}) {
      withPaintEntries(tank, kind, [&](const auto& entries) {
        for (const auto& entry : entries) {
          // Widened before the multiplication: 50 days are 4,320,000 seconds, and times 1000 that
          // no longer fits 32 bits.
          countdowns->paints(kind).emplace_back(entry.model_id, int64_t{entry.remnant_second} * 1000);
        }
      });
    }
    // The model's factor scales only the full length of an upgrade, not the time left. A full_time
    // of 600 with a factor of 0.5 gives 300,000 milliseconds.
    const double factor = GameTables::TANK_MODEL().find("model_id", tank.model_id)["upgrade_time_quotiety"].number(1);
    for (const auto& upgrade : tank.upgrades) {
      countdowns->upgrade_remnants.emplace_back(upgrade.upgrade_type_id, upgrade.upgrade_level,
                                                int64_t{upgrade.finish_time} * 1000,
                                                static_cast<int64_t>(upgrade.full_time * factor * 1000));
    }
    OwnedTanks::instance().remnant_seconds.push_back(std::move(countdowns));
  }
}

// One entry a component; without a tank in use each is at its first level.
void setUpgrades(const OwnedTank* tank) {
  OwnedTanks::instance().upgrades.clear();
  for (const auto& row : GameTables::UPGRADE_TYPE()) {
    auto upgrade = std::make_shared<XMO_Upgrade_Price_list_info>();
    upgrade->type_id = row.whole("type_id");
    if (!tank) upgrade->current_component_level = 1;
    // The first component of the same type fills the entry. If the tank has none, the entry is
    // still added with just its type set.
    for (size_t i = 0; tank && i < tank->upgrades.size(); ++i) {
      const auto& component = tank->upgrades[i];
      if (component.upgrade_type_id != upgrade->type_id) continue;
      upgrade->tank_id = tank->tank_id;
      upgrade->current_component_level = component.upgrade_level;
      upgrade->full_time = component.full_time;
      upgrade->finish_time = component.finish_time;
      upgrade->is_started = component.is_started;
      break;
    }
    OwnedTanks::instance().upgrades.push_back(std::move(upgrade));
  }
}

// One entry a pattern or decal of the table; the tank's list entry learns what it wears.
void setPaints(Paint kind, const OwnedTank* tank, XMO_Tank_List_tanks_tank_info* listed) {
  auto& list = OwnedTanks::instance().paints(kind);
  list.clear();
  for (const auto& row : PlayerGoods::paintTable(kind)) {
    auto info = std::make_shared<PaintInfo>(kind, row);
    if (tank) {
      withPaintEntries(*tank, kind, [&](const auto& entries) {
        const uint32_t model = info->modelID();
        auto entry = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e.model_id == model; });
        // This return leaves only the lambda, so a paint that the tank lacks is still listed,
        // without being marked usable.
        if (entry == entries.end()) return;
        info->is_usable = 1;
        info->remnant_second = entry->remnant_second;
        if (entry->is_using == 0) return;
        info->is_using = 1;
        // A tank wears one pattern, so the id is overwritten, while decals are collected in a
        // list. listed must not be null when tank is given; setTanks() sets both together.
        if (kind == Paint::Pattern) {
          listed->pattern_model_id = model;
        } else {
          listed->decals.emplace_back().model_id = model;
        }
      });
    }
    list.push_back(std::move(info));
  }
}

// Builds one entry for each row of the table, owned or not. A tank in the message whose model has
// no row is left out.
void setTanks(const XMO_Attribute_Info_200& player) {
  SharedList<XMO_Tank_List_tanks_tank_info> tanks;
  const OwnedTank* used = nullptr;
  XMO_Tank_List_tanks_tank_info* usedEntry = nullptr;
  for (const auto& row : GameTables::TANK_MODEL()) {
    auto entry = std::make_shared<XMO_Tank_List_tanks_tank_info>();
    entry->model_id = row.whole("model_id");
    const auto owned = std::find_if(player.tanks.begin(), player.tanks.end(),
                                    [&](const auto& tank) { return tank.model_id == entry->model_id; });
    if (owned != player.tanks.end()) {
      entry->is_usable = 1;
      if (owned->is_default) {
        entry->is_default = 1;
        // used points into the message and is valid only during this call. usedEntry points at an
        // object held by a shared pointer, so moving the pointer into the list does not disturb
        // it.
        used = &*owned;
        usedEntry = entry.get();
      }
    }
    tanks.push_back(std::move(entry));
  }
  // The list is stored before the paints are set. setPaints() then writes through usedEntry into
  // the very entry that OwnedTanks now holds.
  OwnedTanks::instance().tanks = std::move(tanks);
  setUpgrades(used);
  setPaints(Paint::Pattern, used, usedEntry);
  setPaints(Paint::Decal, used, usedEntry);
}

}  // namespace

void reply::onAttributes(const op::Reply& reply, const Value::List&) {
  const auto player = reply.as<XMO_Attribute_Info_200>();
  PlayerGoods::totalOnlineTime(player->online_time);
  PlayerAccount::instance().setNickName(player->nickname);
  PlayerAccount::instance().xAttributeInfo(player);
  // The message gives seconds from now, turned into a point on the frame clock: a value of 90
  // means 90,000 milliseconds after the current frame.
  Battles::instance().legion_arena_start_time = frameTime() + int64_t{player->legion_arena_next_start} * 1000;
  setRmnants(*player);
  setTanks(*player);
  Achievements::instance().updateAchievements(1, player->rank_level);
  Rewards::instance().setRankExpLevelUp(player->level_up_bonus_list, player->role_message_id);
  PlayerGoods::nowTime(player->now_time);
  Achievements::instance().achievementPoint = player->achievement_point;
  // The exchange clears the flag as it reads it, so the data is submitted once for each time the
  // flag is set. Where the platform does not use it, the flag is not touched.
  if (PlatformIOS::usesubmitExendData() && std::exchange(LobbySession::instance().needSubmitExtendData, false)) {
    PlatformIOS::submitExtendData(player->role_id, LTName(player->nickname), static_cast<int>(player->rank_level), 1,
                                  "全区全服");
  }
}

void reply::onUpgradePrices(const op::Reply& reply, const Value::List&) {
  const auto prices = reply.as<XMO_Upgrade_Price>();
  OwnedTanks::instance().upgrades.clear();
  for (const auto& row : GameTables::UPGRADE_TYPE()) {
    const uint32_t type = row.whole("type_id");
    auto price =
        std::find_if(prices->list.begin(), prices->list.end(), [&](const auto& p) { return p.type_id == type; });
    // A type without a price in the reply is dropped, whereas setUpgrades() keeps an entry for
    // each type. The price is copied, so the list does not depend on the reply.
    if (price != prices->list.end())
      OwnedTanks::instance().upgrades.push_back(std::make_shared<XMO_Upgrade_Price_list_info>(*price));
  }

  const uint32_t model = PlayerGoods::defaultTankId();
  const double factor = GameTables::TANK_MODEL().find("model_id", model)["upgrade_time_quotiety"].number(1);
  // Either may be missing: without countdowns or without a used tank that part is skipped and the
  // list is still complete.
  auto* countdowns = OwnedTanks::instance().tankRmnants(model);
  auto* tank = usedTank(PlayerAccount::player());
  for (const auto& upgrade : OwnedTanks::instance().upgrades) {
    if (auto* remnant = countdowns ? countdowns->upgrade(upgrade->type_id) : nullptr) {
      remnant->remnant_millisecond(int64_t{upgrade->finish_time} * 1000);
      remnant->max_millisecond = static_cast<int64_t>(upgrade->full_time * factor * 1000);
    }
    for (size_t i = 0; tank && i < tank->upgrades.size(); ++i) {
      auto& component = tank->upgrades[i];
      if (component.upgrade_type_id != upgrade->type_id) continue;
      // The used tank's record receives the same level and times, so that it agrees with the
      // upgrade list.
      component.upgrade_level = upgrade->current_component_level;
      component.full_time = upgrade->full_time;
      component.finish_time = upgrade->finish_time;
      component.is_started = upgrade->is_started;
      break;
    }
  }
  OwnedTanks::instance().hasUpgrade();
}

}  // namespace karvo
