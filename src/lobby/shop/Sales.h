#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

class SaleInfo;
template <class Info>
class Promotion;
using ActiveInfo = Promotion<XMO_Active_Promotion_List_active_map_active_info>;

// What is on sale for the player, and what promotions run. NOT_SET as a model means any.
class Sales {
 public:
  static Sales& instance() { return Application::current()->ensure<Sales>(); }

  SharedList<SaleInfo> salesMessageOfPromotions;
  SharedList<SaleInfo> lastSalesMessageOfPromotions;  // wait behind a better one for the same thing
  SharedList<ActiveInfo> activeMessageOfPromotions;
  SharedList<ActiveInfo> showTankActiveMessageOfPromotions;

  bool pushSales(const Shared<SaleInfo>& sale);
  void pushActives(const XMO_Active_Promotion_List& list);
  bool delPersonalSales(uint32_t type, uint32_t subType, uint32_t modelId, bool isLimited = false);
  // The sale whose keyword a purchase used.
  void delUsedSale(uint32_t type, const std::string& keyword);
  void delSales(uint32_t type, uint32_t modelId);
  void delActives(uint32_t linkedType, uint32_t modelId);
  void delActivesByTankLink(uint32_t modelId);
  void updateCloseSales();
  // Sales that began while the player was away are shown in the main screen again.
  void remindOf(const std::string& lastLogout);
  void enterSaleUI(bool redraw);

  Shared<SaleInfo> getSalesMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  Shared<ActiveInfo> getActiveMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  Shared<ActiveInfo> getEnergyActiveMessage(uint32_t battleFlags = NOT_SET) const;
  Shared<SaleInfo> getSaleLinksMessage(uint32_t type, uint32_t modelId = NOT_SET) const;
  // Of the last sale for the thing, as purchases send it.
  std::string saleKeyword(uint32_t type, uint32_t modelId) const;
  // Tanks, patterns and decals: they fit into a small picture.
  static bool isSmallItemSalesType(uint32_t type) { return type >= GARAGE_TYPE::TANK && type <= GARAGE_TYPE::DECAL; }

  bool canShowMainUISale() const;
  bool needShowMainUISale = true;
  bool isShowSale = false;
  bool showSalesPromotion = false;
  void setShowSalesFalse(uint32_t type);
  // Leads to the tab of the store that sells the currency.
  static void showGarageNoMerchandiseDialog(const std::string& currency, uint32_t price);

  Signal<> signalSales{"Sales.sales"};  // some are gone, or take the place of others
  Signal<> signalNewSales{"Sales.newSales"};
  Signal<> signalGarageSales{"Sales.garageSales"};  // one of a tank, a pattern or a decal has come, changed or ended
  Signal<> signalActives{"Sales.actives"};
  Signal<> signalStore{"Sales.store"};  // an offer of what the store sells
};

}  // namespace karvo
