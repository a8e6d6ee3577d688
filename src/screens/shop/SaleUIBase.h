#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class SaleListUIBase;
class UIScrollBarView;

// What is on sale, or what promotions run: a strip of pages with a dot for each. It opens on the offer that it was
// given, and anew whenever the offers change.
class SaleUIBase : public LobbyPopUp {
 public:
  explicit SaleUIBase(const ScreenArguments& arguments);
  static void preloadResource();

  void startLoading() override;
  void closeUI() override;
  void dispose() override;
  const Handlers& handlers() const override;

  void onCloseButtonClicked() { closeUI(); }
  // A page is built.
  void addListCompleted(SaleListUIBase& page);
  void setCurrentPage(size_t index);
  uint32_t mode() const { return arguments_.mode; }

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void addSales();
  void addActives();
  void addPage(const std::shared_ptr<SaleListUIBase>& page);
  void showSelected();
  void onSalesChanged();
  void onActivesChanged();

  ScreenArguments arguments_;
  std::vector<std::shared_ptr<SaleListUIBase>> pages_;
  size_t built_ = 0;
  UIScrollBarView* scrollbar_ = nullptr;
  std::string dot_, marker_;  // pictures
  double firstDot_ = 0;
  std::vector<Handle> hooks_;
};

}  // namespace karvo
