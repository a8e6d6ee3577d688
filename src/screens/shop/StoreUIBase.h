#pragma once

#include <array>
#include <string>

#include "base/Handle.h"
#include "lobby/Lists.h"
#include "lobby/shop/Merchandise.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

class UIButton;
class UIButton2D;

// The store. Diamonds (tab 0) and fund (1) are earned, so those tabs show the ways to them; VIP time (2) is for sale.
class StoreUIBase : public OnlyOne<StoreUIBase, LobbyScreen> {
 public:
  explicit StoreUIBase(const ScreenArguments& arguments);
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void setdefault() override { showTab(mode_); }
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  uint32_t mode() const override { return mode_; }
  void setAllButtonsInfo();  // the prices and offers of now

  void onTabClicked(UIButton* tab);
  void onCardClicked(UIButton2D* button);
  void onFreeDiamondClicked();

 private:
  static constexpr size_t cards = 4;
  struct Card {
    Merchandise goods = {};
    Shared<SaleInfo> sale = nullptr;  // as it is shown
    int64_t shownSecond = -1;
  };

  void showTab(uint32_t mode);
  void showWay(size_t card);
  void showGoods(size_t card);
  void showOffer(size_t card);
  void showTime(size_t card);
  void setPicture(UIView& card, const std::string& name);
  UIView& view(size_t card) const { return at("cards/card_" + std::to_string(card + 1)); }
  void buy(const Merchandise& goods);

  uint32_t mode_;
  int selected_;  // the serial number of the goods to point at
  std::array<Card, cards> cards_;
  Handle offers_;
};

}  // namespace karvo
