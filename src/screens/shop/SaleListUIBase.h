#pragma once

#include <memory>
#include <vector>

#include "lobby/Lists.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "ui/widgets/UIScrollBarView.h"

namespace karvo {

class SaleUIBase;
class UIButton2D;
class UIImage2D;

// What an offer or promotion shows in a layout of its own, which the server names and which comes over the network.
class SaleBigList : public UISprite {
 public:
  SaleBigList(SaleUIBase& popUp, Shared<SaleInfo> sale, Shared<ActiveInfo> active)
      : popUp_(popUp), sale_(std::move(sale)), active_(std::move(active)) {}
  void startLoading() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onShowButtonClick();
  bool isBuilt() const { return isBuilt_; }

 private:
  SaleUIBase& popUp_;
  Shared<SaleInfo> sale_;
  Shared<ActiveInfo> active_;
  bool isBuilt_ = false;
  int64_t shownSecond_ = -1;
};

// A page of the pop-up with offers: up to three cards, or one offer or promotion that fills it.
class SaleListUIBase : public UIScrollBarSprite {
 public:
  SaleListUIBase(SaleUIBase& saleUIView, const SharedList<SaleInfo>& sales);
  SaleListUIBase(SaleUIBase& saleUIView, Shared<ActiveInfo> active);

  const SharedList<SaleInfo>& sales() const { return sales_; }
  const Shared<ActiveInfo>& active() const { return active_; }

  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onShowButtonClick(UIButton2D* button);
  void onSeasonScroll();

 private:
  bool hasCards() const;
  void showTank(UIView& card, const SaleInfo& sale);
  void showPaint(UIView& card, const SaleInfo& sale);
  void showDiscount(UIView& card, const SaleInfo& sale);
  void showTimes();
  void turnSpinner();

  SaleUIBase& saleUIView_;
  SharedList<SaleInfo> sales_;
  Shared<ActiveInfo> active_;
  std::vector<UIView*> sale_buttons_;  // the cards
  std::shared_ptr<SaleBigList> saleBigList_;
  UIImage2D* spinner_ = nullptr;
  double turn_ = 0;
  int64_t shownSecond_ = -1;
};

}  // namespace karvo
