#include <algorithm>

#include "lobby/GameManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/shop/Promotions.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/shop/SaleUIBase.h"

namespace karvo {

namespace {

constexpr uint32_t tankLinkType = 101;

bool isFor(const SaleInfo& sale, uint32_t type, uint32_t modelId) {
  return sale.info.sales_type == type && (modelId == NOT_SET || sale.info.sales_model_id == modelId);
}

// Whether the sale that is shown stays before a new one for the same thing.
bool isBetter(const SaleInfo& shown, const SaleInfo& other) {
  if (shown.info.discount != other.info.discount) {
    return shown.info.discount > 100 ? shown.info.discount > other.info.discount
                                     : shown.info.discount < other.info.discount;
  }
  return shown.endTime() >= int64_t{other.info.end_seconds} * 1000;
}

}  // namespace

bool GameManager::pushSales(const Shared<SaleInfo>& sale) {
  auto& sales = salesMessageOfPromotions;
  auto shown = std::find_if(sales.begin(), sales.end(), [&](const auto& other) {
    return isFor(*other, sale->info.sales_type, sale->info.sales_model_id);
  });
  if (shown == sales.end()) {
    sales.push_back(sale);
    return true;
  }
  if ((*shown)->info.keyword == sale->info.keyword) {
    *shown = sale;
    return false;
  }
  if (isBetter(**shown, *sale)) {
    // The server may tell of it again.
    std::erase_if(lastSalesMessageOfPromotions, [&](const auto& other) {
      return isFor(*other, sale->info.sales_type, sale->info.sales_model_id) &&
             other->info.keyword == sale->info.keyword;
    });
    lastSalesMessageOfPromotions.push_back(sale);
    return false;
  }
  sales.erase(shown);
  sales.push_back(sale);
  return true;
}

bool GameManager::delPersonalSales(uint32_t type, uint32_t subType, uint32_t modelId, bool isLimited) {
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
    std::erase(salesMessageOfPromotions, found);
  }
  enterSaleUI(true);
  return found != nullptr;
}

void GameManager::delUsedSale(uint32_t type, const std::string& keyword) {
  if (keyword.empty()) return;
  const auto sale = firstOf(salesMessageOfPromotions, [&](const auto& s) {
    return s->info.sales_type == type && s->info.keyword == keyword && s->isPersonalSale();
  });
  if (sale) delPersonalSales(type, sale->info.sales_sub_type, sale->info.sales_model_id);
}

void GameManager::delSales(uint32_t type, uint32_t modelId) {
  std::erase_if(salesMessageOfPromotions, [&](const auto& sale) {
    return (sale->info.sales_type == type && sale->info.sales_model_id == modelId) ||
           (sale->info.linked_type == type && sale->info.linked_model_id == modelId);
  });
  std::erase_if(lastSalesMessageOfPromotions, [&](const auto& sale) {
    return sale->info.sales_type == type && sale->info.sales_model_id == modelId;
  });
  enterSaleUI(true);
}

void GameManager::enterSaleUI(bool redraw) {
  if (!redraw) return;
  auto* lobby = ExhibitionUIBase::instance();
  if (auto* popup = SaleUIBase::instance(); popup && popup->mode() == 1) {
    if (salesMessageOfPromotions.empty()) {
      popup->onCloseButtonClicked();
    } else if (lobby) {
      lobby->enterSaleUI(1);
    }
  }
  if (lobby) lobby->updateMainSale();
}

void GameManager::redrawActives() {
  auto* popup = SaleUIBase::instance();
  if (!popup || popup->mode() != 2) return;
  if (activeMessageOfPromotions.empty()) {
    popup->onCloseButtonClicked();
  } else if (auto* lobby = ExhibitionUIBase::instance()) {
    lobby->enterSaleUI(2);
  }
}

void GameManager::delActives(uint32_t linkedType, uint32_t modelId) {
  std::erase_if(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.linked_type == linkedType && active->info.linked_model_id == modelId;
  });
  redrawActives();
}

void GameManager::delActivesByTankLink(uint32_t modelId) {
  std::erase_if(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.sales_type == tankLinkType && active->info.linked_type == GARAGE_TYPE::TANK &&
           active->info.linked_model_id == modelId;
  });
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->updateMainSpecial();
}

uint32_t GameManager::getSales(uint32_t type) const {
  return static_cast<uint32_t>(std::count_if(
      salesMessageOfPromotions.begin(), salesMessageOfPromotions.end(),
      [&](const auto& sale) { return sale->info.sales_type == type && !hasEquip(type, sale->info.sales_model_id); }));
}

Shared<SaleInfo> GameManager::getSalesMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(salesMessageOfPromotions,
                 [&](const auto& sale) { return isFor(*sale, type, modelId) && sale->endTime() > 0; });
}

Shared<ActiveInfo> GameManager::getActiveMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.sales_type == type && (modelId == NOT_SET || active->info.sales_model_id == modelId) &&
           active->endTime() > 0;
  });
}

Shared<ActiveInfo> GameManager::getEnergyActiveMessage(uint32_t battleFlags) const {
  return firstOf(activeMessageOfPromotions, [&](const auto& active) {
    return active->info.sales_type == GARAGE_TYPE::ENERGY && (active->info.sales_model_id & battleFlags) != 0;
  });
}

Shared<SaleInfo> GameManager::getSaleLinksMessage(uint32_t type, uint32_t modelId) const {
  return firstOf(salesMessageOfPromotions, [&](const auto& sale) {
    return sale->info.linked_type == type && (modelId == NOT_SET || sale->info.linked_model_id == modelId);
  });
}

std::string GameManager::saleKeyword(uint32_t type, uint32_t modelId) const {
  const auto& sales = salesMessageOfPromotions;
  auto last = std::find_if(sales.rbegin(), sales.rend(), [&](const auto& sale) {
    return sale->info.sales_type == type && sale->info.sales_model_id == modelId;
  });
  return last == sales.rend() ? std::string() : (*last)->info.keyword;
}

void GameManager::setShowSalesFalse(uint32_t type) {
  if (firstOf(salesMessageOfPromotions, [&](const auto& sale) { return sale->info.sales_type == type; })) {
    showSalesPromotion = false;
  }
}

bool GameManager::hasEquip(uint32_t type, uint32_t modelId) {
  switch (type) {
    case GARAGE_TYPE::TANK:
      return hasTank(modelId);
    case GARAGE_TYPE::PATTERN:
      return hasPattern(modelId);
    case GARAGE_TYPE::DECAL:
      return hasDecal(modelId);
    default:
      return false;
  }
}

void GameManager::updateGameInAppStore() { GameDataManager::instance().updateTheGame(); }

}  // namespace karvo
