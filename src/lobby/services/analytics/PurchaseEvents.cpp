/*
 * Turns the server's messages about the garage and the shop into analytics events. Some messages
 * say how things stand: they fill the rank, the current tank and the maps of paints, upgrades and
 * sales. Others tell of a purchase: they read that state for the tank's name, the remaining time
 * or the discount, and pass the result to log. So the order of arrival matters, for a purchase
 * finds just what was kept before it. PaintKind lets patterns and decals share one path.
 */
#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/analytics/Relay.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "rules/Economy.h"

namespace karvo::analytics {

namespace {

std::string minutesSinceTankEvent() { return getTimeMarkBySeconds(refreshLastTankEventTime(), "m"); }

std::string hoursPlayed() {
  // An unknown play time counts as 0 seconds.
  return getTimeMarkBySeconds(toUint32(PlayerGoods::getCurrentGameplayTime().value_or(0)), "h");
}

// Types count from 1: type 1 gives "Tracks" and 5 gives "Armor". For 0 or 6 the result is empty,
// and the callers then leave the component out or write "Unknown". The test against 0 is needed
// because type - 1 would wrap.
std::string componentName(uint32_t type) {
  return type >= 1 && type <= componentNames.size() ? componentNames[type - 1] : std::string();
}

}  // namespace

// Patterns and decals follow the same rules under two names.
struct Relay::PaintKind {
  explicit PaintKind(Paint kind, uint32_t tank)
      : isPattern(kind == Paint::Pattern),
        table(isPattern ? GameTables::PATTERN_MODEL() : GameTables::DECAL_MODEL()),
        factor(isPattern ? GameTables::economy().patternFactor(tank) : GameTables::economy().decalFactor(tank)) {}

  // Members are initialised in the order of their declaration, so isPattern has to stay first and
  // name before key: the others are chosen or built from them.
  bool isPattern;
  const DataTable& table;
  double factor;  // by which the table's prices are multiplied
  const std::string name = isPattern ? "Pattern" : "Decal";
  const std::string key = name + "_name";
  const uint32_t type = isPattern ? GARAGE_TYPE::PATTERN : GARAGE_TYPE::DECAL;
  const uint32_t subType = isPattern ? 0 : 1;
};

// ---- What the server says of the garage

void Relay::useTank(uint32_t model) {
  // Model and name change together, since events show the name while the maps are searched by the
  // model.
  currentTankModel = model;
  currentTankName = modelName(GameTables::TANK_MODEL(), model);
}

void Relay::keepPaint(uint32_t tank, Paint kind, uint32_t model, double seconds) {
  // Stored with the present time, so that the seconds left can be worked out when a purchase asks
  // for them. An entry for the same tank, kind and model is overwritten; model 0 is not kept.
  if (model != 0) paints_[{tank, static_cast<uint32_t>(kind), model}] = {wallSeconds(), seconds};
}

void Relay::take(const XMO_Attribute_Info_200& player) {
  currentRankLevel = player.rank_level;
  for (const auto& tank : player.tanks) {
    // Without a default tank in the message the current one stays. Paints are kept for each tank
    // under its own model, not just for the current one.
    if (tank.is_default != 0) {
      currentTankModel = tank.model_id;
      currentTankName = tank.model_name;
    }
    for (const auto& one : tank.patterns) keepPaint(tank.model_id, Paint::Pattern, one.model_id, one.remnant_second);
    for (const auto& one : tank.decals) keepPaint(tank.model_id, Paint::Decal, one.model_id, one.remnant_second);
  }
}

void Relay::take(const XMO_Pattern_List& list) {
  for (const auto& one : list.patterns) {
    // Filed under the current tank, so the message that sets it has to be taken before the list.
    // An unusable entry is skipped and leaves an older countdown as it was.
    if (one.is_usable != 0) keepPaint(currentTankModel, Paint::Pattern, one.model_id, one.remnant_second);
  }
}

void Relay::take(const XMO_Decal_List& list) {
  for (const auto& one : list.decals) {
    if (one.is_usable != 0) keepPaint(currentTankModel, Paint::Decal, one.model_id, one.remnant_second);
  }
}

void Relay::take(const XMO_Tank_SetDefault_Succeed& tank) { useTank(tank.model_id); }

void Relay::take(const XMO_Upgrade_Price& prices) {
  for (const auto& one : prices.list) {
    // The key holds the level being built: a component at level 3 is kept under 4. finishUpgrade
    // gets to the same 4 from a target_level of 5.
    const std::array key{one.type_id, one.current_component_level + 1};
    // Erased in either case, so that an upgrade no longer under way leaves no old countdown.
    upgrades_.erase(key);
    // With finish_time 300 and full_time 600 a countdown of 300 seconds is kept; 600 of 600, or 0,
    // counts as not under way.
    const bool isUnderWay = one.finish_time > 0 && one.full_time > one.finish_time;
    if (isUnderWay) upgrades_[key] = {wallSeconds(), static_cast<double>(one.finish_time)};
  }
}

void Relay::take(const XMO_Sales_Promotion& sale) {
  // Both kinds of sale share this map and its key, so the one that comes last for an item replaces
  // the other, discount and isPersonal included.
  sales_[{sale.sales_type, sale.sales_sub_type, sale.sales_model_id}] = {sale.discount, false,
                                                                         sale.original_price_money};
}

void Relay::take(const XMO_Sales_Dedicated& sale) {
  sales_[{sale.sales_type, sale.sales_sub_type, sale.sales_model_id}] = {sale.discount, true,
                                                                         sale.original_price_money};
  // What paint costs depends on the tank: a price of 100 with a factor of 1.5 is reported as 150.
  // Other types keep the price of the message.
  double price = sale.current_price_money;
  if (sale.sales_type == GARAGE_TYPE::PATTERN) price *= PaintKind(Paint::Pattern, currentTankModel).factor;
  if (sale.sales_type == GARAGE_TYPE::DECAL) price *= PaintKind(Paint::Decal, currentTankModel).factor;
  log("Personal_Sales_Promotion", Value::Object{{"Type", sale.sales_type},
                                                {"Model", sale.sales_model_id},
                                                {"Discount", sale.discount},
                                                {"Gems_Price", toUint32(price)},
                                                {"Current_rank", currentRankLevel}});
}

// ---- What the player buys

void Relay::logSale(const SalesDiscountInfo& sale, const Value& parameters) const {
  log(sale.isPersonal ? "Personal_Sales_Promotion_Succeed" : "Global_Sales_Promotion_Succeed", parameters);
}

void Relay::take(const XMO_Tank_Buy_Succeed& tank) {
  // Has to come first: the bought tank becomes the current one, and the events below, like later
  // upgrades and paints, go by it.
  useTank(tank.model_id);
  const std::string event = "Tank_" + currentTankName;
  log(event, Value::Object{{"Current_rank", currentRankLevel},
                           {"Gems_spend", tank.money_cost},
                           {"Cash_spend", tank.fund_cost},
                           {"Event_duration", minutesSinceTankEvent()}});
  Value::Object purchase{
      {"Current_rank", currentRankLevel}, {"Tank_name", currentTankName}, {"Cumulated_gameplay", hoursPlayed()}};
  // Unlike the event above, this one names a currency just when some of it was spent.
  if (tank.fund_cost > 0) purchase.emplace_back("Cash_spend", tank.fund_cost);
  if (tank.money_cost > 0) purchase.emplace_back("Gems_spend", tank.money_cost);
  log(event + "_purchase", purchase);

  const auto sale = sales_.find({GARAGE_TYPE::TANK, 0, tank.model_id});
  if (sale != sales_.end() && sale->second.price_gems == tank.money_cost) {
    // Copied while the entry leaves the map, so the sale can still be read here but is not found
    // again by a second purchase.
    const auto over = sales_.extract(sale).mapped();
    logSale(over, Value::Object{{"Current_rank", currentRankLevel},
                                {"Type", "Tank"},
                                {"Model", currentTankName},
                                {"Discount", over.discount},
                                {"Gems_spend", tank.money_cost}});
  }
  if (tank.money_cost > 0) AnalyticsIOS::logEvent_GemsSpent(tank.money_cost, "Tank " + currentTankName);
}

// Begun with fund, or finished: at once for diamonds, or by itself.
void Relay::take(const XMO_Upgrade_Buy_Succeed& upgrade) {
  const std::string component = componentName(upgrade.type_id);
  // Cash marks the beginning. A finished upgrade has a fund_cost of 0, whether diamonds were paid
  // for it or not.
  if (upgrade.fund_cost > 0) {
    Value::Object start{{"Current_rank", currentRankLevel},
                        {"Tank_name", currentTankName},
                        {"Cash_spend", upgrade.fund_cost},
                        {"Gems_spend", upgrade.money_cost},
                        {"Event_duration", minutesSinceTankEvent()}};
    if (!component.empty()) start.emplace_back(component + "_upgrade", "L" + std::to_string(upgrade.target_level));
    log("Tank_" + currentTankName, start);
  } else {
    finishUpgrade(upgrade, component);
  }
  if (upgrade.money_cost > 0) AnalyticsIOS::logEvent_GemsSpent(upgrade.money_cost, "Deliver now");
  if (upgrade.fund_cost > 0 && !component.empty()) {
    AnalyticsIOS::logEvent_CashSpent(upgrade.fund_cost, component, upgrade.target_level, currentTankName);
  }
}

void Relay::finishUpgrade(const XMO_Upgrade_Buy_Succeed& upgrade, const std::string& component) const {
  // On finishing, the level delivered is one below target_level: 5 means that level 4 is done. The
  // subtraction is unsigned, so target_level has to be at least 1.
  const uint32_t level = upgrade.target_level - 1;
  const std::string levelText = std::to_string(level);
  if (upgrade.money_cost > 0) {
    Value::Object delivery{
        {"Current_rank", currentRankLevel}, {"Tank_name", currentTankName}, {"Gems_spend", upgrade.money_cost}};
    if (!component.empty()) delivery.emplace_back("Upgrade_Type", component);
    delivery.emplace_back("Upgrade_Stage", "L" + levelText);
    // Without a known countdown the event goes out without Remaining_Time. The entry stays in the
    // map, as this method is const; the next price list for the same key replaces or removes it.
    if (const auto known = upgrades_.find({upgrade.type_id, level}); known != upgrades_.end()) {
      delivery.emplace_back("Remaining_Time", getTimeMarkBySeconds(known->second.getCurrentRemanentSeconds(), "m"));
    }
    log("Deliver_Now", delivery);
  }
  // The cash was paid at the beginning and this message carries none, so the price is read from
  // the table's row for the delivered level.
  const auto row = GameTables::UPGRADE_MAP().find({{"upgrade_type", upgrade.type_id}, {"upgrade_level", level}});
  log("Upgrade_delivered", Value::Object{{"Cash_spent", row.whole("price_fund")},
                                         {"Speedup_conversion", upgrade.money_cost > 0 ? "Speed-up" : "no speed-up"},
                                         {"Upgrade_level", levelText},
                                         {"Upgrade_ID", component.empty() ? "Unknown" : component},
                                         {"Tank_ID", currentTankName}});
}

void Relay::take(const XMO_Pattern_Buy_Succeed& bought) {
  buyPaint(Paint::Pattern, bought.model_id, bought.money_cost);
}
void Relay::take(const XMO_Decal_Buy_Succeed& bought) { buyPaint(Paint::Decal, bought.model_id, bought.money_cost); }

// Logs the purchase under the tank, then once more by one of three ways: at full price, as a
// renewal without a sale, or through logSale with the discount.
void Relay::buyPaint(Paint paint, uint32_t model, uint32_t diamonds) {
  const PaintKind kind(paint, currentTankModel);
  const DataRow row = kind.table.find("model_id", model);
  const std::string name = row["model_name"].text();
  log("Tank_" + currentTankName, Value::Object{{"Current_rank", currentRankLevel},
                                               {kind.key, name},
                                               {"Gems_spend", diamonds},
                                               {"Event_duration", minutesSinceTankEvent()}});

  Value::Object event{
      {"Current_rank", currentRankLevel}, {"Tank_name", currentTankName}, {kind.key, name}, {"Gems_spend", diamonds}};
  // Each of the three ways below calls this once, before its event is logged.
  const auto trade = [&event](bool isFirst) {
    event.emplace_back("Trade_mode", isFirst ? "First purchase" : "Renewal");
  };
  const auto sale = sales_.find({kind.type, kind.subType, model});
  // What costs no diamonds wraps to the highest price, and is never bought first.
  if (diamonds >= toUint32(row["price_money"].number() * kind.factor - 1)) {
    trade(true);
    log(kind.name, event);
  } else if (sale == sales_.end()) {
    trade(false);
    const auto known = paints_.find({currentTankModel, static_cast<uint32_t>(paint), model});
    if (known != paints_.end()) {
      event.emplace_back("Remaining_Time", getTimeMarkBySeconds(known->second.getCurrentRemanentSeconds(), "h"));
    }
    log(kind.name, event);
  } else {
    // A copy, because erasing the entry ends the iterator while logSale still needs the offer. A
    // personal offer is used up by one purchase; a global one stays for the next.
    const SalesDiscountInfo offer = sale->second;
    if (offer.isPersonal) sales_.erase(sale);
    event.emplace_back("Discount", offer.discount);
    // The discount is the share left to pay, so 80 is handed over as 0.8.
    const uint32_t price = Economy::discounted(offer.price_gems * kind.factor, offer.discount / 100.0);
    // One diamond of rounding is allowed: a price of 240 paid with 239 is a first purchase, with
    // 238 a renewal. In 64 bits the + 1 can't wrap.
    trade(uint64_t{price} <= uint64_t{diamonds} + 1);
    logSale(offer, event);
  }
  // Has to follow the search in paints_ above, since it overwrites the countdown that
  // Remaining_Time is read from. The table counts in minutes: 1440 become 86400 seconds.
  keepPaint(currentTankModel, paint, model, row["useful_life"].number() * 60);
  if (diamonds > 0) AnalyticsIOS::logEvent_GemsSpent(diamonds, kind.name + " " + name);
}

void Relay::take(const XMO_Energy_Buy_Succeed& energy) {
  // The energy before the refill is reported: 100 now with an income of 60 gives 40.
  log("FullCharge", Value::Object{{"Current_rank", currentRankLevel},
                                  {"Current_Energy", int64_t{energy.energy_current} - energy.energy_income},
                                  {"Gems_spend", energy.money_cost}});
  if (energy.money_cost > 0) AnalyticsIOS::logEvent_GemsSpent(energy.money_cost, "Fuel refill");
}

}  // namespace karvo::analytics
