/*
 * Keeps the sales and other promotions that the lobby shows, and tells the interface when they
 * change. For one thing on sale, one offer is shown in salesMessageOfPromotions while others wait
 * in lastSalesMessageOfPromotions; pushSales decides which goes where. When a shown sale runs out
 * or is used up, a waiting one for the same thing moves up. Other promotions have two lists of
 * their own, filled by pushActives. Changes are announced through signalSales and signalActives,
 * after the lists have been altered.
 */
#include "lobby/shop/Sales.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/Lists.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/shop/Promotions.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"

namespace karvo {

bool Sales::canShowMainUISale() const {
  return PlayerAccount::player() && GameSettings::reaches(PlayerAccount::player()->level, "can_show_mainui_sale_level");
}

// Removes what has run out and lets waiting sales move up. The signals come last, so that
// listeners see finished lists and cannot disturb the loop.
void Sales::updateCloseSales() {
  bool saleEnded = false;
  bool garageSaleEnded = false;
  auto& sales = salesMessageOfPromotions;
  auto& waiting = lastSalesMessageOfPromotions;
  for (size_t i = 0; i < sales.size();) {
    // A copy of the shared pointer, as the sale is still read after it has left the list.
    const auto sale = sales[i];
    if (sale->endTime() >= 0) {
      ++i;
      continue;
    }
    // The index stays, because the next sale slides into this place.
    sales.erase(sales.begin() + static_cast<ptrdiff_t>(i));
    auto next = std::find_if(waiting.begin(), waiting.end(), [&](const auto& other) {
      return other->info.sales_type == sale->info.sales_type && other->info.sales_model_id == sale->info.sales_model_id;
    });
    if (next != waiting.end()) {
      // Appended at the end, so this same loop still reaches it and removes it as well if its time
      // is over.
      sales.push_back(*next);
      waiting.erase(next);
    }
    saleEnded = true;
    const auto type = sale->info.sales_type;
    // A range test, so it depends on the order of the numbers from TANK to DECAL in GARAGE_TYPE.
    garageSaleEnded |= type >= GARAGE_TYPE::TANK && type <= GARAGE_TYPE::DECAL;
  }
  const auto isOver = [](const auto& promotion) { return promotion->endTime() <= 0; };
  std::erase_if(waiting, isOver);
  const bool activeEnded = std::erase_if(activeMessageOfPromotions, isOver) > 0;
  std::erase_if(showTankActiveMessageOfPromotions, isOver);

  if (saleEnded) enterSaleUI(true);
  if (activeEnded) signalActives.execute();
  if (garageSaleEnded) {
    GarageManager::instance().updateAllSaleAndLock();
  }
}

// Opens the store where the missing currency is sold: diamonds on its usual page, funds in its
// fund mode. Another currency opens nothing.
void Sales::showGarageNoMerchandiseDialog(const std::string& currency, uint32_t) {
  if (currency == "number.diamond") Presenter::instance().open(Screen::Store);
  if (currency == "number.fund") Presenter::instance().open(Screen::Store, {.mode = SCREEN_MODE::STORE_FUND});
}

namespace {

constexpr uint32_t tankLinkType = 101;

bool isFor(const SaleInfo& sale, uint32_t type, uint32_t modelId) {
  // NOT_SET as the model stands for any model of the type.
  return sale.info.sales_type == type && (modelId == NOT_SET || sale.info.sales_model_id == modelId);
}

// Whether the sale that is shown stays before a new one for the same thing.
bool isBetter(const SaleInfo& shown, const SaleInfo& other) {
  if (shown.info.discount != other.info.discount) {
    // Up to 100, the smaller number wins, as it is the part of the price still to be paid: 70
    // stays before 80. If the shown one is above 100, the larger wins: 150 stays before 120.
    return shown.info.discount > 100 ? shown.info.discount > other.info.discount
                                     : shown.info.discount < other.info.discount;
  }
  // With equal discounts the one that runs longer stays, and a tie keeps the shown one.
  return shown.endTime() >= int64_t{other.info.end_seconds} * 1000;
}

}  // namespace

// Returns true when the sale becomes a newly shown one, and false when it only refreshes the shown
// one or has to wait. It sends no signal itself.
bool Sales::pushSales(const Shared<SaleInfo>& sale) {
  auto& sales = salesMessageOfPromotions;
  auto shown = std::find_if(sales.begin(), sales.end(), [&](const auto& other) {
    return isFor(*other, sale->info.sales_type, sale->info.sales_model_id);
  });
  if (shown == sales.end()) {
    sales.push_back(sale);
    return true;
  }
  // The same keyword means the same offer told again, so it is replaced in its place, with its new
  // end and counters.
  if ((*shown)->info.keyword == sale->info.keyword) {
    *shown = sale;
    return false;
  }
  // The shown one is better, so the new one waits. An earlier copy with the same keyword goes
  // first, so that it does not wait twice.
  if (isBetter(**shown, *sale)) {
    // The server may tell of it again.
    std::erase_if(lastSalesMessageOfPromotions, [&](const auto& other) {
      return isFor(*other, sale->info.sales_type, sale->info.sales_model_id) &&
             other->info.keyword == sale->info.keyword;
    });
    lastSalesMessageOfPromotions.push_back(sale);
    return false;
  }
  // The new one is better; the old one is dropped and does not wait.
  sales.erase(shown);
  sales.push_back(sale);
  return true;
}

// Takes away one shown sale for exactly this type, sub type and model, and moves a waiting one up.
// Unless isLimited is set, only a personal sale qualifies. The signal goes out even if none was
// found; the result tells which it was.
bool Sales::delPersonalSales(uint32_t type, uint32_t subType, uint32_t modelId, bool isLimited) {
  const auto isMeant = [&](const auto& sale) {
    return sale->info.sales_type == type && sale->info.sales_sub_type == subType &&
           sale->info.sales_model_id == modelId;
  };
  const auto found = firstOf(salesMessageOfPromotions,
                             [&](const auto& s) { return isMeant(s) && (isLimited || s->isPersonalSale()); });
  if (found) {
    auto& waiting = lastSalesMessageOfPromotions;
    if (auto next = std::find_if(waiting.begin(), waiting.end(), isMeant); next != waiting.end()) {
      salesMessageOfPromotions.push_back(*next);
      waiting.erase(next);
    }
    // Removed by pointer, so the one just moved up stays, although it matches the same type and
    // model.
    std::erase(salesMessageOfPromotions, found);
  }
  enterSaleUI(true);
  return found != nullptr;
}

// Finds the personal sale by its keyword and leaves the removal to delPersonalSales, so that a
// waiting one can take its place. An empty keyword names no sale.
void Sales::delUsedSale(uint32_t type, const std::string& keyword) {
  if (keyword.empty()) return;
  const auto sale = firstOf(salesMessageOfPromotions, [&](const auto& s) {
    return s->info.sales_type == type && s->info.keyword == keyword && s->isPersonalSale();
  });
  if (sale) delPersonalSales(type, sale->info.sales_sub_type, sale->info.sales_model_id);
}

// Drops every offer for the thing, waiting ones included, so that none can move up later. Shown
// sales linked to it go too.
void Sales::delSales(uint32_t type, uint32_t modelId) {
  std::erase_if(salesMessageOfPromotions, [&](const auto& sale) {
    return (sale->info.sales_type == type && sale->info.sales_model_id == modelId) ||
           (sale->info.linked_type == type && sale->info.linked_model_id == modelId);
  });
  std::erase_if(lastSalesMessageOfPromotions, [&](const auto& sale) {
    return sale->info.sales_type == type && sale->info.sales_model_id == modelId;
  });
  enterSaleUI(true);
}

void Sales::enterSaleUI(bool redraw) {
  if (redraw) signalSales.execute();
}

void Sales::pushActives(const XMO_Active_Promotion_List& list) {
  constexpr uint32_t showTankType = 17;
  for (const auto& entry : list.active_map) {
    // Type 17 has a list of its own, which getActiveMessage and the other queries here do not
    // search.
    auto& promotions = entry.sales_type == showTankType ? showTankActiveMessageOfPromotions : activeMessageOfPromotions;
    auto old = std::find_if(promotions.begin(), promotions.end(), [&](const auto& other) {
      return other->info.sales_type == entry.sales_type && other->info.sales_model_id == entry.sales_model_id &&
             other->info.sales_sub_type == entry.sales_sub_type;
    });
    // One entry per type, model and sub type: a repeated one replaces the old, with a fresh end,
    // and moves to the back.
    if (old != promotions.end()) promotions.erase(old);
    promotions.push_back(std::make_shared<ActiveInfo>(entry));
  }
  signalActives.execute();
}

void Sales::delActives(uint32_t linkedType, uint32_t modelId) {
  std::erase_if(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.linked_type == linkedType && active->info.linked_model_id == modelId;
  });
  signalActives.execute();
}

void Sales::delActivesByTankLink(uint32_t modelId) {
  std::erase_if(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.sales_type == tankLinkType && active->info.linked_type == GARAGE_TYPE::TANK &&
           active->info.linked_model_id == modelId;
  });
  signalActives.execute();
}

// Counts the shown sales of a type for things the player does not own yet. For types that hasEquip
// does not know, each sale counts.
uint32_t Sales::getSales(uint32_t type) const {
  return static_cast<uint32_t>(std::count_if(
      salesMessageOfPromotions.begin(), salesMessageOfPromotions.end(),
      [&](const auto& sale) { return sale->info.sales_type == type && !hasEquip(type, sale->info.sales_model_id); }));
}

Shared<SaleInfo> Sales::getSalesMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(salesMessageOfPromotions,
                 [&](const auto& sale) { return isFor(*sale, type, modelId) && sale->endTime() > 0; });
}

Shared<ActiveInfo> Sales::getActiveMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.sales_type == type && (modelId == NOT_SET || active->info.sales_model_id == modelId) &&
           active->endTime() > 0;
  });
}

Shared<ActiveInfo> Sales::getEnergyActiveMessage(uint32_t battleFlags) const {
  return firstOf(activeMessageOfPromotions, [&](const auto& active) {
    // The model id serves as a set of bits here, and one shared bit is enough: 6 matches flags 2,
    // but not flags 1.
    return active->info.sales_type == GARAGE_TYPE::ENERGY && (active->info.sales_model_id & battleFlags) != 0;
  });
}

Shared<SaleInfo> Sales::getSaleLinksMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(salesMessageOfPromotions, [&](const auto& sale) {
    return sale->info.linked_type == type && (modelId == NOT_SET || sale->info.linked_model_id == modelId);
  });
}

std::string Sales::saleKeyword(uint32_t type, uint32_t modelId) const {
  const auto& sales = salesMessageOfPromotions;
  // Searched from the back, so the sale added last gives the keyword.
  auto last = std::find_if(sales.rbegin(), sales.rend(), [&](const auto& sale) {
    return sale->info.sales_type == type && sale->info.sales_model_id == modelId;
  });
  return last == sales.rend() ? std::string() : (*last)->info.keyword;
}

void Sales::setShowSalesFalse(uint32_t type) {
  // The flag is cleared only if a sale of this type is in the shown list.
  if (firstOf(salesMessageOfPromotions, [&](const auto& sale) { return sale->info.sales_type == type; })) {
    showSalesPromotion = false;
  }
}

bool Sales::hasEquip(uint32_t type, uint32_t modelId) {
  switch (type) {
    case GARAGE_TYPE::TANK:
      return PlayerGoods::hasTank(modelId);
    case GARAGE_TYPE::PATTERN:
      return PlayerGoods::hasPattern(modelId);
    case GARAGE_TYPE::DECAL:
      return PlayerGoods::hasDecal(modelId);
    default:
      return false;
  }
}

}  // namespace karvo
