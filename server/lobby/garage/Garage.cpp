/*
 * Answers what players ask of their garage: buying, choosing and taking over tanks, upgrading
 * their components, and buying or using patterns and decals. Each handler returns an error name,
 * or an empty string once its answer is filled, and checks its refusals before it changes the
 * player. Payment goes through charge, which also puts the costs into the answer. Timed work has
 * two stages: a start that stores the job, and a later request that completes it, for diamonds if
 * time is left and for nothing otherwise. addGarageRules ties the handlers to their messages.
 */
#include "server/lobby/garage/Garage.h"

#include "base/ConstTypes.h"
#include "base/GameSteps.h"
#include "net/packet/Player.h"
#include "server/lobby/Player.h"
#include "server/lobby/progress/Progress.h"

namespace karvo {

namespace {

constexpr char shortage[] = "SERVER_ERROR_NOT_ENOUGH_OF_MONEY";

// Takes the price and writes it into the answer's costs.
template <class Answer>
bool charge(Call& call, Price price, Answer& answer) {
  // The costs are written only once payment has gone through, so a refusal leaves them as they
  // were.
  if (!pay(call.player, price)) return false;
  answer.money_cost = price.money;
  answer.fund_cost = price.fund;
  return true;
}

// Why the player cannot have it yet, or "".
std::string missingFor(Call& call, const DataRow& row) {
  // A missing row has to be ruled out first, since the checks below read from it. The first
  // obstacle found is the one reported: sale, level, rank, then cup.
  if (!row || row.whole("sale_in") == 0) return "SERVER_ERROR_UNKNOWN";
  if (levelOf(call.lobby, call.player) < row.whole("level_required")) return "SERVER_ERROR_LEVEL_TOO_LOW";
  if (rankOf(call.lobby, call.player) < row.whole("rank_required")) return "SERVER_ERROR_RANK_TOO_LOW";
  const uint32_t cup = row.whole("cup_required");
  // Whatever is not the person cup is looked up as the legion cup, even NONE; the next line then
  // ignores the result for NONE.
  const bool hasCup = cup == CUP_TYPE::PERSON ? call.player.has_person_cup != 0 : hasLegionCup(call.lobby, call.player);
  return cup != CUP_TYPE::NONE && !hasCup ? "SERVER_ERROR_CUP_REQUIRED" : "";
}

std::string onTankBuy(Call& call, const XMO_Tank_Buy& ask, XMO_Tank_Buy_Succeed& bought) {
  auto& [lobby, peer, player] = call;
  const auto row = lobby.content.economy.tankRow(ask.model_id);
  if (auto missing = missingFor(call, row); !missing.empty()) return missing;
  if (row["is_super_tank"].truth()) return "SERVER_ERROR_UNKNOWN";
  const double discount =
      lobby.sales.ofThing(lobby.now(), player.role_id, GARAGE_TYPE::TANK, ask.model_id, ask.keyword);
  const Price price{Economy::discounted(row.whole("price_money"), discount),
                    Economy::discounted(row.whole("price_fund"), discount)};
  // Both balances are compared before ownership, so a player short of either hears of that first,
  // even for a tank already owned.
  if (player.money < price.money || player.fund < price.fund) return shortage;
  if (findTank(player, ask.model_id)) return "SERVER_ERROR_ALREADY_OWNED";
  charge(call, price, bought);
  // Counted after payment and under the same keyword that gave the discount, so refused purchases
  // leave the sale's count alone.
  lobby.sales.count(lobby, player, GARAGE_TYPE::TANK, ask.model_id, ask.keyword);
  const uint32_t seconds = row.whole("haul_seconds");
  auto& tank = addTank(lobby, player, ask.model_id, seconds);
  // A tank that is still to be delivered does not come into use here; onTankHaul does that when it
  // is taken over.
  if (tank.haul_off) useTank(player, tank);
  bought.tank_id = tank.tank_id;
  bought.haul_seconds = seconds;
  bought.haul_off = tank.haul_off;
  return {};
}

std::string onTankUse(Call& call, const XMO_Tank_SetDefault& ask, XMO_Tank_SetDefault_Succeed& used) {
  auto* tank = findTank(call.player, ask.model_id);
  if (!tank || !tank->haul_off) return "SERVER_ERROR_UNKNOWN";
  useTank(call.player, *tank);
  used.tank_id = tank->tank_id;
  return {};
}

// Takes a finished tank over, or has it finished at once for diamonds.
std::string onTankHaul(Call& call, const XMO_Tank_Haul& ask, XMO_Tank_Haul_Succeed& hauled) {
  auto& [lobby, peer, player] = call;
  auto* tank = findTank(player, ask.model_id);
  if (!tank || tank->haul_off) return "SERVER_ERROR_UNKNOWN";
  // One path serves both cases: with time left the price follows from the seconds, with none left
  // it is 0 and charge writes zero costs.
  const uint32_t left = workLeft(lobby, player, Work::Delivery, *tank);
  const int diamonds = left ? lobby.content.economy.upgradeDiamonds(static_cast<int>(left)) : 0;
  if (!charge(call, {.money = static_cast<uint32_t>(diamonds)}, hauled)) return shortage;
  tank->haul_off = 1;
  tank->left = 0;
  useTank(player, *tank);
  hauled.tank_id = tank->tank_id;
  hauled.haul_off = 1;
  return {};
}

std::string onTankList(Call& call, const XMO_Tank_GetList&, XMO_Tank_List& list) {
  auto& [lobby, peer, player] = call;
  // Every tank of the economy is listed, owned or not. The lock tells only what missingFor objects
  // to; lack of money does not set it.
  for (const auto& row : lobby.content.economy.tanks) {
    auto& entry = list.tanks.emplace_back();
    entry.model_id = row.whole("model_id");
    entry.model_name = row["model_name"].text();
    entry.resource_name = row["resource_name"].text();
    entry.base_armor = row.whole("armor");
    entry.base_attack = row.whole("attack");
    entry.base_movement = row.whole("movement");
    entry.base_firespeed = row.whole("firespeed");
    entry.price_money = row.whole("price_money");
    entry.price_fund = row.whole("price_fund");
    entry.level_required = row.whole("level_required");
    entry.rank_required = row.whole("rank_required");
    entry.is_buy_locked = !missingFor(call, row).empty();
    const auto* tank = findTank(player, entry.model_id);
    // The fields from here on describe the player's own tank; for others they keep their initial
    // values.
    if (!tank) continue;
    entry.is_usable = 1;
    entry.is_default = tank->is_default;
    // The order is that of totalAttribute's index: 0 armor, 1 attack, 2 movement, 3 firespeed.
    // Reordering the pointers would swap the figures without any error.
    uint32_t* const totals[] = {&entry.total_armor, &entry.total_attack, &entry.total_movement, &entry.total_firespeed};
    for (int i = 0; i < 4; ++i) *totals[i] = totalAttribute(lobby, player, *tank, i);
    entry.pattern_model_id = usedPaint(tank->patterns);
    entry.decals.emplace_back().model_id = usedPaint(tank->decals);
  }
  return {};
}

DataRow levelRow(const Lobby& lobby, const StoredTank& tank, uint32_t component, uint32_t level) {
  return lobby.content.economy.upgradesOf(tank.model_id).find({{"upgrade_type", component}, {"upgrade_level", level}});
}

// A level costs either diamonds or funds. A money price other than 0 wins and is taken as it
// stands; only the fund price passes through the economy and the upgrade sale.
Price priceOfLevel(const Lobby& lobby, const StoredTank& tank, const DataRow& row) {
  if (const uint32_t money = row.whole("price_money")) return {.money = money};
  return {.fund = lobby.content.economy.upgradeFund(tank.model_id, row.whole("price_fund"),
                                                    lobby.sales.ofKind(lobby.now(), GARAGE_TYPE::UPGRADE))};
}

// Serves both the price list and finishUpgrade, so what is shown and what is charged follow the
// same rule. Nothing left means nothing to pay, without asking the economy.
uint32_t priceToFinish(const Lobby& lobby, uint32_t seconds) {
  if (seconds == 0) return 0;
  return Economy::discounted(lobby.content.economy.upgradeDiamonds(static_cast<int>(seconds)),
                             lobby.sales.ofKind(lobby.now(), GARAGE_TYPE::DELIVERNOW));
}

std::string onUpgradePrices(Call& call, const XMO_Upgrade_GetPrice& ask, XMO_Upgrade_Price& prices) {
  auto& [lobby, peer, player] = call;
  const auto* tank = tankByID(player, ask.tank_id);
  if (!tank) return "SERVER_ERROR_UNKNOWN";
  const auto& economy = lobby.content.economy;
  for (const auto& upgrade : tank->upgrades) {
    auto& price = prices.list.emplace_back();
    price.tank_id = tank->tank_id;
    price.role_level = levelOf(lobby, player);
    price.type_id = upgrade.upgrade_type_id;
    price.type_name = lobby.content.table("upgrade_type").find("type_id", price.type_id)["name"].text();
    price.current_component_level = upgrade.upgrade_level;
    price.full_time = upgradeSeconds(lobby, *tank, upgrade);
    price.finish_time = upgradeLeft(lobby, player, upgrade);
    price.is_started = upgrade.is_started;
    // Capped at the last level: at 4 of 5 next is 5, at 5 of 5 it stays 5. Then it equals the
    // current level, which marks the component as locked below, and the next attributes repeat the
    // current ones.
    const uint32_t next = std::min(upgrade.upgrade_level + 1, economy.levelCount(price.type_id, tank->model_id));
    uint32_t* const now[] = {&price.current_armor, &price.current_attack, &price.current_movement,
                             &price.current_firespeed};
    // In the same order as the array above; the two extra arguments of totalAttribute put this one
    // component at level next.
    uint32_t* const then[] = {&price.next_armor, &price.next_attack, &price.next_movement, &price.next_firespeed};
    for (int i = 0; i < 4; ++i) {
      *now[i] = totalAttribute(lobby, player, *tank, i);
      *then[i] = totalAttribute(lobby, player, *tank, i, price.type_id, next);
    }
    price.is_buy_locked = next == upgrade.upgrade_level;
    // No further level, so there is no row to read requirements and prices from.
    if (price.is_buy_locked) continue;
    const auto row = levelRow(lobby, *tank, price.type_id, next);
    const auto cost = priceOfLevel(lobby, *tank, row);
    price.role_level_required = row.whole("role_level_required");
    price.price_money = cost.money;
    price.price_fund = cost.fund;
    price.complete_pay_money = priceToFinish(lobby, price.finish_time);
  }
  return {};
}

// Begins work on a component's next level; the level itself does not rise until finishUpgrade.
std::string startUpgrade(Call& call, StoredTank& tank, StoredUpgrade& upgrade, XMO_Upgrade_Buy_Succeed& bought) {
  auto& [lobby, peer, player] = call;
  const auto& economy = lobby.content.economy;
  // Only one upgrade may run at a time across all of the player's tanks. One whose time is up but
  // which has not been collected no longer blocks the others, though its own is_started still
  // keeps it from being started again.
  const bool isBusy = std::any_of(player.tanks.begin(), player.tanks.end(), [&](const auto& other) {
    return std::any_of(other.upgrades.begin(), other.upgrades.end(),
                       [&](const auto& u) { return upgradeLeft(lobby, player, u) > 0; });
  });
  if (isBusy || upgrade.is_started) return "SERVER_ERROR_LESS_UPGRADE_THREAD";
  const uint32_t next = upgrade.upgrade_level + 1;
  if (next > economy.levelCount(upgrade.upgrade_type_id, tank.model_id)) return "SERVER_ERROR_UNKNOWN";
  const auto row = levelRow(lobby, tank, upgrade.upgrade_type_id, next);
  if (levelOf(lobby, player) < row.whole("role_level_required")) return "SERVER_ERROR_LEVEL_TOO_LOW";
  if (!charge(call, priceOfLevel(lobby, tank, row), bought)) return shortage;
  const double factor = economy.tankRow(tank.model_id)["upgrade_time_quotiety"].number(1);
  // The answer gets the time without the tank's factor, while the job runs with it: 600 seconds at
  // a factor of 0.5 are told as full_time 600 and start a job of 300. finish_time is read after
  // startJob, so it carries the stored job's figure.
  bought.full_time = upgradeSeconds(lobby, tank, upgrade);
  upgrade.is_started = 1;
  startJob(lobby, upgrade, static_cast<uint32_t>(bought.full_time * factor));
  bought.finish_time = upgrade.left;
  bought.target_level = next;
  return {};
}

// Who has brought a tank as far as it goes gets its gold form.
void giveGoldTank(Lobby& lobby, StoredPlayer& player, const StoredTank& tank) {
  const auto& economy = lobby.content.economy;
  const auto row = economy.tankRow(tank.model_id);
  const uint32_t gold = row.whole("link_model_id");
  const bool isAtEnd = std::all_of(tank.upgrades.begin(), tank.upgrades.end(), [&](const auto& upgrade) {
    return upgrade.upgrade_level >= economy.levelCount(upgrade.upgrade_type_id, tank.model_id);
  });
  // Called after every finished level, so most of these are reasons to stop: the tank is a super
  // tank itself, has no linked form, has a component below its last level, or the linked tank is
  // already owned. The last one keeps the gift from being given twice.
  if (row["is_super_tank"].truth() || gold == 0 || !isAtEnd || findTank(player, gold)) return;
  // With 0 seconds of delivery, unlike a bought tank.
  const auto& given = addTank(lobby, player, gold, 0);
  XMO_Got_Super_Tank news;
  copyMembers(given, news);
  lobby.send(player, news);
}

// Completes a started level. This is also how one whose time has run out is collected: left is
// then 0, and so is the price.
std::string finishUpgrade(Call& call, StoredTank& tank, StoredUpgrade& upgrade, XMO_Upgrade_Buy_Succeed& bought) {
  if (!upgrade.is_started) return "SERVER_ERROR_UNKNOWN";
  const uint32_t left = upgradeLeft(call.lobby, call.player, upgrade);
  if (!charge(call, {.money = priceToFinish(call.lobby, left)}, bought)) return shortage;
  // Replaces the whole record, so is_started and the remaining time fall back to their defaults.
  // The new value is built from the old one before it is assigned: level 3 under way becomes level
  // 4 at rest.
  upgrade = {.upgrade_type_id = upgrade.upgrade_type_id, .upgrade_level = upgrade.upgrade_level + 1};
  bought.target_level = upgrade.upgrade_level;
  // Worked out after the level has risen, so this is the time of the level after the one just
  // finished.
  bought.full_time = upgradeSeconds(call.lobby, tank, upgrade);
  // Comes last, when tank and upgrade are no longer needed here, as it may add to the player's
  // tanks.
  giveGoldTank(call.lobby, call.player, tank);
  return {};
}

std::string onUpgradeBuy(Call& call, const XMO_Upgrade_Buy& ask, XMO_Upgrade_Buy_Succeed& bought) {
  constexpr uint32_t withDiamonds = 2;
  auto* tank = tankByID(call.player, ask.tank_id);
  // type_id counts from 1 and doubles as a position: type 1 is upgrades[0]. This holds only while
  // a tank's upgrades are kept in the order of their types. Refusing 0 also keeps the subtraction
  // below from wrapping.
  if (!tank || ask.type_id < 1 || ask.type_id > tank->upgrades.size()) return "SERVER_ERROR_UNKNOWN";
  auto& upgrade = tank->upgrades[ask.type_id - 1];
  // Any other currency starts the upgrade, and the level's row decides what it costs, not the
  // request.
  return ask.currency == withDiamonds ? finishUpgrade(call, *tank, upgrade, bought)
                                      : startUpgrade(call, *tank, upgrade, bought);
}

std::vector<StoredPaint>& paintsOf(StoredTank& tank, uint32_t type) {
  return type == GARAGE_TYPE::PATTERN ? tank.patterns : tank.decals;
}

// The pointer leads into the vector, so it must not be kept across anything that adds or removes
// paints.
StoredPaint* findPaint(std::vector<StoredPaint>& paints, uint32_t modelID) {
  const auto found = std::find_if(paints.begin(), paints.end(), [&](const auto& p) { return p.model_id == modelID; });
  return found == paints.end() ? nullptr : &*found;
}

// Sets the id of the pattern or decal in an answer.
template <class Answer>
void setPaintID(Answer& answer, uint32_t id) {
  // Decided at compile time by whether the answer has a pattern_id, so one template can serve the
  // messages of both kinds.
  if constexpr (requires { answer.pattern_id; }) {
    answer.pattern_id = id;
  } else {
    answer.decal_id = id;
  }
}

// For the tank in use; what it has already is renewed.
template <uint32_t type, class Ask, class Answer>
std::string onPaintBuy(Call& call, const Ask& ask, Answer& bought) {
  auto& [lobby, peer, player] = call;
  const auto& economy = lobby.content.economy;
  // Has to come before the search for an owned paint, or one that has run out would be treated as
  // a renewal.
  removeExpired(lobby, player);
  auto& tank = usedTank(player);
  const bool isPattern = type == GARAGE_TYPE::PATTERN;
  const auto row = (isPattern ? economy.patterns : economy.decals).find("model_id", ask.model_id);
  if (auto missing = missingFor(call, row); !missing.empty()) return missing;
  const auto minutes = row["useful_life"].integer();
  auto& paints = paintsOf(tank, type);
  const double discount = lobby.sales.ofThing(lobby.now(), player.role_id, type, ask.model_id, ask.keyword);
  const auto price =
      Economy::paintPrice(row, isPattern ? economy.patternFactor(tank.model_id) : economy.decalFactor(tank.model_id));
  uint32_t number = Economy::discounted(price.number, discount);
  if (const auto* owned = findPaint(paints, ask.model_id)) {
    // An expiry of 0 means it is kept for good, so there is nothing to renew.
    if (owned->expires_at == 0) return "SERVER_ERROR_ALREADY_OWNED";
    // The share of one full life that is still left: with a life of 1440 minutes, 43200 seconds
    // left give 0.5. Several lives in stock are capped at 1 below.
    const double left = (owned->expires_at - lobby.now()) / (minutes * 60.0);
    // Starts from the full price again, since renewal takes the discount itself; passing the
    // reduced number would apply it twice.
    number = economy.renewal(price.number, std::min(1.0, left), discount);
  }
  if (!charge(call, price.isDiamonds ? Price{.money = number} : Price{.fund = number}, bought)) return shortage;
  lobby.sales.count(lobby, player, type, ask.model_id, ask.keyword);
  addPaint(lobby, paints, ask.model_id, minutes > 0 ? static_cast<uint32_t>(minutes) : 0);
  // Looked up anew because addPaint may have added an entry and moved the others.
  setPaintID(bought, findPaint(paints, ask.model_id)->id);
  return {};
}

template <uint32_t type, class Ask, class Answer>
std::string onPaintUse(Call& call, const Ask& ask, Answer& used) {
  removeExpired(call.lobby, call.player);
  auto& paints = paintsOf(usedTank(call.player), type);
  auto* paint = findPaint(paints, ask.model_id);
  if (!paint) return "SERVER_ERROR_UNKNOWN";
  // Clearing all before setting one keeps at most one paint in use per list. Patterns and decals
  // are separate lists, so each has its own.
  for (auto& other : paints) other.is_using = 0;
  paint->is_using = 1;
  setPaintID(used, paint->id);
  return {};
}

}  // namespace

// Reads the row of the level after the current one: a component at level 3 gets the building time
// of level 4.
uint32_t upgradeSeconds(const Lobby& lobby, const StoredTank& tank, const StoredUpgrade& upgrade) {
  return levelRow(lobby, tank, upgrade.upgrade_type_id, upgrade.upgrade_level + 1).whole("building_time_seconds");
}

// A component at rest counts as 0 without asking workLeft, which startUpgrade relies on when it
// looks through all components for a running one.
uint32_t upgradeLeft(const Lobby& lobby, const StoredPlayer& player, const StoredUpgrade& upgrade) {
  return upgrade.is_started ? workLeft(lobby, player, Work::Upgrade, upgrade) : 0;
}

void sendCountdowns(Lobby& lobby, StoredPlayer& player) {
  XMO_Simply_Tank_Info info;
  copyMembers(player, info);
  // The copied tanks and upgrades are matched with the stored ones by position, so both must keep
  // the same order and number.
  for (size_t i = 0; i < info.tanks.size(); ++i) {
    const auto& stored = player.tanks[i];
    info.tanks[i].haul_seconds = workLeft(lobby, player, Work::Delivery, stored);
    for (size_t j = 0; j < stored.upgrades.size(); ++j) {
      info.tanks[i].upgrades[j].full_time = upgradeSeconds(lobby, stored, stored.upgrades[j]);
      info.tanks[i].upgrades[j].finish_time = upgradeLeft(lobby, player, stored.upgrades[j]);
    }
  }
  lobby.send(player, info);
}

void addGarageRules(Lobby& lobby) {
  lobby.answer<XMO_Tank_GetList, XMO_Tank_List>(onTankList);
  lobby.answer<XMO_Tank_Buy, XMO_Tank_Buy_Succeed>(onTankBuy);
  lobby.answer<XMO_Tank_SetDefault, XMO_Tank_SetDefault_Succeed>(onTankUse);
  lobby.answer<XMO_Tank_Haul, XMO_Tank_Haul_Succeed>(onTankHaul);
  lobby.answer<XMO_Upgrade_GetPrice, XMO_Upgrade_Price>(onUpgradePrices);
  lobby.answer<XMO_Upgrade_Buy, XMO_Upgrade_Buy_Succeed>(onUpgradeBuy);
  // Both returns name std::string, as the lambda's return type is deduced and has to be the same
  // in each.
  lobby.answer<XMO_Upgrade_Get_Fit_Info, XMO_Upgrade_Fit_Info>(
      [](Call& call, const XMO_Upgrade_Get_Fit_Info& ask, XMO_Upgrade_Fit_Info& info) {
        const auto* tank = tankByID(call.player, ask.tank_id);
        if (!tank) return std::string("SERVER_ERROR_UNKNOWN");
        for (const auto& upgrade : tank->upgrades) {
          info.list.push_back({.type_id = upgrade.upgrade_type_id, .fit_level = upgrade.upgrade_level});
        }
        return std::string();
      });
  lobby.answer<XMO_Pattern_Buy, XMO_Pattern_Buy_Succeed>(
      onPaintBuy<GARAGE_TYPE::PATTERN, XMO_Pattern_Buy, XMO_Pattern_Buy_Succeed>);
  lobby.answer<XMO_Pattern_SetUse, XMO_Pattern_SetUse_Succeed>(
      onPaintUse<GARAGE_TYPE::PATTERN, XMO_Pattern_SetUse, XMO_Pattern_SetUse_Succeed>);
  lobby.answer<XMO_Decal_Buy, XMO_Decal_Buy_Succeed>(
      onPaintBuy<GARAGE_TYPE::DECAL, XMO_Decal_Buy, XMO_Decal_Buy_Succeed>);
  lobby.answer<XMO_Decal_SetUse, XMO_Decal_SetUse_Succeed>(
      onPaintUse<GARAGE_TYPE::DECAL, XMO_Decal_SetUse, XMO_Decal_SetUse_Succeed>);
}

}  // namespace karvo
