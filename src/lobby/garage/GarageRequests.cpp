// What the lobby answers about tanks, paint, upgrades, energy and VIP time.

#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/HighLights.h"
#include "lobby/Lists.h"
#include "lobby/LobbyHooks.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/Rows.h"
#include "lobby/shop/Merchandise.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

// Gives each tank of the record a new set of countdowns in place of its old one. Sets of models
// that the record does not list stay untouched. As the set is a new object, a shared pointer kept
// from before goes on showing the old times.
void setRmnants(const XMO_Attribute_Info_200& player) {
  for (const auto& tank : player.tanks) {
    std::erase_if(OwnedTanks::instance().remnant_seconds,
                  [&](const auto& old) { return old->model_id == tank.model_id; });
    auto countdowns = std::make_shared<TankRmnants>(tank.model_id, tank.haul_seconds);
    for (Paint kind : {Paint::Pattern, Paint::Decal}) {
      withPaintEntries(tank, kind, [&](const auto& entries) {
        for (const auto& entry : entries) {
          // Widened before the multiplication: 5,000,000 seconds make 5,000,000,000 milliseconds,
          // more than 32 bits hold.
          countdowns->paints(kind).emplace_back(entry.model_id, int64_t{entry.remnant_second} * 1000);
        }
      });
    }
    // Scales the full length of an upgrade only; the time left is taken as it comes. A full_time
    // of 600 with a factor of 1.5 gives 900000 ms. takePrices has to use the same formula, or the
    // progress of a running upgrade would jump when prices arrive.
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
    // A component that the tank lacks finds no match and is still listed, with no more than its
    // type_id filled in, so the list keeps one entry for each row of the table.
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
  // The caller must pass a listed entry whenever it passes a tank, because paint in use is written
  // into it without a test. With no tank both may be null, and the list then holds the bare table
  // rows.
  auto& list = OwnedTanks::instance().paints(kind);
  list.clear();
  for (const auto& row : PlayerGoods::paintTable(kind)) {
    auto info = std::make_shared<PaintInfo>(kind, row);
    if (tank) {
      withPaintEntries(*tank, kind, [&](const auto& entries) {
        const uint32_t model = info->modelID();
        auto entry = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e.model_id == model; });
        // This leaves only the lambda: paint that the tank does not own is still added to the list
        // below, just not marked usable.
        if (entry == entries.end()) return;
        info->is_usable = 1;
        info->remnant_second = entry->remnant_second;
        if (entry->is_using == 0) return;
        info->is_using = 1;
        if (kind == Paint::Pattern) {
          // A tank's entry has room for one pattern, so a later one in use would replace an
          // earlier one, while decals are collected side by side.
          listed->pattern_model_id = model;
        } else {
          listed->decals.emplace_back().model_id = model;
        }
      });
    }
    list.push_back(std::move(info));
  }
}

// Lists each tank of the model table, owned or not, in table order; an owned tank whose model is
// missing from the table does not appear. The default tank found on the way then determines the
// upgrade and paint lists. Without one, these are built from the tables alone.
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
        // Points into the player's record, which must not change before setPaints is done.
        // usedEntry points to an object held by a shared pointer, so it stays valid when the entry
        // and later the whole list are moved, and setPaints can still write through it.
        used = &*owned;
        usedEntry = entry.get();
      }
    }
    tanks.push_back(std::move(entry));
  }
  OwnedTanks::instance().tanks = std::move(tanks);
  setUpgrades(used);
  setPaints(Paint::Pattern, used, usedEntry);
  setPaints(Paint::Decal, used, usedEntry);
}

}  // namespace

// Both steps read only the record, so the countdowns cover the tanks that the player owns, while
// the lists cover all rows of the tables.
void OwnedTanks::takeRecord(const XMO_Attribute_Info_200& player) {
  setRmnants(player);
  setTanks(player);
}

// Spreads the reply over three places that hold the same facts: the upgrades list, the countdowns
// of the default tank and the tank in the player's record. A field added to one of them usually
// has to be carried to the others here.
void OwnedTanks::takePrices(const XMO_Upgrade_Price& prices) {
  upgrades.clear();
  for (const auto& row : GameTables::UPGRADE_TYPE()) {
    const uint32_t type = row.whole("type_id");
    auto price = std::find_if(prices.list.begin(), prices.list.end(), [&](const auto& p) { return p.type_id == type; });
    // The list follows the order of the table, not of the reply. Unlike in setUpgrades, a
    // component that the reply does not mention is left out.
    if (price != prices.list.end()) upgrades.push_back(std::make_shared<XMO_Upgrade_Price_list_info>(*price));
  }

  const uint32_t model = PlayerGoods::defaultTankId();
  const double factor = GameTables::TANK_MODEL().find("model_id", model)["upgrade_time_quotiety"].number(1);
  auto* countdowns = tankRmnants(model);
  auto* tank = usedTank(PlayerAccount::player());
  for (const auto& upgrade : upgrades) {
    // Without countdowns for the tank, or for this component, only the other two places are
    // updated.
    if (auto* remnant = countdowns ? countdowns->upgrade(upgrade->type_id) : nullptr) {
      remnant->remnant_millisecond(int64_t{upgrade->finish_time} * 1000);
      remnant->max_millisecond = static_cast<int64_t>(upgrade->full_time * factor * 1000);
    }
    for (size_t i = 0; tank && i < tank->upgrades.size(); ++i) {
      auto& component = tank->upgrades[i];
      if (component.upgrade_type_id != upgrade->type_id) continue;
      // The record is brought up to date too, since setUpgrades builds its list from there and
      // would otherwise bring back the old level and times.
      component.upgrade_level = upgrade->current_component_level;
      component.full_time = upgrade->full_time;
      component.finish_time = upgrade->finish_time;
      component.is_started = upgrade->is_started;
      break;
    }
  }
  hasUpgrade();
}

// Here the reply alone decides which tanks are listed and in which order, whereas setTanks goes by
// the table. The entries are copied, so they do not depend on how long the reply lives.
void OwnedTanks::takeTanks(const XMO_Tank_List& list) {
  tanks.clear();
  for (const auto& tank : list.tanks) tanks.push_back(std::make_shared<XMO_Tank_List_tanks_tank_info>(tank));
}

void OwnedTanks::takeTank(const XMO_Tank_Buy_Succeed& bought) {
  PlayerAccount::instance().takeBalances(bought);
  addNewTank(bought.model_id, bought.haul_seconds, bought.haul_off, true, bought.tank_id);
  Sales::instance().delSales(GARAGE_TYPE::TANK, bought.model_id);
  Sales::instance().delActivesByTankLink(bought.model_id);
}

void OwnedTanks::takeLookTimes(const XMO_Gold_And_Silver_Time& times) {
  // Zero stands for no such time. It clears the flag but leaves the stored time of an earlier
  // reply in place, so the flag has to be asked before the time.
  hasTankGoldDurability = times.gold_end_time != 0;
  hasTankSilverDurability = times.silver_end_time != 0;
  if (times.gold_end_time) tankGoldDurability(times.gold_end_time);
  if (times.silver_end_time) tankSilverDurability(times.silver_end_time);
}

// The remaining seconds come from the reply and are set, not added to what was there. The sale
// that was used is removed both from the general sales, by its keyword, and from the personal
// ones, by the bought id.
void OwnedTanks::takeVip(const XMO_Buy_Vip_Succeed& bought) {
  PlayerAccount::instance().takeBalances(bought);
  PlayerAccount::instance().setVipInfo(bought.vip_left_sec);
  updateVipRateByVipLeftTime(bought.vip_left_sec);
  // Merchandise that has no hours gets no highlight.
  if (const uint32_t hours = Merchandise::find(bought.vip_id).hours) {
    HighLights::instance().createHighLight("mc", hours, bought.vip_id, bought.role_message_id);
  }
  op::Vip::clearSendGetVipInfo();
  auto& sales = Sales::instance();
  sales.delUsedSale(GARAGE_TYPE::VIP, sales.saleKeyword(GARAGE_TYPE::VIP, bought.vip_id));
  sales.delPersonalSales(GARAGE_TYPE::VIP, bought.vip_id, 0);
}

void Energy::takePrice(const Shared<XMO_Energy_Price>& price) {
  energyPrice = price;
  // The countdown runs ten seconds past the time that the server gives: 50 seconds become (50 +
  // 10) * 1000 = 60000 ms. The price must not be null, as it is read at once.
  energyResumeTime = (int64_t{price->next_resume_time} + 10) * 1000;
  setEnergy(price->energy_current, price->role_message_id);
}

void Energy::takeRefill(const XMO_Energy_Buy_Succeed& bought) {
  PlayerAccount::instance().takeBalances(bought);
  setEnergy(bought.energy_current, bought.role_message_id);
  // At the maximum nothing is left to wait for. After a partial refill the running countdown goes
  // on unchanged.
  if (bought.energy_current == bought.energy_max) energyResumeTime = NO_COUNTDOWN;
  // Comes last, so listeners already find the new energy and countdown.
  signalFilled.execute();
}

namespace {

// Goes out with a purchase to name the sale it uses. takePaint and takeVip look the keyword up
// again when the answer comes, to remove that sale.
std::string keyword(uint32_t saleType, uint32_t modelId) { return Sales::instance().saleKeyword(saleType, modelId); }

// Purchases without more to them.
template <class Reply>
void takeBalances(const op::Reply& reply, const Value::List&) {
  // An answer of another type converts to nothing and leaves the balances alone.
  if (const auto result = reply.as<Reply>()) PlayerAccount::instance().takeBalances(*result);
}

// The answer is not read; which tank to use comes from the first parameter.
void useTank(const op::Reply&, const Value::List& paras) {
  OwnedTanks::instance().useTank(toUint32(parameter(paras, 0).number()));
}

void takeDelivery(const op::Reply& reply, const Value::List& paras) {
  takeBalances<XMO_Tank_Haul_Succeed>(reply, paras);
  // Marked in the record before useTank runs, so the switch already finds haul_off set. A tank
  // missing from the record is passed over here, but useTank is called all the same.
  if (auto* tank = ownedTank(PlayerAccount::player(), toUint32(parameter(paras, 0).number()))) tank->haul_off = 1;
  useTank(reply, paras);
}

// The kind is a template argument so that each version has the plain signature of a handler and
// can be named in a row.
template <Paint kind>
void usePaint(const op::Reply&, const Value::List& paras) {
  OwnedTanks::instance().usePaint(kind, toUint32(parameter(paras, 0).number()));
}

// Finishes a purchase of a pattern or decal: balances first, then the sales it used up, and last
// the new paint itself. If the answer is not of the expected type, nothing changes, because
// takeBalances makes the same test.
template <class Reply, uint32_t saleType>
void takePaint(const op::Reply& reply, const Value::List& paras) {
  takeBalances<Reply>(reply, paras);
  const auto result = reply.as<Reply>();
  if (!result) return;
  Sales::instance().delUsedSale(saleType, Sales::instance().saleKeyword(saleType, result->model_id));
  // Personal sales of patterns go by pattern_id, those of decals by model_id and decal_type. The
  // branch is chosen at compile time, so the decal reply does not need a pattern_id.
  if constexpr (saleType == GARAGE_TYPE::PATTERN) {
    Sales::instance().delPersonalSales(saleType, result->pattern_id, 0);
  } else {
    const auto row = GameTables::DECAL_MODEL().find("model_id", result->model_id);
    Sales::instance().delPersonalSales(saleType, result->model_id, row.whole("decal_type"));
  }
  OwnedTanks::instance().addNewPaint(saleType == GARAGE_TYPE::PATTERN ? Paint::Pattern : Paint::Decal,
                                     result->model_id);
}

void reportVip(const op::Reply& reply, const Value::List&) {
  const auto bought = reply.as<XMO_Buy_Vip_Succeed>();
  LobbyHooks::call(&LobbyHooks::reportVip, bought->vip_id, bought->money_cost);
}

// clang-format off
const Row rows[] = {
    Row(D::TANK_REQUEST_TYPE, F::Tank, SEND(Tank, getList(REPLIES))).by<XMO_Tank_List>().does<&OwnedTanks::takeTanks>(),
    Row(D::TANK_BUY_TYPE, F::Tank, SEND(Tank, buyTank(c.id(0), REPLIES, keyword(GARAGE_TYPE::TANK, c.id(0)))))
        .by<XMO_Tank_Buy_Succeed, XMO_Tank_Buy_Failed>().does<&OwnedTanks::takeTank>()
        .tells(Message, Key).hushes(QuietMoney),
    Row(D::TANK_USE_TYPE, F::Tank, SEND(Tank, setDefault(c.id(0), REPLIES)))
        .by<XMO_Tank_SetDefault_Succeed, XMO_Tank_SetDefault_Failed>().does(useTank),
    Row(D::BUY_TANK_HAUL_TYPE, F::Tank, SEND(Tank, buyTankHaul(c.id(0), REPLIES)))
        .by<XMO_Tank_Haul_Succeed, XMO_Tank_Haul_Failed>().does(takeDelivery)
        .tells(Nothing, Key).hushes(QuietMoney),
    Row(D::UPGRADE_REQUEST_TYPE, F::Upgrade, SEND(Upgrade, requestPrice(0, 1, c.succeed)))
        .by<XMO_Upgrade_Price>().does<&OwnedTanks::takePrices>(),
    Row(D::UPGRADE_BUY_TYPE, F::Upgrade, SEND(Upgrade, buy(0, c.id(0), REPLIES, c.payType)))
        .by<XMO_Upgrade_Buy_Succeed, XMO_Upgrade_Buy_Failed>().does(takeBalances<XMO_Upgrade_Buy_Succeed>)
        .tells(Nothing, Key).hushes(QuietMoney | QuietThread),
    Row(D::PATTERN_BUY_TYPE, F::Pattern,
        SEND(Pattern, buyPattern(c.id(0), REPLIES, keyword(GARAGE_TYPE::PATTERN, c.id(0)))))
        .by<XMO_Pattern_Buy_Succeed, XMO_Pattern_Buy_Failed>()
        .does(takePaint<XMO_Pattern_Buy_Succeed, GARAGE_TYPE::PATTERN>)
        .tells(Number, Gives::NumberAndKey).hushes(QuietMoney),
    Row(D::PATTERN_USE_TYPE, F::Pattern, SEND(Pattern, setToUse(c.id(0), REPLIES)))
        .by<XMO_Pattern_SetUse_Succeed, XMO_Pattern_SetUse_Failed>().does(usePaint<Paint::Pattern>),
    Row(D::DECAL_BUY_TYPE, F::Decal, SEND(Decal, buyDecal(c.id(0), REPLIES, keyword(GARAGE_TYPE::DECAL, c.id(0)))))
        .by<XMO_Decal_Buy_Succeed, XMO_Decal_Buy_Failed>()
        .does(takePaint<XMO_Decal_Buy_Succeed, GARAGE_TYPE::DECAL>)
        .tells(Number, Gives::NumberAndKey).hushes(QuietMoney),
    Row(D::DECAL_USE_TYPE, F::Decal, SEND(Decal, setToUse(c.id(0), REPLIES)))
        .by<XMO_Decal_SetUse_Succeed, XMO_Decal_SetUse_Failed>().does(usePaint<Paint::Decal>),
    Row(D::BUY_VIP_TYPE, F::Vip, SEND(Vip, buyVip(c.id(0), REPLIES, keyword(GARAGE_TYPE::VIP, c.id(0)))))
        .by<XMO_Buy_Vip_Succeed, XMO_Buy_Vip_Failed>().does<&OwnedTanks::takeVip>().then(reportVip)
        .tells(Message, Key).hushes(QuietMoney),
    Row(D::ENERGY_REQUEST_TYPE, F::Energy, SEND(Energy, requestPrice(c.succeed)))
        .by<XMO_Energy_Price>().does<&Energy::takePrice>(),
    Row(D::ENERGY_BUY_TYPE, F::Energy, SEND(Energy, buy(c.id(0), REPLIES)))
        .by<XMO_Energy_Buy_Succeed, XMO_Energy_Buy_Failed>().does<&Energy::takeRefill>()
        .tells(Nothing, Key).hushes(QuietMoney),
    Row(D::GET_GOLD_AND_SILVER_TIME_TYPE, F::GoldAndSilverTime, SEND(GoldAndSilverTime, getGoldAndSilverTime()))
        .by<XMO_Gold_And_Silver_Time>().does<&OwnedTanks::takeLookTimes>().is(NeverEnds),
    Row(D::GET_TECH_INFO_TYPE, F::Tech, SEND(Tech, requestTechInfo(REPLIES))).by<XMO_Tech_Info>().tells(Message),
    Row(D::TECH_UPGRADE_TYPE, F::Tech, SEND(Tech, upgradeTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Upgrade_Succeed, XMO_Tech_Upgrade_Failed>().tells(Message, Key).hushes(QuietMoney | QuietTech),
    Row(D::TECH_DELIVER_TYPE, F::Tech, SEND(Tech, deliverTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Deliver_Succeed, XMO_Tech_Deliver_Failed>().tells(Message, Key).hushes(QuietMoney),
    Row(D::TECH_OBTAIN_TYPE, F::Tech, SEND(Tech, obtainTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Obtain_Succeed, XMO_Tech_Obtain_Failed>().tells(Message),
    Row(D::TECH_EQUIP_TYPE, F::Tech, SEND(Tech, equipTech(c.id(0), REPLIES)))
        .by<XMO_Tech_Equip_Succeed, XMO_Tech_Equip_Failed>().tells(Message),
    Row(D::TECH_UNLOAD_TYPE, F::Tech, SEND(Tech, unloadTech(c.id(0), REPLIES)))
        .by<XMO_Tech_Unload_Succeed, XMO_Tech_Unload_Failed>().tells(Message),
    Row(D::TECH_CHANGE_TECH_TYPE, F::Tech, SEND(Tech, changeTech(c.id(0), c.id(1), REPLIES)))
        .by<XMO_Tech_Exchange_Succeed, XMO_Tech_Exchange_Failed>().tells(Message),
};
// clang-format on

}  // namespace

// The handlers above are reached through these rows, each of which joins a request type to what is
// sent, the replies it accepts and the function that takes them. A further request of the garage
// needs a row in that array and no change here.
void OwnedTanks::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
