/*
 * Keeps two lists of price cuts, works out what share of a price is due, and tells the players
 * online what runs. Sales come from addSale or from planDay, which makes each day's set by itself;
 * a buyer names one by keyword, ofThing prices it, and count then records the use against the
 * player's limit. Actives hold for a whole type and are priced by ofKind and ofBattle. An entry
 * that has run out may stay in its list until planDay starts a new day, so whoever reads a list
 * compares until with the clock first.
 */
#include "server/lobby/shop/Bargains.h"

#include <cmath>

#include "base/ConstTypes.h"
#include "server/lobby/Player.h"

namespace karvo {

namespace {

const DataTable& goods(const Lobby& lobby, uint32_t type) {
  const auto& economy = lobby.content.economy;
  return type == GARAGE_TYPE::PATTERN ? economy.patterns : type == GARAGE_TYPE::DECAL ? economy.decals : economy.tanks;
}

template <class Entry>
Entry makeEntry(const Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds) {
  Entry entry;
  entry.sales_type = type;
  entry.sales_model_id = modelID;
  entry.topic_title = fmt::format("SALE_TOPIC_{}", type);
  // The share that stays to be paid, not the part taken off: 80 makes a price of 100 into 80.
  entry.discount = percent;
  entry.start_time = dateText(lobby.now());
  entry.end_time = dateText(lobby.now() + seconds);
  if (type <= GARAGE_TYPE::DECAL) {
    const auto row = goods(lobby, type).find("model_id", modelID);
    entry.original_price_fund = row.whole("price_fund");
    entry.original_price_money = row.whole("price_money");
    // Rounded up, so a fraction costs a whole unit: 99 at 70 percent is 69.3 and becomes 70.
    entry.current_price_fund = toUint32(std::ceil(entry.original_price_fund * percent / 100.0));
    entry.current_price_money = toUint32(std::ceil(entry.original_price_money * percent / 100.0));
  }
  return entry;
}

template <class List, class Message, class Entries>
Message listed(const List& running, Entries Message::*entries, uint32_t now) {
  Message message;
  for (const auto& [entry, until] : running) {
    // Skipped before the subtraction: both numbers are unsigned, so an end in the past would turn
    // into a huge count of seconds.
    if (until <= now) continue;
    (message.*entries).push_back(entry);
    (message.*entries).back().end_seconds = until - now;
  }
  return message;
}

constexpr char planned[] = "day";  // keywords of what each day brings begin with it

// Offers that come by themselves are only for those who can take them.
template <class Entry>
bool isWithinReach(const Lobby& lobby, const StoredPlayer& player, const Entry& entry) {
  // Sales from addSale pass without a look at the player; only tanks, patterns and decals of the
  // day's plan have a level and rank to meet.
  if (entry.sales_type > GARAGE_TYPE::DECAL || !entry.keyword.starts_with(planned)) return true;
  const auto row = goods(lobby, entry.sales_type).find("model_id", entry.sales_model_id);
  return levelOf(lobby, player) >= row.whole("level_required") && rankOf(lobby, player) >= row.whole("rank_required");
}

}  // namespace

// Returns the first running sale where type, model and keyword all match, else null. The pointer
// leads into sales_, so it holds only until that list changes.
const Bargains::Sale* Bargains::find(uint32_t now, uint32_t type, uint32_t modelID, const std::string& keyword) const {
  for (const auto& sale : sales_) {
    const auto& entry = sale.entry;
    const bool isMeant =
        entry.sales_type == type && entry.sales_model_id == modelID && entry.keyword == keyword && sale.until > now;
    if (isMeant) return &sale;
  }
  return nullptr;
}

double Bargains::ofThing(uint32_t now, uint32_t role, uint32_t type, uint32_t modelID,
                         const std::string& keyword) const {
  const auto* sale = find(now, type, modelID, keyword);
  if (!sale) return 1;
  const uint32_t most = sale->entry.lmt_act_max_count;
  // At a limit of 3 and 70 percent, three purchases cost 0.7 of the price and the fourth costs all
  // of it, provided that count is called after each one.
  return most > 0 && timesUsed(role, keyword) >= most ? 1 : sale->entry.discount / 100.0;
}

uint32_t Bargains::timesUsed(uint32_t role, const std::string& keyword) const {
  const auto found = used_.find({role, keyword});
  return found == used_.end() ? 0 : found->second;
}

void Bargains::count(Lobby& lobby, StoredPlayer& player, uint32_t type, uint32_t modelID, const std::string& keyword) {
  const auto* sale = find(lobby.now(), type, modelID, keyword);
  if (!sale || sale->entry.lmt_act_max_count == 0) return;
  ++used_[{player.role_id, keyword}];
  tell(lobby, player);
}

double Bargains::ofKind(uint32_t now, uint32_t type) const {
  // The first running active of the type wins, whatever its model; addActive appends, so that is
  // the one added earliest.
  for (const auto& [active, until] : actives_) {
    if (until > now && active.sales_type == type) return active.discount / 100.0;
  }
  return 1;
}

double Bargains::ofBattle(uint32_t now, uint32_t battleType) const {
  for (const auto& [active, until] : actives_) {
    const bool isMeant = active.sales_model_id & BATTLE_TYPE_FLAG::of(battleType);
    if (until > now && active.sales_type == GARAGE_TYPE::ENERGY && isMeant) return active.discount / 100.0;
  }
  return 1;
}

void Bargains::addSale(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds,
                       uint32_t count) {
  auto entry = makeEntry<XMO_Sales_Promotion_List_sales_map_sales_info>(lobby, type, modelID, percent, seconds);
  // A fresh number keeps uses of an earlier sale from counting towards this one. The word must not
  // begin like planned, or planDay would erase the sale.
  entry.keyword = "sale" + std::to_string(++lastKeyword_);
  entry.lmt_act_max_count = count;
  sales_.push_back({entry, lobby.now() + seconds});
  tellSales(lobby);
  tellEach(lobby, sales_.size() - 1);
}

void Bargains::tellSales(Lobby& lobby) const {
  for (const uint32_t role : lobby.online()) tell(lobby, *lobby.world.player(role));
}

void Bargains::tellEach(Lobby& lobby, size_t first) const {
  for (const uint32_t role : lobby.online()) tellEach(lobby, *lobby.world.player(role), first);
}

void Bargains::tellEach(const Lobby& lobby, const StoredPlayer& player, size_t first) const {
  for (size_t i = first; i < sales_.size(); ++i) {
    if (sales_[i].until <= lobby.now() || !isWithinReach(lobby, player, sales_[i].entry)) continue;
    XMO_Sales_Promotion sale;
    copyMembers(sales_[i].entry, sale);
    sale.sales_sub_type = sale.sales_type == GARAGE_TYPE::DECAL;
    lobby.find(player.role_id)->send(sale);
  }
}

void Bargains::planDay(Lobby& lobby) {
  constexpr uint32_t secondsOfDay = 24 * 3600, most = 3;
  const uint32_t now = lobby.now(), day = now / secondsOfDay;
  if (!hasPlan || day == plannedDay_) return;
  plannedDay_ = day;
  // The end of the day, not 24 hours from now: a plan made at 18:00 runs for 21600 seconds, until
  // the next one takes over.
  const uint32_t until = (day + 1) * secondsOfDay;
  // Also those of a later day, from which the clock was set back.
  std::erase_if(sales_, [&](const auto& sale) { return sale.until <= now || sale.entry.keyword.starts_with(planned); });
  std::erase_if(actives_, [&](const auto& active) { return active.until <= now; });
  // Taken after the old entries are gone, so that it is the place of the first offer added below;
  // tellEach reports from there on.
  const size_t first = sales_.size();

  // Day 20000 brings tank 3 (20000 % 7 is 1) and pattern 3 (20000 % 11 is 2). The offsets keep two
  // offers of one type on different models, and so their keywords apart. UPGRADE has to stay last,
  // because the active below reads its percent from the last place.
  struct Offer {
    uint32_t type, model, percent, count;
  };
  // Tanks 2 to 8, patterns and decals 1 to 11: what is for sale at all.
  const Offer offers[] = {
      {GARAGE_TYPE::TANK, 2 + day % 7, 80, 0},
      {GARAGE_TYPE::PATTERN, 1 + day % 11, 70, most},
      {GARAGE_TYPE::DECAL, 1 + (day + 3) % 11, 60, 0},
      {GARAGE_TYPE::TANK, 2 + (day + 3) % 7, 90, 0},
      {GARAGE_TYPE::PATTERN, 1 + (day + 5) % 11, 75, 0},
      {GARAGE_TYPE::DECAL, 1 + (day + 7) % 11, 75, 0},
      {GARAGE_TYPE::UPGRADE, 0, 75, 0},
  };
  for (const auto& [type, model, percent, count] : offers) {
    auto entry = makeEntry<XMO_Sales_Promotion_List_sales_map_sales_info>(lobby, type, model, percent, until - now);
    // With the day in the keyword, a player's uses start from zero each day; a day that comes
    // again after the clock was set back finds its old counts.
    entry.keyword = fmt::format("{}{}-{}-{}", planned, day, type, model);
    entry.lmt_act_max_count = count;
    if (type == GARAGE_TYPE::UPGRADE) entry.xml_conf = lobby.content.updateAddress + "/assets/offers/workshop.xml";
    sales_.push_back({entry, until});
  }
  // This makes the offer of upgrades true.
  addActive(lobby, GARAGE_TYPE::UPGRADE, 0, offers[std::size(offers) - 1].percent, until - now);
  addActive(lobby, GARAGE_TYPE::DELIVERNOW, 0, 80, until - now);
  tellSales(lobby);
  tellEach(lobby, first);
}

// Only the same type and model are replaced: energy actives for the sets 1 and 3 both stay, and
// ofBattle takes the older one where both fit.
void Bargains::addActive(Lobby& lobby, uint32_t type, uint32_t modelID, uint32_t percent, uint32_t seconds) {
  auto entry = makeEntry<XMO_Active_Promotion_List_active_map_active_info>(lobby, type, modelID, percent, seconds);
  entry.introduction = "SALE_INTRODUCTION";
  entry.xml_conf = fmt::format("{}/assets/offers/event_{}.xml", lobby.content.updateAddress, type);
  // A new one takes the place of the old, as clients have it.
  std::erase_if(actives_, [&](const auto& active) {
    return active.entry.sales_type == type && active.entry.sales_model_id == modelID;
  });
  actives_.push_back({entry, lobby.now() + seconds});
  const auto list = actives(lobby.now());
  for (const uint32_t role : lobby.online()) lobby.find(role)->send(list);
}

void Bargains::tell(const Lobby& lobby, const StoredPlayer& player) const {
  auto list = listed(sales_, &XMO_Sales_Promotion_List::sales_map, lobby.now());
  std::erase_if(list.sales_map, [&](const auto& entry) { return !isWithinReach(lobby, player, entry); });
  for (auto& entry : list.sales_map) entry.lmt_act_cur_count = timesUsed(player.role_id, entry.keyword);
  if (auto* peer = lobby.find(player.role_id)) peer->send(list);
}

XMO_Active_Promotion_List Bargains::actives(uint32_t now) const {
  return listed(actives_, &XMO_Active_Promotion_List::active_map, now);
}

}  // namespace karvo
